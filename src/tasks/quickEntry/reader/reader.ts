import { minutesToTime, timeToMinutes } from '../../../lib/civilDate'
import type { QuickEntrySpan } from '../span'
import { formatClock12 } from '../words'
import { type Clock, evening, isInOwnHalf, isWholeShift, night, rangeOf, startOf, timeOfPart } from './clock'
import { daysBeside, daysOfHour, likelyDays, sureDays, unclearDays } from './days'
import { hoursBeside, hoursOfDay, likelyHours, sureHours } from './hours'
import { type Lists, partsOfDay } from './kinds'
import { lengthsAtEnd, lengthsBeside, lengthsOfDay, sureLengths } from './lengths'
import { hopeful } from './lookAhead'
import { alone, among } from './pieces'
import type { Reading, Rule } from './reading'
import { everyTwoWeeks, fromRule, seriesRules, unclearSeries, untilRule } from './series'
import { only, plainWord, type Senses, type Title, titleOf, type Word } from './title'
import { titlesOwn } from './titlesOwn'
import { once, unread } from './unread'

// Reads a title. The longest reading counts, from left to right.

interface ReadWords {
  start: number
  end: number
  reading: Reading
  isEnglish?: boolean
}

/** In this order, as none reads what an earlier one took. */
const groups = {
  own: hopeful<Rule>(titlesOwn),
  series: hopeful<Rule>([...seriesRules, ...unclearSeries]),
  until: hopeful<Rule>([fromRule, untilRule]),
  sure: hopeful<Rule>([...sureDays, ...unclearDays, ...sureHours, ...sureLengths]),
  // Beside something that was read, or where nothing is counted: "um 5 mit Jonas", but "um 7 Zwerge"
  likelyHours: hopeful<Rule>(likelyHours),
  likelyDays: hopeful<Rule>(likelyDays),
  // In a title with a day
  ofDay: hopeful<Rule>([...hoursOfDay, ...lengthsOfDay]),
  // Only beside something that was read: "Freitag 9-11"
  beside: hopeful<Rule>([...daysBeside, ...hoursBeside, ...lengthsBeside]),
  atEnd: hopeful<Rule>(lengthsAtEnd),
  // In a title with an hour and no day
  ofHour: hopeful<Rule>(daysOfHour),
  // What may not be left
  unread: hopeful<Rule>(unread),
  // What makes "monday to friday" a single week
  once: hopeful<Rule>(once),
}

const isComma = among('comma')
const isReadHour = among('hour')
const isRead = among('day', 'hour')

/** A day counts beside an hour, anything else beside a day, too. */
function isBeside({ words }: Title, found: ReadWords): boolean {
  const { start, end } = found
  const counts = isDay(found) ? isReadHour : isRead
  return (
    counts(words[isComma(words[start - 1]) ? start - 2 : start - 1]) ||
    counts(words[isComma(words[end]) ? end + 1 : end])
  )
}

const isEnglish = ({ words, language }: Title, { start, end }: ReadWords) =>
  language === 'en' || words.slice(start, end).some(word => word.senses.isEnglish)

const readAs: { [type in Reading['type']]: Senses } = {
  date: only('day'),
  recurrence: only('day', 'series'),
  until: only('length'),
  time: only('hour'),
  timerange: only('hour'),
  duration: only('length'),
  own: plainWord,
  unclear: plainWord,
}

type Group = (title: Title, at: number) => Rule[]

/** The longest reading at a word. */
function longest(
  title: Title,
  start: number,
  rules: Rule[],
  counts: (found: ReadWords) => boolean,
): ReadWords | undefined {
  let best: ReadWords | undefined
  for (const { words, mean } of rules)
    for (const { end, value } of words.find(title, start)) {
      const reading = end > (best?.end ?? start) && mean(value, title)
      if (reading && counts({ start, end, reading })) best = { start, end, reading }
    }
  return best
}

/** Reads from left to right, and marks the words that were read. */
function readGroup(title: Title, group: Group, counts: (found: ReadWords) => boolean = () => true): ReadWords[] {
  const all: ReadWords[] = []
  const { words } = title
  for (let at = 0; at < words.length; at++) {
    if (words[at]?.senses === plainWord) continue
    const rules = group(title, at)
    const found = rules.length ? longest(title, at, rules, counts) : undefined
    if (!found) continue
    all.push({ ...found, isEnglish: isEnglish(title, found) })
    for (let index = at; index < found.end; index++) (words[index] as Word).senses = readAs[found.reading.type]
    at = found.end - 1
  }
  return all
}

const isAny = (title: Title, group: Group) =>
  title.words.some(({ senses }, at) => senses !== plainWord && longest(title, at, group(title, at), () => true))

const isDay = ({ reading }: ReadWords) => reading.type === 'date' || reading.type === 'recurrence'
const isSeries = ({ reading }: ReadWords) => reading.type === 'recurrence'
const isHour = ({ reading }: ReadWords) => reading.type === 'time' || reading.type === 'timerange'

/** "Call Ana tomorrow about the trip on Friday" */
const isAbout = among('about')

/** Of several days or hours, those that give way are the title's own. Null where more than one is left, or none for sure. */
function settle(title: Title, all: ReadWords[], isOne: (found: ReadWords) => boolean): ReadWords[] | null {
  const several = all.filter(isOne)
  if (!several.length) return all
  const about = title.words.findIndex(isAbout)
  const weigh = ({ start, reading }: ReadWords) =>
    reading.isUnsure ? 0 : reading.givesWay || (about >= 0 && about < start) ? 1 : 2
  const most = Math.max(...several.map(weigh))
  const [only, second] = several.filter(found => weigh(found) === most)
  if (second) return null
  if (most === 0 && !all.some(({ reading }) => reading.type === 'recurrence')) return null
  return all.filter(found => !isOne(found) || (found === only && most > 0))
}

/** "Every friday", but "weekly" */
const namesDays = ({ reading }: ReadWords) =>
  reading.type === 'recurrence' && (reading.part !== undefined || Object.keys(reading.value).length > 1)

/** Of several series, the last one that names its days or its part of the day counts: "daily walk every evening". */
function withOneSeries(all: ReadWords[]): ReadWords[] {
  const named = all.filter(namesDays)
  // "Work monday to friday 8am, yoga every monday" waits.
  const counted = named.some(({ reading }) => reading.isUnsure) ? named : named.slice(-1)
  if (!counted.length) return all
  // "Fortnightly bins every thursday"
  const isFortnightly = all.some(
    found => found.reading.type === 'recurrence' && found.reading.value.type === 'biweekly' && !namesDays(found),
  )
  return all
    .filter(found => !isSeries(found) || counted.includes(found))
    .map(found => (isFortnightly ? { ...found, reading: everyTwoWeeks(found.reading) } : found))
}

/** "Monday to friday" is every week right beside an hour, if the title names no other time and nothing such as a camp. */
const mayBeOnce = (title: Title, all: ReadWords[]) =>
  all.some(
    found =>
      isSeries(found) &&
      found.reading.isUnsure &&
      (!isBeside(title, found) ||
        all.some(other => isDay(other) && other !== found) ||
        all.filter(isHour).length > 1 ||
        isAny(title, groups.once)),
  )

/** What a title says of its day, its hour and its length; null where nobody can tell. */
function readWords(title: Title): KeptPiece[] | null {
  const own = readGroup(title, groups.own)
  const all = withOneSeries(readGroup(title, groups.series))
  if (all.length) all.push(...readGroup(title, groups.until))
  const isLikely = (found: ReadWords) => isBeside(title, found) || alone.find(title, found.end).length > 0
  all.push(
    ...readGroup(title, groups.sure),
    ...readGroup(title, groups.likelyHours, isLikely),
    ...readGroup(title, groups.likelyDays, isLikely),
  )
  if (all.some(isDay)) all.push(...readGroup(title, groups.ofDay))
  all.push(...readGroup(title, groups.beside, found => isBeside(title, found)), ...readGroup(title, groups.atEnd))
  if (all.some(isHour) && !all.some(isDay)) all.push(...readGroup(title, groups.ofHour))

  if (mayBeOnce(title, all)) return null
  const settled = settle(title, all, ({ reading }) => reading.type === 'date')
  const found = settled && settle(title, settled, isHour)
  if (!found || found.some(({ reading }) => reading.type === 'unclear') || isAny(title, groups.unread)) return null
  // "Hablar sobre el viernes a las 15:00"
  const spokenOf = own.find(({ reading }) => reading.type === 'own' && reading.hasDay)
  if (spokenOf && !found.some(isDay) && found.some(each => isHour(each) && each.start > spokenOf.start)) return null
  const part = found.find(({ reading }) => reading.part !== undefined)?.reading.part
  const isDated = found.some(isDay)
  const pieces = found.map(each => pieceOf(each, part ?? partBeside(each, isDated, title.words)))
  return pieces.filter(({ value }) => value !== null)
}

/** A piece of a title, from one word to before another. */
interface KeptPiece {
  start: number
  end: number
  type: Reading['type']
  value: unknown
  /** The chip of an English piece. Others have the words that were typed. */
  label: string | undefined
  impliedTime: string | undefined
}

/** What a piece says in the end. */
function meaningOf({ reading, isEnglish = false }: ReadWords, partOfDay: number | undefined) {
  if (reading.type === 'time') {
    const value = startOf(reading.value, isEnglish, partOfDay)
    return { value, label: formatClock12(value) }
  }
  if (reading.type === 'timerange') {
    const value = rangeOf(reading.value, isEnglish, partOfDay)
    const end = value && minutesToTime((timeToMinutes(value.startTime) + value.duration) % 1440)
    return { value, label: `${formatClock12(value?.startTime ?? '')} – ${formatClock12(end ?? '')}` }
  }
  return reading
}

const dawn = partsOfDay.indexOf('dawn')
/** "Turno di notte", "Nachtschicht" */
const isOfNight = ({ senses: { kinds } }: Word) =>
  kinds.has('ofNight') || (kinds.get('part') ?? kinds.get('barePart')) === night

const tellsHalf = among('ownHalf')
const mayOpen = among('day', 'hour', 'the', 'to', 'comma', 'dash', 'hidden', 'emoji')

/** "Dinner at 8" and "kids to bed at 8", but "cook dinner at 10". The first such word counts: "breakfast to bed at 8" */
function ownHalf(words: Word[], from: Clock, to?: Clock): number | undefined {
  const at = words.findIndex(tellsHalf)
  const part = words[at]?.senses.kinds.get('ownHalf')
  if (part === undefined || !isInOwnHalf(part, from, to)) return undefined
  return part === night || words.slice(0, at).every(mayOpen) ? part : undefined
}

/** "Quiz night at 8", "晚餐7点", and without a day also "at 8 call mum in the evening". */
function partBeside({ start, reading }: ReadWords, isDated: boolean, words: Word[]): number | undefined {
  const word = words[start - 1]?.senses
  const before = word?.isEnglish ? word.kinds.get('barePart') : word?.kinds.get('ownPart')
  const [from, to] = reading.type === 'timerange' ? reading.value : reading.type === 'time' ? [reading.value] : []
  // "Night shift friday 10-6"
  if (from && to && !from.part && isWholeShift(from, to) && words.some(isOfNight)) return night
  // "Parents evening 3:30"
  if (before === evening && from && from.hour < 4) return undefined
  // "明天早起看日出5点"
  if (from && from.hour < 6 && words.some(({ senses }) => senses.kinds.get('ownPart') === dawn)) return dawn
  if (before !== undefined || !from) return before
  // "8-16 Uhr Arbeit, Kino am Abend"
  const isLate = to && to.hour * 60 + to.minute > 720
  const last = isDated || isLate ? undefined : words.at(-1)?.senses.kinds.get('part')
  return last ?? ownHalf(words, from, to)
}

function pieceOf(found: ReadWords, partOfDay: number | undefined): KeptPiece {
  const { value, label } = meaningOf(found, partOfDay)
  const { start, end, reading, isEnglish } = found
  return {
    start,
    end,
    type: reading.type,
    value,
    label: isEnglish ? label : undefined,
    impliedTime: timeOfPart(reading.part),
  }
}

/**
 * The same words are read the same way, and from key to key most of a title stays: so is kept what was read. A key has all
 * that a reading depends on.
 */
const kept = new Map<string, KeptPiece[] | null>()

function readOnce(title: Title): KeptPiece[] | null {
  const { words, language, today } = title
  let key = language + today
  let last = 0
  for (const { senses, isCapital, start, end } of words) {
    key += `${last === start ? '+' : ''}${isCapital ? '^' : ','}${senses === plainWord ? '' : senses.id}`
    last = end
  }
  const known = kept.get(key)
  if (known !== undefined) return known
  if (kept.size > 10_000) kept.clear()
  const pieces = readWords(title)
  if (words.length < 200) kept.set(key, pieces)
  return pieces
}

export function readSpans(text: string, language: string, lists: Lists, today: string): QuickEntrySpan[] | null {
  const title = titleOf(text, language, lists, today)
  if (title.words.every(word => word.senses === plainWord)) return []
  const pieces = readOnce(title)
  if (!pieces) return null
  return pieces.map(({ start: first, end: last, type, value, label, impliedTime }) => {
    const [start, end] = [title.words[first]?.start ?? 0, title.words[last - 1]?.end ?? 0]
    const typed = text.slice(start, end)
    return {
      type,
      start,
      end,
      text: typed,
      value,
      display: label ?? typed,
      ...(impliedTime && { impliedTime }),
    } as QuickEntrySpan
  })
}
