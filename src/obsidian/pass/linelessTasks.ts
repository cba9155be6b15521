/*
 * Filters the planner's live tasks to those that came from the vault, carry a note's date, and
 * have an id that no line of the agreed notes yields.
 */
import type { Task } from '../../tasks'
import { idsOfNotes } from './openChangedNotes'
import type { Agreement } from './passTypes'
import { type PlannerLists, plannerTasks } from './plannerTasks'

/** Tasks of daily notes whose line stands in none. */
export function linelessTasks(agreement: Agreement, lists: PlannerLists): Task[] {
  const planner = plannerTasks(lists)
  const standing = new Set(idsOfNotes(agreement, planner)().values())
  return [...planner.live.values()].filter(
    ({ id, importSource, obsidianFileDate }) =>
      importSource === 'obsidian' && obsidianFileDate && !standing.has(String(id)),
  )
}
