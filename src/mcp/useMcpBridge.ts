/*
 * Connects the planner's data with the bridge through which assistants ask. A request is passed to
 * answerMcp together with commands that read a fresh view and store changes, and the answer goes
 * back under the request's id. Nothing is answered before the data is loaded, nor in the tray
 * window. A write that can't be stored completely is followed by putting the former lists back.
 */
import { useEffect } from 'react'
import { fromHistory, markUndone, useCommands } from '../core'
import { deletedGoalIdsKey, deletedProjectIdsKey } from '../goals'
import { toDateKey } from '../lib/civilDate'
import type { DayRoutine } from '../lib/routineItems'
import { isNativeShell } from '../platform/bridges'
import { seekLocalBridge } from '../platform/localBridge'
import { readTombstones, replaceTombstones } from '../platform/tombstones'
import { isTrayWindow } from '../platform/trayWindow'
import { readRetiredTaskIds } from '../sync'
import { type PlansAccess, plansToChange, storePlans } from '../tasks'
import type { NoteAccess } from './noteAccess'
import type { McpRequest } from './protocol'
import { failureOf } from './refusal'
import { useLocalBridge } from './useLocalBridge'
import type { McpView, PlanChanges } from './view'

type ShownMembers =
  | 'routinesDate'
  | 'routineCompletions'
  | 'routinesEnabled'
  | 'areas'
  | 'dailyNotes'
  | 'bucketConfig'
  | 'isVisibleForUser'
  | 'weekStartDay'
  | 'users'

/**
 * The routines and frames have other names here than in the view, where view() puts them in as
 * routines and frames.
 */
interface McpBridgeInput extends PlansAccess, NoteAccess, Pick<McpView, ShownMembers> {
  todayRoutines: DayRoutine[]
  ownFrames: McpView['frames']
  obsidianConfig: { enabled?: boolean } | null
  multiUserEnabled: boolean
}

/** Answers the assistants on this computer, where something lets them ask. */
export function useMcpBridge(input: McpBridgeInput) {
  const { multiUserEnabled } = input
  const bridge = useLocalBridge()
  const isOn = input.dataLoaded && !isTrayWindow()

  const planner = useCommands({
    view(): McpView {
      // Null means that the plans can't be changed just now. The error ends the request, so the
      // assistant is told to try again and doesn't get half a view.
      const plans = plansToChange(input)
      if (!plans) throw new Error('The planner is being opened or closed at this moment. Try again.')
      // The planner's own clock rests while nobody looks at it.
      const now = new Date()
      // The order counts: the plans just read replace members of the same name from the input, and
      // the fields below them replace both.
      return {
        ...input,
        ...plans,
        now,
        newId: crypto.randomUUID(),
        todayDate: toDateKey(now),
        routines: input.todayRoutines,
        frames: input.ownFrames,
        retiredTaskIds: readRetiredTaskIds(),
        deletedGoalIds: readTombstones(deletedGoalIdsKey) ?? {},
        deletedProjectIds: readTombstones(deletedProjectIdsKey) ?? {},
      }
    },
    change(changes: PlanChanges, isUndo = false): boolean {
      // Read before anything is stored, as it serves both for putting lists back and for finding
      // what an undo has changed. It may throw, and then nothing has been written.
      const before = planner.view()
      // First the deletions: without room for them everything stays.
      const store = ({ deletedGoalIds, deletedProjectIds, ...plans }: PlanChanges) =>
        (!deletedGoalIds || replaceTombstones(deletedGoalIdsKey, deletedGoalIds)) &&
        (!deletedProjectIds || replaceTombstones(deletedProjectIdsKey, deletedProjectIds)) &&
        storePlans(input, plans)
      // Passes the tasks through fromHistory, for an undo and also for putting back. Changes
      // without tasks get no such key, so the stored tasks are left alone.
      const asUndo = (plans: PlanChanges) => ({ ...plans, ...(plans.tasks && { tasks: fromHistory(plans.tasks) }) })

      const isStored = store(isUndo ? asUndo(changes) : changes)
      if (!isStored) {
        // Puts back only what this write named: if it carried tasks and deletedGoalIds, those two
        // are taken from the earlier view and the other lists stay untouched.
        const names = Object.keys(changes) as (keyof PlanChanges)[]
        store(asUndo(Object.fromEntries(names.map(name => [name, before[name]]))))
      }
      // Lists are compared by identity. After an undo, a list that isn't among the earlier ones is
      // new, and it alone is marked as undone.
      const earlier: object[] = Object.values(before).filter(Array.isArray)
      for (const list of Object.values(input.listsNow())) if (isUndo && !earlier.includes(list)) markUndone(list)
      return isStored
    },
    notes: () => (input.obsidianConfig?.enabled || isNativeShell() ? input : null),
  })

  useEffect(() => (isOn ? seekLocalBridge() : undefined), [isOn])
  useEffect(() => {
    if (isOn) bridge?.mcpPushMultiUser?.(multiUserEnabled)
  }, [isOn, bridge, multiUserEnabled])
  useEffect(() => {
    if (!isOn) return
    // The subscription's return value becomes the effect's cleanup, so a change of bridge or state
    // ends the old one first.
    return bridge?.onMcpRequest?.(async (request: McpRequest) => {
      // The answering code is loaded when a request comes. The catch covers a failed import as
      // well as a failed answer, so either becomes an answer too.
      const answer = await import('./answerMcp').then(({ answerMcp }) => answerMcp(planner, request)).catch(failureOf)
      // The id comes last, so that none in the answer can replace the one by which the request is
      // known.
      bridge.mcpRespond?.({ ...answer, id: request.id })
    })
  }, [isOn, bridge, planner])
}
