import { once } from 'node:events'
import { createServer, type RequestListener } from 'node:http'
import type { AddressInfo } from 'node:net'
import { createDevices } from './devices'
import { createSyncListener, isSyncRequest } from './requests'
import { openStore } from './store'

interface Options {
  folder: string
  /** 0 takes a free one. */
  port: number
  host?: string
  /** Answers whatever is no request of a device's sync. */
  page?(devices: ReturnType<typeof createDevices>): RequestListener
}

/** Fails when another program has the port: devices know the server by it. */
export async function startSyncServer({ folder, port, host = '127.0.0.1', page }: Options) {
  const store = openStore(folder)
  const devices = createDevices(store)
  const sync = createSyncListener(store)
  const others = page?.(devices) ?? sync
  const server = createServer((request, response) => (isSyncRequest(request) ? sync : others)(request, response))
  server.listen(port, host)
  await once(server, 'listening')
  return {
    port: (server.address() as AddressInfo).port,
    devices,
    async close() {
      const closed = once(server.close(), 'close')
      server.closeAllConnections()
      await closed
      store.close()
    },
  }
}
