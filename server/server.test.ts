/*
 * Starts the page server on a small built page in a temporary folder and asks it over HTTP. All
 * tests share that one server and folder, which works because none of them changes the files. They
 * cover types and caching, paths that must lead nowhere, compression, methods and the choice of a
 * port.
 */
import { mkdir, mkdtemp, rm, writeFile } from 'node:fs/promises'
import { request, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { startServer } from './server'

let folder: string
let server: Server
const portOf = (running: Server) => (running.address() as AddressInfo).port

// Not `fetch`, which tidies a path before it sends it.
const ask = (path: string, method = 'GET') =>
  new Promise<{ status?: number; type?: string; cache?: string; text: string }>((resolve, reject) => {
    request({ host: '127.0.0.1', port: portOf(server), path, method }, async response => {
      const { 'content-type': type, 'cache-control': cache } = response.headers
      const text = (await response.toArray()).join('')
      resolve({ status: response.statusCode, type, cache, text })
    })
      .on('error', reject)
      .end()
  })

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'page-'))
  await mkdir(join(folder, 'dist/assets'), { recursive: true })
  // Lies beside the served folder, not in it: a path that climbs out of `dist` by one step would
  // find it.
  await writeFile(join(folder, 'secret.txt'), 'secret')
  await writeFile(join(folder, 'dist/index.html'), 'the page')
  await writeFile(join(folder, 'dist/worker.js'), 'the worker')
  await writeFile(join(folder, 'dist/assets/index-1a2b.js'), 'the program')
  server = await startServer(join(folder, 'dist'), 0)
})
afterAll(async () => {
  server.close()
  await rm(folder, { recursive: true })
})

describe('the page server', () => {
  it.each([
    ['/', 'text/html; charset=utf-8', 'no-cache', 'the page'],
    ['/?layout=classic', 'text/html; charset=utf-8', 'no-cache', 'the page'],
    ['/worker.js', 'text/javascript; charset=utf-8', 'no-cache', 'the worker'],
    ['/assets/index-1a2b.js', 'text/javascript; charset=utf-8', 'public, max-age=31536000, immutable', 'the program'],
  ])('serves %s', async (path, type, cache, text) => {
    expect(await ask(path)).toEqual({ status: 200, type, cache, text })
  })

  // Among them are a folder, ways out of `dist` written plainly and percent-encoded, and `/%`, on
  // which `decodeURIComponent` throws.
  it.each(['/missing', '/assets', '//', '/../secret.txt', '/%2e%2e/secret.txt', '/assets/..%2f..%2fsecret.txt', '/%'])(
    'finds nothing at %s',
    async path => {
      expect((await ask(path)).status).toBe(404)
    },
  )

  it('compresses texts for whoever can read that', async () => {
    // `fetch` unpacks the body itself but leaves the header as it came, so both can be checked.
    const answer = await fetch(`http://127.0.0.1:${portOf(server)}/worker.js`, { headers: { 'Accept-Encoding': 'br' } })
    expect([answer.headers.get('Content-Encoding'), await answer.text()]).toEqual(['br', 'the worker'])
  })

  it('changes nothing on request', async () => {
    expect((await ask('/', 'POST')).status).toBe(405)
  })

  it('takes the next port when another program has the wanted one', async () => {
    // The first server holds this port, so listening fails with EADDRINUSE and `startServer`
    // counts up. The port after it may be taken as well, hence only "greater" is certain.
    const second = await startServer(join(folder, 'dist'), portOf(server))
    expect(portOf(second)).toBeGreaterThan(portOf(server))
    second.close()
  })
})
