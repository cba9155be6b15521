/*
 * Lists overdue tasks first and then one section for each day, for the narrow and the wide
 * schedule alike. The schedule object decides which days and tasks there are; this code only
 * limits how many rows are drawn and lays them out. The limit is one number shared by both parts,
 * spent on overdue tasks before days. Each day consists of a heading, which gets plain values so
 * it can be skipped on redraw, and its items.
 */
import { ChevronDown, Plus } from 'lucide-react'
import { memo } from 'react'
import { useAppContext } from '../../core'
import { SchedTaskRow } from '../../editing'
import { addDays, dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { cardKey } from '../../tasks'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { useReach } from '../../ui/useReach'
import { useTranslation } from '../../ui/useTranslation'
import { DayHeaderActions } from '../dayHeader/DayHeaderActions'
import { ScheduleDeadlineCard } from './ScheduleDeadlineCard'
import { ScheduleRoutineChips } from './ScheduleRoutineChips'
import { countRows, daysWithin, type ScheduleDay } from './scheduleModel'
import { daysPerStep, type Schedule } from './useScheduleList'

interface ScheduleDaysProps {
  schedule: Schedule
  /** For a wide list: longer dates, underlined. */
  isWide?: boolean
  /** The list ends with its dates. */
  isScoped?: boolean
}

/** What is overdue, and then day by day what is planned. */
export function ScheduleDays({ schedule, isWide, isScoped }: ScheduleDaysProps) {
  const { t } = useTranslation()
  const { overdueTasks, visibleDays, filtersActive, rescheduleToToday, showMoreDays } = schedule
  // Counts overdue tasks and the rows of the days together. With 5 overdue tasks and a reach of
  // 30, all 5 are drawn and the days get 25; with a reach of 3, two overdue tasks wait and the
  // days get −2.
  const reach = useReach(overdueTasks.length + countRows(visibleDays))
  const headingStyle = isWide ? 'border-b pb-1' : ''
  // The text for an empty list looks at the days alone, so it can stand beneath overdue tasks. The
  // button for more days stays even then, unless the list is scoped: a later day may have
  // something.
  return (
    <>
      {overdueTasks.length > 0 && (
        <section className="grid grid-cols-1 gap-2">
          <h2 className={`font-semibold text-gold ${headingStyle}`}>
            {t('common.overdue')} · {overdueTasks.length}
          </h2>
          {overdueTasks.slice(0, reach).map(task => (
            <SchedTaskRow key={cardKey(task)} task={task} showProject showOverdueDate onSchedule={rescheduleToToday} />
          ))}
        </section>
      )}
      {daysWithin(visibleDays, reach - overdueTasks.length).map(day => (
        <section key={day.dateStr} className="grid grid-cols-1 gap-2">
          <DayHeading dateStr={day.dateStr} isWide={isWide} className={headingStyle} />
          <DayItems day={day} />
        </section>
      ))}
      {visibleDays.length === 0 && (
        <p className="py-6 text-center text-soft">
          {t(filtersActive ? 'sched.noMatchingTasks' : 'sched.nothingScheduled')}
        </p>
      )}
      {!isScoped && (
        <Button look="text" className="justify-self-center" onClick={showMoreDays}>
          <ChevronDown size={18} />
          {t('sched.showMoreDays', { days: daysPerStep })}
        </Button>
      )}
    </>
  )
}

interface DayHeadingProps {
  dateStr: string
  isWide?: boolean
  className: string
}

/**
 * Its props are strings and a flag, so the memo spares the headings when only the reach grows. A
 * change in the context still redraws them.
 */
const DayHeading = memo(function DayHeading({ dateStr, isWide, className }: DayHeadingProps) {
  const { t } = useTranslation()
  const language = useLanguage()
  const { today, openNewTaskOn } = useAppContext()
  const date = formatDateForLocale(
    dayAtNoon(dateStr),
    { weekday: 'long', month: isWide ? 'long' : 'short', day: 'numeric' },
    language,
  )
  // Looked up by date key; for any day but today and tomorrow the result is undefined.
  const nearDays = { [today]: t('common.today'), [addDays(today, 1)]: t('common.tomorrow') }
  // Dropping the undefined entry leaves the date alone, without a stray dot. The array is new at
  // each render, so reversing it in place below is harmless. A narrow list puts the near word
  // first, as in Today · Mon 5, a wide one puts it last.
  const words = [nearDays[dateStr], date].filter(Boolean)
  return (
    <h2 className={`flex items-center gap-2 font-semibold ${dateStr === today ? 'text-accent' : ''} ${className}`}>
      {(isWide ? words.reverse() : words).join(' · ')}
      <DayHeaderActions dateStr={dateStr} size={isWide ? undefined : 12} />
      {isWide && (
        <IconButton
          label={t('sched.addTaskOnDate', { date: dateStr })}
          title={t('task.addTask')}
          onClick={() => openNewTaskOn(dateStr)}
          className="ml-auto"
        >
          <Plus size={18} />
        </IconButton>
      )}
    </h2>
  )
})

/**
 * Deadlines come before routines, and routines before planned tasks.
 */
function DayItems({ day: { dateStr, tasks, deadlineTasks } }: { day: ScheduleDay }) {
  const { t } = useTranslation()
  const { today, openNewTaskOn } = useAppContext()
  // Routine chips get no date, so they may stand only under today.
  const isToday = dateStr === today
  // The button for adding a task depends on planned tasks alone: a day that has only deadlines or
  // routines still shows it.
  return (
    <>
      {deadlineTasks.map(task => (
        <ScheduleDeadlineCard key={cardKey(task)} task={task} dateStr={dateStr} />
      ))}
      {isToday && <ScheduleRoutineChips />}
      {tasks.map(task => (
        <SchedTaskRow key={cardKey(task)} task={task} showProject />
      ))}
      {tasks.length === 0 && (
        <Button className="border-edge border-dashed bg-transparent text-soft" onClick={() => openNewTaskOn(dateStr)}>
          <Plus size={16} />
          {t('task.addTask')}
        </Button>
      )}
    </>
  )
}
