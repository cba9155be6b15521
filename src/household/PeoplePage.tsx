/*
 * Puts together the settings for sharing a planner: the mode switch, a button that syncs the
 * roster at once, the people and the path for the users. What appears depends on the shared place
 * there is, be it a server, a folder or vault sync, and on whether cloud sync rests. `RosterSync`
 * keeps its own status apart from the page. `isShared` also goes down to `People`, where it
 * decides whether choosing oneself may turn the mode on.
 */
import { Check, RefreshCw } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useFeatureContext, useSyncContext } from '../core'
import { isIcloudAvailable } from '../platform/icloudFiles'
import { runAfter } from '../platform/pageTime'
import { useDirectAccessState } from '../sync'
import { isVaultSyncEnabled } from '../syncServer'
import { Button } from '../ui/Button'
import { Switch } from '../ui/Switch'
import { sayAloud } from '../ui/sayAloud'
import { TextField } from '../ui/TextField'
import { useCommittedText } from '../ui/useCommittedText'
import { useTranslation } from '../ui/useTranslation'
import { People } from './People'
import { defaultUsersPath } from './rosterFile/rosterFile'
import { syncRosterNow } from './rosterFile/rosterSync'

/** Whether several people share the planner, and who they are. */
export function PeoplePage() {
  const { t } = useTranslation()
  const { multiUserEnabled, setMultiUserEnabled } = useFeatureContext()
  const { cloudSyncConfig, isCloudSyncResting } = useSyncContext()
  const { connected, enabled } = useDirectAccessState()
  // A missing configuration counts as off.
  const isOnServer = cloudSyncConfig?.enabled === true
  // A connected folder alone isn't enough; its use has to be enabled, too.
  const isInFolder = connected && enabled
  /** Whether other people's devices can have the planner, too. */
  const isShared = isOnServer || isInFolder || isVaultSyncEnabled()
  // Tells what sharing lacks, the first match winning: a resting sync is named even where iCloud
  // is available.
  const requirement = isCloudSyncResting
    ? 'sync.form.restingHere'
    : isIcloudAvailable()
      ? 'settings.multiUserICloudOnly'
      : 'settings.multiUserRequiresSync'
  return (
    <div className="grid grid-cols-1 gap-4">
      <div>
        <Switch
          label={t('settings.multiUserMode')}
          hint={t('settings.multiUserModeHint')}
          checked={multiUserEnabled}
          // Without a shared place it can still be left.
          disabled={!isShared && !multiUserEnabled}
          onChange={setMultiUserEnabled}
        />
        {/* With an account, the mode itself can be on: `RosterSync` then says that only its sync rests. */}
        {!isShared && !(multiUserEnabled && isCloudSyncResting) && (
          <p className="text-sm text-soft">{t(requirement)}</p>
        )}
      </div>
      <div className="flex flex-wrap items-center justify-end gap-3">
        <p className="min-w-[min(100%,16rem)] grow basis-0 text-sm text-soft">{t('settings.multiUserDescription')}</p>
        {multiUserEnabled && (isCloudSyncResting || isOnServer || isInFolder || isIcloudAvailable()) && <RosterSync />}
      </div>
      <People canShare={isShared} />
      {isOnServer && !isCloudSyncResting && <UsersPath />}
    </div>
  )
}

/**
 * The keys double as the states of `RosterSync`, so a new state needs an entry here and in its
 * table of colors.
 */
const labels = {
  idle: 'common.syncNow',
  syncing: 'common.syncNow',
  ok: 'settings.multiUserSynced',
  error: 'settings.multiUserSyncFailed',
} as const

/** How long the outcome shows, in ms. */
const shownFor = { ok: 2000, error: 3000 }

function RosterSync() {
  const { t } = useTranslation()
  const { rosterToSync, isCloudSyncResting } = useSyncContext()
  const [status, setStatus] = useState<keyof typeof labels>('idle')
  // Only an outcome starts the timer: 2000 ms for 'ok', 3000 for 'error'. What `runAfter` returns
  // is the effect's cleanup, run when the status changes earlier or the button goes away.
  useEffect(
    () => (status === 'ok' || status === 'error' ? runAfter(() => setStatus('idle'), shownFor[status]) : undefined),
    [status],
  )
  // Stands below the hooks, since React needs them called in the same order on each render.
  if (isCloudSyncResting) return <p className="text-sm text-soft">{t('sync.form.restingHere')}</p>

  async function sync() {
    setStatus('syncing')
    // A rejection becomes the value 'error' instead of being thrown, so that the status moves on
    // from 'syncing' after a failure, too.
    const outcome = await syncRosterNow(rosterToSync).then(
      () => 'ok' as const,
      error => {
        console.warn('[shared-users] sync error:', error.message)
        return 'error' as const
      },
    )
    setStatus(outcome)
    // Goes by `outcome`, as `status` in this closure still has its value from before the click.
    sayAloud(t(labels[outcome]))
  }
  const color = { idle: '', syncing: '', ok: 'text-green', error: 'text-red' }[status]
  return (
    <Button aria-disabled={status === 'syncing'} className={color} onClick={sync}>
      {status === 'ok' ? (
        <Check size={16} />
      ) : (
        <RefreshCw size={16} className={status === 'syncing' ? 'motion-safe:animate-spin' : ''} />
      )}
      {t(labels[status])}
    </Button>
  )
}

function UsersPath() {
  const { t } = useTranslation()
  const { usersPath, setUsersPath } = useFeatureContext()
  // Half a path would make folders of its own.
  const field = useCommittedText(usersPath ?? defaultUsersPath, setUsersPath, () => false)
  return (
    <TextField
      label={t('settings.usersSyncPath')}
      hint={t('settings.usersSyncPathHint')}
      placeholder={defaultUsersPath}
      {...field}
    />
  )
}
