import { type ChangeEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { reportBusy, useCommands, useSharedState, useWatchableState } from '../core'
import type { EditedTask } from './editorSave'
import { applySuggestion, fragmentInUse } from './quickEntry/completion'
import {
  type DraftAction,
  firstDraft,
  hasUnsavedChanges,
  type NewTask,
  reduceDraft,
  type TitleChip,
} from './quickEntry/draft'
import type { Suggestion } from './quickEntry/suggestions'
import type { Task } from './records'
import { placeCaret, type SuggestionList } from './useSuggestionList'

interface OpenOptions {
  /** The task that the form will change; without one it makes a new task. */
  editing?: Task
  /** Something is in it already that exists nowhere else, such as a shared text. */
  isUnsaved?: boolean
}

/** The form that makes new tasks and edits existing ones, with everything it remembers while it is open. */
export function useNewTaskForm({ suggest, pressListKey, closeSuggestions }: SuggestionList) {
  const [taskDraft, setDraft] = useWatchableState(firstDraft)
  const [showAddTask, setShowAddTask] = useSharedState(false)
  const [mobileEditingTask, setMobileEditingTask] = useSharedState<EditedTask | null>(null)
  const [opened] = useState<{ editing: Task | null }>(() => ({ editing: null }))
  const newTaskInputRef = useRef<HTMLInputElement>(null)

  const dispatch = (action: DraftAction) => setDraft(reduceDraft(setDraft.now(), action))

  function setOpen(isOpen: boolean, editing: Task | null) {
    closeSuggestions()
    opened.editing = editing
    setMobileEditingTask(editing)
    setShowAddTask(isOpen)
  }

  function chooseSuggestion(suggestion: Suggestion, byKey: boolean) {
    const { title, caret, used } = applySuggestion(setDraft.now().newTask.title, suggestion, byKey)
    dispatch({ type: 'title', title, used, now: new Date() })
    closeSuggestions()
    placeCaret(newTaskInputRef.current, caret)
  }

  const commands = useCommands({
    /** The form's one way in. */
    openEditor(newTask: NewTask, { editing, isUnsaved }: OpenOptions = {}) {
      const draft = { ...newTask, notesDraftKey: crypto.randomUUID() }
      dispatch({ type: 'open', newTask: draft, isEditing: editing !== undefined, isUnsaved })
      setOpen(true, editing ?? null)
    },
    /** And its one way out. */
    closeEditor() {
      dispatch({ type: 'close' })
      setOpen(false, null)
    },
    /** The form and its task as they were when it opened. */
    openedWith: () => ({ form: setDraft.now().opened, task: opened.editing }),
    hasUnsavedForm: () =>
      setShowAddTask.now() && (hasUnsavedChanges(setDraft.now()) || setMobileEditingTask.now() !== opened.editing),
    setNewTask: (change: NewTask | ((newTask: NewTask) => NewTask)) =>
      dispatch({ type: 'change', change, now: new Date() }),

    handleNewTaskInputChange({ target }: ChangeEvent<HTMLInputElement>) {
      const { value: title, selectionStart } = target
      const inInbox = setDraft.now().newTask.openInInbox === true
      const suggestions = suggest(title, selectionStart ?? title.length, inInbox, 'newTask')
      dispatch({ type: 'title', title, used: fragmentInUse(title, suggestions), now: new Date() })
    },
    handleNewTaskInputKeyDown(event: KeyboardEvent<HTMLInputElement>) {
      const chosen = pressListKey(event, setDraft.now().newTask.title)
      if (chosen) chooseSuggestion(chosen, true)
    },
    applySuggestionForNewTask: (suggestion: Suggestion) => chooseSuggestion(suggestion, false),
    dismissNlChip(chip: TitleChip) {
      dispatch({ type: 'dismiss', chip, now: new Date() })
      newTaskInputRef.current?.focus()
    },
  })

  const { hasUnsavedForm } = commands
  useEffect(() => reportBusy(hasUnsavedForm), [hasUnsavedForm])

  return {
    /** Holds `newTask`. */
    taskDraft,
    showAddTask,
    mobileEditingTask,
    setMobileEditingTask,
    newTaskInputRef,
    ...commands,
  }
}

export type NewTaskForm = ReturnType<typeof useNewTaskForm>
