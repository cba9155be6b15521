/*
 * Keeps scheduled tasks, inbox, recycle bin and series in shared state, and describes to the
 * persistence code how each is stored. A change goes through a setter that stamps it before it
 * reaches the state. Slices and list access read through the now() of the same setters, so they
 * see the current lists and not those of the last render. Loading fills the lists through the
 * slices; settleLoaded has to follow, as it migrates old ids and moves tasks without a date to the
 * inbox. Events shown from calendars live among the tasks but stay out of the store.
 */
import { useState } from 'react'
import { jsonText } from '../../core/jsonText'
import { useSharedState } from '../../core/members'
import { fromSync, isFromSync, jsonSlice, type StoredSlice, textSlice } from '../../core/storedSlice'
import { oncePerRecord } from '../../lib/oncePerRecord'
import { listOf } from '../../lib/recordKinds'
import { sameEntries } from '../../lib/sameEntries'
import { migrateLegacyIdsOnLoad } from '../../obsidian'
import { notePlanHistory } from '../../sync'
import {
  deletedTaskIdsKey as deletedIds,
  type ListAccess,
  type RecurringTask,
  type RecycleBinEntry,
  recurringTaskKind,
  recycleBinEntryKind,
  recycleBinKey,
  shownEventsOf,
  stampEachSeries,
  type Task,
  taskKind,
  toInboxRecord,
  withoutShownEvents,
} from '../../tasks'
import { createStampedLists } from './restamp'

const tasksKey = 'dar-adarave-tasks'
const unscheduledKey = 'dar-adarave-unscheduled'
const recurringKey = 'dar-adarave-recurring-tasks'

/**
 * A task that has both fields stays the same object; otherwise a copy gets '' for missing notes
 * and [] for missing subtasks.
 */
const complete = (tasks: Task[]) =>
  tasks.map(task =>
    task.notes != null && task.subtasks ? task : { ...task, notes: task.notes ?? '', subtasks: task.subtasks ?? [] },
  )

/** The four lists that hold every task. Each change is stamped as it is made; the slices say how they are stored. */
export function useTaskLists() {
  const [tasks, setBareTasks] = useSharedState<Task[]>([])
  const [unscheduledTasks, setBareUnscheduledTasks] = useSharedState<Task[]>([])
  const [recycleBin, setBareRecycleBin] = useSharedState<RecycleBinEntry[]>([])
  const [recurringTasks, setBareRecurringTasks] = useSharedState<RecurringTask[]>([])

  /** When the inbox was last put in another order. */
  const [, setUnscheduledOrderTimestamp] = useSharedState<string | null>(null)

  // Built once per mount, so the setters and slices keep their identity over renders, and
  // lastStored outlives them.
  const [lasting] = useState(() => {
    const stamped = createStampedLists()
    const setTasks = stamped(tasksKey, setBareTasks, notePlanHistory)
    const setUnscheduledTasks = stamped(unscheduledKey, setBareUnscheduledTasks)
    const setRecycleBin = stamped(recycleBinKey, setBareRecycleBin)
    const setRecurringTasks = stamped(recurringKey, setBareRecurringTasks, stampEachSeries)

    let lastStored: Task[] = []
    /** Stays the same list while only events of calendars come and go: that is no edit. */
    const storedTasks = oncePerRecord((tasks: Task[]) => {
      const stored = withoutShownEvents(tasks)
      // With one own task and two events, a third event leaves the stored list equal, and the
      // former array is returned. Only a real difference replaces it, and the mark of a sync goes
      // along.
      if (!sameEntries(stored, lastStored)) lastStored = isFromSync(tasks) ? fromSync(stored) : stored
      return lastStored
    })
    const tasksSlice = jsonSlice(tasksKey, setTasks, {
      deletedIds,
      kind: listOf(taskKind),
      // Loading replaces the own tasks only: events already on show are appended again, as the
      // store has none to give back.
      complete: stored => withoutShownEvents(complete(stored)).concat(shownEventsOf(setTasks.now())),
    })
    const slices: StoredSlice[] = [
      {
        ...tasksSlice,
        // The persistence effect compares this by reference, so a fresh array here would start a
        // save with each calendar refresh.
        now: () => storedTasks(setTasks.now()),
        text: (value = storedTasks(setTasks.now())) => jsonText(value),
      },
      jsonSlice(unscheduledKey, setUnscheduledTasks, {
        deletedIds,
        kind: listOf(taskKind),
        complete: stored => complete(stored).filter(task => !task.imported),
      }),
      jsonSlice(recycleBinKey, setRecycleBin, { deletedIds, kind: listOf(recycleBinEntryKind) }),
      jsonSlice(recurringKey, setRecurringTasks, { deletedIds, kind: listOf(recurringTaskKind) }),
      textSlice('dar-adarave-unscheduled-order-ts', setUnscheduledOrderTimestamp),
    ]

    const access: ListAccess = {
      listsNow: () => ({
        tasks: setTasks.now(),
        unscheduledTasks: setUnscheduledTasks.now(),
        recycleBin: setRecycleBin.now(),
        recurringTasks: setRecurringTasks.now(),
      }),
      // Null changes nothing and answers false. An empty list is truthy, so it does clear its
      // list.
      changeLists(changes) {
        if (changes?.tasks) setTasks(changes.tasks)
        if (changes?.unscheduledTasks) setUnscheduledTasks(changes.unscheduledTasks)
        if (changes?.recycleBin) setRecycleBin(changes.recycleBin)
        if (changes?.recurringTasks) setRecurringTasks(changes.recurringTasks)
        return changes !== null
      },
    }

    /** To be called once the lists are loaded. */
    function settleLoaded(): void {
      const now = new Date()
      const migrated = migrateLegacyIdsOnLoad(setTasks.now(), setUnscheduledTasks.now(), now)
      // One whose date could not be read would be shown on no day.
      const lacksDate = (task: Task) => task.date === null && !task.imported
      // Imported entries without a date stay where they are; own ones leave the tasks and are
      // appended to the inbox below.
      const toInbox = migrated.tasks.filter(lacksDate).map(task => toInboxRecord(task, now))
      const isWhole = toInbox.length === 0
      setTasks(fromSync(isWhole ? migrated.tasks : migrated.tasks.filter(task => !lacksDate(task))))
      setUnscheduledTasks(fromSync(isWhole ? migrated.unscheduledTasks : migrated.unscheduledTasks.concat(toInbox)))
    }
    /** The same tasks in another order. */
    function reorderUnscheduledTasks(reordered: Task[]): void {
      setUnscheduledTasks(reordered)
      setUnscheduledOrderTimestamp(new Date().toISOString())
    }
    return {
      ...access,
      reorderUnscheduledTasks,
      setTasks,
      setUnscheduledTasks,
      setRecycleBin,
      setRecurringTasks,
      slices,
      settleLoaded,
    }
  })

  return { tasks, unscheduledTasks, recycleBin, recurringTasks, ...lasting }
}
