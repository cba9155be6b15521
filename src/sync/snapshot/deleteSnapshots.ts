import { icloudFiles } from '../../platform/icloudFiles'
import { askShell, isTrueAnswer, messageOf } from '../../platform/shellAnswers'
import { underSharedFileLock } from '../sharedFileLock'
import { directAccessTransport } from './directAccess/transport'

// For whoever erases everything everywhere. A round that still runs ends first, so that it can't write the file anew.

const fileName = 'tolvane-sync.json'

interface Deletion {
  attempted: boolean
  ok: boolean
}

/** What goes wrong becomes a line in `errors`. */
async function deleteFrom(place: string, errors: string[], remove: () => unknown): Promise<Deletion> {
  try {
    const ok = isTrueAnswer(await underSharedFileLock(() => askShell(remove)))
    if (!ok) errors.push(`${place} snapshot could not be deleted`)
    return { attempted: true, ok }
  } catch (error) {
    errors.push(`${place} snapshot: ${messageOf(error)}`)
    return { attempted: true, ok: false }
  }
}

export async function deleteIcloudSnapshot(errors: string[]): Promise<Deletion> {
  if (!icloudFiles.isAvailable()) return { attempted: false, ok: false }
  return deleteFrom('iCloud', errors, () => icloudFiles.deleteFile(fileName))
}

export async function deleteDirectAccessSnapshot(errors: string[]): Promise<Deletion> {
  // The shell may not have been asked yet whether there is a place.
  await directAccessTransport.isAvailable()
  if (!directAccessTransport.isConnected()) return { attempted: false, ok: false }
  return deleteFrom('Direct Access', errors, directAccessTransport.deleteSnapshot)
}
