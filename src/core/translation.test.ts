// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useTranslation } from '../ui/useTranslation'
import { catalogLoaders, type MessageCatalog } from './catalogs'
import {
  buildMenuLabels,
  changeUiLanguage,
  followChosenLanguage,
  i18n,
  startTranslation,
  translateOr,
} from './translation'

vi.mock('./catalogs', async importActual => {
  const actual = await importActual<typeof import('./catalogs')>()
  return { ...actual, catalogLoaders: { ...actual.catalogLoaders, de: vi.fn(), fr: vi.fn() } }
})

const german = { common: { cancel: 'Abbrechen' }, menu: { file: 'Datei' } }
const french = { common: { cancel: 'Annuler' } }
const loadGerman = vi.mocked(catalogLoaders.de as () => Promise<MessageCatalog>)
const loadFrench = vi.mocked(catalogLoaders.fr as () => Promise<MessageCatalog>)

const arriveIn = (seconds: number, catalog: MessageCatalog) =>
  new Promise<MessageCatalog>(resolve => setTimeout(resolve, seconds * 1000, catalog))

const speakTo = (...languages: string[]) => vi.spyOn(navigator, 'languages', 'get').mockReturnValue(languages)

beforeEach(() => {
  localStorage.clear()
  loadGerman.mockReset().mockResolvedValue(german)
  loadFrench.mockReset().mockResolvedValue(french)
  speakTo('en-GB')
})

afterEach(() => {
  vi.restoreAllMocks()
  vi.useRealTimers()
})

// The first of all, while nothing is loaded yet.
test('a screen that opens before its texts are here speaks English until then', async () => {
  speakTo('de')
  loadGerman.mockReturnValue(arriveIn(0.01, german))
  const start = startTranslation()
  const { result, unmount } = renderHook(() => useTranslation())
  expect(result.current.t('common.cancel')).toBe('Cancel')
  await act(() => start)
  expect(result.current.t('common.cancel')).toBe('Abbrechen')
  unmount()
})

test('starts in the first language of the browser, with English for what its catalog lacks', async () => {
  speakTo('de-AT', 'fr')
  const { t } = await startTranslation()
  expect([t('common.cancel'), t('common.save')]).toEqual(['Abbrechen', 'Save'])
})

test('keeps to the language that was chosen before', async () => {
  await startTranslation()
  await changeUiLanguage('fr')
  speakTo('de')
  const { t } = await startTranslation()
  expect(t('common.cancel')).toBe('Annuler')
})

test('an open screen takes a new language', async () => {
  await startTranslation()
  const { result, unmount } = renderHook(() => useTranslation())
  await act(() => changeUiLanguage('fr'))
  expect([result.current.t('common.cancel'), result.current.i18n.resolvedLanguage]).toEqual(['Annuler', 'fr'])
  unmount()
})

test('a full disk changes nothing in the language', async () => {
  await startTranslation()
  await changeUiLanguage('fr')
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError')
  })
  expect((await startTranslation()).t('common.cancel')).toBe('Annuler')
  await changeUiLanguage('de')
  expect(i18n.t('common.cancel')).toBe('Abbrechen')
})

test('texts that do not arrive fail the start and leave a page in English', async () => {
  speakTo('de')
  loadGerman.mockRejectedValue(new Error('offline'))
  await expect(startTranslation()).rejects.toThrow('offline')
  expect([i18n.t('common.cancel'), i18n.resolvedLanguage]).toEqual(['Cancel', 'en'])
})

test('slow texts do not hold up the page, and replace the English ones later', async () => {
  vi.useFakeTimers()
  speakTo('de')
  loadGerman.mockReturnValue(arriveIn(60, german))
  const start = expect(startTranslation()).rejects.toThrow('too long')
  await vi.advanceTimersByTimeAsync(10_000)
  await start
  expect(i18n.t('common.cancel')).toBe('Cancel')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(i18n.t('common.cancel')).toBe('Abbrechen')
})

test('slow texts do not undo a choice made before they arrive', async () => {
  speakTo('de')
  loadGerman.mockReturnValue(arriveIn(0.01, german))
  const start = startTranslation()
  await changeUiLanguage('fr')
  await start
  expect(i18n.t('common.cancel')).toBe('Annuler')
})

test('a language that can not be loaded leaves the present one, and is fetched again when chosen again', async () => {
  await startTranslation()
  await changeUiLanguage('fr')
  loadGerman.mockRejectedValueOnce(new Error('offline'))
  await expect(changeUiLanguage('de')).rejects.toThrow('offline')
  expect(i18n.t('common.cancel')).toBe('Annuler')
  expect((await startTranslation()).t('common.cancel')).toBe('Annuler')
  await changeUiLanguage('de')
  expect(i18n.t('common.cancel')).toBe('Abbrechen')
})

test('fetches what was out of reach once the network is back, and follows the choice of another window', async () => {
  speakTo('de')
  loadGerman.mockRejectedValueOnce(new Error('offline'))
  await expect(startTranslation()).rejects.toThrow('offline')
  followChosenLanguage()
  window.dispatchEvent(new Event('online'))
  await vi.waitFor(() => expect(i18n.t('common.cancel')).toBe('Abbrechen'))
  localStorage.setItem('i18nextLng', 'fr')
  window.dispatchEvent(new StorageEvent('storage', { key: 'i18nextLng', storageArea: localStorage }))
  await vi.waitFor(() => expect(i18n.t('common.cancel')).toBe('Annuler'))
})

test('a choice of another window that it has changed again meanwhile is not brought back', async () => {
  await startTranslation()
  followChosenLanguage()
  loadGerman.mockReturnValue(arriveIn(0.01, german))
  for (const language of ['de', 'en']) {
    localStorage.setItem('i18nextLng', language)
    window.dispatchEvent(new StorageEvent('storage', { key: 'i18nextLng', storageArea: localStorage }))
  }
  await arriveIn(0.03, german)
  expect([i18n.resolvedLanguage, localStorage.getItem('i18nextLng')]).toEqual(['en', 'en'])
})

test('of two quick choices the later one holds, whichever arrives first', async () => {
  await startTranslation()
  loadGerman.mockReturnValue(arriveIn(0.01, german))
  const first = changeUiLanguage('de')
  await changeUiLanguage('fr')
  await first
  expect(i18n.t('common.cancel')).toBe('Annuler')
})

test('picks the form that fits the count', async () => {
  const { t } = await startTranslation()
  const events = [0, 1, 2].map(count => t('sync.icalImportedCount', { count }))
  expect(events).toEqual(['Imported 0 events', 'Imported 1 event', 'Imported 2 events'])
  const deferrals = [1, 3].map(count => t('task.deferredTimes', { count }))
  expect(deferrals).toEqual(['Deferred once', 'Deferred 3 times'])
  const days = [1, 2, 3, 4, 11, 12, 13, 21, 22, 23].map(count => t('recurrence.ordinal', { count, ordinal: true }))
  expect(days).toEqual(['1st', '2nd', '3rd', '4th', '11th', '12th', '13th', '21st', '22nd', '23rd'])
  expect(t('recurrence.monthlyOnOrdinalWeekday', { replace: { ordinal: '2nd', day: 'Friday' } })).toBe(
    'Monthly on the 2nd Friday',
  )
})

test.each(['<b>Tea</b> & "cake"', '{{date}}', '$t(common.cancel)', "$& $1 $'"])(
  'shows the value %s as typed',
  async title => {
    const { t } = await startTranslation()
    expect(t('duzaruz.addedToTop', { title })).toBe(`Added “${title}” to the top.`)
  },
)

test('a message without a key stands as it came', async () => {
  await startTranslation()
  expect(translateOr('sync.errors.LOCKED', 'locked')).toBe('Sync is locked by another device. Try again in a moment.')
  const message = 'Slow down: $t(common.cancel) {{count}}'
  expect(translateOr('sync.errors.RATE_LIMITED', message)).toBe(message)
  expect(translateOr('sync.errors', message)).toBe(message)
})

test('names the whole application menu, in English where a language lacks a label', async () => {
  speakTo('de')
  const labels = buildMenuLabels((await startTranslation()).t)
  expect(labels).toMatchObject({ file: 'Datei', resetZoom: 'Actual Size' })
})
