import { afterEach, expect, it, vi } from 'vitest'
import { formatDateForLocale } from './localeText'

afterEach(() => vi.unstubAllEnvs())

it('names the day of a device that has travelled', () => {
  for (const zone of ['Pacific/Honolulu', 'Pacific/Auckland']) {
    vi.stubEnv('TZ', zone)
    expect(formatDateForLocale(new Date(2026, 2, 11, 12), { day: 'numeric' }, 'en')).toBe('11')
  }
})
