import { daysUntil, instantOn, timeToMinutes, toDateKey } from '../lib/civilDate'
import { lazily } from '../lib/lazily'
import { indexBy, listFilter } from '../lib/longLists'
import { oncePerRecord } from '../lib/oncePerRecord'
import { sameEntries } from '../lib/sameEntries'
import type { Task } from '../tasks'
import { formerId, wordlessId } from './earlierIds'
import { ending } from './itemNames'

// The events and to-dos of calendars are made anew at every refresh. What the user writes on one is therefore kept apart,
// under its id, and laid over it for showing.

interface EventNote {
  /** Never blank. */
  text: string
  updatedAt: string
  /** When its event begins, in milliseconds: in another time zone, the id may be that of the neighbouring day. */
  startsAt?: number
}
export type EventNotes = Record<string, EventNote>

export const eventNotesKey = 'dar-adarave-event-notes'

/** Ids name the day of the event, and that changes when it is moved. What stays is the rest, and in a series the original date. */
function partsOf(id: string) {
  const [, name, date = '', part = '', originalDate = date] =
    id.match(/^(.*)-(\d{4}-\d\d-\d\d)(-day\d+)?(?:~(.+))?$/s) ?? []
  return name === undefined ? undefined : { name: `${name}${part}`, date, originalDate }
}

/** None for what is on the same date everywhere, and where ids don't follow the device's clock. */
const startOf = ({ date, startTime, isAllDay, icalInstant }: Task) =>
  date && startTime && !isAllDay && !icalInstant ? instantOn(date, timeToMinutes(startTime)) : undefined

const takenIds = new RegExp(String.raw`(${ending})\++$`)
/** Where the id was taken by a note from another time zone, a plus follows it. */
const eventIdOf = (noteId: string) => noteId.replace(takenIds, '$1')

const isFromOtherZone = (noteId: string, note: EventNote | undefined): note is Required<EventNote> =>
  note?.startsAt ? partsOf(eventIdOf(noteId))?.date !== toDateKey(new Date(note.startsAt)) : false

/** Thousands of events are asked at every refresh. */
const nameOf = oncePerRecord((event: Task) => (event.icalUid && partsOf(String(event.id))?.name) || '')
const formerIdOf = oncePerRecord((event: Task) => formerId(event) ?? '')
const isOfSeries = ({ isRecurringSeries, originalDate }: Task) => Boolean(isRecurringSeries || originalDate)
const distance = ({ date }: Task, day: string) => Math.abs(daysUntil(date ?? '', day) ?? Number.POSITIVE_INFINITY)

/** Finds the event on which a note shows. */
function eventFinder(events: Task[], since: string) {
  const byId = indexBy(events, ({ id }) => String(id))
  const byFormerId = lazily(() => indexBy(events, formerIdOf))
  const byName = indexBy(events, nameOf)
  const byStart = lazily(() => indexBy(events, startOf))
  return (key: string, note: EventNote | undefined): Task | undefined => {
    const noteId = eventIdOf(key)
    if (isFromOtherZone(key, note)) {
      const atSameHour = byStart().get(String(note.startsAt)) ?? []
      const same = atSameHour.find(event => partsOf(String(event.id))?.name === partsOf(noteId)?.name)
      if (same) return same
    }
    const id = String(wordlessId({ id: noteId }))
    const [own] = byId.get(id) ?? byFormerId().get(noteId) ?? []
    const parts = own ? undefined : partsOf(noteId)
    if (!parts) return own
    const { name, originalDate: day } = parts
    const namesakes = byName.get(name) ?? []
    const [first] = namesakes
    if (!first || (namesakes.length === 1 && !isOfSeries(first))) return first
    const sameDay = namesakes.find(event => isOfSeries(event) && (event.originalDate ?? event.date) === day)
    // Of the days that the calendar still shows, one that is missing was moved with its series, or called off.
    if (sameDay || day < since) return sameDay
    return namesakes
      .filter(({ date }) => date)
      .toSorted((one, other) => distance(one, day) - distance(other, day))
      .at(0)
  }
}

interface ShownNotes {
  events: Task[]
  notes: EventNotes
  since: string
  /** By the id of an event, under which ids its notes stand. */
  idsOf: Map<string, string[]>
}
let last: ShownNotes = { events: [], notes: {}, since: '', idsOf: new Map() }

/** Events and notes are asked for at every change of a task, and mostly are as before. */
function shownNotes(events: Task[], notes: EventNotes, since: string): ShownNotes['idsOf'] {
  if (notes === last.notes && since === last.since && sameEntries(events, last.events)) return last.idsOf
  const idsOf = new Map<string, string[]>()
  const ids = Object.keys(notes).sort()
  const eventOf = ids.length > 0 ? eventFinder(events, since) : () => undefined
  for (const id of ids) {
    const event = eventOf(id, notes[id])
    if (event) idsOf.set(String(event.id), [...(idsOf.get(String(event.id)) ?? []), id])
  }
  last = { events, notes, since, idsOf }
  return idsOf
}

const isImported = (task: Task) => Boolean(task.imported)
const importedOf = listFilter(isImported)

/** A blank text removes the event's note. `shown`: what the overlay was given. */
export function withEventNote(
  notes: EventNotes,
  event: Task,
  text: string,
  now: Date,
  shown = { tasks: [event], since: '9999' },
): EventNotes {
  const id = String(event.id)
  const replaced = shownNotes(importedOf(shown.tasks), notes, shown.since).get(id) ?? []
  const isReplaced = (other: string, note: EventNote) =>
    replaced.includes(other) || (other === id && !isFromOtherZone(other, note))
  const others = Object.fromEntries(Object.entries(notes).filter(entry => !isReplaced(...entry)))
  let key = id
  while (key in others) key += '+'
  return text.trim() ? { ...others, [key]: { text, updatedAt: now.toISOString(), startsAt: startOf(event) } } : others
}

/** The same list when no event's note has changed. `since`: `firstShownDate`. */
export function overlayEventNotes(tasks: Task[], notes: EventNotes, since = ''): Task[] {
  const events = importedOf(tasks)
  const idsOf = shownNotes(events, notes, since)
  const noteOf = (task: Task) =>
    isImported(task)
      ? idsOf
          .get(String(task.id))
          ?.map(id => notes[id]?.text)
          .join('\n\n')
      : task.eventNote
  if (events.every(event => noteOf(event) === event.eventNote)) return tasks
  return tasks.map(task => {
    const note = noteOf(task)
    if (note === task.eventNote) return task
    const { eventNote: _, ...event } = task
    return note === undefined ? event : { ...event, eventNote: note }
  })
}
