/*
 * Lists the day's totals as pairs of name and figure, each with a coloured icon. The entries are
 * built as one array in display order, where a false stands for a figure that does not apply and
 * renders nothing. DialFooter passes the ref to measure the list's width and choose its layout by
 * it.
 */
import { BatteryCharging, CircleDashed, Focus, Frame, type LucideIcon, Moon, Repeat, Zap } from 'lucide-react'
import type { Ref } from 'react'
import { formatDuration } from '../../../lib/durationText'
import { formatPercent } from '../../../lib/localeText'
import { useLanguage } from '../../../ui/useLanguage'
import { useTranslation } from '../../../ui/useTranslation'
import type { buildDialBlocks } from '../dialBlocks'
import { dialColors } from './dialColors'

export interface LegendProps {
  /**
   * Taken from the return type of buildDialBlocks, so a renamed or retyped total shows up here as
   * a type error.
   */
  totals: Pick<
    ReturnType<typeof buildDialBlocks>,
    'effortMinutes' | 'restoreMinutes' | 'sleepMinutes' | 'unblockedMinutes'
  >
  focusMinutes: number
  routinesDone: number
  routineCount: number
  /**
   * Null leaves the entry out, while 0 is shown as a percentage.
   */
  framesPercent: number | null
  ref: Ref<HTMLDListElement>
  className: string
}

/** How the day is made up. */
export function Legend({
  totals,
  focusMinutes,
  routinesDone,
  routineCount,
  framesPercent,
  ref,
  className,
}: LegendProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const duration = (minutes: number) => formatDuration(minutes, t)
  // Effort and restore are listed even at zero. Sleep and unblocked time vanish only when null, so
  // zero minutes of sleep still appear; focus and routines vanish at zero. The label also serves
  // as the React key, so no two entries may share one.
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
    routineCount > 0 && [Repeat, dialColors.routines, t('dial.routines'), `${routinesDone}/${routineCount}`],
    framesPercent !== null && [Frame, dialColors.frames, t('dial.frames'), formatPercent(framesPercent, language)],
  ]
  return (
    <dl ref={ref} className={`w-max max-w-full gap-x-[1.7em] gap-y-1 text-white ${className}`}>
      {entries.map(
        entry =>
          entry && (
            // Where a line is too short for both, the name stands above its figure.
            <div
              key={entry[2]}
              className="relative flex min-w-0 flex-wrap content-center items-center gap-x-[0.57em] pl-[1.64em]"
            >
              <LegendIcon Icon={entry[0]} color={entry[1]} />
              <dt className="truncate text-[0.86em] text-white/50">{entry[2]}</dt>
              <dd className="tabular-nums">{entry[3]}</dd>
            </div>
          ),
      )}
    </dl>
  )
}

/**
 * Sits in the left padding of its entry, which must be positioned. Sizes are in em, so the icon
 * grows with the footer's text, and it is hidden from screen readers because the name says the
 * same.
 */
const LegendIcon = ({ Icon, color }: { Icon: LucideIcon; color: string }) => (
  <Icon size="1.07em" className="absolute inset-y-0 left-0 my-auto" style={{ color }} aria-hidden />
)
