import { type App, Notice } from 'obsidian'
import { VaultError } from '../src/syncServer/client/vaultError'
import {
  bridgeApp,
  bridgeRowIds,
  type PairingMeta,
  pairingMetaOf,
  plainBridgeRow,
  readPlainBridgeRow,
} from '../src/vaultText/rows/bridgeRows'
import { appFolder, noOffer, offerFile, openPairingOffer } from '../src/vaultText/rows/pairingOffer'
import { connect, UnreachableError } from './server'
import { type Pairing, type Settings, withKeys } from './settings'

// How a vault is paired with a planner, and parted from it.

const offerPath = `${appFolder}/${offerFile}`

const refusals = {
  none: 'There is no pairing offer in this vault. Start the pairing in your planner, in its settings under "Obsidian Integration".',
  'wrong-code': 'This code opens no offer. Compare it with the one that your planner shows.',
  expired: 'This offer has expired: it lasts 10 minutes. Start the pairing in your planner again.',
}

const isTokenUnknown = (error: unknown) => error instanceof VaultError && error.code === 'CREDENTIAL_INVALID'

/** What to do about a failed request. */
export function problemText(error: unknown): string {
  if (isTokenUnknown(error))
    return 'The sync server no longer accepts the token of this vault. Start the pairing in your planner again, with another token.'
  if (error instanceof UnreachableError)
    return 'The sync server can’t be reached. Is it running, and is this device in its network? Everything waits until then.'
  if (!(error instanceof VaultError))
    return 'This vault can’t be read or written at the moment. Is there room on this device? Everything waits until then.'
  if (error.status === 403) return 'The sync server doesn’t let this token in here. Pair again, with another token.'
  if (error.code === 'QUOTA_EXCEEDED') return 'The sync server has no room left. Everything waits until it has.'
  return `The sync server refused a request (${error.status}). The next one follows by itself.`
}

export const pairingMeta = ({ pairing, completionWindowDays }: Settings & { pairing: Pairing }): PairingMeta => ({
  kind: 'pairing-meta',
  generation: pairing.generation,
  pairingSalt: pairing.pairingSalt,
  pairedAt: pairing.pairedAt,
  // Folders and tags stay here: the server's host can read this.
  scope: { completionWindowDays },
  userSyncId: pairing.userSyncId,
})

interface Store {
  app: App
  settings: Settings
  save(settings: Settings): Promise<void>
}

/** Answers why it can't be done; null when the vault is paired. */
export async function acceptPairing({ app, settings, save }: Store, code: string, now: number): Promise<string | null> {
  const text = await app.vault.adapter.read(offerPath).catch(() => null)
  const offer = await openPairingOffer(text, code, now)
  if (typeof offer === 'string') return refusals[offer]

  const { vaultUrl, accountId, deviceToken, pairingSalt, generation, userSyncId, subkeyB64, former } = offer
  const pairedAt = new Date(now).toISOString()
  const pairing: Pairing = { vaultUrl, accountId, deviceToken, pairingSalt, generation, pairedAt, userSyncId }
  const keys = withKeys(settings.keys, {
    ...(former && { [former.generation]: former.subkeyB64 }),
    [generation]: subkeyB64,
  })
  const next = { ...settings, pairing, keys }
  const client = connect(pairing)
  try {
    // Before anything changes: the server may be out of reach, and the token a wrong one.
    await client.getRow(bridgeApp, bridgeRowIds.pairing, accountId)
    await save(next)
    const envelope = plainBridgeRow(pairingMeta(next))
    await client.batch(bridgeApp, {
      accountId,
      rows: [{ entityId: bridgeRowIds.pairing, envelope, createdAt: now }],
    })
  } catch (error) {
    await save(settings)
    return problemText(error)
  }
  await app.vault.adapter.write(offerPath, noOffer).catch(() => {})
  return null
}

/** Which pairing the planner goes by. */
async function presentGeneration(pairing: Pairing): Promise<string | undefined> {
  const row = await connect(pairing).getRow(bridgeApp, bridgeRowIds.pairing, pairing.accountId)
  return pairingMetaOf(readPlainBridgeRow(row?.envelope ?? ''))?.generation
}

/**
 * What another copy has stored. One that has ended an older pairing takes nobody's present one away: the planner would wait
 * for this vault for ever. Nor does an ending of which nobody can say whether it was that of this pairing.
 */
export async function withStandingPairing(stored: Settings, own: Pairing | null): Promise<Settings> {
  if (stored.pairing || !own || stored.ended.includes(own.generation)) return stored
  const generation = await presentGeneration(own).catch(() => own.generation)
  return generation === own.generation ? { ...stored, pairing: own } : stored
}

/** Answers why it can't be done: a planner that isn't told would wait for this vault for ever. */
export async function endPairing({ settings, save }: Store, deviceId: string): Promise<string | null> {
  const { pairing } = settings
  if (!pairing) return null
  const client = connect(pairing)
  const { accountId, generation } = pairing
  let ended = [generation]
  try {
    const present = await presentGeneration(pairing)
    // A newer pairing belongs to another copy.
    if (present === generation) await client.deleteRow(bridgeApp, bridgeRowIds.pairing, accountId)
    ended = Object.keys(settings.keys).filter(known => known === generation || known !== present)
    await client.deleteRow(bridgeApp, bridgeRowIds.copy + deviceId, accountId)
  } catch (error) {
    if (!isTokenUnknown(error)) return problemText(error)
    new Notice(
      'The sync server no longer knows the token of this vault, so your planner still waits for it. Pair again and unpair then, to end that, too.',
    )
  }
  // Edits that are still on their way can be opened after the next pairing.
  await save({ ...settings, pairing: null, ended })
  return null
}
