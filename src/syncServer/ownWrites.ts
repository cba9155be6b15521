// The server tells every device of each change, also the one that made it. By these numbers a page knows its own.

const keptMs = 600_000
const mostKept = 4096

/** When each number was written, the oldest first. */
const written = new Map<number, number>()

function prune(now: number): void {
  for (const [seq, at] of written) {
    if (now - at <= keptMs && written.size <= mostKept) return
    written.delete(seq)
  }
}

export function rememberOwnSeq(seq: unknown, now = Date.now()): void {
  if (typeof seq !== 'number' || !Number.isFinite(seq) || seq <= 0) return
  // A server with an old copy of its data gives a number twice.
  written.delete(seq)
  written.set(seq, now)
  prune(now)
}

/** 0 when nothing was written of late. */
export const lastOwnSeq = () => [...written.keys()].at(-1) ?? 0

export function isOwnSeq(seq: number, now = Date.now()): boolean {
  prune(now)
  return written.has(seq)
}
