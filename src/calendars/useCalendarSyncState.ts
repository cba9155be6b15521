import { useState } from 'react'
import {
  jsonSlice,
  parseLike,
  type SharedSetter,
  type StoredSlice,
  stampedSetter,
  textSlice,
  useSharedState,
} from '../core'
import { type CalendarFeed, parsePrimaryFeedMeta } from '../tasks'

/** Signs in to the task calendar, for reading it and for writing completions back. */
export interface TaskCalendarAuth {
  username: string
  appPassword: string
  caldavBaseUrl: string
}

const syncUrlKey = 'dar-adarave-sync-url'
const taskCalendarUrlKey = 'dar-adarave-task-calendar-url'
const feedsKey = 'dar-adarave-ics-calendars'

const defaultMeta = parsePrimaryFeedMeta(null)

/** Older versions stored addresses as JSON. */
const addressSlice = (key: string, state: SharedSetter<string>): StoredSlice => ({
  ...textSlice(key, state),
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

  // The main feed stands in the list that travels, so the list's stamp is its own, too.
  const [setters] = useState(() => ({
    setSyncUrl: stampedSetter(stampedSetter(setSyncUrl, `${syncUrlKey}-updated-at`), `${feedsKey}-updated-at`),
    setPrimaryCalendarMeta: stampedSetter(setPrimaryCalendarMeta, `${feedsKey}-updated-at`),
    setIcsCalendars: stampedSetter(setIcsCalendars, `${feedsKey}-updated-at`),
    setTaskCalendarUrl: stampedSetter(setTaskCalendarUrl, `${taskCalendarUrlKey}-updated-at`),
  }))

  return {
    syncUrl,
    primaryCalendarMeta,
    icsCalendars,
    taskCalendarUrl,
    ...setters,
    taskCalendarAuth,
    setTaskCalendarAuth,
    syncRetentionDays,
    setSyncRetentionDays,
    slices: [
      addressSlice(syncUrlKey, setSyncUrl),
      addressSlice(taskCalendarUrlKey, setTaskCalendarUrl),
      jsonSlice('dar-adarave-sync-retention-days', setSyncRetentionDays),
      jsonSlice('dar-adarave-primary-cal-meta', setPrimaryCalendarMeta, {
        complete: stored => ({ ...defaultMeta, ...stored }),
      }),
      jsonSlice(feedsKey, setIcsCalendars),
      jsonSlice('dar-adarave-task-calendar-auth', setTaskCalendarAuth),
    ],
  }
}
