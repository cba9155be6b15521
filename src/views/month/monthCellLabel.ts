/*
 * Builds the label of a month cell from its date, a word for today when it is today, and a count
 * for each kind of item present.
 */
import type { TFunction } from 'i18next'
import { isPastDo } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { type MonthItem, type MonthItemKind, monthItemKind } from './monthCellLayout'

/**
 * The counts stand in the label in this order.
 */
const countKeys = [
  ['event', 'month.events'],
  ['task', 'month.tasks'],
  ['recorded', 'month.recorded'],
  ['routine', 'month.routines'],
  ['deadline', 'month.deadlines'],
] as const satisfies [MonthItemKind | 'recorded', string][]

/** What a day's picture shows, in words. */
export function describeMonthCell(
  date: string,
  items: MonthItem[],
  isToday: boolean,
  t: TFunction,
  language: string,
): string {
  const day = formatDateForLocale(dayAtNoon(date), { weekday: 'long', month: 'long', day: 'numeric' }, language)
  const counts = countKeys.flatMap(([kind, key]) => {
    // A past do counts as recorded and not under its own kind as well. A kind without items gives
    // an empty array, which flatMap drops; with no counts left, the text for an empty day takes
    // their place.
    const count = items.filter(item => (isPastDo(item) ? 'recorded' : monthItemKind(item)) === kind).length
    return count ? t(key, { count }) : []
  })
  const when = isToday ? `${day}${t('common.comma')}${t('month.today')}` : day
  return `${when}${t('common.colon')}${counts.join(t('common.comma')) || t('month.nothingScheduled')}`
}
