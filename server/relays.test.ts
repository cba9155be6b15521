/*
 * Sends requests over real sockets to the relays and checks who is let in and how they cope with
 * odd answers. Before each test, one server stands in for a server at home and notes the headers
 * it is asked with, and another puts the relays behind the password lock. `ask` goes to whatever
 * `port` names, so a test can point it at a server of its own. Where `asked` stays empty, the
 * refusal came before anything was passed on.
 */
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer, type IncomingHttpHeaders, type RequestListener, request, type Server } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { gzipSync } from 'node:zlib'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { passwordLock, tokenLock } from './relayLocks'
import { withRelays } from './relays'
import { notesApp } from './sync/devices'
import { startSyncServer } from './sync/syncServer'

const running: Server[] = []
async function listen(listener: RequestListener): Promise<number> {
  // With port 0 the system picks a free one, which is known only once the server listens.
  const server = createServer(listener).listen(0, '127.0.0.1')
  running.push(server)
  await once(server, 'listening')
  return (server.address() as AddressInfo).port
}
const page: RequestListener = (_, response) => response.end('the page')

/** What a server at home was asked. */
let asked: IncomingHttpHeaders[]
let home: string
let port: number
beforeEach(async () => {
  asked = []
  home = `http://127.0.0.1:${await listen(({ headers }, response) => {
    asked.push(headers)
    response.end('private')
  })}/`
  // The lock reads RELAY_PASSWORD at each request, so a test can still set it after this.
  port = await listen(withRelays(page, passwordLock))
})
afterEach(() => {
  // `splice(0)` empties the list while handing it over, so the next test starts with none. `close`
  // alone would wait for open answers, and some tests never end theirs.
  for (const server of running.splice(0)) server.close().closeAllConnections()
  vi.unstubAllEnvs()
})

const pathOf = (target: string) => `/api/webdav-proxy/?url=${encodeURIComponent(target)}`

/**
 * A body turns the GET into a PUT. The lock takes a request for a local one only with `Connection:
 * keep-alive`, which Node's agent sends by itself unless `headers` says otherwise.
 */
async function ask(headers: Record<string, string> = {}, target = home, body?: Uint8Array) {
  const own = { 'X-Requested-With': 'planner', ...headers }
  const asking = request({ port, host: '127.0.0.1', method: body ? 'PUT' : 'GET', path: pathOf(target), headers: own })
  asking.end(body)
  const [response] = await once(asking, 'response')
  return { status: response.statusCode, missing: response.headers['x-relay-missing'], text: await text(response) }
}

it.each([
  ['by one of this machine', {}, undefined],
  ['by its own page', { Origin: 'http://127.0.0.1:4173', Host: '127.0.0.1:4173' }, undefined],
  ['by a browser that writes it large', { Connection: 'Keep-Alive' }, undefined],
  ['through a proxy', { 'X-Forwarded-For': '203.0.113.7' }, 'setting'],
  ['through a proxy that names itself', { Via: '1.1 proxy' }, 'setting'],
  ['through a proxy that tells only who asks', { 'X-Real-IP': '203.0.113.7' }, 'setting'],
  ['under a name from outside', { Host: 'plans.example' }, 'setting'],
  ['under the address of another machine', { Host: '192.168.1.7:4173' }, 'setting'],
  ['by a page from outside, behind a proxy that hides it', { Origin: 'https://plans.example' }, 'setting'],
])('without a password, a relay that is asked %s answers this machine alone', async (_, headers, missing) => {
  vi.stubEnv('PAGE_HOSTS', 'plans.example')
  expect((await ask(headers)).missing).toBe(missing)
  expect(asked.length).toBe(missing ? 0 : 1)
})

it.each([
  ['its HTTP/1.0', '1.0', 'Connection: close\r\n'],
  ['what it leaves out', '1.1', ''],
  ['its lines for WebSockets', '1.1', 'Connection: upgrade\r\n'],
])('knows a proxy that tells nothing by %s', async (_, version, connection) => {
  const socket = connect(port, '127.0.0.1')
  const headers = `Host: 127.0.0.1\r\nX-Requested-With: planner\r\n${connection}`
  // Written by hand, since Node's client would choose the version and the connection header
  // itself. `headers` ends with a line break already, so the one after it makes the empty line
  // that closes the head. Ending the socket keeps an HTTP/1.1 connection from waiting for another
  // request while `text` reads to its end.
  socket.write(`GET ${pathOf(home)} HTTP/${version}\r\n${headers}\r\n`, () => socket.end())
  expect(await text(socket)).toContain('X-Relay-Missing: setting')
  expect(asked).toEqual([])
})

it('asks everybody for the password that is set, and passes it on to nobody', async () => {
  // Two characters of three UTF-8 bytes each: the header carries them as six latin1 characters,
  // from which `keyOf` gets the same six bytes back. A password in plain ASCII wouldn't show a
  // mistake there.
  vi.stubEnv('RELAY_PASSWORD', '芝麻')
  // As the page and most programs send it.
  const bytes = Buffer.from('芝麻').toString('latin1')
  expect(await ask()).toMatchObject({ status: 401, missing: 'password' })
  // `timingSafeEqual` throws on unequal lengths. The lock compares digests, so a key that is too
  // long is refused like any other wrong one.
  expect((await ask({ 'X-Relay-Key': `${bytes}!` })).missing).toBe('password')
  expect(asked).toEqual([])
  // Once a password is set, the lock no longer looks at where a request comes from.
  expect(await ask({ 'X-Relay-Key': bytes, 'X-Forwarded-For': '203.0.113.7' })).toMatchObject({ text: 'private' })
  expect(asked[0]).not.toHaveProperty('x-relay-key')
  // The key opens nothing to a foreign page.
  expect((await ask({ 'X-Relay-Key': bytes, Origin: 'https://evil.example' })).status).toBe(403)
})

it('beside a sync server, asks also this machine for a token of its devices', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'sync-'))
  const server = await startSyncServer({ folder, port: 0, page: devices => withRelays(page, tokenLock(devices)) })
  // From here on `ask` goes to the sync server. It isn't in `running`, so the test has to close it
  // itself.
  port = server.port
  const token = server.devices.add('phone', server.devices.addAccount())
  expect((await ask()).missing).toBe('token')
  expect((await ask({ 'X-Relay-Key': 'guessed' })).missing).toBe('token')
  // This token is known, but held to one app, and the lock wants a device whose `app` is null.
  const vault = server.devices.add('Vault', server.devices.accounts()[0] ?? '', notesApp)
  expect((await ask({ 'X-Relay-Key': vault })).missing).toBe('token')
  expect((await ask({ 'X-Relay-Key': token })).text).toBe('private')
  // The phone was added first and has the id 1. The lock looks the token up at each request, so it
  // stops working at once.
  server.devices.remove(1)
  expect((await ask({ 'X-Relay-Key': token })).missing).toBe('token')
  expect(asked.length).toBe(1)
  await server.close()
  await rm(folder, { recursive: true })
})

const tooMuch = Buffer.alloc(65 * 1024 * 1024)

it('reads no server and no page without an end', async () => {
  const packed = gzipSync(tooMuch, { level: 1 })
  const ended = vi.fn()
  const bomb = await listen((_, response) => {
    // The answer is never ended here, so its `close` has to come from the relay hanging up.
    response.once('close', ended)
    response.writeHead(200, { 'Content-Encoding': 'gzip' })
    response.write(packed)
  })
  expect((await ask({}, `http://127.0.0.1:${bomb}/`)).status).toBe(502)
  await vi.waitFor(() => expect(ended).toHaveBeenCalled())
  // The other direction: a body that is too long is refused before the server at home hears of it.
  expect((await ask({}, home, tooMuch)).status).toBe(413)
  expect(asked).toEqual([])
})

it('outlives an answer that claims to be packed a hundred times', async () => {
  const packed = await listen((_, response) => {
    // `join` puts commas between the hundred names. The body is plain zeros, not packed even once.
    response.writeHead(200, { 'Content-Encoding': Array(100).fill('gzip').join() }).end(tooMuch.subarray(0, 1_000_000))
  })
  // With `fetch`, an error that nobody can catch came after the answer: Vitest reports it for the whole run.
  expect((await ask({}, `http://127.0.0.1:${packed}/`)).status).toBe(200)
  // A second request shows that the relay still runs after the first.
  expect((await ask()).text).toBe('private')
})

it.each(['gzip', 'br'])('reads an empty answer that is said to be packed as %s', async packing => {
  const unchanged = await listen((_, response) => response.writeHead(304, { 'Content-Encoding': packing }).end())
  expect((await ask({}, `http://127.0.0.1:${unchanged}/`)).status).toBe(304)
})

it('answers when a server changes to another protocol', async () => {
  // Goes straight to the socket, past the response object. Node's client reports a 101 as an
  // upgrade and not as a response, so whoever waits only for a response would get none.
  const changing = await listen((_, { socket }) => {
    socket?.write('HTTP/1.1 101 Switching Protocols\r\nConnection: upgrade\r\nUpgrade: other\r\n\r\n')
  })
  expect((await ask({}, `http://127.0.0.1:${changing}/`)).status).toBe(502)
})

it('asks on for nobody', async () => {
  const [begun, ended] = [vi.fn(), vi.fn()]
  const slow = await listen((_, response) => {
    response.once('close', ended)
    response.write('…')
    begun()
  })
  const headers = { 'X-Requested-With': 'planner' }
  const asking = request({ port, host: '127.0.0.1', path: pathOf(`http://127.0.0.1:${slow}/`), headers })
  // Destroying a request before its answer is complete can emit an error, which would be thrown if
  // nobody listened.
  asking.on('error', () => {}).end()
  await vi.waitFor(() => expect(begun).toHaveBeenCalled())
  // Makes sure that the slow answer is still open, so that its end below comes from the asker
  // leaving.
  expect(ended).not.toHaveBeenCalled()
  asking.destroy()
  await vi.waitFor(() => expect(ended).toHaveBeenCalled())
})
