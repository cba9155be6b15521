import dns from 'node:dns'
import { once } from 'node:events'
import { createServer, type RequestListener, request, type Server } from 'node:http'
import { type AddressInfo, isIP } from 'node:net'
import { type NetworkInterfaceInfo, networkInterfaces } from 'node:os'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { calendarRelay } from './calendarRelay'
import { isAtHome, isPrivate } from './homeAddresses'
import { webdavRelay } from './webdavRelay'

// On this machine alone, 127.0.0.2 plays a server outside.
const outside = '127.0.0.2'
vi.mock('./homeAddresses', { spy: true })
vi.mock('node:os', { spy: true })

const running: Server[] = []
async function listen(address: string, listener: RequestListener, port = 0): Promise<number> {
  const server = createServer(listener).listen(port, address)
  running.push(server)
  await once(server, 'listening')
  return (server.address() as AddressInfo).port
}

/** Where names lead, one address after the other. */
let names: Record<string, string[]>
/** What the machines at home were asked. */
let asked: string[]
let port: number
/** Where the server outside sends whoever asks it. */
let location: string

beforeEach(async () => {
  ;[asked, names, location] = [[], {}, '']
  for (const isInside of [isAtHome, isPrivate]) vi.mocked(isInside).mockImplementation(address => address !== outside)
  const next = (name: string) => {
    const [address = '', ...later] = names[name] ?? []
    if (later.length > 0) names[name] = later
    return { address, family: 4 }
  }
  vi.spyOn(dns, 'lookup').mockImplementation(((name: string, ...rest: unknown[]) => {
    const answer = rest.at(-1) as (...found: unknown[]) => void
    // Servers look up where to listen.
    if (isIP(name)) answer(null, name, 4)
    else answer(null, [next(name)])
  }) as never)
  vi.spyOn(dns.promises, 'lookup').mockImplementation((async (name: string) => [next(name)]) as never)
  port = await listen('127.0.0.1', ({ url = '' }, response) => {
    asked.push(url)
    response.end('private')
  })
  const moved: RequestListener = ({ url }, response) => {
    if (url === '/there') response.end('published')
    else response.writeHead(302, { Location: location }).end()
  }
  await listen(outside, moved, port)
})
afterEach(() => {
  for (const server of running.splice(0)) server.close().closeAllConnections()
  vi.restoreAllMocks()
})

async function ask(target: string, relay = calendarRelay) {
  const path = `/?url=${encodeURIComponent(target)}`
  const own = await listen('127.0.0.1', relay)
  const asking = request({ port: own, host: '127.0.0.1', path, headers: { 'X-Requested-With': 'planner' } })
  const [response] = await once(asking.end(), 'response')
  return { text: (await response.toArray()).join(''), refusal: String(response.headers['x-relay-refusal'] ?? '') }
}

it('lets no server outside have one at home asked, be it by its address or by a name', async () => {
  names = { 'light.example': ['127.0.0.1'] }
  for (const host of ['127.0.0.1', 'light.example']) {
    location = `http://${host}:${port}/cm?cmnd=on`
    expect((await ask(`http://${outside}:${port}/a.ics`)).refusal).toContain('enter its own address')
  }
  expect(asked).toEqual([])
})

it.each([
  ['calendar', calendarRelay],
  ['file', webdavRelay],
])('asks the server that has answered for a %s, wherever its name leads by then', async (_, relay) => {
  names = { 'turning.example': [outside, '127.0.0.1'] }
  location = '/there'
  expect((await ask(`http://turning.example:${port}/a.ics`, relay)).text).toBe('published')
  expect(asked).toEqual([])
})

it('follows a published calendar to another host outside, and a server at home wherever it leads', async () => {
  names = { 'files.example': [outside], 'cloud.example': ['127.0.0.1'] }
  location = `http://files.example:${port}/there`
  expect((await ask(`http://${outside}:${port}/a.ics`)).text).toBe('published')
  const cloud = await listen('127.0.0.1', (_, response) => {
    response.writeHead(302, { Location: `http://127.0.0.1:${port}/tasks` }).end()
  })
  expect((await ask(`http://cloud.example:${cloud}/a.ics`)).text).toBe('private')
})

it('lets who shares its public network lead to others there, and to nothing private', async () => {
  vi.mocked(isAtHome).mockReturnValue(true)
  names = { 'light.example': ['127.0.0.1'], 'neighbour.example': [outside, outside], 'cloud.example': [outside] }
  for (const host of ['127.0.0.1', 'light.example']) {
    location = `http://${host}:${port}/cm?cmnd=on`
    expect((await ask(`http://${outside}:${port}/a.ics`)).refusal).toContain('enter its own address')
  }
  expect(asked).toEqual([])
  for (const host of [outside, 'cloud.example']) {
    location = `http://${host}:${port}/there`
    expect((await ask(`http://neighbour.example:${port}/a.ics`)).text).toBe('published')
  }
})

it('lets them lead to this machine by none of its addresses, unless the calendar lies on it', async () => {
  const own = '127.0.0.3'
  const eth0 = [{ address: own, family: 'IPv4', internal: false } as NetworkInterfaceInfo]
  vi.mocked(networkInterfaces).mockReturnValue({ eth0 })
  vi.mocked(isAtHome).mockReturnValue(true)
  vi.mocked(isPrivate).mockReturnValue(false)
  names = { 'home.example': [own] }
  await listen(own, ({ url = '' }, response) => response.end(`own ${url}`), port)
  for (const host of [own, 'home.example']) {
    location = `http://${host}:${port}/cm?cmnd=on`
    expect((await ask(`http://${outside}:${port}/a.ics`)).refusal).toContain('enter its own address')
  }
  const calendar = await listen(own, (_, response) => {
    response.writeHead(302, { Location: `http://home.example:${port}/a.ics` }).end()
  })
  expect((await ask(`http://${own}:${calendar}/a.ics`)).text).toBe('own /a.ics')
})

it.each([
  ['127.0.0.1 10.1.2.3 172.31.0.1 192.168.1.5 169.254.169.254 0.0.0.0', true],
  ['::1 :: fd12::1 fe80::1 fe80::1%eth0 ::ffff:192.168.1.5 ::ffff:c0a8:105', true],
  ['172.32.0.1 100.64.0.1 198.18.0.1 203.0.113.7 2001:db8::1 ::ffff:203.0.113.7 64:ff9b::1', false],
])('%s: at home is %s', (addresses, isHome) => {
  vi.mocked(isAtHome).mockRestore()
  for (const address of addresses.split(' ')) expect([address, isAtHome(address)]).toEqual([address, isHome])
})

it('counts the public addresses that this machine has at present as at home', () => {
  vi.mocked(isAtHome).mockRestore()
  const bears = (...addresses: string[]) =>
    vi.mocked(networkInterfaces).mockReturnValue({
      lo: [{ address: '::1', family: 'IPv6', internal: true } as NetworkInterfaceInfo],
      eth0: addresses.map(
        address =>
          ({ address, family: isIP(address) === 6 ? 'IPv6' : 'IPv4', internal: false }) as NetworkInterfaceInfo,
      ),
    })
  const asked = ['203.0.113.7', '::ffff:203.0.113.7', '203.0.113.8', '2001:db8:0:1::9', '2001:db8:0:2::9']
  bears('203.0.113.7', '2001:db8:0:1:a:b:c:d')
  expect(asked.filter(isAtHome)).toEqual(['203.0.113.7', '::ffff:203.0.113.7', '2001:db8:0:1::9'])
  bears('2001:db8:0:2:a:b:c:d')
  expect(asked.filter(isAtHome)).toEqual(['2001:db8:0:2::9'])
  // Some services may not see their network.
  vi.mocked(networkInterfaces).mockImplementation(() => {
    throw new Error('Unknown system error 97')
  })
  expect([...asked, '192.168.1.5'].filter(isAtHome)).toEqual(['192.168.1.5'])
})
