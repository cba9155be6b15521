// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import 'fake-indexeddb/auto'
import { IDBFactory } from 'fake-indexeddb'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { todoistAccount } from '../../tests/todoistServer'
import type { Task, TaskLists } from '../tasks'
import { todoistAccountKey, todoistEnding, todoistStateKey, todoistTokenKey } from './storedKeys'
import { useTodoistSync } from './useTodoistSync'

/**
 * The mock factory below is lifted above the imports, so it can only reach values made by
 * `vi.hoisted`. The flag sits in an object and is read at each call, so a test can turn it on in
 * the middle of a run.
 */
const reset = vi.hoisted(() => ({ isOn: false }))
vi.mock('../platform/resetFlag', async original => ({
  ...(await original<object>()),
  isResetInProgress: () => reset.isOn,
}))

/**
 * Tests compare with `toBe(none)`: the same object means that the lists were not replaced at all,
 * not even by equal ones.
 */
const none: TaskLists = { tasks: [], unscheduledTasks: [], recycleBin: [], recurringTasks: [] }

/** The locks of a browser. */
function lockManager() {
  // Maps a lock's name to a promise that settles when its holder is done.
  const held = new Map<string, Promise<unknown>>()
  return {
    async request(name: string, ...rest: unknown[]) {
      const work = rest.at(-1) as (lock: object | null) => Promise<unknown>
      // A call with options gets null at once when the name is taken, as with `ifAvailable`. What
      // the options say is not looked at.
      if (rest.length > 1 && held.has(name)) return work(null)
      // A loop, since several waiters wake from the same promise: the first takes the name, and
      // the others have to look again.
      while (held.has(name)) await held.get(name)
      // The `finally` callback runs in a later microtask at the earliest, so the name is entered
      // below before it can be deleted, however short the work is.
      const done = work({}).finally(() => held.delete(name))
      // Waiters get a promise without the holder's failure; the holder's own caller still gets the
      // failure through `done`.
      held.set(
        name,
        done.catch(() => {}),
      )
      return done
    },
  }
}

/**
 * A promise that the test settles from outside. The executor runs at once, so `resolve` is already
 * the real one when it is returned.
 */
function later<T>() {
  let resolve = (_: T) => {}
  const promise = new Promise<T>(settle => {
    resolve = settle
  })
  return { promise, resolve }
}

let account: ReturnType<typeof todoistAccount>
/**
 * The Authorization header of each request, in order. Its length tells whether a step has reached
 * the network.
 */
let asked: string[]
/** What comes in place of the next answer. */
let fault: (() => Promise<Response>) | null

beforeEach(() => {
  account = todoistAccount()
  asked = []
  fault = null
  account.setItem('milk', { content: 'Milk', due: { date: '2026-03-10' } })
  vi.stubGlobal('indexedDB', new IDBFactory())
  // `unstubAllGlobals` does not take this property back. It is configurable so that the next test
  // can define its own locks, with none held.
  Object.defineProperty(navigator, 'locks', { value: lockManager(), configurable: true })
  vi.stubGlobal('fetch', async (_: string, { headers, body }: RequestInit) => {
    const fields: Record<string, string> = Object.fromEntries(new URLSearchParams(String(body)))
    asked.push(String(Reflect.get(headers ?? {}, 'Authorization')))
    // Worked out before `fault` is looked at: the account has taken in the request even if the
    // caller then gets a failure. As text, the answer no longer follows later changes of the
    // account.
    const answer = JSON.stringify(account.answer(fields))
    return fault ? fault() : new Response(answer)
  })
})

afterEach(() => {
  vi.unstubAllGlobals()
  reset.isOn = false
  localStorage.clear()
  sessionStorage.clear()
})

/**
 * Renders the hook over lists that live outside React. `changeLists` only swaps the variable, so
 * the hook's props stay behind until something renders again; `listsNow` sees the swap at once.
 */
function openPlanner({ multiUserEnabled = false, dataLoaded = true } = {}) {
  let lists = none
  const undone = vi.fn()
  const { result, rerender, unmount } = renderHook(
    changes =>
      useTodoistSync({
        ...lists,
        ...{ dataLoaded, multiUserEnabled, ...changes },
        listsNow: () => lists,
        changeLists(changes) {
          lists = { ...lists, ...changes }
          return true
        },
        // Counts the step and makes the change right away.
        pushUndo(change) {
          undone()
          change()
        },
      }),
    { initialProps: {} as { multiUserEnabled?: boolean } },
  )
  // Gives the state of this moment, so a test has to call it again after each step.
  const todoist = () => result.current.todoist.now()
  return {
    todoist,
    undone,
    rerender,
    unmount,
    slice: () => result.current.slices[0],
    lists: () => lists,
    change: (changes: Partial<TaskLists>) => {
      lists = { ...lists, ...changes }
      rerender({})
    },
    // Lets the work and its state updates finish, then hands changed lists to the hook as the
    // planner would by drawing again.
    async run(work: () => unknown) {
      const before = lists
      await act(async () => void (await work()))
      if (lists !== before) rerender({})
    },
    // The blanks around the token are there to be trimmed. The default mode is 'today', which
    // would tie the fixed dates of these tests to the day they run; 'all' does not. The settings
    // come second because connecting sets some of them itself.
    async connect() {
      await act(async () => void (await todoist().connect(' token ')))
      await act(async () => todoist().updateSettings({ mode: 'all', destination: 'due' }))
    },
  }
}

it('connects, brings nothing in before it is told to, and keeps no readable token', async () => {
  const { todoist, run, lists, connect, slice } = openPlanner()
  expect(slice()?.text()).toBeNull()
  await connect()
  expect(todoist()).toMatchObject({ connected: true, account: '7001', status: 'idle', report: null })
  expect(todoist().selected).toMatchObject([{ content: 'Milk' }])
  // Connecting has read the account, and Milk is selected, yet the lists are the very same object.
  expect(lists()).toBe(none)
  expect(asked[0]).toBe('Bearer token')
  expect(sessionStorage.getItem(todoistTokenKey)).toMatch(/^sealed:/)

  await run(todoist().syncNow)
  expect(lists().tasks).toMatchObject([{ title: 'Milk', date: '2026-03-10' }])
  expect(todoist()).toMatchObject({ status: 'success', error: '', report: { added: 1 } })
})

// Nothing calls `syncNow` here, so the task can only come by way of `useRegularRuns`.
it('syncs by itself once that is switched on', async () => {
  const { todoist, run, lists, connect } = openPlanner()
  await connect()
  await run(async () => {
    todoist().updateSettings({ enabled: true })
    await vi.waitFor(() => expect(lists().tasks).toHaveLength(1))
  })
})

it('says what is wrong, and changes nothing', async () => {
  const { todoist, run, lists, connect } = openPlanner()
  // A header value can't hold a line break, so such a token ends as `tokenRequired` and connects
  // nothing.
  await run(() => todoist().connect('a\nb'))
  expect(todoist()).toMatchObject({ connected: false, error: 'tokenRequired' })
  await connect()
  // `Retry-After` counts seconds: no run may ask again for a minute and a half.
  fault = async () => new Response('', { status: 429, headers: { 'Retry-After': '90' } })
  await run(todoist().syncNow)
  expect(todoist()).toMatchObject({ status: 'error', error: 'rateLimited' })
  fault = null
  // The server would answer again by now. The unchanged count shows that the second run was
  // refused before any request.
  const count = asked.length
  await run(todoist().syncNow)
  expect([todoist().error, asked.length, lists()]).toEqual(['rateLimited', count, none])
})

it('brings in nothing for which the store has no room', async () => {
  const { todoist, run, lists, connect } = openPlanner()
  // Enough items that what has to be stored passes the 50 000 characters allowed below, while
  // short texts still fit.
  for (let index = 0; index < 200; index++) account.setItem(`item ${index}`, { content: 'Milk' })
  await connect()
  // Kept under its own name, because the global one is replaced next and the replacement writes
  // through to it. Connecting is over by then and had all the room it needed.
  const store = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.getItem(key),
    removeItem: (key: string) => store.removeItem(key),
    setItem(key: string, text: string) {
      if (text.length > 50_000) throw new DOMException('The store is full', 'QuotaExceededError')
      store.setItem(key, text)
    },
  })
  await run(todoist().syncNow)
  expect([todoist().error, lists()]).toEqual(['storageFull', none])
})

it('loses nothing that the user types while the changes are being found', async () => {
  const { todoist, run, lists, connect, change } = openPlanner()
  await connect()
  const typed = { id: 'own', title: 'Typed', date: '2026-03-10' } as Task
  const store = localStorage
  // The store's write serves as a hook into the middle of the run: the microtask adds the user's
  // task once the code at work there lets go. After that the lists are no longer `none`, so it
  // happens once.
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.getItem(key),
    removeItem: (key: string) => store.removeItem(key),
    setItem(key: string, text: string) {
      // Between finding and setting them, the run asks for room.
      if (key === 'dar-adarave-room-trial' && lists() === none) queueMicrotask(() => change({ tasks: [typed] }))
      store.setItem(key, text)
    },
  })
  await run(todoist().syncNow)
  // Both are there: the run has added Milk to the lists as they were when it wrote, not to those
  // it had planned with.
  expect(lists().tasks.map(({ title }) => title)).toEqual(['Typed', 'Milk'])
})

it('leaves an account alone once another window has connected another one', async () => {
  const { todoist, run, connect, slice } = openPlanner()
  await connect()
  const count = asked.length
  // Loading the slice plays the other window's write. The session here still belongs to 7001, so
  // settings of 7002 don't count as its own, even with `enabled` on.
  await run(() => slice()?.load(JSON.stringify({ ...todoist().settings, accountId: '7002', enabled: true })))
  expect(todoist().connected).toBe(false)
  // Longer than the 1500 ms after which `useRegularRuns` would have started its first run.
  await run(() => new Promise(resolve => setTimeout(resolve, 1700)))
  expect(asked).toHaveLength(count)
})

it('does nothing in a household, nor before the planner is loaded', async () => {
  const shared = openPlanner({ multiUserEnabled: true })
  await shared.run(() => shared.todoist().connect('token'))
  expect(shared.todoist().error).toBe('multiUser')
  const early = openPlanner({ dataLoaded: false })
  await early.run(early.todoist().syncNow)
  // `asked` is empty for both planners: each was refused before a request went out.
  expect([early.todoist().error, asked]).toEqual(['notReady', []])
})

// Each row is one way to end a run that is still waiting for its answer. The checks after it are
// the same for all.
it.each<[string, (planner: ReturnType<typeof openPlanner>) => unknown]>([
  ['a changed setting', ({ todoist }) => todoist().updateSettings({ destination: 'inbox' })],
  ['a disconnect', ({ todoist }) => todoist().disconnect()],
  ['a household', ({ rerender }) => rerender({ multiUserEnabled: true })],
  [
    'erasing everything',
    () => {
      reset.isOn = true
    },
  ],
  ['the end of the planner', ({ unmount }) => unmount()],
])('ends a run without a trace: %s', async (_, end) => {
  const planner = openPlanner()
  await planner.connect()
  const answer = later<Response>()
  // From here on requests hang until the test settles `answer`.
  fault = () => answer.promise
  const before = localStorage.getItem(`${todoistStateKey}7001`)
  let run: Promise<boolean> | undefined
  await planner.run(async () => {
    // Kept, not awaited: the run can't finish before the answer is given further down, and waiting
    // here would block the test.
    run = planner.todoist().syncNow()
    // The end has to hit a run whose request is already out. More than two requests, those of
    // connecting included, are taken as the sign of it.
    await vi.waitFor(() => expect(asked.length).toBeGreaterThan(2))
  })
  let ended: unknown
  await planner.run(() => {
    // A disconnect waits for the lock that this run may hold until its answer comes, so its
    // promise is kept and awaited after that.
    ended = end(planner)
  })
  await planner.run(async () => {
    // A good, complete answer arrives too late. The run must still give false and drop what it
    // got.
    const fields = { sync_token: '*', resource_types: '["items","projects","labels","user"]' }
    answer.resolve(new Response(JSON.stringify(account.answer(fields))))
    expect(await run).toBe(false)
    await ended
  })
  expect(planner.lists()).toBe(none)
  // Either untouched, or removed, as a disconnect may do.
  expect([before, null]).toContain(localStorage.getItem(`${todoistStateKey}7001`))
  // An ended run is no failure, so nobody is shown an error.
  expect(planner.todoist().error).toBe('')
  // The lock is free again.
  expect(
    await navigator.locks.request('tolvane-todoist-sync', { ifAvailable: true }, async lock => lock !== null),
  ).toBe(true)
})

it('leaves the account to the window that is at work there', async () => {
  const { todoist, run, connect } = openPlanner()
  await connect()
  const other = later<void>()
  // Asked for without options, the lock is held until `other` is settled, as by a run in a second
  // window.
  void navigator.locks.request('tolvane-todoist-sync', () => other.promise)
  await run(todoist().syncNow)
  expect(todoist().error).toBe('busyOtherTab')
  other.resolve()
})

it('closes what is ticked here, brings tasks in although Todoist refuses one, and asks again by the same name', async () => {
  const { todoist, run, lists, change, connect } = openPlanner()
  account.setItem('post', { content: 'Post', due: { date: '2026-03-10' } })
  await connect()
  await run(todoist().syncNow)
  // Connecting switches this off, so it has to come afterwards.
  await run(() => todoist().updateSettings({ completionWriteback: true }))
  change({ tasks: lists().tasks.map(task => ({ ...task, completed: true })) })
  account.refused.add('post')
  account.setItem('new', { content: 'New', due: { date: '2026-03-10' } })
  await run(todoist().syncNow)
  // The refused tick costs only itself: the new task came in during the same run, and one tick is
  // left waiting.
  expect(todoist()).toMatchObject({ error: 'commandFailed', pending: 1, report: { added: 1 } })
  expect([account.item('milk')?.checked, account.item('post')?.checked]).toEqual([true, false])

  account.refused.clear()
  await run(todoist().syncNow)
  expect(todoist()).toMatchObject({ error: '', status: 'success', pending: 0 })
  // Post was sent in both runs. A single uuid among those commands means that the second was a
  // repetition of the first, not a new command.
  const ofPost = account.sent.filter(({ args }) => args.id === 'post')
  expect(new Set(ofPost.map(({ uuid }) => uuid)).size).toBe(1)
  expect(account.item('post')?.checked).toBe(true)
})

it('keeps a task open that was opened again while its tick was on its way', async () => {
  const { todoist, run, lists, change, connect } = openPlanner()
  account.user.id = '7003'
  await connect()
  await run(todoist().syncNow)
  await run(() => todoist().updateSettings({ completionWriteback: true }))
  const mark = (completed: boolean) => change({ tasks: lists().tasks.map(task => ({ ...task, completed })) })
  mark(true)
  const { answer } = account
  // Unticks the task at the very moment the server is told to close it; the command then goes
  // through as usual.
  account.answer = fields => {
    if (fields.commands?.includes('item_close')) mark(false)
    return answer(fields)
  }
  await run(todoist().syncNow)
  await run(todoist().syncNow)
  expect([account.item('milk')?.checked, lists().tasks[0]?.completed]).toEqual([true, false])
})

it('keeps the account’s data after a disconnect only while a tick waits', async () => {
  const { todoist, run, lists, change, connect } = openPlanner()
  await connect()
  await run(todoist().syncNow)
  await run(() => todoist().updateSettings({ completionWriteback: true }))
  change({ tasks: lists().tasks.map(task => ({ ...task, completed: true })) })
  account.refused.add('milk')
  await run(todoist().syncNow)
  await run(todoist().disconnect)
  // Milk is still ticked here and was refused there, so its tick counts as pending even without a
  // connection.
  expect(todoist()).toMatchObject({
    connected: false,
    pending: 1,
    settings: { enabled: false, completionWriteback: false },
  })
  // The waiting tick lives in the account's stored state, which therefore outlasts the token.
  expect(localStorage.getItem(`${todoistStateKey}7001`)).not.toBeNull()
  expect(sessionStorage.getItem(todoistTokenKey)).toBeNull()

  change({ tasks: lists().tasks.map(task => ({ ...task, completed: false })) })
  await run(todoist().disconnect)
})

it('begins with fresh settings for another account, also after a disconnect', async () => {
  const { todoist, run, connect } = openPlanner()
  await connect()
  await run(todoist().disconnect)
  await run(() => todoist().connect('token'))
  // The settings keep their `accountId` through a disconnect, so the same account gets its mode
  // back.
  expect(todoist().settings.mode).toBe('all')
  await run(todoist().disconnect)
  account.user.id = '7002'
  await run(() => todoist().connect('token'))
  // With 7002 the stored id no longer fits, and the mode is the default again.
  expect(todoist()).toMatchObject({ account: '7002', settings: { mode: 'today', accountId: '7002' } })
})

it('solves a conflict as one step of undo', async () => {
  const { todoist, run, lists, change, connect, undone } = openPlanner()
  await connect()
  await run(todoist().syncNow)
  // Title changed on both sides since the last sync: that makes the conflict.
  change({ tasks: lists().tasks.map(task => ({ ...task, title: 'Own' })) })
  account.setItem('milk', { content: 'Theirs' })
  await run(todoist().syncNow)
  const [asked] = todoist().conflicts
  expect(asked).toMatchObject({ title: 'Own' })
  // Finding a conflict is no step of undo; solving it is exactly one.
  expect(undone).not.toHaveBeenCalled()
  await run(() => todoist().resolveConflict(asked?.id ?? '', true))
  expect([lists().tasks[0]?.title, undone.mock.calls.length]).toEqual(['Theirs', 1])
})

it('leaves nothing to the next person', async () => {
  const { connect } = openPlanner()
  await connect()
  // Called while the planner is still open, and without its help: it clears the stores directly.
  await act(() => todoistEnding.end())
  expect(Object.keys(localStorage).filter(key => key.startsWith(todoistStateKey))).toEqual([])
  expect([todoistTokenKey, todoistAccountKey].map(key => sessionStorage.getItem(key))).toEqual([null, null])
})
