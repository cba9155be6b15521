import type { TFunction } from 'i18next'
import type { UndoToast } from '../core'
import { formatRelativeDayLabel } from '../lib/dateLabels'

interface Words {
  t: TFunction
  language: string
}

/**
 * Where a task stands from now on, with "Undo": it may be a place that isn't in sight. It follows the step that put the
 * task there. `time`: as the user reads times. Without a date, that place is the inbox.
 */
export function addedNotice(date: string | undefined, { t, language }: Words, time?: string): UndoToast {
  const day = formatRelativeDayLabel(date, language, new Date()) ?? t('settings.inbox')
  return { message: t('task.addedTo', { place: time ? day + t('common.comma') + time : day }), actionable: true }
}
