import { useEffect, useSyncExternalStore } from 'react'
import { useCommands } from '../core'
import { observeStore, observeText, readText, removeText, writeText } from '../platform/localStore'
import { parseStored } from './parseStored'
import { stillOff } from './restoredSenders'

/** What a restore has left switched off. Stands until the user has read of it, or has switched all of it on. */
export const switchedOffKey = 'tolvane-restored-switched-off'

const observeSwitchedOff = (listener: () => void) => observeText(switchedOffKey, listener)

/** For good: merely hidden, it would be named again once the user switches it off. */
function dropWhatIsOn() {
  const off = stillOff(parseStored(readText(switchedOffKey) ?? undefined), readText)
  if (off.length === 0) removeText(switchedOffKey)
  else writeText(switchedOffKey, JSON.stringify(off))
}

export function useSwitchedOff() {
  const switchedOffByRestore = useSyncExternalStore(observeSwitchedOff, () => readText(switchedOffKey))
  useEffect(() => {
    if (!switchedOffByRestore) return
    dropWhatIsOn()
    return observeStore(dropWhatIsOn)
  }, [switchedOffByRestore])
  return { switchedOffByRestore, ...useCommands({ closeSwitchedOffNotice: () => removeText(switchedOffKey) }) }
}
