import type { TFunction } from 'i18next'
import { useCallback, useLayoutEffect, useMemo, useState } from 'react'
import {
  type DesktopView,
  firstVisibleView,
  jsonSlice,
  memberSetter,
  type PhoneView,
  pageParameters,
  phoneViews,
  readMidnightViews,
  type SharedSetter,
  storeWaitingChoices,
  textSlice,
  useCommands,
  useHasWaitingChoices,
  useSharedState,
  type ViewScope,
  withGatedViewsHidden,
  withTimelineZoom,
  withViewHidden,
} from '../core'
import { normalizeCardSize } from '../goals'
import { desktopBridge } from '../platform/bridges'
import { observeOtherWindows, readText, writeText } from '../platform/localStore'
import { isTrayWindow } from '../platform/trayWindow'
import { type BucketConfig, normalizeBucketConfig, withBucketChanges } from '../routines'
import { formatClock12, normalizeFollowUpTag, retranslateTemplate, translatedNoteTemplate } from '../tasks'
import {
  inboxFilterNames,
  isKept,
  otherNames,
  readInitialSettings,
  type SettingName,
  type Settings,
  settingNames,
  storeSetting,
  withOthersChoice,
  withVisibleViews,
} from './settings'

/** Which of the built-in templates was written last: it need not be that of the present language. */
const templateDefaultKey = 'dar-adarave-daily-note-default'

type ZoomedView = Parameters<typeof withTimelineZoom>[1]
type Setters<Name extends SettingName> = { [Own in Name as `set${Capitalize<Own>}`]: SharedSetter<Settings[Own]> }

const makeSetters = <Name extends SettingName>(state: SharedSetter<Settings>, names: readonly Name[]) =>
  Object.fromEntries(
    names.map(name => [`set${name[0]?.toUpperCase()}${name.slice(1)}`, memberSetter(state, name)]),
  ) as unknown as Setters<Name>

const pick = <Name extends SettingName>(settings: Settings, names: readonly Name[]) =>
  Object.fromEntries(names.map(name => [name, settings[name]])) as Pick<Settings, Name>

/** A desktop shell shows these itself. */
const shownByShell: SettingName[] = ['darkMode', 'use24HourClock', 'calendarFilter']

interface SettingsInput {
  t: TFunction
  language: string
}

/** The settings of the main component with their setters, and the notes and headings that belong to them. */
export function useSettings({ t, language }: SettingsInput) {
  const [first] = useState(() =>
    readInitialSettings({ language, parameters: pageParameters, stashed: readMidnightViews(new Date()) }),
  )
  const [settings, setSettings] = useSharedState(first.settings)
  const [hasUnsavedSettings, setUnsaved] = useSharedState(false)
  const hasWaitingChoices = useHasWaitingChoices()
  const [phoneView, setMobileViewMode] = useSharedState(first.mobileViewMode)
  const [bucketConfig, setBucketConfig] = useSharedState<BucketConfig>(() => normalizeBucketConfig(null))
  const translatedTemplate = useMemo(() => translatedNoteTemplate(t), [t])
  const [dailyNoteTemplate, setDailyNoteTemplate] = useSharedState(translatedTemplate)
  const [setters] = useState(() => makeSetters(setSettings, otherNames))
  const [inboxSetters] = useState(() => makeSetters(setSettings, inboxFilterNames))
  const [memory] = useState(() => ({
    stored: {} as Partial<Settings>,
    template: translatedTemplate,
    /** In the language before this one, be it that of the last start. */
    formerTemplate: readText(templateDefaultKey) ?? translatedTemplate,
  }))

  const { storeSettings, follow } = useCommands({
    storeSettings() {
      storeWaitingChoices()
      const changed = settingNames.filter(name => settings[name] !== memory.stored[name])
      const refused = changed.filter(name => !storeSetting(name, settings, memory.stored))
      // The tray only follows the main window, which has told the shell already.
      if (!isTrayWindow() && shownByShell.some(name => name in memory.stored && changed.includes(name)))
        desktopBridge()?.notifyDataChanged?.()
      // What the store refuses is tried again.
      memory.stored = { ...settings, ...pick(memory.stored as Settings, refused) }
      setUnsaved(refused.some(name => !isKept(name, settings, language)))
    },
    /** Else a feature that was switched on elsewhere would miss what is done here. */
    follow: ({ key }: { key: string }) => setSettings(all => withOthersChoice(all, key, language)),
  })
  useLayoutEffect(storeSettings, [settings, storeSettings])
  useLayoutEffect(() => observeOtherWindows(follow), [follow])

  // A template that nobody has edited follows the language.
  useLayoutEffect(() => {
    if (memory.template !== translatedTemplate) memory.formerTemplate = memory.template
    memory.template = translatedTemplate
    setDailyNoteTemplate(text => retranslateTemplate(text, memory.formerTemplate, translatedTemplate))
    try {
      writeText(templateDefaultKey, translatedTemplate)
    } catch {
      // With a full store, the next start takes the template for one of the user's own.
    }
  }, [translatedTemplate, setDailyNoteTemplate, memory])

  // Views of features that are off count as hidden, but are not stored so.
  const { hiddenViews: storedHiddenViews, ruzaEnabled, use24HourClock } = settings
  const hiddenViews = useMemo(
    () => withGatedViewsHidden(storedHiddenViews, { ruzaEnabled }),
    [storedHiddenViews, ruzaEnabled],
  )
  const mobileViewMode = hiddenViews.mobile.includes(phoneView)
    ? firstVisibleView(phoneViews, hiddenViews.mobile)
    : phoneView

  /** "HH:MM" in the user's clock; nothing without a time. The hour and its half of the day stay on one line. */
  const formatTime = useCallback(
    (time: string | null | undefined) =>
      !time || use24HourClock ? (time ?? '') : formatClock12(time).replace(' ', '\u00a0'),
    [use24HourClock],
  )

  const commands = useCommands({
    setViewHidden: (scope: ViewScope, view: DesktopView | PhoneView, hide: boolean) =>
      setSettings(all =>
        withVisibleViews({ ...all, hiddenViews: withViewHidden(all.hiddenViews, scope, view, hide, all) }),
      ),
    setTimelineZoom: (view: ZoomedView, factor: number) =>
      setters.setTimelineZooms(zooms => withTimelineZoom(zooms, view, factor)),
    setSpaceCardSize: (size: string) => setters.setSpaceCardSize(normalizeCardSize(size)),
    setFollowUpTag: (tag: string) => setters.setFollowUpTag(normalizeFollowUpTag(tag)),
    updateBucketConfig: (changes: Partial<BucketConfig>) =>
      setBucketConfig(config => withBucketChanges(config, changes, new Date())),
  })

  const shown = useMemo(
    () => ({
      ...pick(settings, otherNames),
      storedInboxFilters: { ...pick(settings, inboxFilterNames), ...inboxSetters },
    }),
    [settings, inboxSetters],
  )

  return {
    ...shown,
    ...setters,
    hiddenViews,
    mobileViewMode,
    setMobileViewMode,
    bucketConfig,
    dailyNoteTemplate,
    setDailyNoteTemplate,
    formatTime,
    /** The store has no room for a setting: a reload would take it back. */
    hasUnsavedSettings: hasUnsavedSettings || hasWaitingChoices,
    storeSettings,
    ...commands,
    /** Settings that travel to other devices. They are stored like all others. */
    sentSettings: [
      jsonSlice('minimizedSections', setters.setMinimizedSections),
      jsonSlice('dar-adarave-use-24h-clock', setters.setUse24HourClock),
    ],
    // What the user has written.
    slices: [
      jsonSlice('dar-adarave-bucket-config', setBucketConfig, { complete: normalizeBucketConfig }),
      {
        ...textSlice('dar-adarave-daily-note-template', setDailyNoteTemplate),
        load: (text: string) => setDailyNoteTemplate(retranslateTemplate(text, memory.formerTemplate, memory.template)),
        deviceOnly: true,
      },
    ],
  }
}
