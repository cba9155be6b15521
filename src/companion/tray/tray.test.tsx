// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { useSharedState } from '../../core'
import type { Task, TaskLists } from '../../tasks'
import type { DayPlanner } from '../desktop/backgroundActions'
import { sendKeptThoughts, sendThought } from './sendActions'
import { shortTimeSpan } from './TrayCurrentTask'
import { trayActions } from './trayActions'
import { useTrayWatchdog, watchActions } from './trayWatchdog'
import { useQuickAdd } from './useQuickAdd'

/** The desktop shell, as the tray window knows it. */
function openShell() {
  // One slot for each event name: a later subscription replaces the earlier one, and unsubscribing
  // empties the slot.
  const listeners: Record<string, (value: never) => void> = {}
  const subscribe = (name: string) => (listener: (value: never) => void) => {
    listeners[name] = listener
    return () => delete listeners[name]
  }
  // Both ways out of the tray write into this one list, so a test can check their order too.
  const sent: { action: string; [field: string]: unknown }[] = []
  const shell = {
    isDesktopShell: true,
    backgroundAction: (action: (typeof sent)[number]) => void sent.push(action),
    // `action` comes after the spread and so replaces the request's own: a 'goto-task' with a
    // `taskId` is recorded as 'open' with that `taskId`.
    openMainAt: (request: object) => void sent.push({ ...request, action: 'open' }),
    ...Object.fromEntries(['onActionSent', 'onActionApplied', 'onTrayVisibility'].map(name => [name, subscribe(name)])),
  }
  // Has to happen before a hook is rendered, as the hooks subscribe to the bridge when they mount.
  vi.stubGlobal('DesktopShellBridge', shell)
  // `act` lets React finish the state changes that the event causes. An event that nobody listens
  // to does nothing.
  const raise = (name: string, value: unknown) => act(() => listeners[name]?.(value as never))
  return { shell, sent, raise }
}

beforeEach(() => {
  // The watchdog's delays are driven by hand. Both stores are emptied because kept thoughts, the
  // typed text and the mark of a failure would otherwise reach the next test.
  vi.useFakeTimers()
  sessionStorage.clear()
  localStorage.clear()
})
afterEach(() => {
  // Unmounts first, so that the effects clean up while the fake timers and the stubbed shell are
  // still there.
  cleanup()
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

describe('the watchdog', () => {
  // The columns are the name, the ids that get confirmed, the time since the first action and the
  // expected number of calls.
  it.each([
    ['barks at the action that was not confirmed', ['b'], 3000, 1],
    ['stays calm when all were', ['a', 'b', 'unknown'], 9000, 0],
    ['waits for three seconds', [], 2999, 0],
  ])('%s', (_, applied, afterMs, expected) => {
    const { shell, raise } = openShell()
    const onLost = vi.fn()
    const end = watchActions(shell, onLost)
    raise('onActionSent', 'a')
    // 'a' is sent at 0 and 'b' at 1000, each with its own three seconds. In the first row 'b' is
    // confirmed, so at 3000 only the timer of 'a' runs out. In the third row the clock stops at
    // 2999, one short of it.
    vi.advanceTimersByTime(1000)
    raise('onActionSent', 'b')
    // 'unknown' was never sent: confirming it clears no timer and must not throw.
    for (const id of applied) raise('onActionApplied', id)
    vi.advanceTimersByTime(afterMs - 1000)
    expect(onLost).toHaveBeenCalledTimes(expected)
    // In the third row both timers are still running here, so the count stays at 0 only if `end`
    // clears them.
    end()
    vi.advanceTimersByTime(9000)
    expect(onLost).toHaveBeenCalledTimes(expected)
  })

  it('reloads the tray, which then says so for a while', () => {
    const { raise } = openShell()
    // Nothing is really reloaded. Unmounting and rendering anew plays the reload, with the
    // session's store left as it was.
    const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
    const first = renderHook(useTrayWatchdog)
    expect(first.result.current).toBe(false)
    raise('onActionSent', 'a')
    vi.advanceTimersByTime(3000)
    expect(reload).toHaveBeenCalledOnce()
    first.unmount()

    const second = renderHook(useTrayWatchdog)
    expect(second.result.current).toBe(true)
    act(() => vi.advanceTimersByTime(6000))
    expect(second.result.current).toBe(false)
    second.unmount()
    // The second hook removed the mark as it mounted, so one failure is announced after one reload
    // only.
    expect(renderHook(useTrayWatchdog).result.current).toBe(false)
  })
})

describe('a quick add', () => {
  const openField = () =>
    renderHook(() => {
      const [inbox, setUnscheduledTasks] = useSharedState<Task[]>([])
      return { inbox, ...useQuickAdd({ setUnscheduledTasks }) }
    })

  it('survives reloads until it has been stored', () => {
    const { sent, raise } = openShell()
    const field = openField()
    act(() => field.result.current.setQuickAddText('  Call Ann '))
    act(() => field.result.current.addQuickTask())
    // The first call has emptied the field, so this one finds no title and adds nothing.
    act(() => field.result.current.addQuickTask())
    expect(field.result.current).toMatchObject({ quickAddText: '', inbox: [{ title: 'Call Ann', duration: 30 }] })
    expect(sent).toMatchObject([{ action: 'add-inbox-task', task: { title: 'Call Ann' } }])
    act(() => field.result.current.setQuickAddText('half a tho'))
    field.unmount()

    const afterReload = openField()
    expect(afterReload.result.current.quickAddText).toBe('half a tho')
    raise('onTrayVisibility', true)
    // Becoming visible sends nothing until the window has been hidden once since the hook mounted.
    expect(sent).toHaveLength(1)
    raise('onTrayVisibility', false)
    raise('onTrayVisibility', true)
    expect(sent[1]).toEqual(sent[0])

    // `isStored` looks for the id in the stored texts, so a saved list that holds the task ends
    // the resending.
    localStorage.setItem('dar-adarave-unscheduled', JSON.stringify([sent[0]?.task]))
    raise('onTrayVisibility', false)
    raise('onTrayVisibility', true)
    expect(sent).toHaveLength(2)
  })

  it('is kept, as is what was said, until the main window has marked it as applied', () => {
    const { sent } = openShell()
    const spoken = { id: 'once', result: { tasks: [], edits: [] } }
    sendThought(spoken)
    sendKeptThoughts()
    // Sent once by `sendThought` itself and once more by `sendKeptThoughts`, as nothing stored
    // mentions the id yet.
    expect(sent).toEqual([0, 1].map(() => ({ action: 'apply-voice', ...spoken })))
    localStorage.setItem('tolvane-tray-voice-applied', 'once')
    sendKeptThoughts()
    expect(sent).toHaveLength(2)
  })

  it('is sent also when the session can keep nothing', () => {
    const { sent } = openShell()
    // With no store, the thought can't be kept, so it arrives only because `sendThought` also
    // tells it directly.
    vi.stubGlobal('sessionStorage', undefined)
    const { result } = openField()
    act(() => result.current.setQuickAddText('Call Ann'))
    act(() => result.current.addQuickTask())
    expect(sent).toMatchObject([{ task: { title: 'Call Ann' } }])
  })
})

// A duration of 0 shows the start alone. 23:30 plus 60 minutes runs past midnight and ends at
// 12:30am.
it.each([
  ['09:00', 0, '9am'],
  ['12:00', 90, '12pm–1:30pm'],
  ['23:30', 60, '11:30pm–12:30am'],
])('tells a task from %s of %i minutes as %s', (start, duration, text) => {
  expect(shortTimeSpan(start, duration)).toBe(text)
})

describe('a change in the tray', () => {
  function openTray(lists: Partial<TaskLists>, completions = {}) {
    const { sent } = openShell()
    const own = vi.fn()
    const planner = {
      listsNow: () => lists,
      setRoutineCompletions: Object.assign(vi.fn(), { now: () => completions }),
    }
    // Members that the planner has are returned as they are; for other names comes `own` with the
    // name bound as first argument. A call of `toggleComplete(1)` is therefore recorded as
    // ['toggleComplete', 1].
    const operations = new Proxy(planner, { get: (known, name) => Reflect.get(known, name) ?? own.bind(null, name) })
    return { sent, own, actions: trayActions(operations as unknown as DayPlanner) }
  }

  it('says which state is wanted', () => {
    // `own` changes nothing, so the lists already hold what the toggle would have led to. The
    // messages must report this state: 'r' has an entry and counts as completed, 'other' has none.
    const task = { id: 1, title: 'a', completed: true }
    const { sent, own, actions } = openTray({ unscheduledTasks: [task] }, { r: '2025-06-10' })
    actions.toggleComplete(1)
    actions.toggleRoutineCompletion('r')
    actions.toggleRoutineCompletion('other')
    expect(own.mock.calls).toEqual([
      ['toggleComplete', 1],
      ['toggleRoutineCompletion', 'r'],
      ['toggleRoutineCompletion', 'other'],
    ])
    expect(sent).toEqual([
      { action: 'toggle-complete', taskId: 1, isInbox: true, completed: true },
      { action: 'toggle-routine', routineId: 'r', completed: true },
      { action: 'toggle-routine', routineId: 'other', completed: false },
    ])
  })

  it('leaves the question which days of a series to delete to the main window', () => {
    const { sent, own, actions } = openTray({ tasks: [{ id: 1, title: 'a' }] })
    // An id that `parseRecurringId` recognises. It is in none of the lists, hence `isInbox: false`
    // below.
    const taskId = 'recurring-s-2025-06-10'
    actions.moveToRecycleBin(taskId)
    expect(own).not.toHaveBeenCalled()
    actions.moveToRecycleBin(1)
    expect(own).toHaveBeenCalledOnce()
    expect(sent).toEqual([
      { action: 'open', taskId },
      { action: 'move-to-recycle-bin', taskId, isInbox: false },
      { action: 'move-to-recycle-bin', taskId: 1, isInbox: false },
    ])
  })
})
