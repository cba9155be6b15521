/*
 * Turns a half-typed time into suggestions that pair an "HH:MM" value with a text to show. The
 * typed text is trimmed and lowercased once, then tried as the start of a named time, as an
 * unfinished clock time and as a finished one, and the results are joined in that order. The two
 * clock readings accept different texts, so no clock time is suggested twice.
 */
import type { TFunction } from 'i18next'
import { minutesToTime } from '../../lib/civilDate'
import { formatTimeOfDay, prefers24HourClock, translateWithFallback } from '../../lib/localeText'
import { isClock12Hour, to24Hour } from './words'

interface TimeSuggestion {
  time: string
  display: string
  /** Replaces what was typed; without it the typed text is as good. */
  keyword?: string
}

const namedTimes = [
  ['noon', 'Noon', '12:00'],
  ['midnight', 'Midnight', '00:00'],
  ['morning', 'Morning', '09:00'],
  ['afternoon', 'Afternoon', '14:00'],
  ['evening', 'Evening', '18:00'],
  ['night', 'Night', '21:00'],
] as const

const quarters = ['00', '15', '30', '45']

const clock = (hour: number, minutes = '') => minutesToTime(hour * 60 + Number(minutes))

/** Times that a half-typed one may grow into: an hour up to 12 is offered before noon and after it. */
function completions(partial: string): { time: string; keyword: string }[] {
  // Takes "9", "9p", "9:" and "9:3". Any other text leaves `hourText` undefined and gives nothing.
  const [, hourText, half, colon, digit = ''] = partial.match(/^(\d{1,2})(?:([ap])|(:)(\d?))?$/) ?? []
  if (!hourText) return []
  const hour = Number(hourText)
  // "9:3" keeps just the quarter 30 and gives 9:30am and 9:30pm; "9:2" fits no quarter and gives
  // nothing.
  return (colon ? quarters.filter(quarter => quarter.startsWith(digit)) : ['']).flatMap(minutes => {
    if (isClock12Hour(hour)) {
      return (half ? [`${half}m`] : ['am', 'pm']).map(meridiem => ({
        time: clock(to24Hour(hour, meridiem), minutes),
        keyword: `${hour}${minutes && `:${minutes}`}${meridiem}`,
      }))
    }
    // Hours from 13 to 23 have one reading; "14p" has none, nor has hour 0.
    return hour > 12 && hour < 24 && !half
      ? [{ time: clock(hour, minutes), keyword: `${hour}:${minutes || '00'}` }]
      : []
  })
}

/** The time that is typed in full. */
function wholeTime(partial: string): string | null {
  const [, hourText, minutes, meridiem] = partial.match(/^(\d{1,2})(?::([0-5]\d))?(?:\s*([ap]m))?$/) ?? []
  const hour = Number(hourText)
  if (meridiem) return isClock12Hour(hour) ? clock(to24Hour(hour, meridiem), minutes) : null
  // "9" alone is not complete: without am or pm the minutes must be there. If the pattern fails,
  // both are undefined and the result is null.
  return minutes && hour < 24 ? clock(hour, minutes) : null
}

/** The times that a half-typed word or clock time can mean. */
export function suggestTimes(
  typed: string,
  translate?: TFunction,
  language = 'en',
  use24HourClock = prefers24HourClock(language),
): TimeSuggestion[] {
  const partial = typed.trim().toLowerCase()
  if (!partial) return []
  const show = (time: string) => formatTimeOfDay(time, language, use24HourClock)
  const named = namedTimes
    .filter(([keyword]) => keyword.startsWith(partial))
    .map(([keyword, english, time]) => {
      const label = translateWithFallback(translate, `suggestions.${keyword}`, {}, english)
      const values = { time: show(time), label }
      const display = translateWithFallback(
        translate,
        'suggestions.timeWithLabel',
        values,
        `${show(time)} (${english})`,
      )
      return { time, display, keyword }
    })
  const whole = wholeTime(partial)
  return [
    ...named,
    ...completions(partial).map(found => ({ ...found, display: show(found.time) })),
    ...(whole ? [{ time: whole, display: show(whole) }] : []),
  ]
}
