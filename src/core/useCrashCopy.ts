import { useState } from 'react'
import { readSession, writeSession } from '../platform/sessionStore'
import { useUnsentKey } from './useUnsentText'

/**
 * Where the window keeps words until they are stored. `left`: those that were typed before a browser crashed; the field
 * goes on with them.
 */
export function useCrashCopy<Copy extends object>(field: string) {
  const key = useUnsentKey(`copy:${field}`)
  const [own] = useState(() => {
    const text = readSession(key)
    return { text, left: JSON.parse(text ?? 'null') as Copy | null }
  })
  return {
    left: own.left,
    /** Null when nothing waits. Another field for the same words may have a copy, which stays. */
    keep(copy: Copy | null) {
      const text = copy && JSON.stringify(copy)
      if (text !== own.text) writeSession(key, text)
      own.text = text
    },
  }
}
