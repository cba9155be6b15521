import { type SyntheticEvent, useState } from 'react'
import { useAppContext } from '../../core'
import { isImportedEvent, type Task } from '../../tasks'
import { NotesMarkup } from '../../ui/NotesMarkup'
import { useTranslation } from '../../ui/useTranslation'
import { NotesField } from './NotesField'
import type { NotesOperations } from './notesOperations'
import { SubtaskList } from './SubtaskList'
import { useTypedNotes } from './useTypedNotes'

interface TaskNotesPanelProps {
  task: Task
  /** Of a task that doesn't exist yet, whose notes stand in a form: each letter goes there at once. */
  draftOperations?: NotesOperations
  /** Hears of each text that is stored. */
  onNotesStored?(notes: string): void
  compact?: boolean
  noAutoFocus?: boolean
  /** Counted up to bring the focus into the notes. */
  focusNoteRequest?: number
  /** After Shift+Enter. */
  onNoteSaved?(): void
}

const stayHere = (event: SyntheticEvent) => event.stopPropagation()

/** The notes and subtasks of a task. */
export function TaskNotesPanel({
  task,
  draftOperations,
  onNotesStored,
  compact = true,
  ...notes
}: TaskNotesPanelProps) {
  const { t } = useTranslation()
  const app = useAppContext()
  const operations = draftOperations ?? app
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: presses only don't go on to what the panel belongs to
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div className="grid grid-cols-1 gap-3" onClick={stayHere} onDoubleClick={stayHere}>
      {task.imported && task.notes?.trim() && (
        <section>
          <p className="mb-1 text-sm text-soft">{t('task.calendarDescription')}</p>
          {/* biome-ignore lint/a11y/noNoninteractiveTabindex: it can be scrolled by keys */}
          <div tabIndex={0} className="max-h-40 overflow-y-auto wrap-anywhere">
            <NotesMarkup text={task.notes} />
          </div>
        </section>
      )}
      <OwnNotes
        key={task.id}
        label={t(task.imported ? 'task.yourNotes' : 'task.notes')}
        stored={(task.imported ? task.eventNote : task.notes) ?? ''}
        store={text => {
          operations.updateTaskNotes(task.id, text, task)
          onNotesStored?.(text)
        }}
        storesAtOnce={draftOperations !== undefined}
        className={compact ? 'min-h-18 resize-none not-supports-[field-sizing:content]:resize-y' : 'min-h-48 resize-y'}
        {...notes}
      />
      {!isImportedEvent(task) && <SubtaskList taskId={task.id} subtasks={task.subtasks} operations={operations} />}
    </div>
  )
}

interface OwnNotesProps extends Pick<TaskNotesPanelProps, 'noAutoFocus' | 'focusNoteRequest' | 'onNoteSaved'> {
  label: string
  stored: string
  store(text: string): void
  storesAtOnce: boolean
  className: string
}

function OwnNotes(props: OwnNotesProps) {
  const { label, stored, store, storesAtOnce, className, noAutoFocus, focusNoteRequest = 0, onNoteSaved } = props
  const { t } = useTranslation()
  const { text, setText, save } = useTypedNotes(stored, store, storesAtOnce)
  const [isEditing, setEditing] = useState(!stored)
  const [answeredRequest, setAnsweredRequest] = useState(focusNoteRequest)
  if (focusNoteRequest !== answeredRequest) {
    setAnsweredRequest(focusNoteRequest)
    setEditing(true)
  }
  return (
    <section>
      <p className="mb-1 text-sm text-soft">{label}</p>
      <NotesField
        label={label}
        placeholder={t('task.notesFormattingPlaceholder')}
        text={text}
        onChange={setText}
        isEditing={isEditing}
        onEdit={() => setEditing(true)}
        onLeave={save}
        onFinish={() => {
          save()
          if (text) setEditing(false)
          onNoteSaved?.()
        }}
        takesFocus={!noAutoFocus}
        focusRequest={answeredRequest}
        className={className}
      />
    </section>
  )
}
