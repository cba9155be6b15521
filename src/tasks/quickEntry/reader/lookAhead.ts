import type { Kind } from './kinds'
import { plainWord, type Senses, type Title } from './title'

// For speed alone. Most pieces can't hold where they are asked, and the kinds of the next words tell so. There are few mixtures
// of kinds, so what follows from a row of them is found once, for all titles.

/** So many words are looked at, or as many as stand before a plain one. */
const reach = 4

/** Undefined is the end of the title. */
type Words = (Senses | undefined)[]

const isLast = (senses: Senses | undefined) => !senses || senses === plainWord

function wordsAhead({ words }: Title, at: number): Words {
  const ahead = Array.from({ length: reach }, (_, next) => words[at + next]?.senses)
  const last = ahead.findIndex(isLast)
  return last < 0 ? ahead : ahead.slice(0, last + 1)
}

/** A number for each row of mixtures that may follow a word. There are less than a thousand mixtures. */
function keyBehind({ words }: Title, at: number): number {
  let key = 0
  let senses = words[at]?.senses
  for (let next = 1; next < reach; next++) {
    senses = isLast(senses) ? undefined : words[at + next]?.senses
    key = key * 1024 + (senses ? senses.mixture + 1 : 0)
  }
  return key
}

/** Places among the next words, a bit for each. Behind the last one that is looked at, anything may stand. */
type Places = number

/** From these places on, a piece may reach those. */
export type Ahead = (words: Words, from: Places) => Places

export const wordAhead =
  (kindOf: (senses: Senses) => Kind | null): Ahead =>
  (words, from) =>
    words.reduce(
      (to, senses, place) => (from & (1 << place) && senses && kindOf(senses) ? to | (2 << place) : to),
      from & (1 << words.length),
    )

export const rowAhead =
  (pieces: { ahead: Ahead }[]): Ahead =>
  (words, from) =>
    pieces.reduce((places, piece) => places && piece.ahead(words, places), from)

/** Many rules ask the same piece about the same words. */
export function eitherAhead(pieces: { ahead: Ahead }[]): Ahead {
  let last: Words = []
  let known: Places[] = []
  return (words, from) => {
    if (words !== last) {
      last = words
      known = []
    }
    const places = known[from] ?? pieces.reduce((to, piece) => to | piece.ahead(words, from), 0)
    known[from] = places
    return places
  }
}

/** Keeps a small number for each mixture of kinds; 0 is what isn't known yet. */
const perMixture = () => new Uint8Array(1024)

/** Answers which of these kinds a word is. */
export function kindAmong(kinds: Kind[]) {
  const answers = [undefined, null, ...kinds]
  const known = perMixture()
  return ({ mixture, kinds: own }: Senses): Kind | null => {
    const answer = answers[known[mixture] ?? 0]
    if (answer !== undefined) return answer
    const kind = kinds.find(kind => own.has(kind)) ?? null
    known[mixture] = answers.indexOf(kind)
    return kind
  }
}

const nothing: never[] = []

/** Answers which of the pieces may hold at a word. `before` and its like count as if they did. */
export function hopeful<P extends { ahead: Ahead }>(pieces: P[]) {
  /** By the first word, then by those behind it; null where none can begin so. */
  // With room from the start, since a list with gaps is slow.
  const known: (Map<number, P[]> | null | undefined)[] = new Array(256).fill(undefined)
  return (title: Title, at: number): P[] => {
    const first = title.words[at]?.senses
    const place = first ? first.mixture + 1 : 0
    let answers = known[place]
    if (answers === undefined) {
      const only = [first]
      answers = pieces.some(piece => piece.ahead(only, 1)) ? new Map<number, P[]>() : null
      known[place] = answers
    }
    if (!answers) return nothing
    const key = keyBehind(title, at)
    let possible = answers.get(key)
    if (!possible) {
      const [words, only] = [wordsAhead(title, at), [first]]
      // The first word alone rules out most, and sooner.
      possible = pieces.filter(piece => piece.ahead(only, 1) && piece.ahead(words, 1))
      answers.set(key, possible)
    }
    return possible
  }
}

/** What takes no word, for each place. */
export function emptyAt<T>(value: T) {
  const known: { end: number; value: T }[][] = []
  return (at: number) => {
    known[at] ??= [{ end: at, value }]
    return known[at]
  }
}
