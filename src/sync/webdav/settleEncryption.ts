import { choosePassphrase, clearFileTierKey, hasEncryptionReady } from '../crypto/fileKey'
import { isKeyInUse, snapshotEnvelopes } from '../snapshot/encryptedFiles'
import { SyncError } from '../syncError'
import type { createFileRounds } from './fileRounds'
import type { CloudSyncConfig } from './providers'

interface EncryptionWish {
  config: CloudSyncConfig
  /** Empty when none was typed. */
  passphrase: string
  /** From now on, whoever can fetch the file can read it. */
  endsEncryption: boolean
}

/** Settles with which key the file is read and written from now on. Fails, and changes nothing, when it can't be. */
export async function settleEncryption(
  fileRounds: ReturnType<typeof createFileRounds>,
  { config, passphrase, endsEncryption }: EncryptionWish,
): Promise<void> {
  if (endsEncryption) {
    await fileRounds.run(config, { isPlain: true })
    if (!isKeyInUse()) await clearFileTierKey()
  } else if (config.encryptionEnabled && (passphrase || (config.enabled && !hasEncryptionReady()))) {
    if (!passphrase) throw new SyncError('PASSPHRASE_REQUIRED', 'No passphrase was typed.')
    const envelope = config.enabled && (await fileRounds.readEnvelope(config))
    await choosePassphrase(passphrase, [...(envelope ? [envelope] : []), ...(await snapshotEnvelopes())])
  }
}
