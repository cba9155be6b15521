import { i18n } from '../core'
import { toDateKey } from '../lib/civilDate'
import { elementsNamed } from '../lib/elementsNamed'
import { hostOf } from '../lib/hostOf'
import { unseal } from '../platform/secrets'
import {
  type ConnectionTest,
  emptyConfig,
  encryptText,
  ensureWebdavFolder,
  hasEncryptionReady,
  isFileEncryptionOn,
  readStoredConfig,
  restoreKey,
  serverAddress,
  syncFileProviders,
  webdavRefusal,
  webdavRequest,
} from '../sync'
import { type AutoBackupConfig, addressFields } from './backupConfig'

// Backups as files on a WebDAV server, in a folder beside the sync file.

export interface RemoteBackup {
  filename: string
  lastModified: string | null
}

const prefix = 'tolvane-backup-'
/** What an upload names its files. Others may have been laid there by hand. */
const ownName = /^tolvane-backup-\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d\.json$/

const newFilename = (now: Date) =>
  `${prefix}${toDateKey(now)}T${now.toTimeString().slice(0, 8).replaceAll(':', '-')}.json`

/** Some servers tell no times, or the same for all. The names hold them, too. */
const byAge = (one: RemoteBackup, other: RemoteBackup) =>
  (other.lastModified ?? '').localeCompare(one.lastModified ?? '') || other.filename.localeCompare(one.filename)

/** What has to go after an upload, of a list with the newest first. */
export const outdatedFiles = (backups: RemoteBackup[], keep: number, uploaded: string): string[] =>
  backups
    .map(({ filename }) => filename)
    .filter(filename => ownName.test(filename))
    .slice(keep)
    .filter(filename => filename !== uploaded)

function readResponse(response: Element): RemoteBackup[] {
  const [address] = elementsNamed(response, 'href')
  const [modified] = elementsNamed(response, 'getlastmodified')
  const segment = address?.textContent?.trim().split('/').filter(Boolean).at(-1) ?? ''
  const time = new Date(modified?.textContent ?? '')
  try {
    const filename = decodeURIComponent(segment)
    if (!filename.startsWith(prefix) || !filename.endsWith('.json')) return []
    return [{ filename, lastModified: Number.isNaN(time.getTime()) ? null : time.toISOString() }]
  } catch {
    return []
  }
}

/** Encrypted as soon as this device holds a key; where the sync's files are, it has to. */
async function sealText(text: string): Promise<string> {
  const isReady = hasEncryptionReady() || (await restoreKey())
  return isReady || isFileEncryptionOn() ? JSON.stringify(await encryptText(text)) : text
}

const hostIn = (remote: AutoBackupConfig['remote']) =>
  hostOf(serverAddress(remote[addressFields[remote.provider]] ?? ''))

/** Another server doesn't get the password of the one before: backups go there as soon as they are due. */
export function withServer(remote: AutoBackupConfig['remote'], changes: Partial<AutoBackupConfig['remote']>) {
  const [host, changed] = [hostIn(remote), { ...remote, ...changes }]
  return { ...changed, appPassword: !host || host === hostIn(changed) ? changed.appPassword : '' }
}

/** A server as the user has named it. The folder is that of the file sync. */
export async function openBackupServer(remote: AutoBackupConfig['remote']) {
  const { syncFolder } = readStoredConfig() ?? emptyConfig
  const appPassword = (await unseal(remote.appPassword ?? '')) ?? ''
  const config = { ...emptyConfig, ...remote, appPassword, syncFolder }
  const { getDirUrl, getAuthHeaders } = syncFileProviders[remote.provider]
  const folder = `${getDirUrl(config)}backups/`
  const login = getAuthHeaders(config)

  const ask = (method: string, filename: string, body?: string) =>
    webdavRequest(
      method,
      folder + encodeURIComponent(filename),
      body ? { ...login, 'Content-Type': 'application/json' } : login,
      body,
    )
  const look = (Depth: '0' | '1') => webdavRequest('PROPFIND', folder, { ...login, Depth })

  return {
    /** Answers the name of the new file. */
    async uploadBackup(text: string, now: Date): Promise<string> {
      const filename = newFilename(now)
      const body = await sealText(text)
      let answer = await ask('PUT', filename, body)
      if ([404, 409].includes(answer.status)) {
        await ensureWebdavFolder(folder, login)
        answer = await ask('PUT', filename, body)
      }
      // A login page in front of the server takes anything, and stores nothing.
      if (!answer.ok || (answer.status === 200 && answer.text)) throw webdavRefusal('Upload', answer)
      return filename
    },

    /** The newest first. */
    async listBackups(): Promise<RemoteBackup[]> {
      const answer = await look('1')
      if (answer.status === 404) return []
      if (answer.status !== 207) throw webdavRefusal('List', answer)
      const reply = new DOMParser().parseFromString(answer.text, 'text/xml')
      return elementsNamed(reply, 'response').flatMap(readResponse).sort(byAge)
    },

    /** As it stands there, which may be encrypted. */
    async downloadBackup(filename: string): Promise<unknown> {
      const answer = await ask('GET', filename)
      if (!answer.ok) throw webdavRefusal('Download', answer)
      try {
        return JSON.parse(answer.text)
      } catch (cause) {
        throw new Error('Invalid backup file', { cause })
      }
    },

    async deleteBackup(filename: string): Promise<void> {
      const answer = await ask('DELETE', filename)
      if (!answer.ok && answer.status !== 404) throw webdavRefusal('Delete', answer)
    },

    async testConnection(): Promise<ConnectionTest> {
      const { status } = await look('0')
      if ([200, 207, 404].includes(status)) return { success: true }
      const error =
        status === 401
          ? i18n.t('sync.provider.invalidCredentials')
          : i18n.t('sync.provider.unexpectedResponse', { answer: status })
      return { success: false, error }
    },
  }
}
