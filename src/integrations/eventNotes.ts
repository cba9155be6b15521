import { listFilter } from '../lib/longLists'
import type { Task, TaskId } from '../tasks'

// Events of calendar feeds are made anew at every refresh. What the user writes on one is therefore kept apart, under the
// event's id, and laid over the event for showing.

export interface EventNote {
  /** Never blank. */
  text: string
  updatedAt: string
}
export type EventNotes = Record<string, EventNote>

/** A blank text removes the event's note. */
export function withEventNote(notes: EventNotes, id: TaskId, text: string, now: Date): EventNotes {
  const { [String(id)]: _, ...others } = notes
  return text.trim() ? { ...others, [String(id)]: { text, updatedAt: now.toISOString() } } : others
}

const isImportedEvent = (task: Task) => Boolean(task.imported) && !task.isTaskCalendar

const importedEvents = listFilter(isImportedEvent)

/** The same list when no event's note has changed. */
export function overlayEventNotes(tasks: Task[], notes: EventNotes): Task[] {
  const noteOf = (task: Task) => (isImportedEvent(task) ? notes[String(task.id)]?.text : task.eventNote)
  if (importedEvents(tasks).every(event => noteOf(event) === event.eventNote)) return tasks
  return tasks.map(task => {
    const note = noteOf(task)
    if (note === task.eventNote) return task
    const { eventNote: _, ...event } = task
    return note === undefined ? event : { ...event, eventNote: note }
  })
}
