import { useState } from 'react'
import { readSession, writeSession } from '../platform/sessionStore'
import { useUnsentKey } from './useUnsentText'

/**
 * Where the window keeps words until they are stored. `left`: those that a browser has left behind that crashed meanwhile;
 * the field goes on with them.
 */
export function useCrashCopy<Copy extends object>(field: string) {
  const key = useUnsentKey(`copy:${field}`)
  const [left] = useState<Copy | null>(() => JSON.parse(readSession(key) ?? 'null'))
  return { left, keep: (copy: Copy | null) => writeSession(key, copy && JSON.stringify(copy)) }
}
