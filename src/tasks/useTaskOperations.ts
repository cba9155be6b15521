import { pageParameters, useCommands, useSharedState } from '../core'
import { conflictText, type FrameInstance } from '../lib/busyTime'
import {
  addDays,
  type DayTime,
  localTimestampWithOffset,
  minuteOfDay,
  minutesToTime,
  quarterHourAfter,
  toDateKey,
} from '../lib/civilDate'
import { formatRelativeDayLabel, monthAndDay } from '../lib/dateLabels'
import { mergeText } from '../lib/mergeText'
import { defaultTaskColor } from '../lib/taskColors'
import { displayTitle } from '../lib/titleText'
import { undoStep } from '../lib/undoStep'
import { usualMinutes } from '../lib/usualMinutes'
import { playHaptic } from '../platform/haptics'
import { addedNotice } from './addedNotice'
import { canFollowUp } from './followUp'
import { listWriter } from './listWriter'
import { locateTask } from './lookup'
import { useFollowedId } from './newIds'
import type { EnergyKind, RecurringTask, Subtask, Task, TaskId } from './records'
import { parseRecurringId } from './recurrence'
import type { Repetition, SeriesEnd } from './ruleChanges'
import { idOfMovedDay } from './sharedIds'
import {
  type DeletedDays,
  dayToPostponeTo,
  hasId,
  isOpen,
  type Moment,
  withCopyInBin,
  withDay,
  withDeletedTask,
  withFields,
  withoutOccurrences,
  withPattern,
  withPostponedTask,
  withScheduledTask,
  withSeries,
  withSeriesEnd,
  withSnoozedTask,
  withSubtasks,
  withTask,
  withTaskAtNextSlot,
  withTaskInBucket,
  withTaskInInbox,
  withToggledCompletion,
} from './taskChanges'
import { taskWithId } from './taskIndex'
import type { TasksInput } from './tasksInput'
import type { StartConflicts } from './useStartConflicts'

const moment = (): Moment => ({ now: new Date(), newId: crypto.randomUUID() })

/** Whether a calendar has the same appointment on another day now. Of a series, each day is one for itself. */
const isMoved = (shown: Task) => {
  const originalDate = shown.originalDate ?? (shown.isRecurringSeries ? shown.date : undefined)
  return (task: Task) =>
    Boolean(task.imported && task.icalUid) && task.icalUid === shown.icalUid && task.originalDate === originalDate
}

/**
 * Every everyday change of a task. An id names a task in whichever list it stands, or one day of a series, whose notes,
 * subtasks, colour and energy belong to the whole series.
 */
export function useTaskOperations(input: TasksInput, { getAdjustedTimeForImportedConflicts }: StartConflicts) {
  const { listsNow, changeLists, setUndoToast, setSyncNotification, playUISound, markOnboardingStep } = input
  const { setEventNote, formatTime, language, t } = input
  const { change, whenArrived, mayDelete } = listWriter(input)
  const [recurringDeleteConfirm, setRecurringDeleteConfirm] = useSharedState<{
    taskId: TaskId
    dateStr: string
  } | null>(null)
  /** The time frame for which a task is being chosen. */
  const [frameScheduleModal, setFrameScheduleModal] = useSharedState<FrameInstance | null>(null)
  const [frameNudgeDismissedKey, setFrameNudgeDismissedKey] = useSharedState('')
  const [expandedNotesTaskId, setExpandedNotesTaskId] = useSharedState<TaskId | null>(null)
  const [showColorPicker, setShowColorPicker] = useSharedState<TaskId | null>(null)
  const [showDeadlinePicker, setShowDeadlinePicker] = useSharedState<TaskId | null>(null)
  useFollowedId(setExpandedNotesTaskId, setShowColorPicker, setShowDeadlinePicker)

  const momentOf = (id: TaskId): Moment => ({ now: new Date(), newId: idOfMovedDay(id, listsNow()) })

  const offerUndo = (message: string, followUp?: Task) => setUndoToast({ message, actionable: true, followUp })

  /** Keeps the tick of a to-do and tells its calendar. A refresh may have taken the to-do off the list meanwhile. */
  function settleTodo(todo: Task): boolean {
    const { completed = false, completedAt, transitionId } = todo
    changeLists(withTask(listsNow(), todo.id, task => ({ ...task, completed, completedAt, transitionId })))
    input.markTodo(todo, completed)
    return true
  }

  function toggleComplete(id: TaskId) {
    const at = moment()
    const present = listsNow()
    const changes = withToggledCompletion(present, id, localTimestampWithOffset(at.now), at)
    const scheduled = taskWithId(id, present.tasks)
    const todo = scheduled?.isTaskCalendar && !scheduled._native ? scheduled : undefined
    const toggled = todo && changes?.tasks?.find(hasId(id))
    if (toggled) {
      input.pushUndoAction(undoStep(todo, toggled, settleTodo))
      settleTodo(toggled)
    } else if (!change(changes)) return
    playUISound('tick')
    playHaptic()
    const task = locateTask(id, listsNow())?.task
    if (!task?.completed) return
    markOnboardingStep('hasCompletedTask')
    // Only the classic layout has the form for a follow-up.
    offerUndo(t('task.completedNotice'), pageParameters.layout === 'classic' && canFollowUp(task) ? task : undefined)
  }

  /** The next quarter hour, or the end of the events and routines that are in the way. */
  function nextOpenSlot(id: TaskId, now: Date): DayTime {
    const { date, startTime } = quarterHourAfter(now)
    const duration = locateTask(id, listsNow())?.task.duration || usualMinutes
    const startingAt = (time: string, minutes = duration) =>
      getAdjustedTimeForImportedConflicts(id, time, minutes, date)
    // What fits from now on until the next event isn't pushed behind it by the minutes up to the quarter hour.
    const fitsNow = date === toDateKey(now) && !startingAt(minutesToTime(minuteOfDay(now))).conflicted
    if (fitsNow && !startingAt(startTime, 1).conflicted) return { date, startTime }
    return { date, startTime: startingAt(startTime).adjustedStartTime }
  }

  const commands = useCommands({
    toggleComplete,
    /** Ticks a task at a request from outside, which may come twice: what is done already stays done. */
    completeById(id: TaskId) {
      if (isOpen(listsNow(), id)) toggleComplete(id)
    },

    postponeTask(id: TaskId) {
      const changes = withPostponedTask(listsNow(), id, momentOf(id))
      const moved = changes?.tasks?.find(hasId(id))
      if (moved?.date && moved.startTime && !moved.isAllDay) {
        const { id, startTime, duration, date } = moved
        const { conflicted, conflictingEvent } = getAdjustedTimeForImportedConflicts(id, startTime, duration, date)
        if (conflicted) {
          const message = conflictText(t, 'task.slotTaken', conflictingEvent, {
            date: monthAndDay(date, 'short', language, new Date()),
          })
          playUISound('error')
          setSyncNotification({ type: 'error', title: t('task.cannotPostpone'), message })
          return
        }
      }
      if (!change(changes)) return
      playUISound('slide')
      // A day of a series has become a task of its own, the last one.
      const day = (moved ?? changes?.tasks?.at(-1))?.date
      const now = new Date()
      const isTomorrow = day === addDays(toDateKey(now), 1)
      const label = formatRelativeDayLabel(day, language, now)
      offerUndo(isTomorrow ? t('task.postponedToTomorrow') : t('task.postponedTo', { day: label }))
      markOnboardingStep('hasUsedActionButtons')
    },
    /** From a notification: there is nothing on the screen yet that could offer to undo it. */
    snoozeTask(id: TaskId, minutes: number) {
      if (changeLists(withSnoozedTask(listsNow(), id, minutes))) playHaptic('light')
    },
    /** From a reminder on the screen. */
    moveTaskLater(id: TaskId, minutes: number) {
      if (!change(withSnoozedTask(listsNow(), id, minutes))) return
      playUISound('slide')
      offerUndo(t('task.movedToTime', { time: formatTime(locateTask(id, listsNow())?.task.startTime) }))
    },

    /** False when nothing has moved. */
    moveToInbox(id: TaskId): boolean {
      if (!change(withTaskInInbox(listsNow(), id, new Date()))) return false
      playUISound('slide')
      offerUndo(t('task.movedToInbox'))
      markOnboardingStep('hasUsedActionButtons')
      return true
    },
    sendTaskToBucket(id: TaskId) {
      const task = listsNow().unscheduledTasks.find(hasId(id))
      if (task && change(withTaskInBucket(listsNow(), id, new Date()))) {
        offerUndo(t('task.sentToBucket', { title: displayTitle(task.title) }))
      }
    },
    archiveInboxTask(id: TaskId) {
      if (change(withTask(listsNow(), id, task => ({ ...task, archived: true })))) offerUndo(t('common.archived'))
    },
    restoreArchivedInboxTask: (id: TaskId) => change(withTask(listsNow(), id, task => ({ ...task, archived: false }))),

    /** One day of a series is deleted after the question which of its days are meant. False when nothing has gone yet. */
    moveToRecycleBin(id: TaskId): boolean {
      const occurrence = parseRecurringId(id)
      if (occurrence) {
        setRecurringDeleteConfirm({ taskId: occurrence.templateId, dateStr: occurrence.dateStr })
        return false
      }
      if (!change(withDeletedTask(listsNow(), id, new Date()))) return false
      if (String(setExpandedNotesTaskId.now()) === String(id)) setExpandedNotesTaskId(null)
      playUISound('swoosh')
      playHaptic('success')
      offerUndo(t('task.deletedNotice'))
      markOnboardingStep('hasUsedActionButtons')
      return true
    },
    deleteRecurringInstance(days: DeletedDays) {
      const pending = setRecurringDeleteConfirm.now()
      if (!pending) return
      setRecurringDeleteConfirm(null)
      const { taskId, dateStr } = pending
      const changes = withoutOccurrences(listsNow(), taskId, dateStr, days)
      const isGone = changes?.recurringTasks && !changes.recurringTasks.some(hasId(taskId))
      if (isGone && !mayDelete([taskId])) return
      if (change(changes)) offerUndo(t('task.deletedNotice'))
    },
    /** To be called before a task or series is removed for good. False: it has to stay, and the user was told. */
    recordDeletedTaskTombstone: (id: TaskId) => mayDelete([id]),

    updateRecurringTemplate(occurrenceId: TaskId, update: (template: RecurringTask) => RecurringTask) {
      const occurrence = parseRecurringId(occurrenceId)
      if (occurrence) changeLists(withSeries(listsNow(), occurrence.templateId, update))
    },
    updateRecurrencePattern: (templateId: TaskId, dateStr: string, rule: Repetition) =>
      change(withPattern(listsNow(), templateId, dateStr, rule, new Date())),
    /** As seen from one of its dates: a count begins there. */
    updateRecurrenceEndCondition: (templateId: TaskId, dateStr: string, end: SeriesEnd) =>
      change(withSeriesEnd(listsNow(), templateId, dateStr, end)),

    setDeadline(id: TaskId, deadline: string) {
      change(withTask(listsNow(), id, task => ({ ...task, deadline })))
      setShowDeadlinePicker(null)
      markOnboardingStep('hasAddedDeadline')
    },
    /** False for a task that is gone. */
    clearDeadline(id: TaskId): boolean {
      setShowDeadlinePicker(null)
      return change(withTask(listsNow(), id, task => ({ ...task, deadline: null })))
    },
    postponeDeadlineTask(id: TaskId) {
      const now = new Date()
      const due = listsNow().unscheduledTasks.find(hasId(id))?.deadline
      if (!due) return
      const deadline = dayToPostponeTo(due, now)
      change(withTask(listsNow(), id, task => ({ ...task, deadline })))
      playUISound('slide')
      offerUndo(t('task.deadlinePostponedTo', { day: formatRelativeDayLabel(deadline, language, now) }))
    },

    changeTaskColor(id: TaskId, color: string) {
      const day = parseRecurringId(id)
      const series = listsNow().recurringTasks.find(hasId(day?.templateId))
      const isDayAlone = day && series && !input.isVisibleForUser(series)
      change(
        isDayAlone ? withDay(listsNow(), series.id, day.dateStr, { color }) : withFields(listsNow(), id, { color }),
      )
      setShowColorPicker(null)
      markOnboardingStep('hasUsedActionButtons')
    },
    /** Null leaves the kind to the words of the title. */
    setTaskEnergy: (id: TaskId, energy: EnergyKind | null) =>
      change(withFields(listsNow(), id, { energy: energy ?? undefined })),
    /** `shown`: the task as it was on the screen. If it is gone for good, the notes go into the bin with a copy of it. */
    updateTaskNotes(id: TaskId, notes: string, shown?: Task) {
      // The next refresh or file would bring the calendar's own text again.
      const { tasks } = listsNow()
      const fromCalendar =
        tasks.find(task => hasId(id)(task) && task.imported) ?? (shown && tasks.some(isMoved(shown)) && shown)
      if (fromCalendar) setEventNote(fromCalendar, notes)
      else {
        const copy = () => (shown && notes.trim() ? withCopyInBin(listsNow(), shown, notes, moment()) : null)
        // The card may have gone with another device's notes for it, before it could show them.
        const joined = (present: string) => (shown ? mergeText(shown.notes ?? '', notes, present) : notes)
        const changed = () => withFields(listsNow(), id, item => ({ notes: joined(item.notes ?? '') }))
        whenArrived(id, () => changeLists(changed() ?? copy()))
      }
      if (notes.trim()) markOnboardingStep('hasAddedNotes')
    },

    addSubtask(id: TaskId, title: string): Subtask | undefined {
      if (!title.trim()) return
      const subtask = { id: crypto.randomUUID(), title: title.trim(), completed: false }
      whenArrived(id, () => change(withSubtasks(listsNow(), id, subtasks => [...subtasks, subtask])))
      markOnboardingStep('hasAddedNotes')
      return subtask
    },
    /** Made for a task that may have moved meanwhile, or be deleted. */
    addSubtasks(id: TaskId, subtasks: Subtask[]) {
      whenArrived(id, () => {
        const isThere = locateTask(id, listsNow())?.where !== 'deleted'
        if (isThere && subtasks.length) change(withSubtasks(listsNow(), id, present => [...present, ...subtasks]))
      })
    },
    toggleSubtask: (id: TaskId, subtaskId: string) =>
      change(
        withSubtasks(listsNow(), id, subtasks =>
          subtasks.map(subtask => (subtask.id === subtaskId ? { ...subtask, completed: !subtask.completed } : subtask)),
        ),
      ),
    deleteSubtask: (id: TaskId, subtaskId: string) =>
      change(withSubtasks(listsNow(), id, subtasks => subtasks.filter(subtask => subtask.id !== subtaskId))),
    updateSubtaskTitle(id: TaskId, subtaskId: string, title: string) {
      const renamed = (subtasks: Subtask[]) => {
        const index = subtasks.findIndex(subtask => subtask.id === subtaskId)
        // Somebody has deleted it while its new title was typed.
        if (index < 0) return [...subtasks, { id: subtaskId, title, completed: false }]
        return subtasks.with(index, { ...(subtasks[index] as Subtask), title })
      }
      whenArrived(id, () => change(withSubtasks(listsNow(), id, renamed)))
    },

    scheduleTaskAtNextSlot(id: TaskId) {
      const at = momentOf(id)
      const slot = nextOpenSlot(id, at.now)
      if (!change(withTaskAtNextSlot(listsNow(), id, at, slot))) return
      setFrameNudgeDismissedKey(input.activeFrameNudgeKey)
      playUISound('tick')
      setUndoToast(addedNotice(slot.date, input, formatTime(slot.startTime)))
    },
    scheduleDeadlineTaskAt(id: TaskId, date: string, startTime: string) {
      const duration = listsNow().unscheduledTasks.find(hasId(id))?.duration || usualMinutes
      const plan = { date, startTime, duration, isAllDay: false }
      if (change(withScheduledTask(listsNow(), id, plan, new Date()))) playUISound('pop')
    },
    /** Puts an inbox task into the first gap of the chosen frame that is long enough. */
    manuallyScheduleTask(id: TaskId) {
      const frame = setFrameScheduleModal.now()
      const task = listsNow().unscheduledTasks.find(hasId(id))
      if (!frame || !task) return
      const { date } = frame
      const { duration, color } = { duration: task.duration || usualMinutes, color: task.color || defaultTaskColor }
      const slots = input.computeAvailableSlots(frame)
      const startTime = slots.find(slot => slot.minutes >= duration)?.start ?? frame.start
      change(withScheduledTask(listsNow(), id, { date, startTime, duration, color, isAllDay: false }, new Date()))
      setFrameScheduleModal(null)
      playUISound('pop')
      const values = { title: displayTitle(task.title), time: formatTime(startTime), frame: frame.label }
      setSyncNotification({
        type: 'success',
        title: t('task.scheduledTitle'),
        message: t('task.placedInFrame', values),
      })
    },
  })

  return {
    recurringDeleteConfirm,
    setRecurringDeleteConfirm,
    frameScheduleModal,
    setFrameScheduleModal,
    frameNudgeDismissedKey,
    setFrameNudgeDismissedKey,
    expandedNotesTaskId,
    setExpandedNotesTaskId,
    showColorPicker,
    setShowColorPicker,
    showDeadlinePicker,
    setShowDeadlinePicker,
    ...commands,
  }
}
