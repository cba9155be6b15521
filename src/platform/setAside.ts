import { readText, removeText, writeText } from './localStore'

/** Kept apart from the texts that are unreadable as a whole: an account replaces those by its own. */
export const oddRecordsKey = 'dar-adarave-odd-records'

/** Keeps records that no screen can show, one a line. False when there is no room for them: then they must stay where they are. */
export function setRecordsAside(key: string, records: unknown[]): boolean {
  const lines = new Set(readText(oddRecordsKey)?.split('\n'))
  for (const record of records) lines.add(JSON.stringify({ [key]: record }))
  try {
    writeText(oddRecordsKey, [...lines].join('\n'))
    return true
  } catch {
    return false
  }
}

export const setAsideKey = (key: string) => `${key}-unreadable`

/**
 * Moves an unreadable text to the key with "-unreadable", so that its own key can begin anew. When there is no room for
 * it, everything stays as it was and the answer is false: the key must not be written then.
 */
export function setAside(key: string): boolean {
  const text = readText(key)
  if (text === null) return true
  // What was set aside earlier stays, under the one key that signing out clears.
  const place = setAsideKey(key)
  const texts = new Set([readText(place) ?? text, text])
  removeText(key)
  try {
    return writeText(place, [...texts].join('\n\n'))
  } catch {
    writeText(key, text)
    return false
  }
}
