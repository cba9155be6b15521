import type { VaultConnection } from '../connection'
import { checkVaultUrl } from './vaultUrl'

const none: VaultConnection = { enabled: false, vaultUrl: '', vaultToken: '', accountId: '' }

const labels = {
  vaultUrl: 'sync.form.vaultUrlLabel',
  vaultToken: 'sync.form.deviceTokenLabel',
  accountId: 'sync.form.accountIdLabel',
} as const
const fields = ['vaultUrl', 'vaultToken', 'accountId'] as const

/** What stands in the form, and what saving makes of it. */
export function readSyncServerDraft(stored: VaultConnection | null, changes: Partial<VaultConnection>) {
  const draft = { ...none, ...stored, ...changes }
  const [vaultUrl, vaultToken, accountId] = fields.map(field => draft[field].trim()) as [string, string, string]
  const connection: VaultConnection | null = draft.enabled ? { enabled: true, vaultUrl, vaultToken, accountId } : null
  const url = checkVaultUrl(vaultUrl)
  return {
    draft,
    /** Null once the sync is off: then nothing of it is kept. */
    connection,
    isChanged: connection ? JSON.stringify(connection) !== JSON.stringify(stored) : stored?.enabled === true,
    /** Labels of the fields that are empty. */
    missing: connection ? fields.filter(field => !connection[field]).map(field => labels[field]) : [],
    url,
    isAddressFine: connection === null || url.ok,
  }
}
