import { isMap } from '../../lib/isMap'
import type { TodoistSettings } from '../todoistTypes'

export const defaultTodoistSettings: TodoistSettings = {
  enabled: false,
  mode: 'today',
  destination: 'today',
  includeOverdue: false,
  todayOnly: false,
  priorities: [1, 2],
  projects: [],
  labels: [],
  match: 'all',
  labelMatch: 'any',
  subprojects: true,
  completionWriteback: false,
  intervalMinutes: 5,
  accountId: '',
}

/**
 * Strictly equal or undefined: '5' doesn't pass for 5.
 */
const oneOf = <T>(choices: readonly T[], value: unknown) => choices.find(choice => choice === value)
const modes = ['today', 'all', 'filtered'] as const
const destinations = ['inbox', 'due', 'today'] as const

const once = <T>(values: T[]) => [...new Set(values)]
/**
 * Duplicates go after the conversion to text, so [7, '7'] becomes ['7'].
 */
const texts = (value: unknown) => (Array.isArray(value) ? once(value.map(String)) : [])

/** Also reads two forms of earlier versions: a bare filter without a mode, and a mirror with its scope beside it. */
export function normalizeTodoistSettings(stored: unknown): TodoistSettings {
  const raw = isMap(stored) ? stored : {}
  const wasFilter =
    raw.mode === undefined && ['priorities', 'projects', 'labels'].some(name => Object.hasOwn(raw, name))
  const wasMirror = raw.mode === 'mirror'
  // { mode: 'mirror', mirrorScope: 'all' } gives 'all', a mirror without a known scope 'filtered',
  // and an empty object 'today'.
  const mode = oneOf(modes, wasMirror ? raw.mirrorScope : raw.mode) ?? (wasFilter || wasMirror ? 'filtered' : 'today')
  // The old filter is asked first: its mode is 'filtered' by now, which would send its tasks to
  // 'due'.
  const usual = wasFilter ? 'inbox' : mode === 'today' ? 'today' : 'due'
  const priorities = Array.isArray(raw.priorities) ? raw.priorities : defaultTodoistSettings.priorities
  // An interval of 0 is a valid choice and survives the ??. An empty list of priorities stays
  // empty too, as [1, 2] steps in only when no array is stored.
  return {
    // Whoever had a mirror switches both on knowingly.
    enabled: raw.enabled === true && !wasMirror,
    completionWriteback: raw.completionWriteback === true && !wasMirror,
    mode,
    destination: oneOf(destinations, raw.destination) ?? usual,
    includeOverdue: raw.includeOverdue === true,
    todayOnly: raw.todayOnly === true,
    priorities: once(priorities.filter(priority => [1, 2, 3, 4].includes(priority))),
    projects: texts(raw.projects),
    labels: texts(raw.labels),
    match: raw.match === 'any' ? 'any' : 'all',
    labelMatch: raw.labelMatch === 'all' ? 'all' : 'any',
    subprojects: raw.subprojects !== false,
    intervalMinutes: oneOf([0, 1, 5, 15] as const, raw.intervalMinutes) ?? 5,
    accountId: typeof raw.accountId === 'string' ? raw.accountId : '',
  }
}
