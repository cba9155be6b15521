/*
 * Shows a task under the day of its deadline and lets the user give it a time there. A press
 * anywhere on the card opens a time picker, and the picked time is sent with the task's id and the
 * card's date to scheduleDeadlineTaskAt. The card keeps only whether the picker is open.
 */
import { Clock } from 'lucide-react'
import { useState } from 'react'
import { useAppContext } from '../../core'
import { TimePickerDialog } from '../../editing'
import { taskColorHex } from '../../lib/taskColors'
import type { Task } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'

/** An inbox task on the day on which it is due; with a time it becomes part of that day. */
export function ScheduleDeadlineCard({ task, dateStr }: { task: Task; dateStr: string }) {
  const { t } = useTranslation()
  const { scheduleDeadlineTaskAt, isTablet, use24HourClock } = useAppContext()
  const [isPicking, setPicking] = useState(false)
  // The icon button's after layer stretches over the nearest positioned ancestor, so the card has
  // to stay relative for the whole of it to react. A completed task has no button and can't be
  // scheduled from here. Boolean around the duration matters: a bare 0 would be printed as text.
  return (
    <div
      className={`relative flex items-center rounded-md border border-l-4 border-edge border-dashed ${task.completed ? 'opacity-55' : 'hover:bg-well'}`}
      style={{ borderLeftColor: taskColorHex(task.color), borderLeftStyle: 'solid' }}
    >
      {/* Only its links lie above the button, which covers the card. */}
      <div className="pointer-events-none relative z-1 min-w-0 grow px-3 py-1.5 [&_a]:pointer-events-auto">
        <p className={`wrap-anywhere ${task.completed ? 'line-through' : ''}`}>
          <TitleText title={task.title} tags="hidden" />
        </p>
        <p className="flex gap-2 text-sm text-soft">
          <span className="text-red">{t('sched.deadline')}</span>
          {Boolean(task.duration) && t('common.durationMinutes', { minutes: task.duration })}
        </p>
      </div>
      {!task.completed && (
        <IconButton
          label={t('sched.deadlineTapToSchedule')}
          onClick={() => setPicking(true)}
          className="after:absolute after:inset-0 hover:bg-transparent!"
        >
          <Clock size={18} />
        </IconButton>
      )}
      {isPicking && (
        <TimePickerDialog
          value="09:00"
          onChange={time => scheduleDeadlineTaskAt(task.id, dateStr, time)}
          onClose={() => setPicking(false)}
          isTablet={isTablet}
          use24HourClock={use24HourClock}
        />
      )}
    </div>
  )
}
