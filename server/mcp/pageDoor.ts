import type { IncomingMessage, RequestListener, ServerResponse } from 'node:http'
import type { McpResponse } from '../../src/mcp/protocol'
import type { BridgeCommand } from '../../src/platform/assistantServer'
import { readUpTo } from '../readUpTo'
import { refusalOf } from '../relay'
import { isFromHere, passwordLock, refuseWithout } from '../relayLocks'
import type { Assistants } from './assistants'

const path = '/api/assistants'

/** A week of somebody's longest notes, many times over. */
const longestCommand = 64 * 1024 * 1024

function answer(response: ServerResponse, status: number, body: object | string) {
  const type = typeof body === 'string' ? 'text/plain; charset=utf-8' : 'application/json'
  response.writeHead(status, { 'Content-Type': type, 'Cache-Control': 'no-store' })
  response.end(typeof body === 'string' ? body : JSON.stringify(body))
}

async function commandOf(request: IncomingMessage): Promise<BridgeCommand | null> {
  const body = await readUpTo(longestCommand, request.iterator({ destroyOnReturn: false }))
  request.resume()
  return body && JSON.parse(Buffer.from(body).toString())
}

async function carryOut(assistants: Assistants, command: BridgeCommand, hasKey: boolean): Promise<object | undefined> {
  // A browser to which nothing is allowed may look, and ask its user.
  if (command.type === 'get') return assistants.present(hasKey)
  if (command.type === 'transition') return assistants.change(command.action, hasKey)
  if (!hasKey) return undefined
  switch (command.type) {
    case 'undo':
      return assistants.undo(command.groupKey)
    case 'set-up-claude':
      return assistants.setUp(command.token)
    case 'take':
      return { request: assistants.line.take(command.id) }
    case 'answer':
      assistants.line.answer(command.answer as McpResponse)
      return {}
    case 'forget':
      await assistants.forget()
      return {}
  }
}

/** Where the planner's own page speaks with this program; `page` answers all other requests. */
export const withPageDoor =
  (assistants: Assistants, page: RequestListener): RequestListener =>
  async (request, response) => {
    const asked = request.url?.split('?')[0]
    // Only this computer's own names open it.
    if (asked === '/local-bridge.json' && isFromHere(request))
      return answer(response, 200, { path, platform: process.platform })
    if (asked !== path) return page(request, response)
    const refusal = isFromHere(request)
      ? refusalOf(request)
      : { status: 403, reason: 'Only this computer may ask this' }
    if (refusal) return answer(response, refusal.status, refusal.reason)
    const key = request.headers['x-bridge-key']
    const hasKey = () => typeof key === 'string' && assistants.isKey(key)
    if (request.method === 'GET') {
      if (hasKey()) assistants.line.open(response)
      else answer(response, 403, 'This browser has no key')
      return
    }
    try {
      const command = await commandOf(request)
      // Only now: whoever sends a command bit by bit may have lost the key to another browser meanwhile.
      const isKnown = hasKey()
      // Whoever consents gets a key. A proxy that passes on a browser's own headers looks like this computer.
      const missing = !isKnown && command?.type === 'transition' && passwordLock(request)
      if (missing) return refuseWithout(missing, response)
      const result = command && (await carryOut(assistants, command, isKnown))
      if (result) answer(response, 200, result)
      else answer(response, 403, 'This browser may not ask this')
    } catch (error) {
      console.error('[assistants]', (error as Error).name)
      answer(response, 500, 'The program that serves the planner has failed')
    }
  }
