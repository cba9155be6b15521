import { useState } from 'react'
import { readSession, writeSession } from '../platform/sessionStore'
import { useUnsentKey } from './useUnsentText'

/** The words of open fields up to the last letter. To write them into the store at each key would take too long. */
const held = new Map<string, object>()

/**
 * Where the window keeps words until they are stored. `left`: those that were typed before a browser crashed, or in a field
 * that this one is about to replace, as in another layout; the field goes on with them.
 */
export function useCrashCopy<Copy extends object>(field: string) {
  const key = useUnsentKey(`copy:${field}`)
  const [own] = useState(() => {
    const text = readSession(key)
    const left = (held.get(key) ?? JSON.parse(text ?? 'null')) as Copy | null
    return { text, left, held: undefined as Copy | undefined }
  })
  /** At each letter. Another field for the same words may hold some, which stay. */
  function hold(copy: Copy | null) {
    if (copy) held.set(key, copy)
    else if (own.held && held.get(key) === own.held) held.delete(key)
    own.held = copy ?? undefined
  }
  return {
    left: own.left,
    hold,
    /** Null when nothing waits. Another field for the same words may have a copy, which stays. */
    keep(copy: Copy | null) {
      if (!copy) hold(null)
      const text = copy && JSON.stringify(copy)
      if (text !== own.text) writeSession(key, text)
      own.text = text
    },
  }
}
