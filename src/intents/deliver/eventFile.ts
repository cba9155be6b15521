/*
 * Writes each queued event as one JSON file into a folder, on a WebDAV server or in iCloud. Each
 * way first checks that it can be used and settles on a key or none, then both go through the same
 * write step, whose answer returns to the outbox.
 */
import { intentFileName } from '../event/eventIds'
import type { EventFolder } from '../folders/eventFolder'
import { openIcloudFolder } from '../folders/icloudFolder'
import { openWebdavFolder } from '../folders/webdavFolder'
import { hasWebdavLogin, readIntentConfig } from '../intentConfig'
import { type IntentsKey, loadWebdavIntentsKey } from '../keys/intentKeys'
import { type Delivery, keyNotReady, notInReach } from './delivery'
import { buildEnvelope } from './envelope'
import { isIcloudIntentsActive } from './intentTargets'
import type { QueuedIntent } from './outbox'

async function write(folder: EventFolder, intent: QueuedIntent, key: IntentsKey | null): Promise<Delivery> {
  const event = await buildEnvelope(intent, key)
  // The name comes from the event as built, not from the intent. A seal is kept for later
  // attempts, so within one page they arrive at the same file name.
  return folder.write(intentFileName(event), JSON.stringify(event))
}

export async function deliverIntentToWebdav(intent: QueuedIntent): Promise<Delivery> {
  const config = await readIntentConfig()
  // Permanent, so the outbox gives this way up at once instead of waiting for a server to be set.
  if (!config?.webdavUrl) return { status: 'permanent', error: 'no server' }
  // The browser can lose the key to the password: it is typed again then.
  if (!hasWebdavLogin(config)) return notInReach
  // Null can mean that encryption is off or that the key is missing, so the next line asks
  // encryptionEnabled again before it writes.
  const key = config.encryptionEnabled ? await loadWebdavIntentsKey() : null
  return config.encryptionEnabled && !key ? keyNotReady : write(openWebdavFolder(config), intent, key)
}

/** Always plain: no app of the family reads others there. */
export const deliverIntentToIcloud = async (intent: QueuedIntent): Promise<Delivery> =>
  isIcloudIntentsActive() ? write(openIcloudFolder(await readIntentConfig()), intent, null) : notInReach
