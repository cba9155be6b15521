import { type KeyboardEvent, type RefObject, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { isComposing } from '../../lib/composition'
import type { Subtask, Task } from '../../tasks'
import { afterLeaving } from '../../ui/heldPress'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useTranslation } from '../../ui/useTranslation'
import type { NotesOperations } from './notesOperations'

/** Enter in a field of the list is about the subtask, not about the form around it. */
export const isOwnEnter = (event: KeyboardEvent) => {
  if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return false
  event.preventDefault()
  event.stopPropagation()
  return true
}

/**
 * The half typed one. When its field gives way to one elsewhere, as in another layout, that goes on with it. The field knows
 * the subtask that was stored of it when the window was left.
 */
let begun: { taskId: Task['id']; title: string; field: RefObject<Subtask | undefined>; isInForm: boolean } | null = null

interface NewSubtaskProps {
  taskId: Task['id']
  operations: NotesOperations
  /** The subtask that the field goes on with, as it is now. */
  present: Subtask | undefined
  /** Hears which one that is. */
  onStored(subtask: Subtask | undefined): void
}

const isInForm = (input: RefObject<HTMLInputElement | null>) => Boolean(input.current?.form)

/** What was typed becomes a subtask by Enter, and also when the field or the window is left: no word is lost. */
export function NewSubtask({ taskId, present, operations, onStored }: NewSubtaskProps) {
  const { t } = useTranslation()
  const input = useRef<HTMLInputElement>(null)
  const field = useRef<Subtask>(undefined)
  const [title, setTitle] = useState('')
  useLayoutEffect(() => {
    if (title || begun?.field === field) begun = { taskId, title, field, isInForm: isInForm(input) }
  }, [taskId, title])
  const store = () => {
    if (begun?.field !== field) return
    const typed = title.trim()
    const stored = field.current
    if (!typed) {
      if (present) operations.deleteSubtask(taskId, present.id)
      field.current = undefined
    } else if (!stored) field.current = operations.addSubtask(taskId, typed)
    else if (typed !== stored.title || !present) {
      operations.updateSubtaskTitle(taskId, stored.id, typed)
      field.current = { ...stored, title: typed }
    }
    onStored(field.current)
  }
  const addTyped = () => {
    if (begun?.field !== field) return
    store()
    begun = null
    field.current = undefined
    onStored(undefined)
    setTitle('')
  }
  // The page is hidden, or the field has gone.
  useBeforeGone(() => (input.current ? store() : addTyped()))
  // While the window is not in front, only others change what was stored: then it is no longer this field's.
  useLayoutEffect(() => {
    const stored = field.current
    if (!stored || document.hasFocus()) return
    if (present?.title === stored.title && present.completed === stored.completed) return
    field.current = undefined
    onStored(undefined)
    setTitle(typed => (typed.trim() === stored.title ? '' : typed))
  }, [present, onStored])
  const goOn = useEffectEvent(() => {
    // The card's notes may be open beneath the form.
    if (begun?.taskId !== taskId || begun.isInForm !== isInForm(input)) return
    field.current = begun.field.current
    begun.field = field
    onStored(field.current)
    setTitle(begun.title)
    input.current?.focus()
  })
  useLayoutEffect(() => goOn(), [])
  return (
    <input
      ref={input}
      aria-label={t('task.addSubtask')}
      placeholder={t('task.subtaskPlaceholder')}
      value={title}
      onChange={event => setTitle(event.target.value)}
      onBlur={event => afterLeaving(event, addTyped, store)}
      onKeyDown={event => {
        if (!isOwnEnter(event)) return
        flushSync(addTyped)
        // The new row pushes it behind a phone's keyboard.
        event.currentTarget.scrollIntoView({ block: 'nearest' })
      }}
      className="min-h-touch w-full field-frame px-3"
    />
  )
}
