/*
 * Holds the settings of calendar sync in shared state and pairs each with a slice that turns it
 * into stored text and back. The completed uids depend on another setting: they are thinned by the
 * retention days whenever they are written, while the set in memory keeps them all.
 */
import { jsonSlice, parseLike, type SharedSetter, type StoredSlice, textSlice, useSharedState } from '../core'
import { listOf, text } from '../lib/recordKinds'
import { type CalendarFeed, parsePrimaryFeedMeta } from '../tasks'

/** Signs in to the task calendar, for reading it and for writing completions back. */
export interface TaskCalendarAuth {
  username: string
  appPassword: string
  caldavBaseUrl: string
}

const dayMs = 86_400_000
const defaultMeta = parsePrimaryFeedMeta(null)

/** An entry is a calendar item's uid, mostly with "::" and its date; those from before the retention go. */
export function recentCompletions(uids: Iterable<string>, retentionDays: number, now: Date): string[] {
  // The date has to end the uid: "a::2024-05-01" gives "2024-05-01", while "a::2024-05-01T10"
  // gives undefined, and such an entry is kept for good.
  const dateOf = (uid: string) => uid.match(/::(\d{4}-\d\d-\d\d)$/)?.[1]
  // A bare date is read as midnight UTC. With 30 days and a `now` of 2024-05-31T08:00Z the limit
  // is 2024-05-01T08:00Z, so an entry of May 1 goes and one of May 2 stays.
  const isRecent = (date: string) => Date.parse(date) >= now.getTime() - retentionDays * dayMs
  return [...uids].filter(uid => {
    const date = dateOf(uid)
    return !date || retentionDays <= 0 || isRecent(date)
  })
}

/** Older versions stored addresses as JSON. */
const addressSlice = (key: string, state: SharedSetter<string>): StoredSlice => ({
  ...textSlice(key, state),
  // Has to follow the spread, or the `load` of the text slice would win.
  load: text => state(text.startsWith('"') ? parseLike(text, '') : text),
})

/** The settings of calendar feeds and of the task calendar. */
export function useCalendarSyncState() {
  const [syncUrl, setSyncUrl] = useSharedState('')
  const [primaryCalendarMeta, setPrimaryCalendarMeta] = useSharedState(defaultMeta)
  const [icsCalendars, setIcsCalendars] = useSharedState<CalendarFeed[]>([])
  const [taskCalendarUrl, setTaskCalendarUrl] = useSharedState('')
  const [taskCalendarAuth, setTaskCalendarAuth] = useSharedState<TaskCalendarAuth>({
    username: '',
    appPassword: '',
    caldavBaseUrl: '',
  })
  const [syncRetentionDays, setSyncRetentionDays] = useSharedState(30)
  const [completedTaskUids, setCompletedTaskUids] = useSharedState<ReadonlySet<string>>(new Set())

  const completionsSlice: StoredSlice = {
    key: 'dar-adarave-task-completed-uids',
    now: setCompletedTaskUids.now,
    // Both values are read through `now()` at the time of writing, not taken from the render that
    // made this slice.
    text: (uids: ReadonlySet<string> = setCompletedTaskUids.now()) =>
      JSON.stringify(recentCompletions(uids, setSyncRetentionDays.now(), new Date())),
    // JSON has no sets: the uids are stored as an array and become a set again here.
    load: stored => setCompletedTaskUids(new Set(listOf(text)(parseLike(stored, [])))),
  }

  return {
    syncUrl,
    setSyncUrl,
    primaryCalendarMeta,
    setPrimaryCalendarMeta,
    icsCalendars,
    setIcsCalendars,
    taskCalendarUrl,
    setTaskCalendarUrl,
    taskCalendarAuth,
    setTaskCalendarAuth,
    syncRetentionDays,
    setSyncRetentionDays,
    completedTaskUids,
    setCompletedTaskUids,
    slices: [
      addressSlice('dar-adarave-sync-url', setSyncUrl),
      addressSlice('dar-adarave-task-calendar-url', setTaskCalendarUrl),
      jsonSlice('dar-adarave-sync-retention-days', setSyncRetentionDays),
      completionsSlice,
      jsonSlice('dar-adarave-primary-cal-meta', setPrimaryCalendarMeta, {
        // Stored fields win, and a field that the stored meta lacks keeps its default.
        complete: stored => ({ ...defaultMeta, ...stored }),
      }),
      jsonSlice('dar-adarave-ics-calendars', setIcsCalendars),
      jsonSlice('dar-adarave-task-calendar-auth', setTaskCalendarAuth),
    ],
  }
}
