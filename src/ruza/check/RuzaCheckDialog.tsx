/*
 * Frames the journal of one day, with its date in the user's language, as a bottom sheet in the
 * phone layout and as a dialog otherwise. Both frames share the close label, the key handling and
 * onClose.
 */
import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { BottomSheet } from '../../ui/BottomSheet'
import { Dialog } from '../../ui/Dialog'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { RuzaCheckJournal, type RuzaCheckJournalProps } from './RuzaCheckJournal'

/**
 * beforeForm is left out because the layout decides it here.
 */
interface RuzaCheckDialogProps extends Omit<RuzaCheckJournalProps, 'beforeForm'> {
  onClose(): void
}

/** The journal in a dialog, on phones in a sheet, which stays open beneath the forms that it opens. */
export function RuzaCheckDialog({ onClose, ...journal }: RuzaCheckDialogProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { isPhoneLayout } = useAppContext()
  const day = formatDateForLocale(
    dayAtNoon(journal.date),
    { weekday: 'short', month: 'short', day: 'numeric' },
    language,
  )
  const frame = { closeLabel: t('common.close'), holdsKeys: true, onClose }
  // Only the dialog passes onClose as beforeForm, so it closes before a task's form opens.
  return isPhoneLayout ? (
    <BottomSheet {...frame} historyKey="ruzaCheckSheet" title={t('ruza.check.title')} subtitle={day}>
      <RuzaCheckJournal {...journal} />
    </BottomSheet>
  ) : (
    <Dialog {...frame} wide focusesClose title={`${t('ruza.check.title')} ${day}`}>
      <RuzaCheckJournal {...journal} beforeForm={onClose} />
    </Dialog>
  )
}
