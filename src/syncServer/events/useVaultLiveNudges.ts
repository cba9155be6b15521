import { useEffect } from 'react'
import { useCommands } from '../../core'
import type { VaultConnection } from '../connection'

interface Options {
  isOn: boolean
  /** Another object ends the stream and begins a new one. */
  connection: VaultConnection | null
  drainSync(): unknown
  drainIntents(): unknown
  drainObsidian(): unknown
}

/** What other devices change is fetched within a second, not only from time to time. */
export function useVaultLiveNudges({ isOn, connection, drainSync, drainIntents, drainObsidian }: Options): void {
  const drains = useCommands({ sync: drainSync, intents: drainIntents, obsidian: drainObsidian })
  useEffect(() => {
    if (!isOn || !connection) return
    let isOver = false
    let end = () => {}
    import('./followEvents').then(
      ({ followEvents }) => {
        if (!isOver) end = followEvents(connection, drains)
      },
      error => console.warn('[vault-sse] could not start:', error),
    )
    return () => {
      isOver = true
      end()
    }
  }, [isOn, connection, drains])
}
