import { i18n } from '../../core'
import { toBase64 } from '../../lib/base64'
import { randomBytes } from '../../lib/sealing'
import type { TextStore } from '../../platform/textStore'
import { getVaultConnection, readRootKey } from '../../syncServer'
import { deriveBridgeKey, exportBridgeKey } from '../../vaultText/rows/bridgeKey'
import { appFolder, generatePairingCode, noOffer, offerFile, sealPairingOffer } from '../../vaultText/rows/pairingOffer'
import { writeVaultAppFile } from '../access/appFiles'
import type { VaultAccess } from '../access/changeNote'
import { bridgeClient, fetchBridgePairingMeta, openBridgeLine } from './bridgeLine'

// How a pairing begins: the planner lays an offer into the vault, and shows the code that opens it.

const refusals = {
  pairing_no_vault_access: 'settings.obsidianPairingNoAccess',
  pairing_no_diduviviva: 'settings.obsidianPairingNoServer',
  pairing_no_root_key: 'settings.obsidianPairingNoPassphrase',
  pairing_no_token: 'settings.obsidianPairingNoToken',
} as const

const refuse = (code: keyof typeof refusals): never => {
  throw Object.assign(new Error(i18n.t(refusals[code])), { code })
}

/** What the pairing replaces: edits sealed with its key may still be on their way. Another device may just have made it. */
async function formerKey(store: TextStore, now: Date) {
  const server = await bridgeClient()
  const meta = server && (await fetchBridgePairingMeta(store, server, now.getTime(), true))
  const line = server && meta ? await openBridgeLine(server, meta) : null
  return line && { generation: line.meta.generation, subkeyB64: await exportBridgeKey(line.key) }
}

interface PairingWish {
  store: TextStore
  access: VaultAccess | null
  deviceToken: string
  /** Whose tasks the vault holds, in a household. */
  userSyncId: string | null
  now: Date
}

/** Answers the code that the user types into the plugin. */
export async function startBridgePairing({
  store,
  access,
  deviceToken,
  userSyncId,
  now,
}: PairingWish): Promise<string> {
  if (!access || access === 'native') return refuse('pairing_no_vault_access')
  const connection = await getVaultConnection()
  if (!connection?.enabled) return refuse('pairing_no_diduviviva')
  const rootKey = await readRootKey()
  if (!rootKey) return refuse('pairing_no_root_key')
  if (!deviceToken.trim()) return refuse('pairing_no_token')

  const salt = randomBytes(16)
  const code = generatePairingCode()
  const offer = await sealPairingOffer(
    {
      v: 1,
      vaultUrl: connection.vaultUrl,
      accountId: connection.accountId,
      deviceToken: deviceToken.trim(),
      subkeyB64: await exportBridgeKey(await deriveBridgeKey(rootKey.key, salt)),
      pairingSalt: toBase64(salt),
      generation: toBase64(salt),
      createdAt: now.toISOString(),
      userSyncId,
      former: await formerKey(store, now),
    },
    code,
  )
  await writeVaultAppFile(access, appFolder, offerFile, offer)
  return code
}

/** Without access, the offer ends by itself. */
export async function cancelBridgePairing(access: VaultAccess | null): Promise<void> {
  if (access && access !== 'native') await writeVaultAppFile(access, appFolder, offerFile, noOffer).catch(() => {})
}
