import { addDays, dayAtNoon, isValidCivilDate, toDateKey } from '../../lib/civilDate'
import { parseNaturalLanguageSpans } from '../../tasks'

/** Stands before the results of a search. */
export interface FoundDay {
  source: 'day'
  date: string
}

/** "Mon", "sun" and "tom" are also the beginnings of other words. */
const shortWord = /^\p{Script=Latin}{1,3}$/u

/** The day that a text names to quick entry, if it says nothing else. */
function dayFrom(today: string, text: string): string | null {
  const [span, ...others] = parseNaturalLanguageSpans(text, { now: dayAtNoon(today) }).spans
  const isDay = span?.type === 'date' && !span.impliedTime && span.text === text && others.length === 0
  return isDay ? span.value : null
}

/** The day that a query means. Without a year, it is the nearest one: who searches looks back as well. */
export function typedDay(query: string, now: Date): string | null {
  const text = query.trim()
  if (isValidCivilDate(text)) return text
  if (shortWord.test(text)) return null
  const today = toDateKey(now)
  const next = dayFrom(today, text)
  // Quick entry takes today's weekday for that of next week. "Next Wednesday" reads the same, and means it.
  const isWeekday = !/\s/.test(text) && next === addDays(today, 7)
  if (isWeekday && dayFrom(addDays(today, -1), text) === today) return today
  // The first one since half a year ago is the nearest. "Friday" and "in 3 weeks" were another date then.
  const nearest = dayFrom(addDays(today, -182), text)
  return next && next.slice(5) !== nearest?.slice(5) ? next : nearest
}
