/*
 * Runs scenes against a sync server on this machine and offers the steps that other rows need for
 * that. `besideServer` starts one server in a temporary folder for all its scenes. `joinServer`
 * gives a tab an account, stores the key and the connection, reloads and waits for the first sync.
 * From then on `comeBack` sets off one more sync at a time, which is what the scenes measure.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { startSyncServer } from '../../server/sync/syncServer'
import { handled } from '../planners'
import { besideRest } from '../rest'
import { longestFrameUnder, playScene, type Scene, wholeWork } from '../scene'
import { type Bench, runUntilStored, type Tab } from '../tab'
import type { Line } from '../table'
import { complete, undo } from './editing'

const lastSyncedKey = 'tolvane-vault-db-sync-last-synced'

/** Runs in the page. The key of a household, as the browser keeps it once the passphrase was typed. */
const storeKey = () =>
  new Promise<void>((resolve, reject) => {
    // This function is sent to the page as text, so it can't use anything declared outside itself.
    const opening = indexedDB.open('tolvane-db-crypto-db', 1)
    opening.onerror = reject
    // Runs only when the browser has no such database yet. Otherwise the store is taken as it is.
    opening.onupgradeneeded = () => opening.result.createObjectStore('db-root-keys', { keyPath: 'id' })
    opening.onsuccess = () => {
      // The bytes 0 to 31, of which the salt takes 16 to 31. `vaultBridge.ts` builds the same 32
      // bytes to seal rows for this page, so both must change together.
      const bytes = Array.from({ length: 32 }, (_, index) => index)
      const writing = opening.result.transaction('db-root-keys', 'readwrite')
      writing.objectStore('db-root-keys').put({ id: 'db-root-key', rootBytes: bytes, salt: bytes.slice(16) })
      // Waits for the transaction and not just for the `put`, since the caller soon reloads the
      // page and the key must be stored by then. Closing keeps this connection from blocking a
      // later upgrade of the database.
      writing.oncomplete = () => resolve(opening.result.close())
    }
  })

/** The network is back: the page looks at the server at once, and does nothing else. */
export const comeBack = (tab: Tab, storedKey = lastSyncedKey) =>
  runUntilStored(
    tab,
    storedKey,
    `setTimeout(() => {
      probe.markInput()
      dispatchEvent(new Event('online'))
    })`,
  )

export type Server = Awaited<ReturnType<typeof startSyncServer>>

/** `begin`: what else the server has, once there is an account. */
export async function joinServer(
  { page }: Tab,
  { devices, port }: Server,
  begin = async (_connection: { vaultUrl: string; vaultToken: string; accountId: string }) => {},
) {
  const accountId = devices.addAccount()
  const vaultToken = devices.add('desk', accountId)
  const connection = { enabled: true, vaultUrl: `http://127.0.0.1:${port}`, vaultToken, accountId }
  // Runs before the page knows of the server, so that what it adds is already there at the first
  // sync.
  await begin(connection)
  await page.evaluate(storeKey)
  await page.evaluate(text => localStorage.setItem('tolvane-vault-config', text), JSON.stringify(connection))
  // Key and connection are both stored by now, so the planner finds them together when it starts.
  await page.reload()
  await page.getByText(handled.title).first().waitFor({ state: 'attached' })
  // `getItem` answers null, and the wait goes on, until a first sync has left its mark.
  await page.waitForFunction(key => localStorage.getItem(key), lastSyncedKey, { timeout: 120_000 })
}

const joined = (server: Server): Pick<Scene, 'address' | 'prepare'> => ({
  address: '/?layout=classic',
  prepare: tab => joinServer(tab, server),
})

const withoutNews = (server: Server): Scene => ({
  ...joined(server),
  ...besideRest('rows without news', comeBack),
})

const afterEdit = (server: Server): Scene => ({
  ...joined(server),
  async round(tab) {
    // The tick stays outside the named step, which covers only the sync. The second `comeBack`
    // lets the undo have a sync of its own, so that it doesn't fall into the next round's measured
    // one.
    await complete(tab, '')
    await tab.step('rows after an edit', () => comeBack(tab))
    await undo(tab, '')
    await tab.step('', () => comeBack(tab))
  },
  measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50, 'full')],
})

/** With a server that keeps each record as a row. */
export const besideServer =
  (...scenes: ((server: Server) => Scene)[]) =>
  async (bench: Bench) => {
    const folder = await mkdtemp(join(tmpdir(), 'bench-'))
    // Port 0 lets the system choose a free one, which `joinServer` then reads from the server.
    const server = await startSyncServer({ folder, port: 0 })
    try {
      const lines: Line[] = []
      // One scene after the other, as they share the server and would slow each other down. They
      // don't share records: `joinServer` adds an account for each tab.
      for (const scene of scenes) lines.push(...(await playScene(bench, scene(server))))
      return lines
    } finally {
      // Also reached when a scene throws. The server closes first, so that it no longer uses the
      // folder when that is removed.
      await server.close()
      await rm(folder, { recursive: true })
    }
  }

export const rowSync = besideServer(withoutNews, afterEdit)
