import { afterEach, expect, it, vi } from 'vitest'
import { formatDateForLocale, withOneStop } from './localeText'

afterEach(() => vi.unstubAllEnvs())

it('names the day of a device that has travelled', () => {
  for (const zone of ['Pacific/Honolulu', 'Pacific/Auckland']) {
    vi.stubEnv('TZ', zone)
    expect(formatDateForLocale(new Date(2026, 2, 11, 12), { day: 'numeric' }, 'en')).toBe('11')
  }
})

it('ends a sentence once, also after an abbreviation', () => {
  const sentences = ['Wolne: wt., śr..', 'Wolne: środa.', 'Wolne: środa...']
  expect(sentences.map(withOneStop)).toEqual(['Wolne: wt., śr.', 'Wolne: środa.', 'Wolne: środa...'])
})
