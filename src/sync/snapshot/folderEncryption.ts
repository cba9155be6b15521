import type { TFunction } from 'i18next'
import { isMap } from '../../lib/isMap'
import { observedStore as store } from '../../platform/localStore'
import { messageOf } from '../../platform/shellAnswers'
import { withoutLogins } from '../calendarLogins'
import { choosePassphrase, decryptData, getSyncPassphrase, hasEncryptionReady } from '../crypto/fileKey'
import { lacksWatchword, withWatchwords } from '../crypto/watchwords'
import type { SyncFile } from '../roundSteps'
import { directAccessPlace, readSharedFile, type SharedFile, writeSharedFile } from '../sharedFile'
import { underSharedFileLock } from '../sharedFileLock'
import { codeOf } from '../syncError'
import { isFileEncryptionOn } from '../webdav/storedConfig'
import type { DirectAccessTransport } from './directAccess/transport'
import { allEnvelopes, envelopeIn, isKeyInUse } from './encryptedFiles'
import { classifySnapshotRead } from './rules'

// The switch says what this device wants, the file in the folder what holds. These two steps bring them together.

export const isKeyAtHand = () => hasEncryptionReady() || getSyncPassphrase() !== null

/** Once no file is encrypted any more, the user chooses a passphrase anew: the former one may be forgotten. */
export const isKeySettled = () => isKeyAtHand() && (isFileEncryptionOn() || isKeyInUse())

interface NewPassphrase {
  passphrase: string
  confirm: string
  transport: Pick<DirectAccessTransport, 'setEncryptsWrites'>
  /** Answers why the passphrase can't count elsewhere. */
  tryPassphrase(passphrase: string): Promise<string | null>
  t: TFunction
}

/** Encrypts the folder's file from now on. `error` is null when no passphrase was typed. */
export async function enableDirectAccessEncryption({
  passphrase,
  confirm,
  transport,
  tryPassphrase,
  t,
}: NewPassphrase): Promise<{ ok: true } | { ok: false; error: string | null }> {
  const chosen = passphrase.trim()
  if (!chosen) return { ok: false, error: null }
  if (confirm.trim() !== chosen) return { ok: false, error: t('sync.form.passphraseMismatch') }
  const refusal = await tryPassphrase(chosen)
  if (refusal) return { ok: false, error: refusal }
  try {
    await choosePassphrase(chosen, await allEnvelopes('direct-access'))
  } catch (error) {
    return { ok: false, error: t(`sync.errors.${codeOf(error)}`) }
  }
  transport.setEncryptsWrites(true)
  return { ok: true }
}

export interface RemovedEncryption {
  outcome: 'removed' | 'already-plaintext' | 'needs-key' | 'unavailable' | 'write-failed' | 'no-file'
  detail?: string
}

type PlainTransport = Pick<DirectAccessTransport, 'isAvailable' | 'read' | 'write' | 'setEncryptsWrites'>

const memory = () => readSharedFile(store, directAccessPlace)
const remember = (change: Partial<SharedFile>) => writeSharedFile(store, { ...memory(), ...change }, directAccessPlace)

function endEncryption(transport: PlainTransport): void {
  transport.setEncryptsWrites(false)
  remember({ isEncrypted: false, watchword: '' })
}

async function writePlain(transport: PlainTransport): Promise<RemovedEncryption> {
  if (!(await transport.isAvailable())) return { outcome: 'unavailable' }
  const text = await transport.read()
  const read = classifySnapshotRead(text)
  if (read.kind === 'absent') return { outcome: 'no-file' }
  if (read.kind === 'error') return { outcome: 'unavailable', detail: read.error }
  if (read.kind !== 'snapshot') return { outcome: 'unavailable', detail: read.kind }
  const envelope = envelopeIn(text)
  // Others go by the word that was in the encrypted file. A plain one without it, they would encrypt again.
  if (!envelope && !lacksWatchword(memory(), read.remote as SyncFile)) {
    endEncryption(transport)
    return { outcome: 'already-plaintext' }
  }
  let file = read.remote
  try {
    if (envelope) file = await decryptData(envelope)
  } catch (error) {
    return { outcome: 'needs-key', detail: messageOf(error) }
  }
  if (!isMap(file) || !isMap(file.data)) {
    return { outcome: 'needs-key', detail: 'the envelope did not open to a snapshot' }
  }
  // A phone may have slept meanwhile, and another device written.
  if ((await transport.read()) !== text) return writePlain(transport)
  const plain = withWatchwords({ ...(file as unknown as SyncFile), data: withoutLogins(file.data) }, memory(), false)
  // Others may read the text also when it counts as refused.
  remember({ watchword: '' })
  if (!(await transport.write(JSON.stringify(plain)))) {
    console.error('[direct-access] remove encryption: write failed')
    return { outcome: 'write-failed' }
  }
  endEncryption(transport)
  return { outcome: 'removed' }
}

/** From now on, whoever can read the folder can read the file. */
export const removeDirectAccessEncryption = (transport: PlainTransport) =>
  underSharedFileLock(() => writePlain(transport))
