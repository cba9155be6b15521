/*
 * Shows the switch for habit tracking and, while it is on, HabitManager below it. The edited habit
 * is held here because both the manager and the handling of the back button need it.
 */
import { useState } from 'react'
import { useFeatureContext } from '../../core'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import { FeatureSwitch } from '../FeatureSwitch'
import { HabitManager } from './HabitManager'
import type { HabitFields } from './habits'

/** In the phone's settings. */
export function HabitsPage() {
  const { t } = useTranslation()
  const { habitsEnabled, setHabitsEnabled } = useFeatureContext()
  const [edited, setEdited] = useState<HabitFields | null>(null)
  // Going back closes the open form and returns to the list.
  useHistoryBackClose({ open: edited !== null, key: 'habitForm', onClose: () => setEdited(null) })
  return (
    <div className="grid grid-cols-1 gap-4">
      <FeatureSwitch label={t('settings.habitTracking')} isOn={habitsEnabled} onChange={setHabitsEnabled} />
      {habitsEnabled && <HabitManager edited={edited} onEdit={setEdited} />}
    </div>
  )
}
