import { removeText } from '../../platform/localStore'
import { vaultCursorKey } from '../intentConfig'
import { isSharing } from '../sharing'
import { handledEvents } from './handledEvents'

/** A backup from that time has come back. It lacks what the sibling apps have sent since. */
export async function repeatEventsSince(time: number): Promise<void> {
  if (!isSharing()) return
  removeText(vaultCursorKey)
  await handledEvents.forgetSince(time).catch(error => console.warn('[intent] nothing is repeated:', error))
}
