/*
 * Asks `dropItem` what a drop does to the lists, then carries out the answer: the device's event
 * first, then the lists, and last the onboarding step, notice and sounds. Mouse and touch drags
 * both end here.
 */
import { idOfMovedDay } from '../../tasks'
import { moveDeviceEvent } from './deviceMoves'
import { type Drop, dropItem } from './dropRules'
import type { DragPlanner } from './planner'

/** Carries out a drop on a day or on the inbox, with its undo entry, sounds and notice. */
export function makeDrop(planner: DragPlanner, drop: Pick<Drop, 'item' | 'source' | 'target' | 'by'>): void {
  const { playUISound } = planner
  const outcome = dropItem({
    ...drop,
    lists: planner.listsNow(),
    now: new Date(),
    // Without a day the id is random; with one, `idOfMovedDay` derives it from that day and the
    // lists.
    newId: day => (day === undefined ? crypto.randomUUID() : idOfMovedDay(day, planner.listsNow())),
    isVisibleForUser: planner.isVisibleForUser,
    adjustStart: planner.getAdjustedTimeForImportedConflicts,
    formatTime: planner.formatTime,
  })
  if (!outcome) return
  const { lists, deviceMove, sounds, notice, step } = outcome
  // Goes before the lists change, so that a failed move leaves them as they were.
  if (deviceMove && !moveDeviceEvent(planner, deviceMove.event, deviceMove.to, drop.by)) {
    playUISound('error')
    return
  }
  if (deviceMove) planner.changeLists(lists)
  else planner.pushUndo(() => planner.changeLists(lists))
  if (step) planner.markOnboardingStep(step)
  if (notice) planner.setSyncNotification(notice)
  for (const sound of sounds) playUISound(sound)
}
