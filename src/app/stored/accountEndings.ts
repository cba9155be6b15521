import type { AccountEnding } from '../../accounts'
import { automaticBackupsEnding, folderBackupEnding } from '../../backup/accountEndings'
import { calendarsEnding } from '../../calendars/feeds/calendarsEnding'
import { householdEnding } from '../../household/ending'
import { intentsEnding } from '../../intents/intentsEnding'
import { snapshotSyncEnding } from '../../sync/snapshot/ending'
import { cloudSyncEnding } from '../../sync/webdav/storedConfig'
import { syncServerEnding } from '../../syncServer/syncServerEnding'
import { trmnlEnding } from '../../trmnl'

/** What goes from the device when an account leaves it, beside the plans. */
export const accountEndings: AccountEnding[] = [
  cloudSyncEnding,
  snapshotSyncEnding,
  syncServerEnding,
  automaticBackupsEnding,
  folderBackupEnding,
  calendarsEnding,
  householdEnding,
  intentsEnding,
  trmnlEnding,
]
