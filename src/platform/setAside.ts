import { readText, removeText, writeText } from './localStore'

/**
 * Moves an unreadable text to the key with "-unreadable", so that its own key can begin anew. When there is no room for
 * it, everything stays as it was and the answer is false: the key must not be written then.
 */
export function setAside(key: string): boolean {
  const text = readText(key)
  if (text === null) return true
  // What was set aside earlier stays, too.
  let place = `${key}-unreadable`
  for (let count = 2; (readText(place) ?? text) !== text; count++) place = `${key}-unreadable-${count}`
  removeText(key)
  try {
    writeText(place, text)
    return true
  } catch {
    writeText(key, text)
    return false
  }
}
