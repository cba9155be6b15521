import i18n from 'i18next'
import { toDateKey } from '../../lib/civilDate'
import { collapseSpaces, stripTagWords, tagName } from '../../lib/titleText'
import { hideLinks, hideSpan, maskForeignNotations } from './hiddenText'
import { ownWords } from './ownReader'
import type { ListsByLanguage } from './reader/kinds'
import { readSpans } from './reader/reader'
import { en } from './reader/words/en'
import type { QuickEntrySpan, SpanType } from './span'

// Reads a line of free text, in English and in the language of the interface: tags, a recurrence, times, a date and a
// duration. What it does not understand stays in the title.

export interface ParseOptions {
  now?: Date
  /** Those of other languages than English. */
  words?: ListsByLanguage | undefined
}

const tags = new RegExp(`(?<![!-~])#(${tagName})`, 'gu')

/** Chinese needs no blank before a tag. */
const findTags = (text: string): QuickEntrySpan[] =>
  Array.from(text.matchAll(tags), ({ 0: tag, 1: name = '', index }) => ({
    type: 'tag',
    value: name.toLowerCase(),
    display: `#${name.toLowerCase()}`,
    start: index,
    end: index + tag.length,
    text: tag,
  }))

const byPosition = (a: QuickEntrySpan, b: QuickEntrySpan) => a.start - b.start

/**
 * The recognised pieces of a text in their order: every tag, and at most one of each other type. Where the text names a
 * day or an hour that isn't understood, only the tags: the others would plan it for another one.
 */
export function parseNaturalLanguageSpans(text: string, { now = new Date(), words = ownWords() }: ParseOptions = {}) {
  const readable = maskForeignNotations(hideLinks(text))
  const tags = readable.includes('#') ? findTags(readable) : []
  const language = i18n.resolvedLanguage ?? 'en'
  const lists = language === 'en' ? en : words?.[language]
  const found = lists && readSpans(tags.reduce(hideSpan, readable), language, lists, toDateKey(now))
  return { spans: [...tags, ...(found ?? [])].sort(byPosition) }
}

/** Only a repetition has an end: "Closed until friday" is neither on Friday nor is it cut. */
export const withoutLooseEnd = (spans: QuickEntrySpan[]) =>
  spans.some(span => span.type === 'recurrence') ? spans : spans.filter(span => span.type !== 'until')

/** What the first span of each type says together. */
export function spanValues(spans: QuickEntrySpan[]) {
  const first = <T extends SpanType>(type: T) =>
    spans.find((span): span is Extract<QuickEntrySpan, { type: T }> => span.type === type)
  const range = first('timerange')?.value
  const date = first('date')
  const recurrence = first('recurrence')
  const endDate = first('until')?.value
  return {
    date: date?.value,
    startTime: first('time')?.value ?? range?.startTime ?? date?.impliedTime ?? recurrence?.impliedTime,
    duration: first('duration')?.value ?? range?.duration,
    recurrence: recurrence && { ...recurrence.value, ...(endDate && { endDate }) },
    recurrenceDisplay: recurrence?.display,
  }
}

/** The type and the words of a span: how a dismissed chip is known again. */
export const spanSignature = (span: QuickEntrySpan) => `${span.type}:${span.text.toLowerCase()}`

/** The text without one piece, and without the punctuation that stood there only for it. */
export function cutOut(text: string, { start, end }: { start: number; end: number }): string {
  const before = text.slice(0, start)
  const after = text.slice(end)
  const open = before.match(/\(\s*$/)
  const close = after.match(/^\s*\)/)
  if (open && close) return cutOut(text, { start: start - open[0].length, end: end + close[0].length })
  if (/(?:^|\()\s*$/.test(before)) return before + after.replace(/^\s*(?:[,;:–—-]\s+|[，；：、])/, '')
  if (/^[,;:.!?)，；：、。！？）]/.test(after)) return before.replace(/[,;:，；：、]?\s*$/, '') + after
  if (/^\s*(?:[–—-]\s*)?$/.test(after)) return before.replace(/(?:[,;:，；：、]|\s[–—-])\s*$/, '')
  return before + after
}

/** Cuts the spans out of the text, except those whose words no longer stand there. */
export function stripSpans(text: string, spans: QuickEntrySpan[], { includeTags = false } = {}): string {
  if (!spans.length) return text
  const cuts = spans
    .filter(span => (includeTags || span.type !== 'tag') && text.slice(span.start, span.end) === span.text)
    .sort((a, b) => b.start - a.start)
  return collapseSpaces(cuts.reduce(cutOut, text))
}

/** Tags and punctuation alone name no task. */
export const hasName = (title: string) => /[^\s\p{P}]/u.test(stripTagWords(title))
