import { jsonSlice, useCommands, useSharedState } from '../core'
import { type DailyNotes, withDailyNote } from './dailyNotes'

/** One free text for each day. */
export function useDailyNotes() {
  const [dailyNotes, setDailyNotes] = useSharedState<DailyNotes>({})
  const commands = useCommands({
    updateDailyNote: (date: string, text: string) =>
      setDailyNotes(withDailyNote(setDailyNotes.now(), date, text, new Date())),
  })
  return { dailyNotes, setDailyNotes, ...commands, slices: [jsonSlice('dar-adarave-daily-notes', setDailyNotes)] }
}
