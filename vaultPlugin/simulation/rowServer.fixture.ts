/*
 * Keeps the server's rows in a map and answers requests through answer(): POST writes, DELETE
 * leaves a tombstone, and other methods read. Each change takes the next number of one counter, by
 * which readers ask for what is new to them. A restore exchanges the rows but leaves that counter
 * alone.
 */
import type { WrittenRow } from '../../src/syncServer/client/vaultClient'
import { bridgeRowIds } from '../../src/vaultText/rows/bridgeRows'

// The rows of the sync server, without its disk.

interface Row {
  seq: number
  envelope: string
  deletedAt: string | null
}

const pageLength = 20
/** Who applies edits, and that a copy is alive, is written again and again. */
const isNews = (id: string) => !id.startsWith(bridgeRowIds.copy) && id !== bridgeRowIds.applier

export function rowServer() {
  const rows = new Map<string, Row>()
  let backup = new Map<string, Row>()
  let seq = 0
  let writes = 0

  function put(id: string, envelope: string, deletedAt: string | null = null) {
    if (isNews(id)) writes++
    // A new object replaces the old row and none is changed in place, so a shallow copy of the map
    // is enough for a backup.
    rows.set(id, { seq: ++seq, envelope, deletedAt })
    return seq
  }
  const shown = ([entityId, row]: [string, Row]) => ({ entityId, ...row, deleted: row.deletedAt !== null })

  function remove(id: string) {
    const row = rows.get(id)
    if (!row) return null
    // A first deletion takes a new number, so that list readers hear of it. A repeated one answers
    // the old number and writes nothing.
    return { seq: row.deletedAt ? row.seq : put(id, '', new Date(0).toISOString()) }
  }

  function read(id: string, since: number) {
    if (id !== 'list') {
      const row = rows.get(id)
      return row ? shown([id, row]) : null
    }
    // Sorted, as a map keeps the place of an id that is set again. Of 45 new rows a reader gets
    // 20, 20 and 5, if it asks each time from the last seq it got.
    const news = [...rows].filter(([, row]) => row.seq > since).sort(([, one], [, other]) => one.seq - other.seq)
    return { rows: news.slice(0, pageLength).map(shown), hasMore: news.length > pageLength }
  }

  function write(written: WrittenRow[]) {
    const isLiving = (id: string) => rows.get(id)?.deletedAt === null
    // With insertOnly a living row stays as it is, but a missing or deleted one is written. If
    // nothing was written, maxSeq is undefined and drops out of the JSON.
    const numbers = written.flatMap(({ entityId, envelope, insertOnly }) =>
      insertOnly && isLiving(entityId) ? [] : put(entityId, envelope),
    )
    return { maxSeq: numbers.at(-1) }
  }

  return {
    writes: () => writes,
    backUp: () => {
      backup = new Map(rows)
    },
    /** The numbers follow the clock, so none is given out again. */
    restore() {
      rows.clear()
      for (const [id, row] of backup) rows.set(id, row)
    },
    /** Edits that no copy of the vault has taken. */
    waiting: () => [...rows].filter(([id, row]) => id.startsWith(bridgeRowIds.intent) && !row.deletedAt).length,
    answer(method: string, address: string, body?: string) {
      const { pathname, searchParams } = new URL(address)
      const id = decodeURIComponent(pathname.split('/').at(-1) ?? '')
      const answer =
        method === 'POST'
          ? write(JSON.parse(body ?? '').rows)
          : method === 'DELETE'
            ? remove(id)
            : read(id, Number(searchParams.get('since')))
      return { ok: answer !== null, status: answer ? 200 : 404, text: JSON.stringify(answer ?? {}) }
    },
  }
}
