// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { startTranslation } from '../core/translation'
import { giveNewIds } from '../tasks'
import { usePlanner } from './App'

/**
 * An hour from 16:00, the moment at which the faked clock starts, so that the tasks are due as the
 * planner opens.
 */
const planned = (id: string) => ({ id, title: id, date: '2026-03-11', startTime: '16:00', duration: 60 })
const stamp = '2026-03-11T08:00:00.000Z'

let planner: ReturnType<typeof open>
const open = () => renderHook(() => usePlanner())
/**
 * Looked up at each call, because every render puts a new result in place of the last.
 */
const app = () => planner.result.current.app
const feature = () => planner.result.current.feature

beforeAll(startTranslation)
// The clock and the stored tasks have to be there before the planner opens. The session is entered
// and its timer started in two acts, so that the second call goes to the callbacks of the new
// render.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2026-03-11T16:00:00') })
  const tasks = ['a', 'b'].map(id => ({ ...planned(id), lastModified: stamp }))
  localStorage.setItem('dar-adarave-tasks', JSON.stringify(tasks))
  planner = open()
  act(() => feature().enterFocusMode())
  act(() => feature().startFocusTimer())
})
afterEach(() => {
  planner.unmount()
  localStorage.clear()
  vi.useRealTimers()
})

it('leaves what was changed elsewhere the later one, also as a computer wakes with its timer', async () => {
  await act(() => vi.advanceTimersByTimeAsync(10 * 60_000))
  // This moves the clock without running a timer, as sleep does. The next second then finds the
  // morning after, but only the ten minutes before it count: 5 for each of the two tasks. Their
  // stamp is a single millisecond above the stored one, so that nearly any change made elsewhere
  // is later.
  vi.setSystemTime(new Date('2026-03-12T08:00:00'))
  await act(() => vi.advanceTimersByTimeAsync(1000))
  const credited = { focusMinutes: 5, lastModified: '2026-03-11T08:00:00.001Z' }
  expect(app().tasks).toMatchObject([credited, credited])
})

it('goes on with a task that has got another id', () => {
  act(() => feature().focusCompleteTask('a'))
  act(() => {
    const tasks = app().tasks.map(task => (task.id === 'a' ? { ...task, id: 'line' } : task))
    giveNewIds([{ id: 'a', successor: 'line' }], tasks)
    app().setTasks(tasks)
  })
  // Takes back that "a" was done, after its id has become "line". The step of undo has to follow
  // the new id, as does the session, or the two tasks completed next would not make a count of 2
  // and open the figures.
  act(() => app().performUndo())
  act(() => feature().focusCompleteTask('b'))
  act(() => feature().focusCompleteTask('line'))
  act(() => vi.advanceTimersByTime(1000))
  expect([feature().focusPage, feature().focusStats.taskCount]).toEqual(['stats', 2])
})

it('counts each minute once on a journey into another time zone', async () => {
  const { TZ } = process.env
  // 26 minutes before the change of zone and 10 after it make 36, in one session and under one
  // date.
  await act(() => vi.advanceTimersByTimeAsync(26 * 60_000))
  process.env.TZ = 'Europe/London'
  await act(() => vi.advanceTimersByTimeAsync(10 * 60_000))
  act(() => feature().exitFocusMode())
  process.env.TZ = TZ
  expect(feature().focusLog).toMatchObject({ '2026-03-11': { totalMinutes: 36, sessions: 1 } })
})

it('gives all its minutes to the tasks that can keep them, and tells how long a repeating one lasts', async () => {
  planner.unmount()
  const standUp = { ...planned('stand-up'), startTime: '16:30', recurrence: { type: 'daily', startDate: '2026-03-01' } }
  localStorage.setItem('dar-adarave-tasks', JSON.stringify([planned('report')]))
  localStorage.setItem('dar-adarave-recurring-tasks', JSON.stringify([standUp]))
  planner = open()
  act(() => feature().enterFocusMode())
  act(() => feature().startFocusTimer())
  expect(feature().focusBlockTasks).toMatchObject([{ id: 'report' }, { title: 'stand-up', duration: 60 }])
  // Both tasks are in the block, but the day of a series gets no minutes: the report has all 24,
  // not half of them.
  await act(() => vi.advanceTimersByTimeAsync(24 * 60_000))
  act(() => feature().exitFocusMode())
  expect(app().tasks).toMatchObject([{ id: 'report', focusMinutes: 24 }])
})

it('is there again, paused, when a reload or a crash cuts off a project’s session', async () => {
  act(() => feature().exitFocusMode(false))
  act(() => void feature().addProject({ title: 'House', hyperzelvo: { enabled: true } }))
  const { id } = feature().projects[0] ?? {}
  act(() => feature().enterHyperZelvoMode(String(id), '2026-03-11'))
  act(() => feature().startHyperZelvoTimer())
  await act(() => vi.advanceTimersByTimeAsync(10 * 60_000))
  // Cut off after 10 minutes, with 15 left to work. The clock then goes on to 18:00, yet the
  // session comes back with those 15 minutes and no end time, and its figures say 600 seconds: the
  // time away counts for nothing.
  planner.unmount()
  vi.setSystemTime(new Date('2026-03-11T18:00:00'))
  planner = open()
  expect(feature().hzSession).toMatchObject({ projectId: id, page: 'leaving' })
  expect(feature().hzClock.timer).toMatchObject({ phase: 'work', endsAt: null, leftMs: 15 * 60_000 })
  act(() => feature().completeHyperZelvoSession())
  expect(feature().hzSession?.figures).toMatchObject({ elapsedSeconds: 600 })
  planner.unmount()
  planner = open()
  expect(feature().hzSession).toBeNull()
})
