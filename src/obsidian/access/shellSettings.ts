import { readChoice, storeChoice } from '../../core'
import { desktopBridge, isAndroidShell, isIosShell } from '../../platform/bridges'
import { defaultDatePattern } from '../../vaultText/grammar/datePatterns'
import {
  defaultNewNotesFolder,
  type ObsidianConfig,
  shellSettingsKey,
  vaultSettingsOf,
} from '../settings/obsidianConfig'
import { pushNativeVaultSettings, readNativeVaultConfig, setNativeLaunchOnWrite } from './phoneNotes'

// What the shells and the planner tell each other about the vault.

/** A Mac launches the editor after a write unless told otherwise. */
export const launchesOnWrite = (choice: 'on' | 'off' | null) =>
  choice ? choice === 'on' : desktopBridge()?.platform === 'darwin'

export function tellShell(config: ObsidianConfig | null, launchChoice: 'on' | 'off' | null): void {
  const isOn = launchesOnWrite(launchChoice)
  if (isAndroidShell()) setNativeLaunchOnWrite(isOn)
  else desktopBridge()?.obsidian?.setLaunchOnWrite?.(isOn)
  if (!isIosShell() || !config?.enabled) return
  const { dailyNotesPath = '', dailyNotePattern = '', newNotesFolder = '' } = vaultSettingsOf(config)
  pushNativeVaultSettings(dailyNotesPath, dailyNotePattern, newNotesFolder)
}

/** On a phone the vault is chosen in the shell. */
export function phoneVaultConfig(): ObsidianConfig {
  const { folder, newNotesFolder, pattern } = readNativeVaultConfig() ?? {}
  return {
    enabled: true,
    dailyNotesPath: folder || '',
    newNotesFolder: newNotesFolder || defaultNewNotesFolder,
    dailyNotePattern: pattern || defaultDatePattern,
  }
}

/** What was changed in the Android shell's own settings since they were last read. Until then, what is typed here counts. */
export function readShellChanges(config: ObsidianConfig | null): ObsidianConfig {
  if (!isAndroidShell() || !readNativeVaultConfig()?.configured) return {}
  const told = phoneVaultConfig()
  const [text, known] = [JSON.stringify(told), readChoice(shellSettingsKey)]
  if (text === known) return {}
  storeChoice(shellSettingsKey, text)
  const before = JSON.parse(known ?? '{}')
  return Object.fromEntries(
    Object.entries(told).filter(([field, value]) => value !== before[field] && value !== config?.[field]),
  )
}
