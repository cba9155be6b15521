import { defaultDatePattern } from '../../vaultText/grammar/datePatterns'
import {
  bridgeApp,
  bridgeRowGeneration,
  bridgeRowIds,
  openBridgeRow,
  sealBridgeRow,
  type VaultConfig,
} from '../../vaultText/rows/bridgeRows'
import type { VaultSettings } from '../access/noteFiles'
import type { BridgeLine } from './bridgeLine'

// What the planner tells the vault's plugin: where daily notes are, and the appointments that only this device knows.

async function publish({ client, accountId, key, meta }: BridgeLine, entityId: string, record: object): Promise<void> {
  const envelope = await sealBridgeRow(key, record, meta.generation)
  await client.batch(bridgeApp, { accountId, rows: [{ entityId, envelope, createdAt: Date.now() }] })
}

/** Null when the vault has none of this pairing yet. */
export async function readBridgeConfig({ client, accountId, key, meta }: BridgeLine): Promise<VaultConfig | null> {
  const row = await client.getRow(bridgeApp, bridgeRowIds.config, accountId)
  if (!row || row.deleted || bridgeRowGeneration(row.envelope) !== meta.generation) return null
  return (await openBridgeRow(key, row.envelope)) as VaultConfig | null
}

export interface PublishedSettings extends VaultSettings {
  taskHeading: string
  /** The user has changed something here since the vault was told. */
  isUntold: boolean
}

export interface Projection {
  record: { deviceId: string }
  /** Stays the same while there is nothing new to tell. */
  fingerprint: string
}

export function createPublisher() {
  let known = ''
  let told = ''

  return {
    /** The server may have lost it. */
    startOver(): void {
      known = ''
      told = ''
    },
    /**
     * Another device may have another folder: what the vault has is only replaced once the user has changed it here. Answers
     * whether the vault was told.
     */
    async config(line: BridgeLine, settings: PublishedSettings): Promise<boolean> {
      if (known === line.meta.generation && !settings.isUntold) return false
      const isMissing = settings.isUntold || !(await readBridgeConfig(line))
      if (isMissing) {
        const config: VaultConfig = {
          v: 1,
          kind: 'config',
          dailyNotesPath: settings.dailyNotesPath ?? '',
          dailyNotePattern: settings.dailyNotePattern || defaultDatePattern,
          taskHeading: settings.taskHeading,
          blockIdWrites: true,
        }
        await publish(line, bridgeRowIds.config, config)
      }
      known = line.meta.generation
      return isMissing
    },
    async calendar(line: BridgeLine, { record, fingerprint }: Projection): Promise<void> {
      const next = `${line.meta.generation}|${fingerprint}`
      if (next === told || !record.deviceId) return
      await publish(line, bridgeRowIds.calendar + record.deviceId, record)
      told = next
    },
  }
}
