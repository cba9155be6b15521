import { openKvDatabase } from '../../platform/kvDatabase'
import { eventIdTime } from '../event/eventIds'

// What this device has dealt with, whichever way it came. An event is marked only when the store holds what it has
// changed. So none is lost, however late it comes, and none acts twice.

/** Why an event still waits. */
export interface Trouble {
  /** Where, and with which key, it can't be read. */
  inVain?: string[]
  /** How often reading it has failed, and when last, in ms. */
  failures?: number
  triedAt?: number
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

export function createHandledEvents(databaseName = 'tolvane-intents-handled') {
  async function open() {
    const database = await openKvDatabase(databaseName, opened => {
      for (const name of ['handled', 'troubles', 'places']) opened.createObjectStore(name)
    })
    if (!database) throw new Error('This browser keeps no databases')
    return database
  }

  async function mark(ids: Iterable<string>): Promise<void> {
    const now = Date.now()
    const transaction = (await open()).transaction('handled', 'readwrite')
    for (const id of ids) transaction.store.put(now, id)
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
    has: async (id: string): Promise<boolean> => (await (await open()).get('handled', id)) !== undefined,
    mark,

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

    /** Ids of another form tell no time: they stay. */
    async prune(now: number): Promise<void> {
      const database = await open()
      for (const name of ['handled', 'troubles']) {
        const ids = (await database.getAllKeys(name)) as string[]
        // A clock that has run ahead must not make this device forget.
        const latest = Math.min(
          now,
          ids.reduce((last, id) => Math.max(last, eventIdTime(id) || 0), 0),
        )
        const transaction = database.transaction(name, 'readwrite')
        for (const id of ids) if (eventIdTime(id) < latest - keptMs) transaction.store.delete(id)
        await transaction.done
      }
    },
  }
}

export const handledEvents = createHandledEvents()
