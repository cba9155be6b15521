import { useState } from 'react'
import { jsonSlice, useCommands, useSharedState } from '../core'
import { type DailyNotes, dailyNotesKind } from './dailyNotes'
import { keptView, type NotesReader, withTypedNote } from './ownNotes'

interface DailyNotesInput {
  /** Who uses this device, where several share the planner. */
  notesReader: NotesReader
}

/** One free text for each day. */
export function useDailyNotes(input: DailyNotesInput) {
  const [storedNotes, setDailyNotes] = useSharedState<DailyNotes>({})
  const [seenBy] = useState(keptView)
  const dailyNotes = seenBy(storedNotes, input.notesReader)
  const { dailyNotesNow, ...commands } = useCommands({
    /** By date, as the user of this device sees them in this turn. */
    dailyNotesNow: () => seenBy(setDailyNotes.now(), input.notesReader),
    /** `base`: the stored text that this one began with. Answers what is stored now, with others' changes to it. */
    updateDailyNote(date: string, text: string, base?: string): string {
      const typing = { reader: input.notesReader, now: new Date(), base }
      setDailyNotes(withTypedNote(setDailyNotes.now(), date, text, typing))
      return dailyNotesNow()[date]?.text ?? ''
    },
  })
  return {
    dailyNotes,
    /** Everybody's, and beside them what each user has alone. */
    storedNotes,
    setDailyNotes,
    dailyNotesNow,
    ...commands,
    slices: [jsonSlice('dar-adarave-daily-notes', setDailyNotes, { kind: dailyNotesKind })],
  }
}
