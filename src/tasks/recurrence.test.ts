/*
 * Checks which dates the rules of a series name, which of them are shown, and what an occurrence
 * takes from the series or from the exception of its day. Generated series are expanded and
 * compared with `walk`, a plain day-by-day reading of the same rule; the other cases state their
 * dates by hand. The generated ones come from a seeded sequence, so a failing round fails again in
 * the next run.
 */
import { describe, expect, it } from 'vitest'
import { addDays, daysInMonth, weekdayOfDate } from '../lib/civilDate'
import type { RecurrenceRule, RecurringTask } from './records'
import {
  dateToShow,
  expandRecurrence,
  expandRecurringForRange,
  lastOccurrenceDate,
  nextOccurrenceDate,
  occurrenceForLink,
  parseRecurringId,
  recurringOccurrence,
} from './recurrence'

const series = (recurrence: RecurrenceRule, more: Partial<RecurringTask> = {}): RecurringTask => ({
  id: 'series',
  title: 'Swim',
  startTime: '07:00',
  recurrence,
  ...more,
})

/** Walks every day from the start and asks whether the rule names it. */
function walk({ recurrence: rule, exceptions = {} }: RecurringTask, from: string, to: string): string[] {
  const { type, startDate, endDate, maxOccurrences, daysOfWeek, monthDay, monthWeekday } = rule
  const startWeekday = weekdayOfDate(startDate) ?? 0
  const dates: string[] = []
  let count = 0
  for (let date = startDate, day = 0; date <= to; date = addDays(date, 1), day++) {
    const dayOfMonth = Number(date.slice(8))
    const length = daysInMonth(Number(date.slice(0, 4)), Number(date.slice(5, 7)))
    const weekday = weekdayOfDate(date) ?? 0
    // Weeks turn on Sunday, not seven days after the start. From a Wednesday (3), day 4 is the
    // next Sunday: (4 + 3) / 7 is 1, an odd week, which a biweekly rule leaves out.
    const week = Math.floor((day + startWeekday) / 7)
    const isListedWeekday = (daysOfWeek?.length ? daysOfWeek : [startWeekday]).includes(weekday)
    // A month day beyond the end of a month falls on its last day, so 31 means 28 February in a
    // common year. Day 0 of a yearly rule is named on its own account, because a start on 29
    // February doesn't match the 1 March of later years.
    const isNamed = {
      daily: true,
      weekly: isListedWeekday,
      biweekly: isListedWeekday && week % 2 === 0,
      monthly: monthWeekday
        ? weekday === monthWeekday.day && Math.ceil(dayOfMonth / 7) === monthWeekday.week
        : dayOfMonth === Math.min(monthDay ?? Number(startDate.slice(8)), length),
      yearly: day === 0 || date.slice(4) === (startDate.endsWith('-02-29') ? '-03-01' : startDate.slice(4)),
    }[type]
    if (!isNamed) continue
    // Deleted and skipped days use up `maxOccurrences` too, as do those before `from`, since they
    // are sorted out after the count. A maximum of 0 is no limit here.
    if ((maxOccurrences && count >= maxOccurrences) || (endDate && date > endDate)) break
    count++
    if (date >= from && !exceptions[date]?.deleted && !exceptions[date]?.skipped) dates.push(date)
  }
  return dates
}

/** Numbers that look random and are the same in every run. */
function numbers(seed: number) {
  let state = seed
  return (below: number) => {
    // The product stays below 2^53 and is therefore exact. A seed of 0 would give 0 for ever.
    state = (state * 48_271) % 2_147_483_647
    return Math.floor((state / 2_147_483_647) * below)
  }
}

/**
 * The calls of `below` share one sequence, so adding or moving one changes the series that follow.
 * About one start in eight is a leap day or a 31 January.
 */
function someSeries(below: (limit: number) => number): RecurringTask {
  const startDate = below(8) ? addDays('2016-01-01', below(3000)) : ['2016-02-29', '2020-01-31'][below(2)]
  const type = (['daily', 'weekly', 'biweekly', 'monthly', 'yearly'] as const)[below(5)]
  if (!startDate || !type) throw new Error('no such choice')
  const daysOfWeek = [0, 1, 2, 3, 4, 5, 6].filter(() => below(3) === 0).reverse()
  // An end up to five days before the start and a maximum of 0 can occur. The first two exceptions
  // take their dates away, while a new title must leave its date in place.
  return series(
    {
      type,
      startDate,
      ...(below(3) === 0 && { endDate: addDays(startDate, below(3000) - 5) }),
      ...(below(3) === 0 && { maxOccurrences: below(type === 'daily' ? 900 : 60) }),
      ...(below(2) && { daysOfWeek }),
      monthDay: below(2) ? 1 + below(31) : null,
      monthWeekday: below(3) ? null : { week: 1 + below(5), day: below(7) },
    },
    {
      exceptions: {
        [startDate]: { deleted: true },
        [addDays(startDate, 7)]: { skipped: true },
        [addDays(startDate, 14)]: { title: 'Dive' },
      },
    },
  )
}

describe('expandRecurrence', () => {
  it('jumps to where a walk from the first day arrives', () => {
    const below = numbers(7)
    for (let round = 0; round < 400; round++) {
      const template = someSeries(below)
      const from = addDays(template.recurrence.startDate, below(3500) - 100)
      // Long enough for a yearly rule to be met.
      const to = addDays(from, below(template.recurrence.type === 'yearly' ? 800 : 100))
      // Names the series and the range, without which a failing round could not be told from the
      // others.
      const message = `${JSON.stringify(template)} ${from} ${to}`
      expect(expandRecurrence(template, from, to), message).toEqual(walk(template, from, to))
    }
  })

  it('goes on with 1 March after a leap day, and leaves months without a fifth Friday out of the count', () => {
    const leap = series({ type: 'yearly', startDate: '2024-02-29' })
    expect(expandRecurrence(leap, '2024-01-01', '2028-12-31')).toEqual([
      '2024-02-29',
      '2025-03-01',
      '2026-03-01',
      '2027-03-01',
      '2028-03-01',
    ])
    // January 2025 has its fifth Friday on the 31st, and the next month with five is May. Were
    // February to April counted, the maximum of 2 would be used up before 30 May.
    const fifthFriday = { type: 'monthly', startDate: '2025-01-01', monthWeekday: { week: 5, day: 5 } } as const
    const dates = expandRecurrence(series({ ...fifthFriday, maxOccurrences: 2 }), '2025-01-01', '2026-12-31')
    expect(dates).toEqual(['2025-01-31', '2025-05-30'])
  })

  it('stops at the limit, and finds nothing for rules and dates that make no sense', () => {
    const daily = series({ type: 'daily', startDate: '2025-01-01' })
    // The limit counts dates found within the range, not the 151 days that the rule has named
    // since January.
    expect(expandRecurrence(daily, '2025-06-01', '2025-06-30', 2)).toEqual(['2025-06-01', '2025-06-02'])
    // Day 31 is still in week 5, so no month has a sixth Tuesday.
    const monthWeekday = { week: 6, day: 2 }
    expect(
      expandRecurrence(series({ type: 'monthly', startDate: '2025-01-01', monthWeekday }), '2025-01-01', '2030-01-01'),
    ).toEqual([])
    expect(expandRecurrence(series({ type: 'daily', startDate: '' }), '2025-01-01', '2025-01-09')).toEqual([])
    expect(expandRecurrence(daily, 'soon', '2025-01-09')).toEqual([])
  })
})

it('shows what was planned by earlier rules, and what was done, but nothing behind its end', () => {
  const recurrence: RecurrenceRule = { type: 'weekly', startDate: '2026-03-12', daysOfWeek: [4] }
  // Completed days are shown even off the rule: 27 February lies before the first one, and 18 and
  // 20 March are no Thursdays. 4 March is both planned and done but comes once. 7 March is
  // completed and yet absent, as it is skipped.
  const template = series(recurrence, {
    earlierRules: [
      { type: 'daily', startDate: '2026-03-01', endDate: '2026-03-03' },
      { type: 'weekly', startDate: '2026-03-04', endDate: '2026-03-11', maxOccurrences: 2 },
    ],
    completedDates: ['2026-03-18', '2026-03-04', '2026-03-20', '2026-02-27', '2026-03-07'],
    exceptions: { '2026-03-02': { deleted: true }, '2026-03-07': { skipped: true } },
  })
  const dates = expandRecurrence(template, '2026-01-01', '2026-03-26')
  expect(dates.map(date => date.slice(5))).toEqual([
    '02-27',
    '03-01',
    '03-03',
    '03-04',
    '03-11',
    '03-12',
    '03-18',
    '03-19',
    '03-20',
    '03-26',
  ])
  expect(expandRecurrence(template, '2026-03-18', '2026-03-18')).toEqual(['2026-03-18'])
  // This end lies before the present rule starts, and it cuts the rest as well: the planned 11
  // March and the completions of 18 and 20 March go, and 4 March is left.
  const ended = { ...template, recurrence: { ...recurrence, endDate: '2026-03-10' } }
  expect(expandRecurrence(ended, '2026-03-04', '2026-04-01')).toEqual(['2026-03-04'])
  expect(lastOccurrenceDate(ended, '2026-04-01')).toBe('2026-03-04')
  expect(lastOccurrenceDate(series({ ...recurrence, endDate: '2026-03-10' }), '2026-04-01')).toBeNull()
})

it('is found by its next date, else by the last one that the views still show', () => {
  const over = { recurrence: { type: 'daily', startDate: '2026-01-01', endDate: '2026-01-31' } } as const
  const now = new Date(2026, 2, 11, 23)
  // Month 0 is January. At 23:00 the start at 07:00 is long past, yet today still counts.
  expect(dateToShow(series(over.recurrence), new Date(2026, 0, 15, 23))).toBe('2026-01-15')
  expect(dateToShow(series(over.recurrence, { isAllDay: true }), now)).toBe('2026-01-31')
  // The latest completion wins, whatever the order of the list. A timed series without one has no
  // past day to show, whereas the all-day one falls back on its last date.
  expect(dateToShow(series(over.recurrence, { completedDates: ['2026-01-07', '2026-01-05'] }), now)).toBe('2026-01-07')
  expect(dateToShow(series(over.recurrence), now)).toBeNull()
})

it('shows its days when it has null in place of a list', () => {
  const { recurrence, ...rest } = series({ type: 'daily', startDate: '2026-03-10' })
  const fields = { earlierRules: null, completedDates: null, exceptions: null } as unknown as Partial<RecurringTask>
  expect(expandRecurrence({ ...rest, recurrence, ...fields }, '2026-03-09', '2026-03-11')).toHaveLength(2)
})

it('finds the next date within ten years', () => {
  const today = new Date(2024, 1, 29, 23)
  // Without `daysOfWeek` the weekday of the start holds: 3 January 2020 was a Friday, and 1 March
  // 2024 is the first Friday from 29 February on.
  expect(nextOccurrenceDate(series({ type: 'weekly', startDate: '2020-01-03' }), today)).toBe('2024-03-01')
  expect(
    nextOccurrenceDate(series({ type: 'daily', startDate: '2020-01-03', endDate: '2024-02-28' }), today),
  ).toBeNull()
})

describe('occurrences', () => {
  // The id of a series may have hyphens itself, so the date has to be split off at the end. Digits
  // alone come back as a number.
  it.each([
    ['recurring-42-2025-06-01', { templateId: 42, dateStr: '2025-06-01' }],
    ['recurring-9f1c-77aa-2025-06-01', { templateId: '9f1c-77aa', dateStr: '2025-06-01' }],
    ['task-42-2025-06-01', null],
    [42, null],
  ])('reads the id %s', (id, expected) => {
    expect(parseRecurringId(id)).toEqual(expected)
  })

  it('show what was changed for their date', () => {
    const template = series(
      { type: 'daily', startDate: '2025-06-01' },
      {
        notes: 'Goggles',
        completedDates: ['2025-06-02'],
        exceptions: { '2025-06-02': { title: '', startTime: '08:00', notes: 'Cap' } },
      },
    )
    // The same exception is read in two ways: the shown day keeps the notes of the series,
    // "Goggles", while the task for a link takes "Cap".
    const changed = recurringOccurrence(template, '2025-06-02')
    expect(changed).toMatchObject({ title: '', startTime: '08:00', notes: 'Goggles', completed: true, isAllDay: false })
    expect(occurrenceForLink(template, '2025-06-02', 'x')).toMatchObject({ id: 'x', title: 'Swim', notes: 'Cap' })
    expect(recurringOccurrence(template, '2025-06-03')).toMatchObject({ startTime: '07:00', completed: false })
  })

  it('are for the people of their day, else for those of the series, also where a link or a follow-up takes them', () => {
    const template = series(
      { type: 'daily', startDate: '2025-06-01' },
      { assignedUserSyncIds: ['bo'], exceptions: { '2025-06-02': { assignedUserSyncIds: ['ann'] } } },
    )
    const peopleOn = (date: string) =>
      [recurringOccurrence(template, date), occurrenceForLink(template, date, 'x')].map(
        ({ assignedUserSyncIds }) => assignedUserSyncIds,
      )
    expect(['2025-06-01', '2025-06-02'].map(peopleOn)).toEqual([
      [['bo'], ['bo']],
      [['ann'], ['ann']],
    ])
  })

  it('tell from which app their series came', () => {
    const template = series({ type: 'daily', startDate: '2025-06-01' }, { source_app: 'app.lastzelvo' })
    expect(recurringOccurrence(template, '2025-06-02').source_app).toBe('app.lastzelvo')
  })

  it('leaves out the timed ones that were missed before today', () => {
    const recurrence: RecurrenceRule = { type: 'daily', startDate: '2025-06-08' }
    const range = { rangeStart: '2025-06-08', rangeEnd: '2025-06-10', today: '2025-06-10' }
    const timed = series(recurrence, { completedDates: ['2025-06-08'] })
    // 9 June is timed, not completed and before today, so it goes; 8 June stays because it was
    // done, and 10 June because it is today.
    expect(expandRecurringForRange([timed], range).map(item => item.date)).toEqual(['2025-06-08', '2025-06-10'])
    expect(expandRecurringForRange([series(recurrence, { isAllDay: true })], range)).toHaveLength(3)
  })
})
