/*
 * Renders the small buttons that stand beside a day's date. The star for key tasks looks after
 * itself; the note and focus buttons read the day's entry from context to choose full or half
 * opacity, and a press hands the date to a context setter.
 */
import { NotebookPen, Target } from 'lucide-react'
import { memo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dailyNoteText } from '../../tasks'
import { useTranslation } from '../../ui/useTranslation'
import { DayKeyTasksPopover } from './DayKeyTasksPopover'

/**
 * The icon gets no prop but its size, so memo spares it a redraw while the size stays the same.
 */
const NoteIcon = memo(NotebookPen)
const FocusIcon = memo(Target)

/** What follows a day's date wherever the planner shows one: its key tasks, its note and its focused work. */
export function DayHeaderActions({ dateStr, size = 14 }: { dateStr: string; size?: number }) {
  const { t } = useTranslation()
  const { dailyNotes, setDailyNotesModalDate } = useAppContext()
  const hasNote = Boolean(dailyNoteText(dailyNotes[dateStr]))
  const label = t('common.dailyNote')
  const { focusLog, setFocusLogModalDate } = useFeatureContext()
  // A day without a log entry counts as 0 minutes, the same as an entry of 0; its button is dimmed
  // but can still be pressed.
  const hasFocus = (focusLog[dateStr]?.totalMinutes ?? 0) > 0
  return (
    <span
      data-day-header-actions={dateStr}
      className="relative z-1 inline-flex items-center gap-2 has-aria-expanded:z-10 pointer-coarse:gap-[12px]"
    >
      <DayKeyTasksPopover dateStr={dateStr} size={size} />
      <button
        type="button"
        title={label}
        aria-label={label}
        data-day-note={hasNote ? 'present' : 'empty'}
        onClick={() => setDailyNotesModalDate(dateStr)}
        className={`relative after:absolute after:-inset-2 ${hasNote ? '' : 'opacity-50'}`}
      >
        <NoteIcon size={size} />
      </button>
      <button
        type="button"
        title={t('app.focusLog')}
        aria-label={t('app.focusLog')}
        data-day-focus={hasFocus ? 'present' : 'empty'}
        onClick={() => setFocusLogModalDate(dateStr)}
        className={`relative after:absolute after:-inset-2 ${hasFocus ? '' : 'opacity-50'}`}
      >
        <FocusIcon size={size} />
      </button>
    </span>
  )
}
