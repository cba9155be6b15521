/*
 * Stores and hands out sealed records by account, app and id, without looking into their
 * envelopes. Writes and deletions go through `writeNumbered`, which gives them the sequence number
 * that devices later pass as `since` to fetch what is newer. A caller can send the number it has
 * seen, and a record that has moved on since then is left alone and reported as missed.
 */
import { type Call, latestNumber, listOf, numberOf, Refusal, type Service, textOf } from './call'
import { createNumberedWrites } from './numberedWrites'
import { takePage } from './pages'
import type { Store } from './store'

interface StoredEntity {
  entityId: string
  seq: number
  envelope: string
  deletedAt: number | null
}

/**
 * `numberOf` admits no `deletedAt` beyond the last time a `Date` can hold, so `toISOString`
 * doesn't throw here.
 */
const shown = ({ deletedAt, ...entity }: StoredEntity) => ({
  ...entity,
  deleted: deletedAt !== null,
  deletedAt: deletedAt === null ? null : new Date(deletedAt).toISOString(),
})

/**
 * The sealed records of each app. A deleted one leaves a mark for good: a device that comes back after a year has to learn
 * of it.
 */
export function createEntities(store: Store): Service {
  const writeNumbered = createNumberedWrites(store)
  const columns = 'id as entityId, seq, envelope, deleted_at as deletedAt'
  const find = store.prepare(`select ${columns} from entities where account = ? and app = ? and id = ?`)
  const after = store.prepare(`select ${columns} from entities where account = ? and app = ? and seq > ? order by seq`)
  // A new id is always inserted; the conditions concern only a row that exists. With `insertOnly`
  // just a deleted one is replaced. The last value is what the caller has seen: a row at 7 stays
  // as it is for a caller who saw 5, and is overwritten for one who saw 7.
  const put = store.prepare(`
    insert into entities (account, app, id, seq, envelope) values (?, ?, ?, ?, ?)
    on conflict do update set seq = excluded.seq, envelope = excluded.envelope, deleted_at = null
      where (deleted_at is not null or not ?) and seq <= ?`)
  // A live row is marked only if its number isn't above `seen`. One already deleted takes only a
  // later time: marked at 100, it ignores 50 and a repeated 100, but moves to 200.
  const markDeleted = store.prepare(`
    update entities set seq = ?, envelope = '', deleted_at = ?
    where account = ? and app = ? and id = ? and (deleted_at is null and seq <= ? or deleted_at < ?)`)

  function write({ account, body }: Call, app: string) {
    const rows = listOf(body.rows, 'rows').map(row => ({
      id: textOf(row.entityId, 'entityId'),
      envelope: textOf(row.envelope, 'envelope'),
      insertOnly: row.insertOnly ? 1 : 0,
      seen: typeof row.seen === 'number' ? row.seen : null,
    }))
    const missed: string[] = []
    const maxSeq = writeNumbered(account, rows, ({ id, envelope, insertOnly, seen }, seq) => {
      const result = put.run(account, app, id, seq, envelope, insertOnly, seen ?? seq)
      // Without `seen` the caller didn't ask, so a row skipped because of `insertOnly` isn't
      // reported.
      if (seen !== null && !result.changes) missed.push(id)
      return result
    })
    return {
      body: { maxSeq, ...(missed.length > 0 && { missed }) },
      event: maxSeq === undefined ? undefined : { seq: maxSeq, app },
    }
  }

  function read(account: string, app: string, id: string) {
    const entity = find.get(account, app, id) as StoredEntity | undefined
    if (!entity) throw new Refusal(404, 'no such row')
    return shown(entity)
  }

  function remove(call: Call, app: string, id: string) {
    const { account } = call
    const deletedAt = numberOf(call, 'deletedAt', Date.now())
    // By default the highest number possible, so that a deletion without `seen` applies to
    // whatever is stored.
    const seen = numberOf(call, 'seen', latestNumber)
    const changed = writeNumbered(account, [id], (_, seq) =>
      markDeleted.run(seq, deletedAt, account, app, id, seen, deletedAt),
    )
    // Read again after the write: an unknown id ends in a 404, and a row that is still live was
    // newer than `seen`.
    const { seq, deleted } = read(account, app, id)
    return {
      body: { seq, ...(!deleted && { missed: true }) },
      event: changed === undefined ? undefined : { seq, app },
    }
  }

  function list(call: Call, app: string) {
    const rows = after.iterate(call.account, app, numberOf(call, 'since', 0)) as Iterable<StoredEntity>
    const page = takePage(rows)
    return { body: { ...page, rows: page.rows.map(shown) } }
  }

  return call => {
    const { method, path, account } = call
    const [area, app, name] = path
    if (area !== 'sync' || !app || !name || path.length > 3) return undefined
    if (method === 'POST' && name === 'batch') return write(call, app)
    // With GET, `list` is a command and any other name an id.
    if (method === 'GET') return name === 'list' ? list(call, app) : { body: read(account, app, name) }
    return method === 'DELETE' ? remove(call, app, name) : undefined
  }
}
