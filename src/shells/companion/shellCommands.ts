/*
 * Picks a handler by the command's type and runs it on the planner with the command's id as text.
 */
import { isMap } from '../../lib/isMap'
import type { DayActions } from '../dayActions'

// What the desktop shell's own menus and widgets ask for.

const commands = new Map<unknown, (id: string, planner: DayActions) => void>([
  ['day:habit:increment', (id, planner) => planner.incrementHabit(id)],
  ['day:routine:complete', (id, planner) => planner.toggleRoutineCompletion(id)],
])

export function handleShellCommand(command: unknown, planner: DayActions): void {
  // A value that is no map, or a type without an entry, is ignored without an error.
  if (isMap(command) && command.id) commands.get(command.type)?.(String(command.id), planner)
}
