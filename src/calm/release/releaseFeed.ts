/*
 * Works out which build is running from the desktop shell, the phone shell or web defaults, then
 * compares it with a JSON manifest. `checkReleaseFeed` takes the address that `releaseFeedAddress`
 * builds, gets the text through the phone bridge or `fetch`, limits its length, parses it and
 * passes it to `validateReleaseManifest`. Versions are compared only after that. Until then the
 * parsed fields are typed as unknown, so each one that is used has to be proved first.
 */
import { appVersionCode, appVersionName } from '../../lib/appVersion'
import { askPhone, phoneBridge, plannerDesktop } from '../../platform/bridges'

// Which build is running, and whether the maker's feed knows a newer one. Nothing is downloaded here: the user follows a
// link. Failures are texts for them.

export interface HushAppInfo {
  applicationId: string
  versionCode: number
  versionName: string
  channel: string
  platform: 'windows' | 'android' | 'web'
}

export interface ReleaseManifest {
  format: 'hush-planner-release'
  applicationId: string
  channel: string
  versionCode: number
  versionName: string
  downloadUrl: string
  sha256: string
  sizeBytes: number
  notes: string
}

// The running build

type Unchecked<T> = { [Field in keyof T]?: unknown }

/**
 * Serves for package sizes as well as version codes. Zero, fractions, numeric strings and numbers
 * above 2^53 - 1 fail.
 */
const isBuildNumber = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 1

function windowsInfo(): HushAppInfo | null {
  const info = plannerDesktop()?.info as Unchecked<HushAppInfo> | undefined
  // Without a desktop shell `info` is undefined, which also lands here; the null sends
  // `readAppInfo` on to the phone.
  if (info?.platform !== 'windows' || typeof info.versionName !== 'string') return null
  // The code comes from the bundle. It has to follow the spread, or a value from the shell would
  // win.
  return { ...(info as HushAppInfo), versionCode: appVersionCode }
}

function androidInfo(): HushAppInfo | null {
  const info = askPhone('getAppInfo') as Unchecked<HushAppInfo> | null
  // A null answer fails the first test, and `&&` stops there, so the later tests can read `info`
  // without `?.`.
  const isComplete =
    isBuildNumber(info?.versionCode) &&
    typeof info.applicationId === 'string' &&
    typeof info.versionName === 'string' &&
    (info.channel === 'preview' || info.channel === 'stable')
  return isComplete ? { ...(info as HushAppInfo), platform: 'android' } : null
}

/**
 * The first shell that gives usable details wins. Incomplete details from a phone end up as the
 * web build, not as an error.
 */
export const readAppInfo = (): HushAppInfo =>
  windowsInfo() ??
  androidInfo() ?? {
    applicationId: 'app.hush.duzaruz.debug',
    versionCode: appVersionCode,
    versionName: appVersionName,
    channel: 'preview',
    platform: 'web',
  }

/**
 * The web counts as APK too. `validateReleaseManifest` also uses this word, in lower case, as the
 * file extension it expects.
 */
export const packageKind = ({ platform }: HushAppInfo) => (platform === 'windows' ? 'EXE' : 'APK')

// Versions

/** A release ranks as a preview that no other follows. */
function versionNumbers(version: string): number[] {
  // "1.2.3-preview.4" gives 1, 2, 3, 4 and "1.2.3" gives 1, 2, 3, Infinity. "v1.2.3" and "1.2"
  // throw.
  const match = version.match(/^(\d+)\.(\d+)\.(\d+)(?:-preview\.(\d+))?$/)
  if (!match) throw new Error('发布版本格式不正确。')
  return match.slice(1).map(part => (part === undefined ? Number.POSITIVE_INFINITY : Number(part)))
}

export function compareReleaseVersions(a: string, b: string): -1 | 0 | 1 {
  const [one, other] = [versionNumbers(a), versionNumbers(b)]
  // The first differing part decides: 1.10.0 beats 1.9.9 at index 1, as 10 > 9, and
  // 1.2.3-preview.9 loses to 1.2.3 at index 3, as 9 < Infinity. Two equal releases give -1 here,
  // because Infinity equals itself.
  const place = one.findIndex((part, index) => part !== other[index])
  if (place < 0) return 0
  return Number(one[place]) > Number(other[place]) ? 1 : -1
}

// The feed

const feedHost: string = import.meta.env.VITE_RELEASE_FEED_URL ?? ''
/** Hosts beside the feed's that packages may come from, parted by commas. */
const releaseDownloadHosts: string = import.meta.env.VITE_RELEASE_DOWNLOAD_HOSTS ?? ''

/** Empty while no feed is connected. */
export const releaseFeedAddress = ({ platform }: HushAppInfo, host = feedHost): string =>
  host && `${host.replace(/\/+$/, '')}/updates/${platform === 'windows' ? 'windows' : 'latest'}.json`

/**
 * Used for the feed and for the package link alike. Callers go on with the parsed URL, whose host
 * is already in lower case.
 */
function checkFeedAddress(address: unknown): URL {
  let url: URL
  try {
    // A missing address becomes the text "undefined", which doesn't parse and so gets the message
    // below.
    url = new URL(String(address))
  } catch {
    throw new Error('发布地址格式不正确。')
  }
  const isLocal = /^localhost$|\.(local|invalid)$/i.test(url.hostname)
  if (url.protocol !== 'https:' || url.username || url.password || isLocal) {
    throw new Error('更新只允许可信的 HTTPS 发布地址。')
  }
  return url
}

/**
 * 262,144,000 bytes. A package of exactly this size still passes.
 */
const maxPackageBytes = 250 * 1024 * 1024

/** The manifest in its normal form. Fails unless it speaks of this build, and of a package from an allowed host. */
export function validateReleaseManifest(
  manifest: Unchecked<ReleaseManifest> | null,
  info: HushAppInfo,
  feedAddress: string,
  extraHosts = releaseDownloadHosts,
): ReleaseManifest {
  const feed = checkFeedAddress(feedAddress)
  const { applicationId, channel } = info
  // JSON `null` fails here by way of `?.`, so the manifest is known to exist from here on.
  if (
    manifest?.format !== 'hush-planner-release' ||
    manifest.applicationId !== applicationId ||
    manifest.channel !== channel
  ) {
    throw new Error('这个发布源不是当前应用或安装渠道，未提供下载。')
  }
  const { versionCode, versionName, sha256, sizeBytes, notes } = manifest
  if (!isBuildNumber(versionCode) || typeof versionName !== 'string' || versionName.length > 60) {
    throw new Error('发布版本信息不完整。')
  }
  // Called only for its throw. Android compares version codes later, so a malformed name would
  // otherwise go unnoticed there.
  versionNumbers(versionName)
  const download = checkFeedAddress(manifest.downloadUrl)
  // `host` includes a port other than the default, so an extra host on such a port must be listed
  // with it. An empty setting adds an empty entry, which no HTTPS address matches.
  const hosts = [feed.host, ...extraHosts.split(',').map(host => host.trim().toLowerCase())]
  const kind = packageKind(info)
  // Only the path is tested for the extension, so a query after the file name does no harm.
  if (!hosts.includes(download.host) || !download.pathname.toLowerCase().endsWith(`.${kind.toLowerCase()}`)) {
    throw new Error(`下载地址不在已配置的 ${kind} 发布源中。`)
  }
  const hasDigest = typeof sha256 === 'string' && /^[\da-f]{64}$/i.test(sha256)
  if (!hasDigest || !isBuildNumber(sizeBytes) || sizeBytes > maxPackageBytes) {
    throw new Error('安装包校验信息不完整。')
  }
  // Built field by field, so whatever else the manifest holds is dropped. Missing notes become
  // empty instead of failing the check.
  return {
    format: manifest.format,
    applicationId,
    channel,
    versionCode,
    versionName,
    downloadUrl: download.href,
    sha256: sha256.toLowerCase(),
    sizeBytes,
    notes: typeof notes === 'string' ? notes.slice(0, 4000) : '',
  }
}

const unreachable = '暂时连接不上更新发布源，请稍后重试。'
/**
 * Counted in UTF-16 units of the text, not in bytes.
 */
const maxManifestLength = 64_000

/** The phone shell asks past the rules that browsers have for other hosts. */
function manifestFromPhone(address: string): string {
  const answer = askPhone('fetchUpdateManifest', address) as { ok?: boolean; body?: unknown } | null
  if (!answer?.ok || typeof answer.body !== 'string') throw new Error(unreachable)
  return answer.body
}

async function manifestFromWeb(address: string, signal: AbortSignal): Promise<string> {
  try {
    // A redirect rejects, so the answer can't come from another address than the one that was
    // checked.
    const response = await fetch(address, { credentials: 'omit', cache: 'no-store', redirect: 'error', signal })
    // The `await` keeps a failure while reading the body inside this `try`; without it the raw
    // error would reach the caller.
    if (response.ok) return await response.text()
  } catch {
    // The browser's own words are English.
  }
  throw new Error(unreachable)
}

export interface ReleaseCheck {
  release: ReleaseManifest
  newer: boolean
}

export async function checkReleaseFeed(address: string, info: HushAppInfo, signal: AbortSignal): Promise<ReleaseCheck> {
  if (!address) {
    throw new Error(
      info.platform === 'windows'
        ? 'Windows 更新发布地址尚未连接。请下载新版 EXE 覆盖安装，不要先卸载；更新前建议导出备份。'
        : '更新发布地址尚未连接。现在可继续使用，正式发布后再检查更新。',
    )
  }
  checkFeedAddress(address)
  // A phone shell without this method falls back to the browser's `fetch`.
  const isOnPhone = info.platform === 'android' && phoneBridge()?.fetchUpdateManifest
  const text = isOnPhone ? manifestFromPhone(address) : await manifestFromWeb(address, signal)
  if (text.length > maxManifestLength) throw new Error('发布信息过大，已停止读取。')
  let manifest: Unchecked<ReleaseManifest> | null
  try {
    manifest = JSON.parse(text)
  } catch {
    throw new Error('发布信息无法读取，未提供下载。')
  }
  const release = validateReleaseManifest(manifest, info, address)
  // Android goes by code: 13 is newer than 12 whatever the names say. Elsewhere the names decide,
  // so 1.2.0 is newer than 1.2.0-preview.3. Equal versions are not newer.
  const newer =
    info.platform === 'android'
      ? release.versionCode > info.versionCode
      : compareReleaseVersions(release.versionName, info.versionName) === 1
  return { release, newer }
}
