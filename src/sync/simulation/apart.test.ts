/*
 * Plays each history of subtasks over a file, a server and a folder, and expects a single outcome
 * whoever's clock is ahead. The IndexedDB import comes first because it installs its globals for
 * the modules after it.
 */
import 'fake-indexeddb/auto'
import { describe, expect, it } from 'vitest'
import { sharedFolder } from '../snapshot/sharedFolder.fixture'
import { webdavFile } from '../webdav/webdavFile.fixture'
import { listsAfter, subtasksApart } from './apart.fixture'
import { sharedFile } from './sharedFile.fixture'

describe.each([
  ['a file', sharedFile],
  ['a file on a server', () => webdavFile()],
  ['a folder', () => sharedFolder({ keepsCopies: true, isEncrypted: false, isClosedAfterwards: false })],
])('over %s', (_, openTransport) => {
  it.each(subtasksApart)('joins %s', async (_, steps, outcome) => {
    expect(await listsAfter(openTransport, steps)).toEqual([outcome])
  })
})
