import { queryPattern } from '../../lib/queryPattern'
import { type DailyNotes, dailyNoteText } from '../../tasks'

interface NoteMatch {
  date: string
  title: string
  /** The first line that holds the query. */
  line: string
}

const longestTitle = 80
const heading = /^#{1,6}\s/
const linePrefix = /^\s*(?:#{1,6}\s+|>\s*|[-*+]\s+(?:\[[ xX]\]\s*)?|\d+\.\s+)/

const withoutPrefix = (line: string) => line.replace(linePrefix, '').trim()

/** The first line that says something, in at most 80 characters. */
function noteTitle(text: string): string {
  const lines = text.split('\n').flatMap(line => line.trim() || [])
  const title = withoutPrefix(lines.find(line => !heading.test(line)) ?? lines[0] ?? '')
  return title.length > longestTitle ? `${title.slice(0, longestTitle - 1)}…` : title
}

/** The daily notes that hold a query. */
export function searchDailyNotes(notes: DailyNotes, query: string): NoteMatch[] {
  const wanted = queryPattern(query)
  return Object.entries(notes).flatMap(([date, note]) => {
    const text = dailyNoteText(note)
    if (!wanted.test(text)) return []
    const line = text.split('\n').find(other => wanted.test(other)) ?? ''
    return { date, title: noteTitle(text) || date, line: withoutPrefix(line) || line.trim() }
  })
}
