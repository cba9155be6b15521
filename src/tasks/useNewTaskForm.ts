import { type ChangeEvent, type KeyboardEvent, useEffect, useRef, useState } from 'react'
import { reportBusy, useCommands, useSharedState, useUnsentKey, useWatchableState } from '../core'
import { nextQuarterHour, toDateKey } from '../lib/civilDate'
import { useBeforeGone } from '../ui/useBeforeGone'
import { useLanguage } from '../ui/useLanguage'
import { useTypingPause } from '../ui/useTypingPause'
import type { EditedTask } from './editorSave'
import { applySuggestion, fragmentInUse } from './quickEntry/completion'
import {
  type DraftAction,
  type DraftState,
  firstDraft,
  hasUnsavedChanges,
  type NewTask,
  reduceDraft,
  type TitleChip,
} from './quickEntry/draft'
import { fetchOwnReader } from './quickEntry/ownReader'
import type { Suggestion } from './quickEntry/suggestions'
import { emptyMemory } from './quickEntry/titleMemory'
import type { Task } from './records'
import { forgetTyped, hasPlan, keepTyped, type Typed, typedEarlier, writtenOver } from './typedEarlier'
import { placeCaret, type SuggestionList } from './useSuggestionList'

interface OpenOptions {
  /** The task that the form will change; without one it makes a new task. */
  editing?: Task
  /** The form opens with something that exists nowhere else, such as a shared text. */
  isUnsaved?: boolean
}

/** What the form opened with of an earlier time. */
interface LeftOver {
  draft: DraftState
  /** It has a day or an hour. */
  isPlanned: boolean
}

/** The form that makes new tasks and edits existing ones, with everything it remembers while it is open. */
export function useNewTaskForm({ suggest, pressListKey, closeSuggestions }: SuggestionList) {
  const [taskDraft, setDraft] = useWatchableState(firstDraft)
  const [showAddTask, setShowAddTask] = useSharedState(false)
  const [mobileEditingTask, setMobileEditingTask] = useSharedState<EditedTask | null>(null)
  const [opened] = useState(() => ({ newTask: firstDraft.newTask, editing: null as Task | null }))
  const [leftOver, setLeftOver] = useSharedState<LeftOver | null>(null)
  const typedKey = useUnsentKey('taskForm')
  const newTaskInputRef = useRef<HTMLInputElement>(null)

  const dispatch = (action: DraftAction) => setDraft(reduceDraft(setDraft.now(), action))

  const language = useLanguage()
  useEffect(() => {
    fetchOwnReader(language)
      .then(isNew => {
        const draft = setDraft.now()
        const { title } = draft.newTask
        // It was typed before its language was here. What the form has opened with isn't read.
        const isTyped = draft.memory !== emptyMemory
        if (isNew && isTyped) setDraft(reduceDraft(draft, { type: 'title', title, used: null, now: new Date() }))
      })
      .catch(error => console.warn('Only the tags of titles are read for now:', error))
  }, [language, setDraft])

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

  function close() {
    dispatch({ type: 'close' })
    setOpen(false, null)
  }

  /** Opens the form with what was typed for it already. */
  function openWith(typed: Typed | null, { editing, isUnsaved }: OpenOptions = {}) {
    const { begun, dismissed, nlFragments = [], day = '', ...words } = typed ?? {}
    const draft = { ...opened.newTask, ...begun, nlFragments, notesDraftKey: crypto.randomUUID() }
    // A day that is over is read anew.
    const memory =
      day >= toDateKey(new Date()) ? { ...emptyMemory, day: { title: words.title ?? '', day } } : emptyMemory
    dispatch({ type: 'open', newTask: draft, isEditing: editing !== undefined, isUnsaved, dismissed, memory })
    if (typed) {
      dispatch({ type: 'change', change: { ...draft, ...words }, now: new Date() })
      // Notations such as "@friday" are read only as they are typed.
      const { title, openInInbox = false } = setDraft.now().newTask
      for (const text of nlFragments) {
        const used = fragmentInUse(text, suggest(text, text.length, openInInbox, 'newTask'))
        dispatch({ type: 'title', title, used, now: new Date() })
      }
      // By now the title has been read, and what was chosen comes before its words.
      dispatch({ type: 'change', change: task => ({ ...task, ...words }), now: new Date() })
    }
    setOpen(true, editing ?? null)
  }

  const commands = useCommands({
    /** The form's one way in. */
    openEditor(newTask: NewTask, options: OpenOptions = {}) {
      // A notice above the open form may lead to another task.
      keepOpen()
      // Late in the evening, a task for today belongs to tomorrow.
      opened.newTask = { ...newTask, openedOn: nextQuarterHour(new Date()).date }
      const typed = options.isUnsaved ? null : typedEarlier(typedKey, opened.newTask, options.editing ?? null)
      openWith(typed, options)
      setLeftOver(typed && { draft: setDraft.now(), isPlanned: hasPlan(typed) })
    },
    /** Closes the form when it is done with, or called off. */
    closeEditor() {
      forgetTyped(typedKey, setDraft.now(), opened.editing)
      close()
    },
    /** Closes the form, perhaps by a slip: what was typed is there again when it opens anew. */
    leaveEditor() {
      keepTyped(typedKey, setDraft.now(), opened.editing)
      close()
    },
    /** Closes the form by a no: the words return when it opens anew, and no day or hour. */
    callOffEditor() {
      keepTyped(typedKey, setDraft.now(), opened.editing, true)
      close()
    },
    /** Shows the form without what was typed at an earlier time. What was written over that stays. */
    dropLeftOver() {
      const { newTask, editing } = opened
      const earlier = setLeftOver.now()?.draft
      const isNew = !editing && newTask.schedulingFromInboxId === undefined
      const written = isNew && earlier ? writtenOver(setDraft.now(), earlier) : null
      commands.closeEditor()
      if (!written) return commands.openEditor(newTask, { editing: editing ?? undefined })
      openWith(written)
      setLeftOver(null)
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

  function keepOpen() {
    if (setShowAddTask.now()) keepTyped(typedKey, setDraft.now(), opened.editing)
  }
  useBeforeGone(keepOpen)
  useTypingPause(keepOpen)
  const { hasUnsavedForm } = commands
  useEffect(() => reportBusy(hasUnsavedForm), [hasUnsavedForm])

  return {
    /** Holds `newTask`. */
    taskDraft,
    showAddTask,
    mobileEditingTask,
    setMobileEditingTask,
    newTaskInputRef,
    leftOver,
    ...commands,
  }
}

export type NewTaskForm = ReturnType<typeof useNewTaskForm>
