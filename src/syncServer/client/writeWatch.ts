// Warns in the console when a row is written back and forth, as when two devices don't agree on it.

type Write = { at: number; polarity: 'upsert' | 'delete'; contentHash: string | null }

/**
 * Must stay above `redundantWrites`: the oldest write has no predecessor, so eight kept ones hold
 * seven redundant ones at most.
 */
const keptWrites = 8
const watchedEntities = 500
const redundantWrites = 4
const windowMinutes = 10
const windowMs = windowMinutes * 60_000
const hashedLength = 4096

/** By entity id, the last written one last. */
const histories = new Map<string, { writes: Write[]; warnedAt: number }>()

/**
 * The length goes in front, so texts that differ in length never count as the same, even where the
 * hashed beginning is equal. `>>> 0` keeps the number from being negative.
 */
function contentHashOf(envelope: string): string {
  let hash = 0x811c9dc5
  const end = Math.min(envelope.length, hashedLength)
  for (let at = 0; at < end; at++) hash = Math.imul(hash ^ envelope.charCodeAt(at), 0x01000193)
  return `${envelope.length}:${(hash >>> 0).toString(36)}`
}

/**
 * An upsert after an upsert counts only when the content is the same, so ordinary edits of a row
 * add nothing.
 */
const isRedundant = (write: Write, previous: Write | undefined) =>
  previous !== undefined &&
  (write.polarity !== previous.polarity || write.polarity === 'delete' || write.contentHash === previous.contentHash)

/** Without an envelope, the row was deleted. */
export function trackEntityWrite(entityId: string, envelope?: string): void {
  const now = Date.now()
  const history = histories.get(entityId) ?? { writes: [], warnedAt: Number.NEGATIVE_INFINITY }
  const write: Write =
    envelope === undefined
      ? { at: now, polarity: 'delete', contentHash: null }
      : { at: now, polarity: 'upsert', contentHash: contentHashOf(envelope) }
  history.writes = [...history.writes, write].slice(-keptWrites)
  // A Map keeps a key's place when it is set again; deleting it first moves it to the end, so the
  // first key is the row unwritten for longest.
  histories.delete(entityId)
  histories.set(entityId, history)
  const [longestUnwritten] = histories.keys()
  // A call adds one row at most, so dropping one is enough.
  if (histories.size > watchedEntities && longestUnwritten !== undefined) histories.delete(longestUnwritten)

  const recent = history.writes.filter(({ at }) => at >= now - windowMs)
  const count = recent.filter((one, at) => isRedundant(one, recent[at - 1])).length
  if (count < redundantWrites || now - history.warnedAt < windowMs) return
  history.warnedAt = now
  const reason = 'redundant writes (polarity flips, repeat deletes or identical rewrites)'
  const polarities = history.writes.map(({ polarity }) => polarity).join(' -> ')
  console.warn(
    `[vault] WRITE LOOP? entity ${entityId}: ${count} ${reason} in the last ${windowMinutes} min — ${polarities}`,
  )
}
