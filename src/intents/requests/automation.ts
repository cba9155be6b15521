import { phoneBridge } from '../../platform/bridges'
import { isTrueAnswer } from '../../platform/shellAnswers'

/** Whether other apps on an Android phone may read and change tasks. */
export function areAutomationIntentsOn(): boolean {
  try {
    return isTrueAnswer(phoneBridge()?.getAutomationIntentsEnabled?.())
  } catch {
    return false
  }
}

export function setAutomationIntents(on: boolean): void {
  try {
    phoneBridge()?.setAutomationIntentsEnabled?.(on)
  } catch (error) {
    console.warn('[intent] The shell has not taken the switch:', error)
  }
}
