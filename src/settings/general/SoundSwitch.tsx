/*
 * Shows one switch for the interface sounds, bound straight to the flag and setter in the app
 * context, so it keeps no state itself.
 */
import { useAppContext } from '../../core'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsGroup } from '../SettingsGroup'

export function SoundSwitch() {
  const { t } = useTranslation()
  const { soundEnabled, setSoundEnabled } = useAppContext()
  return (
    <SettingsGroup title={t('settings.sound')}>
      <Switch label={t('settings.enableUISounds')} checked={soundEnabled} onChange={setSoundEnabled} />
    </SettingsGroup>
  )
}
