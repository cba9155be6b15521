/*
 * Checks the date and time helpers, first in four time zones and then with fixed examples in the
 * zone of the machine. The zone tests walk through two whole years, so that every change of the
 * clocks in them is met. The remaining groups cover validity, months, clock times, quarter hours,
 * weeks and the visible range. Dates are built from local parts, with months counted from 0, and
 * mostly compared as date keys.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import {
  addDays,
  addMonthsClamped,
  addMonthsToYearMonth,
  calendarLoadDates,
  civilDateTimeMinutes,
  clockMinutes,
  computeVisibleDateRange,
  dayAtNoon,
  getMonthDays,
  isValidCivilDate,
  localMidnightIso,
  localTimestampWithOffset,
  minutesToTime,
  nextCivilDate,
  nextQuarterHour,
  noonOfDay,
  quarterHourAfter,
  timeToMinutes,
  toDateKey,
  toMinutesLoose,
  weekDates,
  weekdayOfDate,
  weekGridDates,
  weekStartOf,
  weeksOfMonth,
} from './civilDate'

// A zone west and one east of Greenwich, one that changes its clocks the other way round, one that never does.
describe.each([
  ['Europe/Berlin', '+02:00'],
  ['America/New_York', '-04:00'],
  ['Pacific/Auckland', '+12:00'],
  ['Asia/Shanghai', '+08:00'],
])('in %s', (zone, summerOffset) => {
  beforeEach(() => {
    // Node applies a changed TZ to dates made afterwards, so each test has to build its dates
    // inside its own body.
    vi.stubEnv('TZ', zone)
  })
  afterEach(() => {
    // Without this the zone would leak into the tests that follow.
    vi.unstubAllEnvs()
  })

  it('gives every day of two years its own date, at any hour', () => {
    const first = new Date(2024, 0, 1, 12)
    let date = '2024-01-01'
    // 731 is 366 days of the leap year 2024 and 365 of 2025. The text moves on by `addDays` while
    // `noonOfDay` counts from the first day, so the two check each other.
    for (let day = 0; day < 731; day++, date = addDays(date, 1)) {
      const noon = noonOfDay(first, day)
      expect([noon.getHours(), toDateKey(noon)]).toEqual([12, date])
      // One minute before midnight the UTC date is already the next one in New York; the key has
      // to follow the local day.
      expect(toDateKey(new Date(noon.getFullYear(), noon.getMonth(), noon.getDate(), 23, 59))).toBe(date)
      expect(weekdayOfDate(date)).toBe(noon.getDay())
      expect(dayAtNoon(date)).toEqual(noon)
      expect(weekStartOf(noon, 1).getDay()).toBe(1)
    }
    expect(date).toBe('2026-01-01')
  })

  it('stamps the wall clock with its offset', () => {
    // 4 July, which is winter in Auckland: hence its +12:00 in the table.
    const evening = new Date(2025, 6, 4, 21, 5, 9)
    expect(localTimestampWithOffset(evening)).toBe(`2025-07-04T21:05:09${summerOffset}`)
    // The stamp has no milliseconds; the way back is exact because this moment has none.
    expect(new Date(localTimestampWithOffset(evening))).toEqual(evening)
    expect(new Date(localMidnightIso(evening)).getHours()).toBe(0)
  })
})

describe('dates', () => {
  it.each(['2024-02-29', '2000-02-29', '0001-01-01', '9999-12-31'])('takes %s for a date', text => {
    expect(isValidCivilDate(text)).toBe(true)
  })
  // Among these are days their month lacks, 1900 as no leap year, the year 0, a missing zero and a
  // time after the date.
  it.each([
    '2023-02-29',
    '1900-02-29',
    '2024-13-01',
    '2024-4-01',
    '2024-04-31',
    '0000-01-01',
    '2024-04-01T10',
    '',
    null,
  ])('takes %s for none', text => {
    expect(isValidCivilDate(text)).toBe(false)
  })

  it('counts by the calendar', () => {
    expect(nextCivilDate('2024-12-31')).toBe('2025-01-01')
    expect(nextCivilDate('2024-12-32')).toBeNull()
    // One whole day of 1440 minutes and 90 more.
    expect(civilDateTimeMinutes('1970-01-02', '01:30')).toBe(1530)
    expect(civilDateTimeMinutes('1970-01-02', '24:00')).toBeNull()
  })

  it('moves by months without leaving the month', () => {
    // February 2027 has no 31st, so the day is cut to the 28th and does not run over into March.
    expect(toDateKey(addMonthsClamped(new Date(2027, 2, 31), -1))).toBe('2027-02-28')
    expect(toDateKey(addMonthsClamped(new Date(2026, 0, 15), 12))).toBe('2027-01-15')
    expect(addMonthsToYearMonth(2026, 1, -1)).toEqual({ year: 2025, month: 12 })
    expect(addMonthsToYearMonth(2026, 12, 1)).toEqual({ year: 2027, month: 1 })
  })
})

it('reads clock times as strictly as asked', () => {
  // The strict reader refuses "9:05" and "24:00", the loose one takes both, and `timeToMinutes`
  // even reads a bare "9" as nine o'clock.
  expect([clockMinutes('09:05'), clockMinutes('9:05'), clockMinutes('24:00')]).toEqual([545, null, null])
  expect([toMinutesLoose('9:05'), toMinutesLoose('24:00'), toMinutesLoose('noon')]).toEqual([545, 1440, null])
  expect([timeToMinutes('9'), timeToMinutes(null), timeToMinutes('9:30')]).toEqual([540, 0, 570])
  expect(minutesToTime(1500)).toBe('25:00')
})

it.each([
  ['10:00', '2025-06-02 10:00', '2025-06-02 10:15'],
  ['10:01', '2025-06-02 10:15', '2025-06-02 10:15'],
  ['23:45', '2025-06-02 23:45', '2025-06-03 00:00'],
  ['23:50', '2025-06-03 00:00', '2025-06-03 00:00'],
])('finds the quarter hours at and after %s', (clock, next, after) => {
  // The 30 seconds are ignored: 10:00:30 still counts as 10:00, an exact quarter hour.
  const now = new Date(`2025-06-02T${clock}:30`)
  expect(Object.values(nextQuarterHour(now)).join(' ')).toBe(next)
  expect(Object.values(quarterHourAfter(now)).join(' ')).toBe(after)
  // Another date stays as given, even at 23:50, when the time taken over is the 00:00 of the
  // following day.
  expect(nextQuarterHour(now, '2025-06-09').date).toBe('2025-06-09')
})

describe('weeks and months', () => {
  // Both moments lie close to midnight, to show that only the local day counts and not the hour.
  const wednesday = new Date(2025, 5, 4, 23, 30)
  const sunday = new Date(2025, 5, 8, 0, 10)
  const dateKeys = (dates: Date[]) => dates.map(toDateKey)

  it('starts the week where the user wants it', () => {
    // With weeks from Monday, Sunday the 8th is the last day of the week that began on the 2nd;
    // with weeks from Sunday it is the first of its own.
    expect(toDateKey(weekStartOf(sunday, 1))).toBe('2025-06-02')
    expect(dateKeys(weekGridDates(sunday)).slice(0, 2)).toEqual(['2025-06-08', '2025-06-09'])
    // The 49 days of the grid and the Saturday before it.
    expect([calendarLoadDates(sunday)[0], calendarLoadDates(sunday).length]).toEqual(['2025-06-07', 50])
  })

  it('shows a rolling week from today on, else the calendar week', () => {
    const options = { viewMode: 'week', weekViewMode: 'rolling', weekStartDay: 1, today: wednesday }
    expect(dateKeys(weekDates({ ...options, selectedDate: wednesday }))[0]).toBe('2025-06-04')
    // Rolling applies only while today is selected; for another day the calendar week from Monday
    // is shown.
    const strict = weekDates({ ...options, selectedDate: sunday })
    // These dates stand at 00:00, unlike the noon dates of the grids, so the last one is compared
    // as a moment.
    expect([toDateKey(strict[0] ?? sunday), strict[6]]).toEqual(['2025-06-02', new Date(2025, 5, 8)])
    expect(weekDates({ ...options, viewMode: 'day', selectedDate: sunday })).toEqual([])
  })

  it('fills the month grid up to the first day', () => {
    const blanks = (weekStartDay: number) => getMonthDays(sunday, weekStartDay).filter(day => day === null).length
    // 1 June 2025 is a Sunday: no blanks before it when weeks start then, six when they start on
    // Monday.
    expect([blanks(0), blanks(1)]).toEqual([0, 6])
    expect(getMonthDays(sunday)).toHaveLength(30)
  })

  // March 2026 begins on a Sunday, so a Monday start reaches back to 23 February. February 2026
  // fills exactly four weeks from Sunday and needs no days of its neighbours.
  it.each([
    ['2026-03-31', 0, '2026-03-01', '2026-04-04'],
    ['2026-03-31', 1, '2026-02-23', '2026-04-05'],
    ['2026-02-01', 0, '2026-02-01', '2026-02-28'],
  ])('finds the whole weeks of the month of %s when they start on day %i', (date, weekStartDay, from, to) => {
    expect(weeksOfMonth(dayAtNoon(date), weekStartDay)).toEqual({ from, to })
  })

  it('spans everything that the open views and the widget can show', () => {
    const day = { visibleDates: [wednesday], weekViewDates: [], monthViewRange: null, selectedDate: wednesday }
    // The seven weeks around today decide both ends here: Sunday 1 June and the 48th day after it.
    expect(computeVisibleDateRange({ ...day, today: wednesday })).toEqual({
      rangeStart: '2025-06-01',
      rangeEnd: '2025-07-19',
    })
    const monthViewRange = { from: '2025-08-25', to: '2025-10-05' }
    expect(computeVisibleDateRange({ ...day, monthViewRange, today: wednesday }).rangeEnd).toBe('2025-10-05')
    // Sixty days with 4 June as the first end 59 days later, on 2 August, beyond the seven weeks.
    expect(computeVisibleDateRange({ ...day, schedDaysShown: 60, today: wednesday }).rangeEnd).toBe('2025-08-02')
  })
})
