/*
 * Tries a connection by asking the server for the account's salt, and answers with a code and a
 * translated message. Empty fields and blocked private addresses are refused before a client is
 * created; a failed request goes through `refusalOf`, which sorts it by status.
 */
import { i18n } from '../../core'
import { checkPrivateAddress } from '../../sync'
import { createVaultClient } from '../client/vaultClient'
import type { VaultConnection } from '../connection'

type VaultTestCode =
  | 'BAD_INPUT'
  | 'BLOCKED_PRIVATE_ADDRESS'
  | 'NETWORK'
  | 'SUCCESS'
  | 'SALT_NOT_ESTABLISHED'
  | 'AUTH_FAILURE'
  | 'FORBIDDEN'
  | 'SERVER_ERROR'

interface VaultTest {
  ok: boolean
  code: VaultTestCode
  message: string
  /** The status of the server's refusal. */
  status?: number
  /** Whether the user may allow an address that the desktop shell keeps the page from. */
  canGrant?: boolean
  origin?: string
}

/**
 * An error without a numeric status counts as no answer from a server. 401 points to the token and
 * 403 to the account. The rest share one code and differ in the message: 502 gives `serverError`,
 * 418 gives `rejected`.
 */
function refusalOf(status: unknown): VaultTest {
  if (typeof status !== 'number') {
    return { ok: false, code: 'NETWORK', message: i18n.t('sync.form.vaultUnreachableSimple') }
  }
  if (status === 401) return { ok: false, code: 'AUTH_FAILURE', message: i18n.t('sync.vaultTest.tokenRefused'), status }
  if (status === 403) {
    const message = i18n.t('sync.vaultTest.accountRefused')
    return { ok: false, code: 'FORBIDDEN', message, status }
  }
  const message = i18n.t(status >= 500 ? 'sync.vaultTest.serverError' : 'sync.vaultTest.rejected', { status })
  return { ok: false, code: 'SERVER_ERROR', message, status }
}

/** Whether the server answers this device. Changes nothing, there or here. */
export async function testVaultConnection(
  { vaultUrl, vaultToken, accountId }: Omit<VaultConnection, 'enabled'>,
  createClient = createVaultClient,
): Promise<VaultTest> {
  // Trimming comes first, so an account of one space counts as missing.
  const [url, token, account] = [vaultUrl.trim(), vaultToken.trim(), accountId.trim()]
  if (!url || !token || !account) {
    return { ok: false, code: 'BAD_INPUT', message: i18n.t('sync.vaultTest.fieldsMissing') }
  }
  const blocked = await checkPrivateAddress(url)
  if (blocked) {
    const refusal = blocked.canGrant ? 'sync.vaultTest.needsPermission' : 'sync.form.reservedAddressRefused'
    const message = i18n.t(refusal, { origin: blocked.origin })
    // Spreading `blocked` hands on `canGrant` and `origin`, which the form needs to ask for
    // permission.
    return { ok: false, code: 'BLOCKED_PRIVATE_ADDRESS', message, ...blocked }
  }
  try {
    const salt = await createClient({ vaultUrl: url, vaultToken: token }).getSalt(account)
    // An account without a salt is reachable too, so both outcomes are ok and only the code and
    // message differ.
    if (salt) return { ok: true, code: 'SUCCESS', message: i18n.t('sync.vaultTest.connected') }
    const message = i18n.t('sync.vaultTest.connectedFirst')
    return { ok: true, code: 'SALT_NOT_ESTABLISHED', message }
  } catch (error) {
    return refusalOf((error as { status?: unknown }).status)
  }
}
