/*
 * Runs the sync file providers against WebDAV servers started for the tests, so that addresses,
 * headers, conditions and error codes are checked by what a server really holds afterwards. The
 * global `fetch` leads to a server of the tests' own for the whole run, and requests take the
 * relay's way unless a test puts a shell's bridge on the global object. The write conditions are
 * tried on several servers, then faults are set on one server, and at the end the bridges are
 * answered from within the process.
 */
import { setTimeout as pause } from 'node:timers/promises'
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, vi } from 'vitest'
import { hasApache, startApache } from '../../../tests/apacheServer'
import { startOwnServer } from '../../../tests/ownServer'
import { type Fault, startWebdavServer, webdavFiles } from '../../../tests/webdavServer'
import { type CloudSyncConfig, syncFileProviders } from './providers'
import { normalizeEtag } from './tags'
import '../../../tests/english'

// There is no page to draw meanwhile.
vi.mock('../../platform/pageTime', () => ({ breathe: async () => {} }))

const { nextcloud, koofr, webdav } = syncFileProviders
/**
 * The odd values are there for the address and login tests: two slashes at the end of
 * `nextcloudUrl` must vanish, the "@" must be encoded in the path, and the "ä" shows whether the
 * login is encoded as UTF-8.
 */
const settings: CloudSyncConfig = {
  enabled: true,
  provider: 'webdav',
  nextcloudUrl: 'https://cloud.example//',
  webdavUrl: 'https://dav.example/',
  username: 'ann@example.org',
  appPassword: 'pässword',
  syncFolder: 'ZELVO/tolvane',
  encryptionEnabled: false,
}

let own: Awaited<ReturnType<typeof startOwnServer>>
beforeAll(async () => {
  own = await startOwnServer()
  vi.stubGlobal('fetch', own.fetch)
})
afterAll(() => {
  own.stop()
  vi.unstubAllGlobals()
})

it('knows where each server keeps the file', () => {
  expect(nextcloud.getFileUrl(settings)).toBe(
    'https://cloud.example/remote.php/dav/files/ann%40example.org/ZELVO/tolvane/tolvane-sync.json',
  )
  expect(koofr.getDirUrl(settings)).toMatch(/\/dav\/Koofr\/ZELVO\/tolvane\/$/)
  // The outer slashes go and "#" becomes "%23", since it would otherwise start a fragment and cut
  // the path short. The space is left as typed.
  expect(webdav.getDirUrl({ ...settings, syncFolder: '/Plans #1/' })).toBe('https://dav.example/Plans %231/')
  expect(webdav.getDirUrl({ ...settings, syncFolder: '' })).toBe('https://dav.example/ZELVO/tolvane/')
  const login = webdav.getAuthHeaders(settings)['X-WebDAV-Auth'].replace('Basic ', '')
  expect(Buffer.from(login, 'base64').toString()).toBe('ann@example.org:pässword')
})

// A tag that comes back in `If-Match` has to be a strong one, as a weak one never matches there.
// So the "W/" goes, and so does the ending that a compressing server adds, with or without quotes
// around the tag.
it.each([
  ['"abc"', '"abc"'],
  ['W/"abc-gzip"', '"abc"'],
  ['"abc-br"', '"abc"'],
  ['abc-br', 'abc'],
  ['"', '"'],
  ['', null],
  [null, null],
])('takes the tag %s for %s', (tag, known) => {
  expect(normalizeEtag(tag)).toBe(known)
})

const servers = [
  { name: "the tests' own server", start: startWebdavServer, isThere: true },
  { name: 'Apache', start: startApache, isThere: hasApache },
]
// The filter runs while the tests are being collected, so without Apache its group is not declared
// at all.
describe.each(servers.filter(server => server.isThere))('with $name', ({ start }) => {
  let server: Awaited<ReturnType<typeof start>>
  let config: CloudSyncConfig
  beforeAll(async () => {
    server = await start()
    if ('tags' in server) server.tags = 'apache'
  })
  beforeEach(({ task }) => {
    // A folder for each test, two levels deep: nothing stands there at first, and the first write
    // has to create the parent too.
    config = { ...settings, ...server.user, webdavUrl: server.address, syncFolder: `${task.id}/plans` }
  })
  afterAll(() => server.stop())

  it('makes file and folders at the first write, and replaces only what it has read', async () => {
    expect(await webdav.test(config)).toEqual({ success: true })
    expect(await webdav.read(config)).toBeNull()
    await webdav.write(config, '{"text":"für später"}', { ifNoneMatch: '*' })
    const lost = { code: 'PRECONDITION_FAILED' }
    // The file exists by now, so the server answers 412 to "only if there is none".
    await expect(webdav.write(config, '{}', { ifNoneMatch: '*' })).rejects.toMatchObject(lost)

    // In the second after a write, Apache gives another kind of tag.
    await pause(1500)
    const first = await webdav.read(config)
    if (!first || first === 'unchanged' || !first.etag) throw new Error('There is no tag')
    expect(first.text).toBe('{"text":"für später"}')
    expect(await webdav.read(config, first.etag)).toBe('unchanged')
    await webdav.write(config, '{"text":"now"}', { ifMatch: first.etag })
    await expect(webdav.write(config, '{}', { ifMatch: first.etag })).rejects.toMatchObject(lost)
    // A tag that is out of date must bring the new text, not "unchanged".
    expect(await webdav.read(config, first.etag)).toMatchObject({ text: '{"text":"now"}' })

    // Until then not even the right tag matches. A busy machine may need longer than that second.
    await vi.waitFor(async () => {
      // Each try writes again to get a fresh tag. If the tag does match, "{}" is written, the
      // expectation fails, and the next try puts "over" back first.
      await webdav.write(config, '{"text":"over"}', null)
      const read = await webdav.read(config)
      const ifMatch = (read && read !== 'unchanged' && read.etag) || ''
      await expect(webdav.write(config, '{}', { ifMatch })).rejects.toMatchObject(lost)
    }, 20_000)
    expect(await webdav.read(config)).toMatchObject({ text: '{"text":"over"}' })
  })

  it('tells a wrong password', async () => {
    const wrong = { ...config, appPassword: 'wrong' }
    expect(await webdav.test(wrong)).toEqual({
      success: false,
      error: 'Invalid credentials. Check your username and password.',
    })
    await expect(webdav.read(wrong)).rejects.toMatchObject({ code: 'AUTH_FAILURE' })
    await expect(webdav.write(wrong, '{}', null)).rejects.toMatchObject({ code: 'AUTH_FAILURE' })
  })
})

describe('when something goes wrong', () => {
  let server: Awaited<ReturnType<typeof startWebdavServer>>
  let config: CloudSyncConfig
  beforeAll(async () => {
    server = await startWebdavServer()
    config = { ...settings, ...server.user, webdavUrl: server.address }
  })
  // Every test starts from the same old text, which tells a write that never arrived from one that
  // did.
  beforeEach(() => webdav.write(config, '{"old":true}', null))
  // Runs also after a failed expectation; a fault left in place would break the write before the
  // next test.
  afterEach(() => {
    server.faultOf = () => undefined
  })
  afterAll(() => server.stop())

  // The last column is what the server holds afterwards. After "cut in" and "cut after" the new
  // text stands there although the write failed, so an error doesn't prove that nothing was
  // written. 500 has no code of its own and falls back to `NETWORK_ERROR`.
  it.each<[Fault, string, string]>([
    ['cut before', 'NETWORK_ERROR', '{"old":true}'],
    ['cut in', 'NETWORK_ERROR', '{"new":true}'],
    ['cut after', 'NETWORK_ERROR', '{"new":true}'],
    ['half a file', 'NETWORK_ERROR', '{"new"'],
    [{ status: 403 }, 'FORBIDDEN', '{"old":true}'],
    [{ status: 412 }, 'PRECONDITION_FAILED', '{"old":true}'],
    [{ status: 423 }, 'LOCKED', '{"old":true}'],
    [{ status: 500 }, 'NETWORK_ERROR', '{"old":true}'],
    [{ status: 507 }, 'QUOTA_EXCEEDED', '{"old":true}'],
  ])('reports a write that met %o as %s', async (fault, code, held) => {
    server.faultOf = () => fault
    await expect(webdav.write(config, '{"new":true}', null)).rejects.toMatchObject({ code })
    server.faultOf = () => undefined
    expect(await webdav.read(config)).toMatchObject({ text: held })
  })

  it('reads no half answer', async () => {
    server.faultOf = () => 'cut in'
    await expect(webdav.read(config)).rejects.toMatchObject({ code: 'NETWORK_ERROR' })
  })

  it('takes no page for a missing file where the relay is missing', async () => {
    // `read` takes a 404 for "no file", and a sync round would then write as if nothing stood
    // there. The HTML content type has to be noticed before the status is looked at.
    const answer = new Response('<h1>Not found</h1>', { status: 404, headers: { 'Content-Type': 'text/html' } })
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(answer)
    await expect(webdav.read(config)).rejects.toMatchObject({ code: 'NETWORK_ERROR' })
    // Brings back the `fetch` set in `beforeAll`, not the platform's.
    vi.mocked(globalThis.fetch).mockRestore()
  })
})

describe('in the shells', () => {
  const files = webdavFiles()
  const config = { ...settings, ...files.user }
  afterEach(() => {
    // Removed by name, because `vi.unstubAllGlobals` would take the replaced `fetch` away as well.
    for (const name of ['TolvaneNative', 'DesktopShellBridge']) Reflect.deleteProperty(globalThis, name)
  })

  it('asks the server through the desktop shell', async () => {
    vi.stubGlobal('DesktopShellBridge', { proxyFetch: files.proxyFetch })
    const tag = await webdav.write(config, '{}', { ifNoneMatch: '*' })
    expect(await webdav.read(config, tag)).toBe('unchanged')
    // The first PUT finds no folder, MKCOL for "tolvane" fails as "ZELVO" is missing, then both
    // are made from the top down and the PUT is repeated. The GET carries the tag of that write.
    expect(files.log).toEqual(['PUT 409', 'MKCOL 409', 'MKCOL 201', 'MKCOL 201', 'PUT 201', 'GET 304'])
  })

  it('asks the server through the phone shell, with no headers but its own', async () => {
    const httpRequest = vi.fn(() => JSON.stringify({ status: 207, ok: true }))
    vi.stubGlobal('TolvaneNative', { httpRequest })
    expect(await nextcloud.test(config)).toEqual({ success: true })
    const { 'X-WebDAV-Auth': Authorization } = nextcloud.getAuthHeaders(config)
    // Compared as a JSON string, so the order counts: `directHeaders` takes the login out and adds
    // it last as `Authorization`, behind `Depth`.
    const headers = JSON.stringify({ Depth: '0', Authorization })
    expect(httpRequest).toHaveBeenCalledWith('PROPFIND', nextcloud.getDirUrl(config), headers, '')
    httpRequest.mockReturnValue('')
    await expect(nextcloud.read(config)).rejects.toThrow('Native HTTP bridge unavailable')
  })
})
