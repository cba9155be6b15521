import { sameData } from '../../lib/canonicalJson'
import { isMap } from '../../lib/isMap'
import { sameEntries } from '../../lib/sameEntries'
import type { SyncData } from './syncData'

const idOf = (entry: unknown) => (isMap(entry) ? entry.id : undefined)

/**
 * The value, made of the other one's very records and entries wherever they hold the same. Who compares the two afterwards
 * sees at a glance what differs, and only one copy of all years is kept.
 */
export function withPartsOf(value: unknown, other: unknown): unknown {
  if (Array.isArray(value) && Array.isArray(other)) {
    const twins = new Map(other.map(entry => [idOf(entry), entry]))
    const parts = value.map(entry => {
      const twin = twins.get(idOf(entry))
      return sameData(entry, twin) ? twin : entry
    })
    return sameEntries(parts, other) ? other : parts
  }
  if (!isMap(value) || !isMap(other)) return value
  const names = Object.keys(value)
  const parts = names.map(name => (sameData(value[name], other[name]) ? other[name] : value[name]))
  const isSame =
    names.length === Object.keys(other).length && names.every((name, index) => parts[index] === other[name])
  return isSame ? other : Object.fromEntries(names.map((name, index) => [name, parts[index]]))
}

/** Merging happens in one turn: what can be compared before that is. Between two keys the page answers and draws. */
export async function sharePartsOf(data: SyncData, own: SyncData, pause: () => Promise<void>): Promise<void> {
  for (const key of Object.keys(data)) {
    if (typeof data[key] !== 'object' || data[key] === own[key]) continue
    await pause()
    data[key] = withPartsOf(data[key], own[key])
  }
  await pause()
}
