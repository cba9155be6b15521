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

/** What a piece means, and the label of its chip. */
interface Reading<T extends SpanType> {
  value: SpanValues[T]
  display: string
  /** The time of a part of the day: "tomorrow morning". */
  impliedTime?: string
}

/** A recognised piece of a title. Its positions hold for that one title only. */
export type QuickEntrySpan = {
  [T in SpanType]: Reading<T> & { type: T; start: number; end: number; text: string }
}[SpanType]
