import type { McpUndoOp, McpUndoRecord } from '../../src/mcp/protocol'
import type { McpJournal } from '../../src/platform/bridges'

/** As many as a panel can list; all others are only counted. */
const listed = 200

interface Entry {
  seq: number
  groupKey: string
  summary: string
  op: McpUndoOp
}

/** The id of the touched record; for a day of a series, that of the series. */
function groupKeyOf(op: McpUndoOp): string {
  if ('blockId' in op) return String(op.blockId)
  if ('templateId' in op) return String(op.templateId)
  if ('taskId' in op) return String(op.taskId)
  if ('goalId' in op) return op.goalId
  return 'projectId' in op ? op.projectId : op.entityId
}

const titleIn = (summary: string) => /“(.*)”/s.exec(summary)?.[1] ?? summary

/** What assistants have changed since the program was started, and how to take it back. */
export function createJournal() {
  let entries: Entry[] = []
  let lastSeq = 0

  return {
    add({ summary, op }: McpUndoRecord) {
      // The newest first, as they are undone.
      entries.unshift({ seq: ++lastSeq, groupKey: groupKeyOf(op), summary, op })
    },
    /** All, or those of one record. */
    entries: (groupKey?: string) => entries.filter(entry => groupKey === undefined || entry.groupKey === groupKey),
    remove(gone: Entry[]) {
      entries = entries.filter(entry => !gone.includes(entry))
    },
    clear() {
      entries = []
    },
    shown(): McpJournal {
      const groups = new Map<string, McpJournal['groups'][number]>()
      for (const { groupKey: key, summary } of entries) {
        const group = groups.get(key) ?? { key, label: titleIn(summary), count: 0 }
        groups.set(key, { ...group, count: group.count + 1 })
      }
      const shown = entries.slice(0, listed).map(({ seq, summary, groupKey }) => ({ seq, summary, groupKey }))
      return { total: entries.length, entries: shown, groups: [...groups.values()] }
    },
  }
}

export type Journal = ReturnType<typeof createJournal>
