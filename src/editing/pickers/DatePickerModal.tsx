/*
 * Shows a month with two buttons beneath it in a layer and reports the chosen day as a date key. A
 * day from the grid and the button for today both end in `pick`, which hands over the date and
 * then closes. Cancelling, or closing the layer, reports nothing.
 */
import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { Button } from '../../ui/Button'
import { Layer } from '../../ui/Layer'
import { useTranslation } from '../../ui/useTranslation'
import { MonthGrid } from './MonthGrid'

interface DatePickerModalProps {
  value: string | null | undefined
  /** The first day that can be chosen. */
  min?: string
  onChange(date: string): void
  onClose(): void
}

export function DatePickerModal({ value, min = '', onChange, onClose }: DatePickerModalProps) {
  const { t } = useTranslation()
  const { weekStartDay } = useAppContext()
  // Date keys compare as plain text because the year comes first: "2026-04-09" < "2026-04-10".
  const today = toDateKey(new Date())
  const pick = (date: string) => {
    onChange(date)
    onClose()
  }

  return (
    <Layer
      level={90}
      onClose={onClose}
      aria-label={t('shortcuts.setDate')}
      backdrop={{ className: 'grid place-items-center overflow-y-auto bg-backdrop p-3' }}
      className="w-full max-w-sm animate-appear rounded-xl bg-surface p-4 shadow-float"
    >
      <MonthGrid value={value} min={min} onPick={pick} monthStyle="long" weekStartDay={weekStartDay} />
      <div className="flex justify-between">
        <Button look="text" disabled={today < min} onClick={() => pick(today)}>
          {t('common.today')}
        </Button>
        <Button look="text" onClick={onClose}>
          {t('common.cancel')}
        </Button>
      </div>
    </Layer>
  )
}
