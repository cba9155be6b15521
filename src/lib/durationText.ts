import type { TFunction } from 'i18next'

/** "45m", "2h" or "1h 30m" in the language of the interface. */
export function formatDuration(duration: number, translate: TFunction): string {
  const total = Math.max(0, Math.round(duration) || 0)
  const hours = Math.floor(total / 60)
  const minutes = total % 60
  if (!hours) return translate('common.durationMinutes', { minutes })
  return translate(minutes ? 'common.durationHoursMinutes' : 'common.durationHours', { hours, minutes })
}
