import { timeToMinutes } from '../../lib/civilDate'
import { type InLane, type MinuteSpan, packLanes } from '../../lib/packLanes'
import type { DayRoutine } from '../../lib/routineItems'

// Today's routines as markers on the timelines.

const defaultMinutes = 15

type Timed<R> = MinuteSpan & { routine: R }

const overlaps = (a: MinuteSpan, b: MinuteSpan) => a.startMin < b.endMin && b.startMin < a.endMin

/** The routines with a time of day, by their start. */
const timedRoutines = <R extends DayRoutine>(routines: R[]): Timed<R>[] =>
  routines
    .filter(({ isAllDay, startTime }) => !isAllDay && startTime)
    .map(routine => {
      const startMin = timeToMinutes(routine.startTime)
      return { routine, startMin, endMin: startMin + (routine.duration || defaultMinutes) }
    })
    .sort((a, b) => a.startMin - b.startMin)

/** A lane for each routine. Its width depends on how many run beside it at one time, not on the whole cluster. */
export function layoutRoutineMarkers<R extends DayRoutine>(routines: R[]): InLane<Timed<R>>[] {
  const packed = packLanes(timedRoutines(routines))
  const runningAt = (minute: number) =>
    packed.filter(({ startMin, endMin }) => startMin <= minute && minute < endMin).length
  return packed.map(marker => {
    const busiest = packed.filter(({ startMin }) => startMin >= marker.startMin && startMin < marker.endMin)
    return { ...marker, laneCount: Math.max(...busiest.map(({ startMin }) => runningAt(startMin))) }
  })
}

interface WeekRoutines<R> {
  markers: (Timed<R> & { side: 'left' | 'right' | 'both' })[]
  /** What has no room of its own, in the right half of the column. */
  groups: (MinuteSpan & { routines: R[] })[]
}

/** The narrow columns of a week have two lanes; the rest is counted. */
export function layoutWeekRoutines<R extends DayRoutine>(routines: R[]): WeekRoutines<R> {
  const lanes: [Timed<R>[], Timed<R>[]] = [[], []]
  const overflow: Timed<R>[] = []
  for (const marker of timedRoutines(routines)) {
    const free = lanes.find(lane => (lane.at(-1)?.endMin ?? 0) <= marker.startMin)
    const target = free ?? overflow
    target.push(marker)
  }

  const groups: WeekRoutines<R>['groups'] = []
  for (const { routine, startMin, endMin } of overflow) {
    const last = groups.at(-1)
    if (last && startMin < last.endMin) {
      last.endMin = Math.max(last.endMin, endMin)
      last.routines.push(routine)
    } else groups.push({ startMin, endMin, routines: [routine] })
  }

  const [left, second] = lanes
  const isCrowded = (marker: Timed<R>) => overflow.some(other => overlaps(marker, other))
  const right = second.filter(marker => !isCrowded(marker))
  for (const marker of second.filter(isCrowded).reverse()) {
    for (const group of groups) if (overlaps(marker, group)) group.routines.unshift(marker.routine)
  }
  const place = (marker: Timed<R>, side: 'left' | 'right', others: MinuteSpan[]) => ({
    ...marker,
    side: others.some(other => overlaps(marker, other)) ? side : ('both' as const),
  })
  return {
    markers: [
      ...left.map(marker => place(marker, 'left', [...right, ...groups])),
      ...right.map(marker => place(marker, 'right', [...left, ...groups])),
    ],
    groups,
  }
}

const lowestMarker = 22

/** A marker of the week stays within the hour in which it starts. */
export function weekMarkerBox({ startMin, endMin }: MinuteSpan, startHour: number, hourHeight: number) {
  const height = Math.max(lowestMarker, ((endMin - startMin) * hourHeight) / 60)
  const hourEnd = (Math.floor(startMin / 60) + 1 - startHour) * hourHeight
  return { top: Math.min(((startMin - startHour * 60) * hourHeight) / 60, hourEnd - height), height }
}
