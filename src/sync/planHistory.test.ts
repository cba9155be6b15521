/*
 * Feeds hand-made tasks and a fixed clock to the plan bookkeeping and checks what it notes. A
 * result may go back in as the earlier copy, as in a series of edits. The merging of two copies is
 * tested directly, without a clock.
 */
import { expect, it } from 'vitest'
import type { Task } from '../tasks'
import { mergeDeferrals, mergePlanTrail, notePlanHistory } from './planHistory'

/**
 * Months count from zero: this is 2 March, 09:00 local time, the same day as `today`.
 */
const now = new Date(2026, 2, 2, 9, 0)
const task = (date: string | null, startTime: string | null, fields: Partial<Task> = {}): Task => ({
  id: 'a',
  title: 'a',
  date,
  startTime,
  ...fields,
})
const today = '2026-03-02'

it('notes the first plan once', () => {
  const [planned] = notePlanHistory([task(today, '10:00', { duration: 30 })], [], now)
  expect(planned?.originalPlan).toEqual({ date: today, startTime: '10:00', duration: 30 })
  const [moved] = notePlanHistory([task(today, '11:00')], planned ? [planned] : [], now)
  expect(moved?.originalPlan).toBe(planned?.originalPlan)
  // The earlier copy had a plan but no note of its first one, so 11:00 must not pass for it.
  const [unknown] = notePlanHistory([task(today, '11:00')], [task(today, '10:00')], now)
  expect(unknown?.originalPlan).toBeUndefined()
})

// A start at minute 540 has passed when the clock shows 540; one at 541 has not.
it.each([
  ['begun just now', task(today, '09:00'), 1],
  ['still to come', task(today, '09:01'), undefined],
  ['of yesterday', task('2026-03-01', '23:00'), 1],
  ['of the whole day', task(today, '00:00', { isAllDay: true }), undefined],
  ['of yesterday without a time', task('2026-03-01', null), undefined],
])('a move of a task %s', (_, before, deferrals) => {
  const [moved] = notePlanHistory([task(today, '10:00')], [before], now)
  expect(moved?.deferrals).toBe(deferrals)
  expect(moved?.planTrail).toEqual(deferrals && [{ at: now.getTime(), date: today, startTime: '10:00' }])
})

it('keeps the last six moves', () => {
  let list = [task('2026-02-01', '09:00')]
  // Seven moves, each away from a past date: the count reaches 7 while the trail drops its oldest
  // entry.
  for (let day = 2; day <= 8; day++)
    list = notePlanHistory([{ ...list[0], ...task(`2026-02-0${day}`, '09:00') }], list, now)
  expect(list[0]?.deferrals).toBe(7)
  expect(list[0]?.planTrail).toHaveLength(6)
})

it('merges what two copies know', () => {
  const move = (at: number) => ({ at, date: today, startTime: '09:00' })
  expect(mergePlanTrail([move(2), move(1), { at: 'x' }], [move(3), move(2)])).toEqual([move(1), move(2), move(3)])
  expect(mergePlanTrail([], undefined)).toBeUndefined()
  expect([mergeDeferrals('3', 2), mergeDeferrals(0, undefined)]).toEqual([3, undefined])
})
