/*
 * Shows the plugin's state without any means to pair it. The status hook and the two status
 * components are shared with the pairing card, but the unpaired case is worded here, to tell a
 * vault that has a pairing from one that has none. Until there is a status, only the title and the
 * closing hint appear.
 */
import { useTranslation } from '../../ui/useTranslation'
import { BridgeFleetStatus } from './BridgeFleetStatus'
import { BridgeStateLines } from './BridgeStateLines'
import { useBridgeStatus } from './useBridgeStatus'

/** On a phone: what the vault's plugin does. Paired it is elsewhere. */
export function ObsidianBridgeStatusCard() {
  const { t } = useTranslation()
  const bridge = useBridgeStatus()
  return (
    <section className="grid grid-cols-1 gap-2 rounded-md bg-well p-4 text-sm">
      <h3 className="text-base font-medium">{t('settings.obsidianBridgeTitle')}</h3>
      {bridge?.state === 'unpairedHere' ? (
        <>
          <p className="text-gold">{t('settings.obsidianBridgeUnpairedHere')}</p>
          {bridge.vaultPaired ? (
            <>
              <p>{t('settings.obsidianBridgeUnpairedVaultPaired')}</p>
              <p>{t('settings.obsidianBridgeUnpairedRemediation')}</p>
            </>
          ) : (
            <p>{t('settings.obsidianBridgeUnpairedVaultUnpaired')}</p>
          )}
        </>
      ) : (
        bridge && <BridgeStateLines {...bridge} />
      )}
      {bridge && <BridgeFleetStatus {...bridge} />}
      <p className="text-soft">{t('settings.obsidianBridgePairedOnce')}</p>
    </section>
  )
}
