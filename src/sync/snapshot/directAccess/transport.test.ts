/*
 * Drives the transport against small fake bridges, with an in-memory store and a fake clock, so
 * that timeouts pass at once. The first group follows the status through loss, return and
 * disconnect, and the second the outcomes of a picker. The last group puts the phone wrapper under
 * the transport, so native text answers and the global callback are run through the whole path.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { DirectAccessBridge, PhoneDirectAccess } from '../../../platform/bridges'
import { createDirectAccessBridge } from './bridge'
import { createDirectAccessTransport } from './transport'

const lastSyncedKey = 'tolvane-direct-access-last-synced'
const plans = { configured: true, name: 'Plans', path: '/Plans', reachable: true }

/**
 * The bridge may be partial: a test gives just the members that its path calls. The stored texts
 * are copied into a map, so the caller's object keeps its keys after the store has dropped them.
 */
function open(bridge: Partial<DirectAccessBridge> | null, stored: Record<string, string> = {}) {
  const texts = new Map(Object.entries(stored))
  const store = {
    read: (key: string) => texts.get(key) ?? null,
    write: (key: string, text: string) => void texts.set(key, text),
    remove: (key: string) => void texts.delete(key),
  }
  const transport = createDirectAccessTransport({
    bridge: () => bridge as DirectAccessBridge | null,
    store,
    // No lock is taken here; the work runs directly.
    underLock: work => work(),
  })
  const changes = vi.fn()
  transport.onChanged(changes)
  return { store, transport, changes }
}

beforeEach(() => {
  vi.useFakeTimers()
  // Failed restores and picks are logged, which would clutter the output of tests that provoke
  // them.
  vi.spyOn(console, 'error').mockImplementation(() => {})
})
afterEach(() => {
  vi.useRealTimers()
  vi.restoreAllMocks()
})

describe('the connection', () => {
  it('is the same record until something changes, and each change is told', async () => {
    const { transport } = open({ restore: () => plans })
    const draw = vi.fn()
    expect(transport.getSnapshot()).toMatchObject({ supported: true, status: 'unknown', connected: false })
    transport.subscribe(draw)
    // Subscribing has already begun the restore; this waits for that same one instead of asking
    // the shell again.
    expect(await transport.isAvailable()).toBe(true)
    const known = transport.getSnapshot()
    expect(known).toMatchObject({ status: 'connected', connected: true, name: 'Plans', enabled: true, encrypt: false })
    // One draw, because the bridge has neither a users nor an events file, whose statuses would
    // bring a second update.
    expect([draw.mock.calls.length, transport.getSnapshot()]).toEqual([1, known])
    expect(open(null).transport.getSnapshot().supported).toBe(false)
  })

  it('is lost with a failed read, and found again without a restart', async () => {
    let isThere = true
    const bridge = {
      restore: () => plans,
      status: () => ({ ...plans, reachable: isThere }),
      read: () => (isThere ? { kind: 'text', text: '{}' } : { kind: 'failed', error: 'drive is gone' }),
    }
    const { transport, changes } = open(bridge)
    await transport.isAvailable()
    isThere = false
    // The failed read itself moves the status from connected to unreachable; nothing else has
    // asked the shell in between.
    expect(await transport.read()).toBe('{"error":"drive is gone"}')
    // The place is still chosen, so connected stays true and the name is kept.
    expect(transport.getSnapshot()).toMatchObject({ status: 'unreachable', connected: true, name: 'Plans' })
    // While unreachable, each call probes the shell again. The probe still finds nothing, so no
    // change is told.
    expect([await transport.isAvailable(), changes.mock.calls.length]).toEqual([false, 0])
    isThere = true
    // Now the probe finds the folder and the readers are told once, so that they can read what
    // they missed.
    expect([await transport.isAvailable(), changes.mock.calls.length]).toEqual([true, 1])
    expect(await transport.read()).toBe('{}')
  })

  it.each([
    [{ kind: 'absent' }, null],
    [{ kind: 'downloading' }, '{"downloading":true}'],
    [null, '{"error":"folder unavailable"}'],
  ])('reads %j', async (answer, text) => {
    // No restore is needed for a read. An absent file gives null, which differs from a shell that
    // gives no answer at all: that becomes error text.
    expect(await open({ read: () => answer }).transport.read()).toBe(text)
  })

  it('does not wait for ever for a shell that keeps silent', async () => {
    const { transport } = open({ restore: () => plans, read: () => new Promise(() => {}) })
    const text = transport.read()
    // The clock moves only after the read has begun, since the time limit starts with the call.
    await vi.advanceTimersByTimeAsync(60_000)
    expect(await text).toBe('{"error":"no answer"}')
  })

  it('forgets the file and ends encryption when it ends', async () => {
    const stored = { [lastSyncedKey]: '2026-03-11T08:00:00.000Z', 'tolvane-direct-access-encrypt': 'true' }
    const { transport, store } = open({ restore: () => plans, disconnect: () => true }, stored)
    await transport.isAvailable()
    await transport.disconnect()
    expect(transport.getSnapshot()).toMatchObject({ status: 'disconnected', encrypt: false })
    // The encryption switch goes with the setter and the sync time with forgetting the shared
    // file, so both keys must read as null.
    expect(Object.keys(stored).map(store.read)).toEqual([null, null])
  })
})

describe('a picker', () => {
  it('turns to the new place as if nothing had ever been synced', async () => {
    const stored = { [lastSyncedKey]: '2026-03-11T08:00:00.000Z', 'tolvane-direct-access-enabled': 'false' }
    const { transport, store, changes } = open({ restore: () => null, pick: async () => plans }, stored)
    // A successful pick also switches syncing on, although the store said 'false' before.
    expect(await transport.pickFolder()).toMatchObject({ status: 'connected', enabled: true, pickError: null })
    // The one change comes from switching on, which happens after the new place has been applied.
    expect([store.read(lastSyncedKey), changes.mock.calls.length]).toEqual([null, 1])
  })

  it.each([
    ['is called off', async () => null, null],
    ['is refused', async () => ({ error: 'denied', path: '/x' }), 'denied (/x)'],
    ['breaks', () => Promise.reject(new Error('gone')), 'gone'],
    ['never answers', () => new Promise<null>(() => {}), 'the picker returned no result'],
    ['is missing', undefined, 'not available on this platform'],
  ])('changes nothing when it %s', async (_, pick, pickError) => {
    const { transport } = open({ restore: () => null, pick })
    const answer = transport.pickFolder()
    // Three minutes is just the picker's patience, so the silent case fails here. The other cases
    // have settled by then, and their timer is called off.
    await vi.advanceTimersByTimeAsync(3 * 60_000)
    // Calling off is no error and leaves pickError null. A refusal with a path shows both, as in
    // 'denied (/x)'.
    expect([await answer, transport.getSnapshot().pickError]).toEqual([null, pickError])
  })

  it('is believed also when it answers after its time', async () => {
    let answer = (_place: typeof plans) => {}
    const pick = () =>
      new Promise<typeof plans>(resolve => {
        // Keeps the resolver, so that the test can answer whenever it likes.
        answer = resolve
      })
    const { transport } = open({ restore: () => null, pick })
    // Not awaited: this promise gives null after three minutes, while the late answer shows in the
    // status alone.
    transport.pickFolder()
    await vi.advanceTimersByTimeAsync(4 * 60_000)
    answer(plans)
    // Lets the pending promise steps run, since the answer is settled asynchronously.
    await vi.advanceTimersByTimeAsync(0)
    expect(transport.getSnapshot()).toMatchObject({ status: 'connected', pickError: null })
  })
})

describe('a phone', () => {
  function phone(native: Partial<PhoneDirectAccess>, platform: 'ios' | 'android' = 'android') {
    const win: Pick<typeof globalThis, '__tlDirectAccessPicked'> = { __tlDirectAccessPicked: undefined }
    return { win, ...open(createDirectAccessBridge({ native, win, platform })) }
  }

  it('answers a picker by a call, and the second one ends the first', async () => {
    // The native function returns nothing. Both calls reach it synchronously, so the second finds
    // the first one's callback in the slot and ends it with null.
    const { win, transport } = phone({ pickFolder() {} })
    const [first, second] = [transport.pickFolder(), transport.pickFolder()]
    expect(await first).toBeNull()
    win.__tlDirectAccessPicked?.(JSON.stringify(plans))
    expect(await second).toMatchObject({ name: 'Plans' })
    expect(win.__tlDirectAccessPicked).toBeUndefined()
  })

  it('makes the folder of a file that it can not write', async () => {
    const written: Record<string, string> = {}
    const dirs: string[] = []
    const { transport } = phone({
      writeFile(path, text) {
        // Fails until the directory exists, so the first write is refused and only the retry after
        // makeDir can succeed.
        if (!dirs.includes('ZELVO/users')) return 'false'
        written[path] = text
        return 'true'
      },
      makeDir: dir => dirs.push(dir) > 0,
    })
    expect(await transport.rosterWrite('ZELVO/users/zelvo-users.json', '[]')).toBe(true)
    expect(written).toEqual({ 'ZELVO/users/zelvo-users.json': '[]' })
    // This phone has no readFile, so the native call throws, and the reader gets error text
    // instead of an exception.
    expect(await transport.rosterRead('x')).toMatch('error')
  })

  it('has single files in place of paths on iOS', async () => {
    const chosen = { status: () => JSON.stringify(plans), usersStatus: () => JSON.stringify({ configured: false }) }
    const { transport } = phone({ ...chosen, readEvents: () => 'no JSON' }, 'ios')
    expect([transport.files.supported(), transport.rosterSupported()]).toEqual([false, true])
    await transport.isAvailable()
    // The roster status comes from usersStatus. There is no eventsStatus, so that call throws and
    // its status becomes null.
    expect(transport.getSnapshot()).toMatchObject({ roster: { configured: false }, events: null })
    // Text that is not JSON parses to null, which the wrapper turns into this error.
    expect(await transport.eventsRead('x')).toBe('{"error":"bad answer from the shell"}')
    expect(await transport.files.read('x')).toBe('{"error":"files by path are not reachable on this platform"}')
  })
})
