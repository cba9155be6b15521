import { goBackBeforeImport, isSyncedKey, quietStore, type SyncedPayload } from '../accounts'
import { householdTexts, withoutRestoredQuestion, withRestoredQuestion } from '../household'
import { isEventName } from '../intents'
import { toDateKey } from '../lib/civilDate'
import { toInstant } from '../lib/mergeStamp'
import { sharingOf } from '../sync'
import { type DailyNotes, hasNoteText, writersOf } from '../tasks'
import type { StoredTexts } from './backupMembers'
import { leaveToOthers } from './leaveToOthers'
import { deletionKeys, routineDayKeys } from './madeByUser'
import { parseMap, parseStored } from './parseStored'
import { deletionsOfRest, joinedDeletions, stampedSettings, stampKeyOf, withRestoredStamps } from './restoredStamps'
import { settleWithSync } from './settleWithSync'
import { readStoredTexts } from './storedTexts'

const notesKey = 'dar-adarave-daily-notes'
const logsKey = 'dar-adarave-habit-logs'

/** With the days on which only the present planner has a note, as emptied ones. */
function notesWithEmptied(text: string | undefined, stored: string | undefined): string {
  const dates = Object.entries(parseMap(stored) as DailyNotes).flatMap(([date, note]) =>
    hasNoteText(note) ? date : [],
  )
  const emptied = dates.map(date => [date, { text: '', deleted: true }])
  return JSON.stringify({ ...Object.fromEntries(emptied), ...parseMap(text) })
}

/** With a 0 for each count of these habits that only the present planner has. */
function logsWithZeros(text: string | undefined, stored: string | undefined, habits: unknown): string {
  const ids = new Set(Array.isArray(habits) ? habits.map(habit => String(habit.id)) : [])
  const logs = parseMap(text) as Record<string, object>
  const days = Object.entries(parseMap(stored)).map(([date, counts]) => {
    const zeros = Object.keys(counts as object).flatMap(habit => (ids.has(habit) ? [[habit, 0]] : []))
    return [date, { ...Object.fromEntries(zeros), ...logs[date] }]
  })
  return JSON.stringify({ ...logs, ...Object.fromEntries(days) })
}

/** Of what the copy lacks, an account would know nothing, and leave it on its devices. No import brings a profile. */
function emptied(copy: SyncedPayload, stored: StoredTexts): StoredTexts {
  const texts = Object.entries(stored).flatMap(([key, text]) => {
    const empty = key === 'hush-profile' ? text : { '[': '[]', '{': '{}' }[text.charAt(0)]
    return empty && isSyncedKey(key) && !(key in copy) ? [[key, empty]] : []
  })
  return Object.fromEntries(texts)
}

/** The household's question and the day's routines, which are no part of what comes back. */
function besides(copy: SyncedPayload, stored: StoredTexts, now: Date): Record<string, string | null> {
  // An earlier restore may have brought diaries that still wait for the answer.
  const [isHousehold, wasHousehold] = [copy, stored].map(
    texts => writersOf(parseMap(texts[notesKey]) as DailyNotes).size > 1,
  )
  // Another day's routines are over.
  const isOver = copy['dar-adarave-routines-date'] !== toDateKey(now)
  return {
    ...(!isHousehold && withoutRestoredQuestion(stored)),
    ...(isHousehold && !wasHousehold && withRestoredQuestion(stored)),
    ...(isOver && Object.fromEntries(routineDayKeys.map(key => [key, stored[key] ?? null]))),
  }
}

/** What came since then was deleted now, and what has changed is as it was: else each sync would bring the import again. */
export function textsBeforeImport(copy: SyncedPayload, stored: StoredTexts, now: Date): Record<string, string | null> {
  const before: StoredTexts = {
    ...emptied(copy, stored),
    ...copy,
    [notesKey]: notesWithEmptied(copy[notesKey], stored[notesKey]),
    [logsKey]: logsWithZeros(copy[logsKey], stored[logsKey], parseStored(copy['dar-adarave-habits'])),
  }
  const texts = leaveToOthers(before, stored)
  const deletions = deletionsOfRest({ texts, stored, now })
  return {
    ...withRestoredStamps({ texts, stored, now }),
    ...joinedDeletions({ texts, stored: { ...stored, ...deletions } }),
    ...besides(copy, stored, now),
  }
}

const datesById = [...deletionKeys, 'dar-adarave-task-completed-uid-timestamps']

/**
 * The same where nobody shares the plans: all is as it was, with its old dates. Whoever this device joins later may have what
 * the import had brought, and something newer in place of the rest.
 */
export function textsAsBefore(
  copy: SyncedPayload,
  stored: StoredTexts,
  { madeAt, now }: { madeAt: Date; now: Date },
): Record<string, string | null> {
  const isSince = (date: unknown) => toInstant(date) >= madeAt.getTime()
  const texts = leaveToOthers({ ...emptied(copy, stored), ...copy }, stored)
  const earlier = datesById.map(key => {
    // What sibling apps have sent since then stays done. Of most others, the copy has its own, whatever their dates.
    const isBefore = (date: unknown) => !isSyncedKey(key) && !isSince(date)
    const entries = Object.entries(parseMap(stored[key])).filter(([id, date]) => isEventName(id) || isBefore(date))
    return [key, JSON.stringify(Object.fromEntries(entries))]
  })
  const dates: StoredTexts = Object.fromEntries(earlier)
  // Of these dates, the copy knows nothing.
  const undated = Object.keys(stampedSettings).filter(
    key => isSyncedKey(key) && (texts[key] !== stored[key] || isSince(stored[stampKeyOf(key)])),
  )
  return {
    ...texts,
    ...dates,
    ...joinedDeletions({ texts, stored: dates }),
    ...Object.fromEntries(undated.map(key => [stampKeyOf(key), null])),
    ...besides(copy, stored, now),
  }
}

/** Makes the planner what it was before the last import, for a moment at which none is mounted. */
export function takeBackImport(now: Date): void {
  const stored = { ...householdTexts(), ...readStoredTexts() }
  const isShared = sharingOf(quietStore) === 'shared'
  goBackBeforeImport(now, quietStore, (copy, madeAt) => {
    try {
      return isShared ? textsBeforeImport(copy, stored, now) : textsAsBefore(copy, stored, { madeAt, now })
    } catch (error) {
      // An odd record that keeps the planner from opening must not keep it from going back, too.
      console.error('The import may come back by a sync:', error)
      return {}
    }
  })
  settleWithSync(stored, readStoredTexts())
}
