/*
 * Keeps the calendars a user can choose from, out of two sources: the list that the device gives,
 * and the events that name a calendar missing there. The list is asked for once access has been
 * requested, and again on refresh. Calendars found in events are added behind it, and may also
 * widen the filter.
 */
import { useEffect, useMemo } from 'react'
import { type SharedSetter, useCommands, useSharedState } from '../../core'
import { hasDeviceCalendars } from '../../platform/bridges'
import type { DeviceDays } from './deviceItems'
import { type DeviceCalendar, readDeviceCalendars, requestCalendarAccess } from './readDevice'

const foundIn = (days: DeviceDays) =>
  [...days.values()].flat().flatMap(({ calendarId, calendarName, color }): DeviceCalendar[] =>
    calendarId == null
      ? []
      : [
          {
            id: String(calendarId),
            name: calendarName ?? '',
            accountName: '',
            color: color || '#6b7280',
          },
        ],
  )

/** The calendars that the device has. */
export function useDeviceCalendars(setCalendarFilter: SharedSetter<string[]>) {
  /** Null until the device has been asked. */
  const [listed, setListed] = useSharedState<DeviceCalendar[] | null>(null)
  /** Calendars of which only events tell. */
  const [found, setFound] = useSharedState<DeviceCalendar[]>([])
  const availableCalendars = useMemo(
    () => (listed ?? []).concat(found.filter(({ id }) => !listed?.some(other => other.id === id))),
    [listed, found],
  )

  const commands = useCommands({
    async refreshDeviceCalendars() {
      // An empty answer leaves the earlier list in place.
      const calendars = await readDeviceCalendars(true)
      if (calendars.length > 0) setListed(calendars)
    },
    /** A calendar that is new on the device shows, even where only some were chosen. */
    noteCalendarsIn(days: DeviceDays) {
      const known = new Set([...(setListed.now() ?? []), ...setFound.now()].map(({ id }) => id))
      // Keyed by id, so a calendar named by many events is added once, with the name and colour of
      // the last one.
      const fresh = new Map(
        foundIn(days).flatMap(calendar => (known.has(calendar.id) ? [] : [[calendar.id, calendar]])),
      )
      if (fresh.size === 0) return
      setFound(calendars => [...calendars, ...fresh.values()])
      // Before the device has listed its calendars, a hidden one would look new as well and be
      // shown again. An empty filter stays empty, as it shows all already.
      if (setListed.now()?.length) {
        setCalendarFilter(filter => (filter.length > 0 ? [...new Set([...filter, ...fresh.keys()])] : filter))
      }
    },
  })

  useEffect(() => {
    if (!hasDeviceCalendars()) return
    requestCalendarAccess()
      .then(() => readDeviceCalendars())
      .then(setListed)
  }, [setListed])

  return { availableCalendars, areCalendarsKnown: listed !== null, ...commands }
}
