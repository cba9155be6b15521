import type { Project } from '../../goals'
import { timeToMinutes } from '../../lib/civilDate'
import { isImportedEvent, type Task } from '../../tasks'
import type { Habit } from '../habits/habits'
import type { alignedMinutesByProject, projectTaskProgress } from './projectMinutes'

// The small widgets in the corners around the dial, from the top left, row by row.

/** "inbox", "done", "deadlines", "aligned", "project:" or "habit:" with an id; null for an empty corner. */
export type ComplicationSlots = (string | null)[]

export const normalizeComplicationSlots = (stored: unknown): ComplicationSlots =>
  Array.from({ length: 4 }, (_, slot) => {
    const value = Array.isArray(stored) ? stored[slot] : null
    return typeof value === 'string' && value ? value : null
  })

/** What already stands in another corner changes places with what was here. */
export function placeComplication(slots: ComplicationSlots, slot: number, value: string | null): ComplicationSlots {
  const present = normalizeComplicationSlots(slots)
  if (!(slot in present)) return present
  const wanted = value || null
  return present.map((other, index) => {
    if (index === slot) return wanted
    return wanted !== null && other === wanted ? (present[slot] ?? null) : other
  })
}

const tiers = [
  { least: 860, size: 74, icon: 22, count: 30, caption: 12 },
  { least: 700, size: 58, icon: 18, count: 24, caption: 11 },
  { least: 520, size: 46, icon: 15, count: 18, caption: 10 },
]
export type ComplicationTier = (typeof tiers)[number]

/** How large the corners are; none around a small dial. */
export const complicationTier = (dialPx: number): ComplicationTier | null =>
  tiers.find(({ least }) => dialPx >= least) ?? null

/** The planned minutes of a day that are done. Imported events are no work to be ticked. */
export function doneSummary(tasks: Task[]) {
  const minutes = ({ duration = 0 }: Task) => Math.max(0, duration)
  const sum = (list: Task[]) => list.reduce((total, task) => total + minutes(task), 0)
  const counted = tasks.filter(task => task.startTime && !task.isAllDay && !isImportedEvent(task))
  const [doneMinutes, totalMinutes] = [sum(counted.filter(task => task.completed)), sum(counted)]
  return {
    doneMinutes,
    totalMinutes,
    fraction: totalMinutes && doneMinutes / totalMinutes,
    remaining: counted
      .filter(task => !task.completed)
      .sort((a, b) => timeToMinutes(a.startTime) - timeToMinutes(b.startTime)),
  }
}

type Gauge =
  | ({ kind: 'done' } & ReturnType<typeof doneSummary>)
  | ({ kind: 'aligned' } & ReturnType<typeof alignedMinutesByProject>)
  | ({ kind: 'project'; project: Project } & ReturnType<typeof projectTaskProgress>)

export interface HabitCounter {
  kind: 'habit'
  habit: Habit
  count: number
}

/** `key`: what its corner is set to. */
export type Complication = { key: string } & (
  | Gauge
  | { kind: 'inbox'; items: Task[] }
  | { kind: 'deadlines'; items: Task[] }
  | HabitCounter
)

export interface ComplicationActions {
  openTask(task: Task): void
  toggleTask(task: Task): void
  setHabitCount(id: string, count: number): void
  incrementHabit(id: string): void
}

/** How far a gauge has come: `part` of `whole`. */
export function gaugeFigures(gauge: Gauge) {
  const [part, whole] =
    gauge.kind === 'project'
      ? [gauge.done, gauge.total]
      : [gauge.kind === 'done' ? gauge.doneMinutes : gauge.alignedMinutes, gauge.totalMinutes]
  return { part, whole, percent: Math.round(gauge.fraction * 100), isMet: whole > 0 && part >= whole }
}
