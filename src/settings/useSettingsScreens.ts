import { useCommands, useHandedState, useSharedState, useWatchableState } from '../core'

const sections = [
  'cloudSync',
  'calSync',
  'multiUser',
  'ai',
  'obsidian',
  'trmnl',
  'todoist',
  'localIntegrations',
  'intent',
  'automationIntents',
] as const
export type SettingsSectionKey = (typeof sections)[number]

export type MobileSettingsView =
  | 'main'
  | 'app'
  | 'notifications'
  | 'backups'
  | 'ai'
  | 'cloudsync'
  | 'obsidian'
  | 'intent'
  | 'frames'
  | 'habits'
  | 'routines'
  | 'multiUser'
  | 'todoist'
  | 'localIntegrations'

/** Which settings are open: the dialog, its sections, the phone's page. Not stored, but kept from one visit to the next. */
export function useSettingsScreens() {
  // Opening them draws only them.
  const [showSettings, setShowSettings] = useWatchableState(false)
  const [mobileSettingsView, setMobileSettingsView] = useHandedState<MobileSettingsView>('settingsPage', 'main')
  /** The phone's tab that has led to that page, and to which Back leads from it. */
  const [settingsOpener, setSettingsOpener] = useSharedState<'tolvane' | 'inbox' | null>(null)
  const [collapsedSettings, setCollapsedSettings] = useSharedState(
    () => Object.fromEntries(sections.map(key => [key, true])) as Record<SettingsSectionKey, boolean>,
  )
  const commands = useCommands({
    toggleSettingsSection: (key: SettingsSectionKey) =>
      setCollapsedSettings(collapsed => ({ ...collapsed, [key]: !collapsed[key] })),
    openSettingsSection(key: SettingsSectionKey) {
      setCollapsedSettings(collapsed => ({ ...collapsed, [key]: false }))
      setShowSettings(true)
    },
  })
  return {
    showSettings,
    setShowSettings,
    mobileSettingsView,
    setMobileSettingsView,
    settingsOpener,
    setSettingsOpener,
    collapsedSettings,
    ...commands,
  }
}
