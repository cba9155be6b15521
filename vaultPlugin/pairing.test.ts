// @vitest-environment node
import type { App } from 'obsidian'
import { beforeEach, expect, it, vi } from 'vitest'
import { bridgeApp, bridgeRowIds, plainBridgeRow } from '../src/vaultText/rows/bridgeRows'
import { endPairing, pairingMeta, withStandingPairing } from './pairing'
import { connect } from './server'
import { type Pairing, readSettings, type Settings } from './settings'
import { rowServer } from './simulation/rowServer.fixture'

/**
 * Null means that the server is out of reach: each request then throws.
 */
let server: ReturnType<typeof rowServer> | null

// Vitest lifts this mock above the imports, so the factory must not read `server` itself; the
// function inside does so at each request.
vi.mock('obsidian', () => ({
  requestUrl: async ({ url, method, body }: { url: string; method: string; body?: string }) => {
    if (!server) throw new Error('no line')
    return server.answer(method, url, body)
  },
}))

beforeEach(() => {
  server = rowServer()
})

/**
 * The settings hold a key for each former generation as well as the present one, since
 * `endPairing` picks what it calls ended from the names of these keys.
 */
function pairedIn(generation: string, ...former: string[]): Settings & { pairing: Pairing } {
  const known = [...former, generation]
  const pairing = {
    ...{ vaultUrl: 'http://server', accountId: 'me', deviceToken: 'token', userSyncId: null },
    ...{ generation, pairingSalt: generation, pairedAt: '2026-03-01T08:00:00Z' },
  }
  return { ...readSettings({ keys: Object.fromEntries(known.map(name => [name, `key of ${name}`])) }), pairing }
}

async function tellServer(settings: Settings & { pairing: Pairing }) {
  const envelope = plainBridgeRow(pairingMeta(settings))
  const rows = [{ entityId: bridgeRowIds.pairing, envelope, createdAt: 0 }]
  await connect(settings.pairing).batch(bridgeApp, { accountId: 'me', rows })
}

/** What the other copies get. */
async function endedIn(settings: Settings): Promise<Settings> {
  // Going through JSON and `readSettings` gives what another copy would read from the stored file,
  // not the object in memory.
  const saved: unknown[] = []
  await endPairing({ app: {} as App, settings, save: async next => void saved.push(next) }, 'copy')
  return readSettings(JSON.parse(JSON.stringify(saved.at(-1))))
}

it('goes on with the present pairing when a former one was ended, and not when it was itself', async () => {
  const [former, present] = [pairedIn('first'), pairedIn('second', 'first')]
  await tellServer(present)
  const formerEnded = await endedIn(former)
  // A copy still paired with 'first' that already holds the key of 'second'. Ending it must list
  // 'first' alone, as the server names 'second' as present.
  const stale = { ...pairedIn('first'), keys: present.keys }
  const staleEnded = await endedIn(stale)
  const reached = (await withStandingPairing(formerEnded, present.pairing)).pairing
  // This has to come after the other endings and `reached`: it deletes the row that names the
  // present generation, which they ask for.
  const presentEnded = await endedIn(present)

  // Without a server, `withStandingPairing` assumes that its own generation stands, so `ended`
  // alone decides: ['first'] keeps 'second', while ['first', 'second'] parts both.
  server = null
  const left = async (stored: Settings, own: Settings) => (await withStandingPairing(stored, own.pairing)).pairing
  expect(reached).toEqual(present.pairing)
  expect(await left(formerEnded, present)).toEqual(present.pairing)
  expect(await left(staleEnded, present)).toEqual(present.pairing)
  for (const own of [former, present]) expect(await left(presentEnded, own)).toBeNull()
})
