import dns, { type LookupAddress } from 'node:dns'
import { once } from 'node:events'
import http, { type IncomingMessage, type RequestListener, type ServerResponse } from 'node:http'
import https from 'node:https'
import { isIP, type LookupFunction } from 'node:net'
import { pipeline } from 'node:stream'
import { constants, createBrotliDecompress, createUnzip } from 'node:zlib'
import { isAtHome, isPrivate, isThisMachine } from './homeAddresses.ts'
import { readUpTo } from './readUpTo.ts'

// Passes requests of the planner's page on to a server that the user has named: a browser may not ask it itself. It notes
// down neither addresses nor logins.

interface RelayRules {
  methods: string[]
  /** Bears the login for the other server. The browser would take "Authorization" for its own. */
  loginHeader: string
  /** All others stay here. */
  passedHeaders: string[]
  /** A moved address is followed to another server as well, without the login. */
  followsElsewhere?: boolean
}

/** Far more than any plans or calendars. Read without an end, one bad server would fill the memory. */
const longest = 64 * 1024 * 1024

/** Names under which the page is served besides those of this machine, parted by commas. */
const isNamed = (name: string) => name !== '' && (process.env.PAGE_HOSTS ?? '').split(/[\s,]+/).includes(name)

/** A foreign page can give its name any address, also this machine's. It can't bear an address for a name. */
const isOwnName = (name: string) => name === 'localhost' || isIP(name.replace(/^\[|\]$/g, '')) > 0 || isNamed(name)

const hostOf = (address: string) => (URL.canParse(address) ? new URL(address) : { host: '', hostname: '' })

/** Why the request is none of the planner's own page; nothing for one that is. */
export function refusalOf({ headers }: IncomingMessage): { status: number; reason: string } | undefined {
  const own = hostOf(`http://${headers.host}`)
  if (!isOwnName(own.hostname)) return { status: 421, reason: 'Name this host in PAGE_HOSTS' }
  const origin = headers.origin === undefined ? own : hostOf(headers.origin)
  const isOwnPage =
    (origin.host === own.host || isNamed(origin.hostname)) &&
    [undefined, 'same-origin'].includes(headers['sec-fetch-site'] as string | undefined) &&
    // Over plain HTTP a GET tells nothing of where it comes from, but no foreign page may add this.
    headers['x-requested-with'] === 'planner'
  return isOwnPage ? undefined : { status: 403, reason: 'Only the planner may ask this' }
}

interface Question {
  method: string
  headers: Record<string, string>
  body: Uint8Array
  signal: AbortSignal
}

/** A server outside leads to one at home. */
class LeadsHome extends Error {}

/** The address that was looked at is the one that is asked: a name may lead elsewhere a moment later. */
const asFound =
  (find: (name: string) => Promise<LookupAddress[]>): LookupFunction =>
  (name, { all }, answer) => {
    find(name).then(
      found => (all ? answer(null, found) : answer(null, found[0]?.address ?? '', found[0]?.family)),
      error => answer(error, ''),
    )
  }

const only = (address: string) => asFound(async () => [{ address, family: isIP(address) }])

const outside = (isInside: (address: string) => boolean) =>
  asFound(async name => {
    const found = await dns.promises.lookup(name, { all: true })
    const open = found.filter(({ address }) => !isInside(address))
    if (open.length === 0) throw new LeadsHome()
    return open
  })

/** Not by `fetch`: an answer that is packed too often for it ends this process. */
async function send(address: URL, { body, ...options }: Question, lookup?: LookupFunction) {
  const { request } = address.protocol === 'https:' ? https : http
  // A line that was kept open looks nothing up.
  const sent = request(address, { ...options, timeout: 10_000, ...(lookup && { lookup, agent: false }) })
  let from = ''
  sent.on('response', ({ socket }) => {
    from = socket.remoteAddress ?? ''
  })
  // The system itself would try for minutes. Once there is a line, the page says how long it waits.
  const endWhenLate = () => sent.socket?.connecting && sent.destroy(Object.assign(new Error(), { code: 'ETIMEDOUT' }))
  sent.on('timeout', endWhenLate).on('error', () => {})
  // Nobody has asked for another protocol, and no answer would follow.
  sent.on('upgrade', (_, socket) => {
    socket.destroy()
    sent.emit('error', new Error())
  })
  if (body.length > 0) sent.setHeader('Content-Length', body.length)
  const [reply]: IncomingMessage[] = await once(sent.end(body), 'response')
  return { reply: reply as IncomingMessage, from }
}

/**
 * How to find the server to which another one leads. Whoever publishes a calendar outside may not have this machine press
 * buttons at home. On a rented server, strangers share its public network: they lead to nothing private, nor to this machine.
 */
function wayFrom(from: string, address: URL, next: URL): LookupFunction | undefined {
  if (next.hostname === address.hostname) return only(from)
  if (isPrivate(from)) return undefined
  const isClosedToNeighbours = (found: string) => isPrivate(found) || (isThisMachine(found) && !isThisMachine(from))
  const isInside = isAtHome(from) ? isClosedToNeighbours : isAtHome
  const literal = next.hostname.replace(/^\[|\]$/g, '')
  // Nobody looks these up.
  if (isIP(literal) && isInside(literal)) throw new LeadsHome()
  return outside(isInside)
}

interface Way {
  followsElsewhere?: boolean
  steps?: number
  lookup?: LookupFunction
}

/** The login goes to a moved address only within the server, or from HTTP to HTTPS. */
async function ask(address: URL, question: Question, way: Way): Promise<IncomingMessage> {
  const { followsElsewhere, steps = 5, lookup } = way
  const { reply, from } = await send(address, question, lookup)
  const location = [301, 302, 307, 308].includes(reply.statusCode ?? 0) && reply.headers.location
  if (!location || steps === 0 || !URL.canParse(location, address.href)) return reply
  const next = new URL(location, address)
  if (next.origin !== address.origin && next.origin !== `https://${address.hostname}`) {
    if (!followsElsewhere || !/^https?:$/.test(next.protocol)) return reply
    delete question.headers.Authorization
  }
  reply.destroy()
  return ask(next, question, { followsElsewhere, steps: steps - 1, lookup: wayFrom(from, address, next) })
}

/** Some servers pack what nobody has asked them to, and say so even of an empty answer. */
function unpacked(reply: IncomingMessage) {
  const packing = reply.headers['content-encoding']?.trim().toLowerCase() ?? ''
  const { BROTLI_OPERATION_FLUSH, Z_SYNC_FLUSH } = constants
  if (packing === 'br')
    return pipeline(reply, createBrotliDecompress({ finishFlush: BROTLI_OPERATION_FLUSH }), () => {})
  if (!/^(x-gzip|gzip|deflate)$/.test(packing)) return reply
  return pipeline(reply, createUnzip({ finishFlush: Z_SYNC_FLUSH }), () => {})
}

function answer(response: ServerResponse, status: number, reason: string, tag?: string, body?: Uint8Array) {
  response.statusCode = status
  response.statusMessage = reason
  // Never a page: it would run under the planner's own address.
  response.setHeader('Content-Type', 'text/plain; charset=utf-8')
  response.setHeader('X-Content-Type-Options', 'nosniff')
  response.setHeader('Cache-Control', 'no-store')
  if (tag) response.setHeader('ETag', tag)
  response.end(body)
}

/** In words for the user. The page can't see them in the status line: proxies in front of this server drop that text. */
export function refuse(response: ServerResponse, status: number, reason: string) {
  response.setHeader('X-Relay-Refusal', reason)
  answer(response, status, reason)
}

function reasonOf(error: unknown): string {
  if (error instanceof LeadsHome)
    return 'This address leads on to a server in your own network, which no server outside may have asked. If you know that server, enter its own address here.'
  const { code = 'the line was cut' } = error as NodeJS.ErrnoException
  return /CERT|SSL|TLS|VERIFY|EPROTO/.test(code)
    ? `This server has no HTTPS that can be trusted (${code}). The address of a server at home may begin with http://.`
    : `No server answers at this address (${code}). Check its spelling, and whether the server is on.`
}

export const createRelay =
  ({ methods, loginHeader, passedHeaders, followsElsewhere }: RelayRules): RequestListener =>
  async (request, response) => {
    const refusal = refusalOf(request)
    if (refusal) return refuse(response, refusal.status, refusal.reason)
    const { method = '', headers } = request
    if (!methods.includes(method)) return refuse(response, 405, 'Method Not Allowed')
    const target = new URL(request.url ?? '/', 'http://page').searchParams.get('url')
    // The page only wants to know whether it may ask.
    if (target === null) return answer(response, 204, 'No Content')
    const address = URL.canParse(target) ? new URL(target) : null
    if (!address || !/^https?:$/.test(address.protocol) || address.username || address.password) {
      return refuse(response, 400, 'The address must begin with https:// or http:// and hold no login')
    }

    const line = new AbortController()
    response.once('close', () => line.abort())
    try {
      // Whole, before the first byte goes on: of an upload that is cut off here, a server would store one half.
      const body = await readUpTo(longest, request.iterator({ destroyOnReturn: false }))
      if (!body) {
        // Browsers read no answer before they have sent everything.
        request.resume()
        return refuse(response, 413, 'No more than 64 MB can be sent to another server')
      }
      const passed: Record<string, string> = { 'Accept-Encoding': 'identity', accept: '*/*', 'User-Agent': 'node' }
      for (const name of passedHeaders) if (headers[name]) passed[name] = String(headers[name])
      if (headers[loginHeader]) passed.Authorization = String(headers[loginHeader])
      const reply = await ask(address, { method, headers: passed, body, signal: line.signal }, { followsElsewhere })
      const text = await readUpTo(longest, unpacked(reply))
      if (!text) return refuse(response, 502, 'This server sends more than 64 MB')
      const wait = reply.headers['retry-after']
      if (wait) response.setHeader('Retry-After', wait)
      answer(response, reply.statusCode ?? 502, reply.statusMessage ?? '', reply.headers.etag, text)
    } catch (error) {
      refuse(response, 502, reasonOf(error))
    }
  }
