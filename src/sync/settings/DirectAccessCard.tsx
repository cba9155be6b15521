/*
 * Lets the user choose, change and disconnect the place that direct access syncs with, and switch
 * it on and off. The card shows `NewPlace` until something is connected and `ConnectedPlace` from
 * then on. Both read the direct access state themselves, but get `isBusy` and `act` from the card,
 * and every action on the place runs through `act`. On iOS the place is a file, elsewhere a
 * folder.
 */
import { useFeatureContext, useSyncContext, useWatched } from '../../core'
import { isAndroidShell, isIosShell } from '../../platform/bridges'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'
import { directAccessTransport as transport } from '../snapshot/directAccess/transport'
import { useDirectAccessState } from '../snapshot/directAccess/useDirectAccessState'
import { FolderEncryption } from './FolderEncryption'
import { SideFile } from './SideFile'
import { SyncState } from './SyncState'
import { TransportCard } from './TransportCard'
import { type Acting, useActing } from './useActing'

interface DirectAccessCardProps {
  /** Events for the sibling apps go there, too. */
  hasEvents: boolean
}

/** The folder that another app keeps in step, or on iOS the file there. */
export function DirectAccessCard({ hasEvents }: DirectAccessCardProps) {
  const { t } = useTranslation()
  // The card gets its switch handler only when `connected` is true, as there is nothing to turn on
  // before a place is chosen. `pickError` is shown above both views, so a failed pick is reported
  // whether or not a place was connected before.
  const { connected, enabled, pickError } = useDirectAccessState()
  // Called once for the whole card, so the place buttons, the encryption and the side files share
  // one busy state: an action in one part marks the others as busy, too.
  const acting = useActing()
  return (
    <TransportCard
      title={t('directAccess.title')}
      isOn={enabled}
      onSwitch={connected ? transport.setEnabled : undefined}
    >
      <p className="text-sm text-soft">{t('directAccess.desc')}</p>
      {isAndroidShell() && <p className="text-sm text-soft">{t('directAccess.androidHint')}</p>}
      {isIosShell() && <p className="text-sm text-soft">{t('directAccess.iosHint')}</p>}
      {pickError && (
        <p role="alert" className="text-red wrap-anywhere">
          {t('directAccess.pickFailed', { reason: pickError })}
        </p>
      )}
      {connected ? <ConnectedPlace hasEvents={hasEvents} {...acting} /> : <NewPlace {...acting} />}
    </TransportCard>
  )
}

function NewPlace({ isBusy, act }: Acting) {
  const { t } = useTranslation()
  const { status } = useDirectAccessState()
  // Two kinds of waiting. As long as the status is unknown the buttons are really disabled; during
  // an action they are only marked with `aria-disabled`, which leaves them focusable.
  const waits = { disabled: status === 'unknown', 'aria-disabled': isBusy }
  // Decides texts and picker together. Only the file variant also offers to create a file, whereas
  // a folder can just be chosen.
  const isFile = isIosShell()
  return (
    <>
      <p>{t(isFile ? 'directAccess.notConnectedFile' : 'directAccess.notConnected')}</p>
      <div className="flex flex-wrap gap-3">
        <Button {...waits} onClick={() => act(isFile ? transport.pickFile : transport.pickFolder)}>
          {t(isFile ? 'directAccess.chooseFile' : 'directAccess.chooseFolder')}
        </Button>
        {isFile && (
          <Button {...waits} onClick={() => act(transport.createFile)}>
            {t('directAccess.createFile')}
          </Button>
        )}
      </div>
    </>
  )
}

function ConnectedPlace({ hasEvents, isBusy, act }: DirectAccessCardProps & Acting) {
  const { t } = useTranslation()
  // The failure is passed on only while direct access is enabled, so an old one doesn't stay on a
  // card that is switched off. The time of the last sync is passed on either way.
  const { directAccessFailure, directAccessLastSynced, runDirectAccessSync } = useSyncContext()
  // The roster file is offered only with this feature on, and the events file only with
  // `hasEvents`. The two conditions are independent, so both, one or neither may appear.
  const { multiUserEnabled } = useFeatureContext()
  const lastSynced = useWatched(directAccessLastSynced)
  const { status, name, path, enabled } = useDirectAccessState()
  const isFile = isIosShell()
  // Used only if the place can be reached: the status "unreachable" takes precedence over both
  // hints, whether direct access is on or off.
  const hint = enabled ? 'directAccess.onHint' : 'directAccess.offHint'
  return (
    <>
      <div>
        <p className="wrap-anywhere">
          {t('directAccess.connectedTo')}{' '}
          <strong className="font-semibold" title={path ?? undefined}>
            {name}
          </strong>
        </p>
        <p className="text-sm text-soft">{t(status === 'unreachable' ? 'directAccess.unreachable' : hint)}</p>
      </div>
      <SyncState failure={enabled ? directAccessFailure : null} lastSynced={lastSynced} onRetry={runDirectAccessSync} />
      <div className="flex flex-wrap gap-3">
        <Button aria-disabled={isBusy} onClick={() => act(isFile ? transport.pickFile : transport.pickFolder)}>
          {t(isFile ? 'directAccess.changeFile' : 'directAccess.changeFolder')}
        </Button>
        <Button aria-disabled={isBusy} onClick={() => act(transport.disconnect)}>
          {t('directAccess.disconnect')}
        </Button>
      </div>
      <FolderEncryption isBusy={isBusy} act={act} />
      {multiUserEnabled && <SideFile kind="roster" isBusy={isBusy} act={act} />}
      {hasEvents && <SideFile kind="events" isBusy={isBusy} act={act} />}
    </>
  )
}
