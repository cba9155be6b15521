/*
 * Parses stored texts and matches them against 11 March and the language of a page.
 */
import { expect, it } from 'vitest'
import { briefingCacheMatches, parseBriefingCache } from './keptBriefing'

// A text without a language counts as English. The last two rows already fail in parsing, which
// yields null.
it.each([
  ['{"date":"2026-03-11","language":"de","text":"Ruhig."}', 'de', true],
  ['{"date":"2026-03-11","language":"de","text":"Ruhig."}', 'en', false],
  ['{"date":"2026-03-10","language":"de","text":"Ruhig."}', 'de', false],
  ['{"date":"2026-03-11","text":"Quiet."}', 'en', true],
  ['{"date":"2026-03-11","text":7}', 'en', false],
  ['{"date":', 'en', false],
])('of %s, a page in "%s" shows something: %s', (stored, language, isShown) => {
  const kept = parseBriefingCache(stored)
  expect(kept !== null && briefingCacheMatches(kept, '2026-03-11', language)).toBe(isShown)
})
