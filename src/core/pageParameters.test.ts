/*
 * Checks how the page's address is read: which dates are accepted or refused, and what layout,
 * view and flags come out.
 */
import { expect, it } from 'vitest'
import { toDateKey } from '../lib/civilDate'
import { readPageParameters } from './pageParameters'

const now = new Date(2026, 2, 1)

// 1926 is exactly 100 years before `now` and still counts, 1925 is one too far. February 2024 has
// 29 days, so its 30th becomes March 1.
it.each([
  ['2024-02-30', '2024-03-01'],
  ['1926-01-01', '1926-01-01'],
  ['1925-12-31', null],
  ['0050-01-01', null],
  ['2024-2-3', null],
])('the date %s selects %s', (date, selected) => {
  const read = readPageParameters(`?date=${date}`, now).date
  expect(read && toDateKey(read)).toBe(selected)
})

it('reads the layout, the view and the dial', () => {
  expect(readPageParameters('?layout=classic&view=week&dial', now)).toEqual({
    layout: 'classic',
    view: 'week',
    date: null,
    dial: true,
    ambient: false,
  })
  expect(readPageParameters('?layout=other', now).layout).toBe('calm')
})
