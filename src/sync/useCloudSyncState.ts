import type { TFunction } from 'i18next'
import { useEffect, useState } from 'react'
import { onForeground, type UndoToast, useCommands, useSharedState, useWatchableState } from '../core'
import { observeOtherWindows, observeText, observedStore as store } from '../platform/localStore'
import { relayKeyKey } from '../platform/ownRelay'
import { isTrayWindow } from '../platform/trayWindow'
import type { FirstSyncChoice } from './roundSteps'
import { emptyDraft } from './settings/emptyDraft'
import { lastSyncedKey, readLastSynced } from './sharedFile'
import type { SyncErrorCode } from './syncError'
import type { usePlannerSide } from './usePlannerSide'
import type { CloudSync, CloudSyncSettings } from './webdav/cloudSync'
import type { CloudSyncView } from './webdav/cloudSyncView'
import type { CloudSyncConfig } from './webdav/providers'
import { cloudSyncConfigKey, readCloudSyncConfig, readStoredConfig } from './webdav/storedConfig'

interface CloudSyncInput {
  t: TFunction
  dataLoaded: boolean
  fetchPlannerSide: ReturnType<typeof usePlannerSide>['fetchPlannerSide']
  observeSaves(step: (edited: boolean) => void): () => void
  setUndoToast(toast: UndoToast): void
  /** While somebody is signed in, the account carries the plans. */
  isSignedIn: boolean
  /** The account and this device hold different plans: until the user has chosen, this device doesn't sync. */
  hasAccountConflict: boolean
}

/** Brings the planner together with its file on a server of the user's own. */
export function useCloudSyncState(input: CloudSyncInput) {
  const { t, dataLoaded, fetchPlannerSide, isSignedIn, hasAccountConflict, observeSaves } = input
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
  const { isResting } = useCommands({ isResting: () => input.isSignedIn })

  const [fetchSync] = useState(() => {
    let sync: Promise<CloudSync> | undefined
    const show = (change: Partial<CloudSyncView>) => setView(known => ({ ...known, ...change }))
    async function open() {
      const [side, { openCloudSync }] = await Promise.all([fetchPlannerSide(), import('./openCloudSync')])
      return openCloudSync({ ...side, isResting, onConfig: setConfig, show })
    }
    /** Null, and a failure to see, when it can't be fetched now. */
    return async () => {
      sync ??= open()
      try {
        return await sync
      } catch {
        sync = undefined
        show({ failure: 'NETWORK_ERROR' })
        return null
      }
    }
  })

  const isOn = config?.enabled === true
  useEffect(() => {
    if (isTrayWindow()) return
    const follow = () => readCloudSyncConfig().then(setConfig)
    follow()
    return observeOtherWindows(async ({ key }) => {
      if (key === cloudSyncConfigKey) follow()
      if (isOn && key === lastSyncedKey) (await fetchSync())?.followOthers()
    })
  }, [fetchSync, setConfig, isOn])

  useEffect(() => {
    if (!isOn || !dataLoaded || isSignedIn || isTrayWindow()) return
    const ends: (() => void)[] = []
    let isOver = false
    fetchSync().then(sync => {
      if (!sync || isOver) return
      const whenHidden = () => document.visibilityState === 'hidden' && sync.flush()
      document.addEventListener('visibilitychange', whenHidden)
      window.addEventListener('online', sync.comeBack)
      ends.push(
        sync.start(),
        observeSaves(edited => edited && sync.noteEdit()),
        onForeground(sync.comeBack),
        observeText(relayKeyKey, sync.comeBack),
        () => document.removeEventListener('visibilitychange', whenHidden),
        () => window.removeEventListener('online', sync.comeBack),
      )
    })
    return () => {
      isOver = true
      for (const end of ends) end()
    }
  }, [fetchSync, isOn, dataLoaded, isSignedIn, observeSaves])

  const [cloudSyncDraft, setCloudSyncDraft] = useWatchableState(emptyDraft)
  const [isFirstSyncPutOff, setFirstSyncPutOff] = useSharedState(false)

  const [accountQuestion, setAccountQuestion] = useSharedState<'told' | 'open' | 'putOff'>('told')
  // Another window may have answered. The next conflict is told anew.
  useEffect(() => {
    if (!hasAccountConflict) setAccountQuestion('told')
  }, [hasAccountConflict, setAccountQuestion])

  const textOf = (code: SyncErrorCode): string => t(`sync.errors.${code}`)
  const commands = useCommands({
    async cloudSyncNow() {
      // None starts before the question is answered.
      if (view.cloudSyncConflict) setFirstSyncPutOff(false)
      else await (await fetchSync())?.sync()
    },
    /** Once the settings are kept, `isWorking` says whether the first round with them went well. */
    async saveCloudSync(
      settings: CloudSyncSettings,
    ): Promise<{ ok: true; isWorking: boolean } | { ok: false; error: string }> {
      setFirstSyncPutOff(false)
      const sync = await fetchSync()
      if (!sync) return { ok: false, error: textOf('NETWORK_ERROR') }
      const refusal = await sync.saveSettings(settings)
      return refusal ? { ok: false, error: textOf(refusal) } : { ok: true, isWorking: (await sync.sync()) === null }
    },
    async answerFirstSync(choice: FirstSyncChoice) {
      const failure = await (await fetchSync())?.answerFirstSync(choice)
      if (choice === 'local' && failure === null)
        input.setUndoToast({ message: t('sync.othersBringBack'), actionable: false, stays: true })
    },
    /** It is asked again at the next start, or when the user wants to sync. */
    putOffFirstSync: () => setFirstSyncPutOff(true),
    /** False when the passphrase doesn't open the file. */
    unlockSync: async (passphrase: string, isTried: boolean) =>
      (await fetchSync())?.unlock(passphrase, isTried) ?? false,
    closeUnlock: () => setView(known => ({ ...known, isUnlockOpen: false })),
  })
  const { failure, ...shown } = view
  return {
    cloudSyncConfig: config,
    isCloudSyncResting: isSignedIn,
    /** Null while there is nothing to ask about the account. */
    accountQuestion: hasAccountConflict ? accountQuestion : null,
    setAccountQuestion,
    ...shown,
    isFirstSyncPutOff,
    cloudSyncError: failure && textOf(failure),
    cloudSyncDraft,
    setCloudSyncDraft,
    ...commands,
  }
}
