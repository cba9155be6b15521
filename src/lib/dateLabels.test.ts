/*
 * Checks the labels of single days and of ranges against fixed dates, with English wording loaded
 * into i18next here. The relative labels get their present moment as an argument, so the real
 * clock plays no part.
 */
import i18next from 'i18next'
import { expect, it } from 'vitest'
import { formatDateRangeLabel, formatRelativeDayLabel } from './dateLabels'

const dateRange = {
  sameMonth: '{{month}} {{startDay}}–{{endDay}}, {{year}}',
  sameYear: '{{startMonth}} {{startDay}} – {{endMonth}} {{endDay}}, {{year}}',
  differentYears: '{{startMonth}} {{startDay}}, {{startYear}} – {{endMonth}} {{endDay}}, {{endYear}}',
}
// Has to finish before a test translates with `t`.
await i18next.init({ lng: 'en', resources: { en: { translation: { dateRange } } } })
const { t } = i18next

it('names days and ranges of days', () => {
  const now = new Date(2025, 11, 31, 23)
  const label = (date: string | null) => formatRelativeDayLabel(date, 'en', now)
  expect(['2025-12-31', '2026-01-01', '2025-12-30', null].map(label)).toEqual(['Today', 'Tomorrow', 'Dec 30', null])
  // With a time the string is read as local; a bare date would be midnight UTC, the day before in
  // western zones.
  const range = (...dates: string[]) =>
    formatDateRangeLabel(
      dates.map(date => new Date(`${date}T12:00`)),
      t,
    )
  expect(range('2025-06-05')).toBe('Thursday, Jun 5')
  expect(range('2025-06-02', '2025-06-08')).toBe('Jun 2–8, 2025')
  expect(range('2025-06-30', '2025-07-06')).toBe('Jun 30 – Jul 6, 2025')
  expect(range('2025-12-29', '2026-01-04')).toBe('Dec 29, 2025 – Jan 4, 2026')
})

// The year appears beyond 182 days, not at New Year: June 30 is 181 days after December 31.
it.each([
  ['2026-12-31', '2027-12-30', 'Dec 30, 2027'],
  ['2026-12-31', '2027-01-02', 'Jan 2'],
  ['2026-12-31', '2027-06-30', 'Jun 30'],
  ['2027-01-10', '2026-12-20', 'Dec 20'],
  ['2027-01-10', '2027-12-20', 'Dec 20, 2027'],
  ['2027-01-10', '2026-01-09', 'Jan 9, 2026'],
])('on %s, calls %s "%s"', (today, date, label) => {
  // The distance counts calendar days, so the first and last minute must agree.
  for (const hour of ['00:00', '23:59']) {
    expect(formatRelativeDayLabel(date, 'en', new Date(`${today}T${hour}`))).toBe(label)
  }
})
