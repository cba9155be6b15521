/*
 * These tests run the pure functions of routineSelection without React: choices are made against
 * one list, applied to the same or another list, and sometimes reversed. The helpers below fix the
 * clock and fill in defaults, so that each case names only the fields it is about. Identity checks
 * with toBe show that an untouched routine comes out as the same object, not as an equal copy with
 * a new stamp.
 */
import { describe, expect, it } from 'vitest'
import {
  newlyPicked,
  noChoices,
  pickedRoutines,
  type RoutineChoices,
  reverseChoices,
  withChoices,
  withRoutineTime,
  withToggledRoutine,
} from './routineSelection'
import type { TodayRoutine } from './routines'

/**
 * An hour before now, so a routine that has been changed is told from an untouched one by its
 * lastModified.
 */
const then = '2026-03-11T07:00:00.000Z'
const now = new Date('2026-03-11T08:00:00.000Z')
const stamp = now.toISOString()

const routine = (id: string, more: Partial<TodayRoutine> = {}): TodayRoutine => ({
  id,
  name: id,
  bucket: 'everyday',
  startTime: null,
  isAllDay: true,
  duration: 45,
  lastModified: then,
  ...more,
})
/**
 * Only read has a time, so it is the one that shows whether a time survives. All three last 45
 * minutes, which differs from the 15 of a new pick.
 */
const [stretch, read, swim] = [
  routine('stretch'),
  routine('read', { startTime: '07:00', isAllDay: false }),
  routine('swim'),
]
/**
 * The list is what the owner sees; all is the whole household's, from which newlyPicked takes a
 * routine that somebody has already.
 */
const toggle = (choices: RoutineChoices, list: TodayRoutine[], id: string, owner: string | null = null, all = list) =>
  withToggledRoutine(choices, list, newlyPicked({ id, name: id }, 'everyday', owner, all))
const apply = (list: TodayRoutine[], choices: RoutineChoices, removed = {}) =>
  withChoices({ todayRoutines: list, removedTodayRoutineIds: removed }, choices, now)

describe('what is picked', () => {
  it('is today’s list with the changes, and a second press takes each back', () => {
    const list = [stretch, read]
    // Read is in the list, so its choice becomes null; swim is not, so its choice holds the picked
    // routine.
    const chosen = toggle(toggle(noChoices, list, 'read'), list, 'swim')
    expect(pickedRoutines(list, chosen).map(({ id }) => id)).toEqual(['stretch', 'swim'])
    expect(toggle(toggle(chosen, list, 'read'), list, 'swim').size).toBe(0)
    expect(pickedRoutines(list, noChoices)[1]?.startTime).toBe('07:00')
  })
})

describe('applied to the list as it is now', () => {
  it('leaves alone what another window has added and what nobody has touched', () => {
    // The choice was made when swim was not in the list yet, and is applied to a list that has it.
    const after = apply([stretch, read, swim], toggle(noChoices, [stretch, read], 'stretch'))
    expect(after).toEqual({ todayRoutines: [read, swim], removedTodayRoutineIds: { stretch: stamp } })
    expect(after.todayRoutines[0]).toBe(read)
  })

  it('adds a routine of 15 minutes, which is no longer among the removed', () => {
    // Read stays among the removed, since no choice mentions it.
    const after = apply([], toggle(noChoices, [], 'swim'), { swim: then, read: then })
    expect(after).toEqual({
      todayRoutines: [{ ...swim, duration: 15, lastModified: stamp }],
      removedTodayRoutineIds: { read: then },
    })
  })

  it.each([
    ['08:30', { startTime: '08:30', isAllDay: false }],
    [null, { startTime: null, isAllDay: true }],
  ])('gives a routine the time %s and keeps the rest of it', (time, expected) => {
    const [picked] = pickedRoutines([read], noChoices)
    if (!picked) throw new Error('nothing picked')
    const after = apply([read], withRoutineTime(noChoices, picked, time))
    expect(after.todayRoutines).toEqual([{ ...read, ...expected, lastModified: stamp }])
  })

  it('belongs to the user for whom it was picked, and leaves what is others’ and everybody’s', () => {
    const theirs = routine('theirs', { ownerSyncId: 'you' })
    const after = apply([theirs, stretch], toggle(noChoices, [stretch], 'swim', 'me'))
    expect(after.todayRoutines.map(({ id, ownerSyncId }) => [id, ownerSyncId])).toEqual([
      ['theirs', 'you'],
      ['stretch', undefined],
      ['swim', 'me'],
    ])
    expect(after.todayRoutines[0]).toBe(theirs)
  })

  it('shares what another user has today, at its time there, and gives it back', () => {
    const theirs = { ...read, ownerSyncId: 'you' }
    // The owner's own list is empty, but the household's holds read, so the pick takes over 07:00
    // and drops the owner. Its id is in the day already, so withChoices changes that entry and the
    // 45 minutes stay.
    const choices = toggle(noChoices, [], 'read', 'me', [theirs])
    const shared = apply([theirs], choices)
    expect(shared.todayRoutines).toEqual([{ ...read, ownerSyncId: undefined, lastModified: stamp }])
    const back = withChoices(shared, reverseChoices([theirs], choices), now)
    expect(back.todayRoutines).toMatchObject([{ id: 'read', startTime: '07:00', ownerSyncId: 'you' }])
  })

  it('can be taken back with all that the routines held', () => {
    const before = [stretch, read]
    const choices = toggle(toggle(noChoices, before, 'read'), before, 'swim')
    // Reversing gives null for swim, which was not there before, and the whole old routine for
    // read. That is why read comes back with 45 minutes and not with the default 15.
    const back = withChoices(apply(before, choices), reverseChoices(before, choices), now)
    expect(back.todayRoutines).toMatchObject([{ id: 'stretch' }, { id: 'read', startTime: '07:00', duration: 45 }])
    expect(back.todayRoutines).toHaveLength(2)
  })
})
