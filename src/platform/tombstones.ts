import { stampAfter } from '../lib/mergeStamp'
import { mapOf, text } from '../lib/recordKinds'
import { mayWrite, observedStore, readText, writeText } from './localStore'
import { setAside } from './setAside'
import { writeTogether } from './textStore'

// Deleted records leave their id with the instant of the deletion, so that other devices don't bring them back. Each kind
// of record has its own map, under a key of its own.

interface Deleted {
  id: string | number
  lastModified?: string
}

function parseTombstones(stored: string): Record<string, string> | null {
  try {
    return mapOf(text)(JSON.parse(stored)) ?? null
  } catch {
    return null
  }
}

/** Whoever imports a calendar or takes that back asks for thousands of ids. */
const parsed = new Map<string, { stored: string; map: Record<string, string> | null }>()

/** The stored map, or null when its text can't be read. */
export function readTombstones(key: string): Record<string, string> | null {
  const stored = readText(key) ?? '{}'
  const known = parsed.get(key)
  if (known?.stored === stored) return known.map
  const map = parseTombstones(stored)
  parsed.set(key, { stored, map })
  return map
}

export const tombstoneOf = (key: string, id: string | number): string | undefined => readTombstones(key)?.[String(id)]

/**
 * Written at once and before the records go. False when the store refuses: then nothing may be deleted. Each instant is
 * later than the record's last change, even when that was made by a device with a fast clock. `rest`: by stored key, the
 * texts without these records. They are written as well where only that makes room for the deletion.
 */
export function recordTombstones(
  key: string,
  records: Deleted[],
  now: Date,
  rest: Record<string, string> = {},
): boolean {
  const map = { ...readTombstones(key) }
  for (const { id, lastModified } of records) {
    const deletedAt = stampAfter(now, lastModified, 1000)
    if (deletedAt > (map[id] ?? '')) map[id] = deletedAt
  }
  return replaceTombstones(key, map) || writeWith(rest, key, map)
}

function writeWith(rest: Record<string, string>, key: string, map: Record<string, string>): boolean {
  // A map that can't be read stands there still.
  if (Object.keys(rest).length === 0 || !readTombstones(key) || !mayWrite()) return false
  try {
    writeTogether(observedStore, { ...rest, [key]: JSON.stringify(map) })
    return true
  } catch {
    return false
  }
}

/** False when the store refuses. A map that can't be read is set aside. */
export function replaceTombstones(key: string, map: Record<string, string>): boolean {
  if (!readTombstones(key) && !setAside(key)) return false
  try {
    return writeText(key, JSON.stringify(map))
  } catch {
    return false
  }
}
