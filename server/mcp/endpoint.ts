import { once } from 'node:events'
import { createServer, type Server } from 'node:http'
import { localhostHostValidation, localhostOriginValidation, toNodeHandler } from '@modelcontextprotocol/node'
import { createMcpHandler, type McpServerFactory } from '@modelcontextprotocol/server'

/** Any plans fit into that many times. */
const longestRequest = 4 * 1024 * 1024

const isAllowedHost = localhostHostValidation()
const isAllowedOrigin = localhostOriginValidation()

function errorText(error: unknown, port: number): string {
  const { code, message } = error as NodeJS.ErrnoException
  if (code === 'EADDRINUSE') return `MCP server could not start: port ${port} is already in use by another process.`
  if (code === 'EACCES') return `MCP server could not start: binding 127.0.0.1:${port} was denied (${code}).`
  return `MCP server could not start on 127.0.0.1:${port}: ${message}`
}

/** The port at which assistants ask. It is open only while the user lets them. */
export function createEndpoint(isToken: (token: string) => boolean, makeServer: McpServerFactory) {
  // The package would note down what it finds odd, with the arguments.
  const handler = createMcpHandler(makeServer, { logger: {}, maxRequestBodySize: longestRequest })
  const answer = toNodeHandler(handler, { maxRequestBodySize: longestRequest })
  let server: Server | undefined
  let openPort: number | undefined
  let error: string | null = null

  async function close() {
    const closing = server
    server = undefined
    openPort = undefined
    error = null
    if (!closing?.listening) return
    const closed = once(closing.close(), 'close')
    closing.closeAllConnections()
    await closed
  }

  async function open(port: number) {
    if (openPort === port) return
    await close()
    server = createServer((request, response) => {
      if (!isAllowedHost(request, response) || !isAllowedOrigin(request, response)) return
      const token = /^Bearer (.+)$/i.exec(request.headers.authorization ?? '')?.[1]
      if (request.url?.split('?')[0] !== '/mcp') response.writeHead(404).end()
      else if (!token || !isToken(token)) response.writeHead(401, { 'WWW-Authenticate': 'Bearer' }).end()
      else if (Number(request.headers['content-length']) > longestRequest) {
        // Whoever is still sending when the answer comes would hear only of a broken line.
        request.resume().once('end', () => response.writeHead(413).end())
      } else answer(request, response)
    })
    try {
      server.listen(port, '127.0.0.1')
      await once(server, 'listening')
      openPort = port
    } catch (failure) {
      error = errorText(failure, port)
    }
  }

  return {
    /** Closed for null. */
    listen: (port: number | null) => (port === null ? close() : open(port)),
    /** Whoever is connected has to show the token again. */
    cutConnections: () => server?.closeAllConnections(),
    status: () => ({ running: openPort !== undefined, error }),
  }
}
