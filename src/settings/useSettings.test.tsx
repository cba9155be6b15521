// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import type { TFunction } from 'i18next'
import { StrictMode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { readInitialSettings } from './settings'
import { useSettings } from './useSettings'

/**
 * Reads the settings as a start of the program would, without a hook: `view` stands for the
 * address, `stashed` for what the reload at midnight hands over.
 */
const read = (view: string | null = null, stashed = { desktop: null, mobile: null } as Record<string, string | null>) =>
  readInitialSettings({ language: 'en', parameters: { view }, stashed: { desktop: null, mobile: null, ...stashed } })

beforeEach(() => localStorage.clear())

// Each row names a setting, what the store holds and what must come of it. An empty text counts as
// missing, so the older key is read for `mobileDefaultView`. The view "ruza" gives way to "multi"
// while its feature is off. A figure out of bounds, such as 9 for `weekStartDay`, gives the
// default and is not moved to the nearest bound.
it.each([
  ['hideProjectTasksInbox', {}, true],
  ['hideProjectTasksInbox', { hideProjectTasksInbox: 'false' }, false],
  // The program itself has written this one.
  ['syncCalendarCreds', { 'dar-adarave-sync-calendar-creds': 'true' }, false],
  ['syncCalendarCreds', { 'tolvane-calendar-logins-travel': 'true' }, true],
  ['mobileDefaultView', { 'dar-adarave-mobile-default-view': '', 'dar-adarave-mobile-view-mode': '"list"' }, 'list'],
  ['defaultView', { 'dar-adarave-default-view': '"ruza"' }, 'multi'],
  ['defaultView', { 'dar-adarave-default-view': '"ruza"', 'dar-adarave-ruza-enabled': 'true' }, 'ruza'],
  ['hiddenViews', { 'dar-adarave-hidden-views': '["week","day"]' }, { desktop: ['day', 'week'], mobile: [] }],
  ['dayViewMode', { 'dar-adarave-day-view-mode': '"sideways"' }, 'calendar-day'],
  ['inboxTagFilter', { inboxTagFilter: '{"a":1}' }, []],
  ['minimizedSections', { minimizedSections: 'null' }, expect.objectContaining({ inbox: false })],
  ['zelvoPage', { 'dar-adarave-zelvo-page': '{broken' }, 0],
  ['homeTimezone', { 'dar-adarave-home-timezone': 'Nowhere' }, Intl.DateTimeFormat().resolvedOptions().timeZone],
  ['weekStartDay', {}, 0],
  ['weekStartDay', { 'dar-adarave-week-start-day': '9' }, 0],
  ['weekTimelineEndHour', { 'dar-adarave-week-timeline-end-hour': '99' }, 24],
  ['weekTimelineStartHour', { 'dar-adarave-week-timeline-start-hour': '-3.5' }, 0],
  ['inboxAutoArchiveDays', { 'dar-adarave-inbox-auto-archive-days': '-7' }, 14],
  ['listEndOfDayTime', { 'dar-adarave-list-end-of-day': 'late' }, null],
  ['listEndOfDayTime', { 'dar-adarave-list-end-of-day': '00:00' }, '00:00'],
  [
    'autoBackupConfig',
    { 'dar-adarave-auto-backup-config': '{"local":{"enabled":true}}' },
    expect.objectContaining({
      local: { enabled: true, frequency: 'daily' },
      remote: { enabled: false, frequency: 'daily', provider: 'nextcloud' },
    }),
  ],
] as const)('reads %s from %o as %o', (name, stored, value) => {
  for (const [key, text] of Object.entries(stored)) localStorage.setItem(key, text)
  expect(read().settings[name]).toEqual(value)
})

it.each([
  ['week', 'month', 'week'],
  ['day', 'month', 'month'],
  [null, 'day', 'sched'],
])(
  'begins with the view of the address, then of before midnight, then the default: %s, %s',
  (view, desktop, expected) => {
    // With "day" hidden, "week" from the address wins in the first case. In the second the address
    // names the hidden view, so "month" from before midnight is taken. In the third the address
    // names none and the stashed view is hidden, which leaves the default, "sched".
    localStorage.setItem('dar-adarave-hidden-views', '{"desktop":["day"]}')
    localStorage.setItem('dar-adarave-default-view', '"sched"')
    expect(read(view, { desktop }).settings.viewMode).toBe(expected)
  },
)

/**
 * This one answers with the default text, while the German one marks each key with "de ", so that
 * a test can tell which language made a text.
 */
const t = ((_: string, { defaultValue }: { defaultValue: string }) => defaultValue) as unknown as TFunction
const german = ((key: string) => `de ${key}`) as unknown as TFunction
/**
 * In development, StrictMode calls state updaters twice, which would show an updater that changes
 * anything outside itself.
 */
const open = () => renderHook(useSettings, { initialProps: { t, language: 'en' }, wrapper: StrictMode }).result

it('stores what changes, and what is unset leaves the store', () => {
  const settings = open()
  act(() => settings.current.setFollowUpTag(' #later '))
  act(() => settings.current.setSpaceCardSize('large'))
  act(() => settings.current.storedInboxFilters.setHideCompletedInbox(hidden => !hidden))
  expect({ ...localStorage }).toMatchObject({
    'tl-follow-up-tag': 'later',
    'tl-space-card-size': 'large',
    hideCompletedInbox: 'true',
  })
  // "normal" is written as null, which removes the key instead of storing the word.
  act(() => settings.current.setSpaceCardSize('normal'))
  act(() => settings.current.setFollowUpTag('no tag'))
  expect(Object.keys(localStorage)).not.toEqual(expect.arrayContaining(['tl-follow-up-tag']))
  expect(localStorage.getItem('tl-space-card-size')).toBeNull()
})

it('moves on from a view that gets hidden, and never stores views as hidden whose feature is off', () => {
  const settings = open()
  act(() => settings.current.setDefaultView('week'))
  act(() => settings.current.setViewMode('week'))
  act(() => settings.current.setMobileViewMode('list'))
  act(() => settings.current.setViewHidden('desktop', 'week', true))
  act(() => settings.current.setViewHidden('mobile', 'list', true))
  expect(settings.current).toMatchObject({ viewMode: 'multi', defaultView: 'multi', mobileViewMode: 'grid' })
  // The hook shows "ruza" as hidden because its feature is off, but the store below holds only the
  // user's own choices. Stored along with them, the view would stay hidden after the feature is
  // switched on.
  expect(settings.current.hiddenViews.desktop).toContain('ruza')
  expect(localStorage.getItem('dar-adarave-hidden-views')).toBe('{"desktop":["week"],"mobile":["list"]}')
})

it('leaves what another window has changed in the same map, and stores later what the store refuses', () => {
  // Two hooks over one store play two windows. No storage event is sent, so neither learns what
  // the other has changed, and only merging at the time of writing can keep both.
  const [one, other] = [open(), open()]
  act(() => one.current.setViewHidden('desktop', 'week', true))
  act(() => one.current.setTimelineZoom('week', 1.2))
  act(() => other.current.setViewHidden('desktop', 'day', true))
  act(() => other.current.setTimelineZoom('multi', 0.9))
  const stored = () => [read().settings.hiddenViews.desktop, read().settings.timelineZooms]
  // The second hook began with an empty list and adds "day", while the store already holds "week";
  // as only the difference is written, both remain.
  expect(stored()).toEqual([['day', 'week'], { week: 1.2, multi: 0.9 }])

  vi.spyOn(console, 'error').mockImplementation(() => {})
  const real = localStorage
  const setItem = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  // Reading still reaches the real store, so the merge has its stored side and only the writing
  // fails.
  vi.stubGlobal('localStorage', { getItem: (key: string) => real.getItem(key), setItem })
  act(() => one.current.setViewHidden('desktop', 'week', false))
  expect(stored()[0]).toEqual(['day', 'week'])
  vi.unstubAllGlobals()
  // A change to another setting also brings the refused one to the store: "week" leaves the hidden
  // views, and the other window's "day" stays. A zoom of 1 drops its entry from the map.
  act(() => one.current.setTimelineZoom('week', 1))
  expect(stored()).toEqual([['day'], { multi: 0.9 }])
})

it('follows what another window chooses, but for how that is left', () => {
  const settings = open()
  const choose = (key: string, text: string) => {
    localStorage.setItem(key, text)
    // Browsers send this event only to other windows, so the test must send it by hand. `void`
    // drops the boolean that `dispatchEvent` returns, as `act` expects a callback without a
    // result.
    act(() => void window.dispatchEvent(new StorageEvent('storage', { key, storageArea: localStorage })))
  }
  choose('dar-adarave-ruza-enabled', 'true')
  choose('dar-adarave-inbox-auto-archive-days', '0')
  choose('dar-adarave-view-mode', '"month"')
  choose('dar-adarave-darkmode', 'true')
  // The first two are followed. `viewMode` and `darkMode` are among the settings of the single
  // window, so they keep their defaults although the store now says otherwise.
  expect(settings.current).toMatchObject({
    ruzaEnabled: true,
    inboxAutoArchiveDays: 0,
    viewMode: 'multi',
    darkMode: false,
  })
})

it('translates the template for daily notes until the user edits it', () => {
  const { result, rerender } = renderHook(useSettings, { initialProps: { t, language: 'en' } })
  rerender({ t: german, language: 'de' })
  expect(result.current.dailyNoteTemplate).toMatch(/^## de dailyNotes.quickNotes\n/)
  act(() => result.current.setDailyNoteTemplate('Mine'))
  // Once edited, the text belongs to the user, and a change of language must leave it alone.
  rerender({ t, language: 'en' })
  expect(result.current.dailyNoteTemplate).toBe('Mine')
})

it('translates the template also when the language has changed between two starts', () => {
  const last = renderHook(useSettings, { initialProps: { t: german, language: 'de' } })
  const stored = last.result.current.dailyNoteTemplate
  last.unmount()
  const { result } = renderHook(useSettings, { initialProps: { t, language: 'en' } })
  // Hands the German template over as a stored value to a hook that started in English. Nobody has
  // edited it, so it must be recognised as the template and not kept as the user's own text.
  act(() => result.current.slices.find(({ key }) => key === 'dar-adarave-daily-note-template')?.load(stored))
  expect(result.current.dailyNoteTemplate).not.toContain('de ')
})
