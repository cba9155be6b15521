import { useEffect } from 'react'
import { useCommands, useSharedState } from '../core'
import { observeOtherWindows, readText, removeText } from '../platform/localStore'

/** What a restore has left switched off. Stands until the user has read of it. */
export const switchedOffKey = 'tolvane-restored-switched-off'

const readSwitchedOff = () => readText(switchedOffKey)

export function useSwitchedOff() {
  const [switchedOffByRestore, setSwitchedOff] = useSharedState(readSwitchedOff)
  useEffect(
    () => observeOtherWindows(({ key }) => key === switchedOffKey && setSwitchedOff(readSwitchedOff())),
    [setSwitchedOff],
  )
  const commands = useCommands({
    closeSwitchedOffNotice() {
      removeText(switchedOffKey)
      setSwitchedOff(null)
    },
  })
  return { switchedOffByRestore, ...commands }
}
