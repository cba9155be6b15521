import { useAppContext } from '../../core'
import { Switch } from '../../ui/Switch'
import { useTranslation } from '../../ui/useTranslation'
import { SettingsGroup } from '../SettingsGroup'

/** It begins with the next start, when the day's texts are fetched. */
export function DailyContentSwitch() {
  const { t } = useTranslation()
  const { dailyContentEnabled, setDailyContentEnabled } = useAppContext()
  return (
    <SettingsGroup title={t('settings.dailyContent')}>
      <Switch label={t('settings.showDailyContent')} checked={dailyContentEnabled} onChange={setDailyContentEnabled} />
    </SettingsGroup>
  )
}
