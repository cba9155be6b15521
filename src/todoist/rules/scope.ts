import { lazily } from '../../lib/lazily'
import type { TodoistCatalog, TodoistItem, TodoistSettings } from '../todoistTypes'
import { dateTimeInZone, parseTodoistDue } from './dates'
import { isLiveTodoistItem, recordOf, todoistIdText } from './items'

type Projects = TodoistCatalog['projects']

export const hasTodayRule = ({ mode, todayOnly }: TodoistSettings) =>
  mode === 'today' || (mode === 'filtered' && todayOnly)

/** A project with those above it, the nearest first. */
function projectLine(projectId: string, projects: Projects): string[] {
  const line: string[] = []
  // Stops at a project without a parent, at an unknown one, or at one already in the line, without
  // which a ring of parents would never end.
  for (let id = projectId; id && !line.includes(id); id = todoistIdText(recordOf(projects, id)?.parent_id))
    line.push(id)
  return line
}

type ScopeTest = (item: TodoistItem) => boolean

/** Which tasks the user wants from Todoist, whether they are done or not. */
export function todoistScope(settings: TodoistSettings, projects: Projects, now: Date, zone?: string): ScopeTest {
  const { priorities, labels, projects: selected } = settings
  const clock = lazily(() => dateTimeInZone(now, zone))

  function isOfToday({ due }: TodoistItem): boolean {
    const { date } = parseTodoistDue(due, zone)
    // Dates are compared as text, which works because "YYYY-MM-DD" sorts by day. With an empty
    // `today` no date passes.
    const today = clock().date ?? ''
    return date !== null && (date === today || (date < today && settings.includeOverdue))
  }

  function passesFilters(item: TodoistItem): boolean {
    const hasLabel = (label: string) => Boolean(item.labels?.includes(label))
    const own = todoistIdText(item.project_id)
    // Item priorities run the other way round from those in the settings: an item's 4 matches a
    // chosen 1, and a missing priority counts as 4.
    const groups: [unknown[], () => boolean][] = [
      [priorities, () => priorities.includes(5 - (item.priority || 1))],
      [labels, () => (settings.labelMatch === 'all' ? labels.every(hasLabel) : labels.some(hasLabel))],
      [selected, () => (settings.subprojects ? projectLine(own, projects) : [own]).some(id => selected.includes(id))],
    ]
    // A group in which nothing is chosen is left out, so it cannot fail an item under 'all'.
    const results = groups.flatMap(([chosen, fits]) => (chosen.length > 0 ? fits() : []))
    // The length check is needed because `every` is true for an empty list, which would let
    // everything in when no filter is chosen.
    return results.length > 0 && (settings.match === 'all' ? results.every(Boolean) : results.some(Boolean))
  }

  return item => (!hasTodayRule(settings) || isOfToday(item)) && (settings.mode !== 'filtered' || passesFilters(item))
}

/** The same choice of tasks, whatever their day is. */
export const ofAnyDay = (settings: TodoistSettings): TodoistSettings => ({
  ...settings,
  mode: settings.mode === 'today' ? 'all' : settings.mode,
  todayOnly: false,
})

export const isTodoistItemInScope = (item: TodoistItem, ...moment: Parameters<typeof todoistScope>) =>
  todoistScope(...moment)(item)

/** The open items that a sync would bring in. */
export const selectedItems = ({ items, projects, user }: TodoistCatalog, settings: TodoistSettings, now: Date) => {
  const isInScope = todoistScope(settings, projects, now, user.timezone)
  return Object.values(items).filter(item => isLiveTodoistItem(item) && isInScope(item))
}
