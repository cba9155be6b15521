/*
 * Shows the running task from what the desktop bridge reports, and draws nothing before a task has
 * come or where there is no bridge. Reported tasks go straight into the state, and a press on the
 * label passes the task's id to `openMainAt`. The second button needs both a note on the task and
 * a bridge that can open it.
 */
import { BookOpen } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useTranslation } from 'react-i18next'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { desktopBridge, type TrayTask } from '../../platform/bridges'
import { openMainAt } from '../companion/trayNavigation'

/** "9am", "1:30pm". */
function shortTime(minute: number): string {
  // Wraps at midnight: 23:30 plus 60 minutes is minute 1470, so the hour is 24 % 24 = 0 and the
  // text "12:30am". Full hours drop their minutes.
  const [hour = 0, minutes = ''] = [Math.floor(minute / 60) % 24, minutesToTime(minute % 60).slice(3)]
  return `${hour % 12 || 12}${minutes === '00' ? '' : `:${minutes}`}${hour < 12 ? 'am' : 'pm'}`
}

export function currentTaskLabel({ title, startTime, duration }: Pick<TrayTask, 'title' | 'startTime' | 'duration'>) {
  if (!startTime) return `Now: ${title}`
  const start = timeToMinutes(startTime)
  // A task without a length shows its start alone.
  const end = duration > 0 ? `–${shortTime(start + duration)}` : ''
  return `Now: ${title}  ·  ${shortTime(start)}${end}`
}

/** What runs now. It leads there. */
export function TrayCurrentTask() {
  const { t } = useTranslation()
  const [task, setTask] = useState<TrayTask | null>(null)
  // Whatever the subscription returns becomes the effect's cleanup; without a bridge that is
  // undefined.
  useEffect(() => desktopBridge()?.onCurrentTask?.(setTask), [])
  if (!task) return null
  const { id, note } = task
  const openNote = desktopBridge()?.obsidian?.openNote
  return (
    <div className="flex bg-amber-400 text-black">
      <button
        type="button"
        onClick={() => openMainAt({ action: 'goto-task', taskId: id })}
        className="flex min-h-touch min-w-0 grow items-center gap-2 px-4 text-left outline-black -outline-offset-2"
      >
        <span className="size-2 shrink-0 rounded-full bg-black motion-safe:animate-pulse" />
        <span className="truncate whitespace-pre">{currentTaskLabel(task)}</span>
      </button>
      {note && openNote && (
        <button
          type="button"
          aria-label={t('task.openWikiNoteInObsidian', { name: note })}
          title={t('task.openWikiNoteInObsidian', { name: note })}
          onClick={() => openNote(note)}
          className="grid size-touch shrink-0 place-items-center outline-black -outline-offset-2"
        >
          <BookOpen size={18} />
        </button>
      )}
    </div>
  )
}
