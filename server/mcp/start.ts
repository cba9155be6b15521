/*
 * Starts the assistants first and then the page's server, which needs them for its door, and
 * closes both together.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { pageFiles } from '../pageFiles'
import { passwordLock } from '../relayLocks'
import { withRelays } from '../relays'
import { type AssistantOptions, openAssistants } from './assistants'
import { withPageDoor } from './pageDoor'

interface Options extends Omit<AssistantOptions, 'pageAddress'> {
  pageFolder: string
  port: number
}

/** Serves the planner, and lets assistants ask it. Fails when the port is taken: at another there would be other plans. */
export async function startWithAssistants({ pageFolder, port, ...options }: Options) {
  // Filled in once the server listens. The function passed below reads it when a message needs it,
  // not now.
  let address = ''
  const assistants = await openAssistants({ ...options, pageAddress: () => address })
  const page = withRelays(await pageFiles(pageFolder), passwordLock)
  const server = createServer(withPageDoor(assistants, page))
  try {
    server.listen(port, '127.0.0.1')
    await once(server, 'listening')
  } catch (error) {
    // The assistants' port may be open by now, and would keep the process running after the
    // failure.
    await assistants.close()
    throw error
  }
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return {
    address,
    async close() {
      await assistants.close()
      const closed = once(server.close(), 'close')
      // Connections that browsers keep open would otherwise hold back the 'close' event awaited
      // below.
      server.closeAllConnections()
      await closed
    },
  }
}
