/*
 * Takes in batches of sealed envelopes for an account and hands back, page by page, those that
 * have not expired. A batch is checked as a whole, expired rows are deleted, and then each
 * envelope is offered to the table under a number of the account's sequence. A reader passes the
 * last number it has seen as `since`, and gets the higher ones in order.
 */
import { type Call, listOf, numberOf, Refusal, type Service, textOf } from './call'
import { createNumberedWrites } from './numberedWrites'
import { takePage } from './pages'
import type { Store } from './store'

interface StoredIntent {
  eventId: string
  envelope: string
  seq: number
  expiresAt: number
  storedAt: number
}

function timeOf(value: unknown): number {
  const time = Date.parse(String(value))
  if (Number.isNaN(time)) throw new Refusal(400, 'expiresAt must be a time')
  return time
}

/** The mailbox in which apps leave sealed messages for each other, until these expire. */
export function createIntents(store: Store): Service {
  const writeNumbered = createNumberedWrites(store)
  const dropExpired = store.prepare('delete from intents where expires_at <= ?')
  // One that is sent again, since its answer was lost, stays as it is: nobody handles it twice.
  const put = store.prepare(`
    insert into intents (account, event_id, seq, envelope, expires_at, stored_at) values (?, ?, ?, ?, ?, ?)
    on conflict do nothing`)
  const after = store.prepare(`
    select event_id as eventId, envelope, seq, expires_at as expiresAt, stored_at as storedAt from intents
    where account = ? and seq > ? and expires_at > ? order by seq`)

  function write({ account, body }: Call) {
    const events = listOf(body.events, 'events').map(event => ({
      id: textOf(event.eventId, 'eventId'),
      envelope: textOf(event.envelope, 'envelope'),
      expiresAt: timeOf(event.expiresAt),
    }))
    const now = Date.now()
    // Runs after the checks, so a malformed batch deletes nothing. The list filters by time as
    // well, since expired rows stay until the next batch.
    dropExpired.run(now)
    const maxSeq = writeNumbered(account, events, ({ id, envelope, expiresAt }, seq) =>
      put.run(account, id, seq, envelope, expiresAt, now),
    )
    // maxSeq is undefined when the batch was empty or all of it was stored before: then no event
    // goes out.
    return { body: { maxSeq }, event: maxSeq === undefined ? undefined : { seq: maxSeq, app: 'intents' } }
  }

  function list(call: Call) {
    // Read lazily: takePage stops at a full page.
    const rows = after.iterate(call.account, numberOf(call, 'since', 0), Date.now()) as Iterable<StoredIntent>
    const page = takePage(rows, numberOf(call, 'limit', 500))
    const shown = page.rows.map(({ expiresAt, storedAt, ...intent }) => ({
      ...intent,
      expiresAt: new Date(expiresAt).toISOString(),
      serverMtime: new Date(storedAt).toISOString(),
    }))
    return { body: { ...page, rows: shown } }
  }

  return call => {
    const route = `${call.method} ${call.path.join('/')}`
    if (route === 'POST intents/batch') return write(call)
    return route === 'GET intents/list' ? list(call) : undefined
  }
}
