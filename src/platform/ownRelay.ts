import { readText, writeText } from './localStore'
import { seal, unseal } from './secrets'

// No page may ask other servers. The planner's own server does it in its place, and may want a key for that: a device
// token of the sync that it serves, or the password that its host has set.

/** For the last, its host has to set a password first. */
export type MissingRelayKey = 'token' | 'password' | 'setting'

export const relayKeyKey = 'tolvane-relay-key'

/** Counts at once: sealing takes a moment. */
let typedNow: string | null = null
let readOwnToken = async () => ''

/** Takes the way to the device token of the page's own sync server: it opens the relays as well. */
export function lendOwnToken(read: typeof readOwnToken): void {
  readOwnToken = read
}

export async function keepRelayKey(key: string): Promise<void> {
  typedNow = key
  writeText(relayKeyKey, await seal(key))
  typedNow = null
}

/** All that may fit. */
export async function relayKeys(): Promise<string[]> {
  const typed = typedNow ?? (await unseal(readText(relayKeyKey) ?? ''))
  return [typed, await readOwnToken()].flatMap(key => key || [])
}

/** A header takes no other signs. */
const asBytes = (text: string) => String.fromCharCode(...new TextEncoder().encode(text))

const missingFrom = ({ headers }: Response) => headers.get('X-Relay-Missing') as MissingRelayKey | null

interface RelayRequest extends RequestInit {
  headers?: Record<string, string>
}

/** Asks a relay, with the first key that fits. A thread has no local store: its window hands the keys in. */
export async function askOwnRelay(path: string, request: RelayRequest, keys?: string[]): Promise<Response> {
  const ask = (key?: string) => {
    const headers = { ...request.headers, 'X-Requested-With': 'planner', ...(key && { 'X-Relay-Key': asBytes(key) }) }
    return fetch(path, { cache: 'no-store', ...request, headers })
  }
  const [first, ...others] = keys ?? (await relayKeys())
  let response = await ask(first)
  for (const key of others) if (missingFrom(response)) response = await ask(key)
  return response
}

/** What keeps the page from asking other servers. Null when nobody can tell: there may be no relay at all. */
export async function askWhetherOpen(): Promise<{ missing: MissingRelayKey | null; refusal: string | null } | null> {
  const response = await askOwnRelay('/api/webdav-proxy/', { signal: AbortSignal.timeout(20_000) }).catch(() => null)
  const refusal = response?.headers.get('X-Relay-Refusal') ?? null
  return response && (refusal || response.status === 204) ? { missing: missingFrom(response), refusal } : null
}
