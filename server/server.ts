import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import { pageFiles } from './pageFiles'
import { passwordLock } from './relayLocks'
import { withRelays } from './relays'

/** Serves the built page to this machine, on the given port or the next free one. */
export async function startServer(pageFolder: string, port: number): Promise<Server> {
  const server = createServer(withRelays(await pageFiles(pageFolder), passwordLock))
  for (;;) {
    try {
      server.listen(port, '127.0.0.1')
      await once(server, 'listening')
      return server
    } catch (error) {
      if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error
      port++
    }
  }
}
