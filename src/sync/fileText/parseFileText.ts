import { breathe } from '../../platform/pageTime'
import { inPieces, inThread } from '../../platform/thread'
import type { cutWork, Piece } from './cutWork'

const thread = inThread<typeof cutWork>(
  () => new Worker(new URL('./cutWorker.ts', import.meta.url), { type: 'module' }),
  async () => (await import('./cutWork')).cutWork,
)

/** What is shorter takes no longer than a frame. */
const longText = 300_000

function joined(shares: unknown[]): unknown {
  if (shares.length === 1) return shares[0]
  if (Array.isArray(shares[0])) return shares.flat()
  return Object.fromEntries(shares.flatMap(share => Object.entries(share as object)))
}

async function parsePieces(text: string): Promise<unknown> {
  const { port1, port2 } = new MessageChannel()
  const arrived = new Promise<Piece[]>(resolve => {
    const pieces: Piece[] = []
    port1.onmessage = ({ data }: MessageEvent<Piece | null>) => (data ? pieces.push(data) : resolve(pieces))
  })
  try {
    // What can't be cut says so here, and no last piece comes.
    await thread.cut(inPieces({ text }), port2)
    const shares = new Map<string | null, unknown[]>()
    for (const [key, piece] of await arrived) {
      await breathe()
      const known = shares.get(key)
      if (known) known.push(JSON.parse(piece))
      else shares.set(key, [JSON.parse(piece)])
    }
    const [beside] = shares.get(null) ?? []
    shares.delete(null)
    return { ...(beside as object), data: Object.fromEntries([...shares].map(([key, parts]) => [key, joined(parts)])) }
  } finally {
    port1.close()
  }
}

/** As `JSON.parse`. The page draws and answers keys while it reads the plans of years. */
export async function parseFileText(text: string): Promise<unknown> {
  if (text.length < longText) return JSON.parse(text)
  // Whatever a thread fails at, the page tries itself: its error says what is wrong with the text.
  return parsePieces(text).catch(() => JSON.parse(text))
}
