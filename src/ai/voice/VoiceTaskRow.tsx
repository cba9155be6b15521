/*
 * One understood task as a list row: its title and facts with buttons to edit and remove it, or
 * its fields while `isEditing` is true. The row keeps no state about the task; what the fields
 * report goes straight to the parent, which passes the changed task back. `TaskFacts` follows the
 * rules by which the task will be stored, so the user sees before agreeing what will be left out.
 */
import { Pencil, Repeat, X } from 'lucide-react'
import { useRef } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext } from '../../core'
import { firstDateOf, priorities } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { TitleText } from '../../ui/TitleText'
import { useTranslation } from '../../ui/useTranslation'
import { hasUrgency } from './apply/applySpoken'
import { useDayText } from './useDayText'
import { VoiceTaskFields } from './VoiceTaskFields'
import type { ParsedVoiceTask } from './voiceTypes'

interface VoiceTaskRowProps {
  task: ParsedVoiceTask
  isEditing: boolean
  setEditing(isEditing: boolean): void
  /**
   * Carries only the changed fields, not a whole task.
   */
  onChange(change: Partial<ParsedVoiceTask>): void
  onRemove(): void
}

export function VoiceTaskRow({ task, isEditing, setEditing, onChange, onRemove }: VoiceTaskRowProps) {
  const { t } = useTranslation()
  const { title } = task
  // Empty while the fields are open, since the button is not drawn then.
  const editButton = useRef<HTMLButtonElement>(null)
  return (
    <li data-row className="flex items-start py-1 pr-1 pl-3">
      {isEditing ? (
        <VoiceTaskFields
          task={task}
          onChange={onChange}
          onDone={() => {
            // Drawn at once, because the edit button exists only after the fields have gone. With
            // an ordinary update the ref would still be null on the next line, and the focus would
            // not move.
            flushSync(() => setEditing(false))
            // Else the focus would come to whatever stands where the pressed button stood, and that removes the task.
            editButton.current?.focus()
          }}
        />
      ) : (
        <>
          <div className="min-w-0 grow py-2 wrap-anywhere">
            <p className="font-medium">
              <TitleText title={title} />
            </p>
            <TaskFacts task={task} />
          </div>
          <IconButton
            ref={editButton}
            label={`${t('common.edit')}${t('common.colon')}${title}`}
            title={t('common.edit')}
            onClick={() => setEditing(true)}
          >
            <Pencil size={18} />
          </IconButton>
          <IconButton
            label={`${t('common.remove')}${t('common.colon')}${title}`}
            title={t('common.remove')}
            onClick={onRemove}
          >
            <X size={18} />
          </IconButton>
        </>
      )}
    </li>
  )
}

/**
 * Indexed by priority, so the order matters. The first entry is only a placeholder: `TaskFacts`
 * draws a priority only when it is above 0.
 */
const urgencyLooks = ['', 'text-accent', 'text-gold', 'text-red']

/** All that will be stored beside the title. */
function TaskFacts({ task }: { task: ParsedVoiceTask }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const dayText = useDayText()
  // Time and repetition are drawn only beside a date. A task with a time of 15:00 but no day shows
  // no time, only that it goes to the inbox, just as `madeOf` ignores both for its title list.
  const { tags, date, time, duration, priority, deadline, notes, recurrence, recurrenceDisplay } = task
  // The same test decides in `applySpoken` whether priority and deadline are kept. A task for
  // today at 15:00 shows neither, even if both were spoken.
  const isUrgent = hasUrgency(task)
  // "Every Monday", said on a Wednesday, begins on a Monday.
  const firstDate = date && recurrence ? firstDateOf(recurrence, date) : date
  return (
    <>
      <p className="flex flex-wrap gap-x-3 text-sm text-soft">
        {tags.map(tag => (
          <span key={tag} className="text-accent">
            #{tag}
          </span>
        ))}
        {firstDate && <span>{dayText(firstDate)}</span>}
        {date && time && <span>{formatTime(time)}</span>}
        <span>{t('voice.minutesShort', { count: duration })}</span>
        {date && recurrenceDisplay && (
          <span className="inline-flex items-center gap-1">
            <Repeat size={14} aria-hidden />
            {recurrenceDisplay}
          </span>
        )}
        {isUrgent && priority > 0 && (
          <span className={urgencyLooks[priority]}>
            {'!'.repeat(priority)} {t(priorities[priority].label)}
          </span>
        )}
        {isUrgent && deadline && <span>{t('task.deadlineWithDate', { date: dayText(deadline) })}</span>}
        {!date && <em>→ {t('common.toInbox')}</em>}
      </p>
      {notes && <p className="text-sm whitespace-pre-line text-soft">{notes}</p>}
    </>
  )
}
