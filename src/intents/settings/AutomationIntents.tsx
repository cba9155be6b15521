import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { setAutomationIntents, useAutomationIntents } from '../requests/automation'

/** Whether other apps on an Android phone may ask for changes. The shell keeps the switch. */
export function AutomationIntents() {
  const { t } = useTranslation()
  return (
    <div className="grid grid-cols-1 gap-3">
      <p className="text-sm text-soft">{t('settings.automationIntentsDesc')}</p>
      <Switch
        label={t('settings.automationIntentsToggle')}
        hint={t('settings.automationIntentsWarning')}
        checked={useAutomationIntents()}
        onChange={setAutomationIntents}
      />
    </div>
  )
}
