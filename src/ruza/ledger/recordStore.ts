import { lazily } from '../../lib/lazily'
import { hasLocks } from '../../platform/locks'
import { type RuzaRecord, validateRuzaRecord } from '../records'
import { finishRestore, restoreMarkKey, whileRestoring } from './finishRestore'
import type { LedgerOwner } from './ledgerDatabase'
import { ledgerThread } from './ledgerThread'
import { waitingList } from './waitingList'
import { applyWrites, type LedgerWrite, type WriteOutcome } from './writes'

type StoreResult<T> = { ok: true; value: T } | { ok: false; error: string }

/** What one window tells the others: the copies that it has written, or, without any, that the list is another one. */
interface News {
  owner: LedgerOwner
  copies?: RuzaRecord[]
}

const channelName = 'tolvane-ruza'
const otherWindows = lazily(() => new BroadcastChannel(channelName))

/** Null removes a key. */
export type WriteTexts = (texts: Record<string, string | null>) => boolean

async function attempt<T>(work: () => Promise<T>): Promise<StoreResult<T>> {
  try {
    return { ok: true, value: await work() }
  } catch (error) {
    return { ok: false, error: error instanceof Error ? error.message : String(error) }
  }
}

export type RuzaRecordStore = ReturnType<typeof createRuzaRecordStore>

/** Where one owner's ledger stands: in its database, or in the local store when that does not open. */
export function createRuzaRecordStore(owner: LedgerOwner, database = ledgerThread) {
  const waiting = waitingList(owner)
  const canLock = hasLocks()
  let hasDatabase = true

  async function mode(): Promise<'indexeddb' | 'fallback' | 'readonly'> {
    // Where its thread does not answer, the database may still be whole.
    hasDatabase = await database.opens().catch(() => true)
    return hasDatabase ? 'indexeddb' : canLock ? 'fallback' : 'readonly'
  }

  const tell = (copies: RuzaRecord[]) => otherWindows().postMessage({ owner, copies } satisfies News)

  /** Also the planner that has taken this one's place in the window, which hears nothing of its own channel. */
  function tellEverybody(): void {
    const channel = new BroadcastChannel(channelName)
    channel.postMessage({ owner } satisfies News)
    channel.close()
  }

  async function readDatabase(): Promise<RuzaRecord[]> {
    await whileRestoring(() => finishRestore(database))
    const pieces = await database.read(owner)
    const list: RuzaRecord[] = []
    for (let piece = 0; piece < pieces; piece++) {
      const records = await database.fetch(piece)
      // Whoever shows them asks for it: thousands at once would hold up the picture.
      records.forEach(validateRuzaRecord)
      list.push(...records)
    }
    return list
  }

  async function writeDatabase(writes: LedgerWrite[]): Promise<WriteOutcome> {
    const outcome = await database.write(owner, writes)
    await waiting.remove(writes.map(({ record }) => record))
    return outcome
  }

  return {
    writable: async () => (await mode()) !== 'readonly',
    /** Whether a next start would find these Dos, although they are still to be written. */
    keep(records: RuzaRecord[]): boolean {
      // The local store is the ledger itself then, into which nothing may come unseen.
      if (!hasDatabase) return false
      try {
        waiting.add(records)
        return true
      } catch {
        return false
      }
    },

    /** With what the database does not hold yet. */
    read: () =>
      attempt(async () =>
        (await mode()) === 'indexeddb'
          ? { list: await readDatabase(), unwritten: waiting.read(), lacksPast: false }
          : { list: waiting.read(), unwritten: [], lacksPast: true },
      ),

    /** One step that nothing else comes between. */
    update: (writes: LedgerWrite[]) =>
      attempt(async () => {
        const place = await mode()
        if (place === 'readonly') throw new Error('readOnly')
        const { copies, refused } =
          place === 'fallback' ? await waiting.change(list => applyWrites(list, writes)) : await writeDatabase(writes)
        tell(copies)
        return { copies, refused }
      }),

    /**
     * Puts this list in place of all that stands. `write` has to write the texts that it is given in one step with its own,
     * and answers whether it did: else the ledger stays as it is.
     */
    restore: (list: RuzaRecord[], write: WriteTexts) =>
      attempt(() =>
        whileRestoring(async () => {
          const place = await mode()
          if (place === 'readonly') throw new Error('readOnly')
          if (place === 'fallback') return write(waiting.textsOf(list))
          const mark = crypto.randomUUID()
          await database.layAside({ owner, list, mark })
          // What waits would bring back what was replaced.
          const isWritten = write({ ...waiting.textsOf([]), [restoreMarkKey]: mark })
          await finishRestore(database).catch(error =>
            console.warn('[ruza] the next start finishes the restore:', error),
          )
          tellEverybody()
          return isWritten
        }),
      ),

    /** Hears what other windows write. Returns the function that ends it. */
    observe(listener: (copies?: RuzaRecord[]) => void) {
      const listen = ({ data }: MessageEvent<News>) => data.owner === owner && listener(data.copies)
      otherWindows().addEventListener('message', listen)
      return () => otherWindows().removeEventListener('message', listen)
    },
  }
}
