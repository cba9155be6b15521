/*
 * Lets the user switch on the exchange of events by the sync server and shows whether a connection
 * to it is stored. Switching on goes through useKeySetup first, and the setting is saved only once
 * a key is there. When the passphrase has to be typed, KeySetupSteps ends the same path through
 * onDone.
 */
import { useEffect, useState } from 'react'
import { observeText } from '../../platform/localStore'
import { getVaultConnection, vaultConnectionKey } from '../../syncServer'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { defaultVaultConfig, readVaultIntentsConfig, saveVaultIntentsConfig } from '../intentConfig'
import { deriveVaultIntentsKey, setupVaultIntentsKey } from '../keys/intentKeys'
import { KeySetupSteps } from './KeySetupSteps'
import { useKeySetup } from './useKeySetup'

/** Whether events also travel by the sync server, always encrypted. */
export function VaultIntents() {
  const { t } = useTranslation()
  const [isReady, setReady] = useState(false)
  const [isOn, setOn] = useState(() => readVaultIntentsConfig()?.enabled === true)
  const setup = useKeySetup({ load: async () => (await setupVaultIntentsKey()).ok, make: deriveVaultIntentsKey })
  // Looks once at mount and again at each change of the stored connection; the returned function
  // ends the observing.
  useEffect(() => {
    // The connection may be typed in right above.
    const look = () => void getVaultConnection().then(connection => setReady(connection !== null))
    look()
    return observeText(vaultConnectionKey, look)
  }, [])

  function store(on: boolean) {
    // The defaults fill in what the stored config lacks, and enabled overrides both.
    saveVaultIntentsConfig({ ...defaultVaultConfig, ...readVaultIntentsConfig(), enabled: on })
    setOn(on)
  }
  async function change(on: boolean) {
    if (!on) {
      // The switch also shows as on while isAsking or isRunning holds, so storing false alone
      // would leave it on with the prompt open.
      setup.cancel()
      store(false)
    } else if (await setup.start()) store(true)
  }
  return (
    <>
      <p className="flex items-center gap-2 text-sm">
        <span className={`size-2.5 shrink-0 rounded-full ${isReady ? 'bg-green' : 'bg-gold'}`} />
        {t(isReady ? 'settings.diduvIvivaConnectionReady' : 'settings.diduvIvivaConnectionMissing')}
      </p>
      <Switch
        label={t('settings.diduvIvivaIntentsEnable')}
        hint={t('settings.diduvIvivaIntentsHint')}
        checked={isOn || setup.isAsking || setup.isRunning}
        disabled={!isReady && !isOn}
        onChange={change}
      />
      <KeySetupSteps
        setup={setup}
        title={t('settings.diduvIvivaPassphrasePrompt')}
        hint={t('settings.diduvIvivaEncryptionRequired')}
        running={t('settings.diduvIvivaEncryptionSettingUp')}
        onDone={() => store(true)}
      />
    </>
  )
}
