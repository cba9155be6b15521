/*
 * Holds the device event that is being edited and carries out its saving. The form is compared
 * with the event, the result is offered to the device, and the overrides are set by its answer.
 * The task list is changed at once, without reading the device again; only dropping an override
 * calls for that.
 */
import { type SharedSetter, useCommands, useSharedState } from '../../core'
import type { Task } from '../../tasks'
import {
  type DeviceOverride,
  noTimes,
  overrideDeviceEvents,
  readDeviceOverrides,
  updateDeviceEvent,
} from './deviceOverrides'
import { wholeEvent, withChangedEvent } from './eventDays'
import { type EventForm, timesToWrite, whatChanged } from './eventForm'

interface EditorInput {
  setTasks: SharedSetter<Task[]>
  /** Reads the device's events again. */
  reload(): void
}

const noTexts = { title: undefined, notes: undefined, color: undefined } satisfies DeviceOverride

/** Changes an event of the device where it lives; what the device does not take is kept in the planner. */
export function useDeviceEventEditor({ setTasks, reload }: EditorInput) {
  const [mobileEditingNativeEvent, setEditing] = useSharedState<Task | null>(null)
  const commands = useCommands({
    // Any day of an event past midnight opens the whole, so the form has its real start and
    // length.
    openMobileEditNativeEvent: (event: Task) => setEditing(wholeEvent(event)),
    closeNativeEvent: () => setEditing(null),

    saveMobileEditNativeEvent(form: EventForm) {
      const event = setEditing.now()
      setEditing(null)
      if (!event) return
      const [eventId, itemId] = [String(event.nativeEventId), String(event.id)]
      const { texts, times } = whatChanged(event, form)
      // The override is read before it is changed below: it tells whether the planner had already
      // moved this day.
      const deviceTimes = timesToWrite(event, form, readDeviceOverrides()[itemId])
      const isTaken = updateDeviceEvent({ ...event, ...texts }, deviceTimes)
      // Once taken, title, notes and times are the calendar's, and copies here would hide later
      // changes made there. The colour is never sent, so it stays an override either way.
      overrideDeviceEvents(
        isTaken
          ? { [eventId]: { ...noTexts, color: texts.color }, [itemId]: noTimes }
          : { [eventId]: texts, [itemId]: times ?? {} },
      )
      // The other days of a series stay where they are.
      const moved = {
        ...(times && { ...times, startTime: times.startTime ?? null }),
        ...(isTaken && { deviceTimes }),
      }
      setTasks(tasks =>
        withChangedEvent(
          tasks.map(task => (task.nativeEventId === eventId ? { ...task, ...texts } : task)),
          event,
          moved,
        ),
      )
    },

    /** The event as its calendar has it. */
    clearNativeEventOverride(event: Task) {
      // The overrides go before the reading, or they would be laid over the fresh events again.
      overrideDeviceEvents({ [String(event.nativeEventId)]: noTexts, [String(event.id)]: noTimes })
      setEditing(null)
      reload()
    },
  })
  return { mobileEditingNativeEvent, ...commands }
}
