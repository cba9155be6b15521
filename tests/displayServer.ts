import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

// Notes what an e-ink display is sent, as its maker's server would get it.

export async function startDisplayServer() {
  const display = {
    address: '',
    told: [] as { login?: string; bytes: number; titles: string[]; done: string[] }[],
    /** What the next pushes are answered with; then they are taken. */
    refusals: [] as number[],
    stop() {
      server.close()
      server.closeAllConnections()
    },
  }
  const server = createServer(async (request, response) => {
    const text = (await request.setEncoding('utf8').toArray()).join('')
    const schedule: { title: string; done: boolean }[] = JSON.parse(text).merge_variables.schedule
    const titles = schedule.map(({ title }) => title)
    const done = schedule.flatMap(entry => (entry.done ? [entry.title] : []))
    display.told.push({ login: request.headers.authorization, bytes: Buffer.byteLength(text), titles, done })
    response.statusCode = display.refusals.shift() ?? 200
    response.end('{}')
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  display.address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/hook`
  return display
}
