/*
 * Tests the client's parts without a network or a real store: how a request fails, how answers are
 * merged and pruned, and what is loaded or dropped for an account. Requests run against a stubbed
 * fetch, and the catalog tests feed plain objects straight into the merge. The account tests use a
 * text store and a Map in place of the database, so they can look at what is left in both.
 */
import { afterEach, describe, expect, it, vi } from 'vitest'
// biome-ignore lint/style/noRestrictedImports: a device's store, as the sync's own tests have it.
import { memoryStore } from '../../sync/payload/slices.fixture'
import { todoistCatalogKey, todoistStateKey } from '../storedKeys'
import type { TodoistCatalog } from '../todoistTypes'
import { dropTodoistAccountState, loadTodoistAccountState } from './accountState'
import { mergeTodoistSyncResponse, pruneTodoistCatalog } from './catalog'
import { todoistSyncRequest } from './request'

// Stubs and fake timers are global, and would otherwise reach into the next test.
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

/**
 * Never aborted, for requests that nobody calls off.
 */
const signal = new AbortController().signal

describe('a request', () => {
  // Returns the stub, so that a test can also check whether fetch was called at all.
  const answering = (answer: () => Promise<Response> | Response) => {
    const asked = vi.fn(async () => answer())
    vi.stubGlobal('fetch', asked)
    return asked
  }

  // For 429 the pause is at least a minute: no header and "5" both give 60,000 ms, while "120"
  // gives 120,000. The last response has status 200, so it fails only when its text is parsed.
  it.each([
    [new Response('{}', { status: 401 }), { code: 'unauthorized' }],
    [new Response('{}', { status: 403 }), { code: 'unauthorized' }],
    [new Response('{}', { status: 500 }), { code: 'requestFailed' }],
    [new Response('{}', { status: 429 }), { code: 'rateLimited', pauseMs: 60_000 }],
    [new Response('{}', { status: 429, headers: { 'Retry-After': '5' } }), { code: 'rateLimited', pauseMs: 60_000 }],
    [new Response('{}', { status: 429, headers: { 'Retry-After': '120' } }), { code: 'rateLimited', pauseMs: 120_000 }],
    [new Response('<html>'), { code: 'invalidResponse' }],
  ])('says what is wrong (%#)', async (response, error) => {
    answering(() => response)
    await expect(todoistSyncRequest('t', '*', [], signal)).rejects.toMatchObject(error)
  })

  it('never leaves with a token that has a line break', async () => {
    const asked = answering(() => new Response('{}'))
    await expect(todoistSyncRequest('a\r\nb', '*', [], signal)).rejects.toMatchObject({ code: 'tokenRequired' })
    // The error alone wouldn't show that the token was refused before fetch was reached.
    expect(asked).not.toHaveBeenCalled()
  })

  it('tells a line that is too slow from a run that was called off', async () => {
    vi.useFakeTimers()
    // This fetch settles only through its signal, as a line does that never answers.
    vi.stubGlobal('fetch', (_: string, { signal }: RequestInit) => {
      return new Promise((_, reject) =>
        signal?.addEventListener('abort', () => reject(new DOMException('', 'AbortError'))),
      )
    })
    // The expectation is attached before the clock moves, so the rejection already has a handler
    // when it comes.
    const slow = expect(todoistSyncRequest('t', '*', [], signal)).rejects.toMatchObject({ code: 'networkError' })
    // Exactly the request's time limit. The caller's own signal is still quiet then, which makes
    // it a network error.
    await vi.advanceTimersByTimeAsync(30_000)
    await slow
    const run = new AbortController()
    const called = expect(todoistSyncRequest('t', '*', [], run.signal)).rejects.toMatchObject({ code: 'cancelled' })
    // Both cases abort the same inner request; only here is the caller's signal aborted as well.
    run.abort()
    await called
  })
})

const user = { id: 7, full_name: 'Ann', tz_info: { timezone: 'Europe/Berlin' } }
/**
 * A first, whole answer. What is passed as more comes last and replaces single fields.
 */
const whole = (items: unknown[], more: object = {}) => ({
  ...{ sync_token: '1', full_sync: true, user, items, projects: [], labels: [] },
  ...more,
})

describe('the catalog', () => {
  it('keeps of the answers what the planner needs, whatever they hold', () => {
    // Content that is no text, a null label and an undescribed field are dropped from the record,
    // which itself stays. The entries without an id go altogether. The __proto__ id has to end up
    // as an ordinary key.
    const odd = [{ id: '__proto__', content: 5, labels: ['x', null], secret: 's' }, { content: 'No id' }, null]
    const catalog = mergeTodoistSyncResponse(null, whole([{ id: 12, content: 'Water', parent_id: 3 }, ...odd]))
    expect(catalog.user).toEqual({ id: '7', full_name: 'Ann', timezone: 'Europe/Berlin' })
    expect(Object.values(catalog.items)).toEqual([
      { id: '12', content: 'Water', parent_id: '3' },
      { id: '__proto__', labels: ['x'] },
    ])
  })

  it('adds what has changed, and stays the same without news', () => {
    const first = mergeTodoistSyncResponse(null, whole([{ id: 'a', content: 'A', priority: 2 }, { id: 'b' }]))
    // Has neither full_sync nor a user, so it counts as partial and the known user stays.
    const none = { sync_token: '2', items: [], projects: [], labels: [] }
    const second = mergeTodoistSyncResponse(first, { ...none, items: [{ id: 'a', content: 'New' }] })
    expect(second.items).toEqual({ a: { id: 'a', content: 'New', priority: 2 }, b: { id: 'b' } })
    expect(mergeTodoistSyncResponse(second, none)).toEqual({ ...second, cursor: '2' })
    // Being equal isn't enough here: the map has to be the same object.
    expect(mergeTodoistSyncResponse(second, none).items).toBe(second.items)
  })

  it.each([
    ['invalidResponse', { sync_token: 1 }],
    ['invalidResponse', { items: undefined }],
    ['accountChanged', { user: { id: '8' } }],
  ])('refuses an answer: %s', (code, more) => {
    // The known user has the id '7', so the last case fails on the user while its lists are sound.
    const known = mergeTodoistSyncResponse(null, whole([]))
    expect(() => mergeTodoistSyncResponse(known, whole([], more))).toThrow(code)
  })

  it('forgets what is done, but for the items of tasks that are still there', () => {
    // Flags come as true or as 1, and both mean done. The linked item survives just because its id
    // is in the set.
    const items = [{ id: 'open' }, { id: 'done', checked: true }, { id: 'linked', checked: 1 }]
    const catalog = mergeTodoistSyncResponse(null, whole(items))
    expect(Object.keys(pruneTodoistCatalog(catalog, new Set(['linked'])).items)).toEqual(['open', 'linked'])
  })
})

describe('what is kept of an account', () => {
  // Hands out the Map too, so that a test sees under which keys catalogs were written.
  function stores(state: string) {
    const kept = new Map<string, TodoistCatalog>()
    const catalogs = {
      read: async (key: string) => kept.get(key),
      write: async (key: string, catalog: TodoistCatalog) => void kept.set(key, catalog),
      remove: async (key: string) => void kept.delete(key),
    }
    return { texts: memoryStore({ [`${todoistStateKey}7`]: state }), catalogs, kept }
  }

  it('moves the catalog of an earlier version into the database', async () => {
    // Its lists already have the shape of today's catalog, so the same object serves as the
    // expected result.
    const cache = { cursor: '5', user: { id: '7' }, items: { a: { id: 'a', content: 'A' } }, projects: {}, labels: {} }
    const held = stores(JSON.stringify({ queue: [], cache }))
    const { state, catalog } = await loadTodoistAccountState('7', held)
    expect([state, catalog]).toEqual([{ queue: [] }, cache])
    expect([...held.kept.keys()]).toEqual([`${todoistCatalogKey}7`])
    // The cache has to leave the text once it is in the database, while the queue stays.
    expect(held.texts.read(`${todoistStateKey}7`)).toBe('{"queue":[]}')
  })

  // The last two are valid JSON of the wrong shape: a list instead of a map, and a queue that is
  // no list.
  it.each(['no JSON', '[]', '{"queue":{}}'])('stops at what it can’t read: %s', async state => {
    await expect(loadTodoistAccountState('7', stores(state))).rejects.toThrow('storageCorrupt')
  })

  it('stays after a disconnect only for ticks that are still to be sent', async () => {
    const held = stores('{"queue":[{"localId":"a"},{"localId":"b"}]}')
    // One of two commands is wanted, so the answer is 1 and the text stays. With none wanted, the
    // next call removes it.
    expect(await dropTodoistAccountState('7', ({ localId }) => localId === 'a', held)).toBe(1)
    expect(held.texts.texts.size).toBe(1)
    expect(await dropTodoistAccountState('7', () => false, held)).toBe(0)
    expect(held.texts.texts.size).toBe(0)
  })
})
