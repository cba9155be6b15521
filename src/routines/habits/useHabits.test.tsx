// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { toDateKey } from '../../lib/civilDate'
import type { UndoStep } from '../../lib/undoStep'
import { alone } from '../household.fixture'
import { useHabits } from './useHabits'

/**
 * `incrementHabit` takes its date from the clock, so the date given to the hook must come from
 * there too.
 */
const today = toDateKey(new Date())
const fields = { name: 'Water', icon: 'Droplets', color: 'blue', type: 'doMore', target: 2 } as const

function start() {
  const playUISound = vi.fn()
  const pushUndoAction = vi.fn<(step: UndoStep) => void>()
  const { result } = renderHook(() => useHabits({ ...alone, today, playUISound, pushUndoAction }))
  // Parses what a slice would store under its key; an unknown key gives null.
  const stored = (key: string) => JSON.parse(result.current.slices.find(slice => slice.key === key)?.text() ?? 'null')
  return { result, stored, playUISound, pushUndoAction }
}

test('two taps in one event both count, and the count is stamped for merges', () => {
  const { result, stored, playUISound } = start()
  act(() => result.current.addHabit(fields))
  const id = result.current.habits[0]?.id ?? ''
  // No render happens between the two taps, so the second must read the live count. Taken from the
  // rendered state, both would write 1.
  act(() => {
    result.current.incrementHabit(id)
    result.current.incrementHabit(id)
  })
  expect(result.current.getTodayHabitCount(id)).toBe(2)
  // The habit was created today, so the streak looks at this one day: count 2 meets target 2.
  expect(result.current.habitStreaks[id]).toEqual({ current: 1, best: 1 })
  expect(playUISound).toHaveBeenCalledTimes(2)
  expect(Object.keys(stored('dar-adarave-habit-log-timestamps'))).toEqual([`${today}:${id}`])

  // A date passed in wins over the clock, and the other days stay as they are.
  act(() => result.current.setHabitCount(id, 5, '2024-01-01'))
  expect(result.current.habitLogs['2024-01-01']).toEqual({ [id]: 5 })
})

test('undo takes back one tap and keeps what another window has counted since', () => {
  const { result, pushUndoAction } = start()
  // No habit with this id exists; counts are kept by id alone and don't look the habit up.
  act(() => result.current.incrementHabit('a'))
  // Stands for a write from elsewhere. The tap's step holds a difference of 1, so undo gives 4 - 1
  // = 3 and redo 4 again, not the 0 and 1 of the tap itself.
  act(() => result.current.setHabitLogs({ [today]: { a: 4 } }))
  const step = pushUndoAction.mock.lastCall?.[0]
  act(() => void step?.undo())
  expect(result.current.getTodayHabitCount('a')).toBe(3)
  act(() => void step?.redo())
  expect(result.current.getTodayHabitCount('a')).toBe(4)
})

test('a count that stays what it was leaves no step of undo', () => {
  const { result, pushUndoAction } = start()
  // The count is raised to 0 before it is compared with the present 0, so the difference is
  // nothing.
  act(() => result.current.setHabitCount('a', -1))
  expect(pushUndoAction).not.toHaveBeenCalled()
})

test('undo brings a deleted habit back to its place, but not twice when it came back with an edit elsewhere', () => {
  const { result, pushUndoAction } = start()
  const habits = ['a', 'b', 'c'].map(id => ({ ...fields, id }))
  const ids = () => result.current.habits.map(({ id }) => id)
  act(() => result.current.setHabits(habits))
  act(() => result.current.deleteHabit('a'))
  expect(ids()).toEqual(['b', 'c'])
  const step = pushUndoAction.mock.lastCall?.[0]
  act(() => void step?.undo())
  expect(ids()).toEqual(['a', 'b', 'c'])

  act(() => void step?.redo())
  // After redo has deleted the habit again, the whole list comes back by another way. The undo
  // that follows must find `a` present and not add a second one.
  act(() => result.current.setHabits(habits))
  act(() => void step?.undo())
  expect(ids()).toEqual(['a', 'b', 'c'])
})

test('an archived habit is no longer active, and habits of older versions get all days', () => {
  const { result } = start()
  const old = JSON.stringify([
    { ...fields, id: 'a' },
    { ...fields, id: 'b' },
  ])
  // The first slice holds the habits. Loading through it, rather than `setHabits`, is what fills
  // in the missing weekdays.
  act(() => result.current.slices[0]?.load(old))
  act(() => result.current.archiveHabit('a'))
  expect(result.current.activeHabits.map(({ id, scheduledDays }) => [id, scheduledDays?.length])).toEqual([['b', 7]])
  // Archiving hides a habit from the active list but leaves its record in place.
  expect(result.current.habits).toHaveLength(2)
})

test('a phone counts into its own user’s habits, and into nobody’s while it is not known whose it is', () => {
  const steps = { ...fields, unit: 'steps', source: 'healthConnect' }
  const habits = ['ann', 'bo', undefined].map(ownerSyncId => ({ ...steps, id: ownerSyncId ?? 'all', ownerSyncId }))
  const counted = (isMeUnknown: boolean) => {
    // The stub must stand before the hook renders, since permissions and counts are read on mount.
    // It has no sleep check, so sleep counts as not granted.
    vi.stubGlobal('TolvaneNative', {
      checkStepsPermission: () => 'granted',
      // Days other than today answer 0, which raises nothing, so only today gets counts.
      getSteps: (date: string) => JSON.stringify({ steps: date === today ? 900 : 0 }),
    })
    // While the user is unknown every habit passes as owned. This test would therefore feed all
    // three if the hook relied on `ownedBy` alone.
    const ownedBy = ({ ownerSyncId }: { ownerSyncId?: string }) => isMeUnknown || ownerSyncId !== 'ann'
    const household = { ...alone, ownedBy, isMeUnknown }
    const { result, unmount } = renderHook(() =>
      useHabits({ ...household, today, playUISound() {}, pushUndoAction() {} }),
    )
    // The new list changes the habits to be fed, and that starts an import at once.
    act(() => result.current.setHabits(habits as never))
    const logs = result.current.habitLogs[today] ?? {}
    unmount()
    vi.unstubAllGlobals()
    return Object.keys(logs).sort()
  }
  // A known user gets their own and the unowned habit, but not Ann's; an unknown one gets only the
  // unowned.
  expect([counted(false), counted(true)]).toEqual([['all', 'bo'], ['all']])
})
