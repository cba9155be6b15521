import { plannerApp, type VaultClient, type VaultRow } from '../client/vaultClient'
import { VaultError } from '../client/vaultError'
import { keyCheckId } from './reservedIds'
import { decryptRowEnvelope, encryptRowEnvelope } from './rowEnvelope'

// A row of the account that only the right passphrase opens. The first device writes it; the others try their key on it
// before they write anything.

export interface Account {
  client: VaultClient
  accountId: string
}

const marker = { v: 1, magic: 'tolvane-key-check' }

/** What a later try or another token can mend is no fault of the server's version. */
const passingStatuses = [401, 403, 408, 429]

function isOutdated(error: unknown): boolean {
  if (!(error instanceof VaultError) || error.code !== 'VAULT_ERROR' || !error.status) return false
  return error.status < 500 && !passingStatuses.includes(error.status)
}

const outdated = (cause?: unknown) =>
  new VaultError(
    'VERIFIER_UNSUPPORTED',
    `Your DIDUViviva server needs to be updated to support key verification (the ${keyCheckId} row).`,
    { cause },
  )

async function askForCheck<Answer>(request: Promise<Answer>): Promise<Answer> {
  try {
    return await request
  } catch (cause) {
    throw isOutdated(cause) ? outdated(cause) : cause
  }
}

/** Null when nobody has written it yet, or the server has lost its data. */
export async function readKeyCheck({ client, accountId }: Account): Promise<VaultRow | null> {
  const row = await askForCheck(client.getRow(plannerApp, keyCheckId, accountId))
  return row?.envelope ? row : null
}

/** Answers the row that the server keeps: another device may have been first. */
export async function writeKeyCheck(account: Account, rootKey: CryptoKey): Promise<VaultRow> {
  const envelope = await encryptRowEnvelope(marker, keyCheckId, rootKey)
  const row = { entityId: keyCheckId, envelope, createdAt: Date.now(), insertOnly: true } as const
  await askForCheck(account.client.batch(plannerApp, { accountId: account.accountId, rows: [row] }))
  const kept = await readKeyCheck(account)
  if (kept) return kept
  throw outdated()
}

export const opensKeyCheck = (row: VaultRow, rootKey: CryptoKey): Promise<boolean> =>
  decryptRowEnvelope(row.envelope, keyCheckId, rootKey).then(
    () => true,
    () => false,
  )
