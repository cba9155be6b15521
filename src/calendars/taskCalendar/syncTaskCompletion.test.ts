/*
 * Drives syncTaskCompletionToCalDAV over real HTTP connections, against a WebDAV server in memory
 * and, where it is available, Radicale. The stubbed fetch resolves relative addresses to a local
 * server that runs webdavRelay, while the helpers that store and read files go straight to the
 * calendar server, as another program would. Remembered ticks and found addresses live in the
 * tested module and outlast a single test, so the tests on a shared server use different UIDs.
 */
import { createServer, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { Window } from 'happy-dom'
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest'
import { webdavRelay } from '../../../server/webdavRelay'
import { hasRadicale, startRadicale } from '../../../tests/radicaleServer'
import { startWebdavServer } from '../../../tests/webdavServer'
import { type Completion, syncTaskCompletionToCalDAV } from './syncTaskCompletion'
import '../../../tests/english'

// There is no page to draw meanwhile.
vi.mock('../../platform/pageTime', () => ({ breathe: async () => {} }))

const { DOMParser } = new Window()
/** This one, unlike browsers, reads no declaration in single quotes. */
class Parser {
  parseFromString = (text: string, type: 'text/xml') =>
    new DOMParser().parseFromString(text.replace(/^<\?.*?\?>/, ''), type)
}

/** A page on the planner's own server: relative addresses lead there. */
let page: Server
/**
 * Kept before the stub replaces it: the stub itself calls it, and would otherwise call itself
 * without end.
 */
const pageFetch = globalThis.fetch
beforeAll(async () => {
  page = createServer(webdavRelay)
  // Port 0 lets the system choose a free one, so the address can be built only after listening has
  // begun.
  await new Promise<void>(resolve => page.listen(0, '127.0.0.1', resolve))
  const own = `http://127.0.0.1:${(page.address() as AddressInfo).port}`
  vi.stubGlobal('DOMParser', Parser)
  // An absolute address passes through unchanged; only a relative one gets the local origin.
  vi.stubGlobal('fetch', (address: string, init: RequestInit) => pageFetch(new URL(address, own), init))
})
afterAll(() => {
  page.close()
  vi.unstubAllGlobals()
})

/**
 * Gives this server the same `calendar` field that the tests read from Radicale.
 */
const inMemory = () => startWebdavServer().then(server => ({ ...server, calendar: server.address }))

describe.each([
  ['a server in memory', true, inMemory],
  ['Radicale', hasRadicale, startRadicale],
])('on %s', (_, isThere, start) => {
  // Stays unset where the server is not available, so stopping it needs the question mark. The
  // helpers below read it only when called, since this body runs before beforeAll.
  let server: Awaited<ReturnType<typeof start>>
  beforeAll(async () => {
    if (isThere) server = await start()
  })
  afterAll(() => server?.stop())

  const login = () => ({ Authorization: `Basic ${btoa(`${server.user.username}:${server.user.appPassword}`)}` })
  /** As another program does it. */
  const store = (name: string, lines: string[]) => {
    const text = [
      'BEGIN:VCALENDAR',
      'VERSION:2.0',
      'PRODID:other',
      'BEGIN:VTODO',
      ...lines,
      'END:VTODO',
      'END:VCALENDAR',
      '',
    ]
    const headers = { ...login(), 'Content-Type': 'text/calendar' }
    // Sent without If-Match, so it replaces whatever is there. The name goes into the address as
    // it is and has to be encoded already.
    return pageFetch(`${server.calendar}/${name}.ics`, { method: 'PUT', headers, body: text.join('\r\n') })
  }
  /** The lines of the to-do, in any order. */
  async function held(name: string): Promise<string[]> {
    const answer = await pageFetch(`${server.calendar}/${name}.ics`, { headers: login() })
    // The middle piece of the split is the to-do. Its lines come back sorted, so lists compared
    // with toEqual have to be in that order, too.
    const [, todo = ''] = (await answer.text()).split(/BEGIN:VTODO\r\n|END:VTODO/)
    return todo.trim().split('\r\n').sort()
  }
  const write = (completion: Completion) =>
    syncTaskCompletionToCalDAV({ ...server.user, caldavBaseUrl: `${server.calendar}/` }, completion)

  // The file name keeps the @ and encodes the blank, as the tested code does with the UID. Opening
  // again puts the remembered text back, which is why no STATUS:NEEDS-ACTION or PERCENT-COMPLETE:0
  // is left behind.
  test.runIf(isThere)('a single to-do is ticked and opened again', async () => {
    const lines = ['DTSTAMP:20260101T000000Z', 'SUMMARY:Pay', 'UID:b@c d', 'X-OTHER:kept']
    await store('b@c%20d', lines)
    const todo = { uid: 'b@c d', date: '2026-03-10' }
    expect(await write({ ...todo, completed: true })).toBeUndefined()
    // The moment comes from the real clock, so only its form can be checked.
    const done = [expect.stringMatching(/^COMPLETED:\d{8}T\d{6}Z$/), 'PERCENT-COMPLETE:100', 'STATUS:COMPLETED']
    expect(await held('b@c%20d')).toEqual(expect.arrayContaining([...lines, ...done]))
    expect(await write({ ...todo, completed: false })).toBeUndefined()
    expect(await held('b@c%20d')).toEqual(lines)
  })

  test.runIf(isThere)('a series is ticked day by day, and comes all the way back', async () => {
    const series = (due: string, count: number) => [
      'DTSTAMP:20260101T000000Z',
      `DUE;VALUE=DATE:${due}`,
      `RRULE:FREQ=DAILY;COUNT=${count}`,
      'SUMMARY:Water',
      'UID:series',
    ]
    await store('series', series('20260310', 3))
    const [first, second] = ['2026-03-10', '2026-03-11'].map(date => ({ uid: 'series', date }))
    // Both start without waiting for each other. The queue lets the second read what the first has
    // written: the 10th moves to the 11th with COUNT=2, then to the 12th with COUNT=1.
    const both = [first, second].map(day => write({ ...(day as Completion), completed: true }))
    expect(await Promise.all(both)).toEqual([undefined, undefined])
    expect(await held('series')).toEqual(series('20260312', 1))
    // Putting the older text back gives the file a new tag, which is handed on to the tick of the
    // first day, so that this one can be taken back as well.
    await write({ ...(second as Completion), completed: false })
    expect(await held('series')).toEqual(series('20260311', 2))
    await write({ ...(first as Completion), completed: false })
    expect(await held('series')).toEqual(series('20260310', 3))
  })

  test.runIf(isThere)('what another program has written meanwhile stays', async () => {
    const lines = ['DTSTAMP:20260101T000000Z', 'STATUS:NEEDS-ACTION', 'SUMMARY:Call', 'UID:other']
    await store('other', lines)
    const todo = { uid: 'other', date: '2026-03-10' }
    await write({ ...todo, completed: true })
    const renamed = (await held('other')).map(line => line.replace('Call', 'Write'))
    // The file no longer has the tag that the tick left, so the remembered text must not be put
    // back. The current text is read and rewritten instead: the new title stays, and
    // PERCENT-COMPLETE:0 shows which way was taken.
    await store('other', renamed)
    await write({ ...todo, completed: false })
    expect(await held('other')).toEqual([
      'DTSTAMP:20260101T000000Z',
      'PERCENT-COMPLETE:0',
      'STATUS:NEEDS-ACTION',
      'SUMMARY:Write',
      'UID:other',
    ])
  })

  // The address made from the UID answers 404, so the folder is searched. With two files there,
  // the UID has to decide. The reopening uses the address remembered from the tick, and the
  // neighbour must stay untouched.
  test.runIf(isThere)('one whose file has another name is found', async () => {
    const lines = (uid: string) => ['DTSTAMP:20260101T000000Z', 'SUMMARY:Pay', `UID:${uid}`]
    await store('2B7C%201', lines('not-this-one'))
    await store('2B7C%202', lines('this-one'))
    const todo = { uid: 'this-one', date: '2026-03-10' }
    expect(await write({ ...todo, completed: true })).toBeUndefined()
    expect(await held('2B7C%202')).toContain('STATUS:COMPLETED')
    expect(await write({ ...todo, completed: false })).toBeUndefined()
    expect(await held('2B7C%202')).toEqual(lines('this-one'))
    expect(await held('2B7C%201')).toEqual(lines('not-this-one'))
  })

  test.runIf(isThere)('what is not there is told', async () => {
    vi.spyOn(console, 'error').mockImplementation(() => {})
    expect(await write({ uid: 'nothing', date: '2026-03-10', completed: true })).toMatch('HTTP 404')
  })
})

test('a UID names no other place', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const server = await startWebdavServer()
  const asked = vi.spyOn(server, 'answer')
  const auth = { ...server.user, caldavBaseUrl: `${server.address}/todo/` }
  await syncTaskCompletionToCalDAV(auth, { uid: '../plans?a', date: '2026-03-10', completed: true })
  // Slash and question mark are encoded, so the UID remains a single file name within the folder,
  // even with two dots in front.
  expect(asked.mock.calls[0]?.[0].path).toBe('/todo/..%2Fplans%3Fa.ics')
  server.stop()
})

test('a login page is no to-do list', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const server = await startWebdavServer()
  server.faultOf = () => 'login page'
  const auth = { ...server.user, caldavBaseUrl: server.address }
  // A text that isWholeCalendar refuses ends like a failed GET, before anything is rewritten or
  // put.
  expect(await syncTaskCompletionToCalDAV(auth, { uid: 'a', date: '2026-03-10', completed: true })).toMatch(
    'Failed to fetch task',
  )
  expect(server.log).toEqual([])
  server.stop()
})
