/*
 * Turns the plugin's derived state into lines of text by a switch over the states. An active
 * plugin gets a component of its own for its days and stamping, and a waiting one a second line on
 * when it was last seen. The switch has no default, so a state added to the type needs a case here
 * too.
 */
import { useTranslation } from '../../ui/useTranslation'
import type { ShownBridge } from './useBridgeStatus'

const stampings = {
  'no-config': 'settings.obsidianBridgeStampingNoConfig',
  armed: 'settings.obsidianBridgeStampingArmed',
  off: 'settings.obsidianBridgeStampingOff',
} as const

/**
 * Null and 0 days are kept apart: null means that the pairing's date isn't known, 0 that less than
 * a full day has passed. Without a stamping value the second line is left out.
 */
function ActiveLine({ pairedDays, stamping }: ShownBridge) {
  const { t } = useTranslation()
  return (
    <>
      <p className="text-green">
        {pairedDays === null
          ? t('settings.obsidianBridgeActiveModeUnknown')
          : pairedDays === 0
            ? t('settings.obsidianBridgeActiveModeToday')
            : t('settings.obsidianBridgeActiveMode', { days: pairedDays })}
      </p>
      {stamping && <p className={stamping === 'no-config' ? 'text-gold' : undefined}>{t(stampings[stamping])}</p>}
    </>
  )
}

/** Whether the vault's plugin is at work here. */
export function BridgeStateLines(bridge: ShownBridge) {
  const { t } = useTranslation()
  switch (bridge.state) {
    case 'active':
      return <ActiveLine {...bridge} />
    case 'stalePairing':
      return <p className="text-red">{t('settings.obsidianBridgeStalePairing')}</p>
    case 'unpairedHere':
      return <p>{t('settings.obsidianBridgeRunning')}</p>
    case 'notDetected':
      return <p>{t('settings.obsidianBridgeNotDetected')}</p>
    case 'waiting':
      return (
        <>
          <p>{t('settings.obsidianBridgeWaiting')}</p>
          <p>
            {bridge.lastSeen
              ? t('settings.obsidianBridgeWaitingLastSeen', { when: bridge.lastSeen })
              : t('settings.obsidianBridgeWaitingNeverSeen')}
          </p>
        </>
      )
  }
}
