import { readdir, readFile } from 'node:fs/promises'
import type { RequestListener } from 'node:http'
import { extname, join, relative, sep } from 'node:path'
import { brotliCompressSync, constants } from 'node:zlib'

const types: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.webmanifest': 'application/manifest+json',
  '.woff2': 'font/woff2',
}

/** Quick enough for the first request, which waits for it. */
const compress = (file: Buffer) => brotliCompressSync(file, { params: { [constants.BROTLI_PARAM_QUALITY]: 6 } })

/**
 * Serves the files of the built page from memory. They are read once, so no request can reach another file, and a build
 * that is made meanwhile never mixes with the one that is served.
 */
export async function pageFiles(folder: string): Promise<RequestListener> {
  const entries = await readdir(folder, { recursive: true, withFileTypes: true })
  const paths = entries.filter(entry => entry.isFile()).map(entry => join(entry.parentPath, entry.name))
  const files = new Map<string, Buffer>()
  for (const path of paths) files.set(`/${relative(folder, path).split(sep).join('/')}`, await readFile(path))
  const compressed = new Map<string, Buffer>()

  return (request, response) => {
    const path = request.url?.split('?')[0] ?? '/'
    const name = path === '/' ? '/index.html' : path
    const file = files.get(name)
    if (request.method !== 'GET' && request.method !== 'HEAD') {
      response.writeHead(405, { Allow: 'GET, HEAD' }).end()
    } else if (!file) {
      response.writeHead(404, { 'Content-Type': 'text/plain; charset=utf-8' }).end('There is no such page.')
    } else {
      const type = types[extname(name)] ?? 'application/octet-stream'
      const isCompressed = /^text|json$/.test(type) && /\bbr\b/.test(String(request.headers['accept-encoding']))
      const body = isCompressed ? (compressed.get(name) ?? compress(file)) : file
      if (isCompressed) compressed.set(name, body)
      response.writeHead(200, {
        'Content-Type': type,
        'Content-Length': body.length,
        ...(isCompressed && { 'Content-Encoding': 'br' }),
        Vary: 'Accept-Encoding',
        // Files in "assets" carry a hash of their content in their name; all others are asked for anew each time.
        'Cache-Control': name.startsWith('/assets/') ? 'public, max-age=31536000, immutable' : 'no-cache',
      })
      response.end(body)
    }
  }
}
