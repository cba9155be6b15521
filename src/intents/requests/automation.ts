/*
 * Reads and sets, over the phone bridge, whether other apps may change tasks, and lets components
 * follow the value. No copy is kept here: setAutomationIntents tells the watchers, and
 * useSyncExternalStore then asks the bridge again.
 */
import { useSyncExternalStore } from 'react'
import { phoneBridge } from '../../platform/bridges'
import { isTrueAnswer } from '../../platform/shellAnswers'

/** Whether other apps on an Android phone may read and change tasks. */
export function areAutomationIntentsOn(): boolean {
  try {
    return isTrueAnswer(phoneBridge()?.getAutomationIntentsEnabled?.())
  } catch {
    // A bridge that throws counts as off.
    return false
  }
}

const watchers = new Set<() => void>()

function watch(onChange: () => void) {
  watchers.add(onChange)
  return () => watchers.delete(onChange)
}

export const useAutomationIntents = () => useSyncExternalStore(watch, areAutomationIntentsOn)

export function setAutomationIntents(on: boolean): void {
  try {
    phoneBridge()?.setAutomationIntentsEnabled?.(on)
  } catch (error) {
    console.warn('[intent] The shell has not taken the switch:', error)
  }
  // Also after a failed call, so that the switch goes back to what the shell really holds.
  for (const tell of watchers) tell()
}
