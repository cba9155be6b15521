import { askPhone, desktopBridge, phoneBridge, type ShellAnswer } from '../../platform/bridges'
import { askOwnRelay, type MissingRelayKey } from '../../platform/ownRelay'
import { breathe } from '../../platform/pageTime'
import { messageOf } from '../../platform/shellAnswers'
import { SyncError } from '../syncError'

// Every request to a WebDAV server. A browser may not speak to one, so the planner's own server passes the request on;
// the shells ask by themselves.

export interface WebdavAnswer {
  status: number
  ok: boolean
  statusText: string
  etag: string | null
  /** When the server wants to be asked again; a shell may not tell. */
  retryAfter?: string | null
  text: string
}

/** Long enough for years of plans on a slow line. Without an end, a dead line would hold up every later request. */
const timeoutMs = 120_000

/** The page can't name its credentials to a relay as it would to a server: the browser takes that for its own. */
const relays = {
  webdav: { path: '/api/webdav-proxy/', loginHeader: 'X-WebDAV-Auth' },
  calendar: { path: '/api/calendar-proxy/', loginHeader: 'X-Calendar-Auth' },
  webhook: { path: '/api/webhook-proxy/', loginHeader: 'X-Webhook-Auth' },
}
type Relay = (typeof relays)[keyof typeof relays]

const networkError = (message: string, cause?: unknown) => new SyncError('NETWORK_ERROR', message, { cause })

function directHeaders({ loginHeader }: Relay, headers: Record<string, string>): Record<string, string> {
  const { [loginHeader]: login, ...others } = headers
  return login ? { ...others, Authorization: login } : others
}

function fromShell(answer: ShellAnswer | null, missing: string): WebdavAnswer {
  if (!answer) throw networkError(missing)
  const { status, ok, headers, body } = answer
  const statusText = answer.statusText || answer.error || ''
  return { status, ok, statusText, etag: headers?.etag ?? null, retryAfter: headers?.['retry-after'], text: body ?? '' }
}

/** Decoded piece by piece as it comes: at once, the letters of ten years keep the page from drawing. */
async function textOf({ body }: Response): Promise<string> {
  const reader = body?.getReader()
  const decoder = new TextDecoder()
  let text = ''
  for (let piece = await reader?.read(); piece?.value; piece = await reader?.read()) {
    text += decoder.decode(piece.value, { stream: true })
    await breathe()
  }
  return text + decoder.decode()
}

interface Asked {
  method: string
  headers: Record<string, string>
  body?: string
}

async function askRelay({ path }: Relay, address: string, asked: Asked, keys?: string[]) {
  const signal = AbortSignal.timeout(timeoutMs)
  const response = await askOwnRelay(`${path}?url=${encodeURIComponent(address)}`, { ...asked, signal }, keys)
  const refusal = response.headers.get('X-Relay-Refusal')
  const missing = response.headers.get('X-Relay-Missing')?.toUpperCase() as Uppercase<MissingRelayKey> | undefined
  if (refusal) throw new SyncError(missing ? `RELAY_${missing}` : 'NETWORK_ERROR', refusal)
  // The relay passes everything on as plain text. A server without one answers with a page of its own.
  if (response.headers.get('Content-Type')?.startsWith('text/html')) {
    throw networkError('The server of this page does not pass requests on to other servers.')
  }
  const { status, ok, statusText } = response
  const [etag, retryAfter] = ['ETag', 'Retry-After'].map(name => response.headers.get(name))
  return { status, ok, statusText, etag: etag ?? null, retryAfter, text: await textOf(response) }
}

/** The shells ask other servers by themselves. */
export const hasShellNetwork = () => Boolean(phoneBridge()?.httpRequest || desktopBridge()?.proxyFetch)

async function request(relay: Relay, address: string, asked: Asked, keys?: string[]): Promise<WebdavAnswer> {
  const { method, headers, body } = asked
  try {
    if (phoneBridge()?.httpRequest) {
      const answer = askPhone('httpRequest', method, address, JSON.stringify(directHeaders(relay, headers)), body ?? '')
      return fromShell(answer as ShellAnswer | null, 'Native HTTP bridge unavailable')
    }
    const desktop = desktopBridge()
    if (desktop?.proxyFetch) {
      const answer = await desktop.proxyFetch(method, address, directHeaders(relay, headers), body ?? null)
      return fromShell(answer, "The desktop shell's network bridge is unavailable.")
    }
    return await askRelay(relay, address, asked, keys)
  } catch (error) {
    throw error instanceof SyncError ? error : networkError(messageOf(error), error)
  }
}

/** Fails with a `SyncError` when no whole answer comes. What the server then holds is unknown. */
export const webdavRequest = (method: string, address: string, headers: Record<string, string>, body?: string) =>
  request(relays.webdav, address, { method, headers, body })

/**
 * Reads a calendar; `login` is the value of an authorization header. Fails as `webdavRequest` does. A thread hands in the
 * keys of the relay.
 */
export function calendarRequest(address: string, login?: string, keys?: string[]) {
  const headers = {
    Accept: 'text/calendar, text/plain, */*',
    ...(login && { [relays.calendar.loginHeader]: login }),
  }
  return request(relays.calendar, address, { method: 'GET', headers }, keys)
}

/** Hands a JSON text to another program's address. Fails as `webdavRequest` does. */
export const webhookRequest = (address: string, body: string, login?: string) =>
  request(relays.webhook, address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', ...(login && { [relays.webhook.loginHeader]: login }) },
    body,
  })

/** Creates the folder and the missing ones above it, but never the server's root. */
export async function ensureWebdavFolder(address: string, headers: Record<string, string>): Promise<void> {
  const { status } = await webdavRequest('MKCOL', address, headers)
  if (![404, 405, 409].includes(status) || !URL.canParse(address)) return
  const parent = new URL(address)
  parent.pathname = parent.pathname.replace(/[^/]*\/*$/, '')
  if (parent.pathname === '/') return
  await ensureWebdavFolder(parent.href, headers)
  await webdavRequest('MKCOL', address, headers)
}
