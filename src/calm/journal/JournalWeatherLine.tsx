/*
 * Shows an entry's city and weather on one line.
 */
import { CloudSun } from 'lucide-react'
import type { JournalEntry } from './journalEntries'

export function JournalWeatherLine({ entry }: { entry: JournalEntry }) {
  // A missing part leaves no stray space; with both missing, the empty string draws nothing.
  const place = [entry.city, entry.weather].filter(Boolean).join(' ')
  return (
    place && (
      <span className="flex min-w-0 items-center gap-1.5 text-sm text-soft">
        <CloudSun size={16} className="shrink-0" aria-hidden />
        <span className="truncate">{place}</span>
      </span>
    )
  )
}
