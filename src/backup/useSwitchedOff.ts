import { useSyncExternalStore } from 'react'
import { useCommands } from '../core'
import { observeText, readText, removeText } from '../platform/localStore'

/** What a restore has left switched off. Stands until the user has read of it. */
export const switchedOffKey = 'tolvane-restored-switched-off'

const observeSwitchedOff = (listener: () => void) => observeText(switchedOffKey, listener)

export function useSwitchedOff() {
  const switchedOffByRestore = useSyncExternalStore(observeSwitchedOff, () => readText(switchedOffKey))
  return { switchedOffByRestore, ...useCommands({ closeSwitchedOffNotice: () => removeText(switchedOffKey) }) }
}
