// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { alertUser } from './alertUser'
import { reminderSettingsDefaults as reminderSettings } from './reminderSettings'

// Removes the stubbed shell, so that the global does not outlive its case.
afterEach(() => vi.unstubAllGlobals())

const minuteMs = 60_000

// The columns are the case's name, the shell, the minutes since the reminder came due, and how
// many sounds are expected.
it.each([
  ['tells on a phone what has just come due', { syncReminders() {} }, 0, 1],
  ['leaves to its shell what the page has slept through', { syncReminders() {} }, 5, 0],
  ['tells that, too, where no shell has', undefined, 5, 1],
  ['tells on a phone what its shell knows nothing of', { syncReminders() {} }, null, 1],
])('%s', async (_, shell, minutesAgo, count) => {
  vi.stubGlobal('TolvaneNative', shell)
  const playUISound = vi.fn()
  // Five minutes exceed the two of `promptMs`, zero do not. Null leaves out the moment, and then
  // no shell counts as having told it.
  const at = minutesAgo === null ? undefined : Date.now() - minutesAgo * minuteMs
  const news = { id: 'a', at, until: Date.now() + minuteMs, title: 'Dentist', body: '', tag: 'a' }
  await alertUser([news], { playUISound, reminderSettings })
  expect(playUISound).toHaveBeenCalledTimes(count)
})
