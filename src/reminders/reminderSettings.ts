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

/** Older versions had no weekly review; everything else stays as stored. */
export const withWeeklyReview = (stored: ReminderSettings): ReminderSettings => ({
  ...stored,
  weeklyReview: stored.weeklyReview ?? reminderSettingsDefaults.weeklyReview,
})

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
