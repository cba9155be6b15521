import { underLock } from '../../platform/locks'
import { messageOf } from '../../platform/shellAnswers'
import { compareEventIds, eventIdTime } from '../event/eventIds'
import { namesOf } from '../event/sealedEvents'
import type { IntentsKey } from '../keys/intentKeys'
import type { Trouble } from './handledEvents'
import { type Arrival, logTrouble, receiveEvent, type World } from './receiveEvent'

// The one way in: whatever brings events, they are taken in the order in which they were made, and each acts once.

/** What has come is no whole event, as while its sender still writes it. Nothing is wrong with the way to it. */
export class BrokenEventError extends Error {}

interface ListedEvent {
  id: string
  /** Where the whole event is listed. */
  seal?: string
  /** Null when it is gone, or not here yet. */
  read(): Promise<unknown>
}

export interface EventSource {
  name: string
  /** What is known of one place says nothing of another. */
  place: string
  /** Fails when nobody can tell. */
  list(): Promise<ListedEvent[]>
  loadKey?(): Promise<IntentsKey | null>
  only?: Arrival['only']
  /** The last event that an earlier version has handled here. */
  bound?: string | null
  /** For how long events count, in ms. */
  retentionMs: number
}

/** After so many failures an event no longer holds up those behind it, and is tried less often. */
const patience = 5
const restMs = 15 * 60_000

const isResting = ({ failures = 0, triedAt = 0 }: Trouble, now: number) =>
  failures >= patience && now >= triedAt && now < triedAt + restMs

/** Answers the ids of those that still wait. */
export async function receiveAll(source: EventSource, world: World): Promise<Set<string>> {
  const { handled, now } = world
  const listed = await source.list()
  const ids = listed.map(({ id }) => id)
  const known = await handled.read(source.place, ids, source.bound ?? null)
  // A sibling seals anew for each way. What came another way first would act again by this seal, under another id.
  const seals = listed.flatMap(({ id, seal }) =>
    seal && known.handled.has(id) && !known.handled.has(seal) ? seal : [],
  )
  if (seals.length > 0) await handled.mark(seals)
  const news = listed.filter(({ id }) => !known.handled.has(id)).sort((one, other) => compareEventIds(one.id, other.id))
  const oldest = now().getTime() - source.retentionMs
  const isTooOld = ({ id }: ListedEvent) => eventIdTime(id) < oldest
  const passedBy = news.filter(isTooOld).map(({ id }) => id)
  if (passedBy.length > 0) {
    await handled.mark(passedBy)
    logTrouble(world, `too_old: ${passedBy.join(', ')}`, 'warn')
  }
  const events = news.filter(event => !isTooOld(event))
  if (events.length === 0) return new Set()
  const key = (await source.loadKey?.()) ?? null
  const keyMark = `${source.name} ${key?.id ?? 'no key'}`
  const waiting = new Set(events.map(({ id }) => id))

  // Both answer whether the next one can be taken.

  function settle(id: string): true {
    waiting.delete(id)
    return true
  }

  async function noteFailure(id: string, trouble: Trouble, error: unknown): Promise<boolean> {
    const failures = (trouble.failures ?? 0) + 1
    await handled.note(id, { ...trouble, failures, triedAt: now().getTime() })
    const isBroken = error instanceof BrokenEventError
    console.warn('[intent] Error processing', `${id}: ${messageOf(error)}`)
    if (failures === (isBroken ? 1 : patience)) logTrouble(world, isBroken ? 'parse_error' : messageOf(error))
    return isBroken || failures > patience
  }

  async function take({ id, read }: ListedEvent): Promise<boolean> {
    const trouble = known.troubles.get(id) ?? {}
    const { inVain = [] } = trouble
    if (inVain.includes(source.name)) return settle(id)
    if (inVain.includes(keyMark) || isResting(trouble, now().getTime())) return true
    let raw: unknown
    try {
      raw = await read()
    } catch (error) {
      return noteFailure(id, trouble, error)
    }
    if (raw === null) return true
    return underLock('tolvane-intents', async () => {
      const names = [id, ...namesOf(raw)]
      // Another window or way may have been quicker.
      if (await handled.hasAny(names)) {
        await handled.mark(names)
        return settle(id)
      }
      const outcome = await receiveEvent(raw, { key, only: source.only, isOld: known.old.has(id) }, world)
      if (outcome === 'not now') return false
      if (outcome === 'done') await handled.mark(names)
      else await handled.note(id, { ...trouble, inVain: [...inVain, outcome === 'no key' ? keyMark : source.name] })
      return outcome === 'no key' || settle(id)
    })
  }

  for (const event of events) if (!(await take(event))) break
  return waiting
}
