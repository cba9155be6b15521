import { clockMinutes } from '../lib/civilDate'
import { isMap } from '../lib/isMap'

// When the user is reminded of what: by kind of task, once in the morning, and of the weekly review.

export interface TaskReminders {
  before15: boolean
  before10: boolean
  before5: boolean
  atStart: boolean
  atEnd: boolean
}

export const timedCategories = ['calendarEvents', 'calendarTasks', 'scheduledTasks', 'recurringTasks'] as const
type TimedCategory = (typeof timedCategories)[number]

export type ReminderCategories = Record<TimedCategory, TaskReminders> & { allDayTasks: { morningReminder: boolean } }

const presets = {
  standard: { before15: true, before10: false, before5: false, atStart: true, atEnd: false },
  aggressive: { before15: true, before10: false, before5: true, atStart: true, atEnd: true },
  minimal: { before15: false, before10: false, before5: false, atStart: true, atEnd: false },
}
export type ReminderPreset = keyof typeof presets
export const reminderPresets: ReminderPreset[] = ['standard', 'aggressive', 'minimal']

export interface ReminderSettings {
  /** The switch for task reminders; the weekly review has its own. */
  enabled: boolean
  inAppToasts: boolean
  browserNotifications: boolean
  morningReminderTime: string
  categories: ReminderCategories
  /** "custom" after a change by hand. */
  preset: ReminderPreset | 'custom'
  /** `day` is 0 for Sunday to 6 for Saturday. */
  weeklyReview: { enabled: boolean; day: number; time: string }
  /** Reminders of focus sessions. Absent: on, ten minutes ahead and at the start. */
  hyperZelvo?: { enabled?: boolean; upNextMinutes?: number }
  [field: string]: unknown
}

const presetCategories = (preset: ReminderPreset) =>
  Object.fromEntries(timedCategories.map(category => [category, { ...presets[preset] }])) as Record<
    TimedCategory,
    TaskReminders
  >

export const reminderSettingsDefaults: ReminderSettings = {
  enabled: false,
  inAppToasts: true,
  browserNotifications: false,
  morningReminderTime: '08:00',
  categories: { ...presetCategories('standard'), allDayTasks: { morningReminder: true } },
  preset: 'standard',
  weeklyReview: { enabled: true, day: 0, time: '19:00' },
}

/** What each part may look like; an absent `hyperZelvo` has no default. */
const examples = { ...reminderSettingsDefaults, hyperZelvo: { enabled: true, upNextMinutes: 10 } }

const isLike = (part: unknown, example: unknown) =>
  typeof part === typeof example && (clockMinutes(String(example)) === null || clockMinutes(String(part)) !== null)

/** What is missing stays so. */
function soundPart(stored: unknown, example: unknown): unknown {
  if (!isMap(example)) return isLike(stored, example) ? stored : example
  if (!isMap(stored)) return example
  const parts = Object.entries(stored).map(([name, part]) => [
    name,
    Object.hasOwn(example, name) ? soundPart(part, example[name]) : part,
  ])
  return Object.fromEntries(parts)
}

/** A part that is not of its kind takes its default. Older versions had no weekly review. */
export const completeReminderSettings = (stored: Partial<ReminderSettings>) =>
  soundPart({ weeklyReview: reminderSettingsDefaults.weeklyReview, ...stored }, examples) as ReminderSettings

/** All-day tasks keep their own switch. */
export const withReminderPreset = (settings: ReminderSettings, preset: ReminderPreset): ReminderSettings => ({
  ...settings,
  preset,
  categories: { ...settings.categories, ...presetCategories(preset) },
})

export const withCategoryReminder = <C extends keyof ReminderCategories>(
  settings: ReminderSettings,
  category: C,
  field: keyof ReminderCategories[C],
  value: boolean,
): ReminderSettings => ({
  ...settings,
  preset: 'custom',
  categories: { ...settings.categories, [category]: { ...settings.categories[category], [field]: value } },
})
