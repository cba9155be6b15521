import { nextQuarterHour, toDateKey } from '../../lib/civilDate'
import { defaultTaskColor } from '../../lib/taskColors'
import { usualMinutes } from '../../lib/usualMinutes'
import type { NewTask, Task } from '../../tasks'

/** The form in which a task of the inbox gets its hour, where it isn't dragged there. */
export const schedulingDraft = (task: Task, selectedDate: Date, now: Date): NewTask => ({
  title: task.title,
  ...nextQuarterHour(now, toDateKey(selectedDate)),
  duration: task.duration ?? usualMinutes,
  isAllDay: false,
  color: task.color ?? defaultTaskColor,
  recurrence: null,
  projectId: task.projectId,
  assignedUserSyncIds: task.assignedUserSyncIds,
  schedulingFromInboxId: task.id,
})
