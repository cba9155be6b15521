import { fromBase64, toBase64 } from '../../lib/base64'
import { randomBytes } from '../../lib/sealing'
import { classifySnapshotRead, directAccessTransport } from '../../sync'
import { parseIntentFileName } from '../event/eventIds'
import { eventSetFile } from '../folders/eventSetFile'
import { FolderError, openWebdavFolder } from '../folders/webdavFolder'
import { eventsFolder, hasWebdavLogin, type IntentConfig } from '../intentConfig'

// Passphrase and salt make the key of events. All devices and apps that share a folder take its salt from the same file.

const saltFileName = 'intents-encryption-salt.json'
const saltLength = 16

export interface SaltPlace {
  /** A key belongs to the place for which it was made. */
  place: string
  /** Null when there is no such file. */
  read(): Promise<string | null>
  /** Leaves a file as it is that another device has written meanwhile. */
  writeFirst(text: string): Promise<void>
  /** What was sent there last, the newest first. */
  events(): AsyncIterable<unknown>
}

/** Far enough back to meet one that is encrypted. */
const eventsLookedAt = 20

function onWebdav(config: IntentConfig): SaltPlace {
  const folder = openWebdavFolder(config)
  return {
    place: folder.place,
    async read() {
      try {
        return await folder.read(saltFileName)
      } catch (error) {
        throw error instanceof FolderError ? new FolderError('Failed to fetch salt file', error.status) : error
      }
    },
    async writeFirst(text) {
      const { ok, status } = await folder.put(saltFileName, text, { 'If-None-Match': '*' })
      if (!ok && status !== 412) throw new FolderError('Failed to write salt file', status)
    },
    async *events() {
      const names = (await folder.list()).filter(parseIntentFileName).sort().reverse()
      for (const name of names.slice(0, eventsLookedAt)) {
        // What is broken there says nothing of a key.
        const read = classifySnapshotRead(await folder.read(name))
        if (read.kind === 'snapshot') yield read.remote
      }
    },
  }
}

async function inSharedFolder(config: IntentConfig | null): Promise<SaltPlace | null> {
  const { files, writeFileAt, isAvailable, getSnapshot } = directAccessTransport
  // Where single files were chosen, there is no place for another one.
  if (!files.supported() || !(await isAvailable())) return null
  const path = `${eventsFolder(config)}/${saltFileName}`
  return {
    place: `${getSnapshot().path ?? getSnapshot().name} ${path}`,
    async read() {
      const read = classifySnapshotRead(await files.read(path))
      if (read.kind === 'absent') return null
      if (read.kind === 'snapshot') return read.text
      throw new Error(`Failed to fetch salt file: ${read.kind === 'error' ? read.error : read.kind}`)
    },
    async writeFirst(text) {
      if (!(await writeFileAt(path, text))) throw new Error('Failed to write salt file')
    },
    async *events() {
      yield* (await eventSetFile.read()).events.toReversed()
    },
  }
}

/** Null when there is neither a server nor a folder that can be reached. */
export const saltPlaceOf = async (config: IntentConfig | null): Promise<SaltPlace | null> =>
  hasWebdavLogin(config) ? onWebdav(config) : inSharedFolder(config)

type Salt = Uint8Array<ArrayBuffer>

/** Null when there is no salt file. */
export async function readIntentsSalt({ read }: SaltPlace): Promise<Salt | null> {
  const text = await read()
  if (text === null) return null
  try {
    const salt = fromBase64(JSON.parse(text).salt)
    if (salt.length === saltLength) return salt
  } catch {
    // A hotel's page, or half a file.
  }
  throw new Error('The salt file holds no salt')
}

/** Makes the file when there is none. Of two devices that do so at once, both take what the file then holds. */
export async function loadIntentsSaltFile(place: SaltPlace): Promise<Salt> {
  const present = await readIntentsSalt(place)
  if (present) return present
  const salt = toBase64(randomBytes(saltLength))
  await place.writeFirst(JSON.stringify({ version: 1, salt, created_at: new Date().toISOString() }))
  const written = await readIntentsSalt(place)
  if (!written) throw new Error('The salt file was not kept')
  return written
}
