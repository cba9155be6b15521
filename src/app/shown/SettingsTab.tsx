import { PhoneSettings } from '../../settings/phone/PhoneSettings'
import { settingsPages } from './settingsPages'

export const SettingsTab = () => <PhoneSettings pages={settingsPages} />
