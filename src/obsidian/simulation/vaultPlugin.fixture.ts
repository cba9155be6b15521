import type { Observation } from '../bridge/bridgeRows'
import { applyNoteOperation } from '../notes/applyNoteOperation'
import type { NoteWrite } from '../pass/passTypes'
import type { WaitingRecord } from '../waitingList'
import type { Folder } from './vaultProgram.fixture'

// The vault's plugin beside a folder, and what stands on the server between it and the planners.

interface Row {
  record: WaitingRecord
  isApplied: boolean
}

export class VaultPlugin {
  /** By date. */
  readonly told = new Map<string, Observation>()
  private rows: Row[] = []
  private count = 0
  /** How often it has changed or told anything. */
  writes = 0

  constructor(
    private folder: Folder,
    private now: () => number,
    /** It waits until an editor has saved. */
    private isTyping: (date: string) => boolean,
  ) {}

  waiting = (): WaitingRecord[] => this.rows.map(({ record }) => record)

  send(writes: NoteWrite[]): void {
    for (const { date, from, text } of writes) {
      const record = { type: 'daily_note_write', date, content: text, origin: from ?? '' } as const
      const createdAt = new Date(this.now()).toISOString()
      this.rows.push({ record: { ...record, v: 1, intentId: String(this.count++), createdAt }, isApplied: false })
      this.writes++
    }
  }

  /** It applies, tells, and only then deletes what it has applied. The notes app may be closed in between. */
  round(stopAfter: number): void {
    if (stopAfter < 1) return
    for (const row of this.rows) {
      const date = String(row.record.date)
      if (this.isTyping(date)) continue
      const result = row.isApplied ? null : applyNoteOperation(this.folder.get(date)?.text ?? null, row.record)
      row.isApplied = true
      if (result && 'text' in result && result.changed && result.text !== null) {
        this.folder.set(date, { text: result.text, at: this.now() })
        this.writes++
      }
    }
    if (stopAfter < 2) return
    for (const date of new Set([...this.folder.keys(), ...this.told.keys()])) {
      if (this.isTyping(date)) continue
      const content = this.folder.get(date)?.text ?? null
      if (this.told.get(date)?.content === content) continue
      const observedAt = new Date(this.now()).toISOString()
      this.told.set(date, { kind: 'observation', path: date, content, observedAt })
      this.writes++
    }
    if (stopAfter < 3) return
    this.rows = this.rows.filter(({ isApplied, record }) => !isApplied || this.isTyping(String(record.date)))
  }
}
