import { SettingsModal } from '../../settings/SettingsModal'
import { settingsPages } from './settingsPages'

export const SettingsDialog = () => <SettingsModal pages={settingsPages} />
