/*
 * Sums up the coming day from `zelvoAhead` and the device's next alarm, but only when
 * `showsTomorrow` agrees. The current minute from the context drives it all: whether the card
 * shows, whether the alarm still counts, and which date a press opens, namely the day after that
 * minute at the first start time.
 */
import { AlarmClock, Clock } from 'lucide-react'
import { useAppContext } from '../../core'
import { addDays, toDateKey } from '../../lib/civilDate'
import { formatDuration } from '../../lib/durationText'
import { readNextAlarm } from '../../routines'
import { useTranslation } from '../../ui/useTranslation'
import { useClassic } from '../classicForm'
import { PanelCard } from './PanelCard'
import { alarmTime, showsTomorrow } from './panelRules'

/** A look at tomorrow, once today is done or late. It leads there. */
export function TomorrowCard() {
  const { t } = useTranslation()
  const { todayAgenda, agendaNowMarker, zelvoAhead, thisMinute, formatTime } = useAppContext()
  const { places } = useClassic()
  // True from 19:00, or earlier when the marker is inside no task and stands after the last agenda
  // item. At noon, with two items and the marker after index 0, 0 >= 1 fails and the card stays
  // away.
  if (!showsTomorrow(todayAgenda, agendaNowMarker, thisMinute)) return null
  // `isEmpty` adds a line but hides none: the others have conditions of their own, so an alarm can
  // stand below it.
  const { dayLabel, isEmpty, firstStartTime, taskCount, eventCount, deadlineCount, committedMinutes } = zelvoAhead
  // Read again at each render. Null when no alarm is set, when it is past, or when it rings later
  // than tomorrow.
  const alarm = alarmTime(readNextAlarm(), thisMinute)
  return (
    <PanelCard
      title={
        <>
          <em>ZELVO</em>ahead <span className="font-normal text-soft">— {dayLabel}</span>
        </>
      }
      openLabel={`${t('common.tomorrow')}${t('common.comma')}${dayLabel}`}
      onOpen={() => places.goToMoment(addDays(toDateKey(thisMinute), 1), firstStartTime)}
    >
      <div className="text-xs/6 text-soft">
        {isEmpty && <em>{t('app.tomorrowWideOpen')}</em>}
        {alarm && (
          <p className="flex items-center gap-1.5">
            <AlarmClock size={14} />
            {t('app.alarmAt')} {formatTime(alarm)}
          </p>
        )}
        {firstStartTime && (
          <p className="flex items-center gap-1.5">
            <Clock size={14} />
            {t('app.dayStartsAt')} {formatTime(firstStartTime)}
          </p>
        )}
        <p className="flex flex-wrap items-center gap-x-3 empty:hidden">
          {taskCount > 0 && <span>{t('zelvo.taskCount', { count: taskCount })}</span>}
          {eventCount > 0 && <span>{t('zelvo.eventCount', { count: eventCount })}</span>}
          {deadlineCount > 0 && <span className="text-gold">{t('zelvo.deadlineCount', { count: deadlineCount })}</span>}
          {committedMinutes > 0 && (
            <span className="rounded-full bg-well px-2 leading-5">
              {t('zelvo.committedDuration', { duration: formatDuration(committedMinutes, t) })}
            </span>
          )}
        </p>
      </div>
    </PanelCard>
  )
}
