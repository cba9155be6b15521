/*
 * Shows the schedule list of one day in a bottom sheet. The date comes from the caller and isn't
 * kept here: paging only asks for a neighbouring day through onNavigate, and the sheet changes
 * when the new date comes back as a prop.
 */
import { addDays, dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { BottomSheet } from '../../ui/BottomSheet'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { CompactScheduleList } from '../schedule/CompactScheduleList'

/**
 * MonthView takes the sheet's history entry back under this key, so both must use the same one.
 */
export const monthDaySheetKey = 'monthDaySheet'

interface MonthDaySheetProps {
  date: string
  onClose(): void
  onNavigate(date: string): void
}

/** One day's schedule over the month; swipes and arrow keys lead to the days beside it. */
export function MonthDaySheet({ date, onClose, onNavigate }: MonthDaySheetProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  return (
    <BottomSheet
      historyKey={monthDaySheetKey}
      data-month-day-sheet={date}
      title={formatDateForLocale(dayAtNoon(date), { weekday: 'long', month: 'long', day: 'numeric' }, language)}
      closeLabel={t('common.close')}
      onClose={onClose}
      onPage={direction => onNavigate(addDays(date, direction))}
    >
      <CompactScheduleList dateRange={{ from: date, to: date }} />
    </BottomSheet>
  )
}
