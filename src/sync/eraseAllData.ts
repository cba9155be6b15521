import { phoneBridge } from '../platform/bridges'
import { databaseNames } from '../platform/databases'
import { deleteDatabase } from '../platform/deleteDatabase'
import { shutAssistantsOut } from '../platform/localBridge'
import { clearStore } from '../platform/localStore'
import { runAfter } from '../platform/pageTime'
import { startReset } from '../platform/resetFlag'
import { clearSecureStore } from '../platform/secureStore'
import { clearSession } from '../platform/sessionStore'
import { removeFileKey } from './crypto/fileKeySlot'
import { deleteDirectAccessSnapshot, deleteIcloudSnapshot } from './snapshot/deleteSnapshots'

export type EraseScope = 'device' | 'everywhere'

/** What has become of a copy that lies elsewhere. */
interface Deletion {
  attempted: boolean
  ok: boolean
}
const notAttempted: Deletion = { attempted: false, ok: false }

interface EraseResult {
  scope: EraseScope
  /** The names of the deleted databases. */
  indexedDb: string[]
  /** The names of the deleted caches. */
  caches: string[]
  cloud: Deletion
  directAccess: Deletion
  /** What could not be erased, and why. */
  errors: string[]
}

/** Another window may be busy with what was just typed there, and store it before it hears of the reset. */
const othersStopMs = 300

/** Asks for a HEAD: anything else the service worker would answer in the server's place. */
const isServerInReach = () =>
  fetch(location.pathname, { method: 'HEAD', cache: 'no-store', signal: AbortSignal.timeout(3000) }).then(
    () => true,
    () => false,
  )

/** A worker can only be taken away when it has the whole program, which takes minutes on a slow line. */
const isProgramArriving = async () =>
  ((await navigator.serviceWorker?.getRegistrations().catch(() => [])) ?? []).some(({ installing }) => installing)

/**
 * Returns this device to an empty first start. Never fails: what can't be erased is told in the result, and the rest goes
 * all the same. The local store goes last: until then, the next start would know that there is more to erase.
 */
export async function eraseAllData({ scope = 'device' }: { scope?: EraseScope } = {}): Promise<EraseResult> {
  // Once the reset has begun, nobody can read the key that their server wants to see.
  await shutAssistantsOut().catch(console.error)
  startReset()
  await new Promise<void>(resolve => runAfter(resolve, othersStopMs))
  const errors: string[] = []
  const isEverywhere = scope === 'everywhere'
  const cloud = isEverywhere ? await deleteIcloudSnapshot(errors) : notAttempted
  const directAccess = isEverywhere ? await deleteDirectAccessSnapshot(errors) : notAttempted

  async function attempt(name: string, step: () => unknown): Promise<boolean> {
    try {
      await step()
      return true
    } catch (error) {
      errors.push(`${name}: ${error instanceof Error ? error.message : error}`)
      return false
    }
  }
  /** Answers the names of what is gone. */
  async function eraseEach(kind: string, names: Iterable<string>, erase: (name: string) => unknown): Promise<string[]> {
    const erased: string[] = []
    for (const name of names) if (await attempt(`${kind} "${name}"`, () => erase(name))) erased.push(name)
    return erased
  }

  // Some browsers list no databases.
  const databases = new Set<string>(databaseNames)
  await attempt('indexedDB.databases()', async () => {
    for (const { name } of (await indexedDB.databases?.()) ?? []) if (name) databases.add(name)
  })
  const indexedDb = await eraseEach('indexedDB', databases, deleteDatabase)

  await attempt('reminders', () => phoneBridge()?.syncReminders?.('[]'))
  await removeFileKey()
  // The key of the sync server, where an Android shell keeps it.
  await attempt('secure store "db"', () => phoneBridge()?.storeSyncKeyForSlot?.('db', null))
  for (const slot of clearSecureStore()) errors.push(`secure store "${slot}": delete failed`)

  let cacheNames: string[] = []
  // The caches hold nothing but the program. Without them, nobody could open the page again on a train.
  if ((await isServerInReach()) && !(await isProgramArriving())) {
    // The worker goes first, or it would answer the next start from caches that are gone, and not fill them again.
    await attempt('serviceWorker', async () => {
      const workers = (await navigator.serviceWorker?.getRegistrations()) ?? []
      await Promise.all(workers.map(worker => worker.unregister()))
    })
    await attempt('caches.keys()', async () => {
      cacheNames = (await globalThis.caches?.keys()) ?? []
    })
  }
  const caches = await eraseEach('cache', cacheNames, name => globalThis.caches.delete(name))

  await attempt('localStorage', clearStore)
  await attempt('sessionStorage', clearSession)
  return { scope, indexedDb, caches, cloud, directAccess, errors }
}
