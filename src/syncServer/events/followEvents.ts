import { phoneBridge } from '../../platform/bridges'
import { observedStore, readText } from '../../platform/localStore'
import type { VaultConnection } from '../connection'
import { createSyncState } from '../engine/syncState'
import { createNudges, type Drains } from './nudges'
import { openPageStream } from './pageStream'
import { canShellFollow, openShellStream } from './shellStream'
import { openReport } from './streamReport'

const switchKey = 'tolvane-sse-nudges'

/** Fetches changes of other devices as soon as the server tells of them. Answers the function that ends it. */
export function followEvents(connection: VaultConnection, drains: Drains): () => void {
  if (readText(switchKey) === 'off') {
    const fact = `[vault-sse] live nudges are OFF on this device (${switchKey} = 'off') — polling cadence only.`
    console.info(`${fact} To re-arm: remove "${switchKey}" from the local storage, and reload.`)
    return () => {}
  }
  const isShell = canShellFollow()
  // The page itself can't reach what only the shell reaches.
  if (!isShell && phoneBridge()?.httpRequest) return () => {}

  const state = createSyncState(observedStore)
  const { report, onState } = openReport(isShell ? 'native-bridge' : 'web')
  const nudges = createNudges(drains, report)
  const listener = {
    onEvent: nudges.take,
    onState,
    onWithdrawn: (message: string) => state.setHalt({ message, at: new Date().toISOString() }),
  }
  if (isShell) {
    if (state.halt()) return () => {}
    const close = openShellStream(connection, listener)
    return () => {
      close()
      nudges.end()
    }
  }

  let close: (() => void) | null = null
  // A hidden page fetches nothing; shown again, it begins with what it has missed. Whom the server has shut out asks no more.
  function followWhileShown(): void {
    close?.()
    close = document.hidden || state.halt() ? null : openPageStream(connection, listener)
  }
  followWhileShown()
  document.addEventListener('visibilitychange', followWhileShown)
  return () => {
    document.removeEventListener('visibilitychange', followWhileShown)
    close?.()
    nudges.end()
  }
}
