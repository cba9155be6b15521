import { isFetched, type Task } from '../../tasks'

/** From the task calendar, not from a file. */
export const isServerTodo = (task: Task) => Boolean(task.isTaskCalendar) && isFetched(task)

/** The name under which it is noted down whether a to-do is done on a day. */
export const tickOf = ({ icalUid, date }: Task) => `${icalUid}::${date}`
