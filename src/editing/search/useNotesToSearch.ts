import { useMemo } from 'react'
import { useAppContext, useFeatureContext, useSyncContext } from '../../core'
import { type DailyNotes, dailyNoteText, textBeside } from '../../tasks'

const none: DailyNotes = {}

/** The daily notes that a search looks through. Those of a vault are searched there, unless it is one of several people's. */
export function useNotesToSearch(): DailyNotes {
  const { dailyNotes, storedNotes } = useAppContext()
  const { notesReader } = useFeatureContext()
  const { obsidianConfig } = useSyncContext()
  return useMemo(() => {
    if (dailyNotes === storedNotes) return obsidianConfig?.enabled ? none : dailyNotes
    const days = Object.entries(dailyNotes).map(([date, note]) => {
      const beside = textBeside(storedNotes, date, notesReader)
      return [date, beside ? { ...note, text: `${dailyNoteText(note)}\n${beside}`, deleted: undefined } : note]
    })
    return Object.fromEntries(days)
  }, [dailyNotes, storedNotes, notesReader, obsidianConfig])
}
