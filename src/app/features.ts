import type { StoredSlice } from '../core/storedSlice'

/** Collects what all features keep, while the planner is put together. */
export function collectSlices() {
  const slices: StoredSlice[] = []
  return {
    /** Answers the feature as contexts take it: they refuse one with slices. */
    stored<Feature extends { slices: StoredSlice[] }>(feature: Feature): Omit<Feature, 'slices'> {
      slices.push(...feature.slices)
      return feature
    },
    /** To be called when all are there: one that came later would be saved only by chance, and so fails. */
    allSlices(): StoredSlice[] {
      Object.freeze(slices)
      return slices
    },
  }
}

type NamesGivenTwice<Features, Seen = never> = Features extends [infer First, ...infer Rest]
  ? Extract<keyof First, Seen> | NamesGivenTwice<Rest, Seen | keyof First>
  : never

type Fitting<Feature, Twice> = 'slices' extends keyof Feature
  ? 'call its hook within stored()'
  : [Extract<keyof Feature, Twice>] extends [never]
    ? Feature
    : `another feature gives this, too: ${Extract<keyof Feature, Twice> & string}`

type Joined<Features> = Features extends [infer First, ...infer Rest] ? First & Joined<Rest> : unknown

/** The members of all these features in one record, each of them given once. */
export const joined = <Features extends object[]>(
  ...features: { [Index in keyof Features]: Fitting<Features[Index], NamesGivenTwice<Features>> }
) => Object.assign({}, ...features) as Joined<Features>

/** Adds features to such a record. It grows: a copy of its hundreds of members for each hook costs time at each press. */
export function addTo<Known extends object, Features extends object[]>(
  record: Known,
  ...features: { [Index in keyof Features]: Fitting<Features[Index], NamesGivenTwice<[Known, ...Features]>> }
): asserts record is Known & Joined<Features> {
  Object.assign(record, ...features)
}

/** A context that shares no name with another, but for what that passes on to it. */
export type Beside<Other, PassedOn extends keyof Other = never> = object & {
  [Name in Exclude<keyof Other, PassedOn>]?: never
}
