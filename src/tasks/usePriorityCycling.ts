/*
 * Collects taps on a task's priority and writes the last value to the lists once 1200 ms have
 * passed without another tap. Each tap shows its value in `pendingPriorities` and restarts the
 * timer of that task; when it runs out, `commit` clears both and changes the task. Undo, redo and
 * the hiding of the page go through the same `commit`, without the wait.
 */
import { useEffect, useState } from 'react'
import { reportBusy, useCommands, useSharedState } from '../core'
import { nextPriority, type TaskPriority } from './priorities'
import type { TaskId } from './records'
import { hasId, withTask } from './taskChanges'
import type { TasksInput } from './tasksInput'

const commitDelayMs = 1200

/** Taps go through the priorities. The task gets one when the taps have ended, so that its row does not jump away. */
export function usePriorityCycling(input: TasksInput) {
  const { listsNow, changeLists, pushUndoAction, playUISound, markOnboardingStep } = input
  const [pendingPriorities, setPendingPriorities] = useSharedState<Partial<Record<string, TaskPriority>>>({})
  const [timers] = useState(() => new Map<string, ReturnType<typeof setTimeout>>())

  function commit(id: string): boolean {
    clearTimeout(timers.get(id))
    timers.delete(id)
    const { [id]: priority, ...others } = setPendingPriorities.now()
    setPendingPriorities(others)
    return changeLists(withTask(listsNow(), id, task => ({ ...task, priority })))
  }

  const { cyclePriority, commitAll } = useCommands({
    cyclePriority(taskId: TaskId) {
      const id = String(taskId)
      const stored = listsNow().unscheduledTasks.find(hasId(id))?.priority ?? 0
      // A value still pending comes before the stored one, so quick taps go on from what is shown.
      const before = setPendingPriorities.now()[id] ?? stored
      const after = nextPriority(before)
      const show = (priority: TaskPriority) => setPendingPriorities(pending => ({ ...pending, [id]: priority }))
      const settleOn = (priority: TaskPriority) => {
        // Must come first, as `commit` takes the priority from the pending values.
        show(priority)
        return { ok: commit(id) }
      }
      pushUndoAction({ undo: () => settleOn(before), redo: () => settleOn(after) })
      show(after)
      clearTimeout(timers.get(id))
      timers.set(
        id,
        setTimeout(() => commit(id), commitDelayMs),
      )
      playUISound('click')
      markOnboardingStep('hasSetPriority')
    },
    commitAll() {
      for (const id of [...timers.keys()]) commit(id)
    },
  })

  useEffect(() => {
    // A hidden page may never run its timers again, so waiting taps are written now.
    window.addEventListener('pagehide', commitAll)
    const endReport = reportBusy(() => timers.size > 0)
    return () => {
      window.removeEventListener('pagehide', commitAll)
      endReport()
    }
  }, [commitAll, timers])

  return { pendingPriorities, cyclePriority }
}
