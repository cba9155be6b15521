/*
 * Shows how many tasks would go and hands the decision to confirmEmptyBin. Cancelling or closing
 * leaves the deleted tasks alone.
 */
import { useAppContext } from '../../core'
import { Button } from '../../ui/Button'
import { Dialog } from '../../ui/Dialog'
import { useTranslation } from '../../ui/useTranslation'
import { useBackOnPhone } from '../useBackOnPhone'

/** Asks before the deleted tasks are gone for good. */
export function EmptyRecycleBinConfirm() {
  const { t } = useTranslation()
  const { deletedTasks, confirmEmptyBin, setShowEmptyBinConfirm, setShowMobileRecycleBin } = useAppContext()
  // The message gets a plural ending too: 1 gives none, while 0 and 2 give "s".
  const count = deletedTasks.length
  // Closes the bin on phones along with the question.
  const close = () => {
    setShowEmptyBinConfirm(false)
    setShowMobileRecycleBin(false)
  }
  // Going back takes away just the question, so the bin beneath stays open.
  useBackOnPhone('tlEmptyBin', () => setShowEmptyBinConfirm(false))
  return (
    <Dialog level={60} letsKeysPass title={t('modal.emptyBinTitle')} closeLabel={t('common.close')} onClose={close}>
      <p>{t('modal.emptyBinMessage', { count, plural: count === 1 ? '' : 's' })}</p>
      <div className="mt-6 flex flex-wrap justify-end gap-3">
        <Button onClick={close}>{t('common.cancel')}</Button>
        <Button look="danger" onClick={confirmEmptyBin}>
          {t('common.deleteAll')}
        </Button>
      </div>
    </Dialog>
  )
}
