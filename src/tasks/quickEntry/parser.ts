import i18n from 'i18next'
import { toDateKey } from '../../lib/civilDate'
import { collapseSpaces, stripTagWords, tagName } from '../../lib/titleText'
import { datePhrases, untilPhrases } from './datePhrases'
import { hideLinks, hideSpan, inPlainEnglish, maskForeignNotations } from './hiddenText'
import type { readOwnLanguage } from './ownPhrases'
import { ownReader } from './ownReader'
import { isDay, isHour, type Phrase, type QuickEntrySpan, type SpanType } from './phrase'
import { recurrencePhrases } from './recurrencePhrases'
import { durationPhrases, rangesBesideDay, timePhrases, timeRangePhrases, timesBesideDay } from './timePhrases'
import { namesUnreadDay } from './unreadDays'
import { monthWords, weekdayWords } from './words'

// Reads a line of free text, in English and in the language of the interface: tags, a recurrence, times, a date and a
// duration. What it does not understand stays in the title.

export interface ParseOptions {
  now?: Date
  /** Reads other languages than English. */
  readOwn?: typeof readOwnLanguage
}

type Find = (copy: string, text: string, today: string, whole?: string) => QuickEntrySpan[]

/** All that the phrases find, without what overlaps an earlier find. */
function finder<T extends SpanType>(type: T, phrases: Phrase<T>[], firstPhraseOnly = false): Find {
  return (copy, text, today, whole = copy) => {
    const spans: QuickEntrySpan[] = []
    for (const { needs = '', pattern, read } of phrases) {
      if (!copy.includes(needs)) continue
      // `matchAll` would copy the pattern, which takes longer than the search.
      pattern.lastIndex = 0
      for (let match = pattern.exec(copy); match; match = pattern.exec(copy)) {
        const reading = read(match, today, whole)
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

type Finder = [type: SpanType, hint: RegExp, find: Find]

/** In this order, as none reads what an earlier one took. The hints spare most titles most of the work. */
const finders: Finder[] = [
  ['recurrence', /every|each|ly\b|days/, finder('recurrence', recurrencePhrases, true)],
  ['until', /til|through/, finder('until', untilPhrases)],
  ['timerange', /[\dm]\W*(?:[a-z]+\s*)?\d/, finder('timerange', timeRangePhrases)],
  ['time', /\d(?::\d|\s*[ap]m)|noon|midnight|clock|\b(?:at|past|to)\b/, finder('time', timePhrases)],
  [
    'date',
    new RegExp(`\\d(?:/\\d|st|nd|rd|th)|to[dmn]|tmr|day|week|month|this|${dateStems}`),
    finder('date', datePhrases),
  ],
  ['duration', /\d|hour/, finder('duration', durationPhrases)],
]

/** For titles with a day. */
const hourFinders: Finder[] = [
  ['timerange', /\d/, finder('timerange', rangesBesideDay)],
  ['time', /\d|in|at/, finder('time', timesBesideDay)],
]

const byPosition = (a: QuickEntrySpan, b: QuickEntrySpan) => a.start - b.start

/** What the English patterns add to pieces that were read already, or null where a day or an hour isn't understood. */
function readEnglish(copy: string, text: string, today: string, known: QuickEntrySpan[]): QuickEntrySpan[] | null {
  const found = [...known]
  let rest = copy
  let undated = copy
  function look([type, hint, find]: Finder) {
    const isKnown = found.some(span => span.type === type || (isHour(span.type) && isHour(type)))
    const last = !isKnown && hint.test(rest) && find(rest, text, today, copy).sort(byPosition).at(-1)
    if (!last) return
    found.push(last)
    rest = hideSpan(rest, last)
    if (type === 'recurrence' || type === 'until') undated = rest
  }
  finders.forEach(look)
  const own = () => found.slice(known.length)
  if (own().some(span => isDay(span.type))) hourFinders.forEach(look)
  const read = withoutLooseEnd(found)
  const hasLooseEnd = read.length < found.length && found.every(span => span.type !== 'date')
  return hasLooseEnd || (read.length > 0 && namesUnreadDay(undated, rest, read, own())) ? null : read
}

/**
 * The recognised pieces of a text in their order: every tag, and the last one of each other type. Where the text names a
 * day or an hour that isn't understood, only the tags: the others would plan it for another one.
 */
export function parseNaturalLanguageSpans(
  text: string,
  { now = new Date(), readOwn = ownReader() }: ParseOptions = {},
) {
  const today = toDateKey(now)
  const readable = maskForeignNotations(hideLinks(text))
  const tags = readable.includes('#') ? findTags(readable, text, today) : []
  const words = tags.reduce(hideSpan, readable)
  const language = i18n.resolvedLanguage ?? 'en'
  const own = language === 'en' ? { spans: [], rest: words } : readOwn?.(words, language, today)
  const found = own && readEnglish(inPlainEnglish(own.rest), text, today, own.spans)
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
  if (/(?:^|\()\s*$/.test(before)) return before + after.replace(/^\s*[,;:–—-]\s+/, '')
  if (/^[,;:.!?)]/.test(after)) return before.replace(/[,;:]?\s*$/, '') + after
  if (/^\s*(?:[–—-]\s*)?$/.test(after)) return before.replace(/(?:[,;:]|\s[–—-])\s*$/, '')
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
