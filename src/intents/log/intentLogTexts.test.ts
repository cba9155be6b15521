/*
 * Checks the log's wording against the real English translations. The translator is set up once,
 * before any test runs, and all tests share it.
 */
import i18next from 'i18next'
import { expect, it } from 'vitest'
import english from '../../../public/locales/en/translation.json'
import { intentLogBadge, intentLogErrorText, logDayLabel, logTimeText } from './intentLogTexts'

await i18next.init({ lng: 'en', resources: { en: { translation: english } } })
const { t } = i18next
const now = new Date(2026, 2, 11, 9, 30)
/**
 * Built from local parts, so the expected days and times hold in any time zone.
 */
const local = (day: number, hour: number) => new Date(2026, 2, day, hour, 5).toISOString()

// The last row names a property that every object inherits, which must not pass for a known kind.
it.each([
  [{ status: 'ok', event: 'completed', action: 'notify' }, 'completed'],
  [{ status: 'ok', event: null, action: 'create' }, 'create'],
  [{ status: 'warn', event: 'completed', action: 'notify' }, 'warn'],
  // What a later version may log.
  [{ status: 'ok', event: 'archived', action: 'notify' }, 'archived'],
  [{ status: 'ok', event: 'constructor', action: 'notify' }, 'constructor'],
] as const)('names %o "%s"', (entry, text) => {
  expect(intentLogBadge(entry, t).text).toBe(text)
})

it('says what a known error means, and shows any other as it is', () => {
  expect(intentLogErrorText('no_root_key', t)).toContain('not set up on this device')
  expect(intentLogErrorText('webdav: HTTP 507', t)).toBe('webdav: HTTP 507')
})

it('parts the days of this device', () => {
  // 23:05 on the 10th is less than eleven hours before now, yet counts as yesterday: calendar days
  // decide, not hours.
  const days = [local(11, 0), local(10, 23), local(9, 23), 'soon'].map(time => logDayLabel(time, now, t, 'en-GB'))
  expect(days).toEqual(['Today', 'Yesterday', '9 Mar', ''])
  expect([logTimeText(local(11, 8), 'en-GB'), logTimeText('soon', 'en-GB')]).toEqual(['08:05', ''])
})
