import { deleteDatabase } from '../platform/deleteDatabase'
import {
  directAccessIntentsKey,
  icloudIntentsKey,
  intentConfigKey,
  vaultCursorKey,
  vaultIntentsConfigKey,
} from './intentConfig'
import { intentLogKey } from './log/activityLog'

/** The next person must not get this one's tasks from the sibling apps, nor read their titles. */
export const intentsEnding = {
  keys: [
    intentConfigKey,
    vaultIntentsConfigKey,
    icloudIntentsKey,
    directAccessIntentsKey,
    intentLogKey,
    'tolvane-intent-cursor',
    'tolvane-intent-gc-last-run',
    vaultCursorKey,
    'tolvane-db-intent-cursor-place',
    'tolvane-db-intent-retries',
    'tolvane-direct-access-intent-cursor',
    'tolvane-direct-access-intent-ledger',
    'tolvane-intents-untold',
  ],
  async end() {
    for (const name of ['crypto', 'outbox', 'handled']) await deleteDatabase(`tolvane-intents-${name}`)
  },
}
