import { fetchJson } from '../../platform/http'
import { readText, writeText } from '../../platform/localStore'

const cacheKey = 'tolvane-version-check'
const restMs = 3_600_000

/** Where the project publishes its releases, as the build sets it. */
interface ReleasePages {
  /** The address of the code host's public interface. */
  api: string
  /** The address of its pages. */
  web: string
  /** The project's path on it. */
  repository: string
}

export type UpdateInfo =
  { updateAvailable: true; latestVersion: string; releaseUrl: string } | { updateAvailable: false }

const withoutPrefix = (version: string) => version.replace(/^v/, '')

const piecesOf = (version: string) =>
  withoutPrefix(version)
    .split('.')
    .map(piece => Number.parseInt(piece, 10) || 0)

/** Three figures count; what follows them, as in "2.0.0-preview.7", does not. */
export function isNewerVersion(latest: string, current: string): boolean {
  const [one, other] = [piecesOf(latest), piecesOf(current)]
  const place = [0, 1, 2].find(index => (one[index] ?? 0) !== (other[index] ?? 0))
  return place !== undefined && (one[place] ?? 0) > (other[place] ?? 0)
}

function readCache(current: string, now: Date): UpdateInfo | null {
  try {
    const { timestamp, version, result } = JSON.parse(readText(cacheKey) ?? '{}')
    const age = now.getTime() - timestamp
    // Below zero when the clock was set back.
    return version === current && age >= 0 && age < restMs ? result : null
  } catch {
    return null
  }
}

/** The newest release, or the newest tag of a project that has published none. */
async function findLatest({ api, web, repository }: ReleasePages) {
  const release = (await fetchJson(`${api}/repos/${repository}/releases/latest`)) as Record<string, unknown> | null
  if (release) return { name: release.tag_name, page: release.html_url }
  const tags = (await fetchJson(`${api}/repos/${repository}/tags?per_page=1`)) as { name?: unknown }[] | null
  return { name: tags?.[0]?.name, page: `${web}/${repository}/releases` }
}

const isWebAddress = (text: unknown): text is string => typeof text === 'string' && /^https?:\/\//.test(text)

/** Asks at most once an hour. Whatever fails counts as no update, and is asked again the next time. */
export async function checkForUpdate(current: string, pages: ReleasePages, now: Date): Promise<UpdateInfo> {
  const known = readCache(current, now)
  if (known) return known
  try {
    const { name, page } = await findLatest(pages)
    if (typeof name !== 'string' || !name || !isWebAddress(page)) return { updateAvailable: false }
    const latestVersion = withoutPrefix(name)
    const result: UpdateInfo = isNewerVersion(latestVersion, current)
      ? { updateAvailable: true, latestVersion, releaseUrl: page }
      : { updateAvailable: false }
    storeAnswer({ timestamp: now.getTime(), version: current, result })
    return result
  } catch {
    return { updateAvailable: false }
  }
}

function storeAnswer(answer: object) {
  try {
    writeText(cacheKey, JSON.stringify(answer))
  } catch {
    // With a full store, the next check asks again.
  }
}
