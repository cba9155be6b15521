/*
 * Keeps the reminder settings in shared state and offers commands that change them by preset or by
 * single flag. Both commands hand the setter a function, so that a change builds on the settings
 * it is given, not on those of an earlier render.
 */
import { jsonSlice, useCommands, useSharedState } from '../core'
import {
  completeReminderSettings,
  type ReminderCategories,
  type ReminderPreset,
  reminderSettingsDefaults,
  withCategoryReminder,
  withReminderPreset,
} from './reminderSettings'

export function useReminderSettings() {
  const [reminderSettings, setReminderSettings] = useSharedState(reminderSettingsDefaults)
  const [showRemindersSettings, setShowRemindersSettings] = useSharedState(false)
  const commands = useCommands({
    applyReminderPreset: (preset: ReminderPreset) =>
      setReminderSettings(settings => withReminderPreset(settings, preset)),
    // `C` ties the field to its category, so a flag that the category lacks doesn't compile.
    updateCategoryReminder: <C extends keyof ReminderCategories>(
      category: C,
      field: keyof ReminderCategories[C],
      value: boolean,
    ) => setReminderSettings(settings => withCategoryReminder(settings, category, field, value)),
  })
  const slice = jsonSlice('dar-adarave-reminder-settings', setReminderSettings, {
    complete: completeReminderSettings,
    deviceOnly: true,
  })
  return {
    reminderSettings,
    setReminderSettings,
    showRemindersSettings,
    setShowRemindersSettings,
    ...commands,
    slices: [slice],
  }
}
