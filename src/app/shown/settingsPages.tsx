import type { SettingsPage } from '../../settings/settingsPage'

/** What features add to the settings, in the order in which it stands there. */
export const settingsPages: SettingsPage[] = []
