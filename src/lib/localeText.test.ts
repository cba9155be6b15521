/*
 * Checks dates, percentages and sentence ends in several languages, including a change of time
 * zone while the program runs.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { formatDateForLocale, formatPercent, withOneStop } from './localeText'

afterEach(() => vi.unstubAllEnvs())

// Noon on March 11 in Auckland is still March 10 in Honolulu, so a formatter kept from the first
// zone would answer 10.
it('names the day of a device that has travelled', () => {
  for (const zone of ['Pacific/Honolulu', 'Pacific/Auckland']) {
    vi.stubEnv('TZ', zone)
    expect(formatDateForLocale(new Date(2026, 2, 11, 12), { day: 'numeric' }, 'en')).toBe('11')
  }
})

it('writes figures as each language does', () => {
  const first = { day: 'numeric', month: 'long' } as const
  const dates = [1, 11, 21].map(day => formatDateForLocale(new Date(2026, 2, day), first, 'fr'))
  expect(dates).toEqual(['1er mars', '11 mars', '21 mars'])
  expect(formatDateForLocale(new Date(2026, 2, 1), { dateStyle: 'full' }, 'fr')).toBe('dimanche 1er mars 2026')
  // The space before the sign may be a no-break one, so it is made plain before comparing.
  expect(['en', 'de', 'fr'].map(language => formatPercent(62, language).replace(/\s/, ' '))).toEqual([
    '62%',
    '62 %',
    '62 %',
  ])
})

it('ends a sentence once, also after an abbreviation', () => {
  // Two stops become one, while three stay as an ellipsis.
  const sentences = ['Wolne: wt., śr..', 'Wolne: środa.', 'Wolne: środa...']
  expect(sentences.map(withOneStop)).toEqual(['Wolne: wt., śr.', 'Wolne: środa.', 'Wolne: środa...'])
})
