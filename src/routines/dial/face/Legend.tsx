import {
  BatteryCharging,
  CalendarRange,
  CircleDashed,
  Focus,
  Frame,
  type LucideIcon,
  Moon,
  Repeat,
  Zap,
} from 'lucide-react'
import { useTranslation } from 'react-i18next'
import { formatDuration } from '../../../lib/durationText'
import { plainTitle } from '../../../lib/titleText'
import type { buildDialBlocks } from '../dialBlocks'
import { dialColors, taskTone } from './dialColors'
import type { AllDayItem } from './useDialSelection'

interface LegendProps {
  totals: Pick<
    ReturnType<typeof buildDialBlocks>,
    'effortMinutes' | 'restoreMinutes' | 'sleepMinutes' | 'unblockedMinutes'
  >
  focusMinutes: number
  routines: { done: number; all: number }
  framesPercent: number | null
}

/** How the day is made up. */
export function Legend({ totals, focusMinutes, routines, framesPercent }: LegendProps) {
  const { t } = useTranslation()
  const duration = (minutes: number) => formatDuration(minutes, t)
  const entries: (false | [Icon: LucideIcon, color: string, label: string, value: string])[] = [
    [Zap, dialColors.effort, t('dial.effort'), duration(totals.effortMinutes)],
    [BatteryCharging, dialColors.restore, t('dial.restore'), duration(totals.restoreMinutes)],
    totals.sleepMinutes !== null && [Moon, dialColors.sleep, t('dial.sleep'), duration(totals.sleepMinutes)],
    totals.unblockedMinutes !== null && [
      CircleDashed,
      dialColors.unblocked,
      t('dial.unblocked'),
      duration(totals.unblockedMinutes),
    ],
    focusMinutes > 0 && [Focus, dialColors.focus, t('dial.focus'), duration(focusMinutes)],
    routines.all > 0 && [Repeat, dialColors.routines, t('dial.routines'), `${routines.done}/${routines.all}`],
    framesPercent !== null && [Frame, dialColors.frames, t('dial.frames'), `${framesPercent}%`],
  ]
  return (
    <dl className="flex flex-wrap justify-center gap-x-6 gap-y-1 text-white">
      {entries.map(
        entry =>
          entry && (
            <div key={entry[2]} className="flex items-center gap-2">
              <LegendIcon Icon={entry[0]} color={entry[1]} />
              <dt className="text-xs text-white/50">{entry[2]}</dt>
              <dd className="text-sm tabular-nums">{entry[3]}</dd>
            </div>
          ),
      )}
    </dl>
  )
}

const LegendIcon = ({ Icon, color }: { Icon: LucideIcon; color: string }) => (
  <Icon size={15} style={{ color }} aria-hidden />
)

interface AllDayStripProps {
  items: AllDayItem[]
  /** In pixels. */
  width: number
  isPortrait: boolean
  onOpen(item: AllDayItem): void
}

/** What belongs to the day, but to no hour. */
export function AllDayStrip({ items, width, isPortrait, onOpen }: AllDayStripProps) {
  const { t } = useTranslation()
  const room = width ? Math.max(1, Math.floor((width - 80) / 110)) * (isPortrait ? 2 : 1) : items.length
  const hidden = items.length - room
  return (
    <section className="flex flex-wrap items-center justify-center gap-x-4 gap-y-1 text-sm text-white">
      <h3 className="flex items-center gap-1.5 text-xs text-white/50">
        <CalendarRange size={15} aria-hidden />
        {t('task.allDay')}
      </h3>
      {items.slice(0, room).map(item => (
        <button
          key={item.id}
          type="button"
          onClick={() => onOpen(item)}
          className={`flex min-h-touch max-w-32 items-center gap-1.5 ${item.completed ? 'opacity-45' : ''}`}
        >
          <span className="size-2 shrink-0 rounded-full" style={{ backgroundColor: taskTone(item.colorHex) }} />
          <span className="truncate">{plainTitle(item.title)}</span>
        </button>
      ))}
      {hidden > 0 && (
        <span title={t('dial.allDayMore', { count: hidden })} className="text-xs text-white/50">
          +{hidden}
        </span>
      )}
    </section>
  )
}
