/*
 * Shows the task in progress as a bar in the tray window, fed by what the main window pushes over
 * the bridge. A click asks the main window to go to the task. The time helpers turn a start and a
 * duration into a short span.
 */
import { BookOpen } from 'lucide-react'
import { useEffect, useState } from 'react'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { desktopBridge, type TrayTask } from '../../platform/bridges'
import { useTranslation } from '../../ui/useTranslation'
import { openMainAt } from '../desktop/trayNavigation'

/** "9am", "1:30pm". */
function shortTime(minute: number): string {
  // The hour wraps at midnight: 23:30 plus 60 minutes is 1470, which gives hour 0 and reads
  // "12:30am".
  const [hour = 0, minutes = ''] = [Math.floor(minute / 60) % 24, minutesToTime(minute % 60).slice(3)]
  // Hours 0 and 12 both leave 0 after the modulo and are shown as 12.
  return `${hour % 12 || 12}${minutes === '00' ? '' : `:${minutes}`}${hour < 12 ? 'am' : 'pm'}`
}

export function shortTimeSpan(startTime: string, duration: number): string {
  const start = timeToMinutes(startTime)
  // 09:00 with 30 minutes gives "9am–9:30am"; without a duration only the start is shown.
  return duration > 0 ? `${shortTime(start)}–${shortTime(start + duration)}` : shortTime(start)
}

/** What runs now. It leads there. */
export function TrayCurrentTask() {
  const { t } = useTranslation()
  const [task, setTask] = useState<TrayTask | null>(null)
  // The subscription's return value is handed to React as the clean-up.
  useEffect(() => desktopBridge()?.onCurrentTask?.(setTask), [])
  if (!task) return null
  const { id, title, note, startTime, duration } = task
  // Undefined where the bridge offers no Obsidian access, and the note button is then left out.
  const openNote = desktopBridge()?.obsidian?.openNote
  return (
    <div className="flex bg-amber-400 text-black">
      <button
        type="button"
        title={title}
        onClick={() => openMainAt({ action: 'goto-task', taskId: id })}
        className="flex min-h-touch min-w-0 grow items-center px-3 text-left text-sm outline-black -outline-offset-2"
      >
        <span className="mr-2 size-2 shrink-0 rounded-full bg-black motion-safe:animate-pulse" />
        <span className="truncate font-medium">{t('app.nowRunning', { title })}</span>
        {startTime && <span className="shrink-0 whitespace-pre">{`  ·  ${shortTimeSpan(startTime, duration)}`}</span>}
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
