/*
 * Plays another app that exchanges events with the planner through a common store. Four functions
 * wrap the stores (WebDAV, iCloud, a shared folder and the sync server) so that each takes an
 * event by file name and gives all texts by path. siblingApp works on that alone: send builds an
 * event and puts it, news reads back what others have emitted. With a passphrase, both need the
 * salt file to be in the store already.
 */
import { newIntentEventId } from '../src/intents/event/eventIds'
import { buildIntentEvent } from '../src/intents/event/schemas'
import { decryptIntentEnvelope, deriveIntentEventKey, encryptIntentEnvelope } from '../src/intents/event/sealedEvents'
import { fromBase64 } from '../src/lib/base64'
import { importRootKey, passphraseBytes } from '../src/lib/sealing'
import type { Household } from './ownSyncServer'
import { eventsFile, type sharedFolder } from './sharedFolder'
import type { WebdavServer } from './syncSteps'

const folder = 'ZELVO/events/'
const saltFile = `${folder}intents-encryption-salt.json`
const app = 'app.lifezelvo'

/** Where the apps of the family leave their events: one file each. */
interface EventFiles {
  /**
   * Takes the bare file name, while the paths of texts begin with the events folder.
   */
  put(name: string, text: string): unknown
  /** By path. */
  texts(): Map<string, string> | Promise<Map<string, string>>
}

export const webdavEvents = (server: WebdavServer): EventFiles => ({
  async put(name, text) {
    const { username, appPassword } = server.user
    const ask = (method: string, path: string, body: string | null = null) =>
      server.proxyFetch(
        method,
        server.address + path,
        { Authorization: `Basic ${btoa(`${username}:${appPassword}`)}` },
        body,
      )
    // MKCOL makes one level at a time, so the parent comes first. The answers aren't looked at, so
    // folders that exist already do no harm.
    for (const path of ['/ZELVO/', `/${folder}`]) await ask('MKCOL', path)
    await ask('PUT', `/${folder}${name}`, text)
  },
  // The server's paths begin with a slash, which is cut off to match the other stores.
  texts: () => new Map([...server.files].map(([path, { text }]) => [path.slice(1), text])),
})

type Shared = ReturnType<typeof sharedFolder>

export const icloudEvents = ({ files: { icloud } }: Shared): EventFiles => ({
  put: (name, text) => icloud.set(folder + name, text),
  texts: () => icloud,
})

/** In a folder that another app carries about, one file holds them all. */
export function sharedEvents({ files }: Shared): EventFiles {
  const events = (): { event_id: string }[] => JSON.parse(files.folder.get(eventsFile) ?? '{"events":[]}').events
  return {
    // The name isn't needed: texts makes it up again from the event's own id. The file is written
    // anew with the former events and this one at the end.
    put(_, text) {
      files.folder.set(
        eventsFile,
        JSON.stringify({ version: 1, writtenBy: app, events: [...events(), JSON.parse(text)] }),
      )
    },
    texts: () =>
      new Map([
        [saltFile, files.folder.get(saltFile) ?? '{}'],
        ...events().map(event => [`${folder}${event.event_id}.json`, JSON.stringify(event)] as const),
      ]),
  }
}

/** The server holds each event as a row, and the salt that goes with the account. */
export function vaultEvents({ vaultUrl, accountId, addDevice }: Household): EventFiles {
  const headers = { Authorization: `Bearer ${addDevice('lifeZELVO')}`, 'Content-Type': 'application/json' }
  const ask = async (path: string, body?: object) => {
    // Without a body, JSON.stringify gives undefined, and the GET is sent with none.
    const answer = await fetch(vaultUrl + path, { method: body ? 'POST' : 'GET', headers, body: JSON.stringify(body) })
    return answer.json()
  }
  return {
    put(name, text) {
      const expiresAt = new Date(Date.now() + 86_400_000).toISOString()
      // The row wants the id without ".json" and the text in Base64. btoa throws on characters
      // above U+00FF, so the text has to stay within them.
      const event = { eventId: name.replace('.json', ''), envelope: btoa(text), expiresAt }
      return ask('/intents/batch', { accountId, events: [event] })
    },
    async texts() {
      const { rows } = await ask(`/intents/list?accountId=${accountId}&since=0`)
      const events = rows.map((row: { eventId: string; envelope: string }) => [
        `${folder}${row.eventId}.json`,
        atob(row.envelope),
      ])
      return new Map([...events, [saltFile, JSON.stringify(await ask(`/salt/${accountId}`))]])
    },
  }
}

/** Another app of the family. With a passphrase it encrypts. */
export function siblingApp({ put, texts }: EventFiles, passphrase?: string) {
  // Two salts are at work: the store's turns the passphrase into the root key, and the one given
  // to the returned function derives the key of a single event from it.
  async function keyForSalt() {
    const { salt } = JSON.parse((await texts()).get(saltFile) ?? '{}')
    const rootKey = await importRootKey(await passphraseBytes(passphrase ?? '', fromBase64(salt)))
    return (salt: Uint8Array<ArrayBuffer>) => deriveIntentEventKey(rootKey, salt)
  }

  return {
    async send(action: string, payload: object, time: Date): Promise<void> {
      const eventId = newIntentEventId(time)
      // For other actions this is false, and spreading false adds nothing. A source_app in the
      // payload itself wins, as it is spread later.
      const source = action === 'create' && { source_app: app }
      const draft = { action, payload: { ...source, ...payload }, emittedBy: app, emittedAt: time, eventId }
      const event = passphrase ? await encryptIntentEnvelope(draft, await keyForSalt()) : buildIntentEvent(draft)
      await put(`${eventId}.json`, JSON.stringify(event))
    },

    /** What the planner has told of its tasks and goals. */
    async news(): Promise<string[]> {
      const key = passphrase ? await keyForSalt() : null
      const files = [...(await texts())].filter(([path]) => path.startsWith(folder) && !path.includes('salt'))
      // The sender can be read without the key, so the app's own events drop out before anything
      // is decrypted.
      const own = files.map(([, text]) => JSON.parse(text)).filter(event => event.emitted_by !== app)
      const events = await Promise.all(own.map(event => (key ? decryptIntentEnvelope(event, key) : event)))
      // A "create" titled "Tea" gives "create: Tea", unless its payload names an event, which then
      // takes the place of the action. Sorting makes the result independent of the store's order.
      return events.map(({ action, payload }) => `${payload.event ?? action}: ${payload.title}`).sort()
    },
  }
}
