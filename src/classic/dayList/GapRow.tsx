/*
 * Draws the free time between items, the end of the day within it and the note on an overlap. A
 * gap turns minutes into height, and a context menu on it turns height back into minutes. While a
 * drag points at the gap, a dot and the pill with the landing time take the place of the free
 * duration.
 */
import { Moon } from 'lucide-react'
import { memo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { minutesToTime, toDateKey } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { useTranslation } from '../../ui/useTranslation'
import { nearestStart } from '../../views'
import type { DropTarget } from './listDrop'
import { gapHeightFor, spineColourAt } from './listRows'
import { useRowTarget } from './listTarget'
import { TimeLabel } from './SpineRow'

interface GapRowProps {
  fromMin: number
  toMin: number
  /** Only for the last gap of the day. */
  endOfDay: number | null
}

/** Free time, the higher the longer it is. What is dropped here begins where the finger is. */
export const GapRow = memo(function GapRow({ fromMin, toMin, endOfDay }: GapRowProps) {
  const { t } = useTranslation()
  const { formatTime, selectedDate } = useAppContext()
  const { openSlotMenu } = useFeatureContext()
  // The start minute identifies the gap, the same one that data-gap-from carries.
  const target = useRowTarget(({ gapFrom }) => gapFrom === fromMin)
  // Short gaps have no room for words: the dashed spine shows from 30 minutes, the start time from
  // 45 and the free duration from 60. A gap of 50 has the line and the time.
  const length = toMin - fromMin
  const color = spineColourAt(Math.round((fromMin + toMin) / 2))
  const height = gapHeightFor(length)
  // An end of day at the very start of the gap doesn't count, one at its very end does. That also
  // keeps the length above 0 for the division below.
  const endsDay = endOfDay !== null && fromMin < endOfDay && endOfDay <= toMin
  // The part of the height above the end of the day. From 1200 to 1440 with the end at 1380 it is
  // 180 / 240 = 0.75, so the padding keeps the labels out of the lower quarter and 10 px more.
  const share = endsDay ? (endOfDay - fromMin) / length : 1
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: keys have the list of frames
    <div
      data-gap-from={fromMin}
      data-gap-to={toMin}
      onContextMenu={event => {
        const { top } = event.currentTarget.getBoundingClientRect()
        // The place of the pointer in the row, as a share of its height, becomes a minute. In a
        // gap from 600 to 720 that is 80 px high, 20 px down gives 600 + 0.25 * 120 = 630, which
        // nearestStart then adjusts.
        const minute = nearestStart(fromMin + ((event.clientY - top) / height) * length)
        openSlotMenu(event, toDateKey(selectedDate), minutesToTime(minute))
      }}
      className="relative flex items-center"
      // The gap's labels stay above those of the day's end.
      style={{ height, paddingBottom: endsDay ? (1 - share) * height + 10 : 0 }}
    >
      <TimeLabel color={color} isFaint>
        {length >= 45 && formatTime(minutesToTime(fromMin))}
      </TimeLabel>
      <span className="grid w-8 shrink-0 place-items-center">
        {length >= 30 && (
          <span className="absolute inset-y-0 left-[calc(4.5rem-1px)] w-0.5 bg-ground">
            <span
              className="absolute inset-0"
              style={{ background: `repeating-linear-gradient(${color} 0 4px, transparent 4px 9px)` }}
            />
          </span>
        )}
        {target && (
          <span
            className={`relative size-4 rounded-full ring-2 ring-surface ${target.isBlocked ? 'bg-red' : 'bg-green'}`}
          />
        )}
      </span>
      {target ? (
        <TargetPill {...target} />
      ) : (
        length >= 60 && (
          <span className="pl-3 text-sm text-soft">
            {t('mobileList.freeDuration', { duration: formatDuration(length, t) })}
          </span>
        )
      )}
      {endsDay && <EndOfDay minute={endOfDay} share={share} color={color} />}
    </div>
  )
})

/**
 * Also stands above the carried card. A blocked target shows the word instead of the time.
 */
export function TargetPill({ minute, isBlocked }: DropTarget) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  return (
    <span
      className={`block rounded-full px-2.5 text-sm font-semibold whitespace-nowrap ${isBlocked ? 'bg-red/15 text-red' : 'bg-green/15 text-green'}`}
    >
      {isBlocked ? t('common.blocked') : formatTime(minutesToTime(minute))}
    </span>
  )
}

/** Below it the spine has ended. */
function EndOfDay({ minute, share, color }: { minute: number; share: number; color: string }) {
  // The line is centred on share, and the strip of ground colour covers the dashed spine from
  // there down. An end past midnight is wrapped for display: 1470 % 1440 = 30, half past midnight.
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  return (
    <div className="pointer-events-none absolute inset-x-0 bottom-0" style={{ top: `${share * 100}%` }}>
      <span className="absolute inset-y-0 left-14 w-8 bg-ground" />
      <div className="absolute inset-x-0 top-0 flex -translate-y-1/2 items-center">
        <TimeLabel color={color}>{formatTime(minutesToTime(minute % 1440))}</TimeLabel>
        <hr className="ml-2 w-7 shrink-0" />
        <span className="flex items-center gap-1.5 px-2 text-sm text-soft">
          <Moon size={14} />
          {t('mobileList.endOfDayMessage')}
        </span>
        <hr className="mr-2 grow" />
      </div>
    </div>
  )
}

/** Two items that take the same time. */
export const OverlapRow = memo(function OverlapRow({ minutes }: { minutes: number }) {
  const { t } = useTranslation()
  return (
    <p className="h-5 pr-2 pl-22 text-center text-xs/5 text-soft">
      ↑ {t('mobileList.overlapDuration', { duration: formatDuration(minutes, t) })} ↓
    </p>
  )
})
