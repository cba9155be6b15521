/*
 * Puts the relays in front of a page: a request whose URL begins with the path of a relay goes
 * there once the lock finds nothing missing, and all others reach the page without being asked for
 * a key.
 */
import type { RequestListener } from 'node:http'
import { calendarRelay, calendarRelayPath } from './calendarRelay.ts'
import { type RelayLock, refuseWithout } from './relayLocks.ts'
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
    // Before the relay runs, so that a refused request reaches no other server.
    const missing = lock(request)
    if (missing) refuseWithout(missing, response)
    else relay(request, response)
  }
