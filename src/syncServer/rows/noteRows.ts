import { sameData } from '../../lib/canonicalJson'
import type { NoteBases } from '../../sync/merge/notes'
import { mergeKey } from '../../sync/merge/rules'
import { type DailyNote, dailyNoteText } from '../../tasks'
import { entityIdOf, notesIn, splitEntityId } from './entities'
import { isPartOf, type Lineage, lineageIn, type NoteLineages, withLineages } from './noteLineage'
import { isGoneWithRow, type RowMerge } from './rowMerge'

/** What this device remembers of the notes that it has sent and pulled. */
export interface KnownNotes {
  /** By date, the texts on which this device's note may rest. Of a note without any, the two copies have never met. */
  noteBases: NoteBases
  lineages: NoteLineages
}

const kind = 'dailyNotes'

/** The planner's notes with those that were pulled. */
export function mergeNoteRows(merge: RowMerge, { noteBases, lineages: known }: KnownNotes) {
  const own = notesIn(merge.data)
  const pulled = notesIn(merge.pulled)
  const dates = Object.keys(pulled)
  const added = new Map<string, Lineage>()
  const bases: NoteBases = {}
  const strangers = new Set<string>()
  for (const date of dates) {
    const lineage = lineageIn(merge.rows.get(entityIdOf(kind, date))?.entity)
    const texts = noteBases[date]
    if (!texts || !isPartOf(known[date] ?? {}, lineage)) strangers.add(date)
    // Else nothing was written here since both last met.
    else if (texts.length > 1 || texts[0] !== dailyNoteText(own[date] as DailyNote)) bases[date] = texts
    added.set(date, lineage)
  }

  const changes = new Map<string, unknown>()
  for (const isFirst of [true, false]) {
    const some = dates.filter(date => strangers.has(date) === isFirst)
    const partOf = (notes: Record<string, unknown>) => ({
      [kind]: Object.fromEntries(some.flatMap(date => (Object.hasOwn(notes, date) ? [[date, notes[date]]] : []))),
    })
    const merging = { ...merge.merging, local: partOf(own), remote: partOf(pulled), noteBases: bases, isFirst }
    const merged = notesIn({ [kind]: mergeKey(kind, merging).merged })
    for (const date of some) {
      if (!sameData(merged[date], pulled[date])) merge.dirty.add(entityIdOf(kind, date))
      if (!sameData(merged[date], own[date])) changes.set(date, merged[date])
    }
  }
  for (const row of merge.rows.values()) {
    const [rowKind, date] = splitEntityId(row.entityId)
    if (rowKind === kind && !row.entity && isGoneWithRow(row, own[date], merge)) changes.set(date, undefined)
  }
  const lineages = added.size > 0 ? withLineages(known, added) : known
  if (changes.size === 0) return { notes: merge.data.dailyNotes, lineages }
  const notes = Object.entries({ ...own, ...Object.fromEntries(changes) }).filter(([, note]) => note !== undefined)
  return { notes: Object.fromEntries(notes), lineages }
}
