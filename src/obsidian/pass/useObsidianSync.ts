import { useEffect, useMemo, useState } from 'react'
import { isFromEvent, isFromSync, useCommands } from '../../core'
import { isNativeShell } from '../../platform/bridges'
import { observedStore } from '../../platform/localStore'
import { runAfter } from '../../platform/pageTime'
import { isTrayWindow } from '../../platform/trayWindow'
import { type DailyNotes, everybodysReader, keptView } from '../../tasks'
import { routesThroughBridge } from '../../vaultText/rows/heartbeat'
import { noteWritten, writtenDays } from '../unseenNotes'
import { vaultReaderOf } from '../vaultPerson'
import type { Rounds, RoundsInput } from './rounds'

interface ObsidianSyncInput extends RoundsInput {
  dataLoaded: boolean
  storedNotes: DailyNotes
}

const retryMs = 60_000

/** Browsers let somebody choose a folder only right after the press: the page that offers it fetches this before. */
export const fetchCreateRounds = async () => (await import('./rounds')).createRounds

/** When notes and planner are brought together. Until a vault is connected, nothing is fetched for it. */
export function useObsidianSync(input: ObsidianSyncInput) {
  const { dataLoaded, storedNotes, obsidianConfig, observeSaves } = input
  const { multiUserEnabled, meUserSyncId, isMeUnknown, isEverybodys, users, notesReader, bridgeHeartbeat } = input
  const vaultReader = useMemo(() => {
    const household = { multiUserEnabled, meUserSyncId, isMeUnknown, isEverybodys, users, notesReader, bridgeHeartbeat }
    return vaultReaderOf(observedStore, household) ?? everybodysReader
    // Whose the vault is, is settled anew when one is connected.
  }, [multiUserEnabled, meUserSyncId, isMeUnknown, isEverybodys, users, notesReader, bridgeHeartbeat, obsidianConfig])
  const [seenBy] = useState(keptView)
  const dailyNotes = seenBy(storedNotes, vaultReader)
  const [last] = useState(() => ({ notes: dailyNotes, rounds: null as Rounds | null }))
  const isEnabled = () => Boolean(input.setObsidianConfig.now()?.enabled)

  const { fetchRounds, now, ...commands } = useCommands({
    now: () => input,
    /** Null when they can't be fetched, of which the user is told. */
    async fetchRounds(): Promise<Rounds | null> {
      try {
        const createRounds = await fetchCreateRounds()
        last.rounds ??= createRounds(now)
        return last.rounds
      } catch (error) {
        input.tellVaultFailure((error as Error).message)
        return null
      }
    },
    /** The vault's plugin, or another planner, has written something. */
    async nudgeObsidianObservations(): Promise<void> {
      if (isEnabled()) (await fetchRounds())?.nudge()
    },
    async performObsidianSync(isAsked = true): Promise<void> {
      await (await fetchRounds())?.performObsidianSync(isAsked)
    },
    async chooseVault(isShared: boolean): Promise<void> {
      await (await fetchRounds())?.chooseVault(isShared)
    },
    async disconnectObsidian(isShared: boolean): Promise<void> {
      await (await fetchRounds())?.disconnectObsidian(isShared)
    },
    /** The text of a day as the vault has it now; null when there is none to show. */
    async loadFreshDailyNote(date: string): Promise<string | null> {
      const rounds = isEnabled() ? await fetchRounds() : null
      return rounds?.loadFreshDailyNote(date) ?? null
    },
  })

  useEffect(() => {
    if (isTrayWindow()) return
    globalThis.__tlVaultRestoreEvent = async (kind, note) => (await fetchRounds())?.hearRestoring(kind, note)
    return () => {
      globalThis.__tlVaultRestoreEvent = undefined
    }
  }, [fetchRounds])

  const { dailyNotesPath, dailyNotePattern } = obsidianConfig ?? {}
  const pluginPairing = bridgeHeartbeat && routesThroughBridge(bridgeHeartbeat) && String(bridgeHeartbeat.generation)
  const isOn = dataLoaded && !isTrayWindow() && (obsidianConfig?.enabled || isNativeShell())
  useEffect(() => {
    if (!isOn) return
    let end = () => {}
    let isOver = false
    async function begin() {
      const rounds = await fetchRounds()
      if (!isOver) end = rounds ? rounds.begin() : runAfter(begin, retryMs)
    }
    begin()
    return () => {
      isOver = true
      end()
    }
    // With another folder or pairing, the next one doesn't wait.
  }, [isOn, dailyNotesPath, dailyNotePattern, pluginPairing || '', fetchRounds, observeSaves])

  // A day that the vault lacks gets its note with the next edit, also when the page is closed before.
  useEffect(() => {
    const before = last.notes
    last.notes = dailyNotes
    const isEdit = before !== dailyNotes && !isFromSync(storedNotes) && !isFromEvent(storedNotes)
    if (isOn && obsidianConfig?.enabled && isEdit) noteWritten(observedStore, writtenDays(before, dailyNotes))
  })

  return commands
}
