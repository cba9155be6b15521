import { jsonSlice, useCommands, useSharedState } from '../core'
import { type DailyNotes, dailyNotesKind, withDailyNote } from './dailyNotes'

/** One free text for each day. */
export function useDailyNotes() {
  const [dailyNotes, setDailyNotes] = useSharedState<DailyNotes>({})
  const commands = useCommands({
    /** `base`: the stored text that this one began with. Answers what is stored now, with others' changes to it. */
    updateDailyNote(date: string, text: string, base?: string): string {
      setDailyNotes(withDailyNote(setDailyNotes.now(), date, text, new Date(), base))
      return setDailyNotes.now()[date]?.text ?? ''
    },
  })
  return {
    dailyNotes,
    setDailyNotes,
    ...commands,
    slices: [jsonSlice('dar-adarave-daily-notes', setDailyNotes, { kind: dailyNotesKind })],
  }
}
