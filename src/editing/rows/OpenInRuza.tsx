import { useAppContext } from '../../core'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'

interface OpenInRuzaProps {
  date: string | null | undefined
  minute: number
  /** Called first: what holds the button closes. */
  onClose(): void
}

/** Leads to a Do beside the plan of its day, on devices that have this view. */
export function OpenInRuza({ date, minute, onClose }: OpenInRuzaProps) {
  const { t } = useTranslation()
  const { openRuzaAt } = useAppContext()
  return (
    openRuzaAt && (
      <Button
        className="mt-2 text-ink"
        onClick={() => {
          onClose()
          openRuzaAt({ date, minute })
        }}
      >
        {t('ruza.past.open')}
      </Button>
    )
  )
}
