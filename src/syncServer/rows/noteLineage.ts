import { isMap } from '../../lib/isMap'
import { isLaterStamp } from '../../lib/mergeStamp'
import type { DailyNote } from '../../tasks'
import type { Entity } from './entities'

// Between a device's look at the server and its own write, another may have written the same note. Nobody would notice: so
// each copy of a note tells whose writes went into it, and whoever misses its own there joins the two.

/** By device, the stamp of its last write that is part of a copy. */
export type Lineage = Record<string, string>
/** By date. */
export type NoteLineages = Record<string, Lineage>

/** Such an overlap lasts seconds: the notes that were sent or pulled last are enough. */
const mostNotes = 50

export const lineageIn = (entity: Entity | null | undefined): Lineage =>
  isMap(entity?._extra?.seen) ? (entity._extra.seen as Lineage) : {}

/** Whether all that went into the one copy is also part of the other. */
export const isPartOf = (lineage: Lineage, other: Lineage): boolean =>
  Object.entries(lineage).every(([device, stamp]) => !isLaterStamp(stamp, other[device]))

/** What is remembered after copies were taken in, or sent and answered. */
export function withLineages(lineages: NoteLineages, added: ReadonlyMap<string, Lineage>): NoteLineages {
  const known = Object.entries(lineages).filter(([date]) => !added.has(date))
  const news = [...added].slice(-mostNotes).map(([date, lineage]) => {
    const former = lineages[date] ?? {}
    const later = Object.entries(lineage).filter(([device, stamp]) => isLaterStamp(stamp, former[device]))
    return [date, { ...former, ...Object.fromEntries(later) }] as const
  })
  return Object.fromEntries([...known, ...news].slice(-mostNotes))
}

/** What a note is sent with. */
export const lineageOf = (date: string, note: DailyNote, lineages: NoteLineages, deviceId: string): Lineage => ({
  ...lineages[date],
  [deviceId]: note.lastModified ?? '',
})

/** What is remembered once the server has answered that it holds these entities. */
export const withSentNotes = (lineages: NoteLineages, sent: Entity[]): NoteLineages =>
  withLineages(
    lineages,
    new Map(sent.flatMap(entity => (entity._kind === 'dailyNotes' ? [[String(entity._key), lineageIn(entity)]] : []))),
  )
