import { isValidCivilDate } from './civilDate'
import { isMap } from './isMap'

// What stored records may hold. A kind of record is described once, beside the functions that work with it, and its type
// follows from that. Whatever comes from outside (the store, a file, an account, another window) goes by the description:
// a field of another kind gets its default or is left out. Fields that nobody has described travel on, and null is no
// fault: whoever reads a list or map that may be missing says `?? []`, as `= []` lets null through.

/**
 * Answers a sound value itself, so that nothing counts as changed, or a mended copy; undefined when nothing of it can be
 * used. Records that can't be shown go to `leftOut`.
 */
export type Kind<T> = (value: unknown, leftOut?: unknown[]) => T | undefined

export type ValueOf<K> = K extends Kind<infer T> ? T : never

// A type in place of the plain one says which texts or numbers are meant; newer versions may write others.
export const text = <T extends string = string>(value: unknown) =>
  typeof value === 'string' ? (value as T) : undefined
export const number = <T extends number = number>(value: unknown) =>
  typeof value === 'number' ? (value as T) : undefined
export const flag: Kind<boolean> = value => (typeof value === 'boolean' ? value : undefined)
export const recordId: Kind<string | number> = value => text(value) ?? number(value)
/** Most dates need no calendar, and ten years have many. */
const dateOfEveryMonth = /^[1-9]\d{3}-(0[1-9]|1[0-2])-(0[1-9]|1\d|2[0-8])$/
/** "YYYY-MM-DD". */
export const civilDate: Kind<string> = value =>
  typeof value === 'string' && (dateOfEveryMonth.test(value) || isValidCivilDate(value)) ? value : undefined
export const anything: Kind<unknown> = value => value
/** For fields to which null is written. */
export const orNull = <T>(kind: Kind<T>) => kind as Kind<T | null>

/** Answers the value itself when all its parts are sound. Makes nothing then: it runs over all years at the start. */
function withSoundParts(value: Record<string, unknown>, kindOf: (name: string) => Kind<unknown>, leftOut?: unknown[]) {
  let mended = value
  for (const name in value) {
    const part = value[name]
    const sound = kindOf(name)(part, leftOut)
    if (sound === part) continue
    if (mended === value) mended = { ...value }
    if (sound === undefined) delete mended[name]
    else mended[name] = sound
  }
  return mended
}

type Fields = Record<string, Kind<unknown>>
type RecordOf<F extends Fields, Needed extends keyof F> = { [Name in Needed]: ValueOf<F[Name]> } & {
  [Name in keyof F]?: ValueOf<F[Name]>
}

/** What lacks a `needed` field can't be shown. A default takes the place of a wrong value, not of a missing one. */
export function record<F extends Fields, Needed extends string & keyof F = never, Default extends keyof F = never>(
  fields: F,
  needed: Needed[] = [],
  defaults = {} as { [Name in Default]: ValueOf<F[Name]> },
): Kind<RecordOf<F, Needed | Default>> {
  const kinds = new Map(
    Object.entries(fields).map(([name, kind]) => [name, fieldKind(kind, Reflect.get(defaults, name))]),
  )
  const kindOf = (name: string) => kinds.get(name) ?? anything
  return (value, leftOut) => {
    if (!isMap(value)) return undefined
    const mended = withSoundParts(value, kindOf, leftOut)
    const isWhole = needed.every(name => mended[name] != null)
    return isWhole ? (mended as RecordOf<F, Needed | Default>) : undefined
  }
}

const fieldKind =
  (kind: Kind<unknown>, byDefault: unknown): Kind<unknown> =>
  (value, leftOut) => {
    const sound = value === null ? null : kind(value, leftOut)
    return sound === undefined ? byDefault : sound
  }

/** Without empty entries. */
export const mapOf =
  <T>(kind: Kind<T>): Kind<Record<string, T>> =>
  (value, leftOut) => {
    if (!isMap(value)) return undefined
    const mended = withSoundParts(value, () => kind, leftOut)
    if (mended !== value) {
      const lost = Object.entries(value).filter(([name, entry]) => entry !== null && !Object.hasOwn(mended, name))
      leftOut?.push(...lost.map(([name, entry]) => ({ [name]: entry })))
    }
    return mended as Record<string, T>
  }

/** Without empty entries. */
export const listOf =
  <T>(kind: Kind<T>): Kind<T[]> =>
  (value, leftOut) => {
    if (!Array.isArray(value)) return undefined
    let mended: unknown[] = value
    value.forEach((entry, index) => {
      const sound = kind(entry, leftOut)
      if (sound !== entry && mended === value) mended = value.slice(0, index)
      if (sound !== undefined && mended !== value) mended.push(sound)
      if (sound === undefined && entry !== null) leftOut?.push(entry)
    })
    return mended as T[]
  }
