import { isMap } from '../../lib/isMap'
import { messageOf } from '../../platform/shellAnswers'
import { isEncryptedEnvelope, openCopy } from '../crypto/fileKey'
import { classifySnapshotRead } from '../snapshot/rules'

/** What a shared file looks like from here, without a word of what stands in it. */
export interface SnapshotFacts {
  state: 'absent' | 'downloading' | 'error' | 'present'
  bytes: number
  lastModified: string | null
  taskCount: number | null
  inboxCount: number | null
  error: string | null
  encrypted: boolean
}

export interface SeenSnapshot {
  snapshot: SnapshotFacts
  /** What the file holds, for whoever merges it on trial. Null when that can't be read. */
  content: Record<string, unknown> | null
}

const unseen = {
  bytes: 0,
  lastModified: null,
  taskCount: null,
  inboxCount: null,
  error: null,
  encrypted: false,
}

const lengthOf = (list: unknown) => (Array.isArray(list) ? list.length : null)

/** Parsers quote the text that they don't understand, and that may be a task. */
const withoutQuotes = (error: unknown) => messageOf(error).replace(/(\.\.\.)?".*"(\.\.\.)?/s, '…')

function parserMessage(text: string): string {
  try {
    JSON.parse(text)
    return ''
  } catch (error) {
    return withoutQuotes(error)
  }
}

function describeContent(value: unknown, bytes: number): SeenSnapshot {
  const content = isMap(value) ? value : {}
  const data = isMap(content.data) ? content.data : {}
  const snapshot: SnapshotFacts = {
    ...unseen,
    state: 'present',
    bytes,
    lastModified: typeof content.lastModified === 'string' ? content.lastModified : null,
    taskCount: lengthOf(data.tasks),
    inboxCount: lengthOf(data.unscheduledTasks),
  }
  return { snapshot, content }
}

export function describeSnapshotFile(text: string | null): SeenSnapshot {
  const read = classifySnapshotRead(text)
  const bytes = new TextEncoder().encode(text ?? '').length
  if (read.kind === 'snapshot') {
    if (!isEncryptedEnvelope(read.remote)) return describeContent(read.remote, bytes)
    return { snapshot: { ...unseen, state: 'present', bytes, encrypted: true }, content: null }
  }
  if (read.kind === 'unparseable') {
    const error = `unparseable JSON (${parserMessage(text ?? '')})`
    return { snapshot: { ...unseen, state: 'error', bytes, error }, content: null }
  }
  const error = read.kind === 'error' ? read.error : null
  return { snapshot: { ...unseen, state: read.kind, error }, content: null }
}

/** The same with what an encrypted file holds, if a key of this device opens it. */
export async function describeOpenedSnapshot(text: string | null): Promise<SeenSnapshot> {
  const seen = describeSnapshotFile(text)
  if (!seen.snapshot.encrypted) return seen
  const failed = (reason: string) => ({ ...seen, snapshot: { ...seen.snapshot, error: `cannot decrypt: ${reason}` } })
  try {
    const copy = await openCopy(JSON.parse(text ?? ''))
    if (!copy) return failed('no key of this device opens it')
    const { snapshot, content } = describeContent(copy.value, seen.snapshot.bytes)
    return { snapshot: { ...snapshot, encrypted: true }, content }
  } catch (error) {
    return failed(withoutQuotes(error))
  }
}
