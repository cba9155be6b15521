import type { Repetition } from '../ruleChanges'
import { dayWords } from './words'

interface SpanValues {
  tag: string
  recurrence: Repetition
  timerange: { startTime: string; duration: number }
  time: string
  date: string
  /** The last day of a repetition. */
  until: string
  duration: number
}

export type SpanType = keyof SpanValues

/** What a phrase means, and the label of its chip. */
export interface Reading<T extends SpanType> {
  value: SpanValues[T]
  display: string
  /** The time of a part of the day: "tomorrow morning". */
  impliedTime?: string
}

/** A recognised piece of a title. Its positions hold for that one title only. */
export type QuickEntrySpan = {
  [T in SpanType]: Reading<T> & { type: T; start: number; end: number; text: string }
}[SpanType]

/** One form of a phrase; `read` refuses matches that mean nothing, such as "25:00". */
export interface Phrase<T extends SpanType> {
  /** Stands in all that the pattern finds: to look for it first spares most titles the pattern. */
  needs?: string
  pattern: RegExp
  /** `whole` still has the words that were read before. */
  read(match: RegExpExecArray, today: string, whole: string): Reading<T> | null
}

/** "Tomorrow after 2 meetings" and "Friday 10 km" name no hour either. */
export const noThings = '(?!\\s*(?:people|[a-z]+s|min|k[gm])\\b)'

export const isDay = (type: SpanType) => type === 'date' || type === 'recurrence'
export const isHour = (type: SpanType) => type.startsWith('time')

/** A blank in a form stands for white space. */
export const patternOf = (form: string, flags = 'g') => new RegExp(form.replaceAll(' ', '\\s+'), flags)

// The edges of a number that stands for itself: "5h" is no part of "1.5h", nor "3/4" of "3/4/26".
export const numberStart = '\\b(?<!\\d[.,:/])'
export const numberEnd = '\\b(?![.,:/]\\d)'

/** After a number that stands for itself. "At two flats" names no hour. */
export const loneEnd = `(?=\\s*(?:$|[|,;:.!?)]|(?:till|with|for|in|about|on|at|this|next|${dayWords})\\b))`
