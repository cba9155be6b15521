/*
 * Starts the planner's server with its way in for assistants in a folder of its own, and connects
 * a client to it. The pages get a port of the system's choice and the assistants one found by
 * `freePort`; both are used again after a restart. `connect` takes a transport, such as that of
 * `byAddress`, and gives an `ask` that returns the parsed answer. Whoever opens a server has to
 * call `remove` at the end.
 */
import { once } from 'node:events'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { Client, StreamableHTTPClientTransport, type Transport } from '@modelcontextprotocol/client'
import { startWithAssistants } from '../server/mcp/start'

export async function freePort(): Promise<number> {
  const server = createServer().listen(0, '127.0.0.1')
  await once(server, 'listening')
  const { port } = server.address() as AddressInfo
  // The closing is awaited, so that the port has been given up when its number is returned.
  await once(server.close(), 'close')
  return port
}

/** The planner with its way in for assistants, as `npm run start:mcp` starts it. */
export async function openAssistantServer(pageFolder = 'dist') {
  const folder = await mkdtemp(join(tmpdir(), 'mcp-'))
  const options = { pageFolder, folder, defaultPort: await freePort(), claude: join(folder, 'claude', 'config.json') }
  let running = await startWithAssistants({ ...options, port: 0 })
  const { address } = running
  return {
    address,
    folder,
    /** Where assistants ask. */
    endpoint: `http://127.0.0.1:${options.defaultPort}/mcp`,
    port: options.defaultPort,
    claude: options.claude,
    async restart() {
      await running.close()
      // Port 0 would give another address now; with the port of the first start, `address` stays
      // true.
      running = await startWithAssistants({ ...options, port: Number(new URL(address).port) })
    },
    async remove() {
      await running.close()
      await rm(folder, { recursive: true })
    },
  }
}

export type AssistantServer = Awaited<ReturnType<typeof openAssistantServer>>

/** Asks by the name of a tool; fails with what the assistant is told. */
export async function connect(transport: Transport) {
  const client = new Client({ name: 'test', version: '1' })
  await client.connect(transport)
  async function ask(tool: string, given: Record<string, unknown> = {}) {
    const { content, isError } = await client.callTool({ name: `tolvane_${tool}`, arguments: given })
    const text = content[0]?.type === 'text' ? content[0].text : ''
    // Comes before the parsing, as the text of an error need not be JSON.
    if (isError) throw new Error(text)
    return JSON.parse(text)
  }
  return { ask, client }
}

export const byAddress = ({ endpoint }: AssistantServer, token: string) =>
  new StreamableHTTPClientTransport(new URL(endpoint), {
    requestInit: { headers: { Authorization: `Bearer ${token}` } },
  })
