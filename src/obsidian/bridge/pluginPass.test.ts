// @vitest-environment node
import { afterEach, expect, it, vi } from 'vitest'
import { heartbeatFile } from '../../vaultText/rows/pairingOffer'
import { memoryVault } from '../access/memoryVault.fixture'
import { pairingMetaKey } from './pairingMeta'
import { createBridge } from './pluginPass'

afterEach(() => vi.unstubAllGlobals())

/**
 * Address and account, joined by a space, are the `owner` of the stored pairing below.
 */
const connection = { enabled: true, vaultUrl: 'http://server', vaultToken: 'token', accountId: 'home' }
const beat = JSON.stringify({ ts: '2026-03-01T09:00:00Z', paired: true })

// Without a heartbeat, the user named in the pairing decides: 'me' passes `isUser`, 'ann' does
// not. With one in the folder, the plugin has run there, so the vault counts as paired whoever it
// belongs to.
it.each([
  ['the own vault', 'me', {}, 'holding'],
  ['that of somebody else in the household', 'ann', {}, 'direct'],
  ['a copy of somebody else’s', 'ann', { [`.tolvane/${heartbeatFile}`]: beat }, 'holding'],
])('leaves the notes to the plugin while the paired vault is this one: %s', async (_, userSyncId, files, posture) => {
  const meta = { kind: 'pairing-meta', generation: 'new', pairingSalt: 'new', userSyncId }
  const texts = new Map([
    ['tolvane-vault-config', JSON.stringify(connection)],
    [pairingMetaKey, JSON.stringify({ meta, fetchedAt: Date.now(), owner: 'http://server home' })],
  ])
  const read = (key: string) => texts.get(key) ?? null
  // The connection is read from the same texts as the bridge's store.
  vi.stubGlobal('localStorage', { getItem: read })
  const { root } = memoryVault(files)
  const bridge = createBridge({
    store: { read, write: (key, text) => void texts.set(key, text), remove: key => void texts.delete(key) },
    // An object, neither null nor 'native', so the heartbeat is looked for among the files of this
    // folder.
    access: () => Object.assign(root, { probe: async () => true }),
    settings: () => ({ taskHeading: '## Tasks', isUntold: false }),
    onTold() {},
    onReturned() {},
    waiting: () => [],
    present: record => record,
    isUser: id => id === 'me',
  })
  expect(await bridge.look()).toMatchObject({ vaultPosture: posture })
})
