/*
 * Maps each key of the synced data to the slice or the stored text that holds it here, and
 * converts values on their way out and in. `toData` has to give back the same object while the
 * state is unchanged, because `isSameReading` compares two readings by identity. `fromData` puts
 * back what did not travel, such as the credentials of feeds, and may look at other slices or
 * other incoming keys to do so. `createPlannerData` walks the table for both directions.
 */
import type { StoredSlice } from '../../core'
import { type UserRosterEntry, withMissing } from '../../household'
import { lazily } from '../../lib/lazily'
import { listFilter } from '../../lib/longLists'
import { oncePerRecord } from '../../lib/oncePerRecord'
import {
  type CalendarFeed,
  feedListForSync,
  isFeedItem,
  isFetched,
  type PrimaryFeedMeta,
  splitFeedList,
  type Task,
  withFeedCredentials,
  withoutFeedCredentials,
} from '../../tasks'
import type { SyncData } from '../merge/syncData'
import { addIncomingItems, carryLocalTaskFields } from '../merge/takenTasks'
import type { TombstoneMap } from '../merge/tombstones'

// Where each key of the data that travel between devices stands in this planner. A key without a row belongs to a feature
// that this planner lacks: it passes through.

/** What a feature keeps, as other devices see it: a stored slice, or the ledger of what was done. */
export type PlannerPart = Pick<StoredSlice, 'key' | 'now' | 'take'>

/** Answers the planner's own part under a stored key. */
type SliceOf = (key: string) => PlannerPart

/** A key that holds a feature's state. */
export interface SliceRow {
  /**
   * Key under which `sliceOf` looks for the part; it throws if no part has that key.
   */
  slice: string
  /** The same object for as long as the state is the same. */
  toData?(value: unknown, sliceOf: SliceOf): unknown
  /**
   * `data` is all that came in, for rows whose result depends on other keys. Without this method
   * the incoming value is taken as it is.
   */
  fromData?(value: unknown, sliceOf: SliceOf, data: SyncData): unknown
}

/** A text beside the features' state, such as a map of deleted ids or the stamp of a switch. */
export interface StoredRow {
  stored: string
  /** The text is stored as it is; else as the JSON of a map. */
  isBare?: boolean
}

/**
 * Being bare, a stamp that was never set reads as null, where a map without a text reads as an
 * empty map.
 */
const stamp = (stored: string): StoredRow => ({ stored, isBare: true })

const [tasksKey, inboxKey] = ['dar-adarave-tasks', 'dar-adarave-unscheduled']

const householdKey = 'tolvane-multi-user-enabled'
const usersKey = 'tolvane-users'

/**
 * The test and the filter belong together: the filter picks what is sent, and the test tells the
 * merge which tasks sync governs. The filtered list is remembered for each list of tasks, so an
 * unchanged list does not look like a change.
 */
function tasksWithout(isFetchedHere: (task: Task) => boolean) {
  const isSent = (task: Task) => !isFetchedHere(task)
  const filter = listFilter(isSent)
  return { isSent, sentTasks: oncePerRecord((tasks: Task[]) => filter(tasks)) }
}
/** Each device fetches the events of its feeds itself; where several users share the planner, its to-do list as well. */
const [ofOneUser, ofHousehold] = [tasksWithout(isFeedItem), tasksWithout(isFetched)]
/**
 * Asked at each use, since the household can be switched on while the page is open.
 */
const sharedTasks = (sliceOf: SliceOf) => (sliceOf(householdKey).now() === true ? ofHousehold : ofOneUser)

/**
 * Serves the scheduled tasks and the inbox alike. Only the slice that is read and replaced
 * differs.
 */
const taskList = (slice: string): SliceRow => ({
  slice,
  toData: (tasks, sliceOf) => sharedTasks(sliceOf).sentTasks(tasks as Task[]),
  // The three lists are taken out of `data` because a task may have moved between them. If `a` now
  // lies in the incoming recycle bin, its id is among the excluded ones while the row of `tasks`
  // is worked on, too.
  fromData(value, sliceOf, { tasks, unscheduledTasks, recycleBin, ...data }) {
    const tasksOf = (key: string) => sliceOf(key).now() as Task[]
    const { isSent, sentTasks } = sharedTasks(sliceOf)
    // Incoming tasks pass the same filter as outgoing ones, so fetched events that another device
    // has sent do not get in. Local fields are looked up in both lists here, since a task can come
    // in for the other one.
    const incoming = carryLocalTaskFields(sentTasks(value as Task[]), [...tasksOf(tasksKey), ...tasksOf(inboxKey)])
    const lists = [tasks, unscheduledTasks, recycleBin].map(list => (list ?? []) as Task[])
    // Ids go in as text, so 7 and "7" count as one task.
    const ids = lazily(() => new Set(lists.flatMap(list => list.map(({ id }) => String(id)))))
    return addIncomingItems(incoming, tasksOf(slice), {
      tombstones: (data.deletedTaskIds ?? {}) as TombstoneMap,
      deletedObsidianKeys: data.deletedObsidianKeys as TombstoneMap | undefined,
      // A getter, so that the ids of all lists are gathered only if the merge asks for them.
      get excludedIds() {
        return ids()
      },
      horizon: data.tombstonePrunedBefore as string | undefined,
      isGoverned: isSent,
    })
  },
})

const syncUrlKey = 'dar-adarave-sync-url'
const primaryFeedKey = 'dar-adarave-primary-cal-meta'
const feedsKey = 'dar-adarave-ics-calendars'

/**
 * Remembered first by the primary feed's data and then by the list of feeds. Both variants are
 * kept together, so that the choice between them, made at each reading, does not create a new
 * object.
 */
const feedsToSend = oncePerRecord((meta: PrimaryFeedMeta) =>
  oncePerRecord((feeds: CalendarFeed[]) => {
    // Credentials come off before either variant is built, so neither gets them from this list.
    const others = withoutFeedCredentials(feeds)
    return { alone: feedListForSync(others, meta, false), withPrimary: feedListForSync(others, meta, true) }
  }),
)

/** Where several users share the planner, their entries of `calendarConfigByUser` say whose it is. */
const ownInHousehold = (row: SliceRow): SliceRow => ({
  ...row,
  // In a household the slice's present value is taken again, so the incoming one changes nothing
  // here. What decides is the switch in the incoming data, not the one on this device.
  fromData: (value, sliceOf, data) =>
    data.multiUserEnabled === true
      ? sliceOf(row.slice).now()
      : row.fromData
        ? row.fromData(value, sliceOf, data)
        : value,
})

const feedList: SliceRow = {
  slice: feedsKey,
  // With a sync URL the list has an entry with the id `primary`, even if there are no other feeds.
  // Without one it holds the other feeds alone.
  toData(feeds, sliceOf) {
    const { alone, withPrimary } = feedsToSend(sliceOf(primaryFeedKey).now() as PrimaryFeedMeta)(
      feeds as CalendarFeed[],
    )
    return sliceOf(syncUrlKey).now() ? withPrimary : alone
  },
  fromData(feeds, sliceOf) {
    // The primary feed travels in the same list but has a slice of its own here. It is split off
    // and taken there as a side effect, and what is returned is for the slice of the other feeds.
    // A list without it leaves the present primary feed as it is.
    const { meta, extras } = splitFeedList(feeds as CalendarFeed[])
    if (meta) sliceOf(primaryFeedKey).take(meta)
    // The incoming feeds have no credentials, so those held here are put back. That has to happen
    // now, before the caller replaces the slice from which they are read.
    return withFeedCredentials(extras, sliceOf(feedsKey).now() as CalendarFeed[])
  },
}

/**
 * The ledger is not among the page's slices: `openPlannerSide` adds it as a part under this key,
 * where the row `ruzaRecords` finds it.
 */
export const ledgerKey = 'ledger'

/**
 * Incoming rows are applied in this order. A slice named here needs a part with the same key, or
 * even reading the planner throws. `completedTaskUids` is a set in the planner and goes out as an
 * array, because JSON would turn a set into an empty object.
 */
export const payloadTable: Record<string, SliceRow | StoredRow> = {
  tasks: taskList(tasksKey),
  unscheduledTasks: taskList(inboxKey),
  unscheduledOrderTimestamp: { slice: 'dar-adarave-unscheduled-order-ts' },
  recycleBin: { slice: 'dar-adarave-recycle-bin' },
  recurringTasks: { slice: 'dar-adarave-recurring-tasks' },
  deletedTaskIds: { stored: 'dar-adarave-deleted-task-ids' },
  retiredTaskIds: { stored: 'dar-adarave-retired-task-ids' },
  deletedObsidianKeys: { stored: 'dar-adarave-deleted-obsidian-keys' },
  dailyNotes: { slice: 'dar-adarave-daily-notes' },
  dayWindows: { slice: 'dar-adarave-day-windows' },

  multiUserEnabled: { slice: householdKey },
  multiUserEnabledUpdatedAt: stamp('tolvane-multi-user-enabled-updated-at'),
  users: {
    slice: usersKey,
    // The incoming roster does not simply replace the one here: `withMissing` gets both.
    fromData: (users, sliceOf) => withMissing(users as UserRosterEntry[], sliceOf(usersKey).now() as UserRosterEntry[]),
  },
  syncUrl: ownInHousehold({ slice: syncUrlKey }),
  syncUrlUpdatedAt: stamp('dar-adarave-sync-url-updated-at'),
  taskCalendarUrl: ownInHousehold({ slice: 'dar-adarave-task-calendar-url' }),
  taskCalendarUrlUpdatedAt: stamp('dar-adarave-task-calendar-url-updated-at'),
  icsCalendars: ownInHousehold(feedList),
  icsCalendarsUpdatedAt: stamp('dar-adarave-ics-calendars-updated-at'),
  obsidianCompletionDates: { slice: 'dar-adarave-obsidian-completion-dates' },
  obsidianCompletionDatesUpdatedAt: stamp('dar-adarave-obsidian-completion-dates-updated-at'),
  calendarConfigByUser: { slice: 'dar-adarave-calendar-config-by-user' },
  completedTaskUids: {
    slice: 'dar-adarave-task-completed-uids',
    toData: oncePerRecord(uids => [...(uids as Set<string>)]) as SliceRow['toData'],
  },
  completedTaskUidTimestamps: { slice: 'dar-adarave-task-completed-uid-timestamps' },

  routineDefinitions: { slice: 'dar-adarave-routine-definitions' },
  deletedRoutineChipIds: { stored: 'dar-adarave-deleted-routine-chip-ids' },
  todayRoutines: { slice: 'dar-adarave-today-routines' },
  removedTodayRoutineIds: { slice: 'dar-adarave-removed-today-routine-ids' },
  routinesDate: { slice: 'dar-adarave-routines-date' },
  routineCompletions: { slice: 'dar-adarave-routine-completions' },
  routineCompletionTimestamps: { slice: 'dar-adarave-routine-completion-timestamps' },
  routinesEnabled: { slice: 'dar-adarave-routines-enabled' },
  routinesEnabledUpdatedAt: stamp('dar-adarave-routines-enabled-updated-at'),

  habits: { slice: 'dar-adarave-habits' },
  deletedHabitIds: { stored: 'dar-adarave-deleted-habit-ids' },
  habitLogs: { slice: 'dar-adarave-habit-logs' },
  habitLogTimestamps: { slice: 'dar-adarave-habit-log-timestamps' },
  habitsEnabled: { slice: 'dar-adarave-habits-enabled' },
  habitsEnabledUpdatedAt: stamp('dar-adarave-habits-enabled-updated-at'),

  gtdFrames: { slice: 'dar-adarave-gtd-frames' },
  deletedFrameIds: { stored: 'dar-adarave-deleted-frame-ids' },
  bucketConfig: { slice: 'dar-adarave-bucket-config' },

  goals: { slice: 'dar-adarave-goals' },
  deletedGoalIds: { stored: 'dar-adarave-deleted-goal-ids' },
  projects: { slice: 'dar-adarave-projects' },
  deletedProjectIds: { stored: 'dar-adarave-deleted-project-ids' },
  areas: { slice: 'dar-adarave-areas' },
  deletedAreaIds: { stored: 'dar-adarave-deleted-area-ids' },
  goalsProjectsEnabled: { slice: 'dar-adarave-goals-projects-enabled' },
  goalsProjectsEnabledUpdatedAt: stamp('dar-adarave-goals-projects-enabled-updated-at'),

  ruzaRecords: { slice: ledgerKey },

  minimizedSections: { slice: 'minimizedSections' },
  use24HourClock: { slice: 'dar-adarave-use-24h-clock' },
  weatherZip: { slice: 'dar-adarave-weather-zip' },
  weatherTempUnit: { slice: 'dar-adarave-weather-temp-unit' },
}
