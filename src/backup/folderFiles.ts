import { toDateKey } from '../lib/civilDate'
import type { Folder } from '../platform/folders'
import { parseStored } from './parseStored'

// The files of the backup folder: a live one with the latest planner, and dated snapshots. Others are never touched.

const liveFile = 'tolvane-data.json'
const snapshotName = /^tolvane-backup-\d{4}-\d\d-\d\d-\d{4}\.json$/

const minuteOf = (now: Date) => `${toDateKey(now)}-${now.toTimeString().slice(0, 5).replace(':', '')}`

const folderSnapshotName = (now: Date) => `tolvane-backup-${minuteOf(now)}.json`

/** Until it is closed, the former text stands: a write that is cut off changes nothing. */
async function writeFile(folder: Folder, name: string, content: string | Blob): Promise<void> {
  const file = await folder.getFileHandle(name, { create: true })
  const stream = await file.createWritable()
  await stream.write(content)
  await stream.close()
}

async function openFile(folder: Folder, name: string): Promise<File | null> {
  try {
    return await (await folder.getFileHandle(name)).getFile()
  } catch (error) {
    // Whatever else goes wrong says nothing of what stands there.
    if (error instanceof DOMException && error.name === 'NotFoundError') return null
    throw error
  }
}

/** Null when there is none, or none that can be understood. Fails when it can't be read. */
export async function readFolderLiveFile(folder: Folder): Promise<unknown> {
  const file = await openFile(folder, liveFile)
  return parseStored(await file?.text())
}

/** What no program understands may still be somebody's only copy: it goes on under another name. */
export async function keepUnreadableLiveFile(folder: Folder, now: Date): Promise<void> {
  const file = await openFile(folder, liveFile)
  if (file?.size) await writeFile(folder, `tolvane-data-unreadable-${minuteOf(now)}.json`, file)
}

export const writeFolderLiveFile = (folder: Folder, text: string) => writeFile(folder, liveFile, text)

/** The newest first. */
async function listFolderSnapshots(folder: Folder): Promise<string[]> {
  const names: string[] = []
  for await (const name of folder.keys()) if (snapshotName.test(name)) names.push(name)
  return names.sort().reverse()
}

/** Keeps the newest ones. */
export async function writeFolderSnapshot(folder: Folder, text: string, keep: number, now: Date): Promise<void> {
  await writeFile(folder, folderSnapshotName(now), text)
  for (const name of (await listFolderSnapshots(folder)).slice(keep)) {
    // The new one stands: else each change would add another.
    await folder.removeEntry(name).catch(error => console.error('Outdated snapshot could not be deleted:', error))
  }
}
