/*
 * Checks which day a query names in several languages, seen from a fixed Wednesday, and that a
 * query that says anything more names none.
 */
import i18n from 'i18next'
import { afterEach, expect, it } from 'vitest'
// biome-ignore lint/style/noRestrictedImports: the planner fetches it when it starts
import { fetchOwnReader } from '../../tasks/quickEntry/ownReader'
import { typedDay } from './typedDay'

const now = new Date(2026, 2, 11, 10) // a Wednesday

// The language is shared by the whole i18next instance, so it is cleared for the next case.
afterEach(() => {
  i18n.resolvedLanguage = undefined
})

// "20 November" shows the rule for a missing year: 182 days before 11 March 2026 is 10 September
// 2025, and the first 20 November after that is in 2025.
it.each([
  ['en', 'friday', '2026-03-13'],
  ['en', ' 20 March ', '2026-03-20'],
  ['en', '2026-03-20', '2026-03-20'],
  ['en', 'Friday, March 20, 2026', '2026-03-20'],
  ['de', 'Freitag', '2026-03-13'],
  ['de', '20.3.', '2026-03-20'],
  ['zh-CN', '3月20日', '2026-03-20'],
  // Without a year, the nearest one.
  ['en', '5 March', '2026-03-05'],
  ['en', 'Thursday, March 5', '2026-03-05'],
  ['en', '20 November', '2025-11-20'],
  ['en', '5 March 2027', '2027-03-05'],
  ['en', 'in 300 days', '2027-01-05'],
  // On a Wednesday.
  ['en', 'wednesday', '2026-03-11'],
  ['en', 'next wednesday', '2026-03-18'],
  ['de', 'Mittwoch', '2026-03-11'],
  ['de', 'nächsten Mittwoch', '2026-03-18'],
  ['fr', 'mercredi', '2026-03-11'],
  ['it', 'mercoledì', '2026-03-11'],
  ['es', 'miércoles', '2026-03-11'],
  ['pt-PT', 'quarta-feira', '2026-03-11'],
  ['pl', 'środa', '2026-03-11'],
  ['uk', 'середа', '2026-03-11'],
  ['zh-CN', '星期三', '2026-03-11'],
  ['zh-CN', '下周三', '2026-03-18'],
  ['de', '18.3.', '2026-03-18'],
  // No day, or more than one.
  ['en', 'mon', null],
  ['en', 'tom', null],
  ['en', 'friday 3pm', null],
  ['en', 'tonight', null],
  ['en', 'every friday', null],
  ['en', 'friday #work', null],
  ['en', 'call ann friday', null],
  ['en', '2026-02-30', null],
  ['en', ' ', null],
])('in %s, "%s" is %s', async (language, query, day) => {
  i18n.resolvedLanguage = language
  // typedDay reads at once and cannot wait, so the language's reader has to be loaded before it is
  // called.
  await fetchOwnReader(language)
  expect(typedDay(query, now)).toBe(day)
})
