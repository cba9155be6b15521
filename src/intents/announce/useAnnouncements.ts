/*
 * Compares each new set of lists with the last one, lets the announcers note the difference, and
 * hands what has rested to `tell`. A single timer runs for the record that rests first; when it
 * fires, what is due is taken and the timer is set for the next. All of this lives in one mutable
 * object that survives renders and never causes one.
 */
import { useEffect, useLayoutEffect, useState } from 'react'
import { useCommands } from '../../core'
import type { Goal } from '../../goals'
import { runAfter } from '../../platform/pageTime'
import type { RecurringTask, Task } from '../../tasks'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { createGoalAnnouncer, createTaskAnnouncer } from './announceChanges'
import { tell, tellRest } from './announcements'

interface AnnouncementsInput {
  tasks: Task[]
  unscheduledTasks: Task[]
  recurringTasks: RecurringTask[]
  goals: Goal[]
  meUserSyncId: string | null
  /** The lists are loaded, and somebody is to hear of their changes. */
  isOn: boolean
}

/** Tells the sibling apps what the user does with what came from them. */
export function useAnnouncements(input: AnnouncementsInput) {
  const { tasks, unscheduledTasks, recurringTasks, goals, meUserSyncId, isOn } = input
  const [memory] = useState(() => ({
    ofTasks: createTaskAnnouncer(),
    ofGoals: createGoalAnnouncer(),
    known: null as { tasks: Task[][]; goals: Goal[][] } | null,
    cancel: () => {},
  }))

  const { announce, schedule } = useCommands({
    announce(atOnce: boolean) {
      const { known, ofTasks, ofGoals } = memory
      if (!known) return
      const moment = { now: new Date(), meUserSyncId }
      void tell([...ofTasks.take(known.tasks, moment, atOnce), ...ofGoals.take(known.goals, moment, atOnce)])
      // Records that have not rested yet still wait and need a new timer.
      schedule()
    },
    schedule() {
      memory.cancel()
      // A null has to go, because `Math.min` would count it as 0 and the timer would fire at once.
      const rests = [memory.ofTasks.nextRest(), memory.ofGoals.nextRest()].filter(time => time !== null)
      if (rests.length > 0)
        memory.cancel = runAfter(() => announce(false), Math.max(0, Math.min(...rests) - Date.now()))
    },
  })

  // In the same turn as the change: the next may come from another device, and is known there.
  useLayoutEffect(() => {
    const { known, ofTasks, ofGoals } = memory
    // Turning it off forgets the lists. The first ones after it is turned on again only serve as
    // the start, so loading them is not taken for a change.
    memory.known = isOn ? { tasks: [tasks, unscheduledTasks, recurringTasks], goals: [goals] } : null
    if (!known || !memory.known) return
    const now = new Date()
    ofTasks.note(known.tasks, memory.known.tasks, now)
    ofGoals.note(known.goals, memory.known.goals, now)
    schedule()
  }, [memory, schedule, isOn, tasks, unscheduledTasks, recurringTasks, goals])

  // Runs at the start and whenever `isOn` changes, to hand over what an earlier page left.
  useEffect(() => void tellRest(), [isOn])
  useBeforeGone(() => announce(true))
  useEffect(() => () => memory.cancel(), [memory])
}
