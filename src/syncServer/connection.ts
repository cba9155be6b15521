import { isMap } from '../lib/isMap'
import { removeText, writeText } from '../platform/localStore'
import { seal, unseal } from '../platform/secrets'
import { secureSet } from '../platform/secureStore'
import { readKept, storeSealed } from '../platform/storeSealed'

// Where this device syncs row by row. The token lies sealed in the store; the iOS shell's own store, which outlives the
// page's, gets it readable.

export interface VaultConnection {
  /** Whether the planner's own data sync with the server. Intents travel there in any case. */
  enabled: boolean
  vaultUrl: string
  vaultToken: string
  accountId: string
}

export const vaultConnectionKey = 'tolvane-vault-config'
/** Stands while the server refuses the token, so that the sync doesn't ask again by itself. */
export const credentialHaltKey = 'tolvane-vault-db-sync-credential-halt'

/** When a backup came back, until all of it has reached the server. */
export const restoredKey = 'tolvane-vault-db-sync-restored'
/** Stands while planner and server have not agreed on anything. */
export const baselineVoidKey = 'tolvane-vault-db-sync-snapshot-void'

/** Written together with what a backup brings back: the next round begins anew, and takes no gap for a deletion. */
export const marksOfRestore = (now: Date) => ({ [restoredKey]: now.toISOString(), [baselineVoidKey]: '1' })

const textOf = (value: unknown) => (typeof value === 'string' ? value : '')

/** The connection with its token as it is stored. */
function readStored(): VaultConnection | null {
  try {
    const stored: unknown = JSON.parse(readKept(vaultConnectionKey, 'vault-config') ?? 'null')
    if (!isMap(stored)) return null
    const { enabled, vaultUrl, vaultToken, accountId } = stored
    const connection = {
      enabled: enabled === true,
      vaultUrl: textOf(vaultUrl),
      vaultToken: textOf(vaultToken),
      accountId: textOf(accountId),
    }
    storeSealed(vaultConnectionKey, 'vault-config', connection, 'vaultToken').then(
      isRestored => isRestored && console.info('[vault] connection restored from the device secure store'),
    )
    return connection
  } catch {
    return null
  }
}

const isComplete = (connection: VaultConnection | null): connection is VaultConnection =>
  Boolean(connection?.vaultUrl && connection.vaultToken && connection.accountId)

/** Whether there is a complete connection, also while the planner's data don't use it. */
export const hasVaultConnection = () => isComplete(readStored())

/** Whether the planner's data sync through the server. */
export function isVaultSyncEnabled(): boolean {
  const stored = readStored()
  return isComplete(stored) && stored.enabled
}

/** The connection; without its token when the browser has lost the key to that. */
export async function readVaultConnection(): Promise<VaultConnection | null> {
  const stored = readStored()
  return stored && { ...stored, vaultToken: (await unseal(stored.vaultToken)) ?? '' }
}

/** The connection, or null unless it is complete. */
export async function getVaultConnection(): Promise<VaultConnection | null> {
  const connection = await readVaultConnection()
  return isComplete(connection) ? connection : null
}

/** The device token, where the server is the one that shows this page. No other host may see it. */
export async function ownServerToken(): Promise<string> {
  const stored = readStored()
  const isOwn = stored && URL.canParse(stored.vaultUrl) && new URL(stored.vaultUrl).origin === location.origin
  return (isOwn && (await unseal(stored.vaultToken))) || ''
}

/** Null forgets the connection. Whoever saves one anew may have had the access restored: the server is asked again. */
export async function saveVaultConnection(connection: VaultConnection | null): Promise<void> {
  const sealed = connection && { ...connection, vaultToken: await seal(connection.vaultToken) }
  removeText(credentialHaltKey)
  if (sealed) writeText(vaultConnectionKey, JSON.stringify(sealed))
  else removeText(vaultConnectionKey)
  secureSet('vault-config', connection && JSON.stringify(connection))
}
