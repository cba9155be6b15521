/*
 * Offers evening times, or none, as the end of the list view, and renders nothing in other phone
 * view modes. The app context holds the choice as an HH:MM text or null for off; formatTime
 * affects the label alone.
 */
import { useAppContext } from '../../core'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { useTranslation } from '../../ui/useTranslation'
import { Setting } from '../SettingsGroup'

/**
 * Gives 12 times from 18:00 to 23:30. Midnight is added after them as 00:00, so it comes last
 * although it sorts first as text.
 */
const halfHours = ['18', '19', '20', '21', '22', '23'].flatMap(hour => [`${hour}:00`, `${hour}:30`])
const times = [...halfHours, '00:00']

/** How far the list view reaches, so that something can be dragged there. */
export function EndOfDay() {
  const { t } = useTranslation()
  const { mobileViewMode, listEndOfDayTime, setListEndOfDayTime, formatTime } = useAppContext()
  if (mobileViewMode !== 'list') return null
  return (
    <Setting label={t('settings.endOfDay')} hint={t('settings.endOfDayHint')}>
      <ChoiceBar
        look="chips"
        label={t('settings.endOfDay')}
        choices={[
          { value: null, label: t('common.off') },
          ...times.map(time => ({ value: time, label: formatTime(time) })),
        ]}
        value={listEndOfDayTime}
        onChange={setListEndOfDayTime}
      />
    </Setting>
  )
}
