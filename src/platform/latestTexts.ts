import { kvStoreName, openKvDatabase } from './kvDatabase'
import {
  bringForward,
  forgetLastWrite,
  hearEachWrite,
  lastWrite,
  observeOtherWindows,
  readText,
  storedKeys,
  type WriteName,
} from './localStore'
import { readSession, writeSession } from './sessionStore'

// While a page is open, Chromium puts the local store on the disk once a minute at most, and when the computer is shut down
// not at all. So what was written last has a copy in a database, which is on the disk at once.

interface Copy {
  key: string
  /** What the local store held at this write; null for nothing. */
  text: string | null
  write: WriteName
}

/** The key of a copy that stands for all others: everything was erased. */
const everything = ''

const copyAfterMs = 300
/** A computer that was just started may take a while. */
const patienceMs = 5000

const open = () =>
  openKvDatabase('tolvane-latest-texts', database => {
    database.createObjectStore(kvStoreName, { keyPath: 'key' }).createIndex('write', 'write')
  })

/** By key, the last write that has no copy yet. */
const waiting = new Map<string, object>()
const waitingKey = 'tolvane-waiting-copies'

/** A page that is loaded anew at once takes them along. */
const keepWaiting = () => writeSession(waitingKey, waiting.size > 0 ? JSON.stringify([...waiting.keys()]) : null)

function wait(key: string): void {
  const isKept = waiting.has(key)
  waiting.set(key, {})
  if (!isKept) keepWaiting()
}

async function copyWaiting(): Promise<void> {
  const database = await open()
  const write = lastWrite()
  if (!database || !write) return
  const keys = [...waiting]
  const { store, done } = database.transaction(kvStoreName, 'readwrite')
  const [name] = write
  await Promise.all([
    // What the store holds now: another window may have written since.
    ...keys.map(([key]) => store.put({ key, text: readText(key), write } satisfies Copy)),
    ...[IDBKeyRange.upperBound([name]), IDBKeyRange.lowerBound([name, []])].map(async ofOtherStores => {
      for (const key of await store.index('write').getAllKeys(ofOtherStores)) store.delete(key)
    }),
    done,
  ])
  for (const [key, last] of keys) if (waiting.get(key) === last) waiting.delete(key)
  keepWaiting()
}

let isCopyDue = false

function copySoon(): void {
  if (isCopyDue) return
  isCopyDue = true
  setTimeout(() => {
    isCopyDue = false
    // The next copy takes its keys along: half of what was written together would be worse than nothing.
    copyWaiting().catch(error => console.error('Error copying the latest texts:', error))
  }, copyAfterMs)
}

async function bringBack(last: WriteName): Promise<void> {
  const database = await open()
  if (!database) throw new Error('The database was refused')
  const later = IDBKeyRange.bound(last, [last[0], []], true)
  const copies: Copy[] = await database.getAllFromIndex(kvStoreName, 'write', later)
  // Another window has done so meanwhile, or the planner has begun without them.
  if (String(lastWrite()) !== String(last)) return
  const latest = copies.at(-1)
  if (latest) {
    const erased = copies.some(({ key }) => key === everything) ? storedKeys() : []
    const texts = [...erased.map(key => [key, null]), ...copies.map(({ key, text }) => [key, text])]
    bringForward(Object.fromEntries(texts), latest.write)
  } else if (storedKeys().length === 1) {
    // Only the name is left of what was erased. Another window may have kept the database from being deleted.
    const { store, done } = database.transaction(kvStoreName, 'readwrite')
    await Promise.all([store.clear(), store.put({ key: everything, text: null, write: last } satisfies Copy), done])
  }
}

/** Brings back what the browser has lost of the local store, and copies what is written from now on. Never fails. */
export async function bringBackLatestTexts(): Promise<void> {
  const left: string[] = JSON.parse(readSession(waitingKey) ?? '[]')
  for (const key of left) wait(key)
  hearEachWrite(key => {
    wait(key)
    copySoon()
  })
  observeOtherWindows(({ key }) => wait(key))
  // A sign-out has cleared what the session held.
  window.addEventListener('pagehide', keepWaiting)
  const last = lastWrite()
  if (!last) return
  const tooLong = new Promise((_, reject) => setTimeout(reject, patienceMs, new Error('The database does not answer')))
  try {
    await Promise.race([bringBack(last), tooLong])
  } catch (error) {
    console.error('Error bringing back the latest texts:', error)
    // A later start would bring back what has become old.
    forgetLastWrite()
  }
  if (left.length > 0) copySoon()
}
