import { isFetched, type Task } from '../../tasks'

/** From the task calendar, neither from a file nor from the device. */
export const isServerTodo = (task: Task) => Boolean(task.isTaskCalendar) && !task._native && isFetched(task)
