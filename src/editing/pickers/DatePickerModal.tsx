import { useAppContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { weekdayName } from '../../lib/dateLabels'
import { Button } from '../../ui/Button'
import { Layer } from '../../ui/Layer'
import { useLanguage } from '../../ui/useLanguage'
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
  const language = useLanguage()
  const { weekStartDay } = useAppContext()
  const headings = Array.from({ length: 7 }, (_, day) => weekdayName(weekStartDay + day, 'narrow', language))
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
      <MonthGrid
        value={value}
        min={min}
        onPick={pick}
        monthStyle="long"
        weekStartDay={weekStartDay}
        headings={headings}
      />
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
