import type { Repetition } from '../ruleChanges'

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
  read(match: RegExpMatchArray, today: string): Reading<T> | null
}

// The edges of a number that stands for itself: "5h" is no part of "1.5h", nor "3/4" of "3/4/26".
export const numberStart = '\\b(?<!\\d[.,:/])'
export const numberEnd = '\\b(?![.,:/]\\d)'
