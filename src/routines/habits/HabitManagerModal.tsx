/*
 * Puts HabitManager in a dialog and holds which habit is open in its form. While one is open the
 * title changes and a click on the backdrop no longer closes the dialog, so a stray click does not
 * take the form away.
 */
import { useState } from 'react'
import { useFeatureContext } from '../../core'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { HabitManager } from './HabitManager'
import type { HabitFields } from './habits'

/** On wide screens. */
export function HabitManagerModal() {
  const { t } = useTranslation()
  const { setShowHabitModal } = useFeatureContext()
  const [edited, setEdited] = useState<HabitFields | null>(null)
  return (
    <Dialog
      title={t(edited ? 'habit.editHabit' : 'habit.manageHabits')}
      closeLabel={t('common.close')}
      closesOnBackdrop={!edited}
      onClose={() => setShowHabitModal(false)}
    >
      <HabitManager edited={edited} onEdit={setEdited} />
    </Dialog>
  )
}
