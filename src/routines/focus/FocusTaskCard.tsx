/*
 * Draws a task of the focus block as a card with its colour, title, times and notes. Its state
 * decides what can be done: an open task of the user's own has a button that completes it, an
 * imported event has none, and a completed one shows a check mark and hides its notes. Completing
 * goes through the feature context by the task's id.
 */
import { Check } from 'lucide-react'
import { useAppContext, useFeatureContext } from '../../core'
import { TaskNotesPanel } from '../../editing'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { taskColorHex } from '../../lib/taskColors'
import { displayTitle, titleWikiLinks } from '../../lib/titleText'
import { hasNotesContent, isImportedEvent, type Task } from '../../tasks'
import { Button } from '../../ui/Button'
import { useTranslation } from '../../ui/useTranslation'

/** One task of the block, with what is written about it. */
export function FocusTaskCard({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const { focusCompleteTask } = useFeatureContext()
  const { id, title, startTime, duration = 0, color, nativeCalendarColor, completed } = task
  // Wraps at midnight: 23:30 with 60 minutes is 1470, less 1440 is 30, so the end reads 00:30.
  // Without a duration the end equals the start. The times are shown only if there is a startTime.
  const end = minutesToTime((timeToMinutes(startTime) + duration) % 1440)
  // Links in the title count as well, so a task without written notes can still open the panel.
  const hasNotes = hasNotesContent(task) || titleWikiLinks(title).length > 0
  return (
    // What is done is no place to go on from by keys.
    <li data-row={completed ? undefined : ''} className={`rounded-lg bg-surface p-4 ${completed ? 'opacity-60' : ''}`}>
      <div className="flex items-center gap-3">
        <span
          className="size-2.5 shrink-0 rounded-full"
          style={{ backgroundColor: taskColorHex(color, nativeCalendarColor) }}
        />
        <div className="min-w-0 grow">
          <p className={`font-medium wrap-anywhere ${completed ? 'line-through' : ''}`}>{displayTitle(title)}</p>
          {startTime && (
            <p className="text-sm text-soft">
              {formatTime(startTime)} - {formatTime(end)}
            </p>
          )}
        </div>
        {completed && <Check size={20} aria-label={t('common.completed')} className="m-3 shrink-0 text-green" />}
        {!completed && !isImportedEvent(task) && (
          <Button onClick={() => focusCompleteTask(id)}>{t('focus.complete')}</Button>
        )}
      </div>
      {!completed && hasNotes && (
        <div className="mt-4">
          <TaskNotesPanel task={task} noAutoFocus />
        </div>
      )}
    </li>
  )
}
