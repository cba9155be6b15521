import { type Kind, prepositions, type Trait } from './kinds'
import { type Ahead, eitherAhead, emptyAt, hopeful, kindAmong, rowAhead, wordAhead } from './lookAhead'
import type { Title, Word } from './title'

// What rules are made of. A piece is asked at one word, and answers with all that it can be from there on.

export interface Found<T> {
  /** The word behind it. */
  end: number
  value: T
}

export interface Piece<T> {
  find(title: Title, at: number): Found<T>[]
  /** For speed alone: `lookAhead.ts`. */
  ahead: Ahead
}

type Values<P extends Piece<unknown>[]> = { [K in keyof P]: P[K] extends Piece<infer T> ? T : never }

const nothing: never[] = []
const left = emptyAt(undefined)
const held = emptyAt(true as const)

/** One word of these kinds. Its value is its place in the list, or 1 where the list has no places. */
export function word(...kinds: Kind[]): Piece<number> {
  const kindOf = kindAmong(kinds)
  return {
    find({ words }, at) {
      const senses = words[at]?.senses
      const kind = senses && kindOf(senses)
      return kind ? [{ end: at + 1, value: senses.kinds.get(kind) ?? 0 }] : nothing
    },
    ahead: wordAhead(kindOf),
  }
}

/** The numbers in a written form, such as "15:30". */
export const form = (...kinds: Kind[]): Piece<number[]> => {
  const one = word(...kinds)
  return {
    find: (title, at) =>
      one.find(title, at).map(({ end }) => ({ end, value: (title.words[at]?.text.match(/\d+/g) ?? []).map(Number) })),
    ahead: one.ahead,
  }
}

/** Several pieces in a row. */
export function row<P extends Piece<unknown>[]>(...pieces: P): Piece<Values<P>> {
  /** All that the pieces from this one on can be, behind those that have these values. */
  function follow(title: Title, index: number, at: number, values: unknown[]): Found<unknown[]>[] {
    let end = at
    for (let next = index; next < pieces.length; next++) {
      const found = pieces[next]?.find(title, end) ?? nothing
      const only = found[0]
      if (!only) return nothing
      if (found.length > 1) {
        return found.flatMap(each => follow(title, next + 1, each.end, [...values, each.value]))
      }
      values.push(only.value)
      end = only.end
    }
    return [{ end, value: values }]
  }
  return {
    find: (title, at) => follow(title, 0, at, []) as Found<Values<P>>[],
    ahead: rowAhead(pieces),
  }
}

export const optional = <T>(piece: Piece<T>): Piece<T | undefined> => {
  const possible = hopeful([piece])
  return {
    find(title, at) {
      const found = possible(title, at).length ? piece.find(title, at) : nothing
      return found.length ? [...found, ...left(at)] : left(at)
    },
    ahead: (words, from) => from | piece.ahead(words, from),
  }
}

/** One or several of them, with this between. In a pasted column of numbers, a longer list would only take time. */
export const list = <T>(piece: Piece<T>, joint: Piece<unknown>): Piece<T[]> => ({
  find(title, at) {
    const found = piece.find(title, at).map(({ end, value }) => ({ end, value: [value] }))
    for (const { end, value } of found) {
      if (value.length > 30) break
      for (const between of joint.find(title, end))
        for (const next of piece.find(title, between.end)) found.push({ end: next.end, value: [...value, next.value] })
    }
    return found
  },
  ahead: (words, from) => piece.ahead(words, from) && -1,
})

export const either = <P extends Piece<unknown>[]>(...pieces: P): Piece<Values<P>[number]> => {
  const possible = hopeful(pieces)
  return {
    find(title, at) {
      const hopefuls = possible(title, at)
      const found =
        hopefuls.length > 1 ? hopefuls.flatMap(piece => piece.find(title, at)) : hopefuls[0]?.find(title, at)
      return (found ?? nothing) as Found<Values<P>[number]>[]
    },
    ahead: eitherAhead(pieces),
  }
}

/** The same piece with what it means; null where it means nothing. */
export const as = <T, U>(piece: Piece<T>, mean: (value: T, title: Title) => U | null): Piece<U> => ({
  find(title, at) {
    const found: Found<U>[] = []
    for (const { end, value } of piece.find(title, at)) {
      const meaning = mean(value, title)
      if (meaning !== null) found.push({ end, value: meaning })
    }
    return found
  },
  ahead: piece.ahead,
})

// What looks around, and takes no word

export const here = (holds: (title: Title, at: number) => boolean): Piece<true> => ({
  find: (title, at) => (holds(title, at) ? held(at) : nothing),
  ahead: (_, from) => from,
})

/** Whether a word is of these kinds. */
export function among(...kinds: Kind[]) {
  const kindOf = kindAmong(kinds)
  return (word: Word | undefined) => Boolean(word && kindOf(word.senses))
}

export const before = <T>(piece: Piece<T>): Piece<T> => ({
  find(title, at) {
    const found = piece.find(title, at)[0]
    return found ? [{ end: at, value: found.value }] : nothing
  },
  ahead: (_, from) => from,
})
export const notBefore = (piece: Piece<unknown>) => here((title, at) => piece.find(title, at).length === 0)
export const behind = (...kinds: Kind[]) => {
  const isOne = among(...kinds)
  return here(({ words }, at) => isOne(words[at - 1]))
}
export const notBehind = (...kinds: Kind[]) => {
  const isOne = among(...kinds)
  return here(({ words }, at) => !isOne(words[at - 1]))
}

/** In languages with this trait. */
export const where = (trait: Trait) => here(({ traits }) => traits.includes(trait))
/** In all others. */
export const unless = (trait: Trait) => here(({ traits }) => !traits.includes(trait))

/** No blank stands before it: "17h30", but "17h 24 mars" */
export const touching = here(({ words }, at) => words[at - 1]?.end === words[at]?.start)

/** "Frau Freitag" */
export const capital = here(({ words, traits }, at) => traits.includes('noCapitals') || Boolean(words[at]?.isCapital))
/** Within a sentence, "Gio" may be a friend. */
export const noName = here(({ words, traits }, at) => traits.includes('capitalNouns') || !words[at]?.isCapital)
/** A capital within a sentence, in languages that write only names so. */
export const isName = here(
  ({ words, traits }, at) => at > 0 && traits.includes('capitalNames') && Boolean(words[at]?.isCapital),
)

// What a number, a fraction or an adjective can stand before
export const names = ['plain', 'person', 'numbered', 'street', 'amount', 'name', 'ownPart'] as const
export const things = [...names, 'unit', 'hours', 'minutes', 'minuteNumber'] as const
/** Nothing stands here that a number before it could count. */
export const alone = notBefore(row(notBefore(word('emoji')), word(...things)))

// So that no word turns the number before it into an hour by getting into a list: "Friday 2 other calls".
const followsHour = among(
  ...prepositions,
  'this',
  'every',
  'until',
  'except',
  'in',
  'a',
  'lasting',
  'halfHour',
  'small',
  'verb',
  'moved', // "move the car"
  'plural', // what it could count was taken
  'barePart', // "morning swim"
  'notNext', // "last lesson"
  'edge', // "late dinner"
  'digits',
  'number',
  'comma',
  'dash',
  'bracket',
  'hidden',
  'day',
  'hour',
  'length',
)
/** An hour that only stands beside a day can end here. */
export const hourEnds = row(
  alone,
  notBefore(row(touching, word('dash'))), // "10-15-minute walk"
  here(({ words }, at) => !words[at] || followsHour(words[at])),
)

const isDay = among('day')
const isHour = among('hour')
const isSeries = among('series')
const isComma = among('comma')
const isReadOrSign = among('day', 'hour', 'comma', 'hidden', 'emoji')

/** Right behind such a word, and its comma. */
export const closeBehind = (...kinds: Kind[]) => {
  const isOne = among(...kinds)
  return here(({ words }, at) => isOne(words[isComma(words[at - 1]) ? at - 2 : at - 1]))
}
/** The same behind a day that was read. */
export const behindDay = closeBehind('day')

/** No day was read, or an hour was. */
export const inUndatedTitle = here(({ words }) => !words.some(isDay))
/** No series was read. */
export const inSingleTitle = here(({ words }) => !words.some(isSeries))
export const inTimedTitle = here(({ words }) => words.some(isHour))
/** Pasted texts are long: no copy of them, and no look further than needed. */
function isAllRead({ words }: Title, from: number, to: number): boolean {
  for (let at = from; at < to; at++) if (!isReadOrSign(words[at])) return false
  return true
}
/** Nothing but what was read and tags stands before, or behind. Behind so many words, a pasted text only takes time. */
export const first = here((title, at) => at < 100 && isAllRead(title, 0, at))
export const end = here((title, at) => isAllRead(title, at, title.words.length))

/** The same piece where a word of it is English, whatever the language of the page. */
export const inEnglish = <T>(piece: Piece<T>): Piece<T> => ({
  find: (title, at) =>
    piece.find(title, at).filter(({ end }) => title.words.slice(at, end).some(word => word.senses.isEnglish)),
  ahead: piece.ahead,
})
