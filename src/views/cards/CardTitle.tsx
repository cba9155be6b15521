import { useEffect } from 'react'
import { useAppContext, useAppPart, useWatchedPart } from '../../core'
import { TitleInput } from '../../editing'
import { cardKey, type Task, type TaskId } from '../../tasks'
import { useEscape } from '../../ui/escapeStack'
import { afterLeaving } from '../../ui/heldPress'
import { fieldsOf } from '../../ui/lostField'
import { TitleText } from '../../ui/TitleText'
import { useFingers } from './useFingers'

interface CardTitleProps {
  task: Task
  /** Under the pointer. */
  hint?: string
  /** Over as many lines as it needs, instead of one that is cut off. */
  isWrapped?: boolean
  tags?: 'marked' | 'hidden'
  /** Off on the second card of a task: only one of them can hold the field. */
  holdsField?: boolean
  /** Also where fingers move the cards. */
  isAlwaysEditable?: boolean
}

/** The title of a card. With a mouse, a double click makes it a field. */
export function CardTitle({ task, hint, isWrapped, tags, holdsField = true, isAlwaysEditable }: CardTitleProps) {
  const { startEditingTask } = useAppContext()
  const isEdited = useAppPart(app => app.editingTaskId === task.id)
  const isEditable = (!useFingers() || isAlwaysEditable) && !task.imported
  if (isEditable && holdsField && isEdited) return <TitleEditor owner={cardKey(task)} />
  const words = <TitleText title={task.title} tags={tags} />
  return (
    <p
      title={hint}
      className={`${isWrapped ? 'overflow-x-clip text-ellipsis hyphens-auto' : 'truncate'} ${task.isTaskCalendar ? 'font-bold' : 'font-semibold'} ${task.completed ? 'line-through' : ''}`}
    >
      {isEditable ? (
        // Beside the words, a press is one on the card.
        // biome-ignore lint/a11y/noStaticElementInteractions: by keys, Enter opens the form
        <span
          data-double-tap
          onDoubleClick={event => {
            event.stopPropagation()
            startEditingTask(task)
          }}
          className="cursor-text"
        >
          {words}
        </span>
      ) : (
        words
      )}
    </p>
  )
}

/** A field that is drawn away, or whose page ends, hears of no blur. What it holds is kept all the same. */
function useKeptTitle() {
  const { editingInputRef, saveTaskTitle } = useAppContext()
  useEffect(() => {
    const listening = new AbortController()
    document.addEventListener('visibilitychange', () => saveTaskTitle(true), listening)
    window.addEventListener('pagehide', () => saveTaskTitle(), listening)
    return () => {
      listening.abort()
      // Unless the field has only moved to another card.
      queueMicrotask(() => editingInputRef.current || saveTaskTitle())
    }
  }, [editingInputRef, saveTaskTitle])
}

function TitleEditor({ owner }: { owner: TaskId }) {
  const { inlineEdit, editingInputRef, handleEditInputChange, handleEditKeyDown } = useAppContext()
  const { applySuggestionForEdit, saveTaskTitle, cancelEditingTask } = useAppContext()
  const editingTaskText = useWatchedPart(inlineEdit, edit => edit?.text ?? '')
  useEscape(true, cancelEditingTask)
  useKeptTitle()
  return (
    // The suggestions below the field don't take the white of the card.
    <div className="flow-root min-w-24 text-ink" {...fieldsOf(owner)}>
      <TitleInput
        context="editing"
        onComplete={applySuggestionForEdit}
        ref={editingInputRef}
        value={editingTaskText}
        onChange={handleEditInputChange}
        onKeyDown={handleEditKeyDown}
        onBlur={event => afterLeaving(event, saveTaskTitle, () => saveTaskTitle(true))}
        onClick={event => event.stopPropagation()}
        onTouchStart={event => event.stopPropagation()}
        className="block w-full rounded-sm bg-surface px-1 select-text"
      />
    </div>
  )
}
