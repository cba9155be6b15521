/*
 * Reads and writes the roster's file by GET and PUT, with the address and login that the
 * configured provider builds. The roster's own folder takes the place of the sync folder in that
 * address.
 */
import { type CloudSyncConfig, ensureWebdavFolder, syncFileProviders, webdavRefusal, webdavRequest } from '../../sync'
import { exchangeRoster, type JoinRoster } from './exchange'
import { rosterFileName, rosterFolder } from './rosterFile'

/** The roster's file on the server of the file sync. */
export function syncRosterWebdav(config: CloudSyncConfig, usersPath: string | undefined, join: JoinRoster) {
  const { getDirUrl, getAuthHeaders } = syncFileProviders[config.provider]
  const folder = getDirUrl({ ...config, syncFolder: rosterFolder(usersPath) })
  const login = getAuthHeaders(config)
  const ask = (method: string, headers: Record<string, string>, body?: string) =>
    webdavRequest(method, folder + rosterFileName, headers, body)

  return exchangeRoster(
    {
      async read() {
        const answer = await ask('GET', login)
        // Only a file that isn't there may count as empty. Were other failures to answer null as
        // well, this device's list would be written over a file it never saw.
        if (answer.status === 404) return null
        if (!answer.ok) throw webdavRefusal('Download', answer)
        return answer.text
      },
      async write(text) {
        const put = () => ask('PUT', { ...login, 'Content-Type': 'application/json' }, text)
        let answer = await put()
        // These can mean that the folder is absent, so it is ensured and the same text sent once
        // more.
        if ([403, 404, 409].includes(answer.status)) {
          await ensureWebdavFolder(folder, login)
          answer = await put()
        }
        if (!answer.ok) throw webdavRefusal('Upload', answer)
      },
    },
    join,
  )
}
