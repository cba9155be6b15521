/*
 * Words a number of seconds by its size, rounding down: 59 stays seconds, 60 is one minute, 3900
 * becomes 65 minutes and goes to formatDuration.
 */
import type { TFunction } from 'i18next'
import { formatDuration } from '../../lib/durationText'

/** "45s", "12 min", "1h 5m" */
export function elapsedText(seconds: number, t: TFunction): string {
  const minutes = Math.floor(seconds / 60)
  if (minutes === 0) return t('focus.secondsShort', { count: seconds })
  return minutes < 60 ? t('voice.minutesShort', { count: minutes }) : formatDuration(minutes, t)
}
