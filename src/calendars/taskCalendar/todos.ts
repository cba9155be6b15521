import { isFetched, type Task } from '../../tasks'

/** From the task calendar, neither from a file nor from the device. */
export const isServerTodo = (task: Task) => Boolean(task.isTaskCalendar) && !task._native && isFetched(task)

/** The name under which it is noted down whether a to-do is done on a day. */
export const tickOf = ({ icalUid, date }: Task) => `${icalUid}::${date}`
