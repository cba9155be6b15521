import i18n from 'i18next'
import { isMap } from '../../lib/isMap'
import { importRootKey, passphraseBytes } from '../../lib/sealing'
import { keyDatabase } from '../../platform/keyDatabase'
import { hasCryptography } from '../../platform/secrets'
import { allEnvelopes, getSyncPassphrase, opensWith, setSyncPassphrase } from '../../sync'
import {
  createVaultClient,
  getVaultConnection,
  isAccountPassphrase,
  readRootKey,
  type VaultConnection,
} from '../../syncServer'
import {
  decryptIntentEnvelope,
  deriveIntentEventKey,
  isSealedEvent,
  type KeyForSalt,
  WrongKeyError,
} from '../event/sealedEvents'
import { type IntentConfig, readIntentConfig } from '../intentConfig'
import { loadIntentsSaltFile, readIntentsSalt, type SaltPlace, saltPlaceOf } from './saltFile'

// The keys from which those of events are made: one for files, in whichever folder they lie, and one for the sync server.
// The browser keeps them and doesn't hand them out.

export interface IntentsKey {
  /** A new one for each key that is set up: what this one can't open, the next may. */
  id: string
  /** For another server, account or folder it is no key at all. */
  place: string
  key: CryptoKey
  /** With which it was made. Earlier versions have kept none. */
  salt?: Uint8Array
}

const keys = keyDatabase('tolvane-intents-crypto')
type Slot = 'webdav' | 'vault'

export const keyForSaltOf =
  (key: CryptoKey): KeyForSalt =>
  salt =>
    deriveIntentEventKey(key, salt)

async function load(slot: Slot, place: string): Promise<IntentsKey | null> {
  const stored = await keys.read(slot)
  return isMap(stored) && stored.place === place && stored.key instanceof CryptoKey ? (stored as never) : null
}

const store = (slot: Slot, place: string, key: CryptoKey, salt: Uint8Array) =>
  keys.write(slot, { id: crypto.randomUUID(), place, key, salt } satisfies IntentsKey)

function requireCryptography(): void {
  if (!hasCryptography()) throw new Error(i18n.t('intentLog.setup.needsHttps'))
}

// The key of event files, and of the event set in a shared folder

/** The key for the stored settings, unless others are named. */
export async function loadWebdavIntentsKey(config?: IntentConfig | null): Promise<IntentsKey | null> {
  const place = await saltPlaceOf(config === undefined ? await readIntentConfig() : config)
  return place && load('webdav', place.place)
}

export const clearWebdavIntentsKey = () => keys.remove('webdav')

/** Null when the event itself is at fault. */
async function opens(key: CryptoKey, event: unknown): Promise<boolean | null> {
  try {
    await decryptIntentEnvelope(event, keyForSaltOf(key))
    return true
  } catch (error) {
    return error instanceof WrongKeyError ? false : null
  }
}

/** Whether the key opens what was sent. Null when nothing encrypted was, but for what a `former` key opens. */
async function opensEvents(place: SaltPlace, key: CryptoKey, former?: CryptoKey): Promise<boolean | null> {
  let answer: boolean | null = null
  for await (const event of place.events()) {
    if (!isSealedEvent(event)) continue
    const isOpen = await opens(key, event)
    if (isOpen) return true
    if (isOpen === false && !(former && (await opens(former, event)))) answer = false
  }
  return answer
}

async function opensSyncFiles(passphrase: string): Promise<boolean> {
  for (const envelope of await allEnvelopes()) if (!(await opensWith(envelope, passphrase))) return false
  return true
}

const wrongPassphrase = (key: 'wrongPassphrase' | 'keepPassphrase' = 'wrongPassphrase') =>
  new WrongKeyError(i18n.t(`intentLog.setup.${key}`))

const isSameSalt = (one: Uint8Array, other: Uint8Array) => one.every((byte, at) => byte === other[at])

async function fits({ key, salt }: IntentsKey, place: SaltPlace): Promise<boolean> {
  const present = await readIntentsSalt(place)
  if (salt || !present) return Boolean(salt && present && isSameSalt(salt, present))
  for await (const event of place.events()) if (isSealedEvent(event)) return (await opens(key, event)) === true
  return false
}

/** The key for these settings, unless the folder has got another salt since it was made. */
export async function loadFittingIntentsKey(config: IntentConfig | null): Promise<IntentsKey | null> {
  const place = await saltPlaceOf(config)
  const known = place && (await load('webdav', place.place))
  // While the folder is out of reach, nobody can tell.
  return known && (await fits(known, place).catch(() => true)) ? known : null
}

/** Fails, and keeps nothing, when the passphrase is not the one that the others use. */
export async function setupWebdavIntentsKey(config: IntentConfig | null, passphrase: string): Promise<void> {
  requireCryptography()
  const place = await saltPlaceOf(config)
  if (!place) throw new Error(i18n.t('intentLog.setup.needsPlace'))
  const salt = await loadIntentsSaltFile(place)
  const key = await importRootKey(await passphraseBytes(passphrase, salt))
  const former = await load('webdav', place.place)
  const isOfEvents = await opensEvents(place, key, former?.key)
  if (isOfEvents === false) {
    throw wrongPassphrase('keepPassphrase')
  }
  // Without any events, it has to be that of the sync.
  const isOfSync = await opensSyncFiles(passphrase).catch(error => {
    if (isOfEvents) return false
    throw error
  })
  if (!isOfEvents && !isOfSync) throw wrongPassphrase()
  await store('webdav', place.place, key, salt)
  if (isOfSync) setSyncPassphrase(passphrase)
}

/** For a folder that was encrypted, or chosen, only after its events were switched on. */
export async function ensureWebdavIntentsKey(): Promise<void> {
  const passphrase = getSyncPassphrase()
  if (!passphrase || (await loadWebdavIntentsKey())) return
  await setupWebdavIntentsKey(await readIntentConfig(), passphrase).catch(error =>
    console.warn('[intent] key derivation deferred:', error.message),
  )
}

// The key of events on the sync server

type Connection = Pick<VaultConnection, 'vaultUrl' | 'vaultToken' | 'accountId'>

export const vaultPlaceOf = ({ vaultUrl, accountId }: Connection) => `${vaultUrl} ${accountId}`

class VaultIntentsSetupError extends Error {
  override readonly name = 'VaultIntentsSetupError'
  constructor(
    message: string,
    readonly code: 'NO_CONNECTION' | 'NO_VAULT_SALT',
  ) {
    super(message)
  }
}

export async function loadVaultIntentsKey(): Promise<IntentsKey | null> {
  const connection = await getVaultConnection()
  return connection && load('vault', vaultPlaceOf(connection))
}

async function openAccount() {
  requireCryptography()
  const connection = await getVaultConnection()
  if (!connection) throw new VaultIntentsSetupError('No DIDUViviva connection configured.', 'NO_CONNECTION')
  const account = { client: createVaultClient(connection), accountId: connection.accountId }
  const salt = await account.client.getSalt(account.accountId)
  if (!salt) {
    const message =
      'DIDUViviva has no encryption salt yet. Run DIDUViviva sync once to establish it, then enable vault intents.'
    throw new VaultIntentsSetupError(message, 'NO_VAULT_SALT')
  }
  return { account, salt, place: vaultPlaceOf(connection) }
}

/** Fails, and keeps nothing, when the passphrase is not that of the account. */
export async function deriveVaultIntentsKey(passphrase: string): Promise<void> {
  const { account, salt, place } = await openAccount()
  if (!(await isAccountPassphrase(account, passphrase))) throw wrongPassphrase()
  await store('vault', place, await importRootKey(await passphraseBytes(passphrase, salt)), salt)
  setSyncPassphrase(passphrase)
}

/** A device that syncs its plans with the server has the key already: it is made of the same. */
async function takeRootKey(): Promise<boolean> {
  const rootKey = await readRootKey()
  if (!rootKey) return false
  const { salt, place } = await openAccount()
  if (!isSameSalt(salt, rootKey.salt)) return false
  await store('vault', place, rootKey.key, salt)
  return true
}

type Setup = { ok: true; alreadySetUp?: true } | { ok: false; needsPassphrase: true }

export async function setupVaultIntentsKey(): Promise<Setup> {
  if (await loadVaultIntentsKey()) return { ok: true, alreadySetUp: true }
  if (await takeRootKey()) return { ok: true }
  const passphrase = getSyncPassphrase()
  if (!passphrase) return { ok: false, needsPassphrase: true }
  await deriveVaultIntentsKey(passphrase)
  return { ok: true }
}

/** Whether the key is there, or could be made now. */
export async function ensureVaultIntentsKey(): Promise<boolean> {
  try {
    return (await setupVaultIntentsKey()).ok
  } catch (error) {
    const { code, message } = error as Partial<VaultIntentsSetupError>
    console.warn('[vault-intents] key derivation deferred:', code ?? message)
    return false
  }
}
