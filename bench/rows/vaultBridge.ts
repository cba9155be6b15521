/*
 * Measures a planner that hears of its vault from a plugin, through rows on the sync server.
 * `paired` puts the pairing row there before the page's first sync. `tellNotes` then takes the
 * part of the plugin: it seals notes as observations and sends them in batches. `quietBridge`
 * measures a pass without news and `firstNotes` the arrival of 1,000 notes, both on the server
 * that `besideServer` starts.
 */
import { addDays } from '../../src/lib/civilDate'
import { importRootKey } from '../../src/lib/sealing'
import { createVaultClient, type VaultClient } from '../../src/syncServer/client/vaultClient'
import { deriveBridgeKey } from '../../src/vaultText/rows/bridgeKey'
import {
  bridgeApp,
  bridgeRowIds,
  type Observation,
  observationRowId,
  plainBridgeRow,
  sealBridgeRow,
} from '../../src/vaultText/rows/bridgeRows'
import { times } from '../chance'
import { newPlanner } from '../planners'
import { today } from '../records'
import { besideRest } from '../rest'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import { runUntilStored, type Tab } from '../tab'
import { besideServer, joinServer, type Server } from './rowSync'
import { lastSyncedKey, openVault } from './vault'

// A vault that its plugin tells of.

const salt = Uint8Array.from({ length: 16 }, (_, index) => index)
/**
 * The salt as text. The bytes go into the key, the text into the pairing row and each sealed row,
 * so both must come from the same salt.
 */
const generation = Buffer.from(salt).toString('base64')
/** That of the page: `rowSync.ts` stores its root key. */
const bridgeKey = async () =>
  deriveBridgeKey(await importRootKey(Uint8Array.from({ length: 32 }, (_, index) => index)), salt)

/**
 * What a round needs to write to the server in the plugin's place.
 */
interface Vault {
  client: VaultClient
  accountId: string
}

/**
 * `prepare` fills the map and a round reads it by its tab. A scene that writes nothing leaves the
 * map out.
 */
const paired = (server: Server, vaults = new Map<Tab, Vault>()) => ({
  address: '/?layout=classic',
  compared: [newPlanner(), newPlanner()],
  async prepare(tab: Tab) {
    // Runs before the page has its connection, so the first sync already meets the pairing.
    await joinServer(tab, server, async ({ accountId, ...connection }) => {
      const client = createVaultClient({ ...connection, brake: false })
      // This row is made without the key, because it carries the salt from which the key is
      // derived.
      const meta = { kind: 'pairing-meta', generation, pairingSalt: generation, pairedAt: new Date().toISOString() }
      const row = { entityId: bridgeRowIds.pairing, envelope: plainBridgeRow(meta), createdAt: 0 }
      await client.batch(bridgeApp, { accountId, rows: [row] })
      vaults.set(tab, { client, accountId })
    })
    await openVault(tab)
  },
})

/** As after a new pairing. Answers what only the last one holds. */
async function tellNotes({ client, accountId }: Vault, count: number): Promise<string> {
  const key = await bridgeKey()
  // The time makes the text of each round new, so the page can't mistake notes from an earlier
  // round for these.
  const words = `Told at ${Date.now()}`
  const observedAt = new Date().toISOString()
  const rows = await Promise.all(
    times(count, async index => {
      // One day further back for each note: index 0 is today, index 999 lies 999 days before it.
      const path = `${addDays(today, -index)}.md`
      const lines = times(6, line => `- [${line % 3 ? 'x' : ' '}] Line ${line} of ${path}\n`)
      const content = `${words}, ${index}.\n${lines.join('')}`
      const record: Observation = { kind: 'observation', path, content, mtime: observedAt, observedAt }
      const envelope = await sealBridgeRow(key, record, generation)
      // The id is made from key and path and not from the content, which changes with each round.
      return { entityId: await observationRowId(key, path), envelope, createdAt: 0 }
    }),
  )
  // One batch after the other, so the last note is also the last to be sent. 1,000 rows make 20
  // batches, and a count that 50 doesn't divide ends with a shorter one.
  for (let start = 0; start < count; start += 50)
    await client.batch(bridgeApp, { accountId, rows: rows.slice(start, start + 50) })
  // For 1,000 notes this ends in ", 999." The comma and the full stop keep it from matching a
  // number that merely contains another.
  return `${words}, ${count - 1}.`
}

/**
 * Kept as script text, because `firstNotes` sets it into a promise of its own.
 */
const pass = 'probe.tick(300_000, 1)'

const quietBridge = (server: Server): Scene => ({
  ...paired(server),
  ...besideRest('the vault’s plugin without news', tab => runUntilStored(tab, lastSyncedKey, pass)),
})

const firstNotes = (server: Server): Scene => {
  const vaults = new Map<Tab, Vault>()
  return {
    ...paired(server, vaults),
    async round(tab) {
      // Sealing and sending happen before the step, which covers only what the page does with the
      // notes. `prepare` has stored a vault for this tab by now, which the cast relies on.
      const last = await tellNotes(vaults.get(tab) as Vault, 1000)
      // The tick starts the pass, then the page looks every 100 ms for the text of the last note
      // in its store. The mark of the last sync alone wouldn't show that the notes are in.
      await tab.step('1,000 notes from the plugin', () =>
        tab.run(`new Promise(resolve => {
          ${pass}
          const timer = setInterval(() => {
            if (!localStorage['dar-adarave-daily-notes']?.includes('${last}')) return
            clearInterval(timer)
            resolve()
          }, 100)
        })`),
      )
    },
    measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50, 'full')],
    // Of some hundred frames, the browser collects its garbage in one.
    rounds: 3,
  }
}

export const vaultBridge = besideServer(quietBridge, firstNotes)
