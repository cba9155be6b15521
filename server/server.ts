import { once } from 'node:events'
import { createServer, type RequestListener, type Server } from 'node:http'
import { calendarRelay, calendarRelayPath } from './calendarRelay'
import { pageFiles } from './pageFiles'
import { webdavRelay, webdavRelayPath } from './webdavRelay'

/** The built page, and what it asks of its own server. */
export async function pageWithRelays(pageFolder: string): Promise<RequestListener> {
  const page = await pageFiles(pageFolder)
  return (request, response) => {
    const isFor = (path: string) => request.url?.startsWith(path)
    const answer = isFor(webdavRelayPath) ? webdavRelay : isFor(calendarRelayPath) ? calendarRelay : page
    return answer(request, response)
  }
}

/** Serves the built page to this machine, on the given port or the next free one. */
export async function startServer(pageFolder: string, port: number): Promise<Server> {
  const server = createServer(await pageWithRelays(pageFolder))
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
