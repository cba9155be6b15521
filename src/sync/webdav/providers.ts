import i18n, { type ParseKeys } from 'i18next'
import { textToBase64 } from '../../lib/base64'
import { phoneBridge } from '../../platform/bridges'
import { isHostedApp, outsideServices } from '../../platform/outsideServices'
import { SyncError, type SyncErrorCode } from '../syncError'
import { defaultSyncFolder, type syncProviderIds } from './defaults'
import { ensureWebdavFolder, type WebdavAnswer, webdavRequest } from './requests'
import { normalizeEtag } from './tags'

// Where each kind of server keeps the sync file, and how it is read and written there. What stands in it is of no concern.

type SyncProviderId = (typeof syncProviderIds)[number]

export interface CloudSyncConfig {
  enabled: boolean
  provider: SyncProviderId
  nextcloudUrl: string
  webdavUrl: string
  username: string
  appPassword: string
  syncFolder: string
  encryptionEnabled: boolean
}

export interface SyncConfigField {
  key: 'nextcloudUrl' | 'webdavUrl' | 'username' | 'appPassword'
  label: ParseKeys
  type: 'url' | 'text' | 'password'
  placeholder: string
}

/** What must be true of the file for a write to happen; null writes whatever stands there. */
export type WriteCondition = { ifMatch: string } | { ifNoneMatch: '*' } | null

/** `message` says more than that the connection works. */
export type ConnectionTest = { success: true; message?: string } | { success: false; error: string }

const syncFilename = 'tolvane-sync.json'

interface ProviderKind {
  configFields: SyncConfigField[]
  helpText: ParseKeys
  /** The address under which the sync folder stands, without a slash at its end. */
  rootOf(config: CloudSyncConfig): string
  /** What the server answers to a write into a folder that is not there. */
  missingFolder: number[]
  /** What a test asks for, and the answers that are well. A missing file or folder is made by the first write. */
  test: { method: 'PROPFIND' | 'GET'; fine: number[] }
  unauthorized: ParseKeys
  forbidden(): ParseKeys
}

/** The address without a slash at its end. Browsers hide the "https://", so people leave it out. */
export function serverAddress(typed: string): string {
  const address = typed.trim().replace(/\/+$/, '')
  return !address || /^https?:/i.test(address) ? address : `https://${address}`
}

/** The address of a folder as typed. These two signs would end the path. */
const folderPath = (folder: string) =>
  (folder || defaultSyncFolder).replace(/^\/+|\/+$/g, '').replace(/[?#]/g, encodeURIComponent)

const codes: Record<number, SyncErrorCode> = {
  401: 'AUTH_FAILURE',
  403: 'FORBIDDEN',
  404: 'WRONG_ADDRESS',
  405: 'WRONG_ADDRESS',
  409: 'WRONG_ADDRESS',
  412: 'PRECONDITION_FAILED',
  423: 'LOCKED',
  507: 'QUOTA_EXCEEDED',
}

export const refusal = (work: string, { status, statusText }: WebdavAnswer) =>
  new SyncError(codes[status] ?? 'NETWORK_ERROR', `${work} failed: ${status} ${statusText}`.trim())

function createProvider({ configFields, helpText, ...kind }: ProviderKind) {
  const getDirUrl = (config: CloudSyncConfig) => `${kind.rootOf(config)}/${folderPath(config.syncFolder)}/`
  const getFileUrl = (config: CloudSyncConfig) => getDirUrl(config) + syncFilename
  const getAuthHeaders = ({ username, appPassword }: CloudSyncConfig) => ({
    'X-WebDAV-Auth': `Basic ${textToBase64(`${username}:${appPassword}`)}`,
  })

  return {
    configFields,
    helpText,
    getFileUrl,
    getDirUrl,
    getAuthHeaders,

    /** Null when there is no file. With the tag of a known text, the server need not send it again. */
    async read(
      config: CloudSyncConfig,
      knownTag?: string | null,
    ): Promise<{ text: string; etag: string | null } | 'unchanged' | null> {
      const headers = { ...getAuthHeaders(config), ...(knownTag && { 'If-None-Match': knownTag }) }
      const answer = await webdavRequest('GET', getFileUrl(config), headers)
      if (answer.status === 404) return null
      if (answer.status === 304 && knownTag) return 'unchanged'
      if (!answer.ok) throw refusal('Download', answer)
      return { text: answer.text, etag: normalizeEtag(answer.etag) }
    },

    /** Answers the new tag, where the server tells it. */
    async write(config: CloudSyncConfig, text: string, condition: WriteCondition): Promise<string | null> {
      const login = getAuthHeaders(config)
      const headers = {
        ...login,
        'Content-Type': 'application/json',
        ...(condition && ('ifMatch' in condition ? { 'If-Match': condition.ifMatch } : { 'If-None-Match': '*' })),
      }
      const put = () => webdavRequest('PUT', getFileUrl(config), headers, text)
      let answer = await put()
      if (kind.missingFolder.includes(answer.status)) {
        await ensureWebdavFolder(getDirUrl(config), login)
        answer = await put()
      }
      if (!answer.ok) throw refusal('Upload', answer)
      return normalizeEtag(answer.etag)
    },

    async test(config: CloudSyncConfig): Promise<ConnectionTest> {
      const { method, fine } = kind.test
      const address = method === 'GET' ? getFileUrl(config) : getDirUrl(config)
      const headers = { ...getAuthHeaders(config), ...(method === 'PROPFIND' && { Depth: '0' }) }
      try {
        const { status, statusText } = await webdavRequest(method, address, headers)
        if (fine.includes(status)) return { success: true }
        if (status === 401) return { success: false, error: i18n.t(kind.unauthorized) }
        if (status === 403) return { success: false, error: i18n.t(kind.forbidden()) }
        const answer = `${status} ${statusText}`.trim()
        return { success: false, error: i18n.t('sync.provider.unexpectedResponse', { answer }) }
      } catch (error) {
        return { success: false, error: (error as SyncError).message }
      }
    },
  }
}

const askForFolder: ProviderKind['test'] = { method: 'PROPFIND', fine: [200, 207, 404] }
const username = {
  key: 'username',
  label: 'backup.fields.username',
  type: 'text',
  placeholder: 'your-username',
} as const

export const syncFileProviders: Record<SyncProviderId, SyncFileProvider> = {
  nextcloud: createProvider({
    configFields: [
      {
        key: 'nextcloudUrl',
        label: 'backup.fields.nextcloudUrl',
        type: 'url',
        placeholder: 'https://cloud.example.com',
      },
      username,
      {
        key: 'appPassword',
        label: 'backup.fields.appPassword',
        type: 'password',
        placeholder: 'xxxxx-xxxxx-xxxxx-xxxxx-xxxxx',
      },
    ],
    helpText: 'sync.provider.nextcloudHelp',
    rootOf: config =>
      `${serverAddress(config.nextcloudUrl)}/remote.php/dav/files/${encodeURIComponent(config.username)}`,
    missingFolder: [404, 409],
    test: askForFolder,
    unauthorized: 'sync.provider.nextcloudUnauthorized',
    forbidden: () => 'sync.provider.nextcloudForbidden',
  }),
  koofr: createProvider({
    configFields: [
      { key: 'username', label: 'sync.provider.email', type: 'text', placeholder: 'you@example.com' },
      { key: 'appPassword', label: 'backup.fields.appPassword', type: 'password', placeholder: 'your-app-password' },
    ],
    helpText: 'sync.provider.koofrHelp',
    rootOf: () => `${outsideServices.koofr}/dav/Koofr`,
    missingFolder: [404, 409],
    test: askForFolder,
    unauthorized: 'sync.provider.koofrUnauthorized',
    forbidden: () =>
      phoneBridge()?.httpRequest
        ? 'sync.provider.koofrForbidden'
        : isHostedApp()
          ? 'sync.provider.koofrForbiddenHosted'
          : 'sync.provider.koofrForbiddenRelay',
  }),
  webdav: createProvider({
    configFields: [
      { key: 'webdavUrl', label: 'backup.fields.webdavUrl', type: 'url', placeholder: 'https://dav.example.com' },
      username,
      {
        key: 'appPassword',
        label: 'sync.provider.passwordOrAppPassword',
        type: 'password',
        placeholder: 'your-password',
      },
    ],
    helpText: 'sync.provider.webdavHelp',
    rootOf: config => serverAddress(config.webdavUrl),
    missingFolder: [404, 409, 403],
    test: { method: 'GET', fine: [200, 404] },
    unauthorized: 'sync.provider.webdavUnauthorized',
    forbidden: () => 'sync.provider.webdavForbidden',
  }),
}

export type SyncFileProvider = ReturnType<typeof createProvider>
