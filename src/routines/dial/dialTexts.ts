import type { TFunction } from 'i18next'
import { minutesToTime } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { displayTitle } from '../../lib/titleText'
import { type BlockItem, type DialItem, freeMinutesFrom, isFrame, isRoutine, type RoutineItem } from './dialItems'

// What the dial says of an item, in its centre, in the popup and to a screen reader.

const dayLength = 1440

export interface DialWords {
  t: TFunction
  formatTime(time: string): string
  /** Null on another day than today. */
  nowMin: number | null
}

type TimedItem = BlockItem | RoutineItem

/** From before the day until after it, where the item does so. */
export const trueSpan = (item: TimedItem) => ({
  start: 'startMinTrue' in item && item.startedPrevDay ? (item.startMinTrue ?? 0) - dayLength : item.startMin,
  end: item.endsNextDay ? dayLength + (item.endMinTrue ?? 0) : item.endMin,
})

export const clockTime = (minute: number, { formatTime }: Pick<DialWords, 'formatTime'>) =>
  formatTime(minutesToTime((minute + dayLength) % dayLength))

/** "+1" follows an end on the next day, midnight included. */
export function timesOf(item: TimedItem, words: DialWords) {
  const { start, end } = trueSpan(item)
  return {
    start: clockTime(start, words),
    end: clockTime(end, words),
    isFromYesterday: start < 0,
    isIntoTomorrow: end >= dayLength,
    duration: formatDuration(end - start, words.t),
  }
}

/** How far off the item is, or how long it still lasts. */
export function relativeStatus(item: TimedItem, { t, nowMin }: DialWords): string {
  if (nowMin === null) return ''
  const { start, end } = trueSpan(item)
  if (start > nowMin) return t('dial.startsIn', { in: formatDuration(start - nowMin, t) })
  if (end > nowMin) return t('dial.timeLeft', { left: formatDuration(end - nowMin, t) })
  return t('dial.endedAgo', { ago: formatDuration(nowMin - end, t) })
}

export function describeDialItem(item: DialItem, words: DialWords): string {
  const { t, nowMin } = words
  if (isFrame(item)) {
    const free = nowMin === null ? 0 : freeMinutesFrom(item, nowMin)
    return [
      `${t('dial.frames')}${t('common.colon')}${item.name}`,
      `${clockTime(item.startMin, words)} – ${clockTime(item.endMin, words)}`,
      free > 0 && t('dial.frameAvailable', { time: formatDuration(free, t) }),
    ]
      .filter(Boolean)
      .join(t('common.comma'))
  }
  const { start, end, isFromYesterday, isIntoTomorrow, duration } = timesOf(item, words)
  return [
    displayTitle(item.title),
    isRoutine(item) && t('dial.routine'),
    `${start} – ${end}`,
    isFromYesterday && t('dial.startedPrevDay'),
    isIntoTomorrow && t('dial.endsNextDay'),
    duration,
    item.completed ? t('dial.completed') : relativeStatus(item, words),
  ]
    .filter(Boolean)
    .join(t('common.comma'))
}
