import { useEffect, useState } from 'react'
import { useSyncContext } from '../../core'
import { useTranslation } from '../../ui/useTranslation'
import { type BridgeCopies, type BridgeState, deriveBridgeState, formatTimeAgo, listBridgeCopies } from './copies'

const refreshMs = 10_000

export interface ShownBridge extends BridgeState, BridgeCopies {
  /** The pairing that the plugin holds. */
  generation: string | null
  /** When the notes app was last there; null when it never was. */
  lastSeen: string | null
  /** How many edits wait although they should not. */
  waiting: number
}

/** The vault's plugin, as it is while a card shows it. Null before the first look. */
export function useBridgeStatus(): ShownBridge | null {
  const { openVault } = useSyncContext()
  const { language } = useTranslation().i18n
  const [shown, show] = useState<ShownBridge | null>(null)
  useEffect(() => {
    let isOver = false
    async function refresh() {
      const vault = await openVault()
      await vault.open()
      await vault.lookAtBridge()
      const status = vault.bridge.status()
      const now = Date.now()
      const state = deriveBridgeState(status, now)
      if (isOver) return
      show({
        ...state,
        ...listBridgeCopies(status.copies, status.meta, now),
        generation: status.heartbeat.generation,
        lastSeen: state.lastBeatMs === null ? null : formatTimeAgo(state.lastBeatMs, now, language),
        waiting: status.delivery.waiting ?? 0,
      })
    }
    const look = () => refresh().catch(error => console.error('Obsidian: no look at the plugin', (error as Error).name))
    look()
    const timer = setInterval(look, refreshMs)
    return () => {
      isOver = true
      clearInterval(timer)
    }
  }, [openVault, language])
  return shown
}
