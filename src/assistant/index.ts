export type { ReminderSettings } from './reminderSettings'
export { useReminderSettings } from './useReminderSettings'
