import type { IDBPDatabase } from 'idb'
import { sameData } from '../../lib/canonicalJson'
import { isMap } from '../../lib/isMap'
import type { DatabaseName } from '../../platform/databases'
import { kvStoreName, openKvDatabase } from '../../platform/kvDatabase'
import { breathe } from '../../platform/pageTime'
import type { NoteBases } from '../../sync/merge/notes'
import type { NoteLineages, PulledRow, SentCopy } from '../rows'
import type { KnownRows } from './knownRows'

// For each row the text on which this device and the server last agreed. Whatever differs from it has to be sent; what
// stands here and is missing from the planner has gone since. Each row is written by itself: an edit doesn't write all years.

// Names of rows hold a colon; these don't.
const besideKey = 'beside'
/** Names the last write of any window. */
const turnKey = 'turn'
/** All rows in one map, as an earlier version has kept them. */
const formerKey = 'tolvane-vault-db-sync-snapshot'
const pageLength = 2000

/** By entity id. Null: the server has no such row. */
export type RowTexts = Map<string, string | null>

export interface Beside {
  /** The rows by which the server is known again. */
  knownRows: KnownRows
  /** Up to which number of the sequence any rows have come in or gone out. Earlier versions leave none here. */
  lastNews?: number
  /** Rows of other devices whose time has not come here. */
  later: PulledRow[]
  /** Notes that were sent, and may have arrived although no answer came. */
  sentNotes: NoteBases
  /** By entity id, the copies of a record that were sent likewise. Earlier versions leave only when each was last changed. */
  sentRecords: Record<string, (SentCopy | number)[]>
  /** How often anything was sent. A local store that knows of less has lost its last minute. */
  sendings: number
  /** Whose writes went into the notes that were sent or pulled last. */
  lineages: NoteLineages
}

const nothing: Beside = { knownRows: [], later: [], sentNotes: {}, sentRecords: {}, sendings: 0, lineages: {} }

async function readRows(database: IDBPDatabase): Promise<Map<string, string>> {
  const rows = new Map<string, string>()
  for (let range: IDBKeyRange | undefined; ; ) {
    const [keys, texts] = await Promise.all([
      database.getAllKeys(kvStoreName, range, pageLength),
      database.getAll(kvStoreName, range, pageLength),
    ])
    keys.forEach((key, index) => {
      if (String(key).includes(':')) rows.set(String(key), texts[index])
    })
    const last = keys.at(-1)
    if (last === undefined || keys.length < pageLength) return rows
    range = IDBKeyRange.lowerBound(last, true)
    await breathe()
  }
}

export type Baseline = ReturnType<typeof createBaseline>

/**
 * Where the browser keeps no database, it holds until the page goes. So does what is agreed while the local store refuses
 * the planner's changes: the next start knows nothing of them, and has to hear of them from the server.
 */
export function createBaseline(isStored: () => boolean, name: DatabaseName = 'tolvane-db-sync') {
  let rows = new Map<string, string>()
  let beside = nothing
  let turn: unknown = null
  /** What the database lacks of that. */
  let unwritten: RowTexts | null = null

  /** Writes all of it or nothing. */
  async function store(texts: RowTexts, besideThem: Beside, isWhole = false): Promise<void> {
    const isLasting = isWhole || isStored()
    const database = isLasting ? await openKvDatabase(name) : null
    const waiting = isWhole ? null : unwritten
    if (database) {
      const { unwrap } = await import('idb')
      const writing = database.transaction(kvStoreName, 'readwrite')
      // A promise for each row would take the page longer than all else.
      const rowStore = unwrap(writing.store)
      const next = crypto.randomUUID()
      if (isWhole) rowStore.clear()
      for (const [entityId, text] of new Map([...(waiting ?? []), ...texts])) {
        if (text === null) rowStore.delete(entityId)
        else rowStore.put(text, entityId)
      }
      if (isWhole || waiting || besideThem !== beside) rowStore.put(besideThem, besideKey)
      rowStore.put(next, turnKey)
      await writing.done
      turn = next
    }
    unwritten = isLasting ? null : new Map([...(waiting ?? []), ...texts])
    if (isWhole) rows = new Map()
    beside = besideThem
    for (const [entityId, text] of texts) {
      if (text === null) rows.delete(entityId)
      else rows.set(entityId, text)
    }
  }

  return {
    get: (entityId: string) => rows.get(entityId),
    ids: () => rows.keys(),
    isEmpty: () => rows.size === 0,
    beside: () => beside,
    /** Takes over what other windows have written. Answers whether there was anything. */
    async load(): Promise<boolean> {
      const database = await openKvDatabase(name)
      const stored = await database?.get(kvStoreName, turnKey)
      if (!database || stored === turn) return false
      unwritten = null
      const former: unknown = stored ? null : await database.get(kvStoreName, formerKey)
      if (isMap(former)) await store(new Map(Object.entries(former as Record<string, string>)), nothing, true)
      else {
        rows = await readRows(database)
        beside = { ...nothing, ...(await database.get(kvStoreName, besideKey)) }
        turn = stored
      }
      return true
    },
    async write(texts: RowTexts, change: Partial<Beside> = {}): Promise<void> {
      const changed = { ...beside, ...change }
      const isSame = sameData(changed, beside)
      if (texts.size > 0 || !isSame || unwritten) await store(texts, isSame ? beside : changed)
    },
    clear: () => store(new Map(), nothing, true),
  }
}
