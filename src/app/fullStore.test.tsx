// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { webdavFiles } from '../../tests/webdavServer'
import { isReloadHeld } from '../core/pageBusy'
import { changeUiLanguage, followChosenLanguage, i18n, startTranslation } from '../core/translation'
import { newIntentEventId } from '../intents/event/eventIds'
import { buildIntentEvent } from '../intents/event/schemas'
import { openWebdavFolder } from '../intents/folders/webdavFolder'
import { defaultIntentConfig } from '../intents/intentConfig'
import { useStoredFlag } from '../views/preferences'
import { usePlanner } from './App'

// What people and other apps hear while the local store has no room.

const real = localStorage
/**
 * Milliseconds that a wait may take before it fails.
 */
const patience = 10_000
/**
 * Asked at each write with the text to be stored. Tests swap the function while the planner runs,
 * to fill the store or to make room in it.
 */
const store = { refuses: (_text: string) => false }

beforeAll(startTranslation)
beforeEach(() => {
  // Cleared before the stub takes its place, which has no such method. What a test writes through
  // the real store later on gets past the refusal, and what it reads there has truly been stored.
  localStorage.clear()
  vi.spyOn(console, 'error').mockReturnValue()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => real.getItem(key),
    removeItem: (key: string) => real.removeItem(key),
    setItem(key: string, text: string) {
      if (store.refuses(text)) throw new DOMException('Full', 'QuotaExceededError')
      real.setItem(key, text)
    },
  })
})
// The planner is unmounted first, while the stub is still in place, and only then do the store and
// the globals go back to what they were.
afterEach(() => {
  cleanup()
  store.refuses = () => false
  vi.restoreAllMocks()
  vi.unstubAllGlobals()
})

it.each([
  ['all that is new', () => true, false],
  ['only a long note', (text: string) => text.includes('Dear diary'), true],
])('tells another app whether its task is stored while there is no room for %s', async (_, refuses, isStored) => {
  store.refuses = refuses
  // The two requests wait in a queue: each call of getPendingIntent takes one out, and an empty
  // queue answers null. Each has a payload of its own, so the title goes to CREATE alone.
  const asked = ['CREATE', 'QUERY'].map(name => ({ action: `app.tolvane.${name}`, payload: {} }))
  Object.assign(asked[0]?.payload ?? {}, { title: 'Milk' })
  const reportIntentResult = vi.fn()
  vi.stubGlobal('TolvaneNative', { getPendingIntent: () => JSON.stringify(asked.shift() ?? null), reportIntentResult })
  const { result } = renderHook(() => usePlanner())
  // The note and the project hold the same words, so the second row refuses both. The task still
  // counts as stored: its answer depends on its own record, not on whether everything else found
  // room.
  act(() => result.current.app.updateDailyNote('2026-03-11', 'Dear diary'))
  act(() => void result.current.feature.addProject({ title: 'Dear diary' }))
  // Waits until the latest report is about this action, then reads the JSON text that came with
  // it.
  const answer = async (action: string) => {
    await act(() =>
      vi.waitFor(() => expect(reportIntentResult).toHaveBeenLastCalledWith(action, expect.anything()), patience),
    )
    return JSON.parse(reportIntentResult.mock.lastCall?.[1])
  }
  const error = isStored ? '' : expect.stringContaining('Not saved')
  expect(await answer('app.tolvane.CREATE')).toMatchObject({ success: isStored, error })
  // It waits on the screen until there is room.
  expect(result.current.app.unscheduledTasks).toMatchObject([{ title: 'Milk' }])
  // Makes the planner fetch the next request. A query succeeds in both rows, since it has nothing
  // to store.
  act(() => document.dispatchEvent(new Event('tolvaneForeground')))
  expect(await answer('app.tolvane.QUERY')).toMatchObject({ success: true })
})

it('keeps the task of a sibling app waiting in its folder until there is room', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  const server = webdavFiles()
  vi.stubGlobal('DesktopShellBridge', { proxyFetch: server.proxyFetch })
  const config = { ...defaultIntentConfig, ...server.user, webdavUrl: 'https://dav.example' }
  // Written while there is room and before the planner opens, which then finds its folder.
  real.setItem('tolvane-intent-config', JSON.stringify(config))
  const [emittedAt, payload] = [new Date(), { title: 'Milk' }]
  const eventId = newIntentEventId(emittedAt)
  const event = buildIntentEvent({ action: 'create', payload, emittedBy: 'app.lifezelvo', emittedAt, eventId })
  await openWebdavFolder(config).put(`${eventId}.json`, JSON.stringify(event))
  // Each time the planner reads the event, the server logs another GET.
  const looks = () => server.log.filter(call => call.startsWith('GET')).length

  // Refuses just the texts that hold the task; all others are stored as usual.
  store.refuses = text => text.includes('Milk')
  const { result, unmount } = renderHook(() => usePlanner())
  await act(() => vi.waitFor(() => expect(result.current.app.unscheduledTasks).toHaveLength(1), patience))
  // The first look has made one GET. Each return to the foreground has to make one more, to 2 and
  // then 3: the event may not count as dealt with while its task is only on the screen.
  for (const count of [2, 3]) {
    act(() => void document.dispatchEvent(new Event('tolvaneForeground')))
    await act(() => vi.waitFor(() => expect(looks()).toBe(count), patience))
  }
  unmount()

  // With room again, a new planner has to get the task from the folder, as the store never took
  // it. Had the event been ticked off too early, the task would be lost here.
  store.refuses = () => false
  renderHook(() => usePlanner())
  await act(() => vi.waitFor(() => expect(real.getItem('dar-adarave-unscheduled')).toContain('Milk'), patience))
})

it('says that a setting finds no room, and stores it at a later tick', () => {
  // Refused from before the planner opens, so that untouched defaults are seen to raise no alarm.
  store.refuses = () => true
  const { result } = renderHook(() => usePlanner())
  const { setUndoToast, setWeatherEnabled, setCurrentTime } = result.current.app
  expect(result.current.app.hasUnsavedSettings, 'a default needs no room').toBe(false)
  // Empties the notice, so that the one found below comes from the setting.
  act(() => setUndoToast(null))
  act(() => setWeatherEnabled(true))
  expect(result.current.app).toMatchObject({
    hasUnsavedSettings: true,
    undoToast: { message: expect.stringMatching(/^Storage full/) },
  })
  store.refuses = () => false
  // No one changes the setting again: moving the clock on by 15 seconds is enough to have it
  // stored. Then neither the planner nor the page reports anything left to save.
  act(() => setCurrentTime(new Date(Date.now() + 15_000)))
  expect(real.getItem('dar-adarave-weather-enabled')).toBe('true')
  expect([result.current.app.hasUnsavedSettings, isReloadHeld()]).toEqual([false, false])
})

it.each([
  ['finds no room, until that is read', true, /^Storage full/],
  ['is out of sight', false, /^Added/],
])('says that a new task %s', async (_, isFull, message) => {
  const { result } = renderHook(() => usePlanner())
  act(() => result.current.app.setUndoToast({ message: 'Nothing to undo', actionable: false }))
  // Filled only after the earlier notice is up. The new message has to replace that one, whether
  // it tells of the full store or of the task that was added.
  store.refuses = () => isFull
  act(() => result.current.app.openNewInboxTask())
  act(() => result.current.app.setNewTask(form => ({ ...form, title: 'Milk' })))
  act(() => result.current.app.addTask())
  // A frame later the message has to be there still, so nothing that follows the adding may put
  // another over it.
  await act(() => new Promise(requestAnimationFrame))
  expect(result.current.app.undoToast?.message).toMatch(message)
})

it('keeps the language and what a screen was told while there is no room, and stores them at a later tick', async () => {
  // A single German text is enough to switch languages. The notice has no German one and so still
  // begins in English below.
  i18n.addResourceBundle('de', 'translation', { common: { cancel: 'Abbrechen' } })
  followChosenLanguage()
  const key = 'dar-adarave-sched-hide-completed'
  const { result } = renderHook(() => usePlanner())
  store.refuses = () => true
  await act(() => changeUiLanguage('de'))
  expect(result.current.app.hasUnsavedSettings).toBe(true)
  expect(result.current.app.undoToast?.message).toMatch(/^Storage full/)
  const screen = renderHook(() => useStoredFlag(key))
  act(() => screen.result.current[1]())
  // The screen that set the flag is gone and the store has refused it, so the next one can know it
  // only from memory.
  screen.unmount()
  expect(renderHook(() => useStoredFlag(key)).result.current[0], 'opened again').toBe(true)
  // Coming online may not bring back the language that the store still holds.
  await act(async () => void window.dispatchEvent(new Event('online')))
  expect(i18n.language).toBe('de')
  store.refuses = () => false
  act(() => result.current.app.setCurrentTime(new Date(Date.now() + 15_000)))
  expect([real.getItem('i18nextLng'), real.getItem(key)]).toEqual(['de', 'true'])
  expect([result.current.app.hasUnsavedSettings, isReloadHeld()]).toEqual([false, false])
})
