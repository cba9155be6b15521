// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { pushAndroidAppLocale, startAndroidLocaleSync, syncIosLanguage } from './shellLanguage'
import { changeUiLanguage, i18n, startTranslation } from './translation'

vi.mock('./catalogs', async importActual => {
  const actual = await importActual<typeof import('./catalogs')>()
  return { ...actual, catalogLoaders: { ...actual.catalogLoaders, de: async () => ({}) } }
})

const setAppLocale = vi.fn()
const openAndroid = (tag: string, supported = true) =>
  vi.stubGlobal('TolvaneNative', { getAppLocale: () => JSON.stringify({ tag, supported }), setAppLocale })

beforeEach(async () => {
  localStorage.clear()
  await startTranslation()
  await changeUiLanguage('en')
})

afterEach(() => {
  vi.unstubAllGlobals()
  globalThis.__tolvaneAppLocaleChanged = undefined
  setAppLocale.mockReset()
})

test('the page follows the language that Android keeps for it, and tells its own', async () => {
  openAndroid('de-AT')
  startAndroidLocaleSync()
  await vi.waitFor(() => expect(i18n.language).toBe('de'))
  globalThis.__tolvaneAppLocaleChanged?.('en-GB')
  await vi.waitFor(() => expect(i18n.language).toBe('en'))
  pushAndroidAppLocale('de')
  expect(setAppLocale).toHaveBeenCalledExactlyOnceWith('de')
})

test('an Android that keeps no language is neither heard nor told', () => {
  openAndroid('de', false)
  startAndroidLocaleSync()
  pushAndroidAppLocale('de')
  expect([i18n.language, globalThis.__tolvaneAppLocaleChanged]).toEqual(['en', undefined])
  expect(setAppLocale).not.toHaveBeenCalled()
})

test('on iOS only a change of the system since the last start counts', async () => {
  vi.stubGlobal('TolvaneIOS', true)
  syncIosLanguage('de')
  syncIosLanguage('de')
  expect(i18n.language).toBe('en')
  syncIosLanguage('en')
  syncIosLanguage('de-CH')
  await vi.waitFor(() => expect(i18n.language).toBe('de'))
})
