import { quietStore, readOwner } from '../../accounts'
import { desktopBridge } from '../../platform/bridges'
import { readText, storedKeys } from '../../platform/localStore'
import { readSession, writeSession } from '../../platform/sessionStore'
import type { Task } from '../../tasks'
import type { BackgroundAction, SpokenChanges } from '../desktop/backgroundActions'

// How the main window, which alone stores changes, learns of those that the tray window has made to its own copy. What was
// written or said is kept until it has been stored: a reload of the tray must not lose a thought.

const guestKey = 'tolvane-tray-quick-adds'
/** Each account has its own: whoever signs in next must not get them. */
const ownKey = () => guestKey + (readOwner(quietStore) ?? '')

type Thought = Task | SpokenChanges

function keptThoughts(key: string): Thought[] {
  try {
    return JSON.parse(readSession(key) ?? '[]')
  } catch {
    return []
  }
}

/** In a list, in the bin, among the deleted, or marked as applied. */
const isStored = ({ id }: Thought) => storedKeys().some(key => readText(key)?.includes(String(id)))

const isTask = (thought: Thought): thought is Task => 'title' in thought

const send = (action: BackgroundAction) => desktopBridge()?.backgroundAction?.(action)

const tell = (thought: Thought) =>
  send(isTask(thought) ? { action: 'add-inbox-task', task: thought } : { action: 'apply-voice', ...thought })

/** The main window ignores what it has already. */
export function sendKeptThoughts(): void {
  // A guest who signs in takes theirs along.
  for (const key of new Set([guestKey, ownKey()])) {
    const waiting = keptThoughts(key).filter(thought => !isStored(thought))
    writeSession(key, waiting.length > 0 ? JSON.stringify(waiting) : null)
    waiting.forEach(tell)
  }
}

export function sendThought(thought: Thought): void {
  sendKeptThoughts()
  const key = ownKey()
  writeSession(key, JSON.stringify([...keptThoughts(key), thought]))
  // Not by way of the kept ones: the session's store may refuse it.
  tell(thought)
}

export function sendBackgroundAction(action: BackgroundAction): void {
  sendKeptThoughts()
  send(action)
}
