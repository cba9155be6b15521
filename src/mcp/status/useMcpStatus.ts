/*
 * Keeps the latest server snapshot and journal in state and returns them with what mcpStatusOf
 * derives. Both are asked for once and then followed by subscription, anew for each bridge.
 */
import { useEffect, useState } from 'react'
import type { LocalIntegrationsSnapshot, McpJournal } from '../../platform/bridges'
import { useLocalBridge } from '../useLocalBridge'
import { emptyJournal, mcpStatusOf } from './mcpStatus'

/** Follows the server for assistants and the list of their changes. */
export function useMcpStatus() {
  const api = useLocalBridge()
  const [snapshot, setSnapshot] = useState<LocalIntegrationsSnapshot | null>(null)
  // Null means not yet known, which differs from empty: an empty journal that was pushed must not
  // give way to an older first answer.
  const [journal, setJournal] = useState<McpJournal | null>(null)

  useEffect(() => {
    if (!api?.localIntegrations) return
    // Keeps an answer that arrives after unmounting, or after a change of bridge, from being
    // stored.
    let isHere = true
    // What was pushed meanwhile is newer than the answer.
    api.localIntegrations.get().then(first => isHere && setSnapshot(known => known ?? first), console.error)
    api.mcpJournal?.get().then(first => isHere && setJournal(known => known ?? first), console.error)
    const ends = [api.localIntegrations.onStatus(setSnapshot), api.mcpJournal?.onChanged(setJournal)]
    return () => {
      isHere = false
      for (const end of ends) end?.()
    }
  }, [api])

  return { api, setSnapshot, ...mcpStatusOf(snapshot, journal ?? emptyJournal) }
}

export type McpStatus = ReturnType<typeof useMcpStatus>
