import { minuteOfDay, minutesToTime, toDateKey } from '../lib/civilDate'
import { listFilter } from '../lib/longLists'
import type { Task } from './records'

// To-dos of a server are stored with the date and time of the device that read them first, which may be in another time
// zone. Each device shows them by its own clock.

const byOwnClock = new WeakMap<Task, Task>()

export function onOwnClock(todo: Task): Task {
  const instant = new Date(todo.icalInstant ?? '')
  if (Number.isNaN(instant.getTime())) return todo
  const [date, startTime] = [toDateKey(instant), minutesToTime(minuteOfDay(instant))]
  const isThere = (shown: Task | undefined) => shown?.date === date && shown.startTime === startTime
  if (isThere(todo)) return todo
  const known = byOwnClock.get(todo)
  if (known && isThere(known)) return known
  const shown = { ...todo, date, startTime }
  byOwnClock.set(todo, shown)
  return shown
}

const todosWithInstant = listFilter((task: Task) => task.icalInstant)

/** The same list where all clocks agree. */
export const allOnOwnClock = (tasks: Task[]): Task[] =>
  todosWithInstant(tasks).every(todo => onOwnClock(todo) === todo) ? tasks : tasks.map(onOwnClock)
