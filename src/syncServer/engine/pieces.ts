import { breathe } from '../../platform/pageTime'
import type { WrittenRow } from '../client/vaultClient'
import { type Entity, rowText } from '../rows'

/** What has to pass a proxy: the usual ones refuse more than a megabyte. */
const [mostRows, mostBytes] = [500, 950_000]
const bytesBesideEnvelope = 150
const bytesOf = ({ envelope }: WrittenRow) => envelope.length + bytesBesideEnvelope
/** Whether it holds one row that is bigger than any piece should be. */
export const isOutsize = ([row]: WrittenRow[]) => row !== undefined && bytesOf(row) > mostBytes

/** How many rows are sealed between two pauses. Each costs the page a third of a millisecond. */
const sealedAtOnce = 20

interface Steps {
  seal(entityId: string, entity: Entity): Promise<WrittenRow>
  send(piece: WrittenRow[]): Promise<void>
}

/** Sends rows in pieces, so that each has arrived as soon as it is answered, whatever becomes of the next. */
export async function sendInPieces(rows: Map<string, Entity>, { seal, send }: Steps): Promise<void> {
  let piece: WrittenRow[] = []
  let bytes = 0

  async function flush(): Promise<void> {
    await send(piece)
    piece = []
    bytes = 0
  }

  // What no piece can hold may be refused: it goes last, and holds up nothing else.
  const surplusOf = (entity: Entity) => Math.max(0, rowText(entity).length - mostBytes / 2)
  const ordered = [...rows].sort(([, one], [, other]) => surplusOf(one) - surplusOf(other))
  for (let start = 0; start < ordered.length; start += sealedAtOnce) {
    const some = ordered.slice(start, start + sealedAtOnce)
    for (const row of await Promise.all(some.map(entry => seal(...entry)))) {
      const rowBytes = bytesOf(row)
      if (piece.length === mostRows || (piece.length > 0 && bytes + rowBytes > mostBytes)) await flush()
      piece.push(row)
      bytes += rowBytes
    }
    await breathe()
  }
  if (piece.length > 0) await flush()
}
