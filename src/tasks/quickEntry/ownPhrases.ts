import { addDays, addMonthsClamped, dayAtNoon, minutesToTime, toDateKey, weekdayOfDate } from '../../lib/civilDate'
import { calendarDate, nextDayOfMonth, weekdayOfNextWeek } from './datePhrases'
import { hideSpan } from './hiddenText'
import { hourOfClock, ownWords } from './ownLanguage'
import { type Token, tokensOf, withoutLookalikes } from './ownTokens'
import type { QuickEntrySpan, SpanType } from './phrase'
import { nextWeekdayAfter } from './words'

// Reads days and hours in the language of the interface. The patterns read a row with one letter for each token
// (`ownLanguage.ts` lists them); "#" stands for what was read already.

const numbersOf = (text = '') => (text.match(/\d+/g) ?? []).map(Number)
const numberOf = ({ text, value }: Token) => numbersOf(text)[0] ?? (value + 1 || 1)

// Days

const part = '[1-7]'
const dayOfMonth = '(?:(?:N?N|O?O)F?[Mm](?:F?y)?|(?:yU)?j[NO]o?|D|C)'
/** "20. März (Freitag)." */
const itsWeekday = '(?:,[WVs],|,?[WV])?'
const dayForm =
  `(?:(?<![NTtCHhux])${part}(?:F|(?=[&Ggl])))?[&GgAl]{0,3}(?:Y(?:,?[Gg]?W)?|[id](?=${part})|IN?U|NUI|[ci]+w|(?<=L)[wS]|` +
  `(?:K[,GglF]*)?[Ici]*[WVs]>?(?:,?[gl]*${dayOfMonth}|,?(?:[gl]+O|[gl]*[NO](?=[^HhxqQUur.%NWMm:-]|N[Hh]|$)(?![RL]N)))?(?:[,GF]*K)?|` +
  `(?:${dayOfMonth}|O|(?<=[gl])N)${itsWeekday}|N|K)(?:,?${part}(?![xqQ]))?<?`

/** Null for a day that doesn't exist, or whose weekday is another one. */
function dayOf(tokens: Token[], today: string): string | null {
  const find = (kinds: string) => tokens.find(({ kind }) => kinds.includes(kind))
  const [named, near, pair, month, number] = ['WVswS', 'Y', 'DC', 'Mmj', 'NO'].map(find)
  const weekday = named && named.value % 7
  const unit = find('I') && find('U')
  if (unit) {
    const amount = number ? numberOf(number) : 1
    const [days = 0, months = 0] = [[1], [7], [0, 1], [0, 12]][unit.value % 4] ?? []
    return toDateKey(addMonthsClamped(dayAtNoon(addDays(today, days * amount)), months * amount))
  }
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

const besideHour = /^,?[LFG&]?A?[bqQ]?(?:T|t|NH|Nh|A[NC]|(?<=[bqQ])N|N\^N|(?<=F)N[RLae-]N|N[RL-]N(?:[Hh]|[,|]*$))/

/** Whether a day is meant by words that can mean something else. */
function isDay(kinds: string, tokens: Token[], before: string, after: string): boolean {
  const isBeside = besideHour.test(after) || /(?:[THt#1-7]|[AbqQ][NC])F?$/.test(before)
  const isLast = /^[,|]*$/.test(after)
  // "Über Mittwoch reden", "周五的报告".
  if (/@[gl]?$/.test(before) || (before ? /^[^.,]*=/ : /^=/).test(after)) return false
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
  if (/[sV]/.test(kinds)) {
    if (isNumbered || besideHour.test(after) || (isBeside && isLast)) return true
    // "Sexta de manhã", but "segunda noite".
    const hasPart = tokens.some(({ kind, text }) => partIn(kind) && /\s/.test(text))
    return /V/.test(kinds) && (/[G&Kci>]/.test(kinds) || hasPart || isLast || /^[v%]/.test(after))
  }
  if (/[NO]/.test(kinds) && !/[WYMjU]/.test(kinds)) {
    // "去8号仓库".
    if (tokens.some(({ text }) => /号$/.test(text))) return !before || isLast || besideHour.test(after)
    if (tokens.some(({ text }) => /\d(?:日|-?го|-go)$/.test(text))) return true
    // "Dia 15 consulta".
    if (tokens.some(({ kind, text }) => kind === 'g' && /dia$/.test(text))) return true
    if (/[gl][NO]|LO/.test(kinds))
      return isBeside || /[1-7]$/.test(kinds) || isLast || /^[AFLG&glRPv%@a#1-7]/.test(after)
    return tokens.some(({ text }) => /(?:ego|ого)$/.test(text)) && (isBeside || isLast)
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

const hour = `(?:T|t|C|[bqQ]?A?N(?!F?[MmU]))(?:H(?:Ne?)?|h|(?<=A.{0,4})u(?:N(?!F?[MmU]))?)?(?:[xqQ]|eN(?!U))?`
const hourPattern = new RegExp(`(?:(?!3,?N(?!H))${part},?)?(?:[LFG&~]?A?${hour}|[13][xqQ]?)(?:F?${part})?=?`, 'g')
const rangePattern = new RegExp(
  `(?:${part},?)?F?A?(${hour}${part}?)(?:[RL^-]A?|(?<=F[^#.%a]{0,6})[ae][AFP]?)(${hour}${part}?|[13])=?`,
  'g',
)

const fractions: Record<string, number> = { x: 30, b: 30, q: 15, Q: 45 }

/** Minutes of the day. Without its part of the day, an hour from 1 to 5 is one of the afternoon. */
function minutesOf(tokens: Token[], partOfDay: string | undefined): number | null {
  const [clock, after] = tokens.filter(({ kind }) => 'TtCN'.includes(kind))
  const fraction = tokens.find(({ kind }) => kind in fractions)?.kind ?? ''
  const minutes = fractions[fraction] ?? (after ? numberOf(after) : (numbersOf(clock?.text)[1] ?? 0))
  // Midnight, else noon.
  if (!clock) return ((partOfDay === '1' ? 1440 : 720) + (fraction === 'Q' ? -15 : minutes)) % 1440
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
  // "Zimmer 8 abends putzen", "abends 3 Brote holen".
  const isTaken = /[3&]/.test(kinds) || (kinds.startsWith('N') ? /[.%]$/.test(before) : /^[.%]/.test(after))
  if (/^&?[1-7]?N[1-7]?$/.test(kinds) && isTaken) return false
  if (/T|H|.[1-7]|[124-7].|[bqQ]A?N|[13][xqQ]|A.*[thuCxqQe]|h.+h/.test(kinds)) return true
  const isBeside = /#[,G&l]*$/.test(before) || /^[,G&glF]*#/.test(after)
  // "O 15 fryzjer jutro."
  const isFirst = hasDay && !before
  // "Freitag 9-11", but "Seiten 3 bis 7 morgen lesen" and "morgen 5 bis 6 Stühle holen".
  if (/^F?N[^A^]N$/.test(kinds))
    return (isFirst || isBeside) && (kinds.startsWith('F') || !(/[.%]$/.test(before) || /^[.%]/.test(after)))
  const isFollowed = /^(?:[,|]*$|f)/.test(after) || (hasDay && /^[G&gFALRPIlv%@a]/.test(after))
  if (/[A^1-7]/.test(kinds)) return isFirst || isBeside || isFollowed
  return isBeside && /[tC]|N[hxqQ]/.test(kinds) && tokens.some(token => numberOf(token) > 6)
}

// The whole sentence

const weekdays = '[GgPAl]{0,3}[WVSwZ](?:[,a]+[GgPAEl]*[WVSwZ])*'
const seriesPattern = new RegExp(
  `(?:J|9J?|E[GP]?(?=${part}))(?:,?${part}(?![xqQ]))?(?:,?0${weekdays}(?:,?${part})?)?|` +
    `(?:[Gg]?E[GgPA]*[ci]?[WVSw]|[GPA]{1,3}S|PW|Z)(?:[,a]+[GgPAE]*[WVSwZ])*(?:,?${part}(?![xqQ]))?`,
  'g',
)
const dayPattern = new RegExp(`L?${dayForm}`, 'g')
const untilPattern = new RegExp(`L${dayForm}`, 'g')

/** So many tokens around a piece say what it is: a pasted column of numbers holds up no key. */
const reach = 200

// Once a title is read, nothing in it may still name a day or an hour. A number or a name is the title's where a plain word
// takes it ("Bus 38", "3 Brote", "zia Domenica"). Plain words stop nothing.

/** What names a day, and what names an hour. */
const aDay = '(?:[YWZwKBk9]|[GPA]S|[NO]F?M|j[NO]|[IXci][N.]?U|U<)'
const anHour = '(?:[Tt]|[bqQz]A?N|N[HxqQz]|ANh|A[.]u|Az|#z|IN[hur])'

const either = `(?:${aDay}|${anHour}|AN)`
const joint = '[,aepRL^-]'

/** Looked for before a day is read: afterwards, "Yoga Dienstag Donnerstag" looks like "zia Domenica domani". */
const severalDays = new RegExp(
  `(?<!F)W[Ggl]*W|GNW|(?<!G)[WV]V|[FA][WVw]G[WVw]|ss|[WVSwZs](?:${joint}|A){1,3}[GglFP]*[WVSwZs]|[NOC]M?${joint}+[gl]*[NO]F?M`,
)
/** Where none was read; "über Mittwoch reden" names none. */
const unreadDay = new RegExp(`(?<!@[gl]?)${aDay}|[V~]|[gl][NOC]|[gl].F?M|[8X#]F?M|No|^O|C$`)
const unreadHour = new RegExp(`${anHour}(?!x?=)`)
const unreadBeside = new RegExp(
  [
    `#${joint}{0,3}[Ggl]*${either}`, // "um 10 Uhr, um 11 Uhr"
    `${either}${joint}{1,3}#`, // "um 8 und um 20 Uhr"
    `(?<![.%]|[&F][gl]?)${either}#`, // "Montag heute", but "Essen für Montag heute kochen"
    `(?:^|[,#|])[Ggl]*${aDay}(?!=)`, // "heute Zahnarzt, am Freitag Friseur"
    `#${joint}{0,3}[NO](?!(?:[apRL-]N)?[.%uUrNO])`, // "morgen 8", but "morgen 1 oder 2 Brote"
    `(?:^|(?<!N),|[#|])[NO](?:${joint}?[NO]){0,9}${joint}{0,3}#`, // "8 morgen"
    `[NO]h${joint}+#|#an`, // "2h et 3h demain", "terça e quinta ligação"
    `#a[Ggl]*${part}|${part}a#`, // "jeden Morgen und Abend"
    `E[GgPAl]{0,3}(?:(?:N.)?N[hruU]|[OX#]|.?U|${aDay})`, // "alle 8 Stunden", "jeden zweiten Montag"
    `0[GgPl]{0,2}(?:${aDay}|#)|#0$`, // "täglich um 8 außer Sonntag"
    'k', // "monatlich"
  ].join('|'),
)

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
      const meaning = mean(
        match,
        tokens.slice(from, to),
        row.slice(Math.max(0, from - reach), from),
        row.slice(to, to + reach),
      )
      if (!meaning) pattern.lastIndex = from + 1
      // "Heute Essen für Sonntag kaufen."
      else if (!last || row[from] !== '&') last = { from, to, meaning }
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

  const series = read('recurrence', seriesPattern, ([kinds], own) => {
    const named = own.filter(({ kind }) => /[WVSwZ]/.test(kind)).map(({ value }) => value % 7)
    const others = [0, 1, 2, 3, 4, 5, 6].filter(day => !named.includes(day) && !(kinds.includes('9') && day % 6 === 0))
    const daysOfWeek = /[09]/.test(kinds) ? others : [...new Set(named)].sort()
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

  isUnclear ||= severalDays.test(row)
  const day = read('date', dayPattern, ({ 0: kinds, index }, own, before, after) => {
    if ((kinds.startsWith('L') && !ownWords[language]?.untilIsBy) || !isDay(kinds, own, before, after)) return null
    if (/[LR]$|(?:^|[^NTtHhxC1-7#])F$/.test(before)) return null
    // "Letzten Freitag"; "il venerdì" may be every one.
    const isOther = /E[Ggl]*$/.test(before) || (/[WVs]/.test(kinds) && /X[Ggl]*$/.test(before)) || /l[WV]$/.test(kinds)
    // "Vendredi 20 dîner", but "vendredi 3 baguettes".
    const next = tokens[index + kinds.length]
    const isNumbered =
      next &&
      /[WVs]$/.test(kinds) &&
      /^(?:O|N(?=[.%]))/.test(after) &&
      numberOf(next) > 12 &&
      dayOf([...own, next], today)
    return { value: isOther || isNumbered ? null : dayOf(own, today), impliedTime: impliedTime(kinds) }
  })

  const range = read('timerange', rangePattern, ([kinds, first = '', second = ''], own, before, after) => {
    if (!isHour(kinds, own, before, after, Boolean(day ?? series))) return null
    const split = kinds.lastIndexOf(second)
    const partOfDay = partIn(second) ?? partIn(kinds) ?? partIn(day)
    const end = minutesOf(own.slice(split), partOfDay)
    const starts = [partIn(first) ?? partOfDay, undefined].map(each => minutesOf(own.slice(0, split), each))
    if (end === null || starts[0] === null) return null
    const start = starts.find(each => (each ?? 0) < end) ?? starts[1] ?? 0
    const isNextHalf = end <= start && end + 720 > start && !/[T1]/.test(kinds)
    const duration = end - start + (end > start ? 0 : isNextHalf ? 720 : 1440)
    return { value: { startTime: minutesToTime(start), duration } }
  })
  const time =
    range ??
    read('time', hourPattern, ([kinds], own, before, after) => {
      const hasDay = Boolean(day ?? series)
      if (kinds.endsWith('=') && /[^#]/.test(before)) return null
      if (kinds.startsWith('~') && !hasDay) return null
      // "Demain dentiste 15h."
      const isClock = hasDay && /Nh$/.test(kinds) && ownWords[language]?.lookalikes.includes(hourOfClock)
      if (!isHour(kinds, own, before, after, hasDay) && !(isClock && own.some(token => numberOf(token) > 6)))
        return null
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
  read('duration', /[fFG&]?N[ur]x?/g, ([kinds], own, before, after) => {
    const [number] = own.filter(({ kind }) => kind === 'N').map(numberOf)
    const isBeside = before.endsWith('#') || after.startsWith('#')
    if (!number || before.endsWith('I') || !(time || partIn(day) || isBeside || /^[fG&]/.test(kinds))) return null
    const value = number * (kinds.includes('u') ? 60 : 1) + (kinds.includes('x') ? 30 : 0)
    return value > 1440 ? null : { value }
  })

  const hasHour = time ?? spans.some(span => span.impliedTime)
  // "Sa Oma besuchen um 15 Uhr", but "so schnell es geht".
  const short = tokens[row.search(/(?<=^|#)s|s$/)]
  const namesShortDay = short && !/^(?:so|mar|mer|jeu|ter)$/.test(short.text)
  isUnclear ||=
    spans.some(({ value }) => !value) ||
    unreadBeside.test(row) ||
    (!day && !series && (unreadDay.test(row) || namesShortDay)) ||
    (!hasHour && unreadHour.test(row))
  return isUnclear ? null : { spans, rest: withoutLookalikes(spans.reduce(hideSpan, text), language) }
}
