import { changedFields } from '../../lib/changedFields'
import { toDateKey } from '../../lib/civilDate'
import { mergeText } from '../../lib/mergeText'
import { deviceTimeZone } from '../../lib/timeZone'
import type { JournalEntry } from './journalEntries'
import type { JournalDraft } from './noteChanges'

// What is written into a form of the diary, from the first letter until it is saved.

/** All that the form holds. */
export interface DiaryForm {
  /** Absent for a new entry. */
  id?: string
  legacy: boolean
  date: string
  text: string
  city: string
  weather: string
  timeZone: string
  weatherCapturedAt?: string
}

/** Without an entry it is a new one of today. */
export const diaryFormOf = (entry: JournalEntry | undefined, now: Date): DiaryForm => ({
  id: entry?.id,
  legacy: entry?.legacy ?? false,
  text: entry?.text ?? '',
  date: entry?.date ?? toDateKey(now),
  city: entry?.city ?? '',
  weather: entry?.weather ?? '',
  timeZone: entry?.timeZone || deviceTimeZone(),
})

/**
 * The window keeps it in the per-session store as JSON, under "hush-unsent:", the account's id or "guest", ":diary:" and
 * the id of the entry: for a day's note its date, for a new entry "new".
 */
export interface UnsavedDiary {
  typed: DiaryForm
  /** What the form held before: another window may have changed the entry since. */
  opened: DiaryForm
  begunAt: string
  /** The text that the store had no room for. The planner holds that of a day's note all the same. */
  refused?: string
}

const isChanged = (opened: DiaryForm, typed: DiaryForm) => Object.keys(changedFields(opened, typed)).length > 0

/** Null when the form shows again what it opened with. */
export function withTyped(
  unsaved: UnsavedDiary | null,
  shown: DiaryForm,
  fields: Partial<DiaryForm>,
  now: Date,
): UnsavedDiary | null {
  const before = unsaved ?? { opened: shown, typed: shown, begunAt: now.toISOString() }
  const typed = { ...before.typed, ...fields }
  return isChanged(before.opened, typed) ? { ...before, typed } : null
}

/**
 * The store had no room for the text. An untouched one counts as typed from now on: the store may hold an older text than
 * the planner has shown.
 */
export function withRefused(unsaved: UnsavedDiary, text: string): UnsavedDiary {
  const { opened, typed } = unsaved
  return { ...unsaved, opened: typed.text === opened.text ? { ...opened, text: '' } : opened, refused: text }
}

/** Null when nothing was kept, or all of it has been saved since. */
export function readUnsaved(text: string | null, stored: DiaryForm): UnsavedDiary | null {
  const unsaved: UnsavedDiary | null = text ? JSON.parse(text) : null
  return unsaved && isChanged(stored, unsaved.typed) ? unsaved : null
}

const trimmed = (fields: Partial<DiaryForm>): Partial<DiaryForm> =>
  Object.fromEntries(
    Object.entries(fields).map(([name, value]) => [name, typeof value === 'string' ? value.trim() : value]),
  )

/**
 * What saving writes over the `current` entry: only what was changed in the form. An entry that was deleted meanwhile
 * comes back whole.
 */
export function draftToSave(
  { opened, typed, begunAt, refused }: UnsavedDiary,
  current: Pick<JournalEntry, 'id' | 'legacy' | 'date' | 'text'> | undefined,
): JournalDraft {
  const changed = trimmed(changedFields(opened, typed))
  if (!current) return { ...typed, ...changed, begunAt }
  const { id, legacy, date, text } = current
  const draft = { id, legacy, date, text, ...changed, begunAt }
  const isJoined = changed.text !== undefined && text !== refused
  return isJoined ? { ...draft, text: mergeText(opened.text, draft.text, text) } : draft
}
