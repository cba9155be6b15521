import type { TFunction } from 'i18next'
import { expect, test } from 'vitest'
import { formatDuration } from './durationText'

const translate = ((key: string, values: object) => `${key} ${Object.values(values).join(' ')}`) as unknown as TFunction

// 59.6 is rounded before the split, giving one hour instead of 60 minutes.
test.each([
  [0, 'common.durationMinutes 0'],
  [-5, 'common.durationMinutes 0'],
  [Number.NaN, 'common.durationMinutes 0'],
  [59.6, 'common.durationHours 1 0'],
  [95, 'common.durationHoursMinutes 1 35'],
])('%s minutes', (minutes, text) => expect(formatDuration(minutes, translate)).toBe(text))
