import { windowsZoneToIana } from './windowsZones'

// The clocks of time zones. A moment on a clock is a day number and a minute.

export interface ClockTime {
  day: number
  minute: number
}

/** Minutes that the clocks of a zone are ahead of UTC at an instant. */
export type Zone = (instant: number) => number

const minuteMs = 60_000
const dayMs = 86_400_000

export const utc: Zone = () => 0
/** Never remembered: the device travels. */
export const deviceZone: Zone = instant => -new Date(instant).getTimezoneOffset()

/** Offsets take long to find. As clocks change rarely, and on a quarter hour, most answers are those of the day's ends. */
export function rarelyAsked(offsetAt: Zone): Zone {
  const known = new Map<number, number>()
  const ask = (instant: number) => {
    const quarter = Math.floor(instant / (15 * minuteMs))
    let offset = known.get(quarter)
    if (offset === undefined) {
      offset = offsetAt(quarter * 15 * minuteMs)
      known.set(quarter, offset)
    }
    return offset
  }
  return instant => {
    const dayStart = instant - (((instant % dayMs) + dayMs) % dayMs)
    const offset = ask(dayStart)
    return offset === ask(dayStart + dayMs) ? offset : ask(instant)
  }
}

function ianaZone(name: string): Zone | undefined {
  const twoDigits = '2-digit'
  try {
    const clock = new Intl.DateTimeFormat('en-US', {
      timeZone: name,
      hourCycle: 'h23',
      year: 'numeric',
      month: twoDigits,
      day: twoDigits,
      hour: twoDigits,
      minute: twoDigits,
    })
    return rarelyAsked(instant => {
      const [month = 1, day = 1, year = 0, hour = 0, minute = 0] = (clock.format(instant).match(/\d+/g) ?? []).map(
        Number,
      )
      return (Date.UTC(year, month - 1, day, hour, minute) - instant) / minuteMs
    })
  } catch {
    return undefined
  }
}

const zones = new Map<string, Zone | undefined>()

/** The zone of an IANA or a Windows name, if the browser knows it. */
export function zoneNamed(name: string): Zone | undefined {
  if (!zones.has(name)) zones.set(name, ianaZone(windowsZoneToIana[name] ?? name))
  return zones.get(name)
}

/** The instant at which the clocks show a time: the first one if they show it twice, and if they skip it, as much later. */
export function zonedTimeToInstant({ day, minute }: ClockTime, zone: Zone): number {
  const shown = day * dayMs + minute * minuteMs
  const byOffsetOf = (instant: number) => shown - zone(instant) * minuteMs
  const shows = (instant: number) => instant + zone(instant) * minuteMs === shown
  const first = byOffsetOf(shown - dayMs)
  if (shows(first)) return first
  const second = byOffsetOf(shown + dayMs)
  return shows(second) ? second : first
}

export function clockAt(instant: number, zone: Zone): ClockTime {
  const shown = instant / minuteMs + zone(instant)
  const day = Math.floor(shown / 1440)
  return { day, minute: Math.floor(shown - day * 1440) }
}
