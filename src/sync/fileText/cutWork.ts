import { isMap } from '../../lib/isMap'
import { fromPieces } from '../../platform/thread'

/** A share of what stands in the file's data under a key; without a key, what stands beside the data. */
export type Piece = [key: string | null, text: string]

const recordsAtOnce = 200

/** Short lists of the records, or short maps. */
function sharesOf(value: unknown): unknown[] {
  const entries = Array.isArray(value) ? value : isMap(value) ? Object.entries(value) : []
  if (entries.length <= recordsAtOnce) return [value]
  const shares = Array.from({ length: Math.ceil(entries.length / recordsAtOnce) }, (_, index) =>
    entries.slice(index * recordsAtOnce, (index + 1) * recordsAtOnce),
  )
  return Array.isArray(value) ? shares : shares.map(share => Object.fromEntries(share))
}

export const cutWork = {
  /** Sends the text of a sync file in pieces that are quickly parsed. */
  async cut(whole: MessagePort, pieces: MessagePort): Promise<void> {
    const { text = '' } = await fromPieces(whole)
    const { data, ...rest } = JSON.parse(text)
    if (!isMap(data)) throw new Error('No data')
    const send = (piece: Piece | null) => pieces.postMessage(piece)
    send([null, JSON.stringify(rest)])
    for (const [key, value] of Object.entries(data))
      for (const share of sharesOf(value)) send([key, JSON.stringify(share)])
    send(null)
  },
}
