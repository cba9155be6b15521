import { readText, unobservedStore } from '../../platform/localStore'
import { underLock } from '../../platform/locks'
import { setAside } from '../../platform/setAside'
import { sameRecordData } from '../pickRecord'
import type { RuzaRecord } from '../records'
import type { LedgerOwner } from './ledgerDatabase'
import { joinLists } from './writes'

const guestKey = 'records'

function readList(key: string): RuzaRecord[] {
  const text = readText(key)
  if (text === null) return []
  try {
    return joinLists(JSON.parse(text), [])
  } catch (error) {
    if (setAside(key)) return []
    throw error
  }
}

/**
 * The Dos that have yet to reach the database, in the local store, so that no reload can lose them. Where the database
 * does not open, they stay until a start on which it does.
 */
export function waitingList(owner: LedgerOwner) {
  const ownKey = owner === null ? guestKey : `${guestKey}:${owner}`

  /** What was done before signing in goes with the plans into the account. */
  const read = () => (owner === null ? readList(guestKey) : joinLists(readList(guestKey), readList(ownKey)))

  /** What the store holds when it is this list that waits. */
  const textsOf = (list: RuzaRecord[]): Record<string, string | null> => ({
    [ownKey]: list.length > 0 ? JSON.stringify(list) : null,
    ...(ownKey !== guestKey && { [guestKey]: null }),
  })

  /** Fails, and changes nothing, where the store has no room. */
  function write(list: RuzaRecord[]): void {
    for (const [key, text] of Object.entries(textsOf(list))) {
      if (text !== null) unobservedStore.write(key, text)
      else if (readText(key) !== null) unobservedStore.remove(key)
    }
  }

  /** One step that no other window comes between. */
  const change = <Made extends { list: RuzaRecord[] }>(make: (list: RuzaRecord[]) => Made): Promise<Made> =>
    underLock('tolvane-ruza', async () => {
      const made = make(read())
      write(made.list)
      return made
    })

  return {
    read,
    textsOf,
    change,
    /** At once: a page that closes waits for no lock. */
    add: (records: RuzaRecord[]) => write(joinLists(read(), records)),
    remove(records: RuzaRecord[]) {
      const written = new Map(joinLists(records, []).map(record => [record.id, record]))
      return change(list => ({ list: list.filter(copy => !sameRecordData(copy, written.get(copy.id))) }))
    },
  }
}

export const waitingDos = (owner: LedgerOwner) => waitingList(owner).read()
