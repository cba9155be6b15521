/*
 * Plays histories of edits, rounds, pairings and server losses on two laptops with the plugin and
 * a phone: first some that are written out, then random ones. Modules and globals that would be
 * one for the whole page are replaced by ones that ask present() whose turn it is. Each history
 * goes the same way: pair a new world, live, settle, and expect no faults. Settling must come
 * before that check, as edits may be on their way until then.
 */
import fc from 'fast-check'
import { beforeEach, expect, it, vi } from 'vitest'
import { randomRuns } from '../../src/lib/randomRuns.fixture'
import { importRootKey } from '../../src/lib/sealing'
import { clocks } from '../../src/obsidian/simulation/world.fixture'
import type { PairedDevice } from './device.fixture'
import { quickCrypto } from './quickCrypto.fixture'
import { present, request, setPause } from './turn.fixture'
import { histories, PairedWorld } from './world.fixture'

// HISTORIES=10000 npx vitest run vaultPlugin/simulation    lives through others, and more of them

const runs = randomRuns(1000)

// What all devices would share, as they run in one page.
vi.mock('obsidian', async () => (await import('./notesApp.fixture')).notesAppInterface)
// Runs the work at once. A real lock would be one for the whole page, and a device closed in the
// middle, whose last request never resolves, would hold it for good.
vi.mock('../../src/platform/locks', () => ({ underLock: (_: string, work: () => unknown) => work() }))
// A device keeps one agreement, together with the place it belongs to. Asked about another place
// it answers an empty one, as if nothing had been agreed there.
vi.mock('../../src/obsidian/pass/agreement', () => ({
  readAgreement: async (place: string) => {
    const { kept } = present<PairedDevice>()
    return kept.place === place ? kept.agreement : { notes: {} }
  },
  writeAgreement: async (place: string, _: unknown, agreement: PairedDevice['kept']['agreement']) => {
    present<PairedDevice>().kept = { place, agreement }
  },
}))
// The device's root stands for the access, so a device without one finds its access lost.
vi.mock('../../src/obsidian/access/vaultAccess', () => ({
  restoreVaultAccess: async () => present<PairedDevice>().root,
  checkVaultAccess: async (access: unknown) => (access ? 'ok' : 'lost'),
}))
// The rest of the module stays real. The host is never looked up, as the stubbed fetch answers for
// it.
vi.mock('../../src/syncServer/connection', async original => ({
  ...(await original<object>()),
  isVaultSyncEnabled: () => true,
  getVaultConnection: async () => ({ enabled: true, vaultUrl: 'http://server', vaultToken: 'token', accountId: 'me' }),
}))
// All devices get the same key and salt, so that one can open what another has sealed. The key is
// imported on the call, when beforeEach has put its crypto in place.
vi.mock('../../src/syncServer/keys/rootKeySlot', () => {
  const salt = new Uint8Array(16)
  return { readRootKey: async () => ({ key: await importRootKey(salt), salt }) }
})

beforeEach(() => {
  // Only Date is faked. Promises must go on by themselves, while each turn sets the date to the
  // clock of its device.
  vi.useFakeTimers({ toFake: ['Date'] })
  // A real timer could fire in the turn of another device and then act on that one's storage and
  // clock.
  vi.stubGlobal('setTimeout', setPause)
  vi.stubGlobal('setInterval', () => 0)
  vi.stubGlobal('crypto', quickCrypto)
  // A broken line makes request() throw, so this rejects as a real fetch would, while a 404 comes
  // back as an ordinary answer.
  vi.stubGlobal('fetch', async (address: string, asked: RequestInit) => {
    const { text, ...answer } = await request(address, asked as { method: string })
    return { ...answer, json: async () => JSON.parse(text) }
  })
  // Outside a turn no device is present: reading gives null, and what is written goes nowhere.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => present()?.storage.get(key) ?? null,
    setItem: (key: string, text: string) => present()?.storage.set(key, text),
    removeItem: (key: string) => present()?.storage.delete(key),
  })
  vi.spyOn(console, 'warn').mockReturnValue()
  vi.spyOn(console, 'info').mockReturnValue()
  // Vitest runs the returned function after each test.
  return () => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  }
})

const pass = { device: 1, stopAfter: 99, isRefused: false, meanwhile: null }
const phonePass = { ...pass, device: 2 }
/**
 * The count falls with each request, except those for events or pairing: 99 go through, and the
 * 100th would close the copy.
 */
const round = (copy: number) => ({ copy, stopAfter: 99, ending: 'closed' as const, quicker: null })
/**
 * Without a backUp before it, this puts back the empty map with which the server began, so every
 * row is lost.
 */
const loss = { server: 'restore' as const }
const firstPass = { ...pass, device: 0 }
const write = (day: string, deed: string) => ({ device: 0, deed, choice: 0, day, isInEditor: true })

it.each<[string, Parameters<PairedWorld['liveWithPlugin']>[0]]>([
  [
    'writes by itself what the vault had not taken when its pairing ended',
    [{ gardener: 1 }, pass, { wait: 4_200_000 }, { unpairs: 0 }, pass],
  ],
  [
    'sends again what a server has lost while a planner was reading its rows',
    [round(0), pass, phonePass, { gardener: 2 }, { ...phonePass, stopAfter: 2, isRefused: true }, loss],
  ],
  [
    'says so when an older pairing has come back, and keeps all words for the next one',
    [round(1), { pairs: 0 }, round(0), loss, round(1), { gardener: 0 }],
  ],
  [
    'takes what was typed on into a note whose last edit the server has lost after the vault had taken it',
    [
      ...[{ gardener: 1 }, { ...round(0), quicker: { planner: 1 } }, { wait: 4_200_000 }, loss],
      ...[{ ...round(0), quicker: { planner: 1 } }, { gardener: 1 }],
    ],
  ],
  [
    'keeps a day’s words on their way when an older pairing has come back right after they were sent',
    [
      { ...round(0), quicker: { planner: 2 } },
      { server: 'backUp' },
      { pairs: 0 },
      { device: 2, deed: 'addWords', choice: 0, day: '2026-03-10', isInEditor: false },
      { ...phonePass, stopAfter: 0 },
      phonePass,
      loss,
      { ...round(0), quicker: { planner: 2 } },
    ],
  ],
  [
    'keeps a day’s words that the server has lost when the next pairing finds most notes changed',
    [
      { device: 2, deed: 'addWords', choice: 0, day: '2026-03-10', isInEditor: false },
      { device: 1, deed: 'addWords', choice: 0, day: '2026-03-11', isInEditor: false },
      { ...pass, meanwhile: { device: 1, deed: 'addTask', choice: 0, day: '2026-03-10', isInEditor: true } },
      { device: 1, carry: '2026-03-10' },
      { device: 0, deed: 'addWords', choice: 0, day: 'Projects/House', isInEditor: true },
      ...[round(1), { ...round(0), quicker: { planner: 2 } }, loss, { unpairs: 0 }],
    ],
  ],
  [
    'keeps what was typed and written right before the plugin came, when an editor has saved an older text over it',
    [
      ...[write('2026-03-11', 'addTask'), { wait: 3000 }, firstPass, write('2026-03-11', 'addWords')],
      { ...write('2026-03-11', 'addWords'), isInEditor: false },
      firstPass,
      { ...write('2026-03-11', 'putWordsFirst'), isInEditor: false },
    ],
  ],
  [
    'keeps a day’s words that the server has lost when somebody went on with them before the next pairing',
    [
      ...[write('2026-03-10', 'addTask'), write('2026-03-11', 'addTask'), { wait: 3000 }],
      ...[0, 1].flatMap(device => [
        { device, carry: '2026-03-10' },
        { device, carry: '2026-03-11' },
      ]),
      ...[pass, round(0), { ...phonePass, meanwhile: write('2026-03-10', 'addWords') }],
      ...[write('2026-03-10', 'addWords'), loss, write('Projects/House', 'addWords'), { unpairs: 0 }],
      { device: 2, deed: 'tick', choice: 0, day: '2026-03-10', isInEditor: false },
    ],
  ],
])('%s', async (_, history) => {
  // Three devices whose clocks are right: 0 and 1 are the laptops, 2 is the phone.
  const world = new PairedWorld([0, 0, 0])
  await world.pair()
  await world.liveWithPlugin(history)
  await world.settle()
  expect(world.faults()).toEqual([])
})

// The time limit grows with the runs: 100 of them have 30 s + 60 s = 90 s.
it(
  'loses no word between planners, the vault’s plugin and editors, and comes to rest',
  async () => {
    // Each run makes its own world, which also resets the server and the ids. Shrinking depends on
    // this, as it must be able to play a shorter history from a clean start.
    const property = fc.asyncProperty(clocks, histories(), async (errors, history) => {
      const world = new PairedWorld(errors)
      await world.pair()
      await world.liveWithPlugin(history)
      // The answer is the first turn without a write, or infinity if 20 turns were not enough.
      // Coming to rest only in the 20th fails too.
      expect(await world.settle()).toBeLessThan(20)
      expect(world.faults()).toEqual([])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 600,
)
