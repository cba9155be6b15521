import { useState } from 'react'
import { same, useAppContext } from '../../core'
import { dailyNoteText } from '../../tasks'
import { useCalm } from '../useCalm'
import { type EntryChange, type EntryState, isDayNote, withoutChange, withRecordAgain } from './noteChanges'

/** Whoever pauses for longer begins a new step. */
const pauseMs = 10_000

/** The steps of undo for changes of the journal. `storeNote` answers whether a day's note is kept. */
export function useEntrySteps(storeNote: (date: string, text: string) => boolean) {
  const { dailyNotesNow, pushUndoAction, newestUndoStep } = useAppContext()
  const { setJournalMeta } = useCalm()
  const [writing] = useState({ id: '', step: {}, change: {} as EntryChange, savedAt: 0 })

  const entryNow = (id: string): EntryState => ({
    text: isDayNote(id) ? dailyNoteText(dailyNotesNow()[id]) : '',
    record: setJournalMeta.now()[id] ?? {},
  })

  function takeBack(id: string, change: EntryChange): boolean {
    const from = entryNow(id)
    const entry = withoutChange(change, from)
    if (!entry) return false
    const isStored = !isDayNote(id) || storeNote(id, entry.text)
    const isKept = setJournalMeta(meta => withRecordAgain(meta, id, entry.record, new Date()))
    // The next turn takes back this one.
    Object.assign(change, { from, to: entryNow(id) })
    return isKept && isStored
  }

  /**
   * Makes a change of an entry and records its step. With `isWriting` it goes on with the step of what was saved just
   * before. False when the change is not kept.
   */
  return function asStep(id: string, makeChange: () => boolean, isWriting = false): boolean {
    const from = entryNow(id)
    if (!makeChange()) return false
    const [to, now] = [entryNow(id), Date.now()]
    if (same(from, to)) return true
    const isGoingOn = writing.id === id && writing.step === newestUndoStep.now() && now - writing.savedAt < pauseMs
    if (isWriting && isGoingOn) {
      writing.change.to = to
      writing.savedAt = now
      return true
    }
    const change = { from, to }
    const turn = () => ({ ok: takeBack(id, change) })
    const step = { undo: turn, redo: turn }
    pushUndoAction(step)
    Object.assign(writing, { id: isWriting ? id : '', step, change, savedAt: now })
    return true
  }
}
