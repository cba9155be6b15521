import type { TFunction } from 'i18next'
import { useEffect, useRef, useState } from 'react'
import { useCommands, useSharedState, useWatchableState } from '../../core/members'
import type { UndoToast } from '../../core/notices'
import { holdReload } from '../../core/pageBusy'
import { fromHistory, markUndone } from '../../core/storedSlice'
import type { PlayUISound } from '../../core/uiSounds'
import { recordTombstones } from '../../platform/tombstones'
import { deletedTaskIdsKey, followNewIds, type ListAccess, type Task, taskTombstone } from '../../tasks'
import {
  followIds,
  hasChanged,
  type ListChange,
  newestStep,
  pushEntry,
  revertChange,
  type StepResult,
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
  /** By whose eyes this device looks, where several share the planner. */
  viewerSyncId: string | null
  playUISound: PlayUISound
  t: TFunction
}

/** The history of the task lists since the planner was opened, and the shared toast. */
export function useUndoRedo({ listsNow, changeLists, viewerSyncId, playUISound, t }: UndoRedoInput) {
  const [undoToast, setUndoToast] = useSharedState<UndoToast<Task> | null>(null)
  const [history] = useState((): UndoHistory => ({ undo: [], redo: [] }))
  const [steps] = useState(() => ({ last: Promise.resolve() }))
  /** Noted after a change, it tells whoever offers to undo that one whether undo would still take it back. */
  const [newestUndoStep, setNewestUndoStep] = useWatchableState<object | undefined>(undefined)

  function tell(direction: Direction, { ok, message }: StepResult) {
    if (ok) playUISound('undo')
    setUndoToast({ message: message ?? t(texts[direction][ok ? 'done' : 'failed']), actionable: false })
  }

  /** Takes a step back or makes it again, and marks the lists that were undone. */
  function turn<Result>(direction: Direction, write: () => Result): Result {
    const before = Object.values(listsNow())
    const result = write()
    for (const list of Object.values(listsNow())) if (direction === 'undo' && !before.includes(list)) markUndone(list)
    return result
  }

  /** Steps that take time run one after the other. */
  function runAction(entry: { action: UndoAction }, direction: Direction, opposite: Direction) {
    history[opposite].push(entry)
    steps.last = steps.last.then(async () => {
      let result: StepResult = { ok: false }
      try {
        result = await turn(direction, () => entry.action[direction]())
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
    turn(direction, () => changeLists({ ...lists, tasks: fromHistory(lists.tasks) }))
    history[opposite].push({ from: present, to: listsNow() })
    tell(direction, { ok: true })
  }

  function perform(direction: Direction, opposite: Direction) {
    const step = history[direction].pop()
    if (!step) return
    if ('action' in step) runAction(step, direction, opposite)
    else takeBack(step, direction, opposite)
    setNewestUndoStep(newestStep(history))
  }

  useEffect(() => followNewIds(() => followIds(history)), [history])

  useEffect(() => {
    if (!undoToast || undoToast.held || undoToast.stays) return
    const timer = setTimeout(() => setUndoToast(null), toastDuration(undoToast))
    return () => clearTimeout(timer)
  }, [undoToast, setUndoToast])

  // Whoever takes over the device can't see what the last one did, and must not take it back.
  const stepsOf = useRef<string | null>(null)
  useEffect(() => {
    if (viewerSyncId === null || viewerSyncId === stepsOf.current) return
    stepsOf.current = viewerSyncId
    history.undo = []
    history.redo = []
    setNewestUndoStep(undefined)
    setUndoToast(null)
  }, [viewerSyncId, history, setNewestUndoStep, setUndoToast])

  // The reload at midnight would take the offer away just as somebody reads it.
  const offersUndo = Boolean(undoToast?.actionable)
  useEffect(() => (offersUndo ? holdReload() : undefined), [offersUndo])

  function record(entry: UndoEntry) {
    pushEntry(history, entry)
    setNewestUndoStep(newestStep(history))
    // The button of an open notice would take back this step, not the one of which the notice tells.
    if (setUndoToast.now()?.actionable) setUndoToast(null)
  }

  const commands = useCommands({
    /**
     * `change` writes the task lists, and becomes a step if it changes anything. A notice that offers to undo it follows.
     */
    pushUndo(change: () => void) {
      const from = listsNow()
      change()
      const step = { from, to: listsNow() }
      if (hasChanged(step)) record(step)
    },
    pushUndoAction: (action: UndoAction) => record({ action }),
    performUndo: () => perform('undo', 'redo'),
    performRedo: () => perform('redo', 'undo'),
  })

  return { undoToast, setUndoToast, newestUndoStep, ...commands }
}
