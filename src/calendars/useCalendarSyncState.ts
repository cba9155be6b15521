import { useEffect, useLayoutEffect, useState } from 'react'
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
import { hostOf } from '../lib/hostOf'
import { listOf } from '../lib/recordKinds'
import { sameEntries } from '../lib/sameEntries'
import { type CalendarFeed, feedKind, parsePrimaryFeedMeta } from '../tasks'
import { type CalendarLogin, splitLogin, withSealedPassword } from './passwords'

/** Signs in to the task calendar, for reading it and for writing completions back. */
export interface TaskCalendarAuth {
  username: string
  appPassword: string
  caldavBaseUrl: string
  /** For which the password was typed. */
  passwordHost?: string
}

export const noTaskCalendarAuth: TaskCalendarAuth = { username: '', appPassword: '', caldavBaseUrl: '' }
export const noCalendarUrlAuth: CalendarLogin = { username: '', password: '' }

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

/** Later than no stamp at all. */
const longAgo = new Date(1)

function withLoginApart(feed: CalendarFeed): CalendarFeed {
  const { address, login } = splitLogin(feed.url ?? '')
  return login ? { ...feed, url: address, ...login } : feed
}

const withLogin = (auth: TaskCalendarAuth, { password: appPassword, ...login }: CalendarLogin): TaskCalendarAuth => ({
  ...auth,
  ...login,
  ...(appPassword && { appPassword }),
})

/** The settings of calendar feeds and of the task calendar. */
export function useCalendarSyncState() {
  const [syncUrl, setSyncUrl] = useSharedState('')
  const [primaryCalendarMeta, setPrimaryCalendarMeta] = useSharedState(defaultMeta)
  const [calendarUrlAuth, setCalendarUrlAuth] = useSharedState(noCalendarUrlAuth)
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
    /** For the same calendars at a better address: a device that was away for weeks must not outdo the others by it. */
    mendedAddresses: {
      setSyncUrl: stampedSetter(setSyncUrl, `${syncUrlKey}-updated-at`, longAgo),
      setIcsCalendars: stampedSetter(setIcsCalendars, `${feedsKey}-updated-at`, longAgo),
      setTaskCalendarUrl: stampedSetter(setTaskCalendarUrl, `${taskCalendarUrlKey}-updated-at`, longAgo),
    },
  }))

  // Addresses go to the household and into backups: a login in one moves to where it is sealed, before anything is stored.
  useLayoutEffect(() => {
    const { mendedAddresses } = setters
    const main = splitLogin(setSyncUrl.now())
    if (main.login) {
      setCalendarUrlAuth(login => ({ ...login, ...main.login }))
      mendedAddresses.setSyncUrl(main.address)
    }
    const feeds = setIcsCalendars.now().map(withLoginApart)
    if (!sameEntries(feeds, setIcsCalendars.now())) mendedAddresses.setIcsCalendars(feeds)
    const todos = splitLogin(setTaskCalendarUrl.now())
    if (todos.login) {
      setTaskCalendarAuth(auth => withLogin(auth, todos.login ?? {}))
      mendedAddresses.setTaskCalendarUrl(todos.address)
    }
    const { address, login } = splitLogin(setTaskCalendarAuth.now().caldavBaseUrl)
    if (login) {
      const { username, appPassword } = setTaskCalendarAuth.now()
      // It opens the task calendar as well, and no other server is to hear it.
      const isMissing = !username && !appPassword && hostOf(address) === hostOf(setTaskCalendarUrl.now())
      setTaskCalendarAuth(auth => ({ ...withLogin(auth, isMissing ? login : {}), caldavBaseUrl: address }))
    }
  }, [syncUrl, icsCalendars, taskCalendarUrl, taskCalendarAuth])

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
