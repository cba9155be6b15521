/*
 * Two switches for events that travel through a folder, one for iCloud and one for a directly
 * accessed folder. Each takes its first state from the stored setting and then writes setting and
 * state together. The iCloud switch does so at once. The other first needs a key if the connected
 * folder is encrypted: useKeySetup looks for it, and KeySetupSteps asks for the passphrase.
 */
import { useEffect, useState } from 'react'
import { useDirectAccessState } from '../../sync'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import {
  isDirectAccessIntentsEnabled,
  isIcloudIntentsEnabled,
  readIntentConfig,
  setDirectAccessIntentsEnabled,
  setIcloudIntentsEnabled,
} from '../intentConfig'
import { loadFittingIntentsKey, setupWebdavIntentsKey } from '../keys/intentKeys'
import { KeySetupSteps } from './KeySetupSteps'
import { useKeySetup } from './useKeySetup'

export function IcloudIntents() {
  const { t } = useTranslation()
  const [isOn, setOn] = useState(isIcloudIntentsEnabled)
  return (
    <Switch
      label={t('settings.icloudIntentsEnable')}
      checked={isOn}
      onChange={on => {
        setIcloudIntentsEnabled(on)
        setOn(on)
      }}
    />
  )
}

/** Events there are encrypted when the folder's sync file is. */
export function DirectAccessIntents() {
  const { t } = useTranslation()
  const { connected, encrypt } = useDirectAccessState()
  const [isOn, setOn] = useState(isDirectAccessIntentsEnabled)
  // Both read the config anew on each call, so the key is made for the settings of that moment.
  const setup = useKeySetup({
    load: async () => loadFittingIntentsKey(await readIntentConfig()),
    make: async passphrase => setupWebdavIntentsKey(await readIntentConfig(), passphrase),
  })

  // isOn is no dependency: switching on by hand already starts the setup in change, and this
  // effect would start it a second time.
  useEffect(() => {
    // The folder may have been encrypted since, and nobody has been asked for the passphrase.
    if (isOn && connected && encrypt) void setup.start()
  }, [connected, encrypt])

  function store(on: boolean) {
    setDirectAccessIntentsEnabled(on)
    setOn(on)
  }
  // Switching on for an encrypted folder stores nothing while the key is missing. The switch still
  // shows as on, since isAsking or isRunning holds; a confirmed passphrase then stores it through
  // onDone, and a cancelled one lets it fall back to off.
  async function change(on: boolean) {
    if (!on) setup.cancel()
    else if (connected && encrypt && !(await setup.start())) return
    store(on)
  }
  return (
    <>
      {!connected && <p className="text-sm text-gold">{t('settings.directAccessIntentsNeedsFolder')}</p>}
      <Switch
        label={t('settings.directAccessIntentsEnable')}
        checked={isOn || setup.isAsking || setup.isRunning}
        onChange={change}
      />
      <KeySetupSteps
        setup={setup}
        title={t('settings.intentsPassphraseSetupTitle')}
        hint={t('settings.intentsPassphraseSetupHint')}
        running={t('settings.intentsEncryptionSettingUp')}
        onDone={() => store(true)}
      />
    </>
  )
}
