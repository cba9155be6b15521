/*
 * Runs the remote backups against real WebDAV servers, and against canned answers where a server
 * has to misbehave. `openPage` loads the modules anew with the sync settings it is given, and
 * `openBackupServer` then turns a `remote` into the calls for uploading, listing, fetching and
 * deleting. The settings have to be in place before the import, and a key in the database before
 * the page that shall use it uploads. The canned servers answer through `DesktopShellBridge`,
 * which their tests take away again at their end.
 */
import 'fake-indexeddb/auto'
import { Window } from 'happy-dom'
import { afterAll, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { hasApache, startApache } from '../../tests/apacheServer'
import { startOwnServer } from '../../tests/ownServer'
import { startWebdavServer, webdavFiles } from '../../tests/webdavServer'
import { keyDatabase } from '../platform/keyDatabase'
import type { AutoBackupConfig } from './backupConfig'
import '../../tests/english'

// There is no page to draw meanwhile.
vi.mock('../platform/pageTime', () => ({ breathe: async () => {} }))

let own: Awaited<ReturnType<typeof startOwnServer>>
beforeAll(async () => {
  own = await startOwnServer()
  vi.stubGlobal('fetch', own.fetch)
  // Node has no DOMParser, and `listBackups` needs one to read the XML of the server.
  vi.stubGlobal('DOMParser', new Window().DOMParser)
  vi.spyOn(console, 'info').mockReturnValue()
})
afterAll(() => {
  own.stop()
  vi.unstubAllGlobals()
})

/**
 * Months count from 0, so this is 1 March. It is 8 o'clock in local time, as is the time in the
 * file name, so the expected name holds in other time zones, too.
 */
const morning = new Date(2026, 2, 1, 8)
const planner = JSON.stringify({ version: 1, data: { tasks: [{ title: 'Zähne putzen' }] } })

/** A page that was just opened, and what the sync has stored in its browser. */
async function openPage(sync: object) {
  // Without this a second page would get the modules of the first, together with an encryption key
  // that they may still hold in memory.
  vi.resetModules()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => (key.endsWith('sync-config') ? JSON.stringify(sync) : null),
  })
  // Both imports follow the same reset and so share their modules: `openCopy` can open what
  // `uploadBackup` has sealed with the key restored on this page.
  const [backups, { openCopy }] = await Promise.all([import('./remoteBackups'), import('../sync')])
  return { ...backups, openCopy }
}

it('keeps a password for the server for which it was typed', async () => {
  const { withServer } = await openPage({})
  const remote = {
    enabled: true,
    frequency: 'daily',
    provider: 'nextcloud',
    nextcloudUrl: 'cloud.example',
    webdavUrl: 'https://files.example',
    appPassword: 'own',
  } as const
  // Only the hosts are compared, each taken from the address field of the chosen provider. A
  // scheme or a path added to `cloud.example` therefore keeps the password, while a change to
  // `webdav` compares it with `files.example` and clears it.
  const passwordAfter = (changes: Partial<AutoBackupConfig['remote']>) => withServer(remote, changes).appPassword
  expect(passwordAfter({ nextcloudUrl: 'https://cloud.example/index.php' })).toBe('own')
  expect(passwordAfter({ username: 'ann' })).toBe('own')
  expect(passwordAfter({ nextcloudUrl: 'https://new.example' })).toBe('')
  expect(passwordAfter({ provider: 'webdav' })).toBe('')
  // With no address before, there is no other server to which the password could belong.
  expect(withServer({ ...remote, nextcloudUrl: '' }, { nextcloudUrl: 'https://new.example' }).appPassword).toBe('own')
})

const servers = [
  { name: "the tests' own server", start: startWebdavServer, isThere: true },
  { name: 'Apache', start: startApache, isThere: hasApache },
]
// Where Apache is not installed, its group is left out and the tests' own server still runs.
describe.each(servers.filter(server => server.isThere))('with $name', ({ start }) => {
  let server: Awaited<ReturnType<typeof start>>
  let remote: AutoBackupConfig['remote']
  let sync: object
  beforeAll(async () => {
    server = await start()
  })
  beforeEach(({ task }) => {
    // A database of its own for each test: a key that one has written must not encrypt the uploads
    // of the next.
    vi.stubGlobal('indexedDB', new IDBFactory())
    remote = { enabled: true, frequency: 'daily', provider: 'webdav', webdavUrl: server.address, ...server.user }
    // The server lives as long as the group, so the id of the test keeps the folders apart and
    // lets each begin empty. The space in the name has to survive being put into an address.
    sync = { syncFolder: `${task.id}/my plans`, encryptionEnabled: false }
  })
  afterAll(() => server.stop())

  it('keeps backups on a server that was empty, and finds, fetches and deletes them', async () => {
    const { openBackupServer } = await openPage(sync)
    const backups = await openBackupServer(remote)
    // The folder doesn't exist yet. A 404 still proves that the server answers and accepts the
    // login, so it counts as success here and as an empty list below.
    expect(await backups.testConnection()).toEqual({ success: true })
    expect(await backups.listBackups()).toEqual([])

    // The first PUT meets a missing folder. On 404 or 409 `uploadBackup` creates the folder and
    // sends the same body once more.
    const first = await backups.uploadBackup(planner, morning)
    expect(first).toBe('tolvane-backup-2026-03-01T08-00-00.json')
    const second = await backups.uploadBackup(planner, new Date(2026, 2, 2, 8))
    const list = await backups.listBackups()
    // Both were written in the same second: the names settle their order.
    expect(list.map(({ filename }) => filename)).toEqual([second, first])
    // The server tells when the file was written, not the day in its name. A missing time would
    // give NaN, which fails this check as well.
    expect(Date.now() - Date.parse(list[0]?.lastModified ?? '')).toBeLessThan(60_000)
    expect(await backups.downloadBackup(first)).toEqual(JSON.parse(planner))

    await backups.deleteBackup(first)
    // Another window was quicker.
    await backups.deleteBackup(first)
    expect(await backups.listBackups()).toHaveLength(1)
    // Unlike a deletion, a download can't do without the file, so here a 404 is an error.
    await expect(backups.downloadBackup(first)).rejects.toThrow('Download failed: 404')
  })

  it('sends nothing in the clear where encryption is on', async () => {
    const encrypted = { ...sync, encryptionEnabled: true }
    const backups = await (await openPage(encrypted)).openBackupServer(remote)
    // Encryption is on but no key is stored, so sealing fails before the first request. The empty
    // list below confirms that no plain text got out.
    await expect(backups.uploadBackup(planner, morning)).rejects.toMatchObject({ code: 'PASSPHRASE_REQUIRED' })
    expect(await backups.listBackups()).toEqual([])

    const bytes = (length: number) => Array.from({ length }, (_, index) => index)
    // This is where a page looks for its key when it has none in memory.
    await keyDatabase('tolvane-crypto').write('sync-key', { rawKey: bytes(32), salt: bytes(16) })
    const page = await openPage(encrypted)
    const filename = await (await page.openBackupServer(remote)).uploadBackup(planner, morning)
    // The first page can fetch the file without a key, since `downloadBackup` hands over what is
    // stored and leaves the opening to `openCopy`.
    const stored = await backups.downloadBackup(filename)
    expect(JSON.stringify(stored)).not.toContain('tasks')
    expect(await page.openCopy(stored as Parameters<typeof page.openCopy>[0])).toEqual({ value: JSON.parse(planner) })
  })

  it('tells a wrong password', async () => {
    const { openBackupServer } = await openPage(sync)
    const backups = await openBackupServer({ ...remote, appPassword: 'wrong' })
    // A failed test of the connection is an answer to be shown, while a failed upload throws.
    expect(await backups.testConnection()).toEqual({ success: false, error: 'Invalid credentials.' })
    await expect(backups.uploadBackup(planner, morning)).rejects.toMatchObject({ code: 'AUTH_FAILURE' })
  })
})

it('takes no login page for a server that has stored or listed anything', async () => {
  const files = webdavFiles()
  files.faultOf = () => 'login page'
  vi.stubGlobal('DesktopShellBridge', { proxyFetch: files.proxyFetch })
  const remote = { provider: 'webdav', webdavUrl: 'https://dav.example' } as AutoBackupConfig['remote']
  const backups = await (await openPage({})).openBackupServer(remote)
  // A status of 200 would pass for success. It is the text in the answer that gives the login page
  // away; for a list, anything but 207 is refused.
  await expect(backups.uploadBackup(planner, morning)).rejects.toThrow('Upload failed: 200')
  await expect(backups.listBackups()).rejects.toThrow('List failed: 200')
  vi.stubGlobal('DesktopShellBridge', undefined)
})

it('reads the lists of servers that tell little, and leaves what is none of its own', async () => {
  const { openBackupServer, outdatedFiles } = await openPage({})
  const files = webdavFiles()
  vi.stubGlobal('DesktopShellBridge', { proxyFetch: files.proxyFetch })
  // The fourth name lacks a time and the fifth an encoded slash's worth of order: both have the
  // prefix, but not the form that an upload gives.
  const names = ['2026-03-01T08-00-00', '2026-03-03T08-00-00', '2026-03-02T08-00-00', '2026-02-01', 'by%2Fhand']
  const rows = names.map(name => `<d:response><d:href>/x/tolvane-backup-${name}.json</d:href></d:response>`)
  vi.spyOn(files, 'answer').mockResolvedValue({
    status: 207,
    text: `<d:multistatus xmlns:d="DAV:"><d:response><d:href>/x/</d:href></d:response>${rows.join('')}</d:multistatus>`,
  })
  const remote = { provider: 'webdav', webdavUrl: 'https://dav.example' } as AutoBackupConfig['remote']
  const backups = await openBackupServer(remote)
  const list = await backups.listBackups()
  // No row tells a time, so the names decide, in descending order: letters come after digits,
  // which puts `by/hand` first. The slice cuts off the 15 characters of the prefix and the 5 of
  // `.json`. The folder's own row is gone, as its name lacks the prefix.
  expect(list.map(({ filename }) => filename.slice(15, -5))).toEqual([
    'by/hand',
    '2026-03-03T08-00-00',
    '2026-03-02T08-00-00',
    '2026-03-01T08-00-00',
    '2026-02-01',
  ])
  const newest = 'tolvane-backup-2026-03-03T08-00-00.json'
  // Two of the five names are not in the form of an upload and are neither counted nor deleted. Of
  // the three others the first 2 stay, which leaves 1 March. In the reversed list below the third
  // is `newest` itself, which is spared.
  expect(outdatedFiles(list, 2, newest)).toEqual(['tolvane-backup-2026-03-01T08-00-00.json'])
  // The clock of the server is wrong: what was just uploaded stays all the same.
  expect(outdatedFiles([...list].reverse(), 2, newest)).toEqual([])

  // The name was decoded for the list and has to be encoded again: a bare slash would address a
  // file in a subfolder.
  await backups.deleteBackup('tolvane-backup-by/hand.json')
  expect(files.answer).toHaveBeenLastCalledWith(
    expect.objectContaining({ path: '/ZELVO/tolvane/backups/tolvane-backup-by%2Fhand.json' }),
  )
  vi.stubGlobal('DesktopShellBridge', undefined)
})
