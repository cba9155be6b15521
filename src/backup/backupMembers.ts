import { isMap } from '../lib/isMap'
import { isDevicePreferenceKey } from './devicePreferences'

// What a backup carries as data of its own, beside the device's preferences.

/** The local store as it stands: key to text. */
export type StoredTexts = Record<string, string>

/** How a value stands in the store: a text as it is, all others as JSON. */
type Form = 'list' | 'map' | 'flag' | 'text'

interface BackupMember {
  /** Absent for the ledger, which has a database of its own. */
  key?: string
  form: Form
  byDefault: unknown
  /** Stands in one of the two documents only: for the other, the key is a preference. */
  only?: 'file' | 'automatic'
  /** Each device has its own: it comes back from a file or folder, not from the history. */
  ofDevice?: true
}

const list = (key: string): BackupMember => ({ key, form: 'list', byDefault: [] })
const map = (key: string, byDefault: object | null = null): BackupMember => ({ key, form: 'map', byDefault })
const flag = (key: string, byDefault = false): BackupMember => ({ key, form: 'flag', byDefault })
const text = (key: string, byDefault = ''): BackupMember => ({ key, form: 'text', byDefault })

const ofDevice = (member: BackupMember): BackupMember => ({ ...member, ofDevice: true })
const inFile = (member: BackupMember): BackupMember => ({ ...ofDevice(member), only: 'file' })

export const backupMembers: Record<string, BackupMember> = {
  tasks: list('dar-adarave-tasks'),
  unscheduledTasks: list('dar-adarave-unscheduled'),
  recycleBin: list('dar-adarave-recycle-bin'),
  darkMode: ofDevice(flag('dar-adarave-darkmode')),
  syncUrl: text('dar-adarave-sync-url'),
  taskCalendarUrl: text('dar-adarave-task-calendar-url'),
  taskCalendarAuth: ofDevice(map('dar-adarave-task-calendar-auth')),
  icsCalendars: list('dar-adarave-ics-calendars'),
  primaryCalendarMeta: ofDevice(map('dar-adarave-primary-cal-meta')),
  completedTaskUids: list('dar-adarave-task-completed-uids'),
  recurringTasks: list('dar-adarave-recurring-tasks'),
  routineDefinitions: map('dar-adarave-routine-definitions', {}),
  selectedTags: inFile(list('dar-adarave-selected-tags')),
  minimizedSections: ofDevice(map('minimizedSections', {})),
  cloudSyncConfig: ofDevice(map('dar-adarave-cloud-sync-config')),
  reminderSettings: ofDevice(map('dar-adarave-reminder-settings')),
  use24HourClock: inFile(flag('dar-adarave-use-24h-clock')),
  weatherZip: inFile(text('dar-adarave-weather-zip')),
  weatherTempUnit: inFile(text('dar-adarave-weather-temp-unit', 'fahrenheit')),
  habits: list('dar-adarave-habits'),
  habitLogs: map('dar-adarave-habit-logs', {}),
  eventNotes: map('dar-adarave-event-notes', {}),
  habitsEnabled: inFile(flag('dar-adarave-habits-enabled', true)),
  routinesEnabled: inFile(flag('dar-adarave-routines-enabled', true)),
  aiConfig: map('dar-adarave-ai-config'),
  obsidianConfig: map('dar-adarave-obsidian-config'),
  obsidianCompletionDates: { ...flag('dar-adarave-obsidian-completion-dates', true), only: 'automatic' },
  calendarFilter: ofDevice(list('dar-adarave-calendar-filter')),
  goals: list('dar-adarave-goals'),
  projects: list('dar-adarave-projects'),
  areas: list('dar-adarave-areas'),
  ruzaRecords: { form: 'list', byDefault: undefined },
  goalsProjectsEnabled: flag('dar-adarave-goals-projects-enabled'),
  users: list('tolvane-users'),
  multiUserEnabled: flag('tolvane-multi-user-enabled'),
  autoBackupConfig: ofDevice(map('dar-adarave-auto-backup-config')),
  gettingStartedDismissed: ofDevice(flag('gettingStartedDismissed')),
  onboardingProgress: ofDevice(map('onboardingProgress')),
}

export function hasForm(value: unknown, form: Form): boolean {
  if (form === 'list') return Array.isArray(value)
  return form === 'map' ? isMap(value) : typeof value === (form === 'flag' ? 'boolean' : 'string')
}

const memberKeys = new Set(Object.values(backupMembers).map(({ key }) => key))

/** Whether a backup holds what stands under a stored key. */
export const isInBackup = (key: string) => memberKeys.has(key) || isDevicePreferenceKey(key)
