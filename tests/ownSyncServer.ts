/*
 * Runs a sync server in a folder of its own, and lets tests restart it, put something else at its
 * address or fill its disk. The port is chosen once and kept, so `vaultUrl` holds throughout.
 * `server` is the latest one started and `close` ends whatever answers at the moment, which is why
 * these changes begin with `stop`. The functions at the end enter such a household into the
 * planner's form or delete its rows.
 */
import { once } from 'node:events'
import { mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { createServer, type RequestListener } from 'node:http'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { createSyncListener } from '../server/sync/requests'
import { openStore } from '../server/sync/store'
import { startSyncServer } from '../server/sync/syncServer'
import { openCloudSync } from './openCloudSync'

/** One server of a household's own, as it is started for real. */
export async function openHousehold() {
  const folder = await mkdtemp(join(tmpdir(), 'sync-'))
  let server = await startSyncServer({ folder, port: 0 })
  const { port } = server
  const accountId = server.devices.addAccount()
  let close: () => Promise<unknown> = server.close
  async function stop() {
    await close()
    // A second stop does nothing, so `remove` may follow a `stop`.
    close = async () => {}
  }
  return {
    vaultUrl: `http://127.0.0.1:${port}`,
    accountId,
    addDevice: (name: string) => server.devices.add(name, accountId),
    withdraw(name: string) {
      const device = server.devices.list().find(known => known.name === name)
      server.devices.remove(Number(device?.id))
    },
    /** All that its host can read. */
    async fileText() {
      // Latin-1 turns each byte into one character, so that binary files can be searched for words
      // too.
      const texts = await Promise.all((await readdir(folder)).map(name => readFile(join(folder, name), 'latin1')))
      return texts.join('')
    },
    stop,
    async restart() {
      await stop()
      server = await startSyncServer({ folder, port })
      close = server.close
    },
    /** Something else answers at its address. */
    async replace(listener: RequestListener) {
      await stop()
      const standIn = createServer(listener).listen(port, '127.0.0.1')
      await once(standIn, 'listening')
      close = async () => {
        // The listener is set before the connections are cut. Without the cut, closing would wait
        // for those still open.
        const closed = once(standIn.close(), 'close')
        standIn.closeAllConnections()
        await closed
      }
    },
    /** Its disk has no room for more than some short lines. */
    async fill() {
      await stop()
      const store = openStore(folder)
      // SQLite doesn't set this limit below the pages a file has already, so 1 means that it can't
      // grow.
      store.exec('create table if not exists ballast (bytes blob); pragma max_page_count = 1')
      // What was deleted has left room in the file.
      const isFull = () => {
        try {
          store.exec('insert into ballast values (zeroblob(3000))')
          return false
        } catch {
          return true
        }
      }
      // Puts in 3000 bytes at a time until that fails, so that no further piece of this size fits.
      while (!isFull());
      // Because of `this`, `fill` has to be called as a method of the household.
      await this.replace(createSyncListener(store))
      const end = close
      close = async () => {
        // First the server, then the store, so that no request meets a closed one.
        await end()
        store.close()
      }
    },
    async remove() {
      await stop()
      await rm(folder, { recursive: true })
    },
  }
}

export type Household = Awaited<ReturnType<typeof openHousehold>>

export async function fillForm(page: Page, { vaultUrl, accountId }: Household, token: string) {
  await openCloudSync(page)
  await page.getByRole('switch', { name: 'Sync via DIDUViviva' }).check()
  await page.getByLabel('Vault URL').fill(vaultUrl)
  await page.getByLabel('Device token', { exact: true }).fill(token)
  await page.getByLabel('Account ID').fill(accountId)
}

export async function choosePassphrase(page: Page, text: string) {
  await page.getByRole('switch', { name: 'Enable end-to-end encryption' }).check()
  await page.getByLabel('Sync passphrase').fill(text)
  await page.getByLabel('Confirm passphrase').fill(text)
}

/** What anybody can do who has a token: without the passphrase, and with a time that no change can outrun. */
export async function deleteEveryRow({ vaultUrl, accountId }: Household, token: string) {
  // A path brings its own '?' or '&' at the end, because the account is added right behind it, as
  // in 'list?accountId='.
  const ask = (path: string, method = 'GET') =>
    fetch(`${vaultUrl}/sync/tolvane/${path}accountId=${accountId}`, {
      method,
      headers: { Authorization: `Bearer ${token}` },
    })
  const { rows } = (await (await ask('list?')).json()) as { rows: { entityId: string }[] }
  for (const { entityId } of rows) await ask(`${encodeURIComponent(entityId)}?deletedAt=8640000000000000&`, 'DELETE')
}
