import { hasDirectAccess, hasIcloud } from '../../platform/bridges'
import { unobservedStore } from '../../platform/localStore'
import { directAccessPlace, icloudPlace, sharedFileKeysOf } from '../sharedFile'
import { directAccessSwitch, encryptSwitch, icloudSwitch } from './switches'

/** The next person's plans must not go into this one's iCloud or folder by themselves. */
export const snapshotSyncEnding = {
  keys: [encryptSwitch, ...[icloudPlace, directAccessPlace].flatMap(sharedFileKeysOf)],
  async end() {
    if (hasIcloud()) unobservedStore.write(icloudSwitch, 'false')
    if (!hasDirectAccess()) return
    unobservedStore.write(directAccessSwitch, 'false')
    const { directAccessTransport } = await import('./directAccess/transport')
    await directAccessTransport.disconnect()
  },
}
