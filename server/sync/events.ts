import type { ServerResponse } from 'node:http'
import { finished } from 'node:stream'
import type { ChangeEvent } from './call'
import type { Store } from './store'

/** Proxies close a line on which nothing happens, many after a minute. */
const beat = 25_000
/** So that the device that has written knows its own numbers before it hears of them. */
const headStart = 50

/** Who listens. One that is held to an app hears of no other. */
interface Listener {
  account: string
  app: string | null
}

/** Tells devices that something has changed, and in which app; they fetch it themselves. */
export function createEvents(store: Store) {
  const listeners = new Map<ServerResponse, Listener>()
  const hears = ({ app }: Listener, event: ChangeEvent) => !app || app === event.app
  const latest = store.prepare(`
    select app, max(seq) as seq from entities where account = ?1 group by app
    union all select 'intents', max(seq) from intents where account = ?1 and expires_at > ?2 group by account
    order by seq`)
  const send = (stream: ServerResponse, event: ChangeEvent) => stream.write(`data: ${JSON.stringify(event)}\n\n`)

  return {
    /** Begins with the latest event of each app: whoever was cut off catches up. */
    open(stream: ServerResponse, listener: Listener, isAllowed: () => boolean) {
      const missed = latest.all(listener.account, Date.now()) as ChangeEvent[]
      stream.writeHead(200, { 'Content-Type': 'text/event-stream', 'X-Accel-Buffering': 'no' }).flushHeaders()
      // A device drops what comes after a higher number.
      for (const event of missed) if (hears(listener, event)) send(stream, event)
      listeners.set(stream, listener)
      const timer = setInterval(() => {
        // The line was cut a moment ago, maybe since the server and its store are closing.
        if (stream.socket?.destroyed) return
        if (isAllowed()) stream.write(':\n\n')
        else stream.destroy()
      }, beat)
      // Also when the device has left already.
      finished(stream, () => {
        clearInterval(timer)
        listeners.delete(stream)
      })
    },
    /** Streams that open from now on begin with it. */
    tell(account: string, event: ChangeEvent) {
      const streams = [...listeners].filter(([, listener]) => listener.account === account && hears(listener, event))
      setTimeout(() => {
        for (const [stream] of streams) send(stream, event)
      }, headStart)
    },
  }
}
