import type { TFunction } from 'i18next'
import { useEffect, useRef } from 'react'
import { onForeground, type UndoToast, useCommands, useSharedState, useWatchableState } from '../core'
import { sameEntries } from '../lib/sameEntries'
import { observeOtherWindows } from '../platform/localStore'
import { runAfter } from '../platform/pageTime'
import { isTrayWindow } from '../platform/trayWindow'
import { setSyncPassphrase } from '../sync'
import { isVaultSyncEnabled, readVaultConnection, type VaultConnection, vaultConnectionKey } from './connection'
import { useVaultLiveNudges } from './events/useVaultLiveNudges'
import { markFirstVaultPullDone } from './firstPull'
import { saveErrorText, syncErrorText } from './page/errorTexts'
import type { PageParts } from './page/openServerSync'
import type { ServerSync, ServerSyncView } from './page/serverSync'
import type { ConnectionWish } from './settings/saveConnection'

const retryMs = 15_000
const lastSyncedKey = 'tolvane-vault-db-sync-last-synced'

interface SyncServerInput {
  t: TFunction
  dataLoaded: boolean
  fetchPlannerSide(): Promise<PageParts['side']>
  observeSaves(step: (edited: boolean) => void): () => void
  setUndoToast(toast: UndoToast): void
  /** While somebody is signed in, the account carries the plans. */
  isSignedIn: boolean
  /** Sibling apps are heard over the server, also while the planner's data go other ways. */
  isHearingServer: boolean
  drainIntents(): unknown
  nudgeObsidianObservations(): unknown
  isFileUnlockOpen: boolean
  unlockFiles(passphrase: string, isTried: boolean): Promise<boolean>
  closeFileUnlock(): void
  noteJoining(): () => void
}

/** Keeps the planner in step with a server that has each record as a sealed row. */
export function useSyncServer(input: SyncServerInput) {
  const { t, dataLoaded, observeSaves, isSignedIn } = input
  const [vaultEnabled, setVaultEnabled] = useSharedState(isVaultSyncEnabled)
  const [vaultConnection, setVaultConnection] = useSharedState<VaultConnection | null>(null)
  const [view, setView] = useSharedState<ServerSyncView>({
    vaultStatus: 'idle',
    vaultFailure: null,
    vaultSkipped: 0,
    isUnlockOpen: false,
  })
  /** Changes with each round, and mostly alone: only who shows it is drawn anew. */
  const [vaultLastSynced, showLastSynced] = useWatchableState<string | null>(null)
  const [vaultDraft, setVaultDraft] = useWatchableState<Partial<VaultConnection>>({})
  /** Another connection is being tried: the former one rests. */
  const [isTrying, setTrying] = useSharedState(false)
  const running = useRef<ServerSync | null>(null)

  const { followConnection, show, openSync } = useCommands({
    async followConnection() {
      setVaultConnection(await readVaultConnection())
      setVaultEnabled(isVaultSyncEnabled())
    },
    show(change: Partial<ServerSyncView>) {
      setView(known => {
        const next = { ...known, ...change }
        return sameEntries(Object.values(next), Object.values(known)) ? known : next
      })
    },
    async openSync(show: PageParts['show']) {
      const [side, { openServerSync }] = await Promise.all([input.fetchPlannerSide(), import('./page/openServerSync')])
      const tellSkipped = (count: number) =>
        input.setUndoToast({ message: t('sync.form.vaultSkipped', { count }), actionable: false })
      return openServerSync({ side, show, showLastSynced, tellSkipped })
    },
  })

  useEffect(() => {
    if (isTrayWindow()) return
    followConnection()
    return observeOtherWindows(({ key }) => {
      if (key === vaultConnectionKey) followConnection()
      if (key === lastSyncedKey) running.current?.followOthers()
    })
  }, [followConnection])

  // Nothing is pulled beside an account: what the sibling apps send has nothing to wait for.
  useEffect(() => {
    if (isSignedIn) markFirstVaultPullDone(Number.NEGATIVE_INFINITY)
  }, [isSignedIn])

  const isOn = vaultEnabled && dataLoaded && !isSignedIn && !isTrying && !isTrayWindow()
  useEffect(() => {
    if (!isOn || !vaultConnection) return
    const ends: (() => void)[] = []
    let isOver = false
    async function begin() {
      try {
        const sync = await openSync(change => isOver || show(change))
        if (isOver) return sync.end()
        running.current = sync
        const whenHidden = () => document.visibilityState === 'hidden' && sync.flush()
        document.addEventListener('visibilitychange', whenHidden)
        window.addEventListener('online', sync.comeBack)
        ends.push(
          sync.end,
          observeSaves(edited => edited && sync.noteEdit()),
          onForeground(sync.comeBack),
          () => document.removeEventListener('visibilitychange', whenHidden),
          () => window.removeEventListener('online', sync.comeBack),
        )
        sync.start()
      } catch (error) {
        console.error('[tolvane] vault sync could not start:', error)
        if (!isOver) ends.push(runAfter(begin, retryMs))
      }
    }
    begin()
    return () => {
      isOver = true
      running.current = null
      for (const end of ends) end()
    }
  }, [isOn, vaultConnection, openSync, show, observeSaves])

  useVaultLiveNudges({
    isOn: isOn || (input.isHearingServer && !isTrying),
    connection: vaultConnection,
    drainSync: () => running.current?.nudge(),
    drainIntents: input.drainIntents,
    drainObsidian: input.nudgeObsidianObservations,
  })

  const commands = useCommands({
    vaultSyncNow: async () => running.current?.syncNow(),
    /** Answers why the connection can't be used, or null when it is. */
    async saveVault(wish: ConnectionWish): Promise<string | null> {
      setTrying(true)
      let stayOutside = () => {}
      try {
        const { saveConnection } = await import('./page/openServerSync')
        const failure = await saveConnection(wish, async () => {
          stayOutside = input.noteJoining()
          // What is wrong with it is told in the form.
          const trial = await openSync(({ vaultStatus }) => vaultStatus && show({ vaultStatus }))
          const outcome = await trial.syncNow()
          trial.end()
          return outcome
        })
        if (failure) stayOutside()
        return failure && saveErrorText(t, failure)
      } catch {
        // The program itself can't be fetched now.
        return t('sync.errors.NETWORK_ERROR')
      } finally {
        await followConnection()
        setTrying(false)
      }
    },
    /**
     * Tries what was typed on the server that this device has joined, or is about to. Answers why it can't count: then the
     * former passphrase stays.
     */
    async tryPassphrase(passphrase: string, next?: VaultConnection | null): Promise<string | null> {
      const connection = next === undefined && vaultEnabled ? vaultConnection : next
      if (!connection) return null
      const { tryPassphrase } = await import('./page/openServerSync')
      const failure = await tryPassphrase(connection, passphrase)
      if (!failure) return null
      return next || failure.code === 'KEY_MISMATCH' ? saveErrorText(t, failure) : t('sync.errors.PASSPHRASE_UNTRIED')
    },
    /** One passphrase serves rows and files. Answers why one of them stays closed to it; null when all are open. */
    async unlockSync(passphrase: string): Promise<string | null> {
      const refusal = await commands.tryPassphrase(passphrase)
      // What is encrypted tells by itself.
      const isOpen = await input.unlockFiles(passphrase, refusal === null)
      if (!view.isUnlockOpen) return isOpen ? null : (refusal ?? t('sync.errors.KEY_MISMATCH'))
      if (refusal) return refusal
      setSyncPassphrase(passphrase)
      const isServerOpen = (await running.current?.unlock()) ?? true
      return isServerOpen && isOpen ? null : t('sync.errors.KEY_MISMATCH')
    },
    closeUnlock() {
      input.closeFileUnlock()
      show({ isUnlockOpen: false })
    },
  })
  const { vaultFailure, isUnlockOpen, ...shown } = view
  return {
    vaultEnabled,
    vaultConnection,
    ...shown,
    vaultError: vaultEnabled && vaultFailure ? syncErrorText(t, vaultFailure) : null,
    vaultLastSynced,
    isUnlockOpen: input.isFileUnlockOpen || isUnlockOpen,
    vaultDraft,
    setVaultDraft,
    ...commands,
  }
}
