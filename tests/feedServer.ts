/*
 * Publishes calendar texts on a free loopback port and imitates failures for chosen paths. Tests
 * fill `feeds` and `faults` under the bare path and read `asked`; each request looks these up
 * afresh, so they can be changed while the server runs.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { setTimeout as pause } from 'node:timers/promises'

// A server that publishes calendars, and whatever such servers do instead.

type Fault = 'web page' | 'login' | 'slow' | 'cut' | 'gone' | 'moved'

/** A Nextcloud shows a web page at a calendar's address; the calendar itself comes with "?export". */
export async function startFeedServer() {
  const feeds = new Map<string, string>()
  const faults = new Map<string, Fault>()
  const asked: { path: string; authorization?: string }[] = []
  const server = createServer(async ({ url = '/', headers }, response) => {
    // Both "/a.ics" and "/moved/a.ics?export" become "/a.ics", so a feed is found under one key
    // before and after a redirect.
    const path = url.replace(/^\/moved|\?.*/g, '')
    asked.push({ path: url, authorization: headers.authorization })
    const text = feeds.get(path)
    const fault = faults.get(path)
    if (fault === 'gone') return response.destroy()
    // An address that has already moved differs from its bare path, which keeps the redirect from
    // looping.
    if (fault === 'moved' && path === url.split('?')[0])
      return response.writeHead(302, { Location: `/moved${path}?export` }).end()
    if (fault === 'login' && !headers.authorization) return response.writeHead(401).end('Please sign in')
    if (fault === 'slow') await pause(3000)
    if (text === undefined) return response.writeHead(404).end()
    const isPage = fault === 'web page' || !url.includes('export')
    response.setHeader('Content-Type', isPage ? 'text/html' : 'text/calendar')
    // In a text from `calendarOf`, the last 30 characters hold both END lines, 27 with their line
    // ends, and the end of the line before.
    response.end(isPage ? '<html><script>localStorage.clear()</script>' : fault === 'cut' ? text.slice(0, -30) : text)
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    feeds,
    faults,
    asked,
    stop() {
      // `close` alone would wait for connections that are still open.
      server.close()
      server.closeAllConnections()
    },
  }
}

interface Meeting {
  title: string
  /** As DTSTART and its kind have it. */
  lines: string
}

export const calendarOf = (meetings: Meeting[]) =>
  [
    'BEGIN:VCALENDAR',
    ...meetings.flatMap(({ title, lines }) => [
      'BEGIN:VEVENT',
      `UID:${title}`,
      `SUMMARY:${title}`,
      lines,
      'END:VEVENT',
    ]),
    'END:VCALENDAR',
    '',
  ].join('\r\n')
