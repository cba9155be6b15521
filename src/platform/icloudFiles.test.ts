import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { icloudFiles, isIcloudDownloadingAnswer } from './icloudFiles'

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue())
// Stubbed globals must go after each case: icloudFiles asks for the iOS shell first, so a leftover
// phone would answer in the desktop's place.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

/** A folder as both shells show it: the phone answers texts, the desktop promises values. */
const shells = {
  ios(files: Map<string, string>) {
    vi.stubGlobal('TolvaneIOS', true)
    vi.stubGlobal('TolvaneNative', {
      iCloudListFiles: () => JSON.stringify([...files.keys()]),
      iCloudReadFile: (path: string) => files.get(path) ?? null,
      // `set` returns the map itself, so `has` then answers true once the text is stored.
      iCloudWriteFile: (path: string, text: string) => JSON.stringify({ ok: files.set(path, text).has(path) }),
      iCloudDeleteFile: (path: string) => JSON.stringify({ ok: files.delete(path) }),
      // "true" is a string here, and only the boolean counts as done, so makeDir gives false.
      iCloudMakeDir: () => '{"ok":"true"}',
    })
  },
  mac(files: Map<string, string>) {
    vi.stubGlobal('DesktopShellBridge', {
      isDesktopShell: true,
      platform: 'darwin',
      listICloudFiles: async () => [...files.keys()],
      // A missing file comes back as undefined, which readFile has to turn into null.
      readICloudFile: async (path: string) => files.get(path),
      writeICloudFile: async (path: string, text: string) => files.set(path, text).has(path),
      deleteICloudFile: async (path: string) => files.delete(path),
      // A refusal by the desktop must end as false too, not as a rejected promise.
      makeICloudDir: () => Promise.reject(new Error('read-only')),
    })
  },
}

it.each(['ios', 'mac'] as const)('reaches the files of iCloud Drive on %s', async shell => {
  const files = new Map<string, string>()
  shells[shell](files)
  const path = 'ZELVO/users/a.json'
  expect(await icloudFiles.readFile(path)).toBeNull()
  expect(await icloudFiles.writeFile(path, 'text')).toBe(true)
  expect([await icloudFiles.readFile(path), await icloudFiles.listFiles('ZELVO/users')]).toEqual(['text', [path]])
  expect([await icloudFiles.deleteFile(path), await icloudFiles.deleteFile(path)]).toEqual([true, false])
  expect(await icloudFiles.makeDir('ZELVO')).toBe(false)
})

it('tells a failed read from a missing file', async () => {
  shells.mac(new Map())
  // The spread keeps the platform and listICloudFiles. Without them iCloud would count as
  // unavailable, and readFile would return null before it asked the shell.
  globalThis.DesktopShellBridge = {
    ...globalThis.DesktopShellBridge,
    readICloudFile: () => Promise.reject(Error('gone')),
  }
  await expect(icloudFiles.readFile('a.json')).rejects.toThrow('gone')
})

it('finds nothing and does nothing without iCloud', async () => {
  // The write would answer true if it were called, so the false below shows that the platform is
  // checked first.
  vi.stubGlobal('DesktopShellBridge', { isDesktopShell: true, platform: 'win32', writeICloudFile: async () => true })
  expect([
    await icloudFiles.listFiles(''),
    await icloudFiles.readFile('a'),
    await icloudFiles.writeFile('a', 'b'),
  ]).toEqual([[], null, false])
})

// The third text lacks its last brace, so parsing it throws, and that counts as no.
it.each([
  ['{"downloading": true}', true],
  ['{"downloading": false}', false],
  ['{"data": {}', false],
  [null, false],
])('%s says that the file is being fetched: %s', (text, isSo) => expect(isIcloudDownloadingAnswer(text)).toBe(isSo))
