/*
 * Shows a dialog announcing something that is still to come; it holds no state, and whoever opened
 * it must unmount it on `onClose`.
 */
import { Sparkles } from 'lucide-react'
import { useAppContext } from '../core'
import { Dialog } from '../ui/Dialog'
import { useHistoryBackClose } from '../ui/useHistoryBackClose'
import { useTranslation } from '../ui/useTranslation'

/** Holds the place of what is to come. */
export function AspireModal({ onClose }: { onClose(): void }) {
  const { t } = useTranslation()
  // The hook runs at a desk too, since hooks can't be called conditionally; there `open` is false.
  useHistoryBackClose({ open: useAppContext().isMobile, key: 'aspire', onClose, coveredBy: '' })
  return (
    <Dialog title={t('aspire.title')} closeLabel={t('common.close')} onClose={onClose} focusesClose>
      <div className="grid justify-items-center gap-4 py-4 text-center">
        <Sparkles size={40} className="text-gold" />
        <p className="max-w-xs text-balance">{t('aspire.placeholder')}</p>
        <span className="rounded-full bg-gold/15 px-3 text-sm/7 font-medium text-gold">{t('aspire.comingSoon')}</span>
      </div>
    </Dialog>
  )
}
