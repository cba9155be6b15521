import { i18n } from '../../core'
import { messageOf } from '../../platform/shellAnswers'
import { getSyncPassphrase, setSyncPassphrase } from '../../sync'
import { createVaultClient } from '../client/vaultClient'
import { readVaultConnection, saveVaultConnection, type VaultConnection } from '../connection'
import { resetVaultDbSyncState } from '../engine/resetVaultDbSyncState'
import { codeOfError } from '../engine/waits'
import { isAccountPassphrase } from '../keys/ensureRootKey'
import { forgetDbRootKey } from '../keys/heldRootKey'
import type { SyncFailure } from '../page/serverSync'
import { testVaultConnection } from './testVaultConnection'

/** No round of any window meets the new server with what it knows of the former one. */
const replaceConnection = (connection: VaultConnection | null) =>
  resetVaultDbSyncState(async () => {
    await forgetDbRootKey()
    await saveVaultConnection(connection)
  })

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

/** Tries a passphrase on a server before anything is sealed with it. Answers why it can't count. */
export const tryPassphrase = (connection: VaultConnection, passphrase: string): Promise<SyncFailure | null> =>
  tryConnection(connection, passphrase).catch(error => ({ message: messageOf(error), code: codeOfError(error) }))

/** Takes another connection, which the first round has to prove. Answers why not; then the former one holds. */
export async function saveConnection(
  { connection, passphrase }: ConnectionWish,
  vaultBootstrapSync: () => Promise<SyncFailure | null>,
): Promise<SyncFailure | null> {
  const before = await readVaultConnection()
  try {
    const refusal = connection && (await tryConnection(connection, passphrase || (getSyncPassphrase() ?? '')))
    if (refusal) return refusal
    if (passphrase) setSyncPassphrase(passphrase)
    await replaceConnection(connection)
    const failure = connection && (await vaultBootstrapSync())
    if (failure) await replaceConnection(before)
    return failure
  } catch (error) {
    return { message: messageOf(error), code: codeOfError(error) }
  }
}
