import { observedStore as store } from '../../platform/localStore'
import { type EncryptedEnvelope, isEncryptedEnvelope } from '../crypto/fileKey'
import { readSharedFile, staysEncrypted } from '../sharedFile'
import { SyncError } from '../syncError'
import { syncFileProviders } from '../webdav/providers'
import { readCloudSyncConfig } from '../webdav/storedConfig'
import { directAccessTransport } from './directAccess/transport'
import { icloudTransport } from './icloud'
import { classifySnapshotRead } from './rules'
import type { SnapshotTransport } from './transport'

// One key serves all files of a device, so a new passphrase has to open whatever is encrypted already.

const transports: SnapshotTransport[] = [directAccessTransport, icloudTransport]
const wasEncrypted = ({ lastSyncedKey }: SnapshotTransport) => readSharedFile(store, lastSyncedKey).isEncrypted === true

export function envelopeIn(text: string | null): EncryptedEnvelope | null {
  const read = classifySnapshotRead(text)
  return read.kind === 'snapshot' && isEncryptedEnvelope(read.remote) ? read.remote : null
}

/** Undefined while nobody can tell. */
async function readEnvelope(transport: SnapshotTransport): Promise<EncryptedEnvelope | null | undefined> {
  if (!(await transport.isAvailable())) return undefined
  const text = await transport.read()
  return ['absent', 'snapshot'].includes(classifySnapshotRead(text).kind) ? envelopeIn(text) : undefined
}

/**
 * What is encrypted in the folder and in iCloud, as far as this device syncs through them. Fails while that can't be read
 * of one that was encrypted, or of the one that is about to be.
 */
export async function snapshotEnvelopes(next?: SnapshotTransport['id']): Promise<EncryptedEnvelope[]> {
  const envelopes: EncryptedEnvelope[] = []
  for (const transport of transports) {
    if (!transport.isSupported() || !(transport.isEnabled() || transport.id === next)) continue
    const envelope = await readEnvelope(transport)
    if (envelope) envelopes.push(envelope)
    if (envelope === undefined && (transport.id === next || wasEncrypted(transport))) {
      throw new SyncError('NETWORK_ERROR', `The file can't be read: ${transport.id}`)
    }
  }
  return envelopes
}

/** The file on a server of the user's own, while this device syncs with an encrypted one. */
async function webdavEnvelopes(): Promise<EncryptedEnvelope[]> {
  const config = await readCloudSyncConfig()
  const isInUse = config?.enabled && (config.encryptionEnabled || readSharedFile(store).isEncrypted)
  const answer = isInUse ? await syncFileProviders[config.provider].read(config) : null
  const envelope = answer && answer !== 'unchanged' ? envelopeIn(answer.text) : null
  return envelope ? [envelope] : []
}

/** The same with the file on a server: all that one passphrase has to open. */
export const allEnvelopes = async (next?: SnapshotTransport['id']): Promise<EncryptedEnvelope[]> => [
  ...(await snapshotEnvelopes(next)),
  ...(await webdavEnvelopes()),
]

/** Whether the folder's file or that in iCloud needs the key, also while they are out of reach. */
export const isKeyInUse = () =>
  transports.some(
    ({ isSupported, encryptsWrites, lastSyncedKey }) =>
      isSupported() && (encryptsWrites?.() || staysEncrypted(readSharedFile(store, lastSyncedKey))),
  )
