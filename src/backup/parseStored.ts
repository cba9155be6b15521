import { isMap } from '../lib/isMap'

/** Null for a text that can't be read. */
export function parseStored(text: string | undefined): unknown {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}

export function parseMap(text: string | undefined): Record<string, unknown> {
  const value = parseStored(text)
  return isMap(value) ? value : {}
}
