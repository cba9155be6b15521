import { desktopBridge, phoneVault } from '../platform/bridges'
import { keyDatabase } from '../platform/keyDatabase'
import { copiesKey, deliveryKey, observationMarkKey, pairingMetaKey, sentKey, standingKey } from './bridge/pairingMeta'
import { notesSentKey } from './linked/notesSent'
import { clearAgreement } from './pass/agreement'
import {
  agreementTurnKey,
  completionDatesKey,
  launchOnWriteKey,
  leftFolderKey,
  obsidianConfigKey,
  obsidianLastSyncedKey,
  shellSettingsKey,
  vaultChoiceKey,
} from './settings/obsidianConfig'
import { unseenNotesKey } from './unseenNotes'
import { vaultPersonKey } from './vaultPerson'
import { waitingKey } from './waitingList'

/** The next account has notes of its own. What still waits for this vault stays for whoever comes back to it. */
export const obsidianEnding = {
  kept: [waitingKey, unseenNotesKey, notesSentKey],
  keys: [
    agreementTurnKey,
    vaultPersonKey,
    vaultChoiceKey,
    leftFolderKey,
    shellSettingsKey,
    pairingMetaKey,
    observationMarkKey,
    copiesKey,
    sentKey,
    standingKey,
    deliveryKey,
    obsidianConfigKey,
    obsidianLastSyncedKey,
    launchOnWriteKey,
    completionDatesKey,
    `${completionDatesKey}-updated-at`,
  ],
  async end() {
    // A shell that still had it would switch it on again.
    phoneVault()?.clearVault?.()
    await desktopBridge()?.obsidian?.disconnect?.()
    await keyDatabase('tolvane-obsidian', 'handles').remove('vault')
    await clearAgreement()
  },
}
