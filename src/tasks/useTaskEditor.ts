import { useEffect, useState } from 'react'
import { reportBusy, useCommands } from '../core'
import { movedStartText } from '../lib/busyTime'
import { type DayTime, toDateKey } from '../lib/civilDate'
import { extractTags } from '../lib/titleText'
import { isInSight } from '../ui/isInSight'
import { sayAloud } from '../ui/sayAloud'
import { addedNotice } from './addedNotice'
import { newRecord, plannedFields, type SavedForm, savedEdit, staysUnscheduled, withNewRecord } from './editorSave'
import { canFollowUp } from './followUp'
import { listWriter } from './listWriter'
import { allDayDraft, dayDraft, editingDraft, followUpDraft, inboxDraft } from './openers'
import { createProjectFromDraft } from './projectOfTask'
import type { NewTask } from './quickEntry/draft'
import type { Task, TaskId } from './records'
import { parseRecurringId, recurringOccurrence } from './recurrence'
import { firstDateOf } from './ruleChanges'
import { selectInTitle } from './selectInTitle'
import { hasId, withScheduledTask } from './taskChanges'
import type { TasksInput } from './tasksInput'
import type { NewTaskForm } from './useNewTaskForm'
import type { StartConflicts } from './useStartConflicts'

/** Everything that opens the task form, and what saving it does. */
export function useTaskEditor(
  input: TasksInput,
  {
    taskDraft,
    mobileEditingTask,
    newTaskInputRef,
    openEditor,
    closeEditor,
    setNewTask,
    hasUnsavedForm,
    openedWith,
    showAddTask,
  }: NewTaskForm,
  { getAdjustedTimeForImportedConflicts }: StartConflicts,
) {
  const { goals, projects, goalsProjectsEnabled, addProject, setSyncNotification, playUISound, markOnboardingStep } =
    input
  const { t, language, listsNow } = input
  const { change, mayDelete } = listWriter(input)
  const [waiting] = useState<(() => void)[]>([])

  const selectedDate = toDateKey(input.selectedDate)
  const at = () => ({ now: new Date(), selectedDate })
  const saveContext = () => ({ ...at(), newId: crypto.randomUUID(), isVisibleForUser: input.isVisibleForUser })

  /** The form with the project that it names; none when the title is blank. */
  function filledForm(): NewTask | null {
    const { newTask } = taskDraft.now()
    if (!newTask.title.trim()) return null
    return createProjectFromDraft(newTask, {
      goals,
      addProject: ({ goalId, ...project }) =>
        addProject({ ...project, ...(goalId !== undefined && { goalId: String(goalId) }) }),
    }).newTask
  }

  /** Whether a deletion that belongs to the saved form finds no room in the store. */
  const isRefused = ({ deletedId }: SavedForm) => deletedId !== undefined && !mayDelete([deletedId])

  /** False when the form has to stay open. */
  function save(form: NewTask, saved: SavedForm, { assignedUserSyncIds }: Pick<Task, 'assignedUserSyncIds'>): boolean {
    if (isRefused(saved)) {
      // The form goes on with the project that exists by now.
      setNewTask(form)
      return false
    }
    store(saved)
    // A task that whoever saves it can't see would seem lost.
    if (!saved.notice && saved.changes && !input.isVisibleForUser({ assignedUserSyncIds }))
      input.setUndoToast({ message: t('task.savedForOthers'), actionable: true })
    closeEditor()
    return true
  }

  function store({ changes, notice }: SavedForm) {
    change(changes)
    if (notice) input.setUndoToast({ message: t(notice), actionable: true })
  }

  /** A timed task that is new on its day gives way to what the day holds already. */
  function withFreeStart(form: NewTask, id: TaskId): NewTask {
    if (form.isAllDay || !form.startTime || form.recurrence || staysUnscheduled(form)) return form
    const date = form.date || selectedDate
    const conflict = getAdjustedTimeForImportedConflicts(id, form.startTime, form.duration, date)
    const message = movedStartText(t, form.startTime, conflict, input.formatTime)
    if (message) setSyncNotification({ type: 'info', title: t('task.rescheduledTitle'), message })
    return { ...form, startTime: conflict.adjustedStartTime }
  }

  /** What was added where it isn't in sight would seem lost, and be typed again. */
  function tellAdded({ changes }: SavedForm, firstDate?: string) {
    const notice = addedNotice(firstDate, input)
    // It stands last in its list.
    const series = changes?.recurringTasks?.at(-1)
    const added =
      firstDate && series
        ? recurringOccurrence(series, firstDate)
        : changes?.[firstDate ? 'tasks' : 'unscheduledTasks']?.at(-1)
    const { setUndoToast } = input
    const earlier = setUndoToast.now()
    // By then, the views have drawn it.
    requestAnimationFrame(() => {
      const cards = document.querySelectorAll(`[data-task-id="${CSS.escape(String(added?.id))}"]`)
      if ([...cards].some(isInSight)) return sayAloud(notice.message)
      // The store may have had no room for it.
      const shown = setUndoToast.now()
      const isToBeRead = shown && shown !== earlier && !shown.actionable
      if (!isToBeRead) setUndoToast(notice)
    })
  }

  /** The form may stand for an inbox task that is getting a day and a time. */
  function savedNewTask(form: NewTask): SavedForm {
    const context = saveContext()
    const { assignedUserSyncIds } = form
    const isWanted = hasId(form.schedulingFromInboxId)
    const inboxTask = listsNow().unscheduledTasks.find(isWanted)
    // It may have got another day and time while the form was open.
    const scheduled = inboxTask ?? listsNow().tasks.find(isWanted)
    if (!scheduled) {
      const made = newRecord(withFreeStart(form, context.newId), context)
      const added = { ...made, record: input.asVaultTask(made.record) } as typeof made
      input.showAdded(added.record)
      return { changes: withNewRecord(listsNow(), added) }
    }
    const placed = withFreeStart(form, scheduled.id)
    if (!inboxTask || form.recurrence || staysUnscheduled(form))
      return savedEdit(listsNow(), placed, { ...scheduled, assignedUserSyncIds }, context)
    const plan = plannedFields(placed, selectedDate)
    return { changes: withScheduledTask(listsNow(), scheduled.id, { ...plan, assignedUserSyncIds }, context.now) }
  }

  const { openNext } = useCommands({
    openNext() {
      if (!hasUnsavedForm()) waiting.shift()?.()
    },
  })

  const commands = useCommands({
    /** Opens the form for this slot, for the one under the pointer, or for the selected day. */
    openNewTaskForm: (slot: DayTime | undefined = input.takeHoveredSlot()) =>
      openEditor({ ...dayDraft(at()), ...slot, isPlaced: slot !== undefined }),
    /** For a day of a list, which has no hours to press. */
    openNewTaskOn: (date: string) => openEditor({ ...dayDraft(at()), date, startTime: '09:00' }),
    openNewAllDayTask: (date: string) => openEditor(allDayDraft(date, at())),
    openNewInboxTask: () => openEditor(inboxDraft(at())),
    openMobileEditTask: (task: Task, isInbox = false) =>
      task._native
        ? input.openMobileEditNativeEvent(task)
        : openEditor(editingDraft(task, isInbox, listsNow(), at()), { editing: task }),
    openFollowUp(task: Task) {
      if (!canFollowUp(task)) return
      const context = { ...at(), projects: goalsProjectsEnabled ? projects : [], tag: input.followUpTag, t, language }
      const { newTask, selection } = followUpDraft(task, context)
      openEditor(newTask)
      selectInTitle(newTaskInputRef, newTask.title, selection)
    },

    addTask() {
      const form = filledForm()
      const saved = form && savedNewTask(form)
      if (!saved || !save(form, saved, form)) return
      playUISound('pop')
      const date = form.date || selectedDate
      const firstDate = form.recurrence ? firstDateOf(form.recurrence, date) : date
      if (input.isVisibleForUser(form)) tellAdded(saved, staysUnscheduled(form) ? undefined : firstDate)
      markOnboardingStep(form.openInInbox ? 'hasAddedInboxTask' : 'hasAddedScheduledTask')
      if (form.recurrence) markOnboardingStep('hasCreatedRecurring')
      if (form.schedulingFromInboxId !== undefined) markOnboardingStep('hasDraggedToTimeline')
      if (extractTags(form.title).length) markOnboardingStep('hasUsedTags')
    },
    saveMobileEditTask() {
      const form = mobileEditingTask && filledForm()
      if (!form) return
      const saved = savedEdit(listsNow(), form, mobileEditingTask, { ...saveContext(), opened: openedWith() })
      save(form, saved, mobileEditingTask)
    },

    /** One day of a series becomes a task of its own, and the series ends before it. */
    convertToRegularTask(occurrenceId: TaskId) {
      const day = parseRecurringId(occurrenceId)
      const template = listsNow().recurringTasks.find(hasId(day?.templateId))
      if (!day || !template) return
      const occurrence = recurringOccurrence(template, day.dateStr)
      const form = { ...editingDraft(occurrence, false, listsNow(), at()), recurrence: null }
      const saved = savedEdit(listsNow(), form, occurrence, saveContext())
      if (!isRefused(saved)) store(saved)
    },

    /** For what comes from outside the page: it waits while the form holds something that is not saved. */
    openWhenFree(open: () => void) {
      waiting.push(open)
      openNext()
    },
  })

  useEffect(() => {
    if (!showAddTask) openNext()
  }, [showAddTask, openNext])
  // The shell has handed it over: what waits here exists nowhere else.
  useEffect(() => reportBusy(() => waiting.length > 0, true), [waiting])

  return commands
}

export type TaskEditor = ReturnType<typeof useTaskEditor>
