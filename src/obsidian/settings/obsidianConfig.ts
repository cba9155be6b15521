import { flag, record, text, type ValueOf } from '../../lib/recordKinds'
import type { TextStore } from '../../platform/textStore'
import { defaultDatePattern } from '../../vaultText/grammar/datePatterns'
import type { LineFormat } from '../../vaultText/grammar/lineMetadata'
import type { VaultSettings } from '../access/noteFiles'

export const obsidianConfigKey = 'dar-adarave-obsidian-config'
export const completionDatesKey = 'dar-adarave-obsidian-completion-dates'
export const launchOnWriteKey = 'dar-adarave-obsidian-launch-on-write'
/** Names the last change of the agreement: a window whose own it isn't reads it anew. */
export const agreementTurnKey = 'tolvane-vault-agreement'
/** Stands from when the user shows a folder until its notes are known: "shared" or "own", as the planner is. */
export const vaultChoiceKey = 'tolvane-vault-choice'
/** The folder for daily notes whose tasks are yet to go (`leftFolder.ts`). */
export const leftFolderKey = 'tolvane-vault-left-folder'
/** What the Android shell's own settings last said. */
export const shellSettingsKey = 'tolvane-vault-shell-settings'
export const tasksPluginKey = 'dar-adarave-obsidian-tasks-plugin'
/** How dates stand on lines: the vault's plugin for tasks has signs of its own. */
export const dateFormatOf = (store: Pick<TextStore, 'read'>): LineFormat =>
  store.read(tasksPluginKey) === 'true' ? 'tasks' : 'dataview'
export const obsidianLastSyncedKey = 'dar-adarave-obsidian-last-synced'

export const obsidianConfigKind = record({
  enabled: flag,
  /** The name of the folder that the user has shown. */
  vaultName: text,
  dailyNotesPath: text,
  newNotesFolder: text,
  dailyNotePattern: text,
  taskHeading: text,
  completionLogEnabled: flag,
  completionLogHeading: text,
  /** The user has changed something here of which the vault's plugin has not been told yet. */
  isUntold: flag,
})
export interface ObsidianConfig extends ValueOf<typeof obsidianConfigKind> {
  [field: string]: unknown
}

export const defaultNewNotesFolder = 'Tolvane'

export const vaultSettingsOf = (config: ObsidianConfig | null): VaultSettings => ({
  dailyNotesPath: config?.dailyNotesPath ?? '',
  dailyNotePattern: config?.dailyNotePattern || defaultDatePattern,
  newNotesFolder: config?.newNotesFolder ?? defaultNewNotesFolder,
})
