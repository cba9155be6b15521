import { type ChangeEvent, type KeyboardEvent, useRef } from 'react'
import { useCommands, useSharedState } from '../core'
import { isComposing } from '../lib/composition'
import { extractTags } from '../lib/titleText'
import { listWriter } from './listWriter'
import { applySuggestion, fragmentInUse } from './quickEntry/completion'
import { type InlineEdit, inlineTitle, startInlineEdit, typeInlineTitle } from './quickEntry/inlineEdit'
import type { Suggestion } from './quickEntry/suggestions'
import type { UsedFragment } from './quickEntry/titleMemory'
import type { Task, TaskId } from './records'
import { parseRecurringId } from './recurrence'
import { hasId, type ListChanges, withSeries, withTask } from './taskChanges'
import type { TasksInput } from './tasksInput'
import type { StartConflicts } from './useStartConflicts'
import { placeCaret, type SuggestionList } from './useSuggestionList'

const editedFields = ['title', 'date', 'startTime', 'isAllDay', 'duration', 'deadline', 'priority'] as const
const pickEdited = (task: Task): Partial<Task> => Object.fromEntries(editedFields.map(name => [name, task[name]]))

/** Titles edited where they stand. Notations change the task at once; the whole edit is one step to undo. */
export function useInlineTitleEdit(
  input: TasksInput,
  { suggest, pressListKey, closeSuggestions }: SuggestionList,
  { getAdjustedTimeForImportedConflicts }: StartConflicts,
) {
  const { lists, write, change } = listWriter(input)
  const [edit, setEdit] = useSharedState<InlineEdit | null>(null)
  const editingInputRef = useRef<HTMLInputElement>(null)

  const isInInbox = (id: TaskId) => lists().unscheduledTasks.some(hasId(id))
  const taskOf = (id: TaskId) => [...lists().tasks, ...lists().unscheduledTasks].find(hasId(id))

  /** The edit goes on after its entry is made, so the entry knows by itself what it takes back. */
  function pushEditStep(before: Task) {
    let other = pickEdited(before)
    const exchange = () => {
      const present = taskOf(before.id)
      const fields = other
      if (present) other = pickEdited(present)
      return { ok: write(withTask(lists(), before.id, task => ({ ...task, ...fields }))) }
    }
    input.pushUndoAction({ undo: exchange, redo: exchange })
  }

  /** A typed time keeps clear of imported events. */
  function settled(used: UsedFragment | null, { id, duration, date }: Task): UsedFragment | null {
    const startTime = used?.fields.startTime
    if (!startTime || !date) return used
    const { adjustedStartTime } = getAdjustedTimeForImportedConflicts(id, startTime, duration, date)
    return { ...used, fields: { ...used.fields, startTime: adjustedStartTime } }
  }

  function changeText(text: string, used: UsedFragment | null) {
    const present = setEdit.now()
    if (!present) return
    const task = taskOf(present.id)
    const typed = typeInlineTitle(present, text, task ? settled(used, task) : null, task)
    if (task && typed.changes) {
      if (!present.hasWritten) pushEditStep(task)
      write(withTask(lists(), task.id, () => ({ ...task, ...typed.changes })))
    }
    setEdit(typed.edit)
  }

  function chooseSuggestion(suggestion: Suggestion, byKey: boolean) {
    const { title, caret, used } = applySuggestion(setEdit.now()?.text ?? '', suggestion, byKey)
    changeText(title, used)
    closeSuggestions()
    placeCaret(editingInputRef.current, caret)
  }

  function cancelEditingTask() {
    setEdit(null)
    closeSuggestions()
  }

  function saveTaskTitle() {
    const present = setEdit.now()
    cancelEditingTask()
    if (!present?.text.trim()) return
    const { id, hasWritten } = present
    const title = inlineTitle(present)
    const occurrence = parseRecurringId(id)
    const changes: ListChanges = occurrence
      ? withSeries(lists(), occurrence.templateId, template => ({ ...template, title }))
      : withTask(lists(), id, task => ({ ...task, title }))
    if (hasWritten) write(changes)
    else change(changes)
    if (extractTags(title).length) input.markOnboardingStep('hasUsedTags')
  }

  const commands = useCommands({
    startEditingTask(task: Task) {
      if (task.imported) return
      closeSuggestions()
      setEdit(startInlineEdit(task))
    },
    handleEditInputChange({ target }: ChangeEvent<HTMLInputElement>) {
      const { value: text, selectionStart } = target
      const id = setEdit.now()?.id
      if (id === undefined) return
      const suggestions = suggest(text, selectionStart ?? text.length, isInInbox(id), 'editing')
      changeText(text, fragmentInUse(text, suggestions))
    },
    handleEditKeyDown(event: KeyboardEvent<HTMLInputElement>) {
      const chosen = pressListKey(event, setEdit.now()?.text ?? '')
      if (chosen) chooseSuggestion(chosen, true)
      if (event.defaultPrevented || isComposing(event.nativeEvent)) return
      if (event.key === 'Enter') saveTaskTitle()
    },
    applySuggestionForEdit: (suggestion: Suggestion) => chooseSuggestion(suggestion, false),
    saveTaskTitle,
    cancelEditingTask,
  })

  return { editingTaskId: edit?.id ?? null, editingTaskText: edit?.text ?? '', editingInputRef, ...commands }
}
