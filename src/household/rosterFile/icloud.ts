/*
 * Gives the exchange a read and a write on one iCloud Drive path, which follows from the
 * household's folder setting.
 */
import { icloudFiles } from '../../platform/icloudFiles'
import { exchangeRoster, type JoinRoster } from './exchange'
import { rosterFilePath, rosterFolder } from './rosterFile'

/** The roster's file in iCloud Drive. */
export function syncRosterIcloud(usersPath: string | undefined, join: JoinRoster) {
  const path = rosterFilePath(usersPath)
  return exchangeRoster(
    {
      read: () => icloudFiles.readFile(path),
      async write(text) {
        // A first refusal may only mean that the folder is absent; a second one fails the
        // exchange.
        if (await icloudFiles.writeFile(path, text)) return
        await icloudFiles.makeDir(rosterFolder(usersPath))
        if (!(await icloudFiles.writeFile(path, text))) throw new Error('iCloud did not take the file')
      },
    },
    join,
  )
}
