/*
 * Plays two devices that each change their own copy of one weekly series. A change function makes
 * the new lists, `stampEachSeries` stamps the result against the series as it was, and
 * `withLaterRuleAndDays` merges two such copies. `isOn` then tells whether a day still stands in
 * the merged series.
 */
import { expect, it } from 'vitest'
import { withLaterRuleAndDays } from '../lib/ruleAndDays'
import type { RecurringTask, TaskLists } from './records'
import { isOn } from './recurrence'
import { stampEachSeries } from './seriesStamps'
import { withoutOccurrences, withPostponedTask, withToggledCompletion } from './taskChanges'

/**
 * The rule covers Monday to Friday, and the dates asked about below are weekdays. When `isOn` says
 * false, an exception or an end is the cause, not the rule.
 */
const series: RecurringTask = {
  id: 's',
  title: 'Run',
  startTime: '07:00',
  recurrence: { type: 'weekly', startDate: '2026-03-02', daysOfWeek: [1, 2, 3, 4, 5] },
}
const lists: TaskLists = { tasks: [], unscheduledTasks: [], recycleBin: [], recurringTasks: [series] }

it('leaves a day away that one device has postponed, whatever another has changed later in the series', () => {
  const now = new Date('2026-03-10T09:00:00Z')
  const copyOf = (changes: Partial<TaskLists> | null) =>
    stampEachSeries(changes?.recurringTasks ?? [], [series], now)[0] as RecurringTask
  const postponed = copyOf(withPostponedTask(lists, 'recurring-s-2026-03-10', { now, newId: 'a' }))
  const ticked = copyOf(withToggledCompletion(lists, 'recurring-s-2026-03-09', '', { now, newId: 'b' }))
  expect(isOn(postponed, '2026-03-10')).toBe(false)
  expect(isOn(withLaterRuleAndDays(ticked, postponed), '2026-03-10')).toBe(false)

  // And back by undo, which the other device must not take for a day that was never changed.
  const [undone] = stampEachSeries([series], [postponed], now)
  // The roles are swapped here: the untouched series is the change, and the postponed copy is what
  // went before. Both are stamped with the same `now`, so the undo has to win without help from
  // the clock.
  expect(isOn(withLaterRuleAndDays(postponed, undone as RecurringTask), '2026-03-10')).toBe(true)
})

it('leaves away the days after an end that one device has set, whatever another has ticked since', () => {
  const now = new Date('2026-03-10T09:00:00Z')
  const copyOf = (changes: Partial<TaskLists> | null) =>
    stampEachSeries(changes?.recurringTasks ?? [], [series], now)[0] as RecurringTask
  // Cutting from the 11th on sets the end date to the 10th, so the 12th lies beyond it.
  const ended = copyOf(withoutOccurrences(lists, 's', '2026-03-11', 'future'))
  const ticked = copyOf(withToggledCompletion(lists, 'recurring-s-2026-03-09', '', { now, newId: 'b' }))
  expect(isOn(withLaterRuleAndDays(ticked, ended), '2026-03-12')).toBe(false)

  const [undone] = stampEachSeries([series], [ended], now)
  expect(isOn(withLaterRuleAndDays(ended, undone as RecurringTask), '2026-03-12')).toBe(true)
})

it('keeps the stamps of days that are as they were in a copy that knows nothing of them', () => {
  // Only the previous copy has the stamp. The day is the same in both, so the old stamp has to
  // come through, not one of the present instant.
  const known = { ...series, exceptions: {}, exceptionStamps: { '2026-03-10': '2026-03-09T09:00:00.000Z' } }
  expect(stampEachSeries([{ ...series, exceptions: {} }], [known], new Date())).toEqual([known])
})
