import { isMap } from '../../lib/isMap'
import { getSyncDeviceId } from '../../platform/deviceId'
import { observedStore } from '../../platform/localStore'
import { underLock } from '../../platform/locks'
import type { TextStore } from '../../platform/textStore'
import {
  classifySnapshotRead,
  type DirectAccessTransport,
  decideSettledWrite,
  directAccessPlace,
  directAccessTransport,
  isConflictCopyName,
  rememberSnapshotWriter,
  settleWindowMs,
  writersKeyOf,
} from '../../sync'
import { eventsFolder, intentRetentionMs, readStoredIntentConfig } from '../intentConfig'
import { handledEvents } from '../receive/handledEvents'
import { mergeEventSets, type SharedEvent } from './eventSet'

// In a folder that another app carries about, all events stand in one file, and every device and app writes the whole of
// it. What this device has sent it remembers, and puts in again when another's write has thrown it out.

const fileName = 'zelvo-events.json'
const writersKey = writersKeyOf(directAccessPlace)
const eventLedgerKey = 'tolvane-direct-access-intent-ledger'

const byId = (events: SharedEvent[]) => Object.fromEntries(events.map(event => [event.event_id, event]))
const idsOf = (events: unknown[]) => events.map(event => (isMap(event) ? event.event_id : null)).join('\n')

interface FileParts {
  transport: Pick<DirectAccessTransport, 'eventsRead' | 'eventsWrite' | 'writeThrottleMs' | 'files'>
  store: TextStore
  now(): number
  deviceId(): string
  /** The events with which this device was done before that time, in ms. */
  doneBefore(time: number): Promise<ReadonlySet<string>>
  /** Runs the work while no other window reads or writes the file. */
  underLock<T>(work: () => Promise<T>): Promise<T>
}

type MergedEvents = ReturnType<typeof mergeEventSets>
export type EventSetFile = ReturnType<typeof createEventSetFile>

export function createEventSetFile({ transport, store, now, deviceId, doneBefore, underLock }: FileParts) {
  /** What a full store has refused. */
  let unsaved: Record<string, SharedEvent> = {}
  let lastWriteAt = 0
  let pending: ReturnType<typeof decideSettledWrite>['pending'] | undefined

  const folder = () => eventsFolder(readStoredIntentConfig())
  const path = () => `${folder()}/${fileName}`

  /** Fails while the file can't be read, or holds something else: then it must not be written either. */
  async function read(): Promise<{ writtenBy?: unknown; events: unknown[] }> {
    const found = classifySnapshotRead(await transport.eventsRead(path()))
    if (found.kind === 'absent') return { events: [] }
    if (found.kind === 'snapshot' && isMap(found.remote) && Array.isArray(found.remote.events)) {
      return { ...found.remote, events: found.remote.events }
    }
    throw new Error(found.kind === 'error' ? found.error : `no event set: ${found.kind}`)
  }

  function readSent(): Record<string, SharedEvent> {
    try {
      return { ...JSON.parse(store.read(eventLedgerKey) ?? '{}'), ...unsaved }
    } catch {
      return unsaved
    }
  }

  /** Answers whether they outlive the page. */
  function writeSent(sent: Record<string, SharedEvent>): boolean {
    try {
      store.write(eventLedgerKey, JSON.stringify(sent))
      unsaved = {}
      return true
    } catch {
      unsaved = sent
      return false
    }
  }

  /** Keeps events that go into the file whenever it is next read. */
  const remember = (events: SharedEvent[]) => writeSent({ ...byId(events), ...readSent() })

  /**
   * Answers which events are over, and forgets those that were sent from here. How old one is says little: a clock that is
   * wrong would drop what others have yet to read.
   */
  async function endedEvents(): Promise<ReadonlySet<string>> {
    const ended = await doneBefore(now() - intentRetentionMs())
    const sent = Object.values(readSent())
    const kept = sent.filter(({ event_id }) => !ended.has(event_id))
    if (kept.length < sent.length) writeSent(byId(kept))
    return ended
  }

  function isWriteDue({ events, isChanged, hasOwnNews }: MergedEvents, fileIds: string): boolean {
    if (!isChanged) pending = undefined
    if (!isChanged || hasOwnNews) return isChanged
    const fingerprint = `${fileIds}\0${idsOf(events)}`
    const settled = decideSettledWrite(pending, fingerprint, now(), settleWindowMs(store, writersKey, deviceId()))
    pending = settled.pending
    return settled.write
  }

  async function write(events: SharedEvent[]): Promise<void> {
    lastWriteAt = now()
    const text = JSON.stringify({ version: 1, writtenBy: deviceId(), events })
    if (!(await transport.eventsWrite(path(), text))) console.error('[direct-access] event set write failed')
  }

  async function bringTogether(isUrgent: boolean): Promise<MergedEvents> {
    const { writtenBy, events: present } = await read()
    if (typeof writtenBy === 'string' && writtenBy !== deviceId()) rememberSnapshotWriter(store, writersKey, writtenBy)
    const ended = await endedEvents()
    const merged = mergeEventSets(present, Object.values(readSent()), ended)
    const mayWrite = isUrgent || Math.abs(now() - lastWriteAt) >= transport.writeThrottleMs
    if (isWriteDue(merged, idsOf(present)) && mayWrite) await write(merged.events)
    return merged
  }

  /** What only a copy of the file still has, whoever has sent it. */
  async function takeIn(copy: unknown): Promise<void> {
    const present = new Set((await read()).events)
    const copied = isMap(copy) && Array.isArray(copy.events) ? copy.events : []
    const { events } = mergeEventSets([...present], copied, await endedEvents())
    const lost = events.filter(event => !present.has(event))
    if (lost.length > 0 && !remember(lost)) throw new Error('No room for the events of a copy')
  }

  return {
    read,

    /** When two devices write at once, the app that carries the folder leaves one of both texts beside the file. */
    async takeInCopies(): Promise<void> {
      for (const name of (await transport.files.list(folder())) ?? []) {
        if (!isConflictCopyName(name, fileName)) continue
        const copy = classifySnapshotRead(await transport.files.read(`${folder()}/${name}`))
        // Others are still on their way.
        if (copy.kind !== 'snapshot') continue
        await takeIn(copy.remote)
        await transport.files.remove(`${folder()}/${name}`)
      }
    },

    /** All events, those of the file and those that were sent from here. */
    list: () => underLock(async () => (await bringTogether(false)).events),

    /** Whether the event stands in the file. If not, it comes there with the next look. */
    publish(event: SharedEvent): Promise<boolean> {
      remember([event])
      return underLock(async () => {
        const { confirmed } = await bringTogether(true)
        if (confirmed.includes(event.event_id)) return true
        return (await read()).events.some(present => isMap(present) && present.event_id === event.event_id)
      })
    },
  }
}

export const eventSetFile = createEventSetFile({
  transport: directAccessTransport,
  store: observedStore,
  now: Date.now,
  deviceId: getSyncDeviceId,
  doneBefore: handledEvents.doneBefore,
  underLock: work => underLock('tolvane-event-set', work),
})
