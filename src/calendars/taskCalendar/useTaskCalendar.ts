import { useEffect } from 'react'
import { fromSync, i18n, type SharedSetter, type SyncNotification, useCommands } from '../../core'
import { defaultTaskColor } from '../../lib/taskColors'
import { underLock } from '../../platform/locks'
import { hasRoomFor } from '../../platform/storageSize'
import { recordTombstones } from '../../platform/tombstones'
import { isTrayWindow } from '../../platform/trayWindow'
import { deletedTaskIdsKey, onOwnClock, type Task, type TaskLists, taskTombstone, withCopyInBin } from '../../tasks'
import { tickOf } from '../itemNames'
import { isTypedFor } from '../passwords'
import type { TaskCalendarAuth } from '../useCalendarSyncState'
import { type ReadCalendar, withFreshTodos } from './freshTodos'
import { isServerTodo } from './todos'
import { noteUnanswered, unansweredTicks } from './unansweredTicks'

export interface TaskCalendarInput {
  dataLoaded: boolean
  setTasks: SharedSetter<Task[]>
  setRecycleBin: SharedSetter<TaskLists['recycleBin']>
  setSyncNotification(notification: SyncNotification): void
  setTaskCalendarUrl: SharedSetter<string>
  setTaskCalendarAuth: SharedSetter<TaskCalendarAuth>
  setSyncRetentionDays: SharedSetter<number>
  setCompletedTaskUids: SharedSetter<ReadonlySet<string>>
  noteTick(tick: string, completed: boolean): void
}

/** The to-do list on a server: its to-dos stand among the tasks, and are ticked there as well. */
export function useTaskCalendar(input: TaskCalendarInput) {
  const { setTasks, setRecycleBin, setSyncNotification, setTaskCalendarUrl, setTaskCalendarAuth } = input

  /** False when there is no room for them, or for noting down the deletions: other devices would bring the to-dos back. */
  function replaceTodos(tasks: Task[], vanished: Task[], now: Date): boolean {
    const present = setTasks.now()
    if (tasks !== present && !hasRoomFor(tasks.filter(isServerTodo), present.filter(isServerTodo))) return false
    if (vanished.length > 0 && !recordTombstones(deletedTaskIdsKey, vanished, now)) return false
    if (tasks !== present) setTasks(fromSync(tasks))
    // No server has what the user has added to them. With one that was moved, it has moved along.
    const movedAlong = new Set(tasks.map(({ subtasks }) => subtasks))
    for (const todo of vanished.filter(({ subtasks }) => subtasks?.length && !movedAlong.has(subtasks))) {
      const own = { ...onOwnClock(todo), color: defaultTaskColor }
      const moment = { now, newId: crypto.randomUUID() }
      setRecycleBin(recycleBin => withCopyInBin({ recycleBin }, own, todo.notes ?? '', moment).recycleBin)
    }
    return true
  }

  async function tellServer(todo: Task, completed: boolean) {
    const auth = setTaskCalendarAuth.now()
    const hasPassword = auth.appPassword && isTypedFor(auth, setTaskCalendarUrl.now())
    if (!auth.caldavBaseUrl.trim() || !auth.username || !hasPassword) {
      const missing = 'caldavBaseUrl, username, or appPassword is not set in task calendar settings.'
      console.warn(`CalDAV task sync skipped: ${missing}`)
      return
    }
    const { end } = noteUnanswered(tickOf(todo), auth.caldavBaseUrl)
    const completion = { uid: todo.icalUid ?? '', date: onOwnClock(todo).date ?? '', completed }
    // Two windows at once would refuse each other on the server.
    const message = await underLock('tolvane-task-calendar', async () => {
      const { syncTaskCompletionToCalDAV } = await import('./syncTaskCompletion')
      return syncTaskCompletionToCalDAV(auth, completion, end)
    })
    if (message) setSyncNotification({ type: 'error', title: i18n.t('sync.taskServerTitle'), message })
  }

  const { tellRest } = useCommands({
    /** What the page has closed upon is told as it is by now: another device may have opened the to-do again. */
    async tellRest() {
      const rest = unansweredTicks(setTaskCalendarAuth.now().caldavBaseUrl)
      if (rest.length === 0) return
      await underLock('tolvane-unanswered-ticks', async () => {
        for (const { tick, isLatest, end } of rest) {
          const todo = setTasks.now().find(task => isServerTodo(task) && tickOf(task) === tick)
          if (!todo) end()
          else if (isLatest()) await tellServer(todo, Boolean(todo.completed))
        }
      })
    },
  })
  const { dataLoaded } = input
  useEffect(() => {
    if (dataLoaded && !isTrayWindow()) void tellRest()
  }, [dataLoaded, tellRest])

  return useCommands({
    /** Notes down that a to-do was ticked or opened again, and tells its server, if it is from one. */
    markTodo(todo: Task, completed: boolean) {
      input.noteTick(tickOf(todo), completed)
      // What the tray window ticks, the main window does again: two at once would refuse each other on the server.
      if (isTrayWindow() || !isServerTodo(todo) || !todo.icalUid) return
      tellServer(todo, completed)
    },

    /** What a refresh has read. Answers how many to-dos are shown; fails when the store has no room. */
    takeTodos(read: ReadCalendar): number {
      const now = new Date()
      const { tasks, vanished, count } = withFreshTodos(setTasks.now(), read, {
        syncRetentionDays: input.setSyncRetentionDays.now(),
        completedTaskUids: input.setCompletedTaskUids.now(),
        tombstoneOf: taskTombstone,
        now,
      })
      if (!replaceTodos(tasks, vanished, now)) throw new Error('The storage is full')
      return count
    },

    /** Without an address, its to-dos go, on all devices. False when there is no room to note that down. */
    changeTaskCalendarUrl(address: string): boolean {
      const tasks = setTasks.now()
      const todos = address ? [] : tasks.filter(isServerTodo)
      const others = todos.length > 0 ? tasks.filter(task => !isServerTodo(task)) : tasks
      if (!replaceTodos(others, todos, new Date())) return false
      setTaskCalendarUrl(address)
      return true
    },
  })
}
