import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'
import type { ShellAnswer } from '../src/platform/bridges'

// A WebDAV server for tests: it answers as Apache does, and fails at will. Tests without a browser ask it in memory.

/**
 * What goes wrong with one request. "cut before": the line breaks before the server has it; "cut after": when all is done,
 * but before the answer; "cut in": in the middle of the answer. "half a file": the server breaks down while it writes.
 */
export type Fault =
  'cut before' | 'cut in' | 'cut after' | 'half a file' | 'login page' | { status: number } | { slowMs: number }

/** "weak" ones never match a precondition, nor do Apache's in the second after a write. */
type Tags = 'strong' | 'weak' | 'apache' | 'none'

interface Call {
  method: string
  /** Of the whole address. */
  path: string
  headers: Record<string, string | string[] | undefined>
  body: string
}

interface Reply {
  status: number
  text?: string
  etag?: string
  cut?: 'before' | 'in'
}

const user = { username: 'ann', appPassword: 'correct-horse' }
const login = `Basic ${btoa(`${user.username}:${user.appPassword}`)}`

export function webdavFiles({ now = Date.now }: { now?: () => number } = {}) {
  const files = new Map<string, { text: string; version: number; writtenAt: number }>()
  const folders = new Set(['/'])
  let version = 0

  const tagOf = (path: string) => {
    const file = files.get(path)
    if (!file || server.tags === 'none') return undefined
    const isWeak = server.tags === 'weak' || (server.tags === 'apache' && now() - file.writtenAt <= 1000)
    return `${isWeak ? 'W/' : ''}"${file.text.length.toString(16)}-${file.version}"`
  }

  function write(path: string, text: string): Reply {
    const isNew = !files.has(path)
    files.set(path, { text, version: ++version, writtenAt: now() })
    return { status: isNew ? 201 : 204, etag: server.tags === 'apache' ? undefined : tagOf(path) }
  }

  const filesIn = (folder: string) =>
    [...files.keys()].filter(path => path.startsWith(folder) && !path.slice(folder.length).includes('/'))

  function listOf(paths: string[]): string {
    const responses = paths.map(path => {
      const file = files.get(path)
      const time = file && `<D:getlastmodified>${new Date(file.writtenAt).toUTCString()}</D:getlastmodified>`
      return `<D:response><D:href>${path}</D:href><D:propstat><D:prop>${time ?? ''}</D:prop></D:propstat></D:response>`
    })
    return `<?xml version="1.0" encoding="utf-8"?><D:multistatus xmlns:D="DAV:">${responses.join('')}</D:multistatus>`
  }

  /** As a CalDAV server does: also those whose UID only holds the wanted one. */
  function todosWith(query: string, folder: string): string {
    const [, uid = ''] = query.match(/<C:text-match[^>]*>(.*)</) ?? []
    const responses = filesIn(folder).flatMap(path => {
      const { text = '' } = files.get(path) ?? {}
      const isWanted = new RegExp(`^UID:.*${uid}`, 'm').test(text)
      return isWanted
        ? `<r:response><r:href>/elsewhere${path}</r:href><c:calendar-data>${text}</c:calendar-data></r:response>`
        : []
    })
    return `<r:multistatus xmlns:r="DAV:" xmlns:c="urn:ietf:params:xml:ns:caldav">${responses.join('')}</r:multistatus>`
  }

  function answer({ method, path, headers, body }: Call): Reply {
    if (headers.authorization !== login) return { status: 401 }
    const tag = tagOf(path)
    const [ifMatch, ifNoneMatch] = [headers['if-match'], headers['if-none-match']]
    if (ifMatch && ifMatch !== tag) return { status: 412 }
    const parent = path.replace(/[^/]*\/?$/, '')
    switch (method) {
      case 'GET': {
        const file = files.get(path)
        if (!file) return { status: 404 }
        if (tag && ifNoneMatch === tag.replace('W/', '')) return { status: 304, etag: tag }
        return { status: 200, text: file.text, etag: tag }
      }
      case 'PUT':
        if (ifNoneMatch === '*' && files.has(path)) return { status: 412 }
        return folders.has(parent) ? write(path, body) : { status: 409 }
      case 'MKCOL':
        if (folders.has(path)) return { status: 405 }
        if (!folders.has(parent)) return { status: 409 }
        folders.add(path)
        return { status: 201 }
      case 'DELETE':
        return { status: files.delete(path) ? 204 : 404 }
      case 'PROPFIND':
        if (!folders.has(path) && !files.has(path)) return { status: 404 }
        return { status: 207, text: listOf(headers.depth === '0' ? [path] : [path, ...filesIn(path)]) }
      case 'REPORT':
        return { status: 207, text: todosWith(body, path) }
      default:
        return { status: 405 }
    }
  }

  const server = {
    /** By path, what the server holds. */
    files,
    user,
    tags: 'strong' as Tags,
    /** Asked for each request. */
    faultOf: (_method: string): Fault | undefined => undefined,
    /** Method and status of each request that has come. */
    log: [] as string[],

    async answer(call: Call): Promise<Reply> {
      const fault = server.faultOf(call.method)
      if (fault === 'cut before') return { status: 0, cut: 'before' }
      if (fault === 'login page') return { status: 200, text: '<!doctype html><title>Please sign in</title>' }
      if (typeof fault === 'object' && 'status' in fault) return { status: fault.status }
      if (typeof fault === 'object') await pause(fault.slowMs)
      const isHalf = fault === 'half a file' && call.method === 'PUT'
      const reply = answer(isHalf ? { ...call, body: call.body.slice(0, call.body.length / 2) } : call)
      server.log.push(`${call.method} ${reply.status}`)
      if (isHalf || fault === 'cut after') return { ...reply, cut: 'before' }
      return fault === 'cut in' ? { ...reply, cut: 'in' } : reply
    },

    /** For a page in the desktop shell, which asks servers by this function. */
    async proxyFetch(
      method: string,
      address: string,
      headers: Record<string, string>,
      body: string | null,
    ): Promise<ShellAnswer> {
      const lowerCase = Object.entries(headers).map(([name, value]) => [name.toLowerCase(), value])
      const path = new URL(address).pathname
      const reply = await server.answer({ method, path, headers: Object.fromEntries(lowerCase), body: body ?? '' })
      if (reply.cut) throw new TypeError('The connection was lost')
      return {
        status: reply.status,
        ok: reply.status >= 200 && reply.status < 300,
        headers: { etag: reply.etag },
        body: reply.text,
      }
    },
  }
  return server
}

/** The same behind a port of this machine. */
export async function startWebdavServer() {
  const held = webdavFiles()
  const server = createServer(async (request, response) => {
    const { method = '', url = '/', headers } = request
    const reply = await held.answer({ method, path: url, headers, body: await text(request) })
    if (reply.cut === 'before') return request.socket.destroy()
    const body = reply.text ?? ''
    if (reply.cut === 'in') {
      const start = `HTTP/1.1 200 OK\r\nContent-Length: ${body.length + 1}\r\n\r\n`
      return request.socket.end(start + body.slice(0, body.length / 2))
    }
    if (reply.etag) response.setHeader('ETag', reply.etag)
    response.writeHead(reply.status).end(body)
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const stop = () => {
    server.close()
    server.closeAllConnections()
  }
  return Object.assign(held, { address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`, stop })
}
