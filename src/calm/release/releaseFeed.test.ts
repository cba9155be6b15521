/*
 * Checks how the app learns of a new release: comparing versions, validating the manifest,
 * fetching it by `fetch` or through the phone shell, and telling which build is running. The cases
 * start from one valid manifest and change single fields, so that each failure has one cause.
 * Shells and network are stubbed as globals. The expected errors are the texts that the user
 * reads.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
import {
  checkReleaseFeed,
  compareReleaseVersions,
  readAppInfo,
  releaseFeedAddress,
  validateReleaseManifest,
} from './releaseFeed'

const feed = 'https://updates.example.org/updates/latest.json'
/**
 * Read while the module loads, before any shell is stubbed, so this is the web build.
 */
const info = readAppInfo()
const android = { ...info, platform: 'android' as const, versionCode: 6 }
/**
 * Several values sit on an edge: the code 7 is one above that of `android`, the size is the
 * largest accepted here, as one byte more is refused below, and the capitals in `.APK` and the
 * checksum must not matter.
 */
const manifest = {
  format: 'hush-planner-release',
  applicationId: info.applicationId,
  channel: 'preview',
  versionCode: 7,
  versionName: '2.0.0-preview.7',
  downloadUrl: 'https://updates.example.org/planner.APK',
  sha256: 'AB'.repeat(32),
  sizeBytes: 262_144_000,
}

// A stubbed shell left behind would make the next test run as another platform.
afterEach(() => vi.unstubAllGlobals())

// Preview numbers and version parts compare as numbers, not as text: 10 comes after 9. A final
// version beats its own previews, but not a preview of a later version.
it.each([
  ['2.0.0', '2.0.0-preview.9', 1],
  ['2.0.0-preview.10', '2.0.0-preview.9', 1],
  ['2.0.0', '2.0.1-preview.1', -1],
  ['2.10.0', '2.9.9', 1],
  ['2.0.0', '2.0.0', 0],
])('compares %s with %s', (a, b, order) => expect(compareReleaseVersions(a, b)).toBe(order))

describe('a manifest', () => {
  it('is taken in its normal form', () => {
    expect(validateReleaseManifest(manifest, info, feed)).toEqual({ ...manifest, sha256: 'ab'.repeat(32), notes: '' })
  })

  // The same file on another host: refused by default, accepted once the build names that host.
  const elsewhere = 'https://files.example.org/planner.apk'
  it.each([
    [{ applicationId: 'other' }, '这个发布源不是当前应用或安装渠道，未提供下载。'],
    [{ versionCode: 0 }, '发布版本信息不完整。'],
    [{ versionName: '2.0' }, '发布版本格式不正确。'],
    [{ downloadUrl: 'planner.apk' }, '发布地址格式不正确。'],
    [{ downloadUrl: 'http://updates.example.org/planner.apk' }, '更新只允许可信的 HTTPS 发布地址。'],
    [{ downloadUrl: 'https://me@updates.example.org/planner.apk' }, '更新只允许可信的 HTTPS 发布地址。'],
    [{ downloadUrl: elsewhere }, '下载地址不在已配置的 APK 发布源中。'],
    [{ downloadUrl: 'https://updates.example.org/planner.exe' }, '下载地址不在已配置的 APK 发布源中。'],
    [{ sha256: 'ab' }, '安装包校验信息不完整。'],
    [{ sizeBytes: 262_144_001 }, '安装包校验信息不完整。'],
  ])('with %o is refused', (fields, text) => {
    expect(() => validateReleaseManifest({ ...manifest, ...fields }, info, feed)).toThrow(text)
  })

  it('may name a further host that the build allows', () => {
    const named = { ...manifest, downloadUrl: elsewhere }
    // The list of hosts is separated by commas; spaces around a name and capitals in it are
    // tolerated.
    expect(validateReleaseManifest(named, info, feed, 'a.example, Files.example.org').downloadUrl).toBe(elsewhere)
  })
})

describe('the check', () => {
  const { signal } = new AbortController()
  const check = (text: string, build = info) => {
    // The stub stays until `afterEach`, and each call to `check` replaces it, so one test can go
    // through several answers.
    vi.stubGlobal('fetch', async () => new Response(text))
    return checkReleaseFeed(feed, build, signal)
  }

  it('goes by the version name, on Android by the build number alone', async () => {
    // The name equals that of the running build while the code is 7. On the web that is nothing
    // new; on Android 7 is above 6, so it is, whatever the name says.
    const same = JSON.stringify({ ...manifest, versionName: info.versionName })
    expect((await check(JSON.stringify(manifest))).newer).toBe(true)
    expect((await check(same)).newer).toBe(false)
    expect((await check(same, android)).newer).toBe(true)
  })

  it('asks through the phone shell where there is one', async () => {
    // The answer of the shell is JSON within JSON: an outer object with `ok`, and the manifest as
    // text in `body`.
    const fetchUpdateManifest = () => JSON.stringify({ ok: true, body: JSON.stringify(manifest) })
    vi.stubGlobal('TolvaneNative', { fetchUpdateManifest })
    expect((await checkReleaseFeed(feed, android, signal)).release.versionCode).toBe(7)
    vi.stubGlobal('TolvaneNative', { fetchUpdateManifest: () => '{"ok":false}' })
    await expect(checkReleaseFeed(feed, android, signal)).rejects.toThrow('暂时连接不上更新发布源，请稍后重试。')
  })

  it('speaks to the user when it fails', async () => {
    await expect(check('<html>')).rejects.toThrow('发布信息无法读取，未提供下载。')
    // Blank text is no JSON either, so the message about the size shows that the length is checked
    // before parsing.
    await expect(check(' '.repeat(64_001))).rejects.toThrow('发布信息过大，已停止读取。')
    vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
    await expect(checkReleaseFeed(feed, info, signal)).rejects.toThrow('暂时连接不上更新发布源，请稍后重试。')
    await expect(checkReleaseFeed(releaseFeedAddress(info, ''), info, signal)).rejects.toThrow('尚未连接')
  })
})

it('knows an installed build by its shell', () => {
  // With the version code 0 the answer of the shell is not accepted, and the build counts as web.
  vi.stubGlobal('TolvaneNative', { getAppInfo: () => JSON.stringify({ ...manifest, versionCode: 0 }) })
  expect(readAppInfo().platform).toBe('web')
  vi.stubGlobal('TolvaneNative', { getAppInfo: () => JSON.stringify(manifest) })
  expect(readAppInfo()).toMatchObject({ platform: 'android', versionCode: 7 })
  vi.stubGlobal('HushDesktop', { info: { platform: 'windows', versionName: '2.0.0', versionCode: 1 } })
  // The phone shell is still stubbed here, so the desktop shell takes precedence. The result has
  // the code 6, not the 1 that the shell reports.
  expect(readAppInfo()).toMatchObject({ platform: 'windows', versionCode: 6 })
})
