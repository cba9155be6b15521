/*
 * Puts repetition rules into words, for a single rule or for the choices that a date offers. Both
 * go through one set of text builders bound to a translator and a language; each builder hands on
 * a locale key with its values and a finished English sentence to fall back on. A single rule
 * first gets the wording of its pattern, which is then wrapped with its end. The choices take
 * their rules from `offeredRules` and get only their labels here, so label and rule must describe
 * the same pattern.
 */
import type { ParseKeys, TFunction } from 'i18next'
import { weekdayOfDate } from '../lib/civilDate'
import { monthAndDay, weekdayName } from '../lib/dateLabels'
import { firstWeekday } from '../lib/firstWeekday'
import { translateWithFallback } from '../lib/localeText'
import { offeredRules } from './offeredRules'
import { monthNames, ordinalSuffix, shortName, weekdayNames } from './quickEntry/words'
import type { MonthWeekday } from './records'
import type { Repetition } from './ruleChanges'

/** The texts about repetition in one language, each with its English wording for when no translation is at hand. */
function repetitionTexts(translate: TFunction | undefined, language: string) {
  const text = (key: ParseKeys, english: string, values: Record<string, unknown> = {}) =>
    translateWithFallback(translate, key, values, english)
  const numbered = (value: number) => `${value}${ordinalSuffix(value)}`

  return {
    text,

    onWeekday: (key: ParseKeys, english: string, weekday: number) =>
      text(key, `${english} ${weekdayNames[weekday]}`, { day: weekdayName(weekday, 'long', language) }),

    // Builds the list of names twice: the translation gets one joined in the manner of the
    // language, the English wording one with commas. Sunday and Wednesday give "Sun & Wed" in
    // `days`, but "Sun, Wed" in the fallback.
    onWeekdays(key: ParseKeys, english: string, weekdays: number[]) {
      const names = weekdays.map(weekday => weekdayName(weekday, 'short', language))
      const englishNames = weekdays.map(weekday => shortName(weekdayNames[weekday] ?? ''))
      const days = new Intl.ListFormat(language, { style: 'short', type: 'conjunction' }).format(names)
      return text(key, `${english} ${englishNames.join(', ')}`, { days })
    },

    // Takes two lookups: `ordinal: true` lets i18next pick the plural form for the number, as in
    // 22nd or 13th, and the result goes into the sentence as `day`.
    monthlyOnDate(date: number, ordinalKey: 'recurrence.ordinal' | 'recurrence.monthDayOrdinal') {
      const day = text(ordinalKey, numbered(date), { count: date, ordinal: true })
      return text('recurrence.monthlyOnDate', `Monthly on the ${numbered(date)}`, { day })
    },

    monthlyOnWeekday({ week, day }: MonthWeekday) {
      const ordinal = text('recurrence.ordinal', numbered(week), { count: week, ordinal: true })
      const english = `Monthly on the ${numbered(week)} ${weekdayNames[day]}`
      return text('recurrence.monthlyOnOrdinalWeekday', english, { ordinal, day: weekdayName(day, 'long', language) })
    },

    yearlyOn: (date: string) =>
      text('recurrence.yearlyOn', `Yearly on ${englishMonth(date)} ${dayOfMonth(date)}`, {
        date: monthAndDay(date, 'long', language),
      }),
  }
}

/**
 * Both helpers cut a YYYY-MM-DD text at fixed places. For 2025-06-05, "05" becomes 5 without its
 * zero, and "06" becomes index 5, which is June.
 */
const dayOfMonth = (date: string) => Number(date.slice(8))
const englishMonth = (date: string) => monthNames[Number(date.slice(5, 7)) - 1] ?? ''

/**
 * The weekdays to name, 0 being Sunday. Without chosen days the start date gives the one day;
 * without that too the list is empty, and the label falls back to a plain "Every week" or "Every 2
 * weeks".
 */
function weekdaysOf({ daysOfWeek, startDate }: Repetition, language: string): number[] {
  const first = firstWeekday(language)
  // Sorts by distance from the first day of the week; adding 7 keeps the remainder from going
  // negative. With Monday as 1, Sunday is (0 - 1 + 7) % 7 = 6 and comes last. `toSorted` leaves
  // the rule's own array as it is.
  if (daysOfWeek?.length) return daysOfWeek.toSorted((a, b) => ((a - first + 7) % 7) - ((b - first + 7) % 7))
  const startWeekday = startDate ? weekdayOfDate(startDate) : null
  return startWeekday === null ? [] : [startWeekday]
}

function ruleLabel(rule: Repetition, texts: ReturnType<typeof repetitionTexts>, language: string): string {
  const { startDate } = rule
  const weekdays = weekdaysOf(rule, language)
  const date = rule.monthDay ?? (startDate ? dayOfMonth(startDate) : null)
  switch (rule.type) {
    case 'daily':
      return texts.text('recurrence.everyDay', 'Every day')
    case 'weekly':
      return weekdays.length
        ? texts.onWeekdays('recurrence.weeklyOnDays', 'Weekly on', weekdays)
        : texts.text('recurrence.everyWeek', 'Every week')
    case 'biweekly':
      return weekdays.length
        ? texts.onWeekdays('recurrence.everyTwoWeeksOnDays', 'Every 2 weeks on', weekdays)
        : texts.text('recurrence.everyTwoWeeks', 'Every 2 weeks')
    case 'monthly':
      // Has to come first: a rule by weekday may have a start date too, and `date` would then name
      // a day of the month that the rule does not follow.
      if (rule.monthWeekday) return texts.monthlyOnWeekday(rule.monthWeekday)
      return date ? texts.monthlyOnDate(date, 'recurrence.ordinal') : texts.text('recurrence.everyMonth', 'Every month')
    case 'yearly':
      return startDate ? texts.yearlyOn(startDate) : texts.text('recurrence.everyYear', 'Every year')
    default:
      return texts.text('recurrence.custom', 'Custom')
  }
}

/** A rule with its days and its end, such as "Weekly on Mon, Thu until Jun 30". With `now`, a far end has its year. */
export function formatRecurrenceLabel(
  rule: Repetition | null | undefined,
  translate?: TFunction,
  language = 'en',
  now?: Date,
): string {
  const texts = repetitionTexts(translate, language)
  if (!rule) return texts.text('task.noRepeat', 'None')
  const label = ruleLabel(rule, texts, language)
  const { endDate, maxOccurrences: count } = rule
  // An end date hides a count: with both, "Every day until Jul 1" says nothing of the 3 times.
  if (endDate) {
    const english = `${label} until ${shortName(englishMonth(endDate))} ${dayOfMonth(endDate)}`
    return texts.text('recurrence.withEndDate', english, { label, date: monthAndDay(endDate, 'short', language, now) })
  }
  return count ? texts.text('recurrence.withCount', `${label} (${count} times)`, { label, count }) : label
}

interface RecurrenceChoice {
  label: string
  value: Repetition | null
}

/** The repetitions that a picker offers for a date. */
export function recurrenceChoices(date: string, translate?: TFunction, language = 'en'): RecurrenceChoice[] {
  const texts = repetitionTexts(translate, language)
  const weekday = weekdayOfDate(date) ?? 0
  const rules = offeredRules(date)
  // Picks only the label. The days come with `rules.partOfWeek`, so `offeredRules` has to divide
  // the week at the same place.
  const isWeekend = weekday === 0 || weekday === 6
  return [
    { label: texts.text('task.noRepeat', 'None'), value: null },
    { label: texts.text('recurrence.everyDay', 'Every day'), value: rules.daily },
    {
      label: isWeekend
        ? texts.text('recurrence.everyWeekend', 'Every weekend (Sat-Sun)')
        : texts.text('recurrence.everyWeekday', 'Every weekday (Mon-Fri)'),
      value: rules.partOfWeek,
    },
    {
      label: texts.onWeekday('recurrence.everyWeekOn', 'Every week on', weekday),
      value: rules.weekly,
    },
    {
      label: texts.onWeekday('recurrence.everyTwoWeeksOn', 'Every 2 weeks on', weekday),
      value: rules.biweekly,
    },
    {
      label: texts.monthlyOnDate(dayOfMonth(date), 'recurrence.monthDayOrdinal'),
      value: rules.monthlyOnDate,
    },
    { label: texts.monthlyOnWeekday(rules.monthlyOnWeekday.monthWeekday), value: rules.monthlyOnWeekday },
    { label: texts.yearlyOn(date), value: rules.yearly },
  ]
}
