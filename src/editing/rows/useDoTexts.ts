/*
 * Turns a Do's minutes and progress into text, with the app's translation and time format.
 */
import { useAppContext } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { useTranslation } from '../../ui/useTranslation'
import type { DoSession } from './pastDo'

/** How times and progress of a Do are written. */
export function useDoTexts() {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  // Minutes may reach or pass midnight: 1440 is written as minute 0, 1500 as 60.
  const timeOf = (minute: number) => formatTime(minutesToTime(minute % 1440))
  return {
    rangeOf: (startMinute: number, endMinute: number) => `${timeOf(startMinute)}–${timeOf(endMinute)}`,
    progressOf: (progress: DoSession['progress']) =>
      progress === 'completed' ? t('common.completed') : t(`ruza.view.progress.${progress}`),
  }
}
