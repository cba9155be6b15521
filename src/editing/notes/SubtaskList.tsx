/*
 * Shows the subtasks of a task as rows to tick, rename and delete, with a field for a new one
 * below them. Changes go out through the operations and come back as new props; a row itself holds
 * no more than the title being typed and the one that the typing began with. A subtask that the
 * field below reports through `onStored` is handed back to that field and left out of the rows and
 * the count, so it doesn't stand there twice. A typed title is stored on Enter, on leaving the
 * field or as the row goes, while Escape and deleting drop it first.
 */
import { Check, X } from 'lucide-react'
import { memo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { formatDuration } from '../../lib/durationText'
import type { Subtask, Task } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { afterLeaving } from '../../ui/heldPress'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useTranslation } from '../../ui/useTranslation'
import { GenerateSubtasks } from './GenerateSubtasks'
import { isOwnEnter, NewSubtask } from './NewSubtask'
import type { NotesOperations } from './notesOperations'

interface SubtaskListProps {
  taskId: Task['id']
  subtasks: Subtask[] | undefined
  operations: NotesOperations
  /** Whether the task exists, so that a model can add to it. */
  canGenerate?: boolean
}

export const SubtaskList = memo(function SubtaskList(props: SubtaskListProps) {
  const { taskId, subtasks = [], operations, canGenerate } = props
  const { t } = useTranslation()
  const [halfTyped, setHalfTyped] = useState<Subtask>()
  // Looked up anew in each drawing, by id, since the stored subtask may have changed or been
  // deleted meanwhile. Once it is gone, or before there is one, this is undefined and the filter
  // below keeps all rows.
  const present = subtasks.find(({ id }) => id === halfTyped?.id)
  const rows = subtasks.filter(subtask => subtask !== present)
  // Counts without the subtask in the field: of three subtasks, one ticked and another still in
  // the field, the label shows (1/2).
  const done = rows.filter(subtask => subtask.completed).length
  const label = (
    <p className="mb-1 text-sm text-soft">
      {t('task.subtasks')} {rows.length > 0 && `(${done}/${rows.length})`}
    </p>
  )
  return (
    <section>
      {canGenerate ? <GenerateSubtasks taskId={taskId}>{label}</GenerateSubtasks> : label}
      <ul className="not-empty:mb-2">
        {rows.map(subtask => (
          <SubtaskRow key={subtask.id} taskId={taskId} subtask={subtask} operations={operations} />
        ))}
      </ul>
      <NewSubtask taskId={taskId} present={present} operations={operations} onStored={setHalfTyped} />
    </section>
  )
})

interface SubtaskRowProps {
  taskId: Task['id']
  subtask: Subtask
  operations: NotesOperations
}

const SubtaskRow = memo(function SubtaskRow({ taskId, subtask, operations }: SubtaskRowProps) {
  const { t } = useTranslation()
  const { id, title, completed, duration } = subtask
  // Null means that the title is shown as a button. An empty string is a field that has been
  // emptied and is still open, so the two must not be confused.
  const [newTitle, setNewTitle] = useState<string | null>(null)
  /** With which the typing began: somebody else may give it another one meanwhile. */
  const [formerTitle, setFormerTitle] = useState(title)
  const titleButton = useRef<HTMLButtonElement>(null)

  // Writes nothing when no field is open, when only spaces are left, or when the trimmed text is
  // the title that the typing began with. From 'pack', typing 'pack light ' stores 'pack light';
  // remembering that as the former title keeps a second call from writing it again.
  const store = () => {
    const typed = newTitle?.trim()
    if (!typed || typed === formerTitle) return
    operations.updateSubtaskTitle(taskId, id, typed)
    setFormerTitle(typed)
  }
  const rename = () => {
    store()
    setNewTitle(null)
  }
  // The title may have changed since the row was mounted, so both states start from the present
  // one.
  const beginEditing = () => {
    setFormerTitle(title)
    setNewTitle(title)
  }
  // Covers a row that goes while its field is open, with neither Enter nor blur before it.
  useBeforeGone(store)
  /** By a key: the focus stays at the title. */
  const endEditing = (end: () => void) => {
    // The title's button isn't in the document while the field stands in its place. It has to be
    // drawn at once, or the ref would be empty and the focus lost.
    flushSync(end)
    titleButton.current?.focus()
  }
  // Listens only while the field is open, and closes it without `store`, so the typed title is
  // dropped.
  useEscape(newTitle !== null, () => endEditing(() => setNewTitle(null)))

  return (
    <li className="group flex items-center">
      {/* biome-ignore lint/a11y/useSemanticElements: in the task form Space is taken, so Enter has to press it */}
      <button
        type="button"
        role="checkbox"
        aria-checked={completed}
        aria-label={`${t(completed ? 'task.markSubtaskIncomplete' : 'task.markSubtaskComplete')}${t('common.colon')}${title}`}
        onClick={() => operations.toggleSubtask(taskId, id)}
        className="grid size-9 shrink-0 place-items-center rounded-md -outline-offset-2 pointer-coarse:size-touch"
      >
        <span
          className={`grid size-5 place-items-center rounded-sm border ${completed ? 'border-accent bg-accent text-on-accent' : 'border-edge'}`}
        >
          {completed && <Check size={14} />}
        </span>
      </button>
      {newTitle === null ? (
        <button
          ref={titleButton}
          type="button"
          title={t('task.editSubtask')}
          className={`min-w-0 grow rounded-sm p-1 text-left wrap-anywhere ${completed ? 'text-soft line-through' : ''}`}
          onDoubleClick={beginEditing}
          onClick={event => {
            // Pressed by a key.
            if (!event.detail) beginEditing()
          }}
        >
          {title}
          {typeof duration === 'number' && <small className="text-soft"> · {formatDuration(duration, t)}</small>}
        </button>
      ) : (
        <input
          aria-label={t('task.editSubtask')}
          // biome-ignore lint/a11y/noAutofocus: it takes the place of the title that was pressed
          autoFocus
          value={newTitle}
          onChange={event => setNewTitle(event.target.value)}
          onBlur={event => afterLeaving(event, rename, store)}
          onKeyDown={event => isOwnEnter(event) && endEditing(rename)}
          className="min-h-9 min-w-0 grow field-frame px-2"
        />
      )}
      <button
        type="button"
        aria-label={`${t('task.deleteSubtask')}${t('common.colon')}${title}`}
        title={t('task.deleteSubtask')}
        onClick={({ currentTarget, detail }) => {
          // The neighbour is looked up and focused while this row still stands; afterwards it has
          // no siblings to ask. The following row comes first, then the one before it.
          const row = currentTarget.parentElement
          const next = row?.nextElementSibling ?? row?.previousElementSibling
          // After the last one, a key goes on in the field for the next; a finger wants no keyboard.
          const field = detail ? null : row?.closest('section')?.querySelector('input')
          // The delete button is the last child of its row, so pressing the key again deletes the
          // next subtask.
          const target = next?.querySelector<HTMLElement>('button:last-child') ?? field
          target?.focus()
          // Else what was typed would bring it back.
          flushSync(() => setNewTitle(null))
          // By now the row is drawn without a typed title, so `store` finds null if the row is
          // taken away during this call.
          operations.deleteSubtask(taskId, id)
        }}
        className="grid size-9 shrink-0 place-items-center rounded-md text-soft -outline-offset-2 hover:text-red pointer-coarse:size-touch desk:pointer-fine:opacity-0 desk:pointer-fine:group-hover:opacity-100 desk:pointer-fine:focus-visible:opacity-100"
      >
        <X size={16} />
      </button>
    </li>
  )
})
