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

function refusalOf(status: unknown): VaultTest {
  if (typeof status !== 'number') {
    return { ok: false, code: 'NETWORK', message: 'Could not reach the vault at this URL.' }
  }
  if (status === 401) return { ok: false, code: 'AUTH_FAILURE', message: 'Device token is incorrect.', status }
  if (status === 403) {
    const message = 'Account ID not found or not permitted for this token.'
    return { ok: false, code: 'FORBIDDEN', message, status }
  }
  const message =
    status >= 500
      ? `The vault returned a server error (${status}). It may be misconfigured or need updating.`
      : `The vault rejected the request (status ${status}).`
  return { ok: false, code: 'SERVER_ERROR', message, status }
}

/** Whether the server answers this device. Changes nothing, there or here. */
export async function testVaultConnection(
  { vaultUrl, vaultToken, accountId }: Omit<VaultConnection, 'enabled'>,
  createClient = createVaultClient,
): Promise<VaultTest> {
  const [url, token, account] = [vaultUrl.trim(), vaultToken.trim(), accountId.trim()]
  if (!url || !token || !account) {
    return { ok: false, code: 'BAD_INPUT', message: 'Enter the vault URL, device token, and account ID first.' }
  }
  const blocked = await checkPrivateAddress(url)
  if (blocked) {
    const message = blocked.canGrant
      ? `${blocked.origin} is on a private network, so Tolvane needs your permission to connect to it.`
      : `${blocked.origin} is a reserved address that Tolvane will not connect to.`
    return { ok: false, code: 'BLOCKED_PRIVATE_ADDRESS', message, ...blocked }
  }
  try {
    const salt = await createClient({ vaultUrl: url, vaultToken: token }).getSalt(account)
    if (salt) return { ok: true, code: 'SUCCESS', message: 'Connected.' }
    const message = 'Connected — this account will be initialized on first sync.'
    return { ok: true, code: 'SALT_NOT_ESTABLISHED', message }
  } catch (error) {
    return refusalOf((error as { status?: unknown }).status)
  }
}
