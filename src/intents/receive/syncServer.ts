import * as v from 'valibot'
import { fromBase64 } from '../../lib/base64'
import { messageOf } from '../../platform/shellAnswers'
import type { TextStore } from '../../platform/textStore'
import type { VaultClient } from '../../syncServer'
import { sealOf } from '../event/sealedEvents'
import { vaultCursorKey } from '../intentConfig'
import type { IntentsKey } from '../keys/intentKeys'
import { type EventSource, receiveAll } from './receiveAll'
import { logTrouble, type World } from './receiveEvent'

// The server counts the events that it holds, so this device remembers up to where it has dealt with all of them.

const placeKey = 'tolvane-db-intent-cursor-place'
const pageLength = 500

const rowSchema = v.object({
  eventId: v.pipe(v.string(), v.minLength(1)),
  envelope: v.string(),
  seq: v.pipe(v.number(), v.integer(), v.minValue(0)),
})

function decodeVaultIntentRow(row: unknown) {
  const { eventId, envelope, seq } = v.parse(rowSchema, row)
  return { id: eventId, seq, event: JSON.parse(new TextDecoder().decode(fromBase64(envelope))) as unknown }
}

type Row = ReturnType<typeof decodeVaultIntentRow>

interface Mailbox {
  client: Pick<VaultClient, 'intentsList'>
  accountId: string
  place: string
  loadKey(): Promise<IntentsKey | null>
  store: TextStore
}

/** From the beginning for another server or account, and after what is no number: the handled ids tell the rest. */
function readCursor({ place, store }: Mailbox): number {
  const seq = Number(store.read(vaultCursorKey))
  return (store.read(placeKey) ?? place) === place && Number.isSafeInteger(seq) && seq > 0 ? seq : 0
}

/** Takes in what has come since. Fails when the server can't be asked. */
export async function drainSyncServer(mailbox: Mailbox, world: World): Promise<void> {
  const { client, accountId, place, loadKey, store } = mailbox
  const rows: Row[] = []
  const begun = readCursor(mailbox)

  async function fetchRows(): Promise<void> {
    let since = begun
    for (let hasMore = true; hasMore; ) {
      const page = await client.intentsList(accountId, { since, limit: pageLength })
      const before = since
      for (const row of page.rows) {
        since = Math.max(since, Number(row.seq) || 0)
        try {
          rows.push(decodeVaultIntentRow(row))
        } catch (error) {
          console.warn('[db-intent] Skipping unparseable row:', messageOf(error))
          logTrouble(world, 'row_parse_error')
        }
      }
      // A server that counts no further would be asked for ever.
      hasMore = page.hasMore && since > before
    }
  }

  const source: EventSource = {
    name: 'vault',
    place,
    loadKey,
    // An earlier version has left a number: what follows it is new.
    bound: begun > 0 ? '' : null,
    only: { form: 'sealed', refusal: 'plaintext_rejected' },
    // The server itself drops what has expired.
    retentionMs: Number.POSITIVE_INFINITY,
    async list() {
      await fetchRows()
      return rows.map(({ id, event }) => ({ id, seal: sealOf(event), read: async () => event }))
    },
  }
  const waiting = await receiveAll(source, world)
  let cursor = begun
  for (const { id, seq } of rows) {
    if (waiting.has(id)) break
    cursor = seq
  }
  store.write(placeKey, place)
  store.write(vaultCursorKey, String(cursor))
}
