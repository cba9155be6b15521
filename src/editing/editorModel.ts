import type { ParseKeys, TFunction } from 'i18next'
import { monthAndDay } from '../lib/dateLabels'
import { taskColorPalette } from '../lib/taskColors'
import { usualMinutes } from '../lib/usualMinutes'
import { formatRecurrenceLabel, type NewTask, priorityAt, type Task } from '../tasks'

// What the task form shows, for a new task and for an existing one, on the desktop and on a phone.

export type FieldId =
  | 'project'
  | 'assignees'
  | 'color'
  | 'date'
  | 'repeat'
  | 'ends'
  | 'time'
  | 'duration'
  | 'allDay'
  | 'unscheduled'
  | 'priority'
  | 'deadline'

export interface EditorField {
  id: FieldId
  label: string
  /** The value, as the field's button shows it. */
  text: string
  isDisabled: boolean
  /** The field takes a whole row. */
  isWide: boolean
}

interface EditorInput {
  newTask: NewTask
  editingTask: Task | null
  goalsProjectsEnabled: boolean
  /** Several people share the planner. */
  isShared: boolean
  /** The edited task is a day of a series that is somebody else's. */
  isDayAlone: boolean
  /** The edited task is a day of a series whose rule stays as it is. */
  isOfSeries: boolean
  host: keyof typeof fieldOrder
  t: TFunction
  language: string
  now: Date
  formatTime(time: string | null | undefined): string
}

const fieldOrder = {
  dialog: {
    inbox: ['project', 'assignees', 'color', 'duration', 'priority', 'deadline'],
    day: ['project', 'assignees', 'color', 'date', 'repeat', 'ends', 'time', 'duration', 'allDay', 'unscheduled'],
  },
  sheet: {
    inbox: ['project', 'assignees', 'color', 'priority', 'deadline', 'duration'],
    day: ['project', 'assignees', 'color', 'date', 'time', 'duration', 'allDay', 'unscheduled', 'repeat', 'ends'],
  },
} as const satisfies Record<string, Record<'inbox' | 'day', FieldId[]>>

const wideFields: Record<keyof typeof fieldOrder, FieldId[]> = {
  dialog: ['project', 'assignees', 'ends', 'unscheduled'],
  sheet: ['project', 'assignees', 'color', 'unscheduled', 'repeat', 'ends'],
}

const labels = {
  project: 'task.project',
  assignees: 'task.assignTo',
  color: 'task.color',
  date: 'task.date',
  repeat: 'task.repeat',
  ends: 'task.recurrenceEnds',
  time: 'task.time',
  duration: 'task.duration',
  allDay: 'task.allDay',
  unscheduled: 'task.unscheduled',
  priority: 'task.priority',
  deadline: 'task.deadline',
} as const satisfies Record<FieldId, ParseKeys>

export function editorView(input: EditorInput) {
  const { newTask, editingTask, host, t } = input
  const inInbox = newTask.openInInbox === true
  const newHeading = inInbox ? 'task.newInbox' : 'task.newScheduled'
  return {
    heading: t(editingTask ? 'task.editTask' : newHeading),
    fields: fieldOrder[host][inInbox ? 'inbox' : 'day']
      .filter(id => isShown(id, input))
      .map(
        (id): EditorField => ({
          id,
          label: t(labels[id]),
          text: fieldText(id, input),
          isDisabled: isDisabled(id, input),
          isWide: wideFields[host].includes(id) || (id === 'duration' && host === 'sheet' && inInbox),
        }),
      ),
    submitLabel: t(submitKey(newTask, editingTask !== null)),
  }
}

function isShown(id: FieldId, input: EditorInput): boolean {
  const { newTask, editingTask, goalsProjectsEnabled, isShared, isDayAlone, host } = input
  const isInBucket = Boolean(editingTask?.bucketId)
  switch (id) {
    case 'project':
      return goalsProjectsEnabled && !isInBucket && !isDayAlone
    case 'assignees':
      return isShared
    case 'priority':
    case 'deadline':
      return !isInBucket
    case 'duration':
      return !newTask.openInInbox || isInBucket || host === 'sheet'
    case 'repeat':
      return !isDayAlone
    case 'ends':
      return Boolean(newTask.recurrence) && !isDayAlone
    case 'unscheduled':
      // A day of a series stays one.
      return Boolean(newTask.projectId) && !editingTask?.isRecurring
    default:
      return true
  }
}

/** Only in a project: without one, nothing in the form would end it. */
const isWaiting = ({ keepUnscheduled, projectId }: NewTask) => Boolean(keepUnscheduled && projectId)

function isDisabled(id: FieldId, { newTask, editingTask }: EditorInput): boolean {
  const { openInInbox, projectId, isAllDay = false, recurrence } = newTask
  const waits = isWaiting(newTask)
  switch (id) {
    case 'priority':
    case 'deadline':
      return Boolean(projectId)
    case 'date': {
      const isDaily = editingTask?.recurrenceType === 'daily' || recurrence?.type === 'daily'
      return waits || (editingTask?.isRecurring === true && isDaily)
    }
    case 'time':
    case 'duration':
      return !openInInbox && (isAllDay || waits)
    case 'repeat':
    case 'allDay':
      return waits
    default:
      return false
  }
}

function fieldText(id: FieldId, { newTask, isOfSeries, t, language, now, formatTime }: EditorInput): string {
  const {
    date,
    deadline,
    startTime,
    duration = usualMinutes,
    isAllDay,
    priority = 0,
    recurrence,
    projectId,
    color,
  } = newTask
  const day = (value: string) => monthAndDay(value, 'short', language, now)
  switch (id) {
    case 'color':
      return t((taskColorPalette.find(other => other.class === color) ?? taskColorPalette[0]).name)
    case 'date':
      return date ? day(date) : t('goals.selectDate')
    case 'repeat':
      return [formatRecurrenceLabel(recurrence, t, language, now), isOfSeries && t('modal.deleteThisOccurrence')]
        .filter(Boolean)
        .join(' · ')
    case 'ends':
      if (!recurrence?.endDate) return t('recurrence.onDate')
      // Without a rule before it, a space or a Chinese comma would be left.
      return t('recurrence.withEndDate', { label: '', date: day(recurrence.endDate) }).replace(/^[\s，]+/, '')
    case 'time':
      return isAllDay ? t('task.allDay') : formatTime(startTime)
    case 'duration':
      return t('common.minutesShort', { count: duration })
    case 'priority':
      return t(projectId ? 'task.priorityUnavailableForProject' : priorityAt(priority).label)
    case 'deadline':
      return deadline ? day(deadline) : t('task.noDeadline')
    case 'unscheduled':
      return t('task.unscheduledHint')
    case 'project':
    case 'assignees':
    case 'allDay':
      return ''
  }
}

function submitKey({ openInInbox, projectId, keepUnscheduled }: NewTask, isEditing: boolean) {
  if (isEditing) return 'task.saveChanges'
  if (!projectId) return openInInbox ? 'task.addToInbox' : 'task.addToSchedule'
  return openInInbox || keepUnscheduled ? 'task.addToProject' : 'task.addToProjectAndSchedule'
}

/** By its box or by "^". A task that waits for its day has none to fill. */
export const toggledAllDay = (task: NewTask): NewTask =>
  isWaiting(task) ? task : { ...task, isAllDay: !task.isAllDay }

const durationOptions = [15, 30, 45, 60, 90, 120]

/** A duration that the title or another device has set can be chosen like the others. */
export const durationChoices = (duration: number | undefined) =>
  [...new Set([...durationOptions, ...(duration ? [duration] : [])])].sort((a, b) => a - b)
