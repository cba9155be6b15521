/*
 * Sends a call that is too long through the real bridge program, and expects the client to hear
 * the reason and not just a lost connection.
 */
import { Client } from '@modelcontextprotocol/client'
import { StdioClientTransport } from '@modelcontextprotocol/client/stdio'
import { McpServer } from '@modelcontextprotocol/server'
import { afterEach, expect, it } from 'vitest'
import { freePort } from '../../tests/ownAssistantServer'
import { createEndpoint } from './endpoint'

const endpoint = createEndpoint(
  token => token === 'right',
  () => {
    const server = new McpServer({ name: 'planner', version: '1' })
    server.registerTool('ping', {}, () => ({ content: [] }))
    return server
  },
)
afterEach(() => endpoint.listen(null))

it('tells programs that only start programs what is wrong with a request', async () => {
  const port = await freePort()
  await endpoint.listen(port)
  const client = new Client({ name: 'test', version: '1' })
  const env = { MCP_ADDRESS: `http://127.0.0.1:${port}/mcp`, MCP_TOKEN: 'right' }
  // The script's path is relative, so the test has to run from the project's root.
  await client.connect(new StdioClientTransport({ command: process.execPath, args: ['scripts/mcpBridge.mjs'], env }))
  // The text alone has 5,000,000 bytes, above the endpoint's limit of 4 * 1024 * 1024 = 4,194,304.
  const tooLong = { name: 'ping', arguments: { text: 'a'.repeat(5_000_000) } }
  await expect(client.callTool(tooLong)).rejects.toThrow('This request is too long')
  await client.close()
}, 60_000)
