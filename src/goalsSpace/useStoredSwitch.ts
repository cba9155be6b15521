import { useState } from 'react'
import { readText } from '../platform/localStore'
import { storePreference } from '../views'

/** Something that this device remembers as open ("1") or closed ("0"). */
export function useStoredSwitch(key: string): [boolean, () => void] {
  const [isOn, setOn] = useState(() => readText(key) === '1')
  function toggle() {
    setOn(!isOn)
    storePreference(key, isOn ? '0' : '1')
  }
  return [isOn, toggle]
}
