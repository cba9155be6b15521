/*
 * Plays planner and vault in memory, so that tests can follow both sides through several passes of
 * `foldNotes`. Lists, files and clock live in one closure: edits change either side, and `pass`
 * hands over the files that are new, takes the result into the state and writes the planned texts
 * back. Time stands still unless a method moves it, which keeps the stamps repeatable. Changes
 * replace the state object, so ask `state()` again after each step.
 */
import type { Task } from '../../tasks'
// biome-ignore lint/style/noRestrictedImports: what is typed here is stored as the planner does it.
import { withDailyNote } from '../../tasks/dailyNotes'
import { foldNotes } from './foldNotes'
import { withWritten } from './noteTexts'
import type { FoldInput, FoldResult, ReadNote } from './passTypes'

export const date = '2026-03-10'

/** A planner beside a vault in which nobody is in the way. */
export function plannerWithVault(start: Partial<FoldInput> = {}) {
  // Months count from 0, so 2 is March: nine o'clock UTC on the day that `date` names.
  let clock = Date.UTC(2026, 2, 10, 9)
  let state: Omit<FoldInput, 'notes' | 'scan' | 'now'> = {
    tasks: [],
    unscheduledTasks: [],
    recycleBin: [],
    recurringTasks: [],
    agreement: { notes: {} },
    dailyNotes: {},
    deletedObsidianKeys: {},
    deletedTaskIds: {},
    retiredTaskIds: {},
    settings: {
      taskHeading: null,
      completionFormat: null,
      viewer: null,
      device: 'laptop',
      projectReference: () => null,
      projectOf: () => null,
    },
    ...start,
  }
  // Each edit gets a stamp one second after the last, so no two edits tie.
  const soon = () => {
    clock += 1000
    return new Date(clock).toISOString()
  }
  const files = new Map<string, { text: string; at: number }>()

  const planner = {
    files,
    state: () => state,
    now: () => new Date(clock),
    wait: (ms: number) => {
      clock += ms
    },
    // Replaces whole members: `settings` given here must be complete, as nothing is merged within
    // it.
    set: (changes: Partial<typeof state>) => {
      state = { ...state, ...changes }
    },
    /** Somebody saves the note in an editor; null takes the file away. */
    save(text: string | null, day = date) {
      // Moves on even when the text is the same, so a repeated save still counts as a changed
      // file.
      clock += 1000
      if (text === null) files.delete(day)
      else files.set(day, { text, at: clock })
    },
    read: (day = date) => files.get(day)?.text ?? null,
    task: (title: string) =>
      [...state.tasks, ...state.unscheduledTasks].find(task => task.title.replace(' #obsidian', '') === title),
    change(title: string, changes: Partial<Task>) {
      // An unknown title gives undefined, which matches no task: the call then changes nothing and
      // raises no error.
      const changed = planner.task(title)
      const change = (list: Task[]) =>
        list.map(task => (task === changed ? { ...task, ...changes, lastModified: soon() } : task))
      state = { ...state, tasks: change(state.tasks), unscheduledTasks: change(state.unscheduledTasks) }
    },
    type(text: string, day = date) {
      state = { ...state, dailyNotes: withDailyNote(state.dailyNotes, day, text, new Date(soon())) }
    },
    fold(notes: ReadNote[], scan: string[] | null = null): FoldResult {
      // Neither moves the clock nor writes files; a test that calls this directly sees the planned
      // writes in the result alone.
      const result = foldNotes({ ...state, notes, scan, now: new Date(clock) })
      const { writes: _, restored: __, titleConflicts: ___, newIds: ____, deletedKeys, retirements, ...next } = result
      // A line retired from `a` to `b` marks `a` as deleted. Where id and successor are equal, the
      // task lives on, so it is entered among the retired ids but not the deleted ones.
      const retiredAt = Object.fromEntries(
        retirements.flatMap(({ id, successor, retiredAt }) => (id === successor ? [] : [[id, retiredAt]])),
      )
      state = {
        ...state,
        ...next,
        deletedObsidianKeys: { ...state.deletedObsidianKeys, ...deletedKeys },
        deletedTaskIds: { ...state.deletedTaskIds, ...retiredAt },
        retiredTaskIds: {
          ...state.retiredTaskIds,
          ...Object.fromEntries(retirements.map(({ id, ...entry }) => [id, entry])),
        },
      }
      return result
    },
    /** A look through the whole folder, after which all is written. */
    pass(): FoldResult {
      clock += 60_000
      const notes = [...files].flatMap(([day, { text, at }]) => {
        const lastModified = new Date(at).toISOString()
        // A file whose stamp is the agreed one is no news and is left out, though the scan below
        // still names it, so that it doesn't look missing.
        return state.agreement.notes[day]?.lastModified === lastModified ? [] : [{ date: day, text, lastModified }]
      })
      const result = planner.fold(notes, [...files.keys()])
      for (const write of result.writes) {
        // One millisecond more for each write gives the file a later stamp than it had when it was
        // read.
        files.set(write.date, { text: write.text, at: ++clock })
        // Builds on the agreement that `fold` has just stored, and on that of the write before.
        state = { ...state, agreement: withWritten(state.agreement, write, new Date(clock)) }
      }
      return result
    },
  }
  return planner
}

/** The same, after a first pass over this note of the day. */
export function withNote(text: string) {
  // Saved at 09:00:01 and passed over at 09:01:01; what the pass writes is stamped from there on.
  const planner = plannerWithVault()
  planner.save(text)
  planner.pass()
  return planner
}
