import type { TFunction } from 'i18next'
import { useEffect, useLayoutEffect, useState } from 'react'
import { useCommands, useSharedState, useWatchableState } from '../../core/members'
import type { UndoToast } from '../../core/notices'
import type { PlayUISound } from '../../core/uiSounds'
import { recordTombstones } from '../../platform/tombstones'
import { deletedTaskIdsKey, type ListAccess, type Task, taskTombstone } from '../../tasks'
import { fromHistory } from '../stored/restamp'
import {
  type ListChange,
  landChange,
  newestStep,
  pushEntry,
  revertChange,
  type StepResult,
  takeStep,
  type UndoAction,
  type UndoEntry,
  type UndoHistory,
} from './undoHistory'

function toastDuration({ followUp, actionable }: UndoToast<Task>): number {
  if (followUp) return 10_000
  return actionable ? 4000 : 2000
}

const texts = {
  undo: { done: 'common.undone', failed: 'common.undoFailed' },
  redo: { done: 'common.redone', failed: 'common.redoFailed' },
} as const
type Direction = keyof typeof texts

interface UndoRedoInput extends ListAccess {
  playUISound: PlayUISound
  t: TFunction
}

/** The history of the task lists since the planner was opened, and the shared toast. Call it before `usePersistence`. */
export function useUndoRedo({ listsNow, changeLists, playUISound, t }: UndoRedoInput) {
  const [undoToast, setUndoToast] = useSharedState<UndoToast<Task> | null>(null)
  const [history] = useState((): UndoHistory => ({ undo: [], redo: [] }))
  const [steps] = useState(() => ({ last: Promise.resolve() }))
  /** Noted after a change, it tells whoever offers to undo that one whether undo would still take it back. */
  const [newestUndoStep, setNewestUndoStep] = useWatchableState<object | undefined>(undefined)

  function tell(direction: Direction, { ok, message }: StepResult) {
    if (ok) playUISound('undo')
    setUndoToast({ message: message ?? t(texts[direction][ok ? 'done' : 'failed']), actionable: false })
  }

  /** Steps that take time run one after the other. */
  function runAction(entry: { action: UndoAction }, direction: Direction, opposite: Direction) {
    history[opposite].push(entry)
    steps.last = steps.last.then(async () => {
      let result: StepResult = { ok: false }
      try {
        result = await entry.action[direction]()
      } catch (error) {
        console.error('Undo step failed:', error)
      }
      if (!result.ok) history[opposite] = history[opposite].filter(other => other !== entry)
      setNewestUndoStep(newestStep(history))
      tell(direction, result)
    })
  }

  function takeBack(change: ListChange, direction: Direction, opposite: Direction) {
    const present = listsNow()
    const now = new Date()
    const { lists, deleted } = revertChange(change, present, { now, tombstoneOf: taskTombstone })
    if (deleted.length > 0 && !recordTombstones(deletedTaskIdsKey, deleted, now)) {
      history[direction].push(change)
      tell(direction, { ok: false })
      return
    }
    changeLists({ ...lists, tasks: fromHistory(lists.tasks) })
    history[opposite].push({ from: present, to: listsNow() })
    tell(direction, { ok: true })
  }

  function perform(direction: Direction, opposite: Direction) {
    landChange(history, listsNow())
    const step = takeStep(history, direction)
    if (!step) return
    if ('action' in step) runAction(step, direction, opposite)
    else takeBack(step, direction, opposite)
    setNewestUndoStep(newestStep(history))
  }

  // Before the saver merges what another window has written: that is not part of the change.
  useLayoutEffect(() => landChange(history, listsNow()))

  useEffect(() => {
    if (!undoToast || undoToast.held || undoToast.stays) return
    const timer = setTimeout(() => setUndoToast(null), toastDuration(undoToast))
    return () => clearTimeout(timer)
  }, [undoToast, setUndoToast])

  function record(entry: UndoEntry) {
    landChange(history, listsNow())
    pushEntry(history, entry)
    setNewestUndoStep(newestStep(history))
    // The button of an open notice would take back this step, not the one of which the notice tells.
    if (setUndoToast.now()?.actionable) setUndoToast(null)
  }

  const commands = useCommands({
    /** To be called before the task lists change. A notice that offers to undo the change follows it. */
    pushUndo: () => record({ from: listsNow() }),
    pushUndoAction: (action: UndoAction) => record({ action }),
    performUndo: () => perform('undo', 'redo'),
    performRedo: () => perform('redo', 'undo'),
  })

  return { undoToast, setUndoToast, newestUndoStep, ...commands }
}
