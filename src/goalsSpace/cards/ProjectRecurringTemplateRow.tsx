/*
 * Shows one occurrence of a repeating task, chosen from the template by today's date, with its
 * title, time and state. Whether today is one of the task's days decides the left side: a button
 * to complete it, or a plain repeat icon. A press on the title opens the occurrence, not the
 * template, for editing. The row holds no state and draws again from the app context.
 */
import { Circle, CircleCheck, Repeat } from 'lucide-react'
import { useAppContext } from '../../core'
import { occurrenceToShow } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { expandRecurrence, type RecurringTask } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'

interface ProjectRecurringTemplateRowProps {
  template: RecurringTask
  projectHex: string
}

/** A repeating task of a project, as it stands today or on its next day. */
export function ProjectRecurringTemplateRow({ template, projectHex }: ProjectRecurringTemplateRowProps) {
  const { t } = useTranslation()
  const { today, toggleComplete, openMobileEditTask, formatTime } = useAppContext()
  // On other days than its own, what is changed would show nowhere.
  const occurrence = occurrenceToShow(template, dayAtNoon(today))
  // Expands the template over a range of a single day, today to today. An empty result means that
  // the occurrence shown belongs to another day, and so it cannot be ticked off here.
  const isToday = expandRecurrence(template, today, today).length > 0
  // Taken from the occurrence, since being completed belongs to one day and not to the whole
  // series. The toggle below uses the occurrence's id for the same reason.
  const { title, completed, isAllDay, startTime, duration } = occurrence
  // Falsy for an all-day task or one without a start, and then no time is drawn. Otherwise the
  // start and the duration are joined by a dot; a duration of 0 or none is filtered out, which
  // leaves the start alone.
  const time =
    !isAllDay &&
    startTime &&
    [formatTime(startTime), duration && t('common.durationMinutes', { minutes: duration })].filter(Boolean).join(' · ')
  return (
    <div
      className="flex items-center rounded-md border-l-3 bg-well pr-3 text-sm"
      style={{ borderLeftColor: projectHex }}
    >
      {isToday ? (
        <IconButton
          label={t(completed ? 'sched.markIncomplete' : 'sched.markComplete')}
          className="h-9 w-9 pointer-coarse:size-touch"
          onClick={() => toggleComplete(occurrence.id)}
        >
          {completed ? <CircleCheck size={17} className="text-green" /> : <Circle size={17} />}
        </IconButton>
      ) : (
        <span className="grid h-9 w-9 shrink-0 place-items-center text-soft">
          <Repeat size={15} />
        </span>
      )}
      <button
        type="button"
        title={t('common.edit')}
        onClick={() => openMobileEditTask(occurrence)}
        className={`min-h-9 pointer-coarse:min-h-touch min-w-0 grow py-1.5 text-left wrap-anywhere ${completed ? 'text-soft line-through' : ''}`}
      >
        <TitleText title={title} />
      </button>
      {time && <span className="shrink-0 text-xs text-soft">{time}</span>}
    </div>
  )
}
