/*
 * Checks the sums and the bars of a week whose log is made from a plain list of minutes.
 */
import { expect, it } from 'vitest'
import { focusWeek } from './focusWeek'

const weekOf = (minutes: number[]) =>
  focusWeek(
    Object.fromEntries(minutes.map((totalMinutes, day) => [`2026-03-0${day + 1}`, { totalMinutes, sessions: 1 }])),
    '2026-03-07',
    'en',
  )

// Zero days do not lower an average: 240 / 4 = 60. The streak counts back to the last zero.
it.each([
  [[0, 30, 0, 60, 60, 0, 90], { total: 240, average: 60, streak: 1 }],
  [[0, 30, 0, 60, 60, 0, 0], { total: 150, average: 50, streak: 0 }],
  [[10, 10, 10, 10, 10, 10, 10], { total: 70, average: 10, streak: 7 }],
  [[], { total: 0, average: 0, streak: 0 }],
])('sums up %o', (minutes, sums) => expect(weekOf(minutes)).toMatchObject(sums))

it('draws the days from the oldest on', () => {
  // One minute of 100 would be 1%, and is raised to 8%.
  const { days } = weekOf([0, 1, 0, 50, 0, 0, 100])
  expect(days.map(({ height }) => height)).toEqual(['3px', '8%', '3px', '50%', '3px', '3px', '100%'])
  expect(days.map(({ initial }) => initial).join('')).toBe('SMTWTFS')
})
