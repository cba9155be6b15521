// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { mergeDailyNotes } from '../../sync'
import { everybodysReader, useDailyNotes } from '../../tasks'
import { useStoredState } from '../useStoredState'
import { buildJournalEntries } from './journalEntries'
import { useCalmNotes } from './useCalmNotes'

/**
 * Hoisted because `vi.mock` factories are moved above the imports and could not reach an ordinary
 * constant. Only the holder is fixed; its `now` is replaced at each render.
 */
const planner = vi.hoisted(() => ({ now: {} as object }))
vi.mock('../../core', async load => ({
  ...(await load<object>()),
  useAppContext: () => planner.now,
  useSyncContext: () => planner.now,
}))
vi.mock('../useCalm', () => ({ useCalm: () => planner.now }))

/** The planner's notes beside the journal; to store them takes a moment. */
function useJournal() {
  const notes = useDailyNotes({ notesReader: everybodysReader })
  const [journalMeta, setJournalMeta] = useStoredState('hush-journal-meta', {})
  const saveData = () => {
    // Fake time stands still by itself. These 12 ms make a stamp taken after storing differ from
    // one taken before it, which is the order that deleting an entry depends on.
    vi.advanceTimersByTime(12)
    // An empty list names no refused key, so the note counts as stored.
    return []
  }
  // Has to be set before `useCalmNotes()` below, whose mocked contexts read it during the same
  // render.
  planner.now = { ...notes, setJournalMeta, saveData, pushUndoAction() {}, newestUndoStep: { now() {} } }
  return { ...notes, ...useCalmNotes(), journalMeta }
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2025-03-03T12:00:00Z') })
  localStorage.clear()
})
afterEach(() => vi.useRealTimers())

it('lists a deleted note again to which another device had written more', () => {
  const { result } = renderHook(useJournal)
  const [day, journal] = ['2025-03-03', () => result.current]
  const entries = () => buildJournalEntries(journal().dailyNotes, journal().journalMeta)
  act(() => void journal().updateDailyNote(day, 'Fog'))
  const elsewhere = { [day]: { text: 'Fog\nMilk', lastModified: '2025-03-03T12:30:00.000Z' } }

  vi.setSystemTime('2025-03-03T13:00:00Z')
  act(() => entries().forEach(entry => void journal().deleteJournalEntry(entry)))
  expect(entries()).toEqual([])
  // The other device wrote at 12:30, before the deletion at 13:00. Its added line must still bring
  // the entry back into the list.
  act(() => journal().setDailyNotes(notes => mergeDailyNotes(notes, elsewhere, () => 'Fog').merged))
  expect(entries()).toMatchObject([{ date: day, text: expect.stringContaining('Milk') }])
})
