import { listFilter } from '../lib/longLists'
import { oncePerRecord } from '../lib/oncePerRecord'
import type { Task } from '../tasks'

// The events and to-dos of calendars are made anew at every refresh. What the user writes on one is therefore kept apart,
// under its id, and laid over it for showing.

interface EventNote {
  /** Never blank. */
  text: string
  updatedAt: string
}
export type EventNotes = Record<string, EventNote>

/** Ids name the day of the event, and that changes when it is moved. What stays is the rest, and in a series the original date. */
function lastingParts(id: string) {
  const parts = id.match(/^(.*)-(\d{4}-\d\d-\d\d)(-day\d+)?(?:~(.+))?$/s)
  if (!parts) return { single: id, ofSeries: id }
  const [, name, date, part = '', originalDate = date] = parts
  return { single: `${name}${part}`, ofSeries: `${name}${part} ${originalDate}` }
}

const idsByLastingParts = oncePerRecord(
  (notes: EventNotes) =>
    new Map(
      Object.keys(notes).flatMap(id => {
        const { single, ofSeries } = lastingParts(id)
        return [[single, id] as const, [ofSeries, id] as const]
      }),
    ),
)

/** Thousands of events are asked at every change of a task. */
const lastingPartOf = oncePerRecord(({ id, isRecurringSeries, originalDate }: Task) => {
  const { single, ofSeries } = lastingParts(String(id))
  return isRecurringSeries || originalDate ? ofSeries : single
})

/** The id under which the event's note is, if it has one. */
function noteIdOf(event: Task, notes: EventNotes): string {
  const id = String(event.id)
  const ids = idsByLastingParts(notes)
  return notes[id] || !event.icalUid || ids.size === 0 ? id : (ids.get(lastingPartOf(event)) ?? id)
}

/** A blank text removes the event's note. */
export function withEventNote(notes: EventNotes, event: Task, text: string, now: Date): EventNotes {
  const { [noteIdOf(event, notes)]: _, ...others } = notes
  return text.trim() ? { ...others, [String(event.id)]: { text, updatedAt: now.toISOString() } } : others
}

const isImported = (task: Task) => Boolean(task.imported)
const importedOf = listFilter(isImported)

/** The same list when no event's note has changed. */
export function overlayEventNotes(tasks: Task[], notes: EventNotes): Task[] {
  const noteOf = (task: Task) => (isImported(task) ? notes[noteIdOf(task, notes)]?.text : task.eventNote)
  if (importedOf(tasks).every(event => noteOf(event) === event.eventNote)) return tasks
  return tasks.map(task => {
    const note = noteOf(task)
    if (note === task.eventNote) return task
    const { eventNote: _, ...event } = task
    return note === undefined ? event : { ...event, eventNote: note }
  })
}
