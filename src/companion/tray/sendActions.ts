import { desktopBridge } from '../../platform/bridges'
import { readText, storedKeys } from '../../platform/localStore'
import { readSession, writeSession } from '../../platform/sessionStore'
import type { Task } from '../../tasks'
import type { BackgroundAction } from '../desktop/backgroundActions'

// How the main window, which alone stores changes, learns of those that the tray window has made to its own copy. A new
// task is kept until it has been stored: a reload of the tray must not lose a thought.

const keptKey = 'tolvane-tray-quick-adds'

function keptTasks(): Task[] {
  try {
    return JSON.parse(readSession(keptKey) ?? '[]')
  } catch {
    return []
  }
}

/** In a list, in the bin, or among the deleted. */
const isStored = ({ id }: Task) => storedKeys().some(key => readText(key)?.includes(String(id)))

const send = (action: BackgroundAction) => desktopBridge()?.backgroundAction?.(action)

/** The main window ignores what it has already. */
export function sendKeptTasks(): void {
  const waiting = keptTasks().filter(task => !isStored(task))
  writeSession(keptKey, waiting.length > 0 ? JSON.stringify(waiting) : null)
  for (const task of waiting) send({ action: 'add-inbox-task', task })
}

export function sendNewTask(task: Task): void {
  sendKeptTasks()
  writeSession(keptKey, JSON.stringify([...keptTasks(), task]))
  // Not by way of the kept ones: the session's store may refuse it.
  send({ action: 'add-inbox-task', task })
}

export function sendBackgroundAction(action: BackgroundAction): void {
  sendKeptTasks()
  send(action)
}
