import { textToBase64 } from '../../lib/base64'
import { ensureWebdavFolder, serverAddress, type WebdavAnswer, webdavRequest } from '../../sync'
import { deliveryOf, notInReach } from '../deliver/delivery'
import { eventsFolder, type IntentConfig } from '../intentConfig'
import type { EventFolder } from './eventFolder'

// The events folder on a WebDAV server of the user's own.

/** An answer other than the hoped-for one. */
export class FolderError extends Error {
  constructor(
    work: string,
    readonly status: number,
  ) {
    super(`${work}: HTTP ${status}`)
  }
}

/** Servers lock out whoever sends a refused password again and again: it is tried anew after this time, or a new one. */
const refusedLoginMs = 60 * 60_000
const refusal = () => new FolderError('The login was refused', 401)
let refused: { login: string; until: number } | null = null

/** The settings were saved anew. */
export function forgetRefusal(): void {
  refused = null
}

const gone = [404, 410]
/** Apache says 403 to a write into a folder that is not there, too. */
const missingFolder = [403, 404, 409]
const onlyNames = '<?xml version="1.0"?><propfind xmlns="DAV:"><prop><resourcetype/></prop></propfind>'

/** A hotel's network answers every request with its own page. */
const isForeignPage = ({ status, text }: WebdavAnswer) => status === 200 && text.trimStart().startsWith('<')

/**
 * The names in a list of files. The browser's own reader would hold the page up for a tenth of a second with 3,000 of them,
 * and no name that counts has a sign for which XML has another.
 */
function namesIn(list: string): string[] {
  if (!/<([\w.-]+:)?multistatus\b/.test(list)) throw new Error('The server sent no list of files')
  return Array.from(list.matchAll(/<(?:[\w.-]+:)?href\b[^>]*>([^<]*)</g), ([, address = '']) => {
    const name = address.trim().split('/').findLast(Boolean) ?? ''
    try {
      return decodeURIComponent(name)
    } catch {
      return name
    }
  })
}

export function openWebdavFolder(config: IntentConfig) {
  const folder = eventsFolder(config).replace(/[?#]/g, encodeURIComponent)
  const address = `${serverAddress(config.webdavUrl)}/${folder && `${folder}/`}`
  const login = { 'X-WebDAV-Auth': `Basic ${textToBase64(`${config.username}:${config.appPassword}`)}` }
  const place = `${config.username} ${address}`
  const known = `${place} ${login['X-WebDAV-Auth']}`

  async function ask(method: string, name = '', headers: Record<string, string> = {}, body?: string) {
    if (refused?.login === known && Date.now() < refused.until) throw refusal()
    const answer = await webdavRequest(method, address + encodeURIComponent(name), { ...login, ...headers }, body)
    if (answer.status !== 401) return answer
    refused = { login: known, until: Date.now() + refusedLoginMs }
    throw refusal()
  }

  async function put(name: string, text: string, headers: Record<string, string> = {}): Promise<WebdavAnswer> {
    const write = () => ask('PUT', name, { ...headers, 'Content-Type': 'application/json' }, text)
    const answer = await write()
    if (!missingFolder.includes(answer.status)) return answer
    await ensureWebdavFolder(address, login)
    return write()
  }

  return {
    name: 'webdav' as const,
    place,
    put,

    async list(): Promise<string[]> {
      const answer = await ask('PROPFIND', '', { Depth: '1', 'Content-Type': 'application/xml' }, onlyNames)
      if (answer.status === 404) return []
      if (answer.status !== 207) throw new FolderError('The folder was not listed', answer.status)
      return namesIn(answer.text)
    },

    async read(name: string): Promise<string | null> {
      const answer = await ask('GET', name)
      if (gone.includes(answer.status)) return null
      if (!answer.ok) throw new FolderError(`${name} was not read`, answer.status)
      return answer.text
    },

    async write(name: string, text: string) {
      try {
        const answer = await put(name, text)
        if (isForeignPage(answer)) return notInReach
        // The folder could not be made just now.
        if ([404, 409].includes(answer.status)) return { ...deliveryOf(503), error: `HTTP ${answer.status}` }
        return deliveryOf(answer.status)
      } catch (error) {
        return error instanceof FolderError ? deliveryOf(error.status) : notInReach
      }
    },

    async remove(name: string): Promise<void> {
      const answer = await ask('DELETE', name)
      if (!answer.ok && !gone.includes(answer.status)) throw new FolderError(`${name} was not deleted`, answer.status)
    },
  } satisfies EventFolder & { put: unknown }
}
