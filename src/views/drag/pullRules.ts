import type { Frame } from '../../lib/busyTime'
import { minutesToTime, timeToMinutes } from '../../lib/civilDate'
import { type HyperZelvoSessionConfig, sessionSpan, withFrameException } from '../../routines'

// What a pulled edge makes of one date of a frame or of a project's sessions. All other dates stay.

export type Edge = 'top' | 'bottom'

interface Span {
  start: number
  end: number
}

const shortest = 15

/** How many minutes up and down an edge can go: within the day, and no nearer than a quarter hour to the other. */
export const edgeLimits = ({ start, end }: Span, edge: Edge, latest = 1440): [number, number] =>
  edge === 'top' ? [-start, end - shortest - start] : [start + shortest - end, latest - end]

export const withMovedEdge = ({ start, end }: Span, edge: Edge, minutes: number): Span =>
  edge === 'top' ? { start: start + minutes, end } : { start, end: end + minutes }

export function frameSpanOn({ start, end, exceptions }: Frame, date: string): Span {
  const own = exceptions?.[date]
  return { start: timeToMinutes(own?.start || start), end: timeToMinutes(own?.end || end) }
}

export const withFrameSpan = (frame: Frame, date: string, { start, end }: Span, now: Date): Frame =>
  withFrameException(
    frame,
    date,
    { ...frame.exceptions?.[date], start: minutesToTime(start), end: minutesToTime(end), deleted: false },
    now,
  )

export function sessionSpanOn(config: HyperZelvoSessionConfig, date: string): Span {
  const { start, duration } = sessionSpan(config, date)
  return { start, end: start + duration }
}

export function withSessionSpan(config: HyperZelvoSessionConfig, date: string, edge: Edge, { start, end }: Span) {
  const { scheduledTimeOverrides: times, scheduledDurationOverrides: durations } = config
  return {
    ...config,
    // The lower edge leaves the start to the series.
    ...(edge === 'top' && {
      scheduledTimeOverrides: { ...times, [date]: `${Math.floor(start / 60)}:${start % 60}` },
    }),
    scheduledDurationOverrides: { ...durations, [date]: end - start },
  }
}

export function withEntry<Value>(map: Record<string, Value> | undefined, key: string, value: Value | undefined) {
  const { [key]: _, ...others } = map ?? {}
  return value === undefined ? others : { ...others, [key]: value }
}

/** What a date's session does not have from its series. */
export const ownTimesOn = (config: HyperZelvoSessionConfig, date: string) => ({
  time: config.scheduledTimeOverrides?.[date],
  duration: config.scheduledDurationOverrides?.[date],
})

export const withOwnTimes = (
  config: HyperZelvoSessionConfig,
  date: string,
  { time, duration }: ReturnType<typeof ownTimesOn>,
): HyperZelvoSessionConfig => ({
  ...config,
  scheduledTimeOverrides: withEntry(config.scheduledTimeOverrides, date, time),
  scheduledDurationOverrides: withEntry(config.scheduledDurationOverrides, date, duration),
})
