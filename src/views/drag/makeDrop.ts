import type { TaskLists } from '../../tasks'
import { moveDeviceEvent } from './deviceMoves'
import { type Drop, dropItem } from './dropRules'
import type { DragPlanner } from './planner'

export const presentLists = (planner: DragPlanner): TaskLists => ({
  tasks: planner.setTasks.now(),
  unscheduledTasks: planner.setUnscheduledTasks.now(),
  recycleBin: planner.setRecycleBin.now(),
  recurringTasks: planner.setRecurringTasks.now(),
})

/** Carries out a drop on a day or on the inbox, with its undo entry, sounds and notice. */
export function makeDrop(planner: DragPlanner, drop: Pick<Drop, 'item' | 'source' | 'target' | 'by'>): void {
  const { setTasks, setUnscheduledTasks, setRecycleBin, setRecurringTasks, playUISound } = planner
  const outcome = dropItem({
    ...drop,
    lists: presentLists(planner),
    now: new Date(),
    newId: () => crypto.randomUUID(),
    adjustStart: planner.getAdjustedTimeForImportedConflicts,
  })
  if (!outcome) return
  const { lists, deviceMove, sounds, notice, step } = outcome
  if (deviceMove && !moveDeviceEvent(planner, deviceMove.event, deviceMove.to, drop.by)) {
    playUISound('error')
    return
  }
  if (!deviceMove) planner.pushUndo()
  if (lists.tasks) setTasks(lists.tasks)
  if (lists.unscheduledTasks) setUnscheduledTasks(lists.unscheduledTasks)
  if (lists.recycleBin) setRecycleBin(lists.recycleBin)
  if (lists.recurringTasks) setRecurringTasks(lists.recurringTasks)
  if (step) planner.markOnboardingStep(step)
  if (notice) planner.setSyncNotification(notice)
  for (const sound of sounds) playUISound(sound)
}
