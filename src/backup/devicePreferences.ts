import { setAsideKey } from '../platform/setAside'
import { isMadeByUser } from './madeByUser'

// The many stored texts that travel in a backup as they stand, under their keys.

const prefix = 'dar-adarave-'

const otherKeys = new Set([
  'inboxPriorityFilter',
  'inboxTagFilter',
  'inboxProjectFilter',
  'hideCompletedInbox',
  'hideProjectTasksInbox',
  'hideStandaloneTasksInbox',
  'priorityPromptDismissed',
  'sectionInfoDismissed',
  'welcomeDismissed',
  'storageWarnDismissed',
  'hush-theme',
  'hush-journal-dark',
  'hush-hide-done',
])

/** Without the prefix: what a backup has as data of its own, and what a device notes down for itself. */
const excluded = new Set([
  'tasks',
  'unscheduled',
  'recycle-bin',
  'recurring-tasks',
  'routine-definitions',
  'habits',
  'habit-logs',
  'goals',
  'projects',
  'areas',
  'task-completed-uids',
  'calendar-filter',
  'cloud-sync-config',
  'reminder-settings',
  'ai-config',
  'obsidian-config',
  'auto-backup-config',
  'darkmode',
  'sync-url',
  'task-calendar-url',
  'task-calendar-auth',
  'ics-calendars',
  'primary-cal-meta',
  'folder-backup-live-last',
  'folder-backup-snapshot-last',
  'auto-backup-local-last',
  'auto-backup-remote-last',
  'cloud-sync-last-synced',
  'cloud-sync-local-modified',
  'local-edit-at',
  'cal-sync-last-synced',
  'obsidian-last-scanned',
  'obsidian-last-synced',
  'trmnl-last-synced',
  'trmnl-push-state',
  'steps-cache',
  'last-write',
])

const unreadableEnd = setAsideKey('')
export const isSetAsideKey = (key: string) => key.endsWith(unreadableEnd)

export function isDevicePreferenceKey(key: string): boolean {
  // A text that could not be read may hold anything: it travels only where nobody keeps a password.
  if (isSetAsideKey(key)) return isMadeByUser(key.slice(0, -unreadableEnd.length))
  if (key.startsWith(prefix)) return !excluded.has(key.slice(prefix.length))
  return otherKeys.has(key) || isMadeByUser(key)
}
