import { sameData } from '../../lib/canonicalJson'
import { breathe } from '../../platform/pageTime'
import type { NoteBases } from '../../sync/merge/notes'
import type { SyncData } from '../../sync/merge/syncData'
import { homeOf } from '../../sync/merge/typedWords'
import { type DailyNote, dailyNoteText } from '../../tasks'
import {
  changedRows,
  classifyVanishedRows,
  type Entity,
  entityIdOf,
  getLocalEntity,
  type PulledRow,
  restingRows,
  rowText,
  type SentCopy,
  sentCopyOf,
  splitEntityId,
} from '../rows'
import type { Baseline, Beside, RowTexts } from './baseline'

/** How many rows are looked at before the page may breathe, which it only does when that is due. */
const checkedAtOnce = 20
const noteKind = 'dailyNotes'
/** The date, or the key of a user's own note; null for another row. */
function noteOf(entityId: string): string | null {
  const [kind, id] = splitEntityId(entityId)
  return kind === noteKind ? id : null
}
const textIn = ({ value }: Entity) => dailyNoteText(value as DailyNote)

/** What is refused is sent again and again. */
const withCopy = <Copy>(known: Copy[] = [], copy: Copy) =>
  known.some(other => sameData(other, copy)) ? known : [...known, copy]

export type Agreement = ReturnType<typeof createAgreement>

/** Where the planner differs from the baseline. State is immutable: only what is another object is looked at. */
export function createAgreement(baseline: Baseline) {
  let reading: SyncData | null = null
  /** Rows that stand here in another form than on the server, or here alone. */
  const changed = new Set<string>()
  /** Rows that only the server has. */
  const missing = new Set<string>()
  /** Rows that another device has written since this page was opened. */
  const foreign = new Set<string>()

  function check(data: SyncData, entityId: string): void {
    const entity = getLocalEntity(data, entityId)
    const agreed = baseline.get(entityId)
    if (entity && rowText(entity) !== agreed) changed.add(entityId)
    else changed.delete(entityId)
    if (!entity && agreed !== undefined) missing.add(entityId)
    else missing.delete(entityId)
  }

  function entityOf(entityId: string): Entity | undefined {
    const text = baseline.get(entityId)
    return text === undefined ? undefined : JSON.parse(text)
  }

  const restingIn = (data: SyncData) => restingRows(data, baseline.beside().later)

  return {
    changed: changed as ReadonlySet<string>,
    missing: missing as ReadonlySet<string>,
    foreign,
    entityOf,
    /** How many rows the server has yet to hear of; undefined before the planner was looked through. */
    countUnsent: () => (reading ? changed.size + missing.size : undefined),
    /** By date, the texts on which this device's notes may rest. The server has had none of the others. */
    noteBasesOf(rows: PulledRow[]): NoteBases {
      const bases: NoteBases = {}
      for (const { entityId } of rows) {
        const date = noteOf(entityId)
        const agreed = date !== null && entityOf(entityId)
        if (agreed) bases[date] = [textIn(agreed), ...(baseline.beside().sentNotes[date] ?? [])]
      }
      return bases
    },
    restingIn,
    async follow(data: SyncData): Promise<void> {
      const news = changedRows(reading, data)
      const ids = new Set([...news.changed, ...news.vanished, ...(reading ? [] : baseline.ids())])
      let count = 0
      for (const entityId of ids) {
        check(data, entityId)
        if (++count % checkedAtOnce === 0) await breathe()
      }
      reading = data
    },
    explainMissing(data: SyncData) {
      const isResting = restingIn(data)
      return classifyVanishedRows(
        [...missing].filter(entityId => !isResting(entityId)),
        data,
        { entityOf },
      )
    },
    /**
     * Planner and server now hold these rows alike. `unmet`: rows on which both have never agreed, and that differ. The server
     * may have got an old copy of its data back: others may know a later state.
     */
    async agree(texts: RowTexts, beside: Partial<Beside> = {}, unmet: string[] = []): Promise<void> {
      const { sentNotes, sentRecords } = baseline.beside()
      const openNotes = Object.entries(sentNotes).filter(([date]) => !texts.has(entityIdOf(noteKind, date)))
      const openRecords = Object.entries(sentRecords).filter(([entityId]) => !texts.has(entityId))
      await baseline.write(texts, {
        ...beside,
        sentNotes: Object.fromEntries(openNotes),
        sentRecords: Object.fromEntries([...openRecords, ...unmet.map(entityId => [entityId, [0]])]),
      })
      if (reading) for (const entityId of texts.keys()) check(reading, entityId)
    },
    /**
     * Before rows are sent: nobody may ever hear whether they have arrived. Answers what forgets those again that the server
     * has not taken.
     */
    async noteSending(rows: Map<string, Entity>, sendings: number) {
      const before = baseline.beside()
      const sentNotes = { ...before.sentNotes }
      const sentRecords = { ...before.sentRecords }
      for (const [entityId, entity] of rows) {
        const date = noteOf(entityId)
        if (date !== null) sentNotes[date] = withCopy(sentNotes[date], textIn(entity))
        else if (homeOf(entity._kind))
          sentRecords[entityId] = withCopy(sentRecords[entityId], sentCopyOf(entity.value as object))
      }
      await baseline.write(new Map(), { sentNotes, sentRecords, sendings })
      return async (entityIds: string[]) => {
        const former = entityIds.map(entityId => [entityId, before.sentRecords[entityId] ?? []])
        await baseline.write(new Map(), {
          sentRecords: { ...baseline.beside().sentRecords, ...Object.fromEntries(former) },
        })
      }
    },
    unheardCopies: (entityId: string): SentCopy[] =>
      (baseline.beside().sentRecords[entityId] ?? []).map(copy => (typeof copy === 'number' ? { at: copy } : copy)),
    /** To be called when the whole baseline is another one. */
    forget(): void {
      reading = null
      changed.clear()
      missing.clear()
    },
  }
}
