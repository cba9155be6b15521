/*
 * Asks how a first sync should join the plans of this device with those in the file. The question
 * is mounted only once useTypingPause allows it, and it draws on the conflict in the sync context.
 * Merging is answered at once, whereas taking one side first passes through a confirmation held in
 * local state. Closing the dialog puts the question off instead of answering it.
 */
import { useId, useState } from 'react'
import { useSyncContext } from '../../core'
import { formatDateForLocale } from '../../lib/localeText'
import { ConfirmDialog } from '../../ui/ConfirmDialog'
import { Dialog } from '../../ui/Dialog'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { ChoiceButton } from './ChoiceButton'
import { useTypingPause } from './useTypingPause'

/**
 * The rows appear in this order. The const assertion keeps each choice a literal, so that
 * asked.choice fits what answerFirstSync takes.
 */
const choices = [
  { choice: 'merge', label: 'app.mergeBoth', hint: 'app.mergeBothHint' },
  { choice: 'server', label: 'app.useServerData', hint: 'app.useServerDataHint' },
  { choice: 'local', label: 'app.useLocalData', hint: 'app.useLocalDataHint' },
] as const

/** This device and the file hold different plans, and have never met. */
export const FirstSyncDialog = () => useTypingPause() && <Question />

/**
 * A component of its own, so that the history hook below starts only when the question may be
 * shown, and not while somebody is still typing.
 */
function Question() {
  const { t } = useTranslation()
  const language = useLanguage()
  const { cloudSyncConflict, answerFirstSync, putOffFirstSync } = useSyncContext()
  /** What would replace all plans of one side. */
  const [asked, setAsked] = useState<(typeof choices)[number] | null>(null)
  // Stands before the early return, because React needs the same hooks in the same order on every
  // render. The browser's back button thus puts the question off, as the close button does.
  useHistoryBackClose({ key: useId(), onClose: putOffFirstSync, coveredBy: '' })
  // Without a conflict in the context there is nothing to ask, so the dialog goes away when the
  // conflict is cleared.
  if (!cloudSyncConflict) return null
  const when = new Date(cloudSyncConflict.remoteModified)
  return (
    <Dialog
      title={t('app.existingDataFound')}
      closeLabel={t('common.close')}
      onClose={putOffFirstSync}
      closesOnBackdrop={false}
    >
      <p>{t('app.existingDataQuestion')}</p>
      <p className="mt-1 text-sm text-soft">
        {t('app.existingDataModified', {
          when: formatDateForLocale(when, { dateStyle: 'medium', timeStyle: 'short' }, language),
        })}
      </p>
      <div className="mt-5 grid gap-3">
        {choices.map(row => (
          <ChoiceButton
            key={row.choice}
            label={t(row.label)}
            hint={t(row.hint)}
            isAdvised={row.choice === 'merge'}
            onClick={() => (row.choice === 'merge' ? answerFirstSync('merge') : setAsked(row))}
          />
        ))}
      </div>
      {asked && (
        <ConfirmDialog
          title={t(asked.label)}
          question={t(asked.hint)}
          note={asked.choice === 'local' ? t('sync.othersBringBack') : undefined}
          cancelLabel={t('common.cancel')}
          onConfirm={() => answerFirstSync(asked.choice)}
          onClose={() => setAsked(null)}
        />
      )}
    </Dialog>
  )
}
