/*
 * Checks how reminder settings change and how stored ones are completed: presets against changes
 * by hand, and the repair of stored values that are missing or of the wrong kind.
 */
import { expect, test } from 'vitest'
import {
  completeReminderSettings,
  reminderSettingsDefaults,
  withCategoryReminder,
  withReminderPreset,
} from './reminderSettings'

// The morning switch is turned off first, to show that a preset applied later leaves it alone.
test('a preset sets the four timed kinds, a change by hand leaves it', () => {
  const byHand = withCategoryReminder(reminderSettingsDefaults, 'allDayTasks', 'morningReminder', false)
  expect(byHand.preset).toBe('custom')
  const { preset, categories } = withReminderPreset(byHand, 'aggressive')
  expect(preset).toBe('aggressive')
  expect(categories.recurringTasks).toEqual({
    before15: true,
    before10: false,
    before5: true,
    atStart: true,
    atEnd: true,
  })
  expect(categories.allDayTasks.morningReminder).toBe(false)
})

// The old preset differs from the default, so the test would notice if stored values were
// replaced.
test('settings from before the weekly review get it, and keep the rest as stored', () => {
  const { weeklyReview, ...old } = { ...reminderSettingsDefaults, preset: 'minimal' as const }
  expect(completeReminderSettings(old as typeof reminderSettingsDefaults)).toEqual({ ...old, weeklyReview })
})

test('a part that is not of its kind takes its default', () => {
  const { categories, weeklyReview, ...rest } = reminderSettingsDefaults
  // "soon" is text but no clock time, and null is no map, so both give way to defaults. Day 3 is
  // kept, and `other` passes through because no example exists for it.
  const odd = { ...rest, morningReminderTime: 'soon', categories: null, weeklyReview: { day: 3, time: true }, other: 5 }
  expect(completeReminderSettings(odd as unknown as typeof reminderSettingsDefaults)).toEqual({
    ...rest,
    categories,
    weeklyReview: { day: 3, time: weeklyReview.time },
    other: 5,
  })
})
