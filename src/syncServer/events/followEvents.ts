import { phoneBridge } from '../../platform/bridges'
import { readText } from '../../platform/localStore'
import type { VaultConnection } from '../connection'
import { createNudges, type Drains } from './nudges'
import { openPageStream } from './pageStream'
import { canShellFollow, openShellStream } from './shellStream'
import { openReport } from './streamReport'

const switchKey = 'tolvane-sse-nudges'

/** Fetches changes of other devices as soon as the server tells of them. Answers the function that ends it. */
export function followEvents(connection: VaultConnection, drains: Drains): () => void {
  if (readText(switchKey) === 'off') {
    const state = `[vault-sse] live nudges are OFF on this device (${switchKey} = 'off') — polling cadence only.`
    console.info(`${state} To re-arm: remove "${switchKey}" from the local storage, and reload.`)
    return () => {}
  }
  const isShell = canShellFollow()
  // The page itself can't reach what only the shell reaches.
  if (!isShell && phoneBridge()?.httpRequest) return () => {}

  const { report, onState } = openReport(isShell ? 'native-bridge' : 'web')
  const nudges = createNudges(drains, report)
  const listener = { onEvent: nudges.take, onState }
  if (isShell) {
    const close = openShellStream(connection, listener)
    return () => {
      close()
      nudges.end()
    }
  }

  let close: (() => void) | null = null
  // A hidden page fetches nothing; shown again, it begins with what it has missed.
  function followWhileShown(): void {
    close?.()
    close = document.hidden ? null : openPageStream(connection, listener)
  }
  followWhileShown()
  document.addEventListener('visibilitychange', followWhileShown)
  return () => {
    document.removeEventListener('visibilitychange', followWhileShown)
    close?.()
    nudges.end()
  }
}
