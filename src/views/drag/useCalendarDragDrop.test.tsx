// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { createRef } from 'react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { isPageBusy, useSharedState } from '../../core'
import type { Project } from '../../goals'
import type { Frame } from '../../lib/busyTime'
import type { TodayRoutine } from '../../routines'
import type { Task, TaskLists } from '../../tasks'
import { dragState } from './dragStore'
import type { DragPlanner } from './planner'
import { useCalendarDragDrop } from './useCalendarDragDrop'

const date = '2026-05-04'
/**
 * Tests pass this object itself to the handlers. A pull measures from the 60 minutes in the object
 * it is given, not from the length that an earlier pull left in the list.
 */
const task: Task = { id: 't', title: 'Walk', date, startTime: '09:00', duration: 60 }
const deviceEvent: Task = { ...task, id: 'd', imported: true, _native: true, nativeEventId: '7' }
const routine: TodayRoutine = { id: 'r', name: 'Stretch', bucket: 'everyday', startTime: '08:00', duration: 15 }
const frame: Frame = { id: 'f', label: '', days: [], start: '09:00', end: '10:00', color: '', enabled: true }
const session = { enabled: true, scheduledTime: '09:00', completions: [] as { date: string }[] }
const project = { id: 'p', title: '', status: 'active', createdAt: '', updatedAt: '', hyperzelvo: session } as Project

/**
 * `pushUndo` runs the change it is handed, so that the lists really change. `pushUndoAction` only
 * records its argument, and tests take `undo` from the last call.
 */
const spies = {
  pushUndo: vi.fn((change: () => void) => change()),
  pushUndoAction: vi.fn<DragPlanner['pushUndoAction']>(),
  playUISound: vi.fn(),
  moveToRecycleBin: vi.fn(),
}

/**
 * Mounts the hook on real shared lists, so that a test reads the outcome of a gesture from the
 * lists and not from mocks. Read `planner.current` again after each `act`, since a render replaces
 * it.
 */
function open() {
  const { result } = renderHook(() => {
    const [tasks, setTasks] = useSharedState<TaskLists['tasks']>([task, deviceEvent])
    const [routines, setTodayRoutines] = useSharedState([routine])
    const [frames, setGtdFrames] = useSharedState([frame])
    const [projects, setProjects] = useSharedState([project])
    // Both refs stay empty, so the top of the grid falls back to 0 and `clientY` counts from the
    // start of the day.
    const drag = useCalendarDragDrop({
      calendarRef: createRef(),
      timeGridRef: createRef(),
      selectedDate: new Date(`${date}T12:00:00`),
      isVisibleForUser: () => true,
      setTasks,
      listsNow: () => ({ tasks: setTasks.now(), unscheduledTasks: [], recycleBin: [], recurringTasks: [] }),
      // Null stands for a refused change: nothing is stored and the answer is false. Of the lists,
      // only `tasks` is written back.
      changeLists(changes) {
        if (changes?.tasks) setTasks(changes.tasks)
        return changes !== null
      },
      setTodayRoutines,
      setGtdFrames,
      setProjects,
      updateProject: (id, patch) =>
        setProjects(list => list.map(other => (other.id === id ? { ...other, ...patch } : other))),
      // A quarter hour is 40.25 pixels at this height, so a pull of 40 comes to 14.9 minutes and
      // snaps to 15.
      getHourHeight: () => 161,
      // One pixel is one minute for whatever reads a time under the pointer: 1260 is 21:00. Pulled
      // edges go by the height of an hour instead.
      positionToMinutes: y => y,
      getAdjustedTimeForImportedConflicts: (_, adjustedStartTime) => ({
        conflicted: false,
        adjustedStartTime,
        conflictingEvent: null,
      }),
      setSyncNotification() {},
      markOnboardingStep() {},
      moveToInbox() {},
      clearDeadline() {},
      setExpandedNotesTaskId() {},
      openNewTaskForm() {},
      openEditor() {},
      openMobileEditTask() {},
      formatTime: String,
      ...spies,
    })
    return { drag, tasks, routines, frames, projects, setProjects }
  })
  return result
}

beforeEach(() => {
  // Set before the hook mounts, so that its timers are fake as well: the hold before a touch drag,
  // and what ends the busy state after a pull.
  vi.useFakeTimers()
})
afterEach(() => {
  // Unmounting comes first: the teardown of the hook cancels a running touch and resets the drag
  // store, which outlives a single test.
  cleanup()
  document.body.innerHTML = ''
  globalThis.TolvaneNative = undefined
  // Clearing forgets the recorded calls but leaves `pushUndo` its implementation.
  vi.clearAllMocks()
  vi.useRealTimers()
})

// Pulling

const at = (clientY: number) => ({ clientY, pointerId: 1, pointerType: 'mouse', button: 0, stopPropagation() {} })

/**
 * Presses, moves through the distances and releases. `between` runs after each move, the last one
 * included, so it can change things while the edge is still held. Each step has its own `act`, so
 * that the next one meets the rendered result of the one before.
 */
function pull(start: () => void, distances: number[], between = () => {}) {
  act(start)
  for (const clientY of distances) {
    act(() => void document.dispatchEvent(new PointerEvent('pointermove', { clientY, pointerId: 1 })))
    act(between)
  }
  // The release names no position, so its `clientY` is 0; the length must come from the last move.
  act(() => void document.dispatchEvent(new PointerEvent('pointerup', { pointerId: 1 })))
}

test('a block grows by quarter hours, and one undo entry holds the whole pull', () => {
  const planner = open()
  // 61 of 161 pixels are 22.7 minutes, nearer to 30 than to 15, so 60 becomes 90. The move before,
  // 58, is 21.6 minutes and would still give 75.
  pull(() => planner.current.drag.handleResizeStart(task, at(0)), [10, 18, 24, 58, 61])
  expect(planner.current.tasks[0]?.duration).toBe(90)
  expect(spies.pushUndo).toHaveBeenCalledTimes(1)
  // The page stays busy past the release, until the pending timers have run.
  expect(isPageBusy()).toBe(true)
  act(() => void vi.runAllTimers())
  expect(isPageBusy()).toBe(false)
  // A press without a move, and a pull that returns to its start, leave no undo entry: the count
  // below is still 1.
  pull(() => planner.current.drag.handleResizeStart(task, at(0)), [])
  pull(() => planner.current.drag.handleResizeStart(task, at(0)), [40, 0])
  expect(planner.current.tasks[0]?.duration).toBe(60)
  expect(spies.pushUndo).toHaveBeenCalledTimes(1)
})

test('a pulled edge is back where it was when the browser takes the finger, to scroll the day', () => {
  const planner = open()
  const scroll = () => void document.dispatchEvent(new PointerEvent('pointercancel', { pointerId: 1 }))
  // The `pointerup` that follows the cancel must not bring the pulled length back.
  pull(() => planner.current.drag.handleResizeStart(task, at(0)), [40], scroll)
  expect(planner.current.tasks[0]?.duration).toBe(60)
  expect(spies.pushUndo).not.toHaveBeenCalled()
})

test('what is pulled by the height of an hour is an hour longer, also in a view with its own hours', () => {
  const planner = open()
  const { handleResizeStart, handleRoutineResizeStart } = planner.current.drag
  pull(() => handleResizeStart(task, at(0)), [161])
  // The last argument is the height of an hour in that view: 40 pixels are a full hour here, and
  // 15 minutes become 75. By the 161 of the planner they would be only a quarter hour.
  pull(() => handleRoutineResizeStart(routine, at(0), 40), [40])
  const lengths = () => [planner.current.tasks[0]?.duration, planner.current.routines[0]?.duration]
  expect(lengths()).toEqual([120, 75])
  pull(() => handleResizeStart(task, at(0), 40), [40])
  expect(lengths()).toEqual([120, 75])
})

test.each([
  ['another takes its place', (day: HTMLElement) => day.setAttribute('data-date-column', '2026-05-05')],
  ['it leaves the page', (day: HTMLElement) => day.remove()],
])('a pulled edge stays under the pointer while the day scrolls, and where it is once %s', (_, leave) => {
  const planner = open()
  const day = document.body.appendChild(document.createElement('div'))
  day.dataset.dateColumn = date
  let scrolled = 0
  // Scrolling is played by moving the top of the column up; once detached it measures 0, as an
  // element outside the page does.
  day.getBoundingClientRect = () => new DOMRect(0, day.isConnected ? -scrolled : 0)
  const scroll = () => {
    scrolled = 161
  }
  // After the first move the day scrolls by 161, so the second move, with the pointer still at 0,
  // finds the edge an hour further down: 60 becomes 120. After that the column leaves, and the
  // third move, to 500, must no longer count.
  const changes = [scroll, () => leave(day)]
  const press = { ...at(0), currentTarget: day }
  pull(
    () => planner.current.drag.handleResizeStart(task, press),
    [0, 0, 500],
    () => changes.shift()?.(),
  )
  expect(planner.current.tasks[0]?.duration).toBe(120)
})

test("frames and sessions follow the view's own hours, and go back by a step of their own", () => {
  const planner = open()
  pull(() => planner.current.drag.handleFrameResizeStart('f', date, 'bottom', at(0), 40), [40])
  expect(planner.current.frames[0]?.exceptions?.[date]?.end).toBe('11:00')
  // A completion that arrives during the pull stays.
  const complete = () =>
    planner.current.setProjects(([present]) =>
      present
        ? [{ ...present, hyperzelvo: { ...(present.hyperzelvo as typeof session), completions: [{ date }] } }]
        : [],
    )
  // With 40 pixels to the hour, 20 pixels move the start by 30 minutes, from 09:00 to 9:30.
  // `complete` writes to the same project between the moves, so a pull that wrote back the session
  // it began with would lose the completion.
  pull(() => planner.current.drag.handleSessionResizeStart('p', date, 'top', at(0), 40), [10, 20], complete)
  expect(planner.current.projects[0]?.hyperzelvo).toMatchObject({
    completions: [{ date }],
    scheduledTimeOverrides: { [date]: '9:30' },
  })
  expect(spies.pushUndo).not.toHaveBeenCalled()
  // The undo takes out only the overrides for this date and leaves the completion that came in
  // meanwhile. It therefore has to work on the project as it is now, not on a saved copy.
  act(() => void spies.pushUndoAction.mock.lastCall?.[0].undo())
  expect(planner.current.projects[0]?.hyperzelvo).toEqual({
    ...session,
    completions: [{ date }],
    scheduledTimeOverrides: {},
    scheduledDurationOverrides: {},
  })
  // Switched off since, there is nothing to take back.
  act(() => planner.current.setProjects([{ ...project, hyperzelvo: null }]))
  expect(spies.pushUndoAction.mock.lastCall?.[0].undo()).toEqual({ ok: false })
})

test('a device event keeps the length that its calendar takes, and undo asks it again', () => {
  const planner = open()
  const lengthen = () => pull(() => planner.current.drag.handleResizeStart(deviceEvent, at(0)), [40])
  // `TolvaneNative` is undefined at this point, so nobody accepts the new length and the event
  // stays at 60 minutes.
  lengthen()
  expect(planner.current.tasks[1]?.duration).toBe(60)

  const written: { end: string }[] = []
  globalThis.TolvaneNative = {
    updateEvent(text) {
      written.push(JSON.parse(text))
      return '{"success":true}'
    },
  }
  lengthen()
  expect(planner.current.tasks[1]?.duration).toBe(75)
  // Undo writes to the device calendar too: the first call sends 09:00 plus 75 minutes, 10:15, and
  // the second sends 10:00 again.
  act(() => void spies.pushUndoAction.mock.lastCall?.[0].undo())
  expect(planner.current.tasks[1]?.duration).toBe(60)
  expect(written.map(({ end }) => end)).toEqual([`${date}T10:15:00`, `${date}T10:00:00`])
})

// Dragging

test.each([
  ['a task', task, true],
  ['an imported item', deviceEvent, false],
])('under the mouse, inbox and trash light up only for what they take: %s', (_, item, isTaken) => {
  const { drag } = open().current
  const event = { clientY: 0, target: null, dataTransfer: null, preventDefault() {} }
  drag.handleDragStart(item, 'calendar', event)
  drag.handleDragOverInbox(event)
  expect(dragState().dragOverInbox).toBe(isTaken)
  drag.handleDragOverRecycleBin(event)
  expect(dragState().dragOverRecycleBin).toBe(isTaken)
  // The drop ends the drag in either case; only the call to `moveToRecycleBin` depends on the
  // item.
  drag.handleDropOnRecycleBin(event)
  expect(spies.moveToRecycleBin).toHaveBeenCalledTimes(Number(isTaken))
  expect(dragState().draggedTask).toBeNull()
})

// A start is held back so that the task ends by midnight: 1440 - 120 = 1320, which is 22:00. The
// night shift runs past midnight already, so that limit must not apply to it: 1440 - 480 = 960
// would stop it at 16:00.
test.each([
  ['a night shift an hour earlier, or an hour later', { startTime: '22:00', duration: 480 }, ['21:00', '23:00']],
  ['an evening no further than it ends by midnight', { startTime: '20:00', duration: 120 }, ['21:00', '22:00']],
])('the mouse drags %s', (_, plan, starts) => {
  const { drag } = open().current
  const event = { target: null, dataTransfer: null, preventDefault() {} }
  drag.handleDragStart({ ...task, ...plan }, 'calendar', { ...event, clientY: 0 })
  const shown = [21, 23].map(hour => {
    drag.handleDragOver({ ...event, clientY: hour * 60 }, date)
    return dragState().dragPreviewTime
  })
  expect(shown).toEqual(starts)
})

// Touching

const fingers = (...points: [number, number][]) => points.map(([clientX, clientY]) => ({ clientX, clientY }))

/**
 * A plain event with `touches` added; without points the list is empty, as when the last finger
 * lifts. It has to bubble to reach the listeners on the document, and be cancelable for
 * `defaultPrevented` to tell anything.
 */
function touched(type: string, ...points: [number, number][]) {
  const event = new Event(type, { bubbles: true, cancelable: true })
  return Object.assign(event, { touches: fingers(...points) })
}

/** A card that a finger holds until it can be carried. */
function lift(planner: ReturnType<typeof open>, ...[item, source]: [Task, 'calendar'] | [TodayRoutine, 'routine']) {
  const card = document.body.appendChild(document.createElement('div'))
  card.dataset.dragHandle = ''
  const event = { touches: fingers([500, 300]), target: card, currentTarget: card }
  act(() => planner.current.drag.handleMobileTaskTouchStart(event as never, item, source))
  // The card can be carried only after a hold. The check below makes a test fail here, and not
  // later at a drop that never was one.
  act(() => void vi.advanceTimersByTime(500))
  expect(dragState().mobileDragTaskIdState).toBe(item.id)
  return {
    card,
    send: (type: string, ...points: [number, number][]) => act(() => void card.dispatchEvent(touched(type, ...points))),
  }
}

test('a carried card lands where its line stood', () => {
  const planner = open()
  const { send } = lift(planner, task, 'calendar')
  // 161 pixels down is one hour, so 09:00 becomes 10:00. The place of the finger itself, 461,
  // would read as about 07:45.
  send('touchmove', [500, 300 + 161])
  send('touchend')
  expect(planner.current.tasks[0]?.startTime).toBe('10:00')
  expect(dragState().mobileDragTaskIdState).toBeNull()
})

test.each([
  ['the system', (send: ReturnType<typeof lift>['send']) => send('touchcancel')],
  ['a second finger', (send: ReturnType<typeof lift>['send']) => send('touchmove', [500, 500], [600, 500])],
  ['a hidden page', () => act(() => void document.dispatchEvent(new Event('visibilitychange')))],
  [
    'a card drawn away',
    (send: ReturnType<typeof lift>['send'], card: Element) => {
      // A touch goes on sending its events to the element it began on, even a detached one, and
      // from there they no longer bubble to the document.
      card.remove()
      send('touchend')
    },
  ],
])('%s ends the drag without a drop, and gives the page back', (_, interrupt) => {
  const planner = open()
  const { card, send } = lift(planner, task, 'calendar')
  // Far enough for a drop at 10:00, so an interruption that still dropped the card would show in
  // the last line.
  send('touchmove', [500, 461])
  interrupt(send, card)
  expect(dragState().mobileDragTaskIdState).toBeNull()
  // No inline style may be left on the root element, and a later `touchmove` must go through
  // unprevented, or the page could not scroll.
  expect(document.documentElement.style.length).toBe(0)
  const move = touched('touchmove', [500, 600])
  document.dispatchEvent(move)
  expect(move.defaultPrevented).toBe(false)
  send('touchend')
  expect(planner.current.tasks[0]?.startTime).toBe('09:00')
})

const overTrash: [number, number] = [980, 720]
/**
 * Never added to the page: the hook reaches it through `trashFabRef`, and its rectangle, 950 to
 * 1014 by 690 to 754, contains `overTrash`.
 */
const trashButton = document.createElement('div')
trashButton.getBoundingClientRect = () => new DOMRect(950, 690, 64, 64)

test('the trash takes tasks, but neither device events nor, where it has no button, routines', () => {
  const planner = open()
  const { trashFabRef } = planner.current.drag
  const carryToTrash = ({ send }: ReturnType<typeof lift>) => {
    send('touchmove', overTrash)
    // Read while the finger is still down, because the release ends the carry.
    const { mobileDragOverTrash } = dragState()
    send('touchend')
    return mobileDragOverTrash
  }
  trashFabRef.current = trashButton
  expect(carryToTrash(lift(planner, deviceEvent, 'calendar'))).toBe(false)
  // Let go over the trash, a device event is neither deleted nor moved to another time.
  expect(planner.current.tasks[1]).toEqual(deviceEvent)
  trashFabRef.current = null
  expect(carryToTrash(lift(planner, routine, 'routine'))).toBe(false)
  // Without a button the same spot is an ordinary place on the timeline, so the routine gets a new
  // time.
  expect(planner.current.routines[0]?.startTime).not.toBe('08:00')
  expect(spies.moveToRecycleBin).not.toHaveBeenCalled()
  trashFabRef.current = trashButton
  expect(carryToTrash(lift(planner, task, 'calendar'))).toBe(true)
  expect(spies.moveToRecycleBin).toHaveBeenCalledWith('t', false)
})
