// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useAsPlaces } from '../../classic'
import { useSharedState, useWatchableState } from '../../core'
import type { PhaseClock } from '../../routines'
import type { Task } from '../../tasks'
import { useDesktopShellBridge } from './useDesktopShellBridge'

/**
 * The factory of `vi.mock` runs before the module's own constants exist, so the flag has to be
 * hoisted too. It is read at each call, which lets a test switch windows before it mounts the
 * hook.
 */
const tray = vi.hoisted(() => ({ isOpen: false }))
vi.mock('../../platform/trayWindow', () => ({ isTrayWindow: () => tray.isOpen }))

/**
 * The main window is expected to listen to all four, the tray window only to `onCommand`.
 */
const subscriptions = ['onCommand', 'onRequestState', 'onBackgroundAction', 'onTrayNavigate']
/**
 * Each of these becomes a function that only notes its own name, so that tests can compare which
 * pushes came and in what order.
 */
const pushes = [
  'pushState',
  'setBadgeCount',
  'pushCurrentTask',
  'pushFocusState',
  'setGlobalHotkey',
  'setMainWindowHotkey',
]

/**
 * Puts a shell into the global scope and hands out its records. Tests call it before `openMain`,
 * as the hook speaks to the shell while it mounts.
 */
function openShell() {
  const listeners: Record<string, (value?: unknown) => void> = {}
  const calls: string[] = []
  // Unsubscribing deletes the entry, so the keys of `listeners` are the subscriptions that are
  // live. There is one place per name: a second listener would replace the first.
  const subscribe = (name: string) => (listener: () => void) => {
    listeners[name] = listener
    return () => delete listeners[name]
  }
  vi.stubGlobal('DesktopShellBridge', {
    isDesktopShell: true,
    ...Object.fromEntries(subscriptions.map(name => [name, subscribe(name)])),
    ...Object.fromEntries(pushes.map(name => [name, () => void calls.push(name)])),
  })
  // `act` lets React finish the state changes before the test reads them. A name without a
  // listener is passed over silently, so a test that expects no call can't tell a missing
  // subscription from an ignored message.
  return { calls, listeners, raise: (name: string, value?: unknown) => act(() => listeners[name]?.(value)) }
}

/**
 * The default date is the day of `now`, so a task counts for today unless a test says otherwise.
 */
const task = (id: string, more: Partial<Task> = {}): Task => ({ id, title: id, date: '2025-06-10', ...more })

/**
 * The end is counted from `now`: with 10 minutes the phase ends at 09:40. `now` is declared
 * further down, which works because this is called only while a test runs.
 */
const runningFor = (minutes: number): PhaseClock['timer'] => ({
  phase: 'work',
  cycleCount: 1,
  lengthMs: 25 * 60_000,
  endsAt: now.getTime() + minutes * 60_000,
  leftMs: 0,
})

/** Its hand is moved by the test. */
function makeClock(timer: PhaseClock['timer']) {
  // Listeners are told by `pass` alone. No real time is involved, so a test decides exactly when a
  // second has gone by.
  const listeners = new Set<() => void>()
  let moment = now.getTime()
  const seenAt = {
    now: () => moment,
    subscribe(listener: () => void) {
      listeners.add(listener)
      return () => listeners.delete(listener)
    },
  }
  // Kept apart from the clock, so that a test can take out the function that was passed to it and
  // run that on lengths of its own.
  const setLengths = vi.fn()
  const lengths = { work: 25, shortBreak: 5, longBreak: 15 }
  return {
    clock: { timer, seenAt, lengths, setLengths } as unknown as PhaseClock,
    setLengths,
    pass(seconds: number) {
      // The moment has to move before the listeners are called, or they would read the old time.
      moment += seconds * 1000
      for (const listener of listeners) listener()
    },
  }
}

/**
 * Mounts the bridge as a main window would, with the given tasks stored. The operations are spies,
 * while both task lists are real state: a test either looks at a call or reads what the lists have
 * become.
 */
function openMain(stored: Task[] = [], isLoaded = true) {
  const operations = {
    toggleComplete: vi.fn(),
    moveToInbox: vi.fn(),
    moveToRecycleBin: vi.fn(),
    clearDeadline: vi.fn(),
    postponeTask: vi.fn(),
    scheduleTaskAtNextSlot: vi.fn(),
    generateBriefing: vi.fn(),
    keepBriefing: vi.fn(),
    dismissBriefing: vi.fn(),
    incrementHabit: vi.fn(),
    setHabitCount: vi.fn(),
    toggleRoutineCompletion: vi.fn(),
    dismissGettingStarted: vi.fn(),
    finishGettingStarted: vi.fn(),
    setSelectedDate: vi.fn(),
    dismissReminder: vi.fn(),
    snoozeReminder: vi.fn(),
    enterFocusMode: vi.fn(),
    startFocusTimer: vi.fn(),
    exitFocusMode: vi.fn(),
    skipFocusPhase: vi.fn(),
    dismissFocusStats: vi.fn(),
    focusCompleteTask: vi.fn(),
    enterHyperZelvoMode: vi.fn(),
    showGoal: vi.fn(),
    setShowDayDial: vi.fn(),
    openHabits: vi.fn(),
    openRoutines: vi.fn(),
    openReschedule: vi.fn(),
    setFramesModalTab: vi.fn(),
    setShowFramesModal: vi.fn(),
    startHyperZelvoTimer: vi.fn(),
    exitHyperZelvoMode: vi.fn(),
    skipHyperZelvoPhase: vi.fn(),
    completeHyperZelvoSession: vi.fn(),
    hzCompleteTask: vi.fn(),
    playUISound: vi.fn(),
    setUndoToast: vi.fn(),
    setSyncNotification: vi.fn(),
    showAdded: vi.fn(),
  }
  // Also given as `goToTask` below, so one check covers both ways: no call means that neither a
  // task nor a date was opened.
  const goToMoment = vi.fn()
  const goToGoal = vi.fn()
  const [startFocus, goToSession] = [vi.fn(), vi.fn()]
  // The focus clock is in the middle of a phase with 600 seconds left; the session's clock has no
  // timer.
  const focus = makeClock(runningFor(10))
  const session = makeClock(null)
  // These are made once, outside the render callback. New functions or arrays at each render would
  // look like changed input to whatever compares by identity.
  const noCount = () => 0
  const openHabits = () => {}
  const isVisibleForUser = () => true
  const nothing: never[] = []
  const hook = renderHook(
    ({ dataLoaded }) => {
      const [tasks, setTasks] = useSharedState(stored)
      const [unscheduledTasks, setUnscheduledTasks] = useSharedState<Task[]>([])
      const [activeReminders] = useWatchableState<never[]>(nothing)
      // Routine `r` starts out ticked. The tests of `toggle-routine` rely on it, and on `other`
      // being absent.
      const [routineCompletions, setRoutineCompletions] = useSharedState<Partial<Record<string, string>>>({ r: 'x' })
      useAsPlaces({
        goToMoment,
        goToTask: goToMoment,
        goToGoal,
        openHabits,
        openRoutines: openHabits,
        openSmartSchedule: openHabits,
        openReschedule: openHabits,
        startFocus,
        goToSession,
      })
      // Comes after `useAsPlaces`, whose effect therefore runs first: the places are registered by
      // the time the bridge's own effects start.
      useDesktopShellBridge({
        ...operations,
        t: ((key: string) => key) as unknown as TFunction,
        // Runs the change at once and keeps no history, so the lists show the result directly.
        pushUndo: change => change(),
        asVaultTask: added => added,
        dataLoaded,
        currentTime: now,
        tasks,
        unscheduledTasks,
        // Reads the setters' current values and not those of this render, so a second action sees
        // what the first has just stored. The binned task is there to show that a known task isn't
        // added again.
        listsNow: () => ({
          tasks: setTasks.now(),
          unscheduledTasks: setUnscheduledTasks.now(),
          recycleBin: [task('binned')],
          recurringTasks: [],
        }),
        // Stores just the two lists that the tests read. With null there is nothing to change, and
        // the answer is false.
        changeLists(changes) {
          if (changes?.tasks) setTasks(changes.tasks)
          if (changes?.unscheduledTasks) setUnscheduledTasks(changes.unscheduledTasks)
          return changes !== null
        },
        routineCompletions,
        setRoutineCompletions,
        todayAgenda: nothing,
        expandedRecurringTasks: nothing,
        isVisibleForUser,
        use24HourClock: true,
        habitsEnabled: false,
        activeHabits: nothing,
        getTodayHabitCount: noCount,
        todayRoutines: nothing,
        goalsProjectsEnabled: false,
        goals: nothing,
        projects: nothing,
        activeReminders,
        focusModeAvailable: true,
        focusPage: 'timer',
        focusClock: focus.clock,
        focusBlockTasks: tasks,
        hzSession: null,
        hzClock: session.clock,
        hzTasks: nothing,
      })
      return { tasks, unscheduledTasks }
    },
    { initialProps: { dataLoaded: isLoaded } },
  )
  return { ...hook, operations, goToMoment, goToGoal, startFocus, goToSession, focus, session }
}
/**
 * Without a zone the string is read as local time, so the day and the 09:30 hold wherever the
 * tests run.
 */
const now = new Date('2025-06-10T09:30')

// The marks of applied voice results and the hotkeys live in this store, and would reach into the
// next test.
beforeEach(() => localStorage.clear())
afterEach(() => {
  // Unmounting comes first, while the shell is still in place: the hook has last pushes to make
  // when it goes.
  cleanup()
  vi.unstubAllGlobals()
})

describe('the main window', () => {
  it('speaks to the shell once the data are loaded', () => {
    // With this entry stored, `setGlobalHotkey` is expected among the first calls. None is stored
    // for the main window here, and no `setMainWindowHotkey` is expected.
    localStorage.setItem('tl-tray-hotkey', 'Ctrl+Space')
    const { calls, listeners, raise } = openShell()
    const { rerender, unmount } = openMain([], false)
    // Until the data are loaded there is neither a push nor a subscription: an empty day must not
    // be told as the real one.
    expect([calls, Object.keys(listeners)]).toEqual([[], []])
    rerender({ dataLoaded: true })
    expect(calls).toEqual(['setGlobalHotkey', 'setBadgeCount', 'pushState', 'pushFocusState', 'pushCurrentTask'])
    expect(Object.keys(listeners).sort()).toEqual(subscriptions.toSorted())
    raise('onRequestState')
    // The first five calls are those of the start. A request for the state repeats the badge and
    // the day, but not the focus or the current task.
    expect(calls.slice(5)).toEqual(['setBadgeCount', 'pushState'])
    unmount()
    expect(listeners).toEqual({})
  })

  it('leads where the tray points', () => {
    const { raise } = openShell()
    const { goToMoment, goToGoal, startFocus, goToSession } = openMain()
    // No task is stored, so this id leads nowhere. The next action is a name that plain objects
    // inherit, which must not pass for a known one.
    raise('onTrayNavigate', { action: 'goto-task', taskId: 1 })
    raise('onTrayNavigate', { action: 'constructor' })
    expect(goToMoment).not.toHaveBeenCalled()
    raise('onTrayNavigate', { action: 'goto-date', date: '2025-06-11', startTime: '09:00' })
    expect(goToMoment).toHaveBeenCalledExactlyOnceWith('2025-06-11', '09:00')
    raise('onTrayNavigate', { action: 'goals', goalId: 'swim' })
    expect(goToGoal).toHaveBeenCalledExactlyOnceWith('swim')
    raise('onTrayNavigate', { action: 'focus-mode' })
    expect(startFocus).toHaveBeenCalledOnce()
    // Lacks its date and has to be dropped; the check for exactly one call below proves it.
    raise('onTrayNavigate', { action: 'hyperzelvo', projectId: 'p' })
    raise('onTrayNavigate', { action: 'hyperzelvo', projectId: 'p', date: '2025-06-10' })
    expect(goToSession).toHaveBeenCalledExactlyOnceWith('p', '2025-06-10', false)
  })

  // The last column holds the arguments of the one expected call. An empty list means a call
  // without arguments, and null means no call, as when a command lacks its id or date.
  it.each([
    [{ type: 'day:habit:increment', id: 'h' }, 'incrementHabit', ['h']],
    [{ type: 'day:routine:complete', id: 'r' }, 'toggleRoutineCompletion', ['r']],
    [{ type: 'day:habit:increment' }, 'incrementHabit', null],
    [{ type: 'day:task:complete', id: 'a' }, 'focusCompleteTask', ['a']],
    [{ type: 'day:focus:stop' }, 'exitFocusMode', []],
    [{ type: 'day:hz:start', projectId: 'p', date: '2025-06-10' }, 'enterHyperZelvoMode', ['p', '2025-06-10']],
    [{ type: 'day:hz:start', projectId: 'p' }, 'enterHyperZelvoMode', null],
    [{ type: 'day:hz:complete' }, 'completeHyperZelvoSession', []],
  ] as const)('obeys %o', (command, operation, expected) => {
    const { raise } = openShell()
    const { operations } = openMain()
    raise('onCommand', command)
    // An empty list is truthy, so `[]` still demands one call; only null leads to the check for
    // none.
    expect(operations[operation].mock.calls).toEqual(expected ? [expected] : [])
  })
})

it('tells the shell and the tray the same seconds, without a new snapshot of the day', () => {
  openShell()
  const pushed: Record<string, object[]> = { pushState: [], pushFocusState: [] }
  for (const name of Object.keys(pushed)) {
    // Replaces the two pushes with ones that keep the states themselves, as the names alone would
    // not show the seconds.
    Object.assign(DesktopShellBridge as object, { [name]: (state: object) => pushed[name]?.push(state) })
  }
  const { focus } = openMain([task('Write')])
  // Of 600 seconds 599.5 are left, which still counts as 600, so no second push may follow.
  act(() => focus.pass(0.5))
  expect(pushed.pushFocusState).toHaveLength(1)
  // Now 598.5 seconds are left, and both the shell and the tray are told 599.
  act(() => focus.pass(1))
  const running = { phase: 'work', secondsRemaining: 599, running: true, cycleCount: 1 }
  expect(pushed.pushFocusState?.at(-1)).toEqual({ active: true, ...running })
  const [before, after] = (pushed.pushState ?? []).slice(-2) as { scheduledTasks: object; focus: object }[]
  expect(after?.focus).toMatchObject({ ...running, available: true, setup: false, nextFocusTask: { id: 'Write' } })
  // `toBe` asks for the very same array: a tick may renew the focus part, but must not build the
  // day again.
  expect(after?.scheduledTasks).toBe(before?.scheduledTasks)
})

it('leaves no plans in the shell when the planner goes, as with a sign-out', () => {
  openShell()
  const told = { pushState: vi.fn(), pushCurrentTask: vi.fn(), pushReminders: vi.fn(), setBadgeCount: vi.fn() }
  Object.assign(DesktopShellBridge as object, told)
  // Joins the last value given to each push in the order of `told`: the state, the current task,
  // the reminders and the badge. JSON writes undefined in a list as null, so the two look alike
  // here.
  const lastOnes = () => JSON.stringify(Object.values(told).map(({ mock }) => mock.lastCall?.[0]))
  const { unmount } = openMain([task('Write', { startTime: '09:00', duration: 60 })])
  expect(lastOnes()).toMatch(/Write.*,null,\[\],1\]$/)
  unmount()
  // The lookahead refuses the title at every position, so it may not remain anywhere in the last
  // state. The badge falls from 1 to 0.
  expect(lastOnes()).toMatch(/^((?!Write).)*,null,\[\],0\]$/)
})

it('sets the lengths that the shell names, within their limits', () => {
  const { raise } = openShell()
  const { focus } = openMain()
  raise('onCommand', { type: 'day:focus:set-duration', workMinutes: 500, breakMinutes: 0 })
  // `setLengths` is given a function of the old lengths, so the test applies it by hand. 500
  // minutes of work become 120, a break of 0 becomes 1, and the long break, which wasn't named,
  // stays at 15.
  const change = focus.setLengths.mock.calls[0]?.[0]
  expect(change({ work: 25, shortBreak: 5, longBreak: 15 })).toEqual({ work: 120, shortBreak: 1, longBreak: 15 })
})

describe('an action of the tray', () => {
  // The last column says how often the operation may be called. Without `completed` the wish is
  // undefined, which differs from both true and false, so the task is toggled whatever its state.
  // A missing count is no finite number and is dropped, while 0 is a valid one.
  it.each([
    ['completes what is open', { action: 'toggle-complete', taskId: 'open', completed: true }, 'toggleComplete', 1],
    ['leaves done what is done', { action: 'toggle-complete', taskId: 'done', completed: true }, 'toggleComplete', 0],
    ['may only say "the other state"', { action: 'toggle-complete', taskId: 'done' }, 'toggleComplete', 1],
    [
      'ticks a routine',
      { action: 'toggle-routine', routineId: 'other', completed: true },
      'toggleRoutineCompletion',
      1,
    ],
    [
      'leaves a routine ticked',
      { action: 'toggle-routine', routineId: 'r', completed: true },
      'toggleRoutineCompletion',
      0,
    ],
    ['needs to name its habit', { action: 'increment-habit' }, 'incrementHabit', 0],
    ['needs a count', { action: 'set-habit-count', habitId: 'h' }, 'setHabitCount', 0],
    ['ends focus mode', { action: 'focus-stop' }, 'exitFocusMode', 1],
    ['dismisses the first steps', { action: 'end-getting-started', by: 'dismiss' }, 'dismissGettingStarted', 1],
    ['ends the first steps', { action: 'end-getting-started', by: 'finish' }, 'finishGettingStarted', 1],
    ['resets a count', { action: 'set-habit-count', habitId: 'h', count: 0 }, 'setHabitCount', 1],
  ] as const)('%s', (_, action, operation, times) => {
    const { raise } = openShell()
    const { operations } = openMain([task('open'), task('done', { completed: true })])
    raise('onBackgroundAction', action)
    expect(operations[operation]).toHaveBeenCalledTimes(times)
  })

  it('adds a task once', () => {
    const { raise } = openShell()
    const { result } = openMain()
    // The second `new` is found in the inbox and `binned` in the recycle bin, so just one of the
    // three is added. An item that was deleted meanwhile thus doesn't come back.
    for (const id of ['new', 'new', 'binned']) raise('onBackgroundAction', { action: 'add-inbox-task', task: task(id) })
    expect(result.current.unscheduledTasks.map(({ id }) => id)).toEqual(['new'])
  })

  it('applies once what was said to the tray, also after a reload', () => {
    const { raise } = openShell()
    const said = { title: 'Call Ann', tags: [], date: null, time: null, deadline: null, notes: '' }
    const tasks = [{ ...said, id: 'said', duration: 30, priority: 0 }]
    const rename = { action: 'rename', newTitle: 'Daily', taskMatch: 'a', id: 'e', source: 'scheduled' }
    const result = { tasks, edits: [{ ...rename, resolvedTask: task('a') }] }
    // The id is what gets noted as applied. The result under it holds both a new task and a
    // renaming, so the test sees either being done twice.
    const action = { action: 'apply-voice', id: 'once', result }
    const first = openMain([task('a')])
    raise('onBackgroundAction', action)
    raise('onBackgroundAction', action)
    expect(first.result.current).toMatchObject({ tasks: [{ title: 'Daily' }], unscheduledTasks: [{ id: 'said' }] })
    expect(first.result.current.unscheduledTasks).toHaveLength(1)
    first.unmount()
    // The lists start afresh with the old title, while the mark in the local store has outlived
    // the unmount. The title staying `a` shows that the action was skipped.
    const { result: reloaded } = openMain([task('a')])
    raise('onBackgroundAction', action)
    expect(reloaded.current.tasks).toMatchObject([{ title: 'a' }])
  })

  it('moves the main window’s own task to the inbox', () => {
    const { raise } = openShell()
    const { result } = openMain([task('a', { notes: 'newer', startTime: '09:00', duration: 90 })])
    // The message brings an older copy of the task, which the action never reads: it moves the
    // task by its id from the main window's lists, so the newer notes survive.
    const move = { action: 'move-to-inbox', taskId: 'a', inboxTask: task('a', { notes: 'older' }) }
    raise('onBackgroundAction', move)
    raise('onBackgroundAction', move)
    // Date and time are cleared, but the length of 90 minutes stays. The repeated move leaves a
    // single entry.
    const moved = { id: 'a', notes: 'newer', startTime: null, date: null, duration: 90, priority: 0 }
    expect(result.current).toMatchObject({ tasks: [], unscheduledTasks: [moved] })
    expect(result.current.unscheduledTasks).toHaveLength(1)
  })

  it('is not taken for applied when it fails', () => {
    const { listeners } = openShell()
    const { operations } = openMain()
    operations.postponeTask.mockImplementation(() => {
      throw new Error('no room')
    })
    // Calls the listener directly and not through `raise`, so that the error can be seen leaving
    // the listener itself.
    expect(() => listeners.onBackgroundAction?.({ action: 'postpone-task', taskId: 1 })).toThrow('no room')
  })
})

it('does nothing without the shell', () => {
  // This shell lacks `isDesktopShell`, and its only function throws when called: any push would
  // fail the test.
  vi.stubGlobal('DesktopShellBridge', { pushState: vi.fn(() => expect.unreachable()) })
  openMain()
})

it('pushes nothing from the tray window', () => {
  const { calls, listeners } = openShell()
  // Has to be set before the hook is mounted, which is when it decides what to push and to
  // subscribe.
  tray.isOpen = true
  openMain()
  expect([calls, Object.keys(listeners)]).toEqual([[], ['onCommand']])
  // The flag belongs to the module and no hook resets it, so it would turn later tests into tray
  // windows.
  tray.isOpen = false
})
