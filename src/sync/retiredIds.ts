import { withLaterEvents } from '../lib/eventFields'
import { stripTagFromTitle, withoutBackslash } from '../lib/titleText'
import { keepTitle, type Task, type TaskId } from '../tasks'

// A task that got a new id: the old one names its successor, so that a stale copy from another device is folded into it
// instead of coming back beside it.

interface Retirement {
  retiredAt: string
  successor: string
}
export type RetiredTaskMap = Record<string, Retirement | undefined>

const maxHops = 10

export const isValidRetirement = (entry: Retirement | undefined): entry is Retirement =>
  typeof entry?.successor === 'string' && entry.successor !== '' && !Number.isNaN(Date.parse(entry.retiredAt))

/** Of two retirements of an id the later counts. */
export function recordRetirements(map: RetiredTaskMap, retirements: (Retirement & { id: string })[]) {
  const recorded = { ...map }
  for (const { id, retiredAt, successor } of retirements) {
    const known = recorded[id]
    if (!isValidRetirement(known) || known.retiredAt <= retiredAt) recorded[id] = { retiredAt, successor }
  }
  return recorded
}

/** Two devices may have retired ids into each other. All have to keep the same one. */
const latestSuccessor = (circle: Retirement[]): string | null =>
  circle.sort((one, other) => (`${one.retiredAt}${one.successor}` < `${other.retiredAt}${other.successor}` ? 1 : -1))[0]
    ?.successor ?? null

/** The last successor of an id; null when it is not retired. */
export function followRetiredChain(map: RetiredTaskMap, id: TaskId): string | null {
  const visited = [String(id)]
  while (visited.length <= maxHops) {
    const next = map[visited.at(-1) ?? '']
    if (!isValidRetirement(next)) break
    const start = visited.indexOf(next.successor)
    if (start >= 0) return latestSuccessor(visited.slice(start).flatMap(other => map[other] ?? []))
    visited.push(next.successor)
  }
  return visited.length > 1 ? (visited.at(-1) ?? null) : null
}

/** What ties a task to its line in the vault. It stays the successor's own. */
const identityFields = [
  'id',
  'importSource',
  'obsidianBlockId',
  'obsidianLegacyId',
  'obsidianRawTitle',
  'obsidianFileDate',
  'obsidianRead',
  'obsidianNotePath',
  'obsidianPerson',
  'obsidianPlaced',
  'obsidianMoved',
] as const

/** Nobody has renamed the copy: it bears the title of its line, which may have got another one since. */
const hasTitleOfLine = ({ title, obsidianRawTitle }: Task) =>
  typeof obsidianRawTitle === 'string' &&
  withoutBackslash(obsidianRawTitle).startsWith(stripTagFromTitle(title, 'obsidian'))

export function withContentOf(successor: Task, copy: Task): Task {
  const own = Object.fromEntries(identityFields.map(field => [field, successor[field]]))
  // Renamed on both sides, the note's title counts.
  const isOtherLine = copy.obsidianRawTitle && copy.obsidianRawTitle !== successor.obsidianRawTitle
  const isOfLine = successor.obsidianRawTitle && (isOtherLine || hasTitleOfLine(copy))
  const title = isOfLine ? { title: successor.title } : {}
  // A copy without notes has not seen those that were typed since.
  const notes = !copy.notes && successor.notes ? { notes: successor.notes } : {}
  return keepTitle(copy, withLaterEvents({ ...copy, ...own, ...title, ...notes }, successor))
}

/** Folds retired tasks into their living successors; the successor takes the content of a copy that is newer. */
export function redirectRetiredTasks(list: Task[], map: RetiredTaskMap, liveIds: Set<string>): Task[] {
  const successors = new Map<string, Task>()
  const byId = new Map(list.map(task => [String(task.id), task]))
  const retired = new Set<Task>()
  for (const task of list) {
    const id = followRetiredChain(map, task.id)
    if (!id || id === String(task.id) || !liveIds.has(id)) continue
    retired.add(task)
    const successor = successors.get(id) ?? byId.get(id)
    if (successor && (task.lastModified ?? '') > (successor.lastModified ?? '')) {
      successors.set(id, withContentOf(successor, task))
    }
  }
  if (retired.size === 0) return list
  return list.filter(task => !retired.has(task)).map(task => successors.get(String(task.id)) ?? task)
}
