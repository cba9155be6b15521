import type { TFunction } from 'i18next'
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { isFromSync, onForeground, type StoredSlice, useCommands, useSharedState, useWatchableState } from '../core'
import { observeOtherWindows, readText, removeText, writeText } from '../platform/localStore'
import { underLock } from '../platform/locks'
import { breathe, later } from '../platform/pageTime'
import { setRecordsAside } from '../platform/setAside'
import type { TextStore } from '../platform/textStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { RuzaRecord } from '../ruza'
import type { DailyNotes } from '../tasks'
import type { FirstSyncChoice } from './exchange'
import { ledgerKey } from './payload/payloadTable'
import { createPlannerData } from './payload/plannerData'
import { emptyDraft } from './settings/syncDraft'
import { noteEdits, readLastSynced, sharedFileKeys } from './sharedFile'
import type { SyncErrorCode } from './syncError'
import { type CloudSyncConfig, syncFileProviders } from './webdav/providers'
import { type CloudSyncSettings, type CloudSyncView, createCloudSync } from './webdav/round'
import { cloudSyncConfigKey, readCloudSyncConfig, readStoredConfig, storeCloudSyncConfig } from './webdav/storedConfig'

const store: TextStore = { read: readText, write: writeText, remove: removeText }

interface CloudSyncInput {
  t: TFunction
  dataLoaded: boolean
  /** What the planner keeps, and the settings that travel. */
  slices: StoredSlice[]
  takeIn(step: () => void): boolean
  observeSaves(step: (edited: boolean) => void): () => void
  dailyNotes: DailyNotes
  ruzaLoaded: boolean
  readRuzaWorkingSet(): RuzaRecord[] | undefined
  applyRemoteRuza(records: RuzaRecord[]): Promise<unknown>
  syncRetentionDays: number
  /** While somebody is signed in, the account carries the plans. */
  isSignedIn: boolean
}

/** Brings the planner together with its file on a server of the user's own. */
export function useCloudSyncState(input: CloudSyncInput) {
  const { t, dataLoaded, slices, dailyNotes, isSignedIn, observeSaves } = input
  const [config, setConfig] = useSharedState<CloudSyncConfig | null>(() => {
    const stored = readStoredConfig()
    // Sealed still, it is none to show.
    return stored && { ...stored, appPassword: '' }
  })
  const [view, setView] = useSharedState<CloudSyncView>(() => ({
    cloudSyncStatus: 'idle',
    failure: null,
    cloudSyncLastSynced: readLastSynced(store),
    cloudSyncConflict: null,
    syncKeyReady: null,
    isUnlockOpen: false,
  }))
  /** How often the ledger is still taking in what has come. */
  const ledgerTurns = useRef(0)
  const { takeIn, retentionDays, isResting, isRemoteApply, ...ledger } = useCommands({
    now: () => (input.ruzaLoaded ? input.readRuzaWorkingSet() : undefined),
    take(records: unknown) {
      ledgerTurns.current++
      input.applyRemoteRuza(records as RuzaRecord[]).finally(() => ledgerTurns.current--)
    },
    isRemoteApply: () => ledgerTurns.current > 0,
    takeIn: input.takeIn,
    retentionDays: () => input.syncRetentionDays,
    isResting: () => input.isSignedIn,
  })

  const [sync] = useState(() =>
    createCloudSync({
      store,
      planner: { ...createPlannerData([...slices, { key: ledgerKey, ...ledger }], store), takeIn },
      keepOdd(key, records) {
        if (!setRecordsAside(key, records)) throw new DOMException('No room for odd records', 'QuotaExceededError')
      },
      pause: breathe,
      retentionDays,
      provider: ({ provider }) => syncFileProviders[provider] ?? syncFileProviders.webdav,
      readConfig: readCloudSyncConfig,
      async storeConfig(next) {
        await storeCloudSyncConfig(next)
        setConfig(next)
      },
      isResting,
      underLock: work => underLock('tolvane-shared-file', work),
      later,
      now: () => new Date(),
      random: Math.random,
      show: change => setView(known => ({ ...known, ...change })),
    }),
  )

  useEffect(() => {
    if (isTrayWindow()) return
    const follow = () => readCloudSyncConfig().then(setConfig)
    follow()
    return observeOtherWindows(({ key }) => {
      if (key === cloudSyncConfigKey) follow()
      if (sharedFileKeys.includes(key)) sync.followOthers()
    })
  }, [sync, setConfig])

  useEffect(() => {
    if (!dataLoaded || isSignedIn || isTrayWindow()) return
    const whenHidden = () => document.visibilityState === 'hidden' && sync.flush()
    document.addEventListener('visibilitychange', whenHidden)
    window.addEventListener('online', sync.comeBack)
    const ends = [sync.start(), observeSaves(edited => edited && sync.noteEdit()), onForeground(sync.comeBack)]
    return () => {
      document.removeEventListener('visibilitychange', whenHidden)
      window.removeEventListener('online', sync.comeBack)
      for (const end of ends) end()
    }
  }, [sync, dataLoaded, isSignedIn, observeSaves])

  const notesBefore = useRef(dailyNotes)
  useLayoutEffect(() => {
    const before = notesBefore.current
    notesBefore.current = dailyNotes
    if (before !== dailyNotes && !isFromSync(dailyNotes) && !isTrayWindow()) noteEdits(store, before, dailyNotes)
  }, [dailyNotes])

  const [cloudSyncDraft, setCloudSyncDraft] = useWatchableState(emptyDraft)
  const [isFirstSyncPutOff, setFirstSyncPutOff] = useSharedState(false)

  const textOf = (code: SyncErrorCode): string => t(`sync.errors.${code}`)
  const commands = useCommands({
    async cloudSyncNow() {
      // None starts before the question is answered.
      if (view.cloudSyncConflict) setFirstSyncPutOff(false)
      else await sync.sync()
    },
    cloudSyncTest: (tested: CloudSyncConfig) => syncFileProviders[tested.provider].test(tested),
    async saveCloudSync(settings: CloudSyncSettings): Promise<{ ok: true } | { ok: false; error: string }> {
      setFirstSyncPutOff(false)
      const failure = await sync.saveSettings(settings)
      return failure ? { ok: false, error: textOf(failure) } : { ok: true }
    },
    answerFirstSync: (choice: FirstSyncChoice) => sync.answerFirstSync(choice),
    /** It is asked again at the next start, or when the user wants to sync. */
    putOffFirstSync: () => setFirstSyncPutOff(true),
    /** False when the passphrase doesn't open the file. */
    unlockSync: (passphrase: string) => sync.unlock(passphrase),
    closeUnlock: () => setView(known => ({ ...known, isUnlockOpen: false })),
  })
  const { failure, ...shown } = view
  return {
    cloudSyncConfig: config,
    isCloudSyncResting: isSignedIn,
    ...shown,
    isFirstSyncPutOff,
    cloudSyncError: failure && textOf(failure),
    cloudSyncDraft,
    setCloudSyncDraft,
    isRemoteApply,
    ...commands,
  }
}
