import { minuteOfDay, timeToMinutes, toDateKey } from '../../lib/civilDate'
import { extractTags } from '../../lib/titleText'
import { isImportedEvent, parseRecurringId, type Task } from '../../tasks'

// Which tasks the schedule shows. Within a list any value matches; all lists that hold something have to match.

export interface ScheduleFilters {
  colors: string[]
  tags: string[]
  /** With "none" for tasks without a project. */
  projectIds: string[]
}

export const noFilters: ScheduleFilters = { colors: [], tags: [], projectIds: [] }
const lists = ['colors', 'tags', 'projectIds'] as const

export const countFilters = (filters: ScheduleFilters) => lists.reduce((sum, list) => sum + filters[list].length, 0)

export const isFilterActive = (filters: ScheduleFilters) => countFilters(filters) > 0

export function matchesScheduleFilter(task: Task, { colors, tags, projectIds }: ScheduleFilters): boolean {
  return (
    (!colors.length || colors.includes(task.color ?? '')) &&
    (!tags.length || extractTags(task.title).some(tag => tags.includes(tag))) &&
    (!projectIds.length || projectIds.includes(task.projectId || 'none'))
  )
}

export const sameScheduleFilter = (one: ScheduleFilters, other: ScheduleFilters) =>
  lists.every(list => one[list].toSorted().join('\n') === other[list].toSorted().join('\n'))

export const toggleFilterValue = (
  filters: ScheduleFilters,
  list: keyof ScheduleFilters,
  value: string,
): ScheduleFilters => ({
  ...filters,
  [list]: filters[list].includes(value) ? filters[list].filter(other => other !== value) : [...filters[list], value],
})

/** Whether an event of an imported calendar is over. */
export function isPastCalendarEvent(task: Task, now: Date): boolean {
  const today = toDateKey(now)
  if (!isImportedEvent(task) || !task.date || task.date > today) return false
  if (task.date < today) return true
  const isTimed = !task.isAllDay && Boolean(task.startTime)
  return isTimed && timeToMinutes(task.startTime) + (task.duration ?? 0) <= minuteOfDay(now)
}

/** Of every series only the first open occurrence stays. */
export function keepNextOccurrenceOnly<Day extends { tasks: Task[] }>(days: Day[]): Day[] {
  const shown = new Set<string>()
  const isKept = (task: Task) => {
    const occurrence = parseRecurringId(task.id)
    if (!occurrence) return true
    const series = String(occurrence.templateId)
    if (task.completed || shown.has(series)) return false
    shown.add(series)
    return true
  }
  return days.map(day => ({ ...day, tasks: day.tasks.filter(isKept) }))
}

// Presets

export interface ScheduleFilterPreset {
  id: string
  name: string
  filters: ScheduleFilters
}

/** The presets of a stored text; what is none is left out. */
export function parsePresets(text: string | null): ScheduleFilterPreset[] {
  try {
    const stored: unknown = JSON.parse(text ?? '[]')
    if (!Array.isArray(stored)) return []
    return stored
      .filter(preset => preset?.id && preset.name && preset.filters)
      .map(preset => ({ ...preset, filters: { ...noFilters, ...preset.filters } }))
  } catch {
    return []
  }
}
