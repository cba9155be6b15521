import type { App } from 'obsidian'
import { isMap } from '../src/lib/isMap'
import type { KnownRows } from '../src/syncServer/engine/knownRows'
import type { Pairing } from './settings'

// What belongs to this copy of the vault alone. It never travels with the notes.

/** What this copy and the server know of a note, or of a goal's link to its note. */
export interface KnownNote {
  path: string
  kind: 'daily' | 'scoped' | 'link'
  targetId?: string
  /** The file's time when it was last looked at. */
  mtime?: number
  /** What stood in the file when it was last the same as on the server. */
  agreed?: string
  /** What the server has, and the time of the file that it came from. */
  latest?: string
  latestAt?: number
}

export interface Row {
  seq: number
  envelope: string
}

export interface AppliedIntent {
  path: string | null
  /** The link that has to be reported, too. */
  subject?: string
  at: number
}

export interface CopyMemory {
  deviceId: string
  /** How the planner calls this copy. */
  name: string
  /** Server and account, and the pairing. */
  owner: string
  generation: string
  /** The number up to which the server's rows are known. */
  since: number
  /** Those that may be needed again. */
  rows: string[]
  /** The latest rows, and the number up to which the server had them when it was found to have an older copy of its data. */
  known: KnownRows
  lostFrom?: number
  /** The pairing and its settings. A server that has lost them gets them back. */
  told: Record<string, Row>
  /** Edits that the vault holds, while their rows are still there. */
  applied: Record<string, AppliedIntent>
  /** The latest of those whose rows have gone: a planner may send one again when the server has lost the mark of it. */
  taken: string[]
  /** By what observations are about. */
  notes: Record<string, KnownNote>
}

const key = 'tolvane-bridge'

export function loadMemory(app: App): CopyMemory {
  const stored = app.loadLocalStorage(key)
  return {
    deviceId: crypto.randomUUID(),
    name: '',
    owner: '',
    generation: '',
    since: 0,
    rows: [],
    known: [],
    told: {},
    applied: {},
    taken: [],
    notes: {},
    ...(isMap(stored) && stored),
  }
}

/** Without room for it, the next start reads everything anew. */
export function saveMemory(app: App, memory: CopyMemory): void {
  try {
    app.saveLocalStorage(key, memory)
  } catch {
    console.warn('Tolvane bridge: there is no room to remember what was reported')
  }
}

/** What the server has of them is yet to be heard. Which text is the latest, only a copy can tell that had it. */
export const withoutTold = (notes: CopyMemory['notes']): CopyMemory['notes'] =>
  Object.fromEntries(
    Object.entries(notes).map(([subject, { latest, latestAt, mtime, agreed, ...note }]) => [
      subject,
      latest === undefined || agreed === latest ? { ...note, agreed } : note,
    ]),
  )

/** What was known of another server counts for nothing; after a new pairing, notes are still those that were agreed on. */
export function memoryFor(memory: CopyMemory, { vaultUrl, accountId, generation }: Pairing): CopyMemory {
  const owner = `${vaultUrl} ${accountId}`
  if (memory.owner === owner && memory.generation === generation) return memory
  const { deviceId, name, applied, taken, notes } = memory
  const begun = { deviceId, name, owner, generation, since: 0, rows: [], known: [], told: {} }
  return memory.owner === owner
    ? { ...begun, applied, taken, notes: withoutTold(notes) }
    : { ...begun, applied: {}, taken: [], notes: {} }
}
