/*
 * Holds what the app knows of the vault connection and hands it out with its setters. The
 * settings, the completion dates and the launch choice are described by slices, which say how each
 * is stored and loaded. Status, error, notice, access and heartbeat have no slice here and start
 * from their first values. The time of the last sync goes a third way: it lives in the store and
 * is read through a watchable.
 */
import {
  fromSync,
  jsonSlice,
  jsonText,
  type StoredSlice,
  stampedSetter,
  textSlice,
  useSharedState,
  useWatchableState,
  type Watchable,
} from '../../core'
import { observedStore, observeText, readText } from '../../platform/localStore'
import type { HeartbeatState } from '../../vaultText/rows/heartbeat'
import {
  completionDatesKey,
  launchOnWriteKey,
  type ObsidianConfig,
  obsidianConfigKey,
  obsidianConfigKind,
  obsidianLastSyncedKey,
} from './obsidianConfig'

export type ObsidianSyncStatus = 'idle' | 'syncing' | 'success' | 'error'

/** Changes with each pass, and mostly alone: only who shows it is drawn anew. */
const obsidianLastSynced: Watchable<string | null> = {
  now: () => readText(obsidianLastSyncedKey),
  subscribe: listener => observeText(obsidianLastSyncedKey, listener),
}

function setObsidianLastSynced(at: string | null): void {
  try {
    // Null takes the key away, so that no text "null" is left to be read as a time.
    if (at === null) observedStore.remove(obsidianLastSyncedKey)
    else observedStore.write(obsidianLastSyncedKey, at)
  } catch (error) {
    // A store that refuses the write, being full for instance, mustn't make the pass fail over a
    // time that is only shown.
    console.error('Error saving data:', obsidianLastSyncedKey, (error as Error).name)
  }
}

/** The vault's settings, and what its screens show of it. */
export function useObsidianConfig() {
  const [obsidianConfig, setObsidianConfig] = useSharedState<ObsidianConfig | null>(null)
  const [obsidianCompletionDates, applyCompletionDates] = useSharedState(true)
  const [obsidianLaunchOnWrite, setObsidianLaunchOnWrite] = useSharedState<'on' | 'off' | null>(null)
  // Watchable, so that a change of status redraws those who watch it and not everyone who uses the
  // context.
  const [obsidianSyncStatus, setObsidianSyncStatus] = useWatchableState<ObsidianSyncStatus>('idle')
  const [obsidianSyncError, setObsidianSyncError] = useSharedState<string | null>(null)
  /** What the last pass has to tell, for a while. */
  const [obsidianSyncNotice, setObsidianSyncNotice] = useSharedState<string | null>(null)
  const [obsidianVaultAccess, setObsidianVaultAccess] = useSharedState<'unknown' | 'ok' | 'lost'>('unknown')

  const [bridgeHeartbeat, setBridgeHeartbeat] = useSharedState<HeartbeatState | null>(null)

  // Marked as coming from sync, which tells it from an edit by the user. A value that the kind
  // yields nothing for becomes null, as if no vault were set.
  const take = (value: unknown) => setObsidianConfig(fromSync(obsidianConfigKind(value) ?? null))
  // Another device's folder means nothing here.
  const config: StoredSlice = {
    key: obsidianConfigKey,
    now: setObsidianConfig.now,
    // Without an argument, the present config is written out. Null stays null and doesn't become
    // JSON text.
    text: (value: unknown = setObsidianConfig.now()) => (value === null ? null : jsonText(value)),
    // Text that isn't JSON throws here, and the caller has to deal with it.
    load: text => take(JSON.parse(text)),
    clear: () => setObsidianConfig(null),
    take,
    deviceOnly: true,
  }
  return {
    obsidianConfig,
    setObsidianConfig,
    obsidianCompletionDates,
    setObsidianCompletionDates: stampedSetter(applyCompletionDates, `${completionDatesKey}-updated-at`),
    obsidianLaunchOnWrite,
    setObsidianLaunchOnWrite,
    obsidianLastSynced,
    setObsidianLastSynced,
    obsidianSyncStatus,
    setObsidianSyncStatus,
    obsidianSyncError,
    setObsidianSyncError,
    obsidianSyncNotice,
    setObsidianSyncNotice,
    obsidianVaultAccess,
    setObsidianVaultAccess,
    /** Who writes the vault; null before the first look. */
    bridgeHeartbeat,
    setBridgeHeartbeat,
    slices: [
      config,
      jsonSlice(completionDatesKey, applyCompletionDates),
      { ...textSlice(launchOnWriteKey, setObsidianLaunchOnWrite), deviceOnly: true },
    ],
  }
}
