/*
 * Puts one consent notice before the user, its texts given as translation keys. It decides nothing
 * itself: accepting and closing are both handed to the caller, which also has to take the dialog
 * away.
 */
import { useId } from 'react'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useHistoryBackClose } from '../../ui/useHistoryBackClose'
import { useTranslation } from '../../ui/useTranslation'
import type { ConsentNotice } from './consentNotices'

interface ConsentDialogProps {
  notice: ConsentNotice
  onAccept(): void
  onClose(): void
}

/** Says what somebody is about to give away. */
export function ConsentDialog({ notice, onAccept, onClose }: ConsentDialogProps) {
  const { t } = useTranslation()
  // `useId` gives a key that stays the same between renders and differs from that of other dialogs
  // on the page.
  useHistoryBackClose({ key: useId(), onClose, coveredBy: '' })
  return (
    <Dialog level={60} title={t(notice.title)} onClose={onClose}>
      <div className="grid grid-cols-1 gap-3">
        {notice.paragraphs.map(paragraph => (
          <p key={paragraph}>{t(paragraph)}</p>
        ))}
      </div>
      <div className="mt-6 flex flex-wrap justify-end gap-3">
        <Button onClick={onClose}>{t('common.cancel')}</Button>
        <Button look="primary" onClick={onAccept}>
          {t(notice.accept)}
        </Button>
      </div>
    </Dialog>
  )
}
