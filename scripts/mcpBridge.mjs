// Clients that only start programs reach the planner by this one: it hands on what they say, and what they hear.

import { StreamableHTTPClientTransport } from '@modelcontextprotocol/client'
import { StdioServerTransport } from '@modelcontextprotocol/server/stdio'

const { MCP_ADDRESS = 'http://127.0.0.1:4176/mcp', MCP_TOKEN } = process.env

const client = new StdioServerTransport()
const planner = new StreamableHTTPClientTransport(new URL(MCP_ADDRESS), {
  requestInit: { headers: { Authorization: `Bearer ${MCP_TOKEN}` } },
})

client.onmessage = message => planner.send(message).catch(error => answerFailure(message, error))
planner.onmessage = message => client.send(message)
client.onclose = () => planner.close()

/** By the status with which the planner's program answers. */
const refusals = {
  401: 'The planner does not know this token any more. Copy the new one from its settings.',
  413: 'This request is too long for the planner. Send shorter texts.',
}

/** Without an answer, the client would wait for minutes. */
function answerFailure({ id }, error) {
  if (id === undefined) return
  const message =
    refusals[error.status] ??
    `The planner's program does not answer at ${MCP_ADDRESS}. Start it with npm run start:mcp, and allow reading in its settings.`
  client.send({ jsonrpc: '2.0', id, error: { code: -32000, message } })
}

await planner.start()
await client.start()
