import { type ChangeEvent, type KeyboardEvent, useEffect, useRef } from 'react'
import { useCommands, useWatchableState, useWatchedPart } from '../core'
import { isComposing } from '../lib/composition'
import { extractTags } from '../lib/titleText'
import { listWriter } from './listWriter'
import { followNewIds, presentId } from './newIds'
import { applySuggestion, fragmentInUse } from './quickEntry/completion'
import { type InlineEdit, inlineChanges, startInlineEdit, typeInlineTitle } from './quickEntry/inlineEdit'
import type { Suggestion } from './quickEntry/suggestions'
import type { UsedFragment } from './quickEntry/titleMemory'
import type { Task, TaskId } from './records'
import { parseRecurringId } from './recurrence'
import { hasId, withDayTitle, withFields, withSeriesTitle, withTask } from './taskChanges'
import type { TasksInput } from './tasksInput'
import type { StartConflicts } from './useStartConflicts'
import { placeCaret, type SuggestionList } from './useSuggestionList'

/** Titles edited where they stand. The whole edit, with all that its notations change, is one step to undo. */
export function useInlineTitleEdit(
  input: TasksInput,
  { suggest, pressListKey, closeSuggestions }: SuggestionList,
  { getAdjustedTimeForImportedConflicts }: StartConflicts,
) {
  const { listsNow, changeLists } = input
  const { change, whenArrived } = listWriter(input)
  const [inlineEdit, setEdit] = useWatchableState<InlineEdit | null>(null)
  const editingTaskId = useWatchedPart(inlineEdit, edit => edit?.id ?? null)
  const editingInputRef = useRef<HTMLInputElement>(null)
  useEffect(() => followNewIds(() => setEdit(edit => edit && { ...edit, id: presentId(edit.id) })), [setEdit])

  const isInInbox = (id: TaskId) => listsNow().unscheduledTasks.some(hasId(id))

  /** A day of a series renames the series, which has no one date or time to set: there notations stay text. */
  const changeText = (text: string, used: UsedFragment | null) =>
    setEdit(present => present && typeInlineTitle(present, text, parseRecurringId(present.id) ? null : used))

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

  /** A typed time keeps clear of imported events. */
  function withFreeStart(task: Task): Task {
    const { id, startTime, duration, date } = task
    if (!startTime || !date) return task
    return { ...task, startTime: getAdjustedTimeForImportedConflicts(id, startTime, duration, date).adjustedStartTime }
  }

  /** `staysOpen`: the window is left, not the field. Notations end it all the same: what they set can take its card away. */
  function saveTaskTitle(staysOpen = false) {
    const present = setEdit.now()
    if (!staysOpen || present?.fragments.length) cancelEditingTask()
    if (!present?.text.trim() || present.text === present.title) return
    setEdit(edit => edit && { ...edit, title: edit.text })
    const changes = inlineChanges(present)
    const day = parseRecurringId(present.id)
    const changed = (task: Task) =>
      changes.startTime ? withFreeStart({ ...task, ...changes }) : { ...task, ...changes }
    whenArrived(present.id, () => {
      const series = listsNow().recurringTasks.find(hasId(day?.templateId))
      const rename = series && !input.isVisibleForUser(series) ? withDayTitle : withSeriesTitle
      const isKept = change(
        day
          ? rename(listsNow(), day.templateId, day.dateStr, changes.title)
          : withTask(listsNow(), present.id, changed),
      )
      // No step of its own: the one that can be undone is what took the task away.
      if (!isKept) changeLists(withFields(listsNow(), present.id, { title: changes.title }))
    })
    if (extractTags(changes.title).length) input.markOnboardingStep('hasUsedTags')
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
      if (event.key !== 'Enter') return
      // The field goes, and the key would press what gets its focus.
      event.preventDefault()
      saveTaskTitle()
    },
    applySuggestionForEdit: (suggestion: Suggestion) => chooseSuggestion(suggestion, false),
    saveTaskTitle,
    cancelEditingTask,
  })

  return { editingTaskId, inlineEdit, editingInputRef, ...commands }
}
