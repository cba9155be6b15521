import { useEffect, useState } from 'react'
import {
  fromSync,
  jsonSlice,
  parseLike,
  type SharedSetter,
  type StoredSlice,
  same,
  stampedSetter,
  textSlice,
  useSharedState,
} from '../core'
import { listOf } from '../lib/recordKinds'
import { type CalendarFeed, feedKind, parsePrimaryFeedMeta } from '../tasks'
import { type CalendarLogin, withSealedPassword } from './passwords'

/** Signs in to the task calendar, for reading it and for writing completions back. */
export interface TaskCalendarAuth {
  username: string
  appPassword: string
  caldavBaseUrl: string
  /** For which the password was typed. */
  passwordHost?: string
}

export const noTaskCalendarAuth: TaskCalendarAuth = { username: '', appPassword: '', caldavBaseUrl: '' }

/** As `passwordFor` takes it. */
export const taskCalendarLogin = ({ username, appPassword, passwordHost }: TaskCalendarAuth): CalendarLogin => ({
  username,
  password: appPassword,
  passwordHost,
})

const syncUrlKey = 'dar-adarave-sync-url'
const taskCalendarUrlKey = 'dar-adarave-task-calendar-url'
const feedsKey = 'dar-adarave-ics-calendars'

const defaultMeta = parsePrimaryFeedMeta(null)

/** Older versions stored addresses as JSON. */
const addressSlice = (key: string, state: SharedSetter<string>): StoredSlice => ({
  ...textSlice(key, state),
  load: text => state(text.startsWith('"') ? parseLike(text, '') : text),
})

/** Seals what earlier versions, and other devices, have left readable. */
async function sealStored<T extends object>(state: SharedSetter<T>, seal: (value: T) => Promise<T>): Promise<void> {
  const value = state.now()
  const sealed = await seal(value)
  // What has changed meanwhile is looked at by itself.
  if (!same(sealed, value) && state.now() === value) state(fromSync(sealed))
}

/** The settings of calendar feeds and of the task calendar. */
export function useCalendarSyncState() {
  const [syncUrl, setSyncUrl] = useSharedState('')
  const [primaryCalendarMeta, setPrimaryCalendarMeta] = useSharedState(defaultMeta)
  const [calendarUrlAuth, setCalendarUrlAuth] = useSharedState<CalendarLogin>({ username: '', password: '' })
  const [icsCalendars, setIcsCalendars] = useSharedState<CalendarFeed[]>([])
  const [taskCalendarUrl, setTaskCalendarUrl] = useSharedState('')
  const [taskCalendarAuth, setTaskCalendarAuth] = useSharedState(noTaskCalendarAuth)
  const [syncRetentionDays, setSyncRetentionDays] = useSharedState(30)

  // The main feed stands in the list that travels, so the list's stamp is its own, too.
  const [setters] = useState(() => ({
    setSyncUrl: stampedSetter(stampedSetter(setSyncUrl, `${syncUrlKey}-updated-at`), `${feedsKey}-updated-at`),
    setPrimaryCalendarMeta: stampedSetter(setPrimaryCalendarMeta, `${feedsKey}-updated-at`),
    setIcsCalendars: stampedSetter(setIcsCalendars, `${feedsKey}-updated-at`),
    setTaskCalendarUrl: stampedSetter(setTaskCalendarUrl, `${taskCalendarUrlKey}-updated-at`),
  }))

  // Whenever one of these has changed.
  useEffect(() => {
    sealStored(setCalendarUrlAuth, login => withSealedPassword(login, setSyncUrl.now()))
    sealStored(setIcsCalendars, feeds => Promise.all(feeds.map(feed => withSealedPassword(feed, feed.url ?? ''))))
    sealStored(setTaskCalendarAuth, async auth => {
      const { password = '', passwordHost } = await withSealedPassword(
        taskCalendarLogin(auth),
        setTaskCalendarUrl.now(),
      )
      return { ...auth, appPassword: password, ...(passwordHost !== undefined && { passwordHost }) }
    })
  }, [calendarUrlAuth, icsCalendars, taskCalendarAuth])

  return {
    syncUrl,
    calendarUrlAuth,
    setCalendarUrlAuth,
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
      jsonSlice('dar-adarave-sync-retention-days', setSyncRetentionDays, {
        // A damaged number must not lead to before the first date there is.
        complete: days => Math.min(days, 36500),
      }),
      jsonSlice('dar-adarave-primary-cal-meta', setPrimaryCalendarMeta, {
        complete: stored => ({ ...defaultMeta, ...stored }),
      }),
      jsonSlice('dar-adarave-calendar-url-auth', setCalendarUrlAuth, { deviceOnly: true }),
      jsonSlice(feedsKey, setIcsCalendars, { kind: listOf(feedKind) }),
      jsonSlice('dar-adarave-task-calendar-auth', setTaskCalendarAuth),
    ],
  }
}
