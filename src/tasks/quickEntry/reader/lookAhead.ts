import type { Kind } from './kinds'
import type { Senses, Title } from './title'

// For speed alone. Most pieces can't hold where they are asked, and the kinds of the next words tell so. There are few mixtures
// of kinds, so what follows from one is kept for all titles.

const reach = 4

/** The kinds that may stand at each of the next words; undefined is anything. */
type Kinds = (ReadonlySet<Kind> | undefined)[]

/** What may stand from a piece on, if this may stand behind it. */
export type Ahead = (rest: Kinds) => Kinds

export const kindsAhead = (kinds: Kind[]): Ahead => {
  const own = new Set(kinds)
  return rest => [own, ...rest].slice(0, reach)
}

export const anyOf = (one: Kinds, other: Kinds): Kinds =>
  Array.from({ length: Math.min(one.length, other.length) }, (_, index) => {
    const [first, second] = [one[index], other[index]]
    return first && second && new Set([...first, ...second])
  })

/** Answers which of these kinds a word is. */
export function kindAmong(kinds: Kind[]) {
  const known: (Kind | null | undefined)[] = []
  return ({ mixture, kinds: own }: Senses): Kind | null => {
    known[mixture] ??= kinds.find(kind => own.has(kind)) ?? null
    return known[mixture]
  }
}

const nothing: never[] = []

/** Answers which of the pieces may hold at a word. */
export function hopeful<P extends { ahead: Ahead }>(pieces: P[]) {
  let ahead: Kinds[] | undefined
  /** Whether any can begin with such a word. */
  const canBegin: boolean[] = []
  const known = new Map<number, P[]>()

  const mayStand = (kinds: Kinds, { words }: Title, at: number) =>
    kinds.every((each, next) => {
      const own = words[at + next]?.senses.kinds
      return !each || (own && [...own.keys()].some(kind => each.has(kind)))
    })

  return (title: Title, at: number): P[] => {
    const { words } = title
    const first = words[at]?.senses.mixture
    if (first === undefined ? at > words.length : canBegin[first] === false) return nothing
    let key = first ?? 4095
    for (let index = at + 1; index < at + reach; index++) key = key * 4096 + (words[index]?.senses.mixture ?? 4095)
    let left = known.get(key)
    if (!left) {
      ahead ??= pieces.map(piece => piece.ahead([]))
      const all = ahead
      left = pieces.filter((_, index) => mayStand(all[index] ?? [], title, at))
      known.set(key, left)
      if (first !== undefined) canBegin[first] ??= all.some(kinds => mayStand(kinds.slice(0, 1), title, at))
    }
    return left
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
