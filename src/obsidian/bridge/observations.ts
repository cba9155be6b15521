import { lazily } from '../../lib/lazily'
import { indexBy } from '../../lib/longLists'
import { toInstant } from '../../lib/mergeStamp'
import { dailyNoteDates } from '../../vaultText/grammar/datePatterns'
import { normalizeNotePath } from '../../vaultText/grammar/vaultTaskIds'
import { isDailyNote } from '../../vaultText/lines/noteLines'
import { type NotePlace, placeOf } from '../../vaultText/notes/notePlace'
import { normalizeNewlines } from '../../vaultText/notes/sections'
import type { Observation } from '../../vaultText/rows/bridgeRows'
import type { VaultSettings } from '../access/noteFiles'
import { notePathOf } from '../linked/noteLinks'
import { fileTextOf } from '../pass/noteTexts'
import type { AgreedNote, Agreement, ReadNote } from '../pass/passTypes'
import { withWaiting } from '../waiting'
import type { WaitingRecord } from '../waitingList'

// What the vault's plugin tells of notes, as if the planner had read them by itself.

/** The date of a daily note, or the path of another whose tasks count; null for any other. */
export function observationNoteKey({ dailyNotesPath = '', dailyNotePattern }: VaultSettings) {
  const dateOf = lazily(() => dailyNoteDates(dailyNotesPath === '.' ? '' : dailyNotesPath, dailyNotePattern))
  return ({ path, link, scoped, withdrawn }: Observation) => {
    if (link) return null
    return scoped || withdrawn ? normalizeNotePath(path) : dateOf()(path)
  }
}

/** The same of an edit that is on its way. */
function waitingNoteKey(record: WaitingRecord): string {
  const place = placeOf(record)
  return 'date' in place ? place.date : notePathOf(record.path ?? '')
}

export const placeOfKey = (key: string): NotePlace =>
  isDailyNote(key) ? { date: key } : { name: key.replace(/\.md$/, '') }

const timeOf = ({ mtime, observedAt }: Observation) => toInstant(mtime) || toInstant(observedAt) || 0

/** Whether the planner has written the note by itself since. */
function isLate({ observed, lastModified, written = [] }: AgreedNote, told: Observation): boolean {
  const known = Math.max(toInstant(lastModified) || 0, ...written.map(({ at }) => at))
  return observed === undefined && timeOf(told) < known
}

const knownTextOf = (agreed: AgreedNote | undefined): string | null =>
  agreed ? (agreed.observed === undefined ? fileTextOf(agreed) : agreed.observed) : null

/** The text of a note with the edits that are on their way to it. Those known by now are not gone through again. */
export function createEditedTexts() {
  const known = new Map<string, { observed: string | null; ids: string[]; text: string | null }>()
  return (date: string, observed: string | null, waiting: WaitingRecord[]): string | null => {
    const ids = waiting.map(({ intentId }) => intentId)
    const last = known.get(date)
    const isLonger = last?.observed === observed && last.ids.every((id, index) => id === ids[index])
    const [from, rest] = isLonger && last ? [last.text, waiting.slice(last.ids.length)] : [observed, waiting]
    const text = withWaiting(rest, placeOfKey(date), from)
    if (ids.length > 0) known.set(date, { observed, ids, text })
    else known.delete(date)
    return text
  }
}

interface Told {
  agreement: Agreement
  /** By date or path. */
  news: ReadonlyMap<string, Observation>
  /** Edits that are on their way, of any planner, the oldest first. */
  waiting: WaitingRecord[]
  /** Days into which somebody has written here. */
  edited: string[]
  /** Days whose text was sent a moment ago: the planner is to know that the vault will have it. */
  sent: readonly string[]
  editedText: ReturnType<typeof createEditedTexts>
  now: Date
}

/** The notes that have changed since the agreement. */
export function observedNotes({ agreement, news, waiting, edited, sent, editedText, now }: Told): ReadNote[] {
  const ofDate = indexBy(waiting, waitingNoteKey)
  const unsettled = Object.entries(agreement.notes).filter(
    ([, { observed, text }]) => observed !== undefined && observed !== text,
  )
  const dates = new Set([...news.keys(), ...ofDate.keys(), ...unsettled.map(([date]) => date), ...edited, ...sent])
  return [...dates].flatMap((date): ReadNote[] => {
    const agreed = agreement.notes[date]
    const told = news.get(date)
    const isNews = told !== undefined && !(agreed && isLate(agreed, told))
    const content = told?.deleted ? null : (told?.content ?? null)
    const observed = isNews ? content && normalizeNewlines(content) : knownTextOf(agreed)
    const edits = ofDate.get(date) ?? []
    const text = editedText(date, observed, edits)
    const isKnown = agreed ? agreed.observed === observed && fileTextOf(agreed) === text : text === null
    if (isKnown && !sent.includes(date) && !(edited.includes(date) && !agreed)) return []
    const editedAt = Math.max(0, ...edits.map(({ createdAt }) => toInstant(createdAt) || 0))
    const changedAt = isNews ? timeOf(told) : (toInstant(agreed?.lastModified) ?? 0)
    const lastModified = new Date(Math.max(changedAt || 0, editedAt) || now).toISOString()
    return [{ date, text, observed, lastModified, ...(told?.withdrawn && { isWithdrawn: true }) }]
  })
}

/** The dates of all notes that the vault has, or is about to have. */
export function scanOf({ notes: agreed }: Agreement, notes: ReadNote[]): string[] {
  const texts = new Map(Object.entries(agreed).map(([date, note]) => [date, fileTextOf(note)]))
  for (const { date, text } of notes) texts.set(date, text)
  return [...texts].flatMap(([date, text]) => (text === null ? [] : date))
}
