import type { ParseKeys } from 'i18next'
import { TriangleAlert } from 'lucide-react'
import { useFeatureContext } from '../core'
import { Button } from '../ui/Button'
import { useTranslation } from '../ui/useTranslation'

interface LedgerLoadingProps {
  /** Said when the ledger can't be read. */
  failure?: ParseKeys
}

/** In place of what is made of the ledger, until that is there. */
export function LedgerLoading({ failure = 'ruza.view.loadError' }: LedgerLoadingProps) {
  const { t } = useTranslation()
  const { ruzaLoaded, ruzaError, reloadRuza } = useFeatureContext()
  if (ruzaLoaded || ruzaError === null)
    return (
      <p role="status" className="p-8 text-center text-soft">
        {t('common.loading')}
      </p>
    )
  return (
    <div role="alert" className="flex flex-wrap items-center justify-center gap-x-3 p-8">
      <TriangleAlert size={18} className="text-red" />
      {t(failure)}
      <Button look="text" onClick={reloadRuza}>
        {t('ruza.view.retryLoad')}
      </Button>
    </div>
  )
}

interface LedgerStatusProps {
  /** What the last change has come to. */
  error: string
  hasConflict: boolean
  invalidRecordCount?: number
}

/** The most important thing that there is to say of the ledger, if any. */
export function LedgerStatus({ error, hasConflict, invalidRecordCount = 0 }: LedgerStatusProps) {
  const { t } = useTranslation()
  const { ruzaError, ruzaWritable, ruzaLacksPast } = useFeatureContext()
  const text =
    error ||
    (hasConflict && t('ruza.view.recordChanged')) ||
    (ruzaError !== null && t('ruza.view.storageError')) ||
    (!ruzaWritable && t('ruza.view.readOnly')) ||
    (ruzaLacksPast && t('ruza.view.loadError')) ||
    (invalidRecordCount > 0 && t('ruza.view.invalidRecords', { count: invalidRecordCount }))
  return (
    <div role="status">
      {text && (
        <p className="flex items-center gap-2 border-b bg-gold/15 px-3 py-2 text-sm">
          <TriangleAlert size={16} className="shrink-0" />
          {text}
        </p>
      )}
    </div>
  )
}
