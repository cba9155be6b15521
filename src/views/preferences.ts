import { useState } from 'react'
import { readChoice, storeChoice } from '../core'
import { writeText } from '../platform/localStore'

// What a single screen remembers: read when it opens, stored at each change.

/** False when the store has refused. */
export function storePreference(key: string, text: string): boolean {
  try {
    writeText(key, text)
    return true
  } catch (error) {
    console.error('Error saving data:', key, error)
    return false
  }
}

export function useStoredFlag(key: string, byDefault = false): [boolean, () => void] {
  const [isOn, setOn] = useState(() => (readChoice(key) ?? String(byDefault)) === 'true')
  function toggle() {
    setOn(!isOn)
    storeChoice(key, String(!isOn))
  }
  return [isOn, toggle]
}
