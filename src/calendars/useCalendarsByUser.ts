import { useEffect, useState } from 'react'
import { fromSync, jsonSlice, type SharedSetter, type StoredSlice, useCommands, useSharedState } from '../core'
import { readText, writeText } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import type { CalendarFeed, Task } from '../tasks'
import {
  type CalendarConfigByUser,
  calendarsOf,
  type OwnCalendars,
  ownCalendars,
  withOwnEntry,
  withoutOwnLogins,
} from './perUser'
import { isServerTodo } from './taskCalendar/todos'
import { noTaskCalendarAuth, type TaskCalendarAuth } from './useCalendarSyncState'

const configKey = 'dar-adarave-calendar-config-by-user'
/** Whose calendars the device has. Earlier versions stored "true". */
const settledKey = 'dar-adarave-calendar-per-user-migrated'

export interface HouseholdInput {
  dataLoaded: boolean
  multiUserEnabled: boolean
  meUserSyncId: string | null
  setTasks: SharedSetter<Task[]>
  syncCalendarCreds: boolean
  setSyncCalendarCreds: SharedSetter<boolean>
}

interface CalendarSettings extends OwnCalendars {
  taskCalendarAuth: TaskCalendarAuth
  slices: StoredSlice[]
}

/** Where several users share the planner, each has calendars of their own. */
export function useCalendarsByUser(input: HouseholdInput, settings: CalendarSettings) {
  const { dataLoaded, multiUserEnabled, meUserSyncId, setTasks, syncCalendarCreds } = input
  const { syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl, taskCalendarAuth } = settings
  const [config, setConfig] = useSharedState<CalendarConfigByUser>({})
  const me = multiUserEnabled ? meUserSyncId : null

  const sliceOf = (key: string) => settings.slices.find(slice => slice.key === `dar-adarave-${key}`)
  /** As from another device: nobody has changed anything here. */
  function put(own: OwnCalendars) {
    sliceOf('sync-url')?.take(own.syncUrl)
    sliceOf('primary-cal-meta')?.take(own.primaryCalendarMeta)
    sliceOf('ics-calendars')?.take(own.icsCalendars)
    sliceOf('task-calendar-url')?.take(own.taskCalendarUrl)
  }

  /** Entries may lack the logins, which whoever comes back, as after a slip, need not type again. */
  const [logins] = useState(() => new Map<string, Pick<CalendarSettings, 'icsCalendars' | 'taskCalendarAuth'>>())
  function changeUser(previous: string, next: string): OwnCalendars {
    logins.set(previous, { icsCalendars, taskCalendarAuth })
    const entry = setConfig.now()[next] ?? {}
    const known = logins.get(next)
    sliceOf('task-calendar-auth')?.take(entry.auth ?? known?.taskCalendarAuth ?? noTaskCalendarAuth)
    return calendarsOf(entry, known?.icsCalendars)
  }

  useEffect(() => {
    if (!dataLoaded || !me || isTrayWindow()) return
    const now = new Date()
    let own: OwnCalendars = { syncUrl, primaryCalendarMeta, icsCalendars, taskCalendarUrl }
    try {
      const user = readText(settledKey)
      if (user !== me) {
        if (user === null) own = ownCalendars(own, setConfig.now(), me, now)
        else if (user !== 'true') own = changeUser(user, me)
        writeText(settledKey, me)
        put(own)
        // These to-dos are another user's, who still has them.
        if (own.taskCalendarUrl !== taskCalendarUrl)
          setTasks(tasks => fromSync(tasks.filter(task => !isServerTodo(task))))
      }
    } catch (error) {
      console.error('Error saving data:', settledKey, error)
      return
    }
    setConfig(config => withOwnEntry(config, me, own, now, syncCalendarCreds ? taskCalendarAuth : undefined))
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
      if (!isWanted && me) setConfig(config => withoutOwnLogins(config, me, new Date()))
    },
  })
  return { ...commands, slices: [{ ...slice, take: (value: unknown) => take(value as CalendarConfigByUser) }] }
}
