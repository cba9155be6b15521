import { i18n } from '../../core'
import { messageOf } from '../../platform/shellAnswers'
import { getSyncPassphrase, setSyncPassphrase } from '../../sync'
import { createVaultClient } from '../client/vaultClient'
import { readVaultConnection, saveVaultConnection, type VaultConnection } from '../connection'
import { resetVaultDbSyncState, underRoundLock } from '../engine/resetVaultDbSyncState'
import { codeOfError } from '../engine/waits'
import { isAccountPassphrase } from '../keys/ensureRootKey'
import { forgetDbRootKey, noteRootKey } from '../keys/heldRootKey'
import type { SyncFailure } from '../page/serverSync'
import { testVaultConnection } from './testVaultConnection'

/** Notes all that opens the present server, and answers the function that puts it back. */
async function noteAccess(): Promise<() => Promise<void>> {
  const connection = await readVaultConnection()
  const passphrase = getSyncPassphrase()
  const putKeyBack = await noteRootKey()
  return async () => {
    setSyncPassphrase(passphrase ?? '')
    await putKeyBack()
    await saveVaultConnection(connection)
  }
}

export interface ConnectionWish {
  /** Null switches the sync off. */
  connection: VaultConnection | null
  /** Empty when none was typed. */
  passphrase: string
}

/** Asks the new server, and changes nothing: until that works, this device keeps all that it knows of the former one. */
async function tryConnection(connection: VaultConnection, passphrase: string): Promise<SyncFailure | null> {
  const { ok, message } = await testVaultConnection(connection)
  if (!ok) return { message, code: null }
  const account = { client: createVaultClient(connection), accountId: connection.accountId }
  const isRight = await isAccountPassphrase(account, passphrase)
  return isRight ? null : { message: i18n.t('sync.vaultTest.otherPassphrase'), code: 'KEY_MISMATCH' }
}

const failureOf = (error: unknown): SyncFailure => ({ message: messageOf(error), code: codeOfError(error) })

/** Tries a passphrase on a server before anything is sealed with it. Answers why it can't count. */
export const tryPassphrase = (connection: VaultConnection, passphrase: string): Promise<SyncFailure | null> =>
  tryConnection(connection, passphrase).catch(failureOf)

/** Takes another connection, which the first round has to prove. Answers why not; then the former one holds. */
export async function saveConnection(
  { connection, passphrase }: ConnectionWish,
  vaultBootstrapSync: () => Promise<SyncFailure | null>,
): Promise<SyncFailure | null> {
  const refusal = connection && (await tryPassphrase(connection, passphrase || (getSyncPassphrase() ?? '')))
  if (refusal) return refusal
  const goBack = await underRoundLock(noteAccess)

  /** No round of any window meets the new server with what it knows of the former one. */
  async function move() {
    await resetVaultDbSyncState(async () => {
      if (passphrase) setSyncPassphrase(passphrase)
      await forgetDbRootKey()
      await saveVaultConnection(connection)
    })
    return connection && vaultBootstrapSync()
  }
  const failure = await move().catch(failureOf)
  if (failure) await resetVaultDbSyncState(goBack)
  return failure
}
