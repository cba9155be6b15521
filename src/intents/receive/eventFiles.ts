import { parseIntentFileName } from '../event/eventIds'
import type { EventFolder } from '../folders/eventFolder'
import { loadWebdavIntentsKey } from '../keys/intentKeys'
import { BrokenEventError, type EventSource } from './receiveAll'

/** Far more than any event needs. Reading a longer text would hold up the page. */
const longestText = 1_000_000

function parse(text: string): unknown {
  if (text.length > longestText) return 'too long'
  try {
    return JSON.parse(text)
  } catch {
    throw new BrokenEventError('no complete JSON')
  }
}

/** Events that lie in a folder, each in a file of its own. In iCloud all apps of the family write them plain. */
export const eventFiles = (folder: EventFolder, retentionMs: number, bound: string | null): EventSource => ({
  name: folder.name,
  place: folder.place,
  retentionMs,
  bound,
  ...(folder.name === 'icloud'
    ? { only: { form: 'plain', refusal: 'encrypted_on_icloud' } }
    : { loadKey: loadWebdavIntentsKey }),
  list: async () =>
    (await folder.list()).flatMap(name => {
      const file = parseIntentFileName(name)
      const read = async () => {
        const text = await folder.read(name)
        return text === null ? null : parse(text)
      }
      return file ? [{ id: file.event_id, read }] : []
    }),
})

/**
 * Deletes what this device has dealt with long ago. How old an event is says little: a clock that is wrong would delete
 * what others have yet to read. Fails when a file stays.
 */
export async function collectIntentFiles(folder: EventFolder, ended: ReadonlySet<string>): Promise<void> {
  for (const name of await folder.list()) {
    const file = parseIntentFileName(name)
    if (file && ended.has(file.event_id)) await folder.remove(name)
  }
}
