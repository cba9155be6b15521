/*
 * Puts the scheduling panel for unfinished tasks into a dialog; taking the proposal, cancelling it
 * and closing the dialog all end in the same `close`.
 */
import { useFeatureContext } from '../../core'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { SmartSchedulePanel } from './SmartSchedulePanel'

/** New times for what was left undone. */
export function RescheduleDialog() {
  const { t } = useTranslation()
  const { setShowRescheduleModal } = useFeatureContext()
  // Clears only the shared flag. An answer that is already there outlives this, until
  // openReschedule drops it.
  const close = () => setShowRescheduleModal(false)
  return (
    <Dialog title={t('app.rescheduleIncompleteTasks')} closeLabel={t('common.close')} onClose={close} hangsFromTop>
      <SmartSchedulePanel feature="aiReschedule" onApplied={close} onCancel={close} />
    </Dialog>
  )
}
