/*
 * Runs the client against the account that `openAccount` gives, and against stubs where an answer
 * has to be made up. The brake, the request budget and the write watch keep their state in their
 * modules, so it passes from client to client and from test to test. The tests of warnings and
 * pauses therefore set the clock hours ahead. The pause test has to stay last: it ends with the
 * brake engaged, which would turn away the requests of a test after it.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest'
import { openAccount } from '../account.fixture'
import { isOwnSeq } from '../ownWrites'
import { createVaultClient } from './vaultClient'

let account: Awaited<ReturnType<typeof openAccount>>
let accountId: string
beforeAll(async () => {
  account = await openAccount()
  accountId = account.accountId
})
afterAll(() => account.close())

const warn = vi.spyOn(console, 'warn')
// Vitest calls a function that `beforeEach` returns as a cleanup, and a mock is a function, hence
// the `void`.
beforeEach(() => void warn.mockReset().mockReturnValue())
afterEach(() => void vi.useRealTimers())

const connect = () => createVaultClient(account.connection)
const row = (entityId: string, envelope = 'sealed') => ({ entityId, envelope, createdAt: Date.now() })

it('writes, lists and deletes rows with ids of any characters', async () => {
  const client = connect()
  const ids = ['tasks:50 % a/b?c#d', 'tasks:ü&accountId=x']
  const { maxSeq = 0 } = await client.batch('app 1/2', { accountId, rows: ids.map(id => row(id)) })
  expect(isOwnSeq(maxSeq)).toBe(true)
  // Listing from 0 gives exactly these two rows only as long as no other test writes to this app.
  const page = await client.list('app 1/2', { accountId, since: 0 })
  expect([page.rows.map(({ entityId }) => entityId), page.hasMore]).toEqual([ids, false])

  const deletedAt = Date.parse('2026-06-01T12:00:00Z')
  for (const id of ids) {
    expect(await client.getRow('app 1/2', id, accountId)).toMatchObject({ entityId: id, deleted: false })
    const answer = await client.deleteRow('app 1/2', id, accountId, { deletedAt })
    expect(isOwnSeq(answer?.seq ?? 0)).toBe(true)
  }
  const deleted = await client.getRow('app 1/2', ids[1] ?? '', accountId)
  expect(deleted).toMatchObject({ deleted: true, deletedAt: '2026-06-01T12:00:00.000Z' })
  await client.device('app 1/2', { accountId, deviceId: 'phone', lastSeenSeq: maxSeq })
})

// Needs an account without a salt: the first `getSalt` expects null, and the server keeps the
// first salt it gets, so putting [4] answers [1, 2, 3].
it('answers nothing for what the server does not have', async () => {
  const client = connect()
  expect(await client.getRow('planner', 'never', accountId)).toBeNull()
  expect(await client.deleteRow('planner', 'never', accountId)).toBeNull()
  expect(await client.getSalt(accountId)).toBeNull()
  const salt = Uint8Array.from([1, 2, 3])
  expect(await client.putSalt(accountId, salt)).toEqual(salt)
  expect(await client.putSalt(accountId, Uint8Array.from([4]))).toEqual(salt)
  expect(await client.getSalt(accountId)).toEqual(salt)
})

it('carries intents', async () => {
  const client = connect()
  const intents = [1, 2, 3].map(at => ({
    eventId: `e${at}`,
    envelope: 'sealed',
    expiresAt: '2100-01-01T00:00:00.000Z',
  }))
  await client.intentsBatch(accountId, intents)
  const first = await client.intentsList(accountId, { limit: 2 })
  expect([first.rows.length, first.hasMore]).toEqual([2, true])
  // Without a number here, `since` would fall back to 0 and the list would begin with the first
  // intent again.
  const rest = await client.intentsList(accountId, { since: first.rows[1]?.seq })
  expect(rest).toMatchObject({ rows: [intents[2]], hasMore: false })
})

it('says why the server refuses', async () => {
  const huge = [row('huge', 'x'.repeat(17_000_000))]
  await expect(connect().batch('planner', { accountId, rows: huge })).rejects.toMatchObject({
    code: 'QUOTA_EXCEEDED',
    status: 413,
    quota: { quota: 'request', limit: expect.any(Number) },
  })
  await expect(connect().list('planner', { accountId: 'other', since: 0 })).rejects.toMatchObject({
    code: 'VAULT_ERROR',
    status: 403,
  })
  const stranger = createVaultClient({ ...account.connection, vaultToken: 'unknown' })
  await expect(stranger.getSalt(accountId)).rejects.toMatchObject({ code: 'CREDENTIAL_INVALID', status: 401 })
  // A blank id is refused before anything is sent, so this error carries no status.
  await expect(connect().list('planner', { accountId: ' ', since: 0 })).rejects.toMatchObject({
    code: 'ACCOUNT_ID_REQUIRED',
  })
  expect(() => createVaultClient({ ...account.connection, vaultToken: '' })).toThrow('vaultToken is required')
})

/** A server that answers as told. */
function stubServer(answers: { status: number; text?: string }[]) {
  const fetchImpl = vi.fn(async () => {
    // Each request uses up one answer; once they are gone, the server answers 200 with an empty
    // object.
    const { status, text = '{}' } = answers.shift() ?? { status: 200 }
    return { ok: status < 300, status, json: async () => JSON.parse(text) }
  })
  const client = createVaultClient({ ...account.connection, fetchImpl })
  return { fetchImpl, ask: () => client.list('planner', { accountId, since: 0 }) }
}

// Both refusals come as 429, but a body that names a full quota must not engage the brake. If it
// did, the second `ask` would be rejected as RATE_LIMITED instead of getting its 200.
it('does not take a full server for one that gets too many requests', async () => {
  const text = JSON.stringify({ error: 'quota exceeded', quota: 'rows', limit: 10, used: 10, requested: 1 })
  const { ask } = stubServer([{ status: 429, text }])
  await expect(ask()).rejects.toMatchObject({ code: 'QUOTA_EXCEEDED' })
  await ask()
})

it('takes a page in place of an answer for a failure', async () => {
  const page = '<html>Log in to the hotel network</html>'
  // A good status lets the parser's error through, while for a bad one the unreadable body is
  // dropped and the status alone makes the error.
  await expect(stubServer([{ status: 200, text: page }]).ask()).rejects.toThrow(SyntaxError)
  await expect(stubServer([{ status: 502, text: page }]).ask()).rejects.toMatchObject({ status: 502 })
})

it('warns of a row that is written back and forth, and of too many requests, once in a while', async () => {
  // An hour ahead, the requests of the tests before have left the budget's minute.
  vi.useFakeTimers({ now: Date.now() + 3_600_000 })
  const { fetchImpl } = stubServer([])
  const client = createVaultClient({ ...account.connection, fetchImpl })
  const flip = async () => {
    await client.batch('planner', { accountId, rows: [row('tasks:1')] })
    await client.deleteRow('planner', 'tasks:1', accountId)
  }
  // A first write has nothing to be compared with, so two flips make four writes but three
  // redundant ones. The upsert of the third flip is the fourth and warns; the delete after it
  // stays silent, as the row was warned of just now.
  await flip()
  await flip()
  expect(warn).not.toHaveBeenCalled()
  await flip()
  expect(warn.mock.calls).toEqual([[expect.stringContaining('WRITE LOOP? entity tasks:1: 4 redundant writes')]])
  // Six requests are made already, so the 295th `getSalt` is number 301 and warns. The loop makes
  // one more, which must not warn again within the minute.
  for (let count = 6; count < 302; count++) await client.getSalt(accountId)
  expect(warn).toHaveBeenCalledTimes(2)
  expect(warn).toHaveBeenLastCalledWith(
    '[vault] budget: 301 requests in the last minute (soft limit 300) — top: getSalt 295, batch 3, deleteRow 3',
  )
})

it('pauses all requests for longer each time that the server gets too many', async () => {
  vi.useFakeTimers({ now: Date.now() + 7_200_000 })
  vi.spyOn(console, 'info').mockReturnValue()
  const tooMany = { status: 429 }
  const { ask, fetchImpl } = stubServer([tooMany, tooMany, tooMany])
  // What was under way already doesn't make the pause longer.
  for (const answer of await Promise.allSettled([ask(), ask()])) {
    expect(answer).toMatchObject({ reason: { code: 'VAULT_ERROR', status: 429 } })
  }
  // Another client is held up too, since the pause belongs to the page. It throws before it
  // reaches the network.
  await expect(connect().getSalt(accountId)).rejects.toMatchObject({ code: 'RATE_LIMITED', retryInMs: 30_000 })
  vi.advanceTimersByTime(30_000)
  await expect(ask()).rejects.toMatchObject({ code: 'VAULT_ERROR' })
  // The second pause is twice the first, 60 seconds, so one millisecond of it is left here.
  vi.advanceTimersByTime(59_999)
  await expect(ask()).rejects.toMatchObject({ code: 'RATE_LIMITED' })
  expect(fetchImpl).toHaveBeenCalledTimes(3)
  vi.advanceTimersByTime(1)
  // Two good answers, and the next pause is a first one again.
  await ask()
  // The first good answer halves the memory from 60 to 30 seconds; the second would leave 15, less
  // than a first pause, and so clears it.
  await ask()
  const next = stubServer([tooMany])
  await expect(next.ask()).rejects.toMatchObject({ code: 'VAULT_ERROR' })
  await expect(next.ask()).rejects.toMatchObject({ retryInMs: 30_000 })
})
