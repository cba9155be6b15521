import type { TFunction } from 'i18next'
import { useEffect, useMemo, useState } from 'react'
import { onForeground, type SharedSetter, type SyncNotification, useCommands, useSharedState } from '../../core'
import { hasDeviceCalendars } from '../../platform/bridges'
import { observeOtherWindows, observeText, readText, writeText } from '../../platform/localStore'
import { relayKeyKey } from '../../platform/ownRelay'
import { breathe } from '../../platform/pageTime'
import { isTrayWindow } from '../../platform/trayWindow'
import type { Task } from '../../tasks'
import { tooLarge } from '../ical/countUpTo'
import type { CalendarLogin } from '../passwords'
import { taskCalendarLogin, type useCalendarSyncState } from '../useCalendarSyncState'
import { calendarsSyncedKey } from './calendarsEnding'
import { calendarThread } from './calendarThread'
import { allFeeds, feedSources, placeOf, taskCalendarId } from './feedSources'
import type { RefreshParts } from './refreshCalendars'
import { type FeedsOutcome, refreshReport, type TodosOutcome } from './refreshReport'
import { createShownFeeds } from './shownFeeds'

const refreshMs = 15 * 60_000

/** Changes when another calendar is to be fetched, or the same one can be opened now. */
const fetchKey = (address: string, { username, password }: CalendarLogin) => [
  placeOf(address),
  username && password && [username, password],
]

export interface CalendarRefreshInput extends ReturnType<typeof useCalendarSyncState> {
  t: TFunction
  language: string
  dataLoaded: boolean
  setTasks: SharedSetter<Task[]>
  setSyncNotification(notification: SyncNotification): void
  takeTodos: RefreshParts['takeTodos']
  markOnboardingStep(step: 'hasSetupSync'): void
}

/** Fetches the user's calendars, and shows what was last fetched of them: at once, and without a network. */
export function useCalendarRefresh(input: CalendarRefreshInput) {
  const { t, language, dataLoaded, syncUrl, calendarUrlAuth, primaryCalendarMeta, icsCalendars, taskCalendarUrl } =
    input
  const { setSyncUrl, setCalendarUrlAuth, setPrimaryCalendarMeta, setIcsCalendars, setTaskCalendarUrl } = input
  const [isSyncing, setIsSyncing] = useSharedState(false)
  const [calSyncStatus, setCalSyncStatus] = useSharedState<'success' | 'error' | null>(null)
  /** The last run, if a calendar has failed in it. Without a network, no address is to blame. */
  const [failedRun, setFailedRun] = useSharedState<[FeedsOutcome, TodosOutcome] | null>(null)
  const [calSyncLastSynced, setCalSyncLastSynced] = useSharedState(() => readText(calendarsSyncedKey))
  /** Places of calendars that hold too much to be shown. */
  const [largeCalendars, setLargeCalendars] = useSharedState<string[]>([])

  const settingsNow = () => ({
    syncUrl: setSyncUrl.now(),
    calendarUrlAuth: setCalendarUrlAuth.now(),
    primaryCalendarMeta: setPrimaryCalendarMeta.now(),
    icsCalendars: setIcsCalendars.now(),
  })
  /** Where the device shows its own calendars, feeds would bring the same events once more. */
  const feedsOf = (settings: ReturnType<typeof settingsNow>) => (hasDeviceCalendars() ? [] : feedSources(settings))
  const [shown] = useState(() =>
    createShownFeeds({
      setTasks: input.setTasks,
      feeds: () => feedsOf(settingsNow()),
      retentionDays: input.setSyncRetentionDays.now,
    }),
  )
  const [runs] = useState(() => ({
    present: undefined as Promise<void> | undefined,
    /** One more is wanted; whether its outcome is to be told. */
    next: undefined as { silent: boolean } | undefined,
    lastAt: 0,
  }))

  function noteSize(address: string, isTooLarge: boolean): void {
    const place = placeOf(address)
    if (setLargeCalendars.now().includes(place) === isTooLarge) return
    setLargeCalendars(places => (isTooLarge ? [...places, place] : places.filter(other => other !== place)))
  }

  const withColon = (...texts: (string | undefined)[]) => texts.filter(Boolean).join(t('common.colon'))

  async function refresh(silent: boolean): Promise<void> {
    const hadNetwork = navigator.onLine
    const { refreshCalendars } = await import('./refreshCalendars')
    const outcome = await refreshCalendars(() => ({
      ...input,
      ...input.mendedAddresses,
      ...shown,
      noteSize,
      feeds: feedsOf(settingsNow()),
      taskCalendar: { address: setTaskCalendarUrl.now(), login: taskCalendarLogin(input.setTaskCalendarAuth.now()) },
    }))
    // New events take a whole frame; what is told of them comes in the next.
    await breathe()
    const [feeds, todos] = outcome
    if (!feeds.error || todos.success) {
      const now = new Date().toISOString()
      setCalSyncLastSynced(now)
      try {
        writeText(calendarsSyncedKey, now)
      } catch (error) {
        console.error('Error saving data:', calendarsSyncedKey, error)
      }
    }
    const report = refreshReport(feeds, todos, input)
    setCalSyncStatus(report?.type ?? null)
    const isOffline = !hadNetwork || !navigator.onLine
    setFailedRun(report?.type === 'error' && !isOffline ? outcome : null)
    if (!report || silent) return
    const { type, names, message } = report
    const title = t('settings.calendarSync')
    if (type === 'error' && isOffline)
      input.setSyncNotification({ type, title, message: t('sync.errors.NETWORK_ERROR') })
    else input.setSyncNotification({ type, title: withColon(title, names), message })
  }

  async function runAll(): Promise<void> {
    setIsSyncing(true)
    try {
      for (let wish = runs.next; wish; wish = runs.next) {
        runs.next = undefined
        runs.lastAt = Date.now()
        await refresh(wish.silent)
      }
    } catch (error) {
      console.error('Calendars can’t be fetched:', (error as Error).message)
      setCalSyncStatus('error')
    } finally {
      runs.present = undefined
      setIsSyncing(false)
    }
  }

  const feeds = useMemo(
    () => feedsOf({ syncUrl, calendarUrlAuth, primaryCalendarMeta, icsCalendars }),
    [syncUrl, calendarUrlAuth, primaryCalendarMeta, icsCalendars],
  )
  const calSyncConfigured = Boolean(taskCalendarUrl || feeds.length > 0 || (syncUrl && !hasDeviceCalendars()))
  const calSyncFailure = useMemo(() => {
    const report = calSyncConfigured && failedRun && refreshReport(...failedRun, { t, language })
    return report ? withColon(report.names, report.message) : null
  }, [calSyncConfigured, failedRun, t, language])

  const { syncAll, showCalendars } = useCommands({
    /** A request during a run makes one more follow, so that nothing old takes the place of something new. */
    syncAll({ silent = false } = {}): Promise<void> {
      if (!calSyncConfigured) {
        const message = t('sync.enterTaskCalendarUrl')
        if (!silent) input.setSyncNotification({ type: 'info', title: t('settings.calendarSync'), message })
        return Promise.resolve()
      }
      runs.next = { silent: silent && runs.next?.silent !== false }
      runs.present ??= runAll()
      return runs.present
    },
    async showCalendars(): Promise<void> {
      try {
        await shown.showAll(({ address, name }, { message }) => {
          console.error(`A calendar can’t be shown (${name}):`, message)
          if (message === tooLarge) noteSize(address, true)
        })
        await calendarThread.keepOnly([...allFeeds(settingsNow()).map(({ id }) => id), taskCalendarId])
      } catch (error) {
        console.error('Calendars can’t be shown:', (error as Error).message)
      }
    },
  })

  const { markOnboardingStep } = input
  useEffect(() => {
    if (dataLoaded && calSyncConfigured) markOnboardingStep('hasSetupSync')
  }, [markOnboardingStep, dataLoaded, calSyncConfigured])

  const hasAny = feeds.length > 0 || calSyncLastSynced !== null
  const looks = JSON.stringify([
    input.syncRetentionDays,
    // In another time zone, also where nothing can be fetched.
    new Date().getTimezoneOffset(),
    feeds.map(feed => [feed.id, placeOf(feed.address), feed.color]),
  ])
  // Shown anew when the feeds are to look otherwise.
  useEffect(() => {
    if (dataLoaded && hasAny) showCalendars()
  }, [showCalendars, dataLoaded, hasAny, looks])

  useEffect(
    () =>
      observeOtherWindows(({ key }) => {
        if (key !== calendarsSyncedKey) return
        setCalSyncLastSynced(readText(key))
        showCalendars()
      }),
    [showCalendars, setCalSyncLastSynced],
  )

  const isFetching = dataLoaded && calSyncConfigured && !isTrayWindow()
  const fetched = JSON.stringify([
    fetchKey(taskCalendarUrl, taskCalendarLogin(input.taskCalendarAuth)),
    ...feeds.map(({ address, login }) => fetchKey(address, login)),
  ])
  // Begins anew with other calendars.
  useEffect(() => {
    if (!isFetching) return
    syncAll({ silent: true })
    const timer = setInterval(() => syncAll({ silent: true }), refreshMs)
    // While the device sleeps, no timer runs.
    const stopWaiting = onForeground(() => {
      if (Date.now() - runs.lastAt >= refreshMs) syncAll({ silent: true })
    })
    const stopObserving = observeText(relayKeyKey, () => syncAll({ silent: true }))
    return () => {
      clearInterval(timer)
      stopWaiting()
      stopObserving()
    }
  }, [syncAll, isFetching, fetched, runs])

  return {
    isSyncing,
    calSyncStatus,
    calSyncFailure,
    calSyncLastSynced,
    calSyncConfigured,
    largeCalendars,
    syncAll,
  }
}
