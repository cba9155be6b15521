import { importRootKey, passphraseBytes, randomBytes } from '../../lib/sealing'
import { readText, writeText } from '../../platform/localStore'
import { hasCryptography } from '../../platform/secrets'
import { getSyncPassphrase, setSyncPassphrase } from '../../sync'
import type { VaultClient, VaultRow } from '../client/vaultClient'
import { VaultError } from '../client/vaultError'
import { forgetDbRootKey, heldRootKey, holdRootKey } from './heldRootKey'
import { type Account, opensKeyCheck, readKeyCheck, writeKeyCheck } from './keyCheck'
import { type RootKey, readRootKey, storeRootKey } from './rootKeySlot'

const saltLength = 16

/** Names the key check that the device's cursor goes with. Another one means that the server has begun anew since. */
const knownCheckKey = 'tolvane-vault-db-sync-key-check'

interface Options extends Account {
  /** Whether this device has read from the server before. */
  hasCursor: boolean
  /** Forgets all that device and server have agreed on, so that the next round is as their first one. */
  startOver(): Promise<unknown>
}

interface FoundKey {
  rootKey: RootKey
  /** The bytes of a key that was made just now, and isn't stored yet. */
  rootBytes?: Uint8Array<ArrayBuffer>
}

let checkedBy: VaultClient | null = null

/** A server that has lost its data gets the salt back from the first device that comes by. */
async function keepsSalt({ client, accountId }: Account, salt: RootKey['salt']): Promise<boolean> {
  const kept = await client.putSalt(accountId, salt)
  return kept.every((byte, at) => byte === salt[at])
}

/** The key that this device has, unless the account has got another one. */
async function findKey(account: Account, check: VaultRow | null): Promise<FoundKey | null> {
  // The stored key first: another window may have replaced it.
  const rootKey = (await readRootKey()) ?? heldRootKey()
  if (!rootKey) return null
  const fits = check ? await opensKeyCheck(check, rootKey.key) : await keepsSalt(account, rootKey.salt)
  if (fits) return { rootKey }
  await forgetDbRootKey()
  return null
}

async function makeKey({ client, accountId }: Account, passphrase: string | null): Promise<FoundKey> {
  if (!passphrase) {
    const message = 'Encryption passphrase not available. Please enter your sync passphrase.'
    throw new VaultError('PASSPHRASE_REQUIRED', message)
  }
  const salt = (await client.getSalt(accountId)) ?? (await client.putSalt(accountId, randomBytes(saltLength)))
  const rootBytes = await passphraseBytes(passphrase, salt)
  return { rootBytes, rootKey: { key: await importRootKey(rootBytes), salt } }
}

async function refuseKey(passphrase: string | null): Promise<never> {
  await forgetDbRootKey()
  // Unless another passphrase was typed meanwhile.
  if (getSyncPassphrase() === passphrase) setSyncPassphrase('')
  throw new VaultError('KEY_MISMATCH', "This sync passphrase doesn't match this account's existing data.")
}

/** Makes sure that this device has the account's key. Nothing may be read or written before. */
export async function ensureRootKey({ hasCursor, startOver, ...account }: Options): Promise<void> {
  if (checkedBy === account.client && heldRootKey()) return
  if (!hasCryptography()) {
    throw new VaultError('ENCRYPTION_UNAVAILABLE', 'This browser encrypts only on pages that are served over HTTPS.')
  }
  const passphrase = getSyncPassphrase()
  const written = await readKeyCheck(account)
  const { rootKey, rootBytes } = (await findKey(account, written)) ?? (await makeKey(account, passphrase))
  const check = written ?? (await writeKeyCheck(account, rootKey.key))
  if (!(await opensKeyCheck(check, rootKey.key))) return refuseKey(passphrase)

  if (hasCursor && readText(knownCheckKey) !== String(check.seq)) await startOver()
  writeText(knownCheckKey, String(check.seq))
  if (rootBytes) await storeRootKey(rootBytes, rootKey)
  holdRootKey(rootKey)
  checkedBy = account.client
}

/** Whether the passphrase is that of the account. Without any data there, each is. Nothing is remembered. */
export async function isAccountPassphrase(account: Account, passphrase: string): Promise<boolean> {
  const check = await readKeyCheck(account)
  if (!check) return true
  const { rootKey } = await makeKey(account, passphrase)
  return opensKeyCheck(check, rootKey.key)
}
