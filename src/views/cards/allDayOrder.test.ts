/*
 * Sorts one item of each source by `allDaySourceRank` and compares the ids.
 */
import { expect, it } from 'vitest'
import type { Task } from '../../tasks'
import { allDaySourceRank } from './allDayOrder'

it('orders what has no time by where it comes from', () => {
  // In reverse of the expected order: as sorting is stable, two equal ranks would stay the wrong
  // way round and fail.
  const items: Partial<Task>[] = [
    { id: 'series', isRecurring: true },
    { id: 'own' },
    { id: 'caldav', imported: true, isTaskCalendar: true },
    { id: 'feed', imported: true },
    { id: 'file', imported: true, importSource: 'file' },
  ]
  const sorted = items.sort((a, b) => allDaySourceRank(a as Task) - allDaySourceRank(b as Task))
  expect(sorted.map(({ id }) => id)).toEqual(['file', 'feed', 'caldav', 'own', 'series'])
})
