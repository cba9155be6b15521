import { createServer, type IncomingHttpHeaders, type RequestListener, request, type Server } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { startWebdavServer } from '../tests/webdavServer'
import { calendarRelay } from './calendarRelay'
import { webdavRelay } from './webdavRelay'

let dav: Awaited<ReturnType<typeof startWebdavServer>>
let relay: Server
let port: number
const running: Server[] = []

async function listen(listener: RequestListener) {
  const server = createServer(listener)
  running.push(server)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return server
}
const portOf = (server: Server) => (server.address() as AddressInfo).port

beforeEach(async () => {
  dav = await startWebdavServer()
  relay = await listen(webdavRelay)
  port = portOf(relay)
})
afterEach(() => {
  dav.stop()
  for (const server of running.splice(0)) server.close().closeAllConnections()
  vi.unstubAllEnvs()
})

const login = `Basic ${btoa('ann:correct-horse')}`
const own = { 'X-Requested-With': 'planner', 'X-WebDAV-Auth': login }

interface Reply {
  status?: number
  reason?: string
  headers: IncomingHttpHeaders
  text: string
}

/** Not `fetch`, which sets some headers itself. */
const ask = (method: string, target: string, headers: Record<string, string> = own, body = '') =>
  new Promise<Reply>((resolve, reject) => {
    const path = `/api/webdav-proxy/?url=${encodeURIComponent(target)}`
    const length = { 'Content-Length': Buffer.byteLength(body) }
    request({ port, host: '127.0.0.1', method, path, headers: { ...length, ...headers } }, async response => {
      const { statusCode: status, statusMessage: reason, headers } = response
      resolve({ status, reason, headers, text: (await response.toArray()).join('') })
    })
      .on('error', reject)
      .end(body)
  })

it('carries texts, conditions and tags to and fro', async () => {
  const address = `${dav.address}/plans.json`
  expect((await ask('PUT', address, { ...own, 'If-None-Match': '*' }, '"Übung"')).status).toBe(201)
  const read = await ask('GET', address)
  expect(read).toMatchObject({ status: 200, text: '"Übung"' })
  const tag = String(read.headers.etag)
  expect((await ask('GET', address, { ...own, 'If-None-Match': tag })).status).toBe(304)
  expect((await ask('PUT', address, { ...own, 'If-Match': '"other"' }, '1')).status).toBe(412)
  expect((await ask('PUT', address, { ...own, 'If-Match': tag }, '1')).status).toBe(204)
  expect(dav.files.get('/plans.json')?.text).toBe('1')
})

it.each<[string, Record<string, string>, number]>([
  ['lacks the header of the page', { 'X-WebDAV-Auth': login }, 403],
  ['comes from another page', { ...own, Origin: 'https://evil.example' }, 403],
  ['comes from a page without an address', { ...own, Origin: 'null' }, 403],
  ['comes from another port of this machine', { ...own, Origin: 'http://127.0.0.1:1' }, 403],
  ['comes from another site, by what the browser says', { ...own, 'Sec-Fetch-Site': 'same-site' }, 403],
  ['comes from a foreign name that was given this address', { ...own, Host: 'evil.example' }, 421],
])('refuses a request that %s', async (_, headers, status) => {
  expect((await ask('GET', `${dav.address}/plans.json`, headers)).status).toBe(status)
  expect(dav.log).toEqual([])
})

it('answers the page under a name that its host has set', async () => {
  vi.stubEnv('PAGE_HOSTS', 'planner.example, other.example')
  const address = `${dav.address}/plans.json`
  const origin = { Origin: 'https://planner.example' }
  expect((await ask('GET', address, { ...own, ...origin, Host: 'planner.example' })).status).toBe(404)
  // Some proxies put the inner address there.
  expect((await ask('GET', address, { ...own, ...origin })).status).toBe(404)
  expect((await ask('GET', address, { ...own, Host: 'evil.example' })).status).toBe(421)
})

it('lets no foreign page ask first whether it may', async () => {
  const reply = await ask('OPTIONS', dav.address, {
    Origin: 'https://evil.example',
    'Access-Control-Request-Headers': 'x-requested-with',
  })
  expect(reply.status).toBe(403)
  expect(reply.headers).not.toHaveProperty('access-control-allow-origin')
})

it('asks nothing but what the sync needs', async () => {
  expect((await ask('POST', `${dav.address}/plans.json`)).status).toBe(405)
  for (const target of ['file:///etc/passwd', 'ftp://127.0.0.1/', '/plans.json', '', 'https://ann:secret@dav.example/'])
    expect((await ask('GET', target)).status).toBe(400)
})

it('answers with plain text, never with a page', async () => {
  dav.faultOf = () => 'login page'
  const { headers, text } = await ask('GET', dav.address)
  expect(text).toContain('Please sign in')
  expect(headers).toMatchObject({ 'content-type': 'text/plain; charset=utf-8', 'x-content-type-options': 'nosniff' })
})

it('takes the login along within a server, and to no other', async () => {
  const seen: (string | undefined)[] = []
  const other = await listen(({ headers }, response) => {
    seen.push(headers.authorization)
    response.end('elsewhere')
  })
  const moved = await listen(({ url, headers }, response) => {
    seen.push(headers.authorization)
    const away = `http://127.0.0.1:${portOf(other)}/`
    const Location = url === '/away' ? away : url === '/old' ? '/new' : url === '/loop' ? '/loop' : undefined
    response.writeHead(Location ? 301 : 200, Location ? { Location } : {}).end('here')
  })
  const server = `http://127.0.0.1:${portOf(moved)}`
  expect(await ask('GET', `${server}/old`)).toMatchObject({ status: 200, text: 'here' })
  expect(seen.splice(0)).toEqual([login, login])
  const away = await ask('GET', `${server}/away`)
  expect(away.status).toBe(301)
  // The browser would follow it.
  expect(away.headers).not.toHaveProperty('location')
  expect(seen.splice(0)).toEqual([login])
  expect((await ask('GET', `${server}/loop`)).status).toBe(301)
})

it('follows a published calendar to another server, without the login', async () => {
  const seen: (string | undefined)[] = []
  const other = await listen(({ headers }, response) => {
    seen.push(headers.authorization)
    response.end('BEGIN:VCALENDAR')
  })
  const moved = await listen((_, response) => {
    response.writeHead(302, { Location: `http://127.0.0.1:${portOf(other)}/` }).end()
  })
  port = portOf(await listen(calendarRelay))
  const headers = { 'X-Requested-With': 'planner', 'X-Calendar-Auth': login }
  const address = `http://127.0.0.1:${portOf(moved)}/`
  expect(await ask('GET', address, headers)).toMatchObject({
    status: 200,
    text: 'BEGIN:VCALENDAR',
    headers: { 'content-type': 'text/plain; charset=utf-8', 'x-content-type-options': 'nosniff' },
  })
  expect(seen).toEqual([undefined])
  expect((await ask('PUT', address, headers, 'x')).status).toBe(405)
  expect((await ask('GET', address, { 'X-Calendar-Auth': login })).status).toBe(403)
})

it('sends on no upload that was cut off', async () => {
  const address = `${dav.address}/plans.json`
  await ask('PUT', address, own, '{"plans":"all"}')
  const lines = Object.entries({ ...own, Host: '127.0.0.1', 'Content-Length': 100 }).map(entry => entry.join(': '))
  const path = `/api/webdav-proxy/?url=${encodeURIComponent(address)}`
  const cut = new Promise(resolve => relay.once('request', request => request.once('close', resolve)))
  const socket = connect(port, '127.0.0.1')
  socket.write(`PUT ${path} HTTP/1.1\r\n${lines.join('\r\n')}\r\n\r\n{"plans":`, () => socket.end())
  await cut
  expect((await ask('GET', address)).text).toBe('{"plans":"all"}')
  expect(dav.log).toEqual(['PUT 201', 'GET 200'])
})

it.each(['cut before', 'cut in', 'cut after'] as const)('tells of a line that was %s the answer', async fault => {
  await ask('PUT', `${dav.address}/plans.json`, own, '{"plans":"all"}')
  dav.faultOf = () => fault
  expect((await ask('GET', `${dav.address}/plans.json`)).status).toBe(502)
})

it('names the reason when nobody answers', async () => {
  dav.stop()
  expect(await ask('GET', dav.address)).toMatchObject({
    status: 502,
    headers: { 'x-relay-refusal': expect.stringContaining('No server answers at this address (ECONNREFUSED)') },
  })
})
