/*
 * Makes, schedules and edits whole tasks. A task lives in one of two lists, the inbox or the
 * schedule, and that decides which fields it carries, which list changes and whether the answer
 * calls it `task` or `block`. Guards run first, then the test for a repeated request, which is
 * known by the task's id on creation and by `transitionId` in the other two writes. A repeat gets
 * the present state, with neither changes nor undo.
 */
import { projectColor } from '../../goals'
import { defaultTaskColor } from '../../lib/taskColors'
import { usualMinutes } from '../../lib/usualMinutes'
import {
  hasId,
  parseRecurringId,
  type Task,
  type TaskPriority,
  taskWithId,
  withScheduledTask,
  withTask,
} from '../../tasks'
import { blockRecord, inboxRecord } from '../read/taskRecords'
import { refuse } from '../refusal'
import {
  checkedAssignee,
  checkedTask,
  checkedTitle,
  type FoundTask,
  findTask,
  refuseDeviceEvent,
  refuseEvent,
  refuseRoutine,
  refuseRoutineOverlap,
  refuseServerTodo,
} from './checks'
import { fieldsBefore, patchOf, placeText, quoted, touchedText, type Write } from './written'

// Tasks as a whole: how assistants make, schedule and edit them.

export const taskData = ({ task, isScheduled }: FoundTask) =>
  isScheduled ? { block: blockRecord(task) } : { task: inboxRecord(task) }

/**
 * Shows the first assignee only, though a task may hold several, for instance those taken over
 * from its project. The key is absent if there are none.
 */
function withAssignee(found: FoundTask) {
  const [assignee] = found.task.assignedUserSyncIds ?? []
  return { ...taskData(found), ...(assignee && { assignee_id: assignee }) }
}

export const createTask: Write<'create_task'> = (view, params) => {
  const { taskId, projectId, schedule, transitionId, durationMinutes, priority, deadline } = params
  const title = checkedTitle(params.title)
  // The id of a new task comes from the request, so it must not be one that already names a
  // routine.
  refuseRoutine(view, taskId, 'creating a task under that id')
  const assignee = params.assigneeSyncId && checkedAssignee(view, params.assigneeSyncId)
  const known = findTask(view, taskId)
  // Stands before the overlap test: a repeated creation is not refused because of a routine that
  // has since come to lie there.
  if (known) return { data: withAssignee(known) }

  const project = view.projects.find(hasId(projectId))
  const goal = view.goals.find(({ id }) => id === project?.goalId)
  // An assignee in the request replaces those of the project and doesn't join them.
  const assignedUserSyncIds = assignee ? [assignee] : project?.assignedUserSyncIds
  const record: Task = {
    id: taskId,
    title,
    duration: durationMinutes ?? usualMinutes,
    color: project ? projectColor(project, goal) : defaultTaskColor,
    completed: false,
    isAllDay: false,
    notes: params.notes ?? '',
    subtasks: [],
    ...(projectId && { projectId }),
    ...(assignedUserSyncIds && { assignedUserSyncIds }),
    ...(transitionId && { transitionId }),
  }
  const summary = `Created ${quoted(title)}`
  const op = { kind: 'remove_created', taskId } as const
  // Priority and deadline belong to inbox tasks, so they are added on this branch alone, with 0
  // for a priority that isn't given.
  if (!schedule) {
    const task = { ...record, priority: (priority ?? 0) as TaskPriority, ...(deadline && { deadline }) }
    return {
      data: withAssignee({ task, isScheduled: false }),
      changes: { unscheduledTasks: [...view.unscheduledTasks, task] },
      undo: { summary, op },
    }
  }
  refuseRoutineOverlap(view, schedule)
  const { date, startTime, allDay } = schedule
  // The duration of the schedule replaces the one in `record`, which came from the request's own
  // field or the usual length.
  const task = { ...record, date, startTime, duration: schedule.durationMinutes, isAllDay: Boolean(allDay) }
  return {
    data: withAssignee({ task, isScheduled: true }),
    changes: { tasks: [...view.tasks, task] },
    undo: { summary: `${summary} at ${placeText(date, allDay ? null : startTime)}`, op },
  }
}

export const scheduleTask: Write<'schedule_task'> = (
  view,
  { taskId, date, startTime, durationMinutes, transitionId },
) => {
  refuseRoutine(view, taskId, 'scheduling')
  const task = taskWithId(taskId, view.unscheduledTasks)
  // Not in the inbox means unknown or already scheduled. A scheduled task with the same
  // `transitionId` shows that this very request was carried out before. As all other cases are
  // refused, `task` is certain to exist below.
  if (!task) {
    const scheduled = taskWithId(taskId, view.tasks) ?? refuse('not_found', `No unscheduled task with id ${taskId}`)
    refuseDeviceEvent(scheduled, taskId)
    if (transitionId && scheduled.transitionId === transitionId) return { data: { block: blockRecord(scheduled) } }
    refuse('validation', `${taskId} is already scheduled; use move_block to change its time`)
  }
  refuseDeviceEvent(task, taskId)
  // The request goes before the task's own length, and that before the usual one: a 20-minute task
  // scheduled without a duration stays at 20. The overlap test needs the result, so it comes
  // after.
  const duration = durationMinutes ?? task.duration ?? usualMinutes
  refuseRoutineOverlap(view, { date, startTime, durationMinutes: duration })

  const plan = { date, startTime, duration, isAllDay: false, ...(transitionId && { transitionId }) }
  const changes = withScheduledTask(view, taskId, plan, view.now) ?? {}
  // Lists only what is really lost. A priority of 2 without a deadline gives "priority" alone, and
  // a priority of 0 counts as none.
  const dropped = [(task.priority ?? 0) > 0 && 'priority', task.deadline && 'deadline'].filter(Boolean)
  // `beforeTask` is the whole inbox task, so the undo record still has the priority and deadline
  // that scheduling drops.
  return {
    data: {
      block: blockRecord({ ...task, ...plan }),
      ...(dropped.length > 0 && {
        dropped_fields: dropped,
        note: `Scheduling dropped ${dropped.join(' and ')}: inbox-only fields by design. Tell the user if they asked to keep them.`,
      }),
    },
    changes,
    undo: {
      summary: `Scheduled ${quoted(task.title)} at ${placeText(date, startTime)}`,
      op: { kind: 'restore_unscheduled', taskId, beforeTask: task, after: { duration } },
    },
  }
}

const clearedFields = {
  notes: { notes: '' },
  deadline: { deadline: undefined },
  assignee: { assignedUserSyncIds: undefined },
  project: { projectId: undefined },
}

export const updateTask: Write<'update_task'> = (view, { taskId, set = {}, clear = [], transitionId }) => {
  if (parseRecurringId(taskId)) {
    refuse(
      'validation',
      `${taskId} is a recurring-task instance: its id is a synthetic per-date view of the series, not an editable task, and update_task on recurring instances is not supported in v1. Edit the series in Tolvane`,
    )
  }
  refuseRoutine(view, taskId, 'editing')
  const found = checkedTask(view, taskId)
  const { task, isScheduled } = found
  refuseEvent(task, taskId)
  refuseServerTodo(task, taskId, 'editing')
  const { title, projectId, notes, priority, deadline, assigneeSyncId } = set
  // `clear` is searched for the deadline only, because priority is not among the fields that can
  // be cleared.
  if (isScheduled && (priority !== undefined || deadline !== undefined || clear.includes('deadline'))) {
    refuse(
      'validation',
      'Scheduled Tolvane tasks do not carry priority or deadline by design: those fields belong to inbox tasks only. Edit the other fields, or work with the task before scheduling it.',
    )
  }
  // Undefined marks a field as not given. The request names one assignee whereas tasks store a
  // list, hence the array of one.
  const given = {
    title: title === undefined ? undefined : checkedTitle(title),
    projectId,
    notes,
    priority,
    deadline,
    assignedUserSyncIds: assigneeSyncId === undefined ? undefined : [checkedAssignee(view, assigneeSyncId)],
  }
  if (projectId !== undefined && !view.projects.some(hasId(projectId))) {
    const advice = 'Enumerate projects with tolvane_get_goal_progress'
    refuse('not_found', `No project with id ${JSON.stringify(projectId)}. ${advice}`)
  }
  // Stands after the checks, so a repeat with input that no longer holds is refused and not
  // answered.
  if (transitionId && task.transitionId === transitionId) return { data: withAssignee(found) }

  const patch = patchOf(given, clear, clearedFields)
  // `transitionId` is set beside the patch and not in it, so it shows up neither in the summary
  // nor among the former fields kept for undo.
  const edited: Task = { ...task, ...patch, ...(transitionId && { transitionId }) }
  const touched = touchedText(patch, { assignedUserSyncIds: 'assignee' })
  return {
    data: withAssignee({ task: edited, isScheduled }),
    changes: withTask(view, taskId, () => edited) ?? {},
    undo: {
      summary: `Edited ${quoted(edited.title)} ${touched}`,
      op: { kind: 'restore_task_fields', taskId, ...fieldsBefore(task, patch) },
    },
  }
}
