import type { ParseKeys, TFunction } from 'i18next'

// Texts in the language of the interface, by the platform's own formatters.

const dateFormats = new Map<string, Intl.DateTimeFormat>()

/** To make a format takes hundreds of times as long as to use it, so each is made once. */
export function dateFormat(date: Date, options: Intl.DateTimeFormatOptions, language: string): Intl.DateTimeFormat {
  // A format keeps the time zone in which it was made, and the device may have travelled since.
  const name = JSON.stringify([language, options, date.getTimezoneOffset()])
  const format = dateFormats.get(name) ?? new Intl.DateTimeFormat(language, options)
  dateFormats.set(name, format)
  return format
}

/** "1er mars": the platform writes "1 mars". */
export const withFrenchFirst = (text: string, language: string) =>
  language === 'fr' ? text.replace(/(?<!\d)1(?=\s\p{L}|–)/u, '1er') : text

export function formatDateForLocale(date: Date, options: Intl.DateTimeFormatOptions, language: string): string {
  const text = dateFormat(date, options, language).format(date)
  return options.dateStyle || (options.day && options.month) ? withFrenchFirst(text, language) : text
}

const percentFormats = new Map<string, Intl.NumberFormat>()

/** "62%" or "62 %", of a hundred. */
export function formatPercent(percent: number, language: string): string {
  const format = percentFormats.get(language) ?? new Intl.NumberFormat(language, { style: 'percent' })
  percentFormats.set(language, format)
  return format.format(percent / 100)
}

export const capitalizeForLocale = (text: string, language: string) =>
  text.charAt(0).toLocaleUpperCase(language) + text.slice(1)

const dayFormats = new Map<string, Intl.RelativeTimeFormat>()

/** "Today", "Tomorrow", "Yesterday": the language's own word for a near day. */
export function relativeDayWord(days: number, language: string): string {
  const format = dayFormats.get(language) ?? new Intl.RelativeTimeFormat(language, { numeric: 'auto' })
  dayFormats.set(language, format)
  return capitalizeForLocale(format.format(days, 'day'), language)
}

export const prefers24HourClock = (language: string) =>
  /^h2[34]$/.test(new Intl.DateTimeFormat(language, { hour: 'numeric' }).resolvedOptions().hourCycle ?? '')

/** "HH:MM" as it is, or in the language's 12-hour form. */
export const formatTimeOfDay = (time: string, language: string, use24HourClock: boolean) =>
  use24HourClock
    ? time
    : formatDateForLocale(
        new Date(`1970-01-01T${time}:00Z`),
        { hour: 'numeric', minute: '2-digit', hour12: true, timeZone: 'UTC' },
        language,
      )

/** For a sentence that ends in a date: "śr." or "9 de dez." brings the full stop along. */
export const withOneStop = (sentence: string) => sentence.replace(/(?<!\.)\.\.$/, '.')

/** An abbreviation or a sentence where a full stop follows, or none is wanted. */
export const withoutStop = (text: string) => text.replace(/[\s.。]+$/, '')

/** The catalog's text, or the English one where no translation is at hand. */
export const translateWithFallback = (
  translate: TFunction | undefined,
  key: ParseKeys,
  values: Record<string, unknown>,
  fallback: string,
): string => translate?.(key, { ...values, defaultValue: fallback }) ?? fallback
