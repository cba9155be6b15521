import { useEffect, useRef, useState } from 'react'
import {
  fromSync,
  jsonSlice,
  readChoice,
  type SharedSetter,
  type StoredSlice,
  storeChoice,
  useCommands,
  useSharedState,
} from '../core'
import { readText, removeText, writeText } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { CalendarFeed, Task } from '../tasks'
import { loginsSettledKey } from './feeds/calendarsEnding'
import { type CalendarLogin, isUnsealed } from './passwords'
import {
  type CalendarConfigByUser,
  calendarsOf,
  isWithoutCalendars,
  joinedCalendars,
  type OwnCalendars,
  ownCalendars,
  withOwnEntry,
  withoutOwnLogins,
} from './perUser'
import { isServerTodo } from './taskCalendar/todos'
import { noCalendarUrlAuth, noTaskCalendarAuth, type TaskCalendarAuth, taskCalendarLogin } from './useCalendarSyncState'

const configKey = 'dar-adarave-calendar-config-by-user'
/** Whose calendars the device has. Earlier versions stored "true". */
const settledKey = 'dar-adarave-calendar-per-user-migrated'
/** In place of a user. */
const everybody = 'everybody'
/** Until then, "everybody's" may have been a slip. */
const slipMs = 10 * 60_000

export interface HouseholdInput {
  dataLoaded: boolean
  multiUserEnabled: boolean
  meUserSyncId: string | null
  /** Others have joined, and who uses this device is yet to be said. */
  isMeUnknown: boolean
  /** The device is nobody's own. */
  isEverybodys: boolean
  /** Whether a removed user was the same person as another one. */
  wasTwin(removed: string, other: string): boolean
  setTasks: SharedSetter<Task[]>
  syncCalendarCreds: boolean
  setSyncCalendarCreds: SharedSetter<boolean>
}

/** What the device had before others' calendars took the place of its own. Whoever uses it from then on gets them, too. */
interface CalendarsAside extends Partial<OwnCalendars> {
  /** Of a device that was everybody's, while somebody has it. */
  everybodys?: OwnCalendars & { taskCalendarAuth: TaskCalendarAuth; calendarUrlAuth: CalendarLogin }
  /** Who had the device before it was everybody's, which may have been a slip. */
  former?: string | null
}

interface KnownLogins extends Pick<CalendarSettings, 'icsCalendars' | 'taskCalendarAuth' | 'calendarUrlAuth'> {
  /** Once the device has become everybody's, anybody may say that they are this user. */
  until?: number
}

interface CalendarSettings extends OwnCalendars {
  taskCalendarAuth: TaskCalendarAuth
  /** Signs in to the main feed. */
  calendarUrlAuth: CalendarLogin
  slices: StoredSlice[]
}

/** Where several users share the planner, each has calendars of their own. */
export function useCalendarsByUser(input: HouseholdInput, settings: CalendarSettings) {
  const { dataLoaded, multiUserEnabled, meUserSyncId, isMeUnknown, isEverybodys, setTasks, syncCalendarCreds } = input
  const { syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl, taskCalendarAuth, calendarUrlAuth } = settings
  const [config, setConfig] = useSharedState<CalendarConfigByUser>({})
  const me = multiUserEnabled ? meUserSyncId : null
  const [aside, setAside] = useSharedState<CalendarsAside>({})
  const before = useRef<OwnCalendars>(undefined)
  const wasEverybodys = useRef(false)
  const endWaiting = () => setAside(({ everybodys }) => (everybodys ? { everybodys } : {}))

  const sliceOf = (key: string) => settings.slices.find(slice => slice.key === `dar-adarave-${key}`)
  /** As from another device: nobody has changed anything here. */
  function put(own: OwnCalendars) {
    sliceOf('sync-url')?.take(own.syncUrl)
    sliceOf('primary-cal-meta')?.take(own.primaryCalendarMeta)
    sliceOf('ics-calendars')?.take(own.icsCalendars)
    sliceOf('task-calendar-url')?.take(own.taskCalendarUrl)
  }

  /** Without what the same person has under an earlier id, as after a restore. */
  const configOfOthers = (user: string) =>
    Object.fromEntries(Object.entries(setConfig.now()).filter(([other]) => !input.wasTwin(other, user)))

  /** Nobody agrees for the next one. */
  function endConsent(next: string) {
    if (setAside.now().former !== next) input.setSyncCalendarCreds(false)
  }

  /** Entries may lack the logins, which whoever comes back, as after a slip, need not type again. */
  const [logins] = useState(() => new Map<string, KnownLogins>())
  function changeUser(previous: string, next: string): OwnCalendars {
    logins.set(previous, { icsCalendars, taskCalendarAuth, calendarUrlAuth })
    const entry = setConfig.now()[next] ?? {}
    // Who stood in the list twice, and was removed once, goes on with what the device has.
    if (isWithoutCalendars(calendarsOf(entry)) && input.wasTwin(previous, next))
      return { syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl }
    endConsent(next)
    const kept = logins.get(next)
    // By the clock: a tablet that sleeps runs no timer.
    const known = kept?.until !== undefined && kept.until < Date.now() ? undefined : kept
    sliceOf('task-calendar-auth')?.take(entry.auth ?? known?.taskCalendarAuth ?? noTaskCalendarAuth)
    if (previous === everybody) sliceOf('calendar-url-auth')?.take(known?.calendarUrlAuth ?? noCalendarUrlAuth)
    return calendarsOf(entry, known?.icsCalendars)
  }

  /** These to-dos are another user's, who still has them. */
  const dropTodos = () => setTasks(tasks => fromSync(tasks.filter(task => !isServerTodo(task))))

  useEffect(() => {
    if (!dataLoaded || isTrayWindow()) return
    const isKept = aside.icsCalendars !== undefined
    if (isMeUnknown && !isEverybodys && !isKept && before.current) setAside({ ...aside, ...before.current })
    if (!isMeUnknown && !isEverybodys && isKept && !me) endWaiting()
    before.current = { syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl }
  }, [dataLoaded, isMeUnknown, isEverybodys, me, aside, syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl])

  // A device that is nobody's own has the calendars with which it came, and none that were a user's.
  useEffect(() => {
    if (!dataLoaded || !isEverybodys || isTrayWindow()) return
    const former = readText(settledKey)
    if (former) logins.set(former, { icsCalendars, taskCalendarAuth, calendarUrlAuth })
    for (const known of logins.values()) known.until ??= Date.now() + slipMs
    const wasSomebodys = former !== null
    const { everybodys, ...kept } = setAside.now()
    const isJoining = !wasSomebodys && kept.icsCalendars !== undefined
    if (!wasSomebodys && !isJoining) return
    const own = isJoining ? (kept as OwnCalendars) : (everybodys ?? calendarsOf({}))
    if (!isJoining) sliceOf('task-calendar-auth')?.take(everybodys?.taskCalendarAuth ?? noTaskCalendarAuth)
    if (!isJoining) sliceOf('calendar-url-auth')?.take(everybodys?.calendarUrlAuth ?? noCalendarUrlAuth)
    if (own.taskCalendarUrl !== taskCalendarUrl) dropTodos()
    put(own)
    setAside({ former })
    removeText(settledKey)
  }, [dataLoaded, isEverybodys])

  // While nobody shares the planner, all devices have the same calendars: whose are whose is settled anew after that.
  useEffect(() => {
    if (dataLoaded && !multiUserEnabled && !isTrayWindow()) removeText(settledKey)
  }, [dataLoaded, multiUserEnabled])

  useEffect(() => {
    if (!dataLoaded || !me || isTrayWindow()) return
    const now = new Date()
    let own: OwnCalendars = { syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl }
    try {
      let user = readText(settledKey)
      const kept = setAside.now()
      if (user === null && wasEverybodys.current) {
        setAside({ ...kept, everybodys: { ...own, taskCalendarAuth, calendarUrlAuth } })
        // Who has no calendars yet takes these: "Everybody" may have been a slip on one's own phone.
        if (setConfig.now()[me]) user = everybody
        else endConsent(me)
      }
      if (user !== me || kept.icsCalendars) {
        if (user === null) {
          own = ownCalendars(own, configOfOthers(me), me, now)
          const { auth } = setConfig.now()[me] ?? {}
          if (auth && !taskCalendarAuth.appPassword) sliceOf('task-calendar-auth')?.take(auth)
        } else if (user !== 'true' && user !== me) own = changeUser(user, me)
        if (kept.icsCalendars)
          own = joinedCalendars(own, ownCalendars({ ...own, ...kept }, setConfig.now(), me, now), now)
        writeText(settledKey, me)
        endWaiting()
        put(own)
        if (own.taskCalendarUrl !== taskCalendarUrl) dropTodos()
      }
    } catch (error) {
      console.error('Error saving data:', settledKey, error)
      return
    }
    const mayTravel = input.setSyncCalendarCreds.now()
    // Once: of two devices, the user may have switched it on at the other.
    if (!mayTravel && readChoice(loginsSettledKey) !== me) {
      const config = setConfig.now()
      const settled = withoutOwnLogins(config, me, now)
      if (settled !== config) storeChoice(loginsSettledKey, me)
      setConfig(settled)
    }
    const auth = sliceOf('task-calendar-auth')?.now() as TaskCalendarAuth
    // A moment later it is: the entry would be changed twice, and by then count as the user's own change.
    if (mayTravel && [taskCalendarLogin(auth), ...own.icsCalendars].some(isUnsealed)) return
    setConfig(config => withOwnEntry(config, me, own, now, mayTravel ? auth : undefined))
  }, [
    dataLoaded,
    me,
    syncUrl,
    primaryCalendarMeta,
    icsCalendars,
    taskCalendarUrl,
    taskCalendarAuth,
    syncCalendarCreds,
    config,
  ])

  // Whoever switches "everybody's" off before they say who they are takes over the same device.
  useEffect(() => {
    const isSaid = isEverybodys || isMeUnknown || me
    if (isSaid || !multiUserEnabled) wasEverybodys.current = isEverybodys && !isMeUnknown
  }, [isEverybodys, isMeUnknown, me, multiUserEnabled])

  const slice = jsonSlice(configKey, setConfig)
  const { take, ...commands } = useCommands({
    take(incoming: CalendarConfigByUser) {
      const entry = me && incoming[me]
      if (entry && entry !== setConfig.now()[me]) {
        put(calendarsOf(entry, sliceOf('ics-calendars')?.now() as CalendarFeed[]))
        if (entry.auth) sliceOf('task-calendar-auth')?.take(entry.auth)
      }
      slice.take(incoming)
    },
    changeSyncCalendarCreds(isWanted: boolean) {
      input.setSyncCalendarCreds(isWanted)
      storeChoice(loginsSettledKey, me)
      if (!isWanted && me) setConfig(config => withoutOwnLogins(config, me, new Date()))
    },
  })
  return {
    ...commands,
    slices: [
      { ...slice, take: (value: unknown) => take(value as CalendarConfigByUser) },
      jsonSlice('dar-adarave-calendars-aside', setAside, { deviceOnly: true }),
    ],
  }
}
