import { eventIdTime } from '../event/eventIds'
import { sealOf } from '../event/sealedEvents'
import type { EventSetFile } from '../folders/eventSetFile'
import { intentRetentionMs } from '../intentConfig'
import { loadWebdavIntentsKey } from '../keys/intentKeys'
import type { EventSource } from './receiveAll'

/** Events in a shared folder, all in one file. An earlier version took ids of another form for a `bound`. */
export const sharedEvents = (file: Pick<EventSetFile, 'list'>, place: string, bound: string | null): EventSource => ({
  name: 'directAccess',
  place,
  retentionMs: intentRetentionMs(),
  bound: bound && eventIdTime(bound) ? bound : null,
  loadKey: loadWebdavIntentsKey,
  list: async () =>
    (await file.list()).map(event => ({ id: event.event_id, seal: sealOf(event), read: async () => event })),
})
