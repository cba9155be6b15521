import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { webdavRelay } from '../server/webdavRelay'

/** For tests without a browser: a `fetch` as on the planner's own page. Relative addresses lead to its server. */
export async function startOwnServer() {
  const server = createServer(webdavRelay)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  const ask = globalThis.fetch
  return {
    fetch: (path: string, init: RequestInit) => ask(new URL(path, address), init),
    stop: () => server.close(),
  }
}
