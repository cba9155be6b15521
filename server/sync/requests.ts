import { statfsSync } from 'node:fs'
import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http'
import { dirname } from 'node:path'
import { type Call, Refusal } from './call'
import { createDeviceReports, createDevices } from './devices'
import { createEntities } from './entities'
import { createEvents } from './events'
import { createIntents } from './intents'
import { createSalts } from './salts'
import type { Store } from './store'

const biggestBody = 16 * 1024 * 1024
const diskFull = 13

export const isSyncRequest = ({ url = '' }: IncomingMessage) => /^\/(sync|salt|intents|events)([/?]|$)/.test(url)

const quotaExceeded = (quota: string, limit: number, used: number, requested: number) =>
  new Refusal(413, 'quota exceeded', { quota, limit, used, requested })

/** Split first and decoded then: an id may hold a slash. */
function pathOf(path: string): string[] {
  try {
    return path.split('/').slice(1).map(decodeURIComponent)
  } catch {
    throw new Refusal(400, 'the address is not well encoded')
  }
}

async function bodyOf(request: IncomingMessage): Promise<Call['body']> {
  const chunks: Buffer[] = []
  let size = 0
  // To its end, also when it is too big: many clients read no answer before they have sent everything.
  for await (const chunk of request) {
    size += chunk.length
    if (size <= biggestBody) chunks.push(chunk)
  }
  if (size > biggestBody) throw quotaExceeded('request', biggestBody, 0, size)
  if (size === 0) return {}
  try {
    const body = JSON.parse(Buffer.concat(chunks).toString())
    if (body && typeof body === 'object') return body
  } catch {}
  throw new Refusal(400, 'the body must be a JSON record')
}

function answer(response: ServerResponse, status: number, body: object) {
  response.writeHead(status, { 'Content-Type': 'application/json' }).end(JSON.stringify(body))
}

/** Answers the devices' requests. It notes down neither accounts nor tokens nor addresses. */
export function createSyncListener(store: Store): RequestListener {
  const devices = createDevices(store)
  const events = createEvents(store)
  const services = [createDeviceReports(store), createEntities(store), createIntents(store), createSalts(store)]

  function refusalOf(error: unknown): Refusal {
    if (error instanceof Refusal) return error
    if ((error as { errcode?: number }).errcode === diskFull) {
      const { bsize, blocks, bavail } = statfsSync(dirname(store.location() ?? ''))
      return quotaExceeded('disk', blocks * bsize, (blocks - bavail) * bsize, 0)
    }
    console.error(error)
    return new Refusal(500, 'the server failed')
  }

  async function handle(request: IncomingMessage, response: ServerResponse) {
    const [address = '', search] = (request.url ?? '').split(/\?(.*)/s)
    const { method = '', headers } = request
    // A device stops for good when its token is unknown. Some proxies take the header away: that is another matter.
    const token = /^Bearer (.+)$/i.exec(headers.authorization ?? '')?.[1]
    if (!token) throw new Refusal(401, 'credential missing')
    const findDevice = () => {
      const device = devices.find(token)
      if (!device) throw new Refusal(401, 'invalid credential')
      return device
    }
    findDevice()

    const path = pathOf(address)
    const query = new URLSearchParams(search)
    const body = await bodyOf(request)
    // Again: it may have been withdrawn while it sent this.
    const device = findDevice()
    const account = path[0] === 'salt' ? path[1] : (query.get('accountId') ?? body.accountId)
    if (account !== device.account) throw new Refusal(403, 'not an account of this device')
    const isEvents = method === 'GET' && path.join('/') === 'events'
    if (device.app && !isEvents && !(path[0] === 'sync' && path[1] === device.app))
      throw new Refusal(403, 'not an app of this device')
    if (isEvents) return events.open(response, device, () => devices.find(token) !== undefined)

    const call: Call = { method, path, query, body, account, device: device.id }
    for (const service of services) {
      const found = service(call)
      if (!found) continue
      answer(response, 200, found.body)
      if (found.event) events.tell(account, found.event)
      return
    }
    throw new Refusal(404, 'no such address')
  }

  return async (request, response) => {
    // Any page may ask: nothing but the token opens an account, and no browser adds that by itself.
    response.setHeader('Access-Control-Allow-Origin', '*')
    response.setHeader('Cache-Control', 'no-store')
    if (request.method === 'OPTIONS') {
      response.writeHead(204, {
        'Access-Control-Allow-Methods': 'GET, POST, PUT, DELETE',
        'Access-Control-Allow-Headers': 'Authorization, Content-Type',
        'Access-Control-Max-Age': '86400',
      })
      response.end()
      return
    }
    try {
      await handle(request, response)
    } catch (error) {
      // The line was cut: nobody is there to be answered.
      if (request.errored) return
      const { status, message, details } = refusalOf(error)
      answer(response, status, { error: message, ...details })
    }
  }
}
