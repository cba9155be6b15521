import { readText } from '../../platform/localStore'
import { classifySnapshotRead, type DirectAccessTransport, decideSettledWrite } from '../../sync'
import { rosterEditKey } from '../roster'
import { exchangeRoster, type JoinRoster } from './exchange'
import { rosterFilePath } from './rosterFile'

/**
 * The roster's file in the folder that another app carries about. Nobody there keeps two devices from writing it back and
 * forth: only one whose user has just changed something writes at once, others when a difference has stood for a while.
 */
export function createFolderRoster(transport: Pick<DirectAccessTransport, 'rosterRead' | 'rosterWrite'>) {
  let [writtenAt, readAt, readBefore] = [0, 0, 0]
  let waiting: ReturnType<typeof decideSettledWrite>['pending'] | undefined

  return (usersPath: string | undefined, join: JoinRoster) => {
    const path = rosterFilePath(usersPath)
    return exchangeRoster(
      {
        async read() {
          const text = await transport.rosterRead(path)
          const read = classifySnapshotRead(text)
          if (read.kind === 'error') throw new Error(read.error)
          return text
        },
        mayWrite(missing) {
          const editedAt = Date.parse(readText(rosterEditKey) ?? '') || 0
          const isOwnEdit = editedAt > (writtenAt || readBefore)
          const { write, pending } = decideSettledWrite(waiting, missing, readAt)
          waiting = pending
          return isOwnEdit || write
        },
        async write(text) {
          if (!(await transport.rosterWrite(path, text))) throw new Error('The folder did not take the file')
          writtenAt = Date.now()
        },
      },
      file => {
        readBefore = readAt
        readAt = Date.now()
        return join(file)
      },
    )
  }
}
