import { autoBackupConfigKey, autoBackupDefaults, completeBackupConfig } from '../backup'
import {
  type DesktopView,
  desktopViews,
  type HiddenViews,
  type MergeRules,
  mergeMaps,
  normalizeHiddenViews,
  normalizeTimelineZooms,
  type OpenViews,
  type PageParameters,
  type PhoneView,
  parseLike,
  phoneViews,
  pickAllowedView,
  same,
  type TimelineZoomMap,
  visibleViewsOf,
  withGatedViewsHidden,
} from '../core'
import { normalizeCardSize, type SpaceCardSize } from '../goals'
import { firstWeekday } from '../lib/firstWeekday'
import { isMap } from '../lib/isMap'
import { prefers24HourClock } from '../lib/localeText'
import { deviceTimeZone } from '../lib/timeZone'
import { readText, removeText, writeText } from '../platform/localStore'
import { normalizeFollowUpTag } from '../tasks'

// The settings that the main component owns. They are read before the first picture, so that it already shows the
// user's choices; what can't be read gives the default.

interface Setting<T> {
  key: string
  /** Read while the key is missing or empty. */
  olderKey?: string
  read(text: string | null, language: string): T
  /** Null removes the key. */
  write(value: T): string | null
}

/** `settle` makes a value of the right kind a valid one. */
function json<T>(key: string, byDefault: T | ((language: string) => T), settle = (value: T) => value): Setting<T> {
  return {
    key,
    read(text, language) {
      const first = typeof byDefault === 'function' ? (byDefault as (language: string) => T)(language) : byDefault
      try {
        return text === null ? first : settle(parseLike(text, first))
      } catch {
        return first
      }
    },
    write: value => JSON.stringify(value),
  }
}

/** A figure outside its bounds would break the screens that it shapes. */
const whole = (key: string, byDefault: number | ((language: string) => number), from: number, to: number) =>
  json<number>(key, byDefault, value => {
    if (!Number.isInteger(value) || value < from || value > to) throw new RangeError(`${key}: ${value}`)
    return value
  })

const flag = (key: string, byDefault = false) => json<boolean>(key, byDefault)

const oneOf = <T extends string>(key: string, choices: readonly [T, ...T[]]) =>
  json<T>(key, choices[0], value => (choices.includes(value) ? value : choices[0]))

/** Members that an older version has not stored keep their defaults. */
const record = <T extends object>(key: string, byDefault: T) =>
  json(key, byDefault, stored => ({ ...byDefault, ...stored }))

/** The bare text; an empty one is none. */
const bare = <T extends string | null>(key: string, settle: (text: string | null) => T): Setting<T> => ({
  key,
  read: text => settle(text || null),
  write: value => value || null,
})

function isTimeZone(zone: string): boolean {
  try {
    return Boolean(new Intl.DateTimeFormat('en', { timeZone: zone }))
  } catch {
    return false
  }
}

const noneHidden: HiddenViews = { desktop: [], mobile: [] }

/** A project's chip lays its own over these: only the project filter takes them as they are stored. */
const inboxFilters = {
  inboxPriorityFilter: json('inboxPriorityFilter', 0),
  inboxProjectFilter: json<string[]>('inboxProjectFilter', []),
  hideCompletedInbox: flag('hideCompletedInbox'),
  hideProjectTasksInbox: flag('hideProjectTasksInbox', true),
  hideStandaloneTasksInbox: flag('hideStandaloneTasksInbox'),
}

const otherSettings = {
  ruzaEnabled: flag('dar-adarave-ruza-enabled'),
  aspireEnabled: flag('dar-adarave-aspire-enabled'),
  darkMode: flag('dar-adarave-darkmode'),
  weatherEnabled: flag('dar-adarave-weather-enabled'),
  dailyContentEnabled: flag('dar-adarave-daily-content-enabled'),
  liveActivityEnabled: flag('dar-adarave-live-activity'),

  hiddenViews: {
    ...json<HiddenViews>('dar-adarave-hidden-views', noneHidden),
    // Older versions stored one list for both kinds.
    read(text: string | null) {
      try {
        return normalizeHiddenViews(JSON.parse(text ?? 'null'))
      } catch {
        return noneHidden
      }
    },
  },
  /** Written for other programs, never read: a page begins with its default view. */
  viewMode: { ...oneOf<DesktopView>('dar-adarave-view-mode', desktopViews), read: (): DesktopView => desktopViews[0] },
  defaultView: oneOf<DesktopView>('dar-adarave-default-view', desktopViews),
  mobileDefaultView: {
    ...oneOf<PhoneView>('dar-adarave-mobile-default-view', phoneViews),
    olderKey: 'dar-adarave-mobile-view-mode',
  },
  dayViewMode: oneOf('dar-adarave-day-view-mode', ['calendar-day', 'rolling-24']),
  weekViewMode: oneOf('dar-adarave-week-view-mode', ['strict', 'rolling']),
  zelvoPage: whole('dar-adarave-zelvo-page', 0, 0, 1),
  listEndOfDayTime: bare('dar-adarave-list-end-of-day', time =>
    time && /^([01]\d|2[0-3]):[0-5]\d$/.test(time) ? time : null,
  ),
  timelineZooms: json<TimelineZoomMap>('tl-timeline-zoom', {}, normalizeTimelineZooms),
  spaceCardSize: {
    ...bare<SpaceCardSize>('tl-space-card-size', normalizeCardSize),
    write: (size: SpaceCardSize) => (size === 'normal' ? null : size),
  },

  use24HourClock: json<boolean>('dar-adarave-use-24h-clock', prefers24HourClock),
  weekStartDay: whole('dar-adarave-week-start-day', firstWeekday, 0, 6),
  homeTimezone: bare('dar-adarave-home-timezone', zone => (zone && isTimeZone(zone) ? zone : deviceTimeZone())),
  weekTimelineStartHour: whole('dar-adarave-week-timeline-start-hour', 0, 0, 23),
  weekTimelineEndHour: whole('dar-adarave-week-timeline-end-hour', 24, 1, 24),

  minimizedSections: record<Record<string, boolean>>('minimizedSections', {
    overdue: false,
    inbox: false,
    tolvane: false,
    dailySummary: false,
    allTimeSummary: false,
    recycleBin: false,
    tags: false,
  }),
  sectionInfoDismissed: record('sectionInfoDismissed', { inbox: false, tags: false, recycleBin: false }),
  priorityPromptDismissed: flag('priorityPromptDismissed'),
  storageWarnDismissed: {
    key: 'storageWarnDismissed',
    read: text => text === '1',
    write: dismissed => (dismissed ? '1' : null),
  } satisfies Setting<boolean>,

  inboxTagFilter: json<string[]>('inboxTagFilter', []),
  /** 0 for never. */
  inboxAutoArchiveDays: whole('dar-adarave-inbox-auto-archive-days', 14, 0, 60),
  followUpTag: bare('tl-follow-up-tag', tag => normalizeFollowUpTag(tag ?? '')),

  calendarFilter: json<string[]>('dar-adarave-calendar-filter', []),
  // The passwords of calendars reach everybody who shares the planner. Earlier versions stored a "true" of their own under
  // another key, and no backup holds this one.
  syncCalendarCreds: flag('tolvane-calendar-logins-travel'),
  autoBackupConfig: json(autoBackupConfigKey, autoBackupDefaults, completeBackupConfig),
}

const table = { ...otherSettings, ...inboxFilters }

export type Settings = { [Name in keyof typeof table]: ReturnType<(typeof table)[Name]['read']> }
export type SettingName = keyof Settings

export const inboxFilterNames = Object.keys(inboxFilters) as (keyof typeof inboxFilters)[]
export const otherNames = Object.keys(otherSettings) as (keyof typeof otherSettings)[]
export const settingNames = Object.keys(table) as SettingName[]
const settingOf = (name: SettingName): Setting<unknown> => table[name] as Setting<unknown>

const visibleViewsIn = (settings: Settings) => {
  const hidden = withGatedViewsHidden(settings.hiddenViews, settings)
  const [desktop, phone] = [visibleViewsOf(desktopViews, hidden.desktop), visibleViewsOf(phoneViews, hidden.mobile)]
  return {
    pickDesktop: (view: unknown, otherwise = desktop[0] ?? desktopViews[0]) =>
      pickAllowedView(view, desktop, otherwise),
    pickPhone: (view: unknown, otherwise = phone[0] ?? phoneViews[0]) => pickAllowedView(view, phone, otherwise),
  }
}

/** Hidden views give way to the first visible one. */
export function withVisibleViews(settings: Settings): Settings {
  const { pickDesktop, pickPhone } = visibleViewsIn(settings)
  return {
    ...settings,
    viewMode: pickDesktop(settings.viewMode),
    defaultView: pickDesktop(settings.defaultView),
    mobileDefaultView: pickPhone(settings.mobileDefaultView),
  }
}

interface FirstPicture {
  language: string
  parameters: Pick<PageParameters, 'view'>
  /** Handed over by the reload at midnight. */
  stashed: OpenViews
}

function readSetting(name: SettingName, language: string): unknown {
  const { key, olderKey = key, read } = settingOf(name)
  return read(readText(key) || readText(olderKey), language)
}

/** How a window is left, or looks: the calm layout has a theme of its own. Others stay as they are. */
const ofWindow: SettingName[] = [
  ...inboxFilterNames,
  'inboxTagFilter',
  'viewMode',
  'zelvoPage',
  'timelineZooms',
  'minimizedSections',
  'darkMode',
]

/** The settings with what another window has stored under the key; the same ones where that changes none of them. */
export function withOthersChoice(settings: Settings, key: string, language: string): Settings {
  const name = settingNames.find(other => settingOf(other).key === key && !ofWindow.includes(other))
  const value = name && readSetting(name, language)
  return !name || same(value, settings[name]) ? settings : withVisibleViews({ ...settings, [name]: value })
}

/** Whether a reload finds the setting as it is. The open view is never looked for. */
export const isKept = (name: SettingName, settings: Settings, language: string): boolean =>
  name === 'viewMode' || same(readSetting(name, language), settings[name])

/** Every setting, and the view with which the phone layout begins. */
export function readInitialSettings({ language, parameters, stashed }: FirstPicture) {
  const read = settingNames.map(name => [name, readSetting(name, language)])
  const stored = withVisibleViews(Object.fromEntries(read) as Settings)
  const { pickDesktop, pickPhone } = visibleViewsIn(stored)
  const viewMode = pickDesktop(parameters.view, pickDesktop(stashed.desktop, stored.defaultView))
  return { settings: { ...stored, viewMode }, mobileViewMode: pickPhone(stashed.mobile, stored.mobileDefaultView) }
}

const mineHolds: MergeRules = { prefer: () => undefined, conflict: mine => mine }

/** Stores a setting; of a map only what has changed since it was `known`. False when the store refuses. */
export function storeSetting(name: SettingName, settings: Settings, known: Partial<Settings>): boolean {
  const { key, read, write } = settingOf(name)
  const [earlier, present] = [known[name], settings[name]]
  // Another window may have changed other entries.
  const stored = isMap(earlier) && read(readText(key), '')
  const isJoined = isMap(earlier) && isMap(present) && isMap(stored)
  const text = write(isJoined ? mergeMaps(earlier, present, stored, mineHolds) : present)
  try {
    if (text === null) removeText(key)
    else writeText(key, text)
    return true
  } catch (error) {
    console.error('Error saving data:', key, error)
    return false
  }
}
