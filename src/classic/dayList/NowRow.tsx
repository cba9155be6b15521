/*
 * Draws the line for the present in the day list: the clock time at the left, a red mark on the
 * spine, and a pill that counts down to the next item or shows the fallback text when there is
 * none.
 */
import { Clock } from 'lucide-react'
import { useAppContext } from '../../core'
import { minutesToTime } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { useTranslation } from '../../ui/useTranslation'
import { nameOf } from './itemLooks'
import type { ListItem } from './listItems'
import { SpineRow } from './SpineRow'

const red = 'var(--color-red)'

interface NowRowProps {
  now: number
  next: ListItem | undefined
  /** What is said when nothing comes next. */
  otherwise: string
}

/** The present moment while nothing runs, and what it is until. */
export function NowRow({ now, next, otherwise }: NowRowProps) {
  const { t } = useTranslation()
  const { use24HourClock } = useAppContext()
  // minutesToTime counts to 24 hours, so the 12-hour form takes just the minutes from it and works
  // out the hour itself. For 785 that is 13 % 12 = 1 and "05", so 1:05 with the afternoon suffix;
  // hours 0 and 12 both leave 0 and become 12.
  const time = use24HourClock
    ? minutesToTime(now)
    : `${Math.floor(now / 60) % 12 || 12}:${minutesToTime(now).slice(3)}${t(now < 720 ? 'common.amShort' : 'common.pmShort')}`
  return (
    <SpineRow
      time={<b>{time}</b>}
      color={red}
      mark={<Clock size={20} className="relative rounded-full bg-ground" style={{ color: red }} />}
      accent={red}
      className="min-h-10"
    >
      <p className={`rounded-full border-2 border-red px-3 text-sm/7 font-medium ${next ? 'truncate' : ''}`}>
        {next
          ? t('mobileList.untilNext', { duration: formatDuration(next.startMin - now, t), title: nameOf(next) })
          : otherwise}
      </p>
    </SpineRow>
  )
}
