/*
 * Maps each command message from the desktop shell to one call on the planner. A message is
 * untyped, so its `type` is looked up in a table and its other fields are checked or converted by
 * the entry that uses them. Whatever does not fit is dropped without an error.
 */
import type { DayActions } from '../../classic'
import { isMap } from '../../lib/isMap'
import type { PhaseClock } from '../../routines'
import type { TaskId } from '../../tasks'

// What the desktop shell's own menus and widgets ask for.

/** Under the names of the contexts. */
export interface CommandPlanner extends Pick<DayActions, 'incrementHabit' | 'toggleRoutineCompletion'> {
  enterFocusMode(): void
  startFocusTimer(): void
  exitFocusMode(): void
  skipFocusPhase(): void
  dismissFocusStats(): void
  focusCompleteTask(id: TaskId): void
  focusClock: Pick<PhaseClock, 'setLengths'>
  enterHyperZelvoMode(projectId: string, date: string): void
  startHyperZelvoTimer(): void
  exitHyperZelvoMode(): void
  skipHyperZelvoPhase(): void
  completeHyperZelvoSession(): void
  hzCompleteTask(id: TaskId): void
  hzClock: Pick<PhaseClock, 'setLengths'>
}

type Command = Record<string, unknown>
type Obey = (planner: CommandPlanner, command: Command) => void

const withId =
  (obey: (planner: CommandPlanner, id: string) => void): Obey =>
  (planner, { id }) => {
    // The id may arrive as another type, so 7 is passed on as "7". A missing or empty id makes the
    // command do nothing.
    if (id) obey(planner, String(id))
  }

/**
 * The keys are the clock's phases; each pair holds the command's field and the most minutes it may
 * set.
 */
const fields = { work: ['workMinutes', 120], shortBreak: ['breakMinutes', 60], longBreak: ['longBreakMinutes', 60] }

/** Sets the lengths that are given, within what a phase may last. */
function setLengths({ setLengths }: Pick<PhaseClock, 'setLengths'>, command: Command) {
  const given = Object.entries(fields).flatMap(([phase, [field, most]]) => {
    const minutes = command[field as string]
    // A `breakMinutes` of 90 becomes 60 and a `workMinutes` of 0 becomes 1. A missing field, or a
    // number sent as text, is left out rather than converted.
    return Number.isFinite(minutes) ? [[phase, Math.min(Number(most), Math.max(1, Number(minutes)))]] : []
  })
  // Spreading over the present lengths leaves the phases that were not given as they are.
  setLengths(lengths => ({ ...lengths, ...Object.fromEntries(given) }))
}

const commands = new Map<unknown, Obey>([
  ['day:focus:start', planner => planner.enterFocusMode()],
  ['day:focus:timer-start', planner => planner.startFocusTimer()],
  ['day:focus:stop', planner => planner.exitFocusMode()],
  ['day:focus:skip', planner => planner.skipFocusPhase()],
  ['day:focus:set-duration', (planner, command) => setLengths(planner.focusClock, command)],
  ['day:focus:dismiss-stats', planner => planner.dismissFocusStats()],
  ['day:task:complete', withId((planner, id) => planner.focusCompleteTask(id))],
  ['day:habit:increment', withId((planner, id) => planner.incrementHabit(id))],
  ['day:routine:complete', withId((planner, id) => planner.toggleRoutineCompletion(id))],
  [
    'day:hz:start',
    (planner, { projectId, date }) => {
      // A session is named by its project and its date together, so either one alone opens
      // nothing.
      if (projectId && date) planner.enterHyperZelvoMode(String(projectId), String(date))
    },
  ],
  ['day:hz:timer-start', planner => planner.startHyperZelvoTimer()],
  ['day:hz:stop', planner => planner.exitHyperZelvoMode()],
  ['day:hz:skip', planner => planner.skipHyperZelvoPhase()],
  ['day:hz:set-duration', (planner, command) => setLengths(planner.hzClock, command)],
  [
    'day:hz:complete',
    planner => {
      // Completing comes before leaving, while the session is still the open one.
      planner.completeHyperZelvoSession()
      planner.exitHyperZelvoMode()
    },
  ],
  ['day:hz:task-complete', withId((planner, id) => planner.hzCompleteTask(id))],
])

export function handleShellCommand(command: unknown, planner: CommandPlanner): void {
  // Anything but a map, or a type the table does not hold, is ignored.
  if (isMap(command)) commands.get(command.type)?.(planner, command)
}
