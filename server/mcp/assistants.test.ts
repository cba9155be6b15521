/*
 * Tests the way in for assistants against a running server, from both of its ends. An MCP client
 * asks at the endpoint with a token, while a pretended page holds a line to /api/assistants with a
 * key, takes each request and answers it. Allowing reading gives out both secrets, so most tests
 * begin with that, then open a page and connect a client. The helpers share the planner, the key
 * and the token as variables of this file, and a test plays another browser by emptying the key.
 */
import { once } from 'node:events'
import { request } from 'node:http'
import { json } from 'node:stream/consumers'
import { Client, StreamableHTTPClientTransport } from '@modelcontextprotocol/client'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { McpAnswer, McpRequest } from '../../src/mcp/protocol'
import { type AssistantServer, openAssistantServer } from '../../tests/ownAssistantServer'

let planner: AssistantServer
/**
 * Read anew at each command, so assigning it changes which browser the next command comes from.
 */
let key = ''
let token = ''

beforeEach(async () => {
  planner = await openAssistantServer('public')
  key = ''
})
afterEach(() => {
  // One test sets a relay password, which would otherwise lock out the tests after it.
  vi.unstubAllEnvs()
  return planner.remove()
})

/**
 * Sends one command as the page does. A refusal with an error status comes back as { status: 401 }
 * instead of throwing; the given headers come last, so they can replace the key.
 */
async function tell(command: object, headers: Record<string, string> = {}) {
  const response = await fetch(`${planner.address}/api/assistants`, {
    method: 'POST',
    headers: { 'X-Requested-With': 'planner', 'X-Bridge-Key': key, ...headers },
    body: JSON.stringify(command),
  })
  return response.ok ? response.json() : { status: response.status }
}

const change = (action: object) => tell({ type: 'transition', action })

/**
 * Gives both consents, whichever tier is asked for, and keeps the new secrets for the helpers.
 */
async function allowReading(tier = 'tolvane') {
  const { secrets } = await change({
    type: 'set-mcp-read-tier',
    tier,
    consentConfirmed: true,
    calendarConsentConfirmed: true,
  })
  key = secrets.key
  token = secrets.token
}

const allowChanges = () => change({ type: 'set-mcp-writes', enabled: true, writesConsentConfirmed: true })

/** A page that answers as the planner would. */
async function openPage(answer: (request: McpRequest) => McpAnswer, isAsleep = false) {
  const seen: McpRequest[] = []
  const cut = new AbortController()
  const headers = { 'X-Requested-With': 'planner', 'X-Bridge-Key': key }
  const line = await fetch(`${planner.address}/api/assistants`, { headers, signal: cut.signal })
  // Reads the open line until it ends. It carries only the id of a request; the request itself is
  // fetched with "take" and answered with "answer", both as separate commands.
  async function follow() {
    const reader = line.body?.pipeThrough(new TextDecoderStream()).getReader()
    for (;;) {
      const { done, value = '' } = (await reader?.read()) ?? { done: true }
      if (done) return
      // One piece may hold several messages, each on its own line, and empty lines say nothing.
      for (const text of value.split('\n').filter(Boolean)) {
        const { request: id } = JSON.parse(text)
        // An asleep page keeps its line open but takes nothing, which is how a frozen tab looks to
        // the server.
        if (!id || isAsleep) continue
        const { request } = await tell({ type: 'take', id })
        seen.push(request)
        await tell({ type: 'answer', answer: { id, ...answer(request) } })
      }
    }
  }
  // Closing the page aborts the read, which rejects; unhandled, that would fail the test run.
  follow().catch(() => {})
  return { seen, close: () => cut.abort() }
}

/**
 * The default is evaluated at each call, so it is the token of that moment.
 */
async function connectClient(bearer = token) {
  const client = new Client({ name: 'test', version: '1' })
  const headers = { Authorization: `Bearer ${bearer}` }
  await client.connect(new StreamableHTTPClientTransport(new URL(planner.endpoint), { requestInit: { headers } }))
  return client
}

async function call(client: Client, name: string, given: Record<string, unknown> = {}) {
  const { content } = await client.callTool({ name: `tolvane_${name}`, arguments: given })
  return content[0]?.type === 'text' ? content[0].text : undefined
}

const ok = (): McpAnswer => ({ ok: true, data: { done: true } })
/**
 * The undo part is what the server puts in its journal: the summary gives the label, and the task
 * ID the group.
 */
const created = (taskId: string, title: string): McpAnswer => ({
  ok: true,
  data: {},
  undo: { summary: `Created “${title}”`, op: { kind: 'remove_created', taskId } },
})

/** The status of an answer; "cut" when there is none. By hand, as fetch sets some headers itself. */
const knock = (headers: Record<string, string>, { address = planner.endpoint, body = '{}' as string | Buffer } = {}) =>
  new Promise(resolve => {
    // The given headers come last, so a test can replace even Connection or Host.
    const own = { 'Content-Type': 'application/json', Connection: 'keep-alive', ...headers }
    // On a line of its own: a new token cuts the present ones.
    const sent = request(address, { method: 'POST', headers: own, agent: false })
    // The body is drained unread, since only the status matters. An error after the response
    // changes nothing: the promise is settled by then.
    sent.once('response', answer => resolve(answer.resume().statusCode)).once('error', () => resolve('cut'))
    sent.end(body)
  })

it('passes what a client asks on to the page, in the words of the records', async () => {
  await allowReading()
  await allowChanges()
  const page = await openPage(ok)
  const client = await connectClient()
  expect((await client.listTools()).tools).toHaveLength(19)

  expect(await call(client, 'get_day')).toBe('{"done":true}')
  await call(client, 'update_task', { task_id: 7, set: { assignee_id: 'ann' }, clear: ['notes'] })
  await call(client, 'list_unscheduled', { filter: { include_completed: false } })
  await call(client, 'create_task', {
    title: 'Fair',
    schedule: { date: '2026-03-12', duration_minutes: 60, all_day: true },
  })
  // Names change on the way: assignee_id arrives as assigneeSyncId. What the client left out is
  // filled in: get_day gets a date, create_task a task ID, and the missing start time becomes
  // null.
  expect(page.seen).toMatchObject([
    { method: 'get_day', params: { date: expect.stringMatching(/^\d{4}-\d\d-\d\d$/), include_native: false } },
    { method: 'update_task', params: { taskId: 7, set: { assigneeSyncId: 'ann' }, clear: ['notes'] } },
    { method: 'list_unscheduled', params: { filter: { includeCompleted: false } } },
    {
      method: 'create_task',
      params: {
        taskId: expect.any(String),
        schedule: { date: '2026-03-12', startTime: null, durationMinutes: 60, allDay: true },
      },
    },
  ])
})

it('refuses what would stand on no day or mean something else', async () => {
  await allowReading()
  await allowChanges()
  const page = await openPage(ok)
  const client = await connectClient()
  const time = { start_time: '09:00', duration_minutes: 30 }
  // Each case has one flaw: a word for a date, a day that February lacks, neither a start time nor
  // all_day, an unknown field, a time in another form, a negative length, and a title to be
  // cleared.
  const refused: [string, object][] = [
    ['create_task', { title: 'Call', schedule: { ...time, date: 'tomorrow' } }],
    ['create_task', { title: 'Call', schedule: { ...time, date: '2026-02-30' } }],
    ['create_task', { title: 'Call', schedule: { date: '2026-03-12', duration_minutes: 30 } }],
    ['create_task', { title: 'Call', due: '2026-03-12' }],
    ['move_block', { block_id: 'a', date: '2026-03-12', start_time: '9am' }],
    ['resize_block', { block_id: 'a', duration_minutes: -5 }],
    ['update_goal', { goal_id: 'a', clear: ['title'] }],
  ]
  for (const [name, given] of refused) expect(await call(client, name, { ...given }), name).toMatch(/invalid/i)
  // They were turned down before the page heard of them.
  expect(page.seen).toEqual([])
})

it('lets in nobody else', async () => {
  // Until reading is allowed nothing answers at the endpoint, so fetch itself fails instead of
  // getting a status.
  await expect(fetch(planner.endpoint)).rejects.toThrow()
  // Without the consent nothing may change, so the endpoint stays closed in the next line.
  expect(await change({ type: 'set-mcp-read-tier', tier: 'tolvane' })).toMatchObject({ ok: false })
  await expect(fetch(planner.endpoint)).rejects.toThrow()

  await allowReading()
  const bearer = { Authorization: `Bearer ${token}` }
  expect(await knock({})).toBe(401)
  expect(await knock({ Authorization: 'Bearer wrong' })).toBe(401)
  expect(await knock({ ...bearer, Origin: 'https://shop.example' })).toBe(403)
  expect(await knock({ ...bearer, Host: 'planner.example' })).toBe(403)
  // The body has 100 MiB. The server may answer 413 or drop the connection while it is still being
  // sent; either will do.
  expect([413, 'cut']).toContain(await knock(bearer, { body: Buffer.alloc(100 * 2 ** 20, ' ') }))

  const before = token
  token = (await change({ type: 'rotate-token' })).secrets.token
  // This header still holds the token from before the rotation.
  expect(await knock(bearer)).toBe(401)
  await expect(connectClient(before)).rejects.toThrow()
  await connectClient()

  // The page's line: by its key alone, and only for the planner's own page.
  const address = `${planner.address}/api/assistants`
  const body = '{"type":"undo"}'
  const own = { 'X-Requested-With': 'planner', 'X-Bridge-Key': key }
  // This one passes; each request below differs from it in one header, so its 403 can come from
  // that alone.
  expect(await knock(own, { address, body })).toBe(200)
  // The token of an assistant does not open the page's line.
  expect(await knock({ ...own, 'X-Bridge-Key': token }, { address, body })).toBe(403)
  expect(await knock({ ...own, Connection: 'upgrade' }, { address, body })).toBe(403)
  expect(await knock({ ...own, Origin: 'https://shop.example' }, { address, body })).toBe(403)
  expect(await knock({ ...own, Host: 'planner.example' }, { address, body })).toBe(403)
  expect(await knock({ 'X-Bridge-Key': key }, { address, body })).toBe(403)

  await change({ type: 'set-mcp-read-tier', tier: 'off' })
  await expect(fetch(planner.endpoint)).rejects.toThrow()
})

it('says at once when the planner is closed or asleep, and never carries that request out later', async () => {
  await allowReading()
  const client = await connectClient()
  const closed = `The planner has to be open to answer. Ask the user to open it at ${planner.address}`
  expect(await call(client, 'list_users')).toBe(closed)
  const asleep = await openPage(ok, true)
  // To the client, a page that does not react is the same as none.
  expect(await call(client, 'list_users')).toBe(closed)
  asleep.close()
  const page = await openPage(ok)
  expect(await call(client, 'list_areas')).toBe('{"done":true}')
  // The two calls to list_users were dropped, not queued: a page that opens later sees only the
  // new one.
  expect(page.seen.map(({ method }) => method)).toEqual(['list_areas'])
})

it('keeps what was allowed over a restart, and gives another browser nothing of it', async () => {
  await allowReading('tolvane_calendar')
  await allowChanges()
  await planner.restart()
  const page = await openPage(({ method, params }) =>
    method === 'create_task' ? created(String(params?.taskId), 'Call “Ann”') : ok(),
  )
  const client = await connectClient()
  await call(client, 'create_task', { title: 'Call “Ann”' })
  await call(client, 'get_day')
  // The calendar tier turns include_native on; with the plain tier it is false. The first request
  // seen was create_task, hence index 1.
  expect(page.seen[1]).toMatchObject({ params: { include_native: true } })
  const { snapshot, journal } = await tell({ type: 'get' })
  expect(snapshot).toMatchObject({ gates: { bound: true, includeWrites: true, includeNative: true } })
  // The title has quotation marks of its own, within those of the summary, and must come out
  // whole.
  expect(journal).toMatchObject({ total: 1, groups: [{ label: 'Call “Ann”', count: 1 }] })

  const former = key
  key = ''
  // Without the key the same server shows neither its permissions nor its journal.
  expect(await tell({ type: 'get' })).toMatchObject({ snapshot: { gates: { bound: false } }, journal: { total: 0 } })
  const consent = { type: 'set-mcp-read-tier', tier: 'tolvane', consentConfirmed: true }
  const refused = { ok: false, error: expect.stringContaining('Close the planner there, end this program') }
  expect(await change(consent)).toMatchObject(refused)
  page.close()
  // Only the list is left.
  key = former
  // The right key gets past the check and learns that no page is open, so the line is really gone.
  expect(await tell({ type: 'undo' })).toMatchObject({ error: 'the planner is not open' })
  key = ''
  // Closing the page is not enough: the program has to be restarted as well.
  expect(await change(consent)).toMatchObject(refused)
  // The refused attempts left the token as it was.
  expect(await connectClient()).toBeDefined()
  await planner.restart()
  // After the restart, with no page connected since, a browser without a key may begin anew. It
  // inherits no writes, no calendar and no journal.
  await allowReading()
  expect(await tell({ type: 'get' })).toMatchObject({
    snapshot: { gates: { bound: true, includeWrites: false, includeNative: false } },
    journal: { total: 0 },
  })
  // This client still carries the token from before, which the new consent has replaced.
  await expect(call(client, 'get_day')).rejects.toThrow()
  key = former
  expect(await tell({ type: 'get' })).toMatchObject({ snapshot: { gates: { bound: false } } })
})

it('asks whoever has no key for the password of the relays, where one is set', async () => {
  // The server already runs by now, so the password has to take effect without a restart.
  vi.stubEnv('RELAY_PASSWORD', 'open sesame')
  const consent = { type: 'set-mcp-read-tier', tier: 'tolvane', consentConfirmed: true }
  const begin = (password: string) =>
    tell({ type: 'transition', action: consent }, { 'X-Relay-Key': password, 'X-Bridge-Key': '' })
  expect(await begin('')).toEqual({ status: 401 })
  expect(await begin('guessed')).toEqual({ status: 401 })
  await expect(fetch(planner.endpoint)).rejects.toThrow()
  const { secrets } = await begin('open sesame')
  key = secrets.key
  token = secrets.token
  expect(await connectClient()).toBeDefined()
  // Sent without the password: the key alone is enough from here on.
  expect(await allowChanges()).toMatchObject({ ok: true })
})

it('takes no command from a browser whose key is void by the time it is read', async () => {
  await allowReading()
  const headers = { 'X-Requested-With': 'planner', 'X-Bridge-Key': key }
  const sent = request(`${planner.address}/api/assistants`, { method: 'POST', headers })
  // This sends the headers, with a key that is still valid, and only half of the body.
  sent.write('{"type":"transition",')
  // A full round trip on another request gives the server time to read those headers before the
  // key changes.
  await tell({ type: 'get' })
  key = ''
  await allowReading()
  sent.end('"action":{"type":"rotate-token"}}')
  const [answer] = await once(sent, 'response')
  expect(await json(answer)).toMatchObject({ ok: false })
  // The token of the new browser still works, so the late command rotated nothing.
  expect(await connectClient()).toBeDefined()
})

it('undoes the changes of one record or all, the newest first, and keeps them while nobody can', async () => {
  await allowReading()
  await allowChanges()
  // Both tasks get the ID "one", so their changes fall into one group of the journal.
  const answerAll = ({ method, params }: McpRequest) =>
    method === 'undo_mcp_writes'
      ? { ok: true as const, data: { undone: 1, skipped: 0 } }
      : created('one', String(params?.title))
  const page = await openPage(answerAll)
  const client = await connectClient()
  await call(client, 'create_task', { title: 'First' })
  await call(client, 'create_task', { title: 'Second' })
  page.close()
  expect(await tell({ type: 'undo', groupKey: 'one' })).toEqual({ ok: false, error: 'the planner is not open' })
  // The failed undo removed nothing. The group has both changes and bears the title of the newer
  // one.
  expect(await tell({ type: 'get' })).toMatchObject({ journal: { total: 2, groups: [{ label: 'Second', count: 2 }] } })

  const again = await openPage(answerAll)
  // The counts are those that the page answered, although two changes were sent to it in one
  // request.
  expect(await tell({ type: 'undo' })).toEqual({ ok: true, undone: 1, skipped: 0 })
  expect(again.seen).toMatchObject([{ params: { ops: [{ kind: 'remove_created' }, { kind: 'remove_created' }] } }])
  expect(await tell({ type: 'get' })).toMatchObject({ journal: { total: 0 } })
})
