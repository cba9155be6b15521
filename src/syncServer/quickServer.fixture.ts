/*
 * Starts the sync server on a loopback port with a store in a temporary folder of its own. Callers
 * get the store, its devices and the address, and must await close, which also removes the folder.
 */
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { createDevices } from '../../server/sync/devices'
import { createSyncListener } from '../../server/sync/requests'
import { openStore } from '../../server/sync/store'

/** The real sync server, but for one thing: it doesn't wait for its disk. */
export async function openQuickServer() {
  const folder = await mkdtemp(join(tmpdir(), 'sync-'))
  const store = openStore(folder)
  store.exec('pragma synchronous = off')
  // Port 0 has the system pick a free one, so several servers can run side by side.
  const server = createServer(createSyncListener(store)).listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    store,
    devices: createDevices(store),
    vaultUrl: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      server.close()
      // Closing the server only refuses new connections; those still open are cut here, before the
      // store closes.
      server.closeAllConnections()
      store.close()
      await rm(folder, { recursive: true })
    },
  }
}
