import type { RequestListener } from 'node:http'
import { calendarRelay, calendarRelayPath } from './calendarRelay.ts'
import { refuse } from './relay.ts'
import { type RelayLock, reasons } from './relayLocks.ts'
import { webdavRelay, webdavRelayPath } from './webdavRelay.ts'
import { webhookRelay, webhookRelayPath } from './webhookRelay.ts'

const relays: Record<string, RequestListener> = {
  [webdavRelayPath]: webdavRelay,
  [calendarRelayPath]: calendarRelay,
  [webhookRelayPath]: webhookRelay,
}

/** The relays, for whoever opens the lock; `page` answers all other requests. */
export const withRelays =
  (page: RequestListener, lock: RelayLock): RequestListener =>
  (request, response) => {
    const path = Object.keys(relays).find(path => request.url?.startsWith(path))
    const relay = path && relays[path]
    if (!relay) return page(request, response)
    const missing = lock(request)
    if (!missing) return relay(request, response)
    // The planner has a text of its own for it, and asks for the key.
    response.setHeader('X-Relay-Missing', missing)
    refuse(response, 401, reasons[missing])
  }
