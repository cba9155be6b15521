import i18n from 'i18next'
import { toDateKey } from '../../lib/civilDate'
import { collapseSpaces, stripTagWords, tagName } from '../../lib/titleText'
import { datePhrases, untilPhrases } from './datePhrases'
import { hideLinks, hideSpan, joinForeignLetters, maskForeignNotations } from './hiddenText'
import { forEnglishPatterns } from './ownLanguage'
import type { Phrase, QuickEntrySpan, SpanType } from './phrase'
import { recurrencePhrases } from './recurrencePhrases'
import { durationPhrases, timePhrases, timeRangePhrases } from './timePhrases'
import { monthWords, weekdayWords } from './words'

// Reads a line of free English text: tags, a recurrence, times, a date and a duration. What it does not understand stays
// in the title.

export interface ParseOptions {
  now?: Date
}

type Find = (copy: string, text: string, today: string) => QuickEntrySpan[]

/** All that the phrases find, without what overlaps an earlier find. */
function finder<T extends SpanType>(type: T, phrases: Phrase<T>[], firstPhraseOnly = false): Find {
  return (copy, text, today) => {
    const spans: QuickEntrySpan[] = []
    for (const { pattern, read } of phrases) {
      // `matchAll` would copy the pattern, which takes longer than the search.
      pattern.lastIndex = 0
      for (let match = pattern.exec(copy); match; match = pattern.exec(copy)) {
        const reading = read(match, today)
        const start = match.index
        const end = pattern.lastIndex
        if (!reading || spans.some(other => start < other.end && other.start < end)) continue
        spans.push({ type, start, end, text: text.slice(start, end), ...reading } as QuickEntrySpan)
      }
      if (firstPhraseOnly && spans.length) break
    }
    return spans
  }
}

const findTags = finder('tag', [
  {
    // Chinese needs no blank before it.
    pattern: new RegExp(`(?<![!-~])#(${tagName})`, 'gu'),
    read: ([, name = '']) => ({ value: name.toLowerCase(), display: `#${name.toLowerCase()}` }),
  },
])

const dateStems = [...weekdayWords.keys(), ...monthWords.keys()].filter(word => word.length === 3).join('|')

/** In this order, as none reads what an earlier one took. The hints spare most titles most of the work. */
const finders: [hint: RegExp, find: Find][] = [
  [/every|ly\b/, finder('recurrence', recurrencePhrases, true)],
  [/til|through/, finder('until', untilPhrases)],
  [/\d.*\d/, finder('timerange', timeRangePhrases)],
  [/\d|noon|midnight/, finder('time', timePhrases)],
  [new RegExp(`\\d/\\d|to[dmn]|tmr|day|week|month|this|${dateStems}`), finder('date', datePhrases)],
  [/\d|hour/, finder('duration', durationPhrases)],
]

const byPosition = (a: QuickEntrySpan, b: QuickEntrySpan) => a.start - b.start

/** The recognised pieces of a text in their order: every tag, and the last one of each other type. */
export function parseNaturalLanguageSpans(text: string, { now = new Date() }: ParseOptions = {}) {
  const today = toDateKey(now)
  const readable = maskForeignNotations(hideLinks(text))
  const spans = readable.includes('#') ? findTags(readable, text, today) : []
  const words = forEnglishPatterns(spans.reduce(hideSpan, readable), i18n.resolvedLanguage)
  let copy = joinForeignLetters(words).toLowerCase()
  for (const [hint, find] of finders) {
    const last = hint.test(copy) && find(copy, text, today).sort(byPosition).at(-1)
    if (!last) continue
    spans.push(last)
    copy = hideSpan(copy, last)
  }
  return { spans: withoutLooseEnd(spans.sort(byPosition)) }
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
  if (/(?:^|\()\s*$/.test(before)) return before + after.replace(/^\s*[,;:–—-]\s+/, '')
  if (/^[,;:.!?)]/.test(after)) return before.replace(/[,;:]?\s*$/, '') + after
  if (/^\s*[–—-]?\s*$/.test(after)) return before.replace(/(?:[,;:]|\s[–—-])\s*$/, '')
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
