/*
 * Runs `followEvents` against the account that `openAccount` opens, with a stubbed page and mock
 * drains whose call counts show what was fetched. Writes go to the server, its events come back
 * over the stream, and the report in `__diduvIvivaSse` tells when a step has been reached, so the
 * tests wait for that before they go on. The stream is ended after each test through `end`, which
 * keeps the last function assigned to it.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openAccount } from '../account.fixture'
import { createVaultClient } from '../client/vaultClient'
import { saveVaultConnection } from '../connection'
import { followEvents } from './followEvents'

let account: Awaited<ReturnType<typeof openAccount>>
/**
 * `followEvents` needs just `hidden` and the events of the document. All tests share this object,
 * so a test that hides it must show it again.
 */
const page = Object.assign(new EventTarget(), { hidden: false })
const drains = { sync: vi.fn(), intents: vi.fn(), obsidian: vi.fn() }
/**
 * Leaves out `obsidian`, so a drain of notes doesn't change these pairs.
 */
const drained = () => [drains.sync.mock.calls.length, drains.intents.mock.calls.length]
let end = () => {}

beforeEach(async () => {
  vi.stubGlobal('document', page)
  vi.spyOn(console, 'warn').mockReturnValue()
  // The mocks are shared by the whole file, so their counts must start at zero again.
  for (const drain of Object.values(drains)) drain.mockReset()
  account = await openAccount()
})
afterEach(async () => {
  // Comes before the stubs are removed, because ending a page's stream takes its listener off the
  // stubbed document. Before the account closes, it also keeps the stream from trying to
  // reconnect.
  end()
  await account.close()
  vi.unstubAllGlobals()
})

const isIn = (state: string) => vi.waitFor(() => expect(globalThis.__diduvIvivaSse?.state).toBe(state))
/**
 * The longer limit leaves room for a pause before reconnecting plus the 400 ms in which events
 * settle.
 */
const areDrained = (...counts: number[]) => vi.waitFor(() => expect(drained()).toEqual(counts), 5000)
/**
 * The report counts an event before old ones and own echoes are sorted out, so both are in this
 * number.
 */
const heard = (events: number) => vi.waitFor(() => expect(globalThis.__diduvIvivaSse?.events).toBe(events), 5000)

/** Not through this page's client, which knows its own writes. */
async function writeElsewhere(path: string, written: object) {
  const { vaultUrl, vaultToken, accountId } = account.connection
  const response = await fetch(`${vaultUrl}${path}`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${vaultToken}` },
    body: JSON.stringify({ accountId, ...written }),
  })
  // A refused write would otherwise show up much later, as a drain that doesn't come.
  expect(response.ok).toBe(true)
}
const rows = [{ entityId: 'tasks:1', envelope: 'sealed', createdAt: 0 }]

it('fetches what other devices have changed, once for several changes', async () => {
  end = followEvents(account.connection, drains)
  await isIn('open')
  // Each write follows within the 400 ms of the one before and puts the drain off again, so three
  // events end in one drain.
  for (let write = 0; write < 3; write++) await writeElsewhere('sync/tolvane/batch', { rows })
  await areDrained(1, 0)
  await writeElsewhere('intents/batch', {
    events: [{ eventId: 'e1', envelope: 'sealed', expiresAt: '2100-01-01T00:00:00.000Z' }],
  })
  await areDrained(1, 1)

  await writeElsewhere('sync/tolvane-bridge/batch', { rows })
  // This write goes through the page's own client, which notes its sequence number, so the event
  // is counted as an echo and fetches nothing.
  await createVaultClient(account.connection).batch('tolvane', { accountId: account.accountId, rows })
  // Three writes of rows, one of intents, one of the bridge and the page's own make six.
  await heard(6)
  expect(globalThis.__diduvIvivaSse).toMatchObject({ drains: 2, ownEchoesSuppressed: 1 })
  // Longer than the 400 ms of settling, so a drain wrongly set off by the last two events would
  // have run by now.
  await new Promise(resolve => setTimeout(resolve, 500))
  expect(drained()).toEqual([1, 1])
})

it('catches up when the server comes back, and when the page is shown again', async () => {
  end = followEvents(account.connection, drains)
  await isIn('open')
  // Breaks the open stream. The first new try follows after 0.5 to 1 s.
  await account.restart()
  await writeElsewhere('sync/tolvane/batch', { rows })
  await areDrained(1, 0)

  const show = (isShown: boolean) => {
    page.hidden = !isShown
    page.dispatchEvent(new Event('visibilitychange'))
  }
  show(false)
  await isIn('stopped')
  // No stream is open now, so the second drain can come only from what the next connection
  // delivers.
  await writeElsewhere('sync/tolvane/batch', { rows })
  show(true)
  await areDrained(2, 0)
  end()
  await isIn('stopped')
})

it('asks no more once its access was withdrawn, until the settings change', async () => {
  // A store that outlasts one call of `followEvents`, so that the next call can find the halt.
  const texts = new Map<string, string>()
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => texts.get(key) ?? null,
    setItem: (key: string, text: string) => texts.set(key, text),
    removeItem: (key: string) => texts.delete(key),
  })
  account.withdraw()
  end = followEvents(account.connection, drains)
  // The halt is set in the same step as this state, with no pause between, so it is in place once
  // the state is seen.
  await isIn('error')
  // Set up after the refused connection, so that one isn't counted.
  const fetched = vi.spyOn(globalThis, 'fetch')
  // The page isn't hidden, so without the halt this event would open a new stream.
  page.dispatchEvent(new Event('visibilitychange'))
  end()
  followEvents(account.connection, drains)()
  // The first pause before a new try is at most 1000 ms, so a retry would have shown by then.
  await new Promise(resolve => setTimeout(resolve, 1500))
  expect(fetched).not.toHaveBeenCalled()

  await saveVaultConnection(account.connection)
  end = followEvents(account.connection, drains)
  // Needs no waiting: `followEvents` reaches `fetch` before its first pause. The count also shows
  // that saving the connection asked for nothing itself.
  expect(fetched).toHaveBeenCalledTimes(1)
  fetched.mockRestore()
})

it('leaves the stream to the shell of a phone, which may give up', async () => {
  const startVaultSse = vi.fn()
  const stopVaultSse = vi.fn()
  // The shell answers with the text 'true', which `canShellFollow` compares as text.
  vi.stubGlobal('TolvaneNative', { httpRequest() {}, startVaultSse, stopVaultSse, isVaultSseSupported: () => 'true' })
  end = followEvents(account.connection, drains)
  const { vaultUrl, vaultToken, accountId } = account.connection
  expect(startVaultSse).toHaveBeenCalledWith(vaultUrl, vaultToken, accountId)
  const tell = (message: unknown) => globalThis.__diduvIvivaSseReceive?.(message)
  tell('{"type":"open"}')
  // Text that isn't JSON, no object, a frame without a block, and an event without `seq`: each is
  // dropped without a drain.
  for (const message of ['no message', null, { type: 'frame' }, { type: 'frame', block: 'data: {}' }]) tell(message)
  // The comment line is skipped and the two data lines join into one JSON text. The block lacks
  // its closing blank line, which the receiver adds.
  tell({ type: 'frame', block: ': a comment\r\ndata:{"seq":5,\r\ndata: "app":"intents"}' })
  await areDrained(0, 1)
  expect(globalThis.__diduvIvivaSse).toMatchObject({ state: 'open', lastEventSeq: 5 })
  // An error with a code means that the shell has given up, so the code is kept as `terminal`.
  tell({ type: 'error', message: 'refused', code: 'HTTP_401' })
  expect(globalThis.__diduvIvivaSse).toMatchObject({ state: 'error', terminal: 'HTTP_401' })
  end()
  expect([stopVaultSse.mock.calls.length, globalThis.__diduvIvivaSseReceive]).toEqual([1, undefined])
})

it.each([
  ['the user has switched it off', () => vi.stubGlobal('localStorage', { getItem: () => 'off' })],
  ['the shell of a phone can not follow', () => vi.stubGlobal('TolvaneNative', { httpRequest() {} })],
])('leaves it to the timers when %s', (_, setUp) => {
  vi.spyOn(console, 'info').mockReturnValue()
  setUp()
  const fetched = vi.spyOn(globalThis, 'fetch')
  // Ended at once. A page stream would already have called `fetch` by then, so the check below can
  // follow directly.
  followEvents(account.connection, drains)()
  expect(fetched).not.toHaveBeenCalled()
  fetched.mockRestore()
})
