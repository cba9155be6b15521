import type { DatabaseName } from '../../platform/databases'
import { openKvDatabase } from '../../platform/kvDatabase'
import { compareEventIds, eventIdTime } from '../event/eventIds'
import type { IntentEvent } from '../event/schemas'

// What this device has dealt with, whichever way it came, and when. An event is marked only when the store holds what it
// has changed. So none is lost, however late it comes, and none acts twice: also not under another id, since an encrypted
// one is marked by the salt of its seal, too.

/** Why an event still waits. */
export interface Trouble {
  /** Where, and with which key, it can't be read. */
  inVain?: string[]
  /** How often reading it has failed, and when last, in ms. */
  failures?: number
  triedAt?: number
  /** It came before what it speaks of. Then it counts as handled, and acts once that is here. */
  early?: EarlyEvent
}

export interface EarlyEvent {
  event: IntentEvent
  seal?: string
  /** In ms: when it came. */
  cameAt: number
}

interface Known {
  handled: Set<string>
  troubles: Map<string, Trouble>
  /** Stood at the place before this device first looked there. */
  old: Set<string>
}

/** Longer than any event is kept. */
const keptMs = 400 * 24 * 60 * 60_000

export type HandledEvents = ReturnType<typeof createHandledEvents>

export function createHandledEvents(databaseName: DatabaseName = 'tolvane-intents-handled', now = Date.now) {
  async function open() {
    const database = await openKvDatabase(databaseName, opened => {
      for (const name of ['handled', 'troubles', 'places']) opened.createObjectStore(name)
    })
    if (!database) throw new Error('This browser keeps no databases')
    return database
  }

  async function mark(names: string[]): Promise<void> {
    const transaction = (await open()).transaction('handled', 'readwrite')
    for (const name of names) transaction.store.put(now(), name)
    await transaction.done
  }

  return {
    /**
     * What is known, for somebody who has listed a place. `bound` is the last event that an earlier version, which kept no
     * list, has handled there.
     */
    async read(place: string, listed: string[], bound: string | null): Promise<Known> {
      const database = await open()
      const [handled, ids, troubles, stored] = await Promise.all([
        database.getAllKeys('handled') as Promise<string[]>,
        database.getAllKeys('troubles') as Promise<string[]>,
        database.getAll('troubles') as Promise<Trouble[]>,
        database.get('places', place) as Promise<string[] | undefined>,
      ])
      const passed = stored || bound === null ? [] : listed.filter(id => id <= bound)
      if (passed.length > 0) await mark(passed)
      const old = stored ?? (bound === null ? listed : [])
      if (!stored) await database.put('places', old, place)
      return {
        handled: new Set([...handled, ...passed]),
        troubles: new Map(ids.map((id, index) => [id, troubles[index] ?? {}])),
        old: new Set(old),
      }
    },

    /** Asked again right before an event acts: another window or way may have been quicker. */
    async hasAny(names: string[]): Promise<boolean> {
      const database = await open()
      const marks = await Promise.all(names.map(name => database.get('handled', name)))
      return marks.some(mark => mark !== undefined)
    },
    mark,

    /** What this device was done with before that time, in ms. */
    async doneBefore(time: number): Promise<Set<string>> {
      const database = await open()
      const [ids, times] = await Promise.all([database.getAllKeys('handled'), database.getAll('handled')])
      return new Set((ids as string[]).filter((_, index) => times[index] < time))
    },

    /** In the order in which they were made. */
    async early(): Promise<EarlyEvent[]> {
      const troubles: Trouble[] = await (await open()).getAll('troubles')
      return troubles
        .flatMap(({ early }) => early ?? [])
        .sort((one, other) => compareEventIds(one.event.event_id, other.event.event_id))
    },

    /** What was handled since then acts once more. */
    async forgetSince(time: number): Promise<void> {
      const transaction = (await open()).transaction('handled', 'readwrite')
      for (let entry = await transaction.store.openCursor(); entry; entry = await entry.continue()) {
        if (entry.value >= time) entry.delete()
      }
      await transaction.done
    },

    async note(id: string, trouble: Trouble): Promise<void> {
      await (await open()).put('troubles', trouble, id)
    },

    async prune(): Promise<void> {
      const database = await open()
      for (const name of ['handled', 'troubles']) {
        const [ids, values] = await Promise.all([database.getAllKeys(name), database.getAll(name)])
        const times = (ids as string[]).map(eventIdTime)
        // A clock that has run ahead must not make this device forget.
        const latest = Math.min(
          now(),
          times.reduce((last, time) => Math.max(last, time || 0), 0),
        )
        const transaction = database.transaction(name, 'readwrite')
        for (const [index, time] of times.entries()) {
          // A seal tells no time, and an old event may have been dealt with just now.
          const last = name === 'handled' ? Math.max(time || 0, values[index]) : time
          if (last < latest - keptMs) transaction.store.delete(ids[index] as string)
        }
        await transaction.done
      }
    },
  }
}

export const handledEvents = createHandledEvents()
