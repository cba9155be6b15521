/*
 * Hands the same settings pages to the phone screen, with useSoughtBridge active meanwhile.
 */
import { useSoughtBridge } from '../../mcp'
import { PhoneSettings } from '../../settings/phone/PhoneSettings'
import { settingsPages } from './settingsPages'

export function SettingsTab() {
  useSoughtBridge()
  return <PhoneSettings pages={settingsPages} />
}
