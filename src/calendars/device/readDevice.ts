import { addDays } from '../../lib/civilDate'
import { isMap } from '../../lib/isMap'
import { listOf, orNull, record, recordId, text } from '../../lib/recordKinds'
import { askPhone, desktopBridge, isNativeShell } from '../../platform/bridges'
import { type DeviceDays, type DeviceEvent, soundEvents } from './deviceItems'

// What the shells tell of the device's calendars. A phone answers at once, and the page stands still meanwhile; a Mac
// answers later.

export interface DeviceCalendar {
  id: string
  name: string
  accountName: string
  color: string
}

const calendarsKind = listOf(
  record({ id: recordId, name: orNull(text), accountName: orNull(text), color: orNull(text) }, ['id']),
)

/** Empty when the device names none. A Mac reads them anew only with `force`. */
export async function readDeviceCalendars(force = false): Promise<DeviceCalendar[]> {
  const answer = isNativeShell()
    ? askPhone('getCalendars')
    : await desktopBridge()
        ?.getCalendars?.(force)
        .catch(() => null)
  return (calendarsKind(answer) ?? []).map(({ id, name, accountName, color }) => ({
    id: String(id),
    name: name ?? '',
    accountName: accountName ?? '',
    color: color ?? '',
  }))
}

/** The first asking opens a dialog of the system. Whatever the answer, there may be calendars to read. */
export async function requestCalendarAccess(): Promise<void> {
  try {
    await desktopBridge()?.requestCalendarAccess?.()
  } catch {
    // Then there is nothing to read.
  }
}

const nextTurn = () => new Promise(resolve => setTimeout(resolve))

/** First and last dates of the stretches without a gap. */
function stretchesOf(dates: string[]): [string, string][] {
  const stretches: [string, string][] = []
  for (const date of dates.toSorted()) {
    const last = stretches.at(-1)
    if (last && addDays(last[1], 1) >= date) last[1] = date
    else stretches.push([date, date])
  }
  return stretches
}

/**
 * Hands over what the device holds on the dates, and after the last piece that this is all. A phone answers for `perTurn`
 * dates at a time; in between, the page answers the user. Returns the function that calls it off.
 */
export function readDeviceDays(
  dates: string[],
  perTurn: number,
  take: (days: DeviceDays, isWhole: boolean) => void,
): () => void {
  let isCalledOff = false
  const isPhone = isNativeShell()
  const all = new Map<string, DeviceEvent[]>()

  async function readPhone() {
    for (let first = 0; first < dates.length; first += perTurn) {
      if (first > 0) await nextTurn()
      if (isCalledOff) return
      for (const date of dates.slice(first, first + perTurn)) put(date, askPhone('getEvents', date))
      take(new Map(all), first + perTurn >= dates.length)
    }
  }
  async function readMac() {
    const stretches = stretchesOf(dates).map(([from, to]) => desktopBridge()?.getCalendarEvents?.(from, to))
    const byDate: Record<string, unknown> = Object.assign({}, ...(await Promise.all(stretches)).filter(isMap))
    for (const date of dates) put(date, byDate[date])
    if (!isCalledOff) take(all, true)
  }
  function put(date: string, answer: unknown) {
    const events = soundEvents(answer)
    if (events) all.set(date, events)
  }

  const reading = isPhone ? readPhone() : readMac()
  reading.catch(error => console.warn("Reading the device's calendars failed:", error))
  return () => {
    isCalledOff = true
  }
}
