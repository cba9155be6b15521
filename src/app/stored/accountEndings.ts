import type { AccountEnding } from '../../accounts'
import { cloudSyncEnding } from '../../sync/webdav/storedConfig'

/** What goes from the device when an account leaves it, beside the plans. */
export const accountEndings: AccountEnding[] = [cloudSyncEnding]
