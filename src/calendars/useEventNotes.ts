import { useMemo } from 'react'
import { isUndone, jsonSlice, markUndone, useCommands, useSharedState } from '../core'
import { allOnOwnClock, type Task } from '../tasks'
import { firstShownDate } from './dateWindow'
import { type EventNotes, eventNotesKey, overlayEventNotes, withEventNote } from './eventNotes'

interface EventNotesInput {
  tasks: Task[]
  currentTime: Date
  today: string
  syncRetentionDays: number
}

/** The tasks as they are shown: to-dos by this device's clock, and with the user's notes on events. */
export function useEventNotes(input: EventNotesInput) {
  const [eventNotes, setEventNotes] = useSharedState<EventNotes>({})
  const clockOffset = input.currentTime.getTimezoneOffset()
  // Anew also when the device has come into another time zone.
  const onClock = useMemo(() => allOnOwnClock(input.tasks), [input.tasks, clockOffset])
  const since = firstShownDate(input.today, input.syncRetentionDays)
  const tasks = useMemo(() => overlayEventNotes(onClock, eventNotes, since), [onClock, eventNotes, since])
  // Whoever looks at the shown list has to know of an undo, too.
  if (isUndone(input.tasks)) markUndone(tasks)
  const commands = useCommands({
    setEventNote: (event: Task, text: string) =>
      setEventNotes(notes => withEventNote(notes, event, text, new Date(), { tasks: onClock, since })),
  })
  return {
    tasks,
    ...commands,
    slices: [jsonSlice(eventNotesKey, setEventNotes, { deviceOnly: true })],
  }
}
