import { isLeaving, isPageLeft } from '../lib/pageLeaving'
import { kvStoreName, openKvDatabase } from './kvDatabase'
import {
  beginOtherStore,
  bringForward,
  hearEachWrite,
  lastWrite,
  lastWriteKey,
  observeOtherWindows,
  readText,
  storedKeys,
  type WriteName,
} from './localStore'

// While a page is open, Chromium puts the local store on the disk once a minute at most, and when the computer is shut down
// not at all. So what was written last has a copy in a database, which is on the disk at once.

interface Copy {
  key: string
  /** What the local store held at this write; null for nothing. */
  text: string | null
  write: WriteName
}

/** A copy under this key stands for the whole store, and comes with all its texts: what has none is gone. */
const everything = ''

const copyAfterMs = 300
/** A computer that was just started may take a while. */
const patienceMs = 5000

/** Each copy stands under the name of its store and its key. */
const open = () =>
  openKvDatabase('tolvane-latest-texts', database => {
    database.createObjectStore(kvStoreName).createIndex('write', 'write')
  })

/** By key, the last write that has no copy yet. */
const waiting = new Map<string, object>()
const wait = (key: string) => waiting.set(key, {})

async function copyWaiting(): Promise<void> {
  const database = await open()
  const write = lastWrite()
  if (!database || !write) return
  const keys = [...waiting]
  const [name] = write
  const transaction = database.transaction(kvStoreName, 'readwrite')
  const { store, done } = transaction
  const ofOtherStores = [IDBKeyRange.upperBound([name]), IDBKeyRange.lowerBound([name, []])]
  const changes = [
    ...(waiting.has(everything) ? [store.clear()] : ofOtherStores.map(range => store.delete(range))),
    // What the store holds now: another window may have written since.
    ...keys.map(([key]) => store.put({ key, text: readText(key), write } satisfies Copy, [name, key])),
  ]
  // A page that goes hears no answers.
  transaction.commit()
  await Promise.all([...changes, done])
  for (const [key, last] of keys) if (waiting.get(key) === last) waiting.delete(key)
}

let isCopyDue = false

function copyNow(): void {
  isCopyDue = false
  // The next copy takes its keys along: half of what was written together would be worse than nothing.
  copyWaiting().catch(error => console.error('Error copying the latest texts:', error))
}

function copySoon(): void {
  if (isCopyDue) return
  isCopyDue = true
  if (isLeaving()) queueMicrotask(copyNow)
  else setTimeout(copyNow, copyAfterMs)
}

async function bringBack(last: WriteName): Promise<void> {
  const database = await open()
  if (!database) throw new Error('The database was refused')
  const [name] = last
  const copiesAfter = (write: WriteName | [string]): Promise<Copy[]> =>
    database.getAllFromIndex(kvStoreName, 'write', IDBKeyRange.bound(write, [name, []], true))
  let copies = await copiesAfter(last)
  const isWhole = copies.some(({ key }) => key === everything)
  if (isWhole) copies = await copiesAfter([name])
  const isCopied = (await database.countFromIndex(kvStoreName, 'write', last)) > 0
  // Another window has done so meanwhile, or the planner has begun without them.
  if (String(lastWrite()) !== String(last)) return
  const keys = storedKeys().filter(key => key !== lastWriteKey)
  const latest = copies.at(-1)
  if (latest) {
    const gone = isWhole ? keys : []
    const texts = [...gone.map(key => [key, null]), ...copies.map(({ key, text }) => [key, text])]
    bringForward(Object.fromEntries(texts), latest.write)
  } else if (!isCopied) {
    // Everything was erased, or another window has not copied its last write, and may never do so. What else has no copy, nobody
    // knows.
    for (const key of [everything, ...keys]) wait(key)
    copyNow()
    // What another window is writing just now may not have come here yet.
    copySoon()
  }
}

/** Brings back what the browser has lost of the local store, and copies what is written from now on. Never fails. */
export async function bringBackLatestTexts(): Promise<void> {
  hearEachWrite(key => {
    wait(key)
    copySoon()
  })
  observeOtherWindows(({ key }) => wait(key))
  for (const change of ['pagehide', 'visibilitychange']) {
    window.addEventListener(change, () => {
      if (isCopyDue && isLeaving()) copyNow()
    })
  }
  const last = lastWrite()
  if (!last) return
  const tooLong = new Promise((_, reject) => setTimeout(reject, patienceMs, new Error('The database does not answer')))
  try {
    await Promise.race([bringBack(last), tooLong])
  } catch (error) {
    // That of a page that is closed meanwhile says nothing.
    if (isPageLeft()) return
    console.error('Error bringing back the latest texts:', error)
    // A later start would bring back what has become old.
    beginOtherStore()
  }
}
