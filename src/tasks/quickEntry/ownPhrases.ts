import { addDays, minutesToTime, weekdayOfDate } from '../../lib/civilDate'
import { calendarDate, nextDayOfMonth, weekdayOfNextWeek } from './datePhrases'
import { hideSpan } from './hiddenText'
import { type Token, tokensOf, withoutLookalikes } from './ownTokens'
import type { QuickEntrySpan, SpanType } from './phrase'
import { nextWeekdayAfter } from './words'

// Reads days and hours in the language of the interface. The patterns read a row with one letter for each token
// (`ownLanguage.ts` lists them); "#" stands for what was read already.

const numbersOf = (text = '') => (text.match(/\d+/g) ?? []).map(Number)
const numberOf = ({ text, value }: Token) => numbersOf(text)[0] ?? value + 1

// Days

const part = '[1-7]'
const dayOfMonth = '(?:(?:N?N|O?O)F?[Mm](?:F?y)?|(?:yU)?j[NO]o?|D|C)'
const dayForm =
  `(?:(?<![NTtCHhux])${part}(?:F|(?=[Ggl])))?[GgAl]*(?:Y(?:,?[Gg]?W)?|[id](?=${part})|` +
  `[ci]+w|(?:K[,GglF]*)?[ci]*[WVs]c?(?:,?[gl]*${dayOfMonth}|,?[gl]*[NO](?=[^HhxqQU.NWMm:-]|$))?(?:[,GF]*K)?|` +
  `${dayOfMonth}|[NO]|K)(?:,?${part}(?![xqQ]))?`

/** Null for a day that doesn't exist, or whose weekday is another one. */
function dayOf(tokens: Token[], today: string): string | null {
  const find = (kinds: string) => tokens.find(({ kind }) => kinds.includes(kind))
  const [named, near, pair, month, number] = ['WVsw', 'Y', 'DC', 'Mmj', 'NO'].map(find)
  const weekday = named && named.value % 7
  if (near || pair || number) {
    // "Dwudziestego trzeciego".
    const words = tokens.filter(({ kind, text }) => 'NO'.includes(kind) && !/\d/.test(text))
    const spoken = words.length > 1 ? words.reduce((sum, word) => sum + numberOf(word), 0) : number && numberOf(number)
    const [day = spoken, monthOfPair, yearOfPair] = numbersOf(pair?.text)
    const inMonth = month ? (month.value % 12) + 1 : monthOfPair
    const year = find('y')?.text ?? yearOfPair?.toString()
    let date: string | null | undefined
    if (near) date = addDays(today, (near.value % 6) - 2)
    else if (inMonth) date = calendarDate(inMonth, String(day), year, today)?.value
    else date = nextDayOfMonth(day ?? 0, today)
    return date && (weekday === undefined || weekdayOfDate(date) === weekday) ? date : null
  }
  if (find('K')) return weekday === undefined ? addDays(today, 7) : weekdayOfNextWeek(weekday, today)
  return weekday === undefined ? addDays(today, find('d') ? 1 : 0) : nextWeekdayAfter(today, weekday)
}

const besideHour = /^,?[LFG]?A?[bqQ]?(?:T|t|NH|Nh|A[NC]|(?<=[bqQ])N)/

/** Whether a day is meant by words that can mean something else. */
function isDay(kinds: string, tokens: Token[], before: string, after: string): boolean {
  const isBeside = besideHour.test(after) || /(?:[THt#1-7]|[AbqQ][NC])F?$/.test(before)
  const [tens, ones] = tokens.filter(({ kind }) => 'NO'.includes(kind))
  // Of two numbers, the first is an hour, unless they are spoken as one.
  if (tens && ones && (/\d/.test(tens.text + ones.text) || numberOf(tens) % 10 || numberOf(ones) > 9)) return false
  const isNumbered = new RegExp(dayOfMonth).test(kinds)
  if (/[DC]/.test(kinds)) {
    const { text = '' } = tokens.find(({ kind }) => kind === 'D' || kind === 'C') ?? {}
    return (
      !/^[Hh]/.test(after) &&
      !/AC/.test(kinds) &&
      (/[GglWVs]|[1-7]$/.test(kinds) ||
        isBeside ||
        /\/(?:0|1[0-2])|[.]$|\d{4}/.test(text) ||
        (!before && /[.](?:0\d|1[0-2])$/.test(text)))
    )
  }
  if (/m/.test(kinds)) return /[GglWVs]/.test(kinds) || isBeside
  if (/s/.test(kinds)) return isNumbered || isBeside
  if (/V/.test(kinds)) return isNumbered || isBeside || /[GKci]/.test(kinds) || /^(?:v|[,|]*$)/.test(after)
  if (/[NO]/.test(kinds) && !/[WYMj]/.test(kinds)) {
    if (tokens.some(({ text }) => /\d(?:日|号|-?го|-go)$/.test(text))) return true
    if (/[gl][NO]/.test(kinds)) return isBeside || /[1-7]$/.test(kinds) || /^(?:[,|]*$|[AFLGglRPva#1-7])/.test(after)
    return tokens.some(({ text }) => /(?:ego|ого)$/.test(text)) && (isBeside || /^[,|]*$/.test(after))
  }
  return true
}

// Hours

/** For each part of the day: the time that it means by itself, and from which hour to which one it is after noon. */
const parts: Record<string, [alone: string | undefined, from: number, to: number]> = {
  1: ['00:00', 0, 0],
  2: ['09:00', 0, 0],
  3: ['12:00', 1, 6],
  4: ['14:00', 1, 12],
  5: ['18:00', 4, 12],
  6: ['21:00', 6, 12],
  7: [undefined, 0, 0],
}
const partIn = (kinds = '') => kinds.match(/[1-7]/)?.[0]

const impliedTime = (kinds: string) => parts[partIn(kinds) ?? '']?.[0]

const hour = '(?:T|t|C|[bqQ]?A?N(?!F?[MmU]))(?:H(?:Ne?)?|h|(?<=A.*)u(?:N(?!F?[MmU]))?)?(?:[xqQ]|(?<=A.*)aN(?![U.]))?'
const hourPattern = new RegExp(`(?:${part},?)?(?:[LFG]?A?${hour}|[13][xqQ]?)(?:F?${part})?`, 'g')
const rangePattern = new RegExp(
  `(?:${part},?)?F?A?(${hour}${part}?)(?:[RLA-]A?|(?<=F[^#.a]*)a[AF]?)(${hour}${part}?)`,
  'g',
)

const fractions: Record<string, number> = { x: 30, b: 30, q: 15, Q: 45 }

/** Minutes of the day. Without its part of the day, an hour from 1 to 5 is one of the afternoon. */
function minutesOf(tokens: Token[], partOfDay: string | undefined): number | null {
  const [clock, after] = tokens.filter(({ kind }) => 'TtCN'.includes(kind))
  const fraction = tokens.find(({ kind }) => kind in fractions)?.kind ?? ''
  const minutes = fractions[fraction] ?? (after ? numberOf(after) : (numbersOf(clock?.text)[1] ?? 0))
  // Midnight, else noon.
  if (!clock) return (partOfDay === '1' ? 0 : 720) + minutes
  const named = numberOf(clock)
  if (named > 24 || minutes > 59 || (named === 24 && minutes > 0)) return null
  const started = /[bQ]/.test(fraction) ? (named === 1 ? 12 : named - 1) : named % 24
  const isExact = clock.kind === 'T' || clock.text.startsWith('0')
  const [, from, to] = parts[partOfDay ?? ''] ?? (isExact ? [0, 0, 0] : [0, 1, 6])
  const isMidnight = started === 12 && /[1567]/.test(partOfDay ?? '')
  return ((isMidnight ? 0 : started) + (started >= from && started < to ? 12 : 0)) * 60 + minutes
}

/** Whether an hour is meant by words that can mean something else. */
function isHour(kinds: string, tokens: Token[], before: string, after: string, hasDay: boolean): boolean {
  if (/T|H|.[1-7]|[124-7].|[bqQ]A?N|A.*[thuCxqQ]/.test(kinds)) return true
  const isBeside = /#[,Gl]*$/.test(before) || /^[,GglF]*#/.test(after)
  if (/[A1-7]/.test(kinds)) return isBeside || /^(?:[,|]*$|f)/.test(after) || (hasDay && /^[GgFALRPIlva]/.test(after))
  return isBeside && /[tC]|N[hxqQ]/.test(kinds) && tokens.some(token => numberOf(token) > 6)
}

// The whole sentence

const seriesPattern =
  /E[GP]?[1-7]|(?:J|(?:[Gg]?E[GgPA]*[ci]?[WVSw]|[GPA]+S|PW|Z)(?:[,a]+[GgPAE]*[WVSwZ])*)(?:,?[1-7](?![xqQ]))?/g
const dayPattern = new RegExp(dayForm, 'g')
const untilPattern = new RegExp(`L${dayForm}`, 'g')

/** Beside a day, these make another one of it. */
const otherBefore = /[EX][Ggl]*$/
const otherAfter = /^F?X/

/** Several days, other series, and minutes that can't be read. */
const neverRead = new RegExp(
  [
    '[WVSwZs][,aRLA-]+[GglFP]*[WVSwZs]|F[WVw]G[WVw]|[NOC]M?[aRL-]+[gl]*[NO]F?M|E[GgPAl]*[.]?[UNXOBWVSw]|I[N.X]?U|cU|U[AF]Y|k',
    '[WVSwZsY]p[GglFP]*[WVSwZsYNOCDK]|[OCDM]p[gl]*[NOCDWY]|Np[gl]*NF?M|ANp|NpA?N[Hh]|Oa[gl]*O',
    '[#N]z|z[NOb]',
  ].join('|'),
)
/** Days, where none was read. */
const unreadDay =
  /(?<!R)W|[YKZwBV]|[GPA]S|[NO]F?M|j[NO]|[IE].?U|UX|[icX]U|[gl][NO](?!h)|[gl]C|[gl].F?M|XF?M|[#8]F?M|No|^O/
/** Hours that can be nothing else, where none was read. */
const unreadHour = /b[N.]|NH|N[Hh]?[xqQ]|AN[Hh]|[qQ]A?N|zN|Az/

type Meaning = { value: unknown; impliedTime?: string | undefined } | null

interface OwnReading {
  spans: QuickEntrySpan[]
  /** What the patterns for English may read. */
  rest: string
}

/** Null where the text names a day or an hour that isn't understood. */
export function readOwnLanguage(text: string, language: string, today: string): OwnReading | null {
  const tokens = tokensOf(text, language)
  let row = tokens.map(({ kind }) => kind).join('')
  // Minutes have two digits: "um 15 Uhr 2 Karten kaufen".
  row = row.replace(/(?<=H)N(?!e)/g, (kind, at: number) => (tokens[at]?.text.length === 1 ? '.' : kind))
  const spans: QuickEntrySpan[] = []
  let isUnclear = false

  /** Reads the last match that means something, and gives its kinds. */
  function read(
    type: SpanType,
    pattern: RegExp,
    mean: (match: RegExpExecArray, own: Token[], before: string, after: string) => Meaning,
  ) {
    let last: { from: number; to: number; meaning: Meaning } | undefined
    pattern.lastIndex = 0
    for (let match = pattern.exec(row); match; match = pattern.exec(row)) {
      const [from, to] = [match.index, pattern.lastIndex]
      const meaning = mean(match, tokens.slice(from, to), row.slice(0, from), row.slice(to))
      if (meaning) last = { from, to, meaning }
      else pattern.lastIndex = from + 1
    }
    if (!last) return undefined
    const { from, to, meaning } = last
    const [start, end] = [tokens[from]?.start ?? 0, tokens[to - 1]?.end ?? 0]
    const words = text.slice(start, end)
    spans.push({ type, start, end, text: words, display: words, ...meaning } as QuickEntrySpan)
    const kinds = row.slice(from, to)
    row = row.slice(0, from) + '#'.repeat(to - from) + row.slice(to)
    return kinds
  }

  const series = read('recurrence', seriesPattern, ([kinds], own, _, after) => {
    isUnclear ||= /^[,aRLA-]+[GglFP]*[WVSwZYB]/.test(after) || (!/^J/.test(kinds) && /^[,a]N/.test(after))
    const named = own.filter(({ kind }) => /[WVSwZ]/.test(kind)).map(({ value }) => value % 7)
    const daysOfWeek = [...new Set(named)].sort()
    return {
      value: daysOfWeek.length ? { type: 'weekly', daysOfWeek } : { type: 'daily' },
      impliedTime: impliedTime(kinds),
    }
  })
  if (series)
    read('until', untilPattern, ([kinds], own) => {
      // "Von 14 bis 16 Uhr" has no day.
      if (kinds === 'LN' && !/(?:\s(?:zum|el|al|ao|o)|'au)$/.test(own[0]?.text ?? '')) return null
      const value = dayOf(own, today)
      return value ? { value } : null
    })

  isUnclear ||= neverRead.test(row)
  const day = read('date', dayPattern, ([kinds], own, before, after) => {
    if (!isDay(kinds, own, before, after)) return null
    isUnclear ||= otherBefore.test(before) || otherAfter.test(after) || /l[WV]$/.test(kinds)
    if (/[LR]$|(?:^|[^NTtHhxC1-7#])F$/.test(before)) return null
    const value = dayOf(own, today)
    isUnclear ||= !value
    return { value, impliedTime: impliedTime(kinds) }
  })

  const range = read('timerange', rangePattern, ([kinds, first = '', second = ''], own, before, after) => {
    if (!isHour(kinds.replace('F', 'A'), own, before, after, Boolean(day))) return null
    const split = kinds.lastIndexOf(second)
    const partOfDay = partIn(second) ?? partIn(kinds) ?? partIn(day)
    const end = minutesOf(own.slice(split), partOfDay)
    const starts = [partIn(first) ?? partOfDay, undefined].map(each => minutesOf(own.slice(0, split), each))
    if (end === null || starts[0] === null) return null
    const start = starts.find(each => (each ?? 0) < end) ?? starts[1] ?? 0
    const isNextHalf = end <= start && end + 720 > start && !kinds.includes('T')
    const duration = end - start + (end > start ? 0 : isNextHalf ? 720 : 1440)
    return { value: { startTime: minutesToTime(start), duration } }
  })
  const time =
    range ??
    read('time', hourPattern, ([kinds], own, before, after) => {
      if (!isHour(kinds, own, before, after, Boolean(day ?? series))) return null
      const minutes = minutesOf(own, partIn(kinds) ?? partIn(day) ?? partIn(series))
      return minutes === null ? null : { value: minutesToTime(minutes) }
    })

  if ((day ?? series) && !time && !partIn(day) && !partIn(series)) {
    // "Tomorrow call Ana in the afternoon."
    read('time', /^[2-6]|[2-6](?=[#,|]*$)/g, ([kinds], [token]) => {
      isUnclear ||= !token?.text.includes(' ')
      return { value: impliedTime(kinds) }
    })
  }
  read('duration', /[fG]?N[ur]x?/g, ([kinds], own, before, after) => {
    const [number] = own.filter(({ kind }) => kind === 'N').map(numberOf)
    const isBeside = before.endsWith('#') || after.startsWith('#')
    if (!number || before.endsWith('I') || !(time || partIn(day) || isBeside || /^[fG]/.test(kinds))) return null
    return { value: number * (kinds.includes('u') ? 60 : 1) + (kinds.includes('x') ? 30 : 0) }
  })

  const hasHour = time ?? spans.some(span => span.impliedTime)
  isUnclear ||= neverRead.test(row) || (!day && !series && unreadDay.test(row)) || (!hasHour && unreadHour.test(row))
  return isUnclear ? null : { spans, rest: withoutLookalikes(spans.reduce(hideSpan, text), language) }
}
