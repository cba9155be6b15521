/*
 * Shows the settings pages in the modal, with useSoughtBridge active while it is mounted.
 */
import { useSoughtBridge } from '../../mcp'
import { SettingsModal } from '../../settings/SettingsModal'
import { settingsPages } from './settingsPages'

export function SettingsDialog() {
  useSoughtBridge()
  return <SettingsModal pages={settingsPages} />
}
