import { useAppContext } from '../../core'
import { TitleInput } from '../../editing'
import type { Task } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { TitleText } from '../../ui/TitleText'
import { useFingers } from './useFingers'

interface CardTitleProps {
  task: Task
  /** Under the pointer. */
  hint?: string
  /** Over as many lines as it needs, instead of one that is cut off. */
  isWrapped?: boolean
  tags?: 'marked' | 'hidden'
  /** The task's other card is in use, and shows the field. */
  hasTwinInUse?: boolean
  /** Also where fingers move the cards. */
  isAlwaysEditable?: boolean
}

/** The title of a card. With a mouse, a double click makes it a field. */
export function CardTitle({ task, hint, isWrapped, tags, hasTwinInUse, isAlwaysEditable }: CardTitleProps) {
  const { editingTaskId, startEditingTask } = useAppContext()
  const isEditable = (!useFingers() || isAlwaysEditable) && !task.imported
  if (isEditable && editingTaskId === task.id && !hasTwinInUse) return <TitleEditor />
  return (
    <p
      title={hint}
      className={`${isWrapped ? 'hyphens-auto' : 'truncate'} ${task.isTaskCalendar ? 'font-bold' : 'font-semibold'} ${task.completed ? 'line-through' : ''} ${isEditable ? 'cursor-text' : ''}`}
      onDoubleClick={event => {
        if (!isEditable) return
        event.stopPropagation()
        startEditingTask(task)
      }}
    >
      <TitleText title={task.title} tags={tags} />
    </p>
  )
}

function TitleEditor() {
  const { editingTaskText, editingInputRef, handleEditInputChange, handleEditKeyDown } = useAppContext()
  const { applySuggestionForEdit, saveTaskTitle, cancelEditingTask } = useAppContext()
  useEscape(true, cancelEditingTask)
  return (
    <TitleInput
      context="editing"
      onComplete={applySuggestionForEdit}
      ref={editingInputRef}
      value={editingTaskText}
      onChange={handleEditInputChange}
      onKeyDown={handleEditKeyDown}
      onBlur={saveTaskTitle}
      onClick={event => event.stopPropagation()}
      onTouchStart={event => event.stopPropagation()}
      className="block w-full rounded-sm bg-surface px-1 text-ink select-text"
    />
  )
}
