import type { Repetition } from '../../ruleChanges'
import type { Clock } from './clock'
import type { Ahead } from './lookAhead'
import { type Piece, row } from './pieces'
import type { Title } from './title'

interface Meanings {
  date: string
  until: string
  recurrence: Repetition
  time: Clock
  timerange: [from: Clock, to: Clock]
  duration: number
}

interface Common extends Weight {
  /** The chip of an English piece. Others have the words that were typed. */
  label?: string
  part?: number | undefined
}

/** Where a title has two days or two hours, these are its own. */
export interface Weight {
  /** "Heute Essen für Sonntag kaufen" */
  givesWay?: boolean
  /** The same, and alone it makes the title wait: "Protokoll vom Montag" */
  isUnsure?: boolean
}

/** What a rule has read. `own` is the title's, and `unclear` names a day or an hour that nobody can tell. */
export type Reading =
  | { [T in keyof Meanings]: { type: T; value: Meanings[T] } & Common }[keyof Meanings]
  | ({ type: 'own' | 'unclear'; value?: undefined; hasDay?: boolean } & Common)

/** What stands in such a row means that; null where it means nothing. */
export interface Rule {
  words: Piece<unknown[]>
  ahead: Ahead
  mean(values: unknown[], title: Title): Reading | null
}

export const unclear = (): Reading => ({ type: 'unclear' })
export const own = (): Reading => ({ type: 'own' })
/** With a day of which the title speaks. An hour behind it may be on that day. */
export const ownDay = (): Reading => ({ type: 'own', hasDay: true })

type ValuesOf<P extends Piece<unknown>[]> = { [K in keyof P]: P[K] extends Piece<infer T> ? T : never }

export function rule<P extends Piece<unknown>[]>(
  pieces: [...P],
  mean: (values: ValuesOf<P>, title: Title) => Reading | null,
): Rule {
  const words = row(...pieces) as Piece<unknown[]>
  return { words, ahead: words.ahead, mean: mean as Rule['mean'] }
}
