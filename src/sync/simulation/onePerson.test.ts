/*
 * Checks that a person's last edits stand over several ways of syncing: a plain file, a file on a
 * server, a folder, and server and folder together. For each run fast-check draws the
 * circumstances, a new transport is opened from them, and one person's history is lived through on
 * it. The row about typing passes a history of its own; the other rows keep the default changes of
 * lastEditsStand.
 */
import 'fake-indexeddb/auto'
import fc from 'fast-check'
import { it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { sharedFolder } from '../snapshot/sharedFolder.fixture'
import { webdavFile } from '../webdav/webdavFile.fixture'
import { lastEditsStand, writing } from './onePerson.fixture'
import { severalWays } from './severalWays.fixture'
import { sharedFile } from './sharedFile.fixture'

const runs = randomRuns(100)

const oldCopy = fc.tuple(fc.integer({ min: 1, max: 8 }), fc.integer({ min: 1, max: 10 }))
const servers = fc.record(
  { tags: fc.constantFrom('sound', 'none', 'changing'), oldCopy, hasEarlierVersion: fc.boolean() },
  { requiredKeys: ['tags'] },
)
const folders = fc.record({
  keepsCopies: fc.boolean(),
  isEncrypted: fc.constant(false),
  isClosedAfterwards: fc.boolean(),
})

it.each([
  ['a file', lastEditsStand(fc.constant(null), sharedFile)],
  ['a file on a server', lastEditsStand(servers, webdavFile)],
  ['a file on a server, also of what was typed,', lastEditsStand(fc.constant(null), () => webdavFile(), writing())],
  ['a folder', lastEditsStand(folders, sharedFolder)],
  [
    'two ways at once',
    lastEditsStand(fc.tuple(folders, fc.boolean()), ([circumstances, isEverywhere]) => {
      const [server, folder] = [webdavFile(), sharedFolder(circumstances)]
      const both = [server, folder]
      // Unless both ways are everywhere, news between the second device (folder) and the third
      // (server) must pass through the first.
      return severalWays(isEverywhere ? [both, both, both] : [both, [folder], [server]])
    }),
  ],
] as [string, fc.IAsyncProperty<unknown>][])(
  'brings back nothing over %s that somebody has taken back',
  async (_, property) => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 200,
)
