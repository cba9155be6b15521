/*
 * Words the age of a change in a given language, in minutes or hours up to a day and as a date
 * after that.
 */
import { formatDateForLocale } from '../../lib/localeText'

/** How long ago a note was changed; the day of an older change. */
export function formatRelativeNoteTime(instant: string | null, now: Date, language: string): string {
  if (!instant) return ''
  const changed = new Date(instant)
  // A change that lies ahead of `now` counts as 0 minutes. Parts are dropped: 119 minutes give 1
  // hour.
  const minutes = Math.max(0, Math.floor((now.getTime() - changed.getTime()) / 60_000))
  const format = new Intl.RelativeTimeFormat(language, { numeric: 'auto', style: 'narrow' })
  if (minutes < 1) return format.format(0, 'second')
  if (minutes < 60) return format.format(-minutes, 'minute')
  if (minutes < 24 * 60) return format.format(-Math.floor(minutes / 60), 'hour')
  return formatDateForLocale(changed, { month: 'short', day: 'numeric' }, language)
}
