import type { TFunction } from 'i18next'
import { isRelayRefusal, type RelayRefusal } from '../../sync'
import { tooLarge } from '../ical/countUpTo'

export interface FeedsOutcome {
  /** Shown events of all feeds that were read. */
  count: number
  /** Names of the others. */
  failedFeeds: string[]
  /** None was read: why not. */
  error?: 'no-url' | 'not-ical' | typeof tooLarge | 'calendar' | RelayRefusal
  /** An address has been replaced by the one that has the calendar. */
  urlUpdated: boolean
}

export type TodosOutcome =
  | { success: true; count: number; urlUpdated: boolean }
  | { success: false; error: 'no-url' | 'task-calendar' | RelayRefusal }

/** Then no calendar can be fetched. */
const relayRefusalOf = (feeds: FeedsOutcome, todos: TodosOutcome) =>
  [feeds.error, todos.success ? undefined : todos.error].find(isRelayRefusal)

interface RefreshReport {
  type: 'success' | 'error'
  message: string
  /** The calendars that are meant, where the message doesn't name them. */
  names?: string
}

/** What there is to tell of a refresh; nothing where there was nothing to do. */
export function refreshReport(
  feeds: FeedsOutcome,
  todos: TodosOutcome,
  { t, language }: { t: TFunction; language: string },
): RefreshReport | null {
  const list = (items: string[]) => new Intl.ListFormat(language, { type: 'conjunction' }).format(items)
  const refusal = relayRefusalOf(feeds, todos)
  if (refusal) return { type: 'error', message: t(`sync.errors.${refusal}`) }
  if (feeds.error === 'not-ical' || feeds.error === tooLarge) {
    const message = t(feeds.error === tooLarge ? 'sync.calendarTooLarge' : 'sync.notIcalError')
    return { type: 'error', names: list(feeds.failedFeeds), message }
  }
  const done = [
    ...(feeds.error ? [] : [t('sync.eventsCount', { count: feeds.count })]),
    ...(todos.success ? [t('sync.tasksCount', { count: todos.count })] : []),
  ]
  const failed = [
    ...feeds.failedFeeds.map(name => t('sync.calendarNamed', { name })),
    ...(!todos.success && todos.error === 'task-calendar' ? [t('sync.taskCalendarWord')] : []),
  ]
  if (failed.length > 0) {
    const message =
      done.length > 0
        ? t('sync.syncPartial', { successes: list(done), errors: list(failed) })
        : t('sync.syncFailedWith', { items: list(failed) })
    return { type: 'error', message }
  }
  if (done.length === 0) return null
  const isMended = feeds.urlUpdated || (todos.success && todos.urlUpdated)
  const note = isMended ? t('sync.urlAutoExportNote') : ''
  return { type: 'success', message: t('sync.syncSuccess', { items: list(done) }) + note }
}
