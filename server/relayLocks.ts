import { createHash, timingSafeEqual } from 'node:crypto'
import type { IncomingMessage, ServerResponse } from 'node:http'
import { refuse } from './relay.ts'
import type { createDevices } from './sync/devices'

// Who may use the relays. They reach whatever this machine reaches, also servers at home that trust everybody there: the
// relays themselves refuse foreign pages, and these locks whoever has no key. The assistants' door has such a lock, too.

/** What a request lacks. The page has a text for each, and asks for the first two. */
type Missing = 'token' | 'password' | 'setting'

export type RelayLock = (request: IncomingMessage) => Missing | undefined

const reasons: Record<Missing, string> = {
  token: 'This server asks others only for its own devices. Enter one of its device tokens in the settings.',
  password: 'This server asks others only with its password (RELAY_PASSWORD). Enter it in the settings.',
  setting:
    'This server asks others only for its own computer. To use it from here, start it with a password (RELAY_PASSWORD).',
}

/** The planner has a text of its own for it, and asks for the key. */
export function refuseWithout(missing: Missing, response: ServerResponse) {
  response.setHeader('X-Relay-Missing', missing)
  refuse(response, 401, reasons[missing])
}

/** Node reads a header byte by byte, while the page and others send UTF-8. */
const keyOf = ({ headers }: IncomingMessage) => Buffer.from(String(headers['x-relay-key'] ?? ''), 'latin1')

const digestOf = (text: string | Buffer) => createHash('sha256').update(text).digest()

/**
 * Most proxies tell of themselves by these headers. nginx doesn't: before 1.29.7 it speaks HTTP/1.0, since then it leaves out
 * `Connection`, and with the usual lines for WebSockets it sends "upgrade" there. Every browser sends "keep-alive".
 */
const isForwarded = ({ headers, httpVersion }: IncomingMessage) =>
  httpVersion === '1.0' ||
  headers.connection?.toLowerCase() !== 'keep-alive' ||
  Object.keys(headers).some(name => /^(forwarded|via|x-forwarded-.*|x-real-ip)$/.test(name))

const isThisMachine = (address = '') =>
  URL.canParse(address) && /^(localhost|127(\.\d+){3}|\[::1\])$/.test(new URL(address).hostname)

/** Neither by a proxy nor under a name that another machine may know. */
export function isFromHere(request: IncomingMessage): boolean {
  const { host, origin = `http://${host}` } = request.headers
  return !isForwarded(request) && isThisMachine(`http://${host}`) && isThisMachine(origin)
}

/** For a server that serves its own machine: from elsewhere one comes only by a proxy, and with the password. */
export const passwordLock: RelayLock = request => {
  const password = process.env.RELAY_PASSWORD?.trim()
  if (password) return timingSafeEqual(digestOf(keyOf(request)), digestOf(password)) ? undefined : 'password'
  return isFromHere(request) ? undefined : 'setting'
}

/** For the sync server, which other devices are meant to reach. One that is held to an app has no business elsewhere. */
export const tokenLock =
  ({ find }: Pick<ReturnType<typeof createDevices>, 'find'>): RelayLock =>
  request =>
    find(keyOf(request).toString())?.app === null ? undefined : 'token'
