/*
 * Checks how a language tag falls back to one of a given list of catalogs, ending with a default
 * when no language matches.
 */
import { expect, test } from 'vitest'
import { resolveUiLanguage } from './uiLanguages'

const catalogs = ['de', 'en', 'es', 'fr', 'it', 'pl', 'pt-BR', 'pt-PT', 'uk', 'zh-CN']

// As `pt-BR` stands before `pt-PT` in the list, `pt-AO` gets `pt-PT` only through the alias: a
// match by primary subtag alone would find `pt-BR` first.
test.each([
  ['de', 'de'],
  ['de-AT', 'de'],
  ['DE-ch', 'de'],
  ['PT-br', 'pt-BR'],
  ['pt', 'pt-PT'],
  ['pt-AO', 'pt-PT'],
  ['zh-TW', 'zh-CN'],
  ['ja-JP', 'en'],
  ['', 'en'],
  [null, 'en'],
])('the tag %s is served by the catalog %s', (tag, language) => {
  expect(resolveUiLanguage(tag, catalogs)).toBe(language)
})

test('without English, the first language serves the others', () => {
  expect(resolveUiLanguage('ja', ['de', 'fr'])).toBe('de')
})
