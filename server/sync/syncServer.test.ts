/*
 * Runs the sync server over real HTTP, with its database in a temporary folder, and checks what
 * devices rely on: order, paging, refusals, events, and data that outlives a kill or a restore.
 * Before each test a server starts with one account and one device, whose token `ask` sends unless
 * it is given another. Tests share these through module variables, and the closing hook closes
 * whatever `server` holds. A test that closes the server itself therefore has to start one again
 * before it ends.
 */
import { spawn } from 'node:child_process'
import { once } from 'node:events'
import { cp, mkdtemp, readdir, readFile, rm } from 'node:fs/promises'
import { createServer, request } from 'node:http'
import { type AddressInfo, connect } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { json } from 'node:stream/consumers'
import { setTimeout as pause } from 'node:timers/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createDevices, notesApp } from './devices'
import { createSyncListener } from './requests'
import { openStore } from './store'
import { startSyncServer } from './syncServer'

let folder: string
let server: Awaited<ReturnType<typeof startSyncServer>>
let account: string
let token: string

/**
 * The default is read at each call, so it is the folder of the current test. Port 0 takes a free
 * one, which addressOf then reads from the server.
 */
const start = async (data = folder) => {
  server = await startSyncServer({ folder: data, port: 0 })
}

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'sync-'))
  await start()
  account = server.devices.addAccount()
  token = server.devices.add('phone', account)
})
afterEach(async () => {
  // Done here and not in the tests, so that a fake clock does not leak into the next test when one
  // fails halfway.
  vi.useRealTimers()
  // Before the folder is removed: closing the server also closes the database file in it.
  await server.close()
  await rm(folder, { recursive: true })
})

const addressOf = (path: string, port = server.port) => `http://127.0.0.1:${port}${path}`

/**
 * Merges the status into the answer's fields. JSON leaves out what is undefined, so a write that
 * changed nothing comes back as { status: 200 } with no maxSeq.
 */
async function ask(method: string, path: string, body?: object, bearer = token, port?: number) {
  const answer = await fetch(addressOf(path, port), {
    method,
    headers: { Authorization: `Bearer ${bearer}` },
    body: body && JSON.stringify(body),
  })
  return { status: answer.status, ...(await answer.json()) }
}

/**
 * `more` takes the conditions of a write, such as `insertOnly` or `seen`.
 */
const row = (entityId: string, envelope = 'sealed', more = {}) => ({
  entityId,
  envelope,
  createdAt: Date.now(),
  ...more,
})
const write = (rows: object[], app = 'planner') => ask('POST', `/sync/${app}/batch`, { accountId: account, rows })
const list = (since = 0, app = 'planner') => ask('GET', `/sync/${app}/list?accountId=${account}&since=${since}`)
/**
 * Encoded, so that a slash in an id does not split the path: a/b is sent as a%2Fb, and the server
 * decodes after it has split.
 */
const pathOf = (id: string) => `/sync/planner/${encodeURIComponent(id)}?accountId=${account}`
const idsOf = ({ rows }: { rows: { entityId: string }[] }) => rows.map(({ entityId }) => entityId)

it('lists what was written since a cursor, the last change last', async () => {
  const before = Date.now()
  const first = await write([row('a'), row('b'), row('__zelvo_keycheck')])
  // A number is the clock's time or one more than the last, whichever is higher. Three rows
  // written at time 1000 to a new account get 1000, 1001 and 1002.
  expect(first.maxSeq).toBeGreaterThanOrEqual(before)
  const second = await write([row('a', 'changed')])
  // Writing `a` again gives it a new number, which moves it behind the two others. The first
  // batch's maxSeq is that of its last row.
  expect(await list()).toMatchObject({
    hasMore: false,
    rows: [
      { entityId: 'b', envelope: 'sealed', deleted: false, deletedAt: null },
      { entityId: '__zelvo_keycheck', seq: first.maxSeq },
      { entityId: 'a', envelope: 'changed', seq: second.maxSeq },
    ],
  })
  expect(idsOf(await list(first.maxSeq))).toEqual(['a'])
  expect(idsOf(await list(0, 'other'))).toEqual([])
})

it('gives pages of 500 rows and of a megabyte, and loses none between them', async () => {
  await write(Array.from({ length: 501 }, (_, index) => row(`small ${index}`)))
  await write([
    row('big 1', 'x'.repeat(700_000)),
    row('big 2', 'x'.repeat(700_000)),
    row('huge', 'x'.repeat(3_000_000)),
  ])
  const lengths: number[] = []
  const ids = new Set<string>()
  for (let since = 0, hasMore = true; hasMore; ) {
    const page = await list(since)
    lengths.push(page.rows.length)
    for (const id of idsOf(page)) ids.add(id)
    // Relies on at least one row in a page, also when that row alone is beyond the size limit.
    since = page.rows.at(-1).seq
    hasMore = page.hasMore
  }
  // The first page ends at 500 rows. The second holds the last small row and `big 1`, 700,006
  // characters; `big 2` would make it 1,400,006, above the million. `big 2` then stands alone,
  // since `huge` does not fit beside it, and `huge` gets a page although it is too big. The ids
  // are 501 + 3 = 504.
  expect([lengths, ids.size]).toEqual([[500, 2, 1, 1], 504])
})

it('keeps marks of what was deleted, with the latest time', async () => {
  await write([row('a')])
  const noon = Date.parse('2026-06-01T12:00:00Z')
  const { seq } = await ask('DELETE', `${pathOf('a')}&deletedAt=${noon}`)
  // The mark loses its envelope but has a number of its own, so devices whose cursor is past the
  // first write hear of the deletion too.
  const mark = { entityId: 'a', seq, envelope: '', deleted: true, deletedAt: '2026-06-01T12:00:00.000Z' }
  expect((await list()).rows).toEqual([mark])
  // Known already: no other device has to hear of it.
  expect(await ask('DELETE', `${pathOf('a')}&deletedAt=${noon - 1}`)).toEqual({ status: 200, seq })
  // A later time changes the mark, and so it gets a new number.
  expect((await ask('DELETE', `${pathOf('a')}&deletedAt=${noon + 1}`)).seq).toBeGreaterThan(seq)
  expect((await ask('DELETE', pathOf('never written'))).status).toBe(404)
  await write([row('a', 'back')])
  expect(await ask('GET', pathOf('a'))).toMatchObject({ envelope: 'back', deleted: false, deletedAt: null })
})

it('lets the first of two insert, also over a deleted row', async () => {
  const { maxSeq } = await write([row('key', 'first', { insertOnly: true })])
  // The row exists, so nothing is written, and the missing maxSeq tells the second writer that it
  // came too late.
  expect(await write([row('key', 'second', { insertOnly: true })])).toEqual({ status: 200 })
  expect(await ask('GET', pathOf('key'))).toMatchObject({ envelope: 'first', seq: maxSeq })
  await ask('DELETE', pathOf('key'))
  await write([row('key', 'third', { insertOnly: true })])
  expect(await ask('GET', pathOf('key'))).toMatchObject({ envelope: 'third', deleted: false })
})

it('leaves a row alone that was written after its writer has read, and says so', async () => {
  const { maxSeq: seen } = await write([row('plan', 'first')])
  await write([row('plan', 'second')])
  // `plan` has a higher number than `seen` by now and is left as it is. `other` does not exist
  // yet, so the same `seen` does not stop it: one missed row does not hold up the rest of the
  // batch.
  expect(await write([row('plan', 'third', { seen }), row('other', 'new', { seen })])).toMatchObject({
    missed: ['plan'],
  })
  expect(await ask('DELETE', `${pathOf('plan')}&seen=${seen}`)).toMatchObject({ missed: true })
  expect(await ask('GET', pathOf('plan'))).toMatchObject({ envelope: 'second' })
  const { seq, envelope } = await ask('GET', pathOf('other'))
  expect(envelope).toBe('new')
  // Here `seen` is the row's present number, so nothing came in between and the row is deleted.
  expect(await ask('DELETE', `${pathOf('other')}&seen=${seq}`)).not.toHaveProperty('missed')
})

it('never replaces a salt', async () => {
  const path = `/salt/${account}`
  expect((await ask('GET', path)).status).toBe(404)
  expect(await ask('PUT', path, { salt: 'Zmlyc3Q=' })).toEqual({ status: 200, salt: 'Zmlyc3Q=' })
  // The update matches only an account whose salt is null. The answer is read from the table
  // afterwards, so a device that came second learns the salt that counts.
  expect(await ask('PUT', path, { salt: 'c2Vjb25k' })).toEqual({ status: 200, salt: 'Zmlyc3Q=' })
})

it('opens an account only to its own devices, and keeps no token', async () => {
  const other = server.devices.add('neighbour', server.devices.addAccount())
  for (const [method, path, body] of [
    ['GET', `/sync/planner/list?accountId=${account}&since=0`],
    ['GET', `/salt/${account}`],
    ['GET', `/events?accountId=${account}`],
    ['POST', '/sync/planner/batch', { accountId: account, rows: [row('a')] }],
    ['POST', '/intents/batch', { accountId: account, events: [] }],
  ] as const)
    expect((await ask(method, path, body, other)).status).toBe(403)
  expect(await ask('GET', `/salt/${account}`, undefined, 'guessed')).toEqual({
    status: 401,
    error: 'invalid credential',
  })
  // Not the device's fault: a proxy may have taken the header away.
  const bare = await fetch(addressOf(`/salt/${account}`))
  expect([bare.status, await bare.json()]).toEqual([401, { error: 'credential missing' }])

  const phone = server.devices.list().find(({ name }) => name === 'phone')
  server.devices.remove(phone?.id ?? 0)
  expect(await list()).toEqual({ status: 401, error: 'invalid credential' })
  // Searches the raw bytes of each file in the folder, the database among them: the token's text
  // may be nowhere, as the table has a column for its hash alone.
  for (const name of await readdir(folder)) expect((await readFile(join(folder, name))).includes(token)).toBe(false)
})

it('takes nothing that a device has begun to send before it was withdrawn', async () => {
  const body = JSON.stringify({ accountId: account, rows: [row('a')] })
  // The length announces the whole body while only its first 9 characters are sent, so the server
  // has let the token pass and waits for the rest. The text is plain ASCII, so characters and
  // bytes are equal in number.
  const sent = request(addressOf('/sync/planner/batch'), {
    method: 'POST',
    headers: { Authorization: `Bearer ${server.devices.add('lost', account)}`, 'Content-Length': body.length },
  })
  sent.write(body.slice(0, 9))
  // Its head has been read by now.
  expect((await list()).rows).toEqual([])
  // The database is new: `phone` got id 1 and `lost` got 2.
  server.devices.remove(2)
  sent.end(body.slice(9))
  const [answer] = await once(sent, 'response')
  // The token is looked up a second time once the body is complete, and that lookup refuses it.
  expect([answer.statusCode, await json(answer)]).toEqual([401, { error: 'invalid credential' }])
  expect((await list()).rows).toEqual([])
})

it('opens to the plugin of a notes vault its own rows and events only', async () => {
  const vault = server.devices.add('Vault', account, notesApp)
  await write([row('plan')])
  const { maxSeq } = await ask('POST', `/sync/${notesApp}/batch`, { accountId: account, rows: [row('a')] }, vault)
  expect(maxSeq).toBeGreaterThan(0)
  const mine = await ask('GET', `/sync/${notesApp}/list?accountId=${account}`, undefined, vault)
  expect(idsOf(mine)).toEqual(['a'])

  // The account is right in each of these, so the refusal comes from the app the device is held
  // to. It covers reading as well as writing, and the salt too.
  for (const [method, path, body] of [
    ['GET', `/sync/planner/list?accountId=${account}`],
    ['GET', `/sync/planner/plan?accountId=${account}`],
    ['DELETE', `/sync/planner/plan?accountId=${account}`],
    ['POST', '/sync/planner/batch', { accountId: account, rows: [row('plan')] }],
    ['GET', `/intents/list?accountId=${account}`],
    ['POST', '/intents/batch', { accountId: account, events: [] }],
    ['GET', `/salt/${account}`],
    ['PUT', `/salt/${account}`, { accountId: account, salt: 'x' }],
  ] as const)
    expect(await ask(method, path, body, vault), `${method} ${path}`).toMatchObject({ status: 403 })

  const line = new AbortController()
  const events = await fetch(addressOf(`/events?accountId=${account}`), {
    headers: { Authorization: `Bearer ${vault}` },
    signal: line.signal,
  })
  const reader = events.body?.pipeThrough(new TextDecoderStream()).getReader()
  // Whoever connects is first told the latest number of what it may see. The planner row written
  // before is not mentioned.
  expect((await reader?.read())?.value).toBe(`data: ${JSON.stringify({ app: notesApp, seq: maxSeq })}\n\n`)
  await write([row('plan', 'changed')])
  const next = await ask('POST', `/sync/${notesApp}/batch`, { accountId: account, rows: [row('b')] }, vault)
  // The planner's change came first, yet the next message is about the notes: the other one was
  // held back. Messages are compared as text, so the order of the keys counts here.
  expect((await reader?.read())?.value).toBe(`data: ${JSON.stringify({ seq: next.maxSeq, app: notesApp })}\n\n`)
  line.abort()
})

it('takes in the devices of a server that knew none for notes', async () => {
  await server.close()
  const store = openStore(folder)
  // Puts the table back into its earlier shape; the next start has to add the column again, or
  // looking up a device would fail.
  store.exec('alter table devices drop column app')
  store.close()
  await start()
  expect((await write([row('a')])).status).toBe(200)
})

it('answers pages of other addresses', async () => {
  // Sent without a token, as browsers do before the real request: it has to be answered before the
  // token is asked for.
  const asked = await fetch(addressOf(`/sync/planner/list?accountId=${account}`), { method: 'OPTIONS' })
  expect(asked.status).toBe(204)
  expect(asked.headers.get('Access-Control-Allow-Headers')).toContain('Authorization')
  // This request is refused for want of a token, but the header is set before that. Without it a
  // page could not read why it was refused.
  expect((await fetch(addressOf('/sync/'))).headers.get('Access-Control-Allow-Origin')).toBe('*')
})

async function listen() {
  const leaving = new AbortController()
  const answer = await fetch(addressOf(`/events?accountId=${account}`), {
    headers: { Authorization: `Bearer ${token}` },
    signal: leaving.signal,
  })
  let text = ''
  const read = async () => {
    for await (const chunk of answer.body ?? []) text += Buffer.from(chunk)
  }
  // Left running in the background while the test goes on. Leaving aborts the stream, which makes
  // the loop throw, and that is expected.
  read().catch(() => {})
  // Matches whole messages, up to their empty line, so one that has arrived by half is not parsed
  // yet.
  const events = (): { seq: number; app: string }[] =>
    Array.from(text.matchAll(/^data: (.*)\n\n/gm), ([, data = '']) => JSON.parse(data))
  return { events, leave: () => leaving.abort() }
}

it('tells of each change once, and whoever was away of the latest of each app', async () => {
  const intent = { eventId: 'i', envelope: 'sealed', expiresAt: new Date(Date.now() + 60_000).toISOString() }
  const { maxSeq: seq } = await write([row('a'), row('b')])
  const { maxSeq: intentSeq } = await ask('POST', '/intents/batch', { accountId: account, events: [intent] })
  const { maxSeq: bridgeSeq } = await write([row('a')], 'bridge')
  // One message for each app, with its latest number: the two planner rows make one entry, not
  // two.
  const missed = [
    { app: 'planner', seq },
    { app: 'intents', seq: intentSeq },
    { app: 'bridge', seq: bridgeSeq },
  ]
  const { events, leave } = await listen()
  await expect.poll(events).toEqual(missed)
  const { maxSeq } = await write([row('c'), row('d')])
  const { seq: deletedSeq } = await ask('DELETE', pathOf('c'))
  // A batch of two rows is told once, with its highest number, and the deletion by itself.
  await expect.poll(events).toEqual([...missed, { app: 'planner', seq: maxSeq }, { app: 'planner', seq: deletedSeq }])
  leave()
})

it('asks its store for nobody once it is closed', async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  await fetch(addressOf(`/events?accountId=${account}`), { headers: { Authorization: `Bearer ${token}` } })
  await server.close()
  // An interval that outlived the server would run within this minute, find its store closed and
  // throw.
  expect(() => vi.advanceTimersByTime(60_000)).not.toThrow()
  await start()
})

it('keeps intents in order until they expire', async () => {
  // Only the date is fake, so the network's timers run on. The server lives in this process and
  // sees the same standing clock.
  vi.useFakeTimers({ toFake: ['Date'] })
  const soon = new Date(Date.now() + 60_000).toISOString()
  const later = new Date(Date.now() + 120_000).toISOString()
  const send = (...events: [string, string][]) =>
    ask('POST', '/intents/batch', {
      accountId: account,
      events: events.map(([eventId, expiresAt]) => ({ eventId, expiresAt, envelope: 'sealed' })),
    })
  const read = (query = '') => ask('GET', `/intents/list?accountId=${account}&since=0${query}`)
  const { maxSeq } = await send(['a', soon], ['b', later], ['c', later])
  // Sent again, since its answer was lost.
  expect(await send(['c', later])).toEqual({ status: 200 })
  const page = await read('&limit=2')
  expect(page).toMatchObject({ hasMore: true, rows: [{ eventId: 'a', expiresAt: soon }, { eventId: 'b' }] })
  expect(Object.keys(page.rows[0]).sort()).toEqual(['envelope', 'eventId', 'expiresAt', 'seq', 'serverMtime'])
  // Exactly at its expiry `a` is gone, since the list wants a time later than now. `c` still has
  // its first number: sending it again used up a number but did not change the row.
  vi.setSystemTime(Date.parse(soon))
  expect((await read()).rows).toMatchObject([{ eventId: 'b' }, { eventId: 'c', seq: maxSeq }])
})

// Each id would go astray if it were split or decoded wrongly: decoding a%2Fb twice gives a/b, and
// `list/` must not be taken for the list. The rows `a` and `b` are there to be hit by mistake.
it.each(['tasks:a/b', 'tasks:50%', 'a%2Fb', '../salt', 'é ?&#=+ 日', 'list/'])('finds the row %s again', async id => {
  await write([row(id, 'its own'), row('a'), row('b')])
  expect(await ask('GET', pathOf(id))).toMatchObject({ entityId: id, envelope: 'its own' })
  await ask('DELETE', pathOf(id))
  expect((await ask('GET', pathOf(id))).deleted).toBe(true)
})

// The table is built before any account exists, so ACCOUNT holds its place until the test runs.
// 8640000000000001 is one millisecond more than a Date can hold.
it.each<[string, string, string, object?]>([
  ['a broken address', 'GET', '/sync/planner/%E0%A4%A?accountId=ACCOUNT'],
  ['a cursor that is none', 'GET', '/sync/planner/list?accountId=ACCOUNT&since=NaN'],
  ['a time beyond all dates', 'DELETE', '/sync/planner/a?accountId=ACCOUNT&deletedAt=8640000000000001'],
  ['a row without an id', 'POST', '/sync/planner/batch', { rows: [row('b'), { envelope: 'sealed' }] }],
  ['a list that is none', 'POST', '/sync/planner/batch', { rows: { a: 1 } }],
  [
    'an intent that never ends',
    'POST',
    '/intents/batch',
    { events: [{ eventId: 'a', envelope: 'b', expiresAt: 'x' }] },
  ],
])('refuses %s, and changes nothing', async (_, method, path, body) => {
  await write([row('a')])
  const answer = await ask(method, path.replace('ACCOUNT', account), body && { accountId: account, ...body })
  expect(answer.status).toBe(400)
  // In the case of the missing id a good row `b` stands before the bad one; it must not have been
  // written either.
  expect((await list()).rows).toMatchObject([{ entityId: 'a', deleted: false }])
})

it('names its limit to a body that is too big', async () => {
  // The limit is 16 * 1024 * 1024 = 16,777,216, which the envelope of 17,000,000 exceeds by
  // itself. `requested` counts the JSON around it as well.
  expect(await write([row('a', 'x'.repeat(17_000_000))])).toEqual({
    status: 413,
    error: 'quota exceeded',
    quota: 'request',
    limit: 16_777_216,
    used: 0,
    requested: expect.any(Number),
  })
  expect((await list()).rows).toEqual([])
})

it('tells a device when its disk is full', async () => {
  const store = openStore(join(folder, 'small'))
  const devices = createDevices(store)
  const own = devices.addAccount()
  const bearer = devices.add('phone', own)
  // Holds for this connection, so the listener has to be given the same store. With SQLite's usual
  // pages of 4096 bytes, 20 of them make 81,920, too few for an envelope of 200,000.
  store.exec('pragma max_page_count = 20')
  const small = createServer(createSyncListener(store)).listen(0, '127.0.0.1')
  await once(small, 'listening')
  const { port } = small.address() as AddressInfo
  const body = { accountId: own, rows: [row('a', 'x'.repeat(200_000))] }
  expect(await ask('POST', '/sync/planner/batch', body, bearer, port)).toEqual({
    status: 413,
    error: 'quota exceeded',
    quota: 'disk',
    limit: expect.any(Number),
    used: expect.any(Number),
    requested: expect.any(Number),
  })
  expect((await ask('GET', `/sync/planner/list?accountId=${own}`, undefined, bearer, port)).rows).toEqual([])
  small.close()
  store.close()
})

it('writes nothing of a request that was cut off', async () => {
  const body = JSON.stringify({ accountId: account, rows: [row('a')] })
  // Announces one byte more than is sent. The JSON is complete by itself, so only the missing byte
  // shows the server that the request was cut off.
  const head = [
    'POST /sync/planner/batch HTTP/1.1',
    'Host: sync',
    `Authorization: Bearer ${token}`,
    `Content-Length: ${body.length + 1}`,
  ]
  const socket = connect(server.port, '127.0.0.1')
  socket.end(`${head.join('\r\n')}\r\n\r\n${body}`)
  // Whatever the server sends is read and dropped, as the socket would not close with data left
  // unread.
  await once(socket.resume(), 'close')
  expect((await list()).rows).toEqual([])
})

it('gives out no number again after an old copy of its data was put back', async () => {
  const backup = join(folder, 'backup')
  await write([row('a')])
  await cp(join(folder, 'sync.sqlite'), join(backup, 'sync.sqlite'))
  const { maxSeq: lost } = await write([row('b'), row('c')])
  await server.close()
  // Lets the clock pass the lost numbers. If `b` and `c` got 1000 and 1001, the copy knows of
  // neither, but 5 ms later the clock gives at least 1005.
  await pause(5)
  await start(backup)
  const { maxSeq } = await write([row('d')])
  expect(maxSeq).toBeGreaterThan(lost)
  expect(idsOf(await list())).toEqual(['a', 'd'])
})

it('still has all that it has answered when it was killed in the middle', async () => {
  await server.close()
  // Runs as a process of its own, so that it can be killed without the test. The import is
  // relative to the working directory, which has to be the project's root.
  const program = `
    const { startSyncServer } = await import('./server/sync/syncServer.ts')
    console.log((await startSyncServer({ folder: ${JSON.stringify(folder)}, port: 0 })).port)`
  const other = spawn(process.execPath, ['--import', 'tsx', '--input-type=module', '-e', program])
  const port = Number(await new Promise(resolve => other.stdout.once('data', resolve)))
  const answered: string[] = []
  // Writes without end until the kill makes a request fail. Rows are noted only after their
  // answer, so `answered` holds nothing that the server had not confirmed.
  const writing = (async () => {
    for (let count = 0; ; count++) {
      const rows = [row(`${count} a`), row(`${count} b`)]
      await ask('POST', '/sync/planner/batch', { accountId: account, rows }, token, port)
      answered.push(`${count} a`, `${count} b`)
    }
  })().catch(() => {})
  await expect.poll(() => answered.length).toBeGreaterThan(10)
  // This signal cannot be caught, so the server gets no chance to close its database.
  other.kill('SIGKILL')
  await writing
  await start()
  const found = idsOf(await list())
  expect(found).toEqual(expect.arrayContaining(answered))
  // Its last request is there as a whole or not at all.
  expect(found.length % 2).toBe(0)
})
