/*
 * Runs whole sync rounds of simulated devices against a quick server that is opened anew for each
 * test, and checks what the planners hold afterwards. `openDevice` joins a planner in memory to a
 * device of the household, records its requests and what its page was told, and lets a test swap
 * `answer.to` to lose, refuse or delay requests. The devices share one clock, `now`, which stands
 * still until a helper or a test moves it. Another `openPage` on the same device stands for a
 * reload or a second window. Pages often run in the order phone, desk, phone, desk, as a change
 * has to be sent by one before the other can list it.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import type { DatabaseName } from '../../platform/databases'
import type { SaveBackup } from '../../sync/deletionGuard'
import type { SyncData } from '../../sync/merge/syncData'
import { memoryStore } from '../../sync/payload/slices.fixture'
import { emptyPlanner } from '../../sync/simulation/deeds.fixture'
import { plannerSideOf } from '../../sync/simulation/history.fixture'
import type { Task } from '../../tasks'
import type { VaultFetch } from '../client/vaultFetch'
import { marksOfRestore } from '../connection'
import { lastOwnSeq, rememberOwnSeq } from '../ownWrites'
import { openQuickServer } from '../quickServer.fixture'
import { createBaseline } from './baseline'
import { openHousehold } from './devices.fixture'
import { openPlainClient } from './plainClient.fixture'
import type { RoundParts } from './round'

let server: Awaited<ReturnType<typeof openQuickServer>>
let addDevice: Awaited<ReturnType<typeof openHousehold>>
/**
 * Gets a new Date at each step instead of being altered, so a Date that was handed out earlier
 * keeps its time.
 */
let now: Date

beforeEach(async () => {
  now = new Date('2026-03-10T09:00:00Z')
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
  server = await openQuickServer()
  // Needs the server that was opened just before, and gives back the function that adds devices to
  // one household.
  addDevice = await openHousehold(server)
})
afterEach(() => server.close())

interface Note {
  id: string
  title?: string
  lastModified: string
}
const tasksOf = (data: SyncData) => data.unscheduledTasks as Note[]
/**
 * Reads the clock when it is called, so tasks made before and after a step of `now` differ in age.
 * Without a title the id serves as one, which is why `titles()` shows `t0`.
 */
const task = (id: string, title = id): Note => ({ id, title, lastModified: now.toISOString() })
/**
 * Gives equal tasks when it is called again at the same `now`: `tasks(50).slice(45)` are the last
 * five of an earlier `tasks(50)`.
 */
const tasks = (count: number) => Array.from({ length: count }, (_, index) => task(`t${index}`))

/** A device with some tasks in its inbox, and what it asks of the server. */
function openDevice(inbox: Note[] = [], parts: Partial<RoundParts> = {}, saveBackup?: SaveBackup) {
  // The helpers below put a new object here instead of altering the old one, so `keepStore` can do
  // with a reference to it.
  let data: SyncData = { ...emptyPlanner, unscheduledTasks: inbox }
  const asked: string[] = []
  const planner = {
    now: () => now.getTime(),
    data: () => data,
    take(taken: SyncData) {
      data = taken
    },
  }
  const side = plannerSideOf(planner, memoryStore(), saveBackup)
  // The clock goes in as a function: the device would otherwise stay at the moment when it was
  // opened.
  const device = addDevice(side, () => now)
  // Kept in the order in which they were told, for all pages of the device together, so `.at(-1)`
  // is what the user was told last.
  const said = { statuses: [] as string[], codes: [] as (string | null)[], skipped: [] as [number, boolean][] }
  const page = {
    onStatusChange: (status: string) => said.statuses.push(status),
    onError: (_: string | null, code: string | null) => said.codes.push(code),
    onRowsSkipped: (...skipped: [number, boolean]) => said.skipped.push(skipped),
    ...parts,
  }
  // An object, so that a test can swap `to` after the device has been built: `request` looks it up
  // anew for each request.
  const answer = { to: fetch as VaultFetch }
  device.request = (address, request) => {
    // The third part of the path is `list`, `batch` or the id of a row. The query is no part of
    // `pathname`, so a listing reads `GET list` whatever number it starts from.
    const [, , name = ''] = new URL(address).pathname.slice(1).split('/')
    // Only a batch has its rows counted, which gives `POST batch 500`. For the others this is an
    // empty text, and `trim` takes away the space before it.
    const rows = name === 'batch' ? JSON.parse(request.body ?? '').rows.length : ''
    // Noted before the answer is known, so requests that are refused or cut count as well. Those
    // named `device` are left out, and tests can compare whole lists without them.
    if (name !== 'device') asked.push(`${request.method} ${decodeURIComponent(name)} ${rows}`.trim())
    return answer.to(address, request)
  }
  return {
    ...device,
    said,
    answer,
    // Stands after `...device` to replace its `openPage`, so that each page of this device reports
    // into `said` and gets the same `parts`.
    openPage: () => device.openPage(page),
    /** What it has asked since this was last called. */
    asked: () => asked.splice(0),
    data: () => data,
    titles: () => tasksOf(data).map(({ title }) => title),
    // Lists that are given replace the old ones whole. The argument is built before the clock
    // moves: at 09:00:00, `set({ tasks: [task('a')] })` stores a task of 09:00:00 and leaves the
    // clock at 09:00:01. In `edit` the clock moves first, and the task bears the new time.
    set(change: SyncData) {
      now = new Date(now.getTime() + 1000)
      data = { ...data, ...change }
    },
    /** Returns what gives back the planner and the local store of now, as a browser does that breaks down. The baseline stays. */
    keepStore() {
      const [texts, kept] = [[...device.store.texts], data]
      return () => {
        // Clearing comes first, so that keys written since then vanish too, and not just their
        // newer texts.
        device.store.texts.clear()
        for (const [key, text] of texts) device.store.texts.set(key, text)
        data = kept
      }
    },
    // Also adds a task that is not there yet. The task is built anew from id and title, so notes
    // and other fields are gone, and it moves to the end of the list. Hence many tests sort the
    // titles before they compare.
    edit(id: string, title: string) {
      now = new Date(now.getTime() + 1000)
      data = { ...data, unscheduledTasks: [...tasksOf(data).filter(other => other.id !== id), task(id, title)] }
    },
  }
}

/**
 * Answers without passing the request on, so the server does not get what was sent.
 * `withoutAnswer` is the opposite case.
 */
const refusal =
  (status: number, body: object): VaultFetch =>
  async () => ({ ok: false, status, json: async () => body })

/**
 * Holds back batches alone: listings, single rows and deletions still reach the server.
 */
const withoutWrites: VaultFetch = (...request) => (request[0].includes('/batch') ? refusal(503, {}) : fetch)(...request)

/** As by a proxy that lets only a megabyte through. */
const throughProxy =
  (refuse: VaultFetch): VaultFetch =>
  (...request) =>
    ((request[1].body?.length ?? 0) > 2 ** 20 ? refuse : fetch)(...request)

/** What is sent arrives, and nobody hears of that. */
const withoutAnswer: VaultFetch = async (address, request) => {
  // The server has finished with the request before the error is thrown, so the device sees a
  // broken line for rows that are in fact stored. Listings and deletions get their answer as
  // usual.
  const answer = await fetch(address, request)
  if (address.includes('/batch')) throw new TypeError('lost')
  return answer
}

it('asks for news only when there is nothing to say, also after a reload', async () => {
  const phone = openDevice(tasks(3))
  const page = phone.openPage()
  await page.dbSyncCycle()
  // The count of rows is left open, as what matters here is that the listing comes before the
  // writing.
  expect(phone.asked()).toEqual(['GET list', expect.stringMatching(/^POST batch/)])
  await page.dbSyncCycle()
  expect(phone.asked()).toEqual(['GET list'])
  await phone.openPage().dbSyncCycle()
  expect(phone.asked()).toEqual(['GET list'])
  expect(phone.said.statuses.at(-1)).toBe('success')
})

it.each([
  ['one by one', 3, 3],
  ['all at once when there are many', 45, 0],
])('brings back what has gone without a reason: %s', async (_, count, single) => {
  const [phone, desk] = [openDevice(tasks(50)), openDevice()]
  const page = phone.openPage()
  await page.dbSyncCycle()
  await page.dbSyncCycle()
  phone.asked()
  // The tasks go without an entry in `deletedTaskIds`, so they count as lost and not as deleted.
  // `slice(3)` lacks `t0` to `t2`, which are fetched by three single requests. `slice(45)` lacks
  // 45 tasks, and then no row may be asked for singly.
  phone.set({ unscheduledTasks: tasks(50).slice(count) })
  await page.dbSyncCycle()
  expect(phone.titles()).toHaveLength(50)
  expect(phone.asked().filter(request => request.startsWith('GET unscheduledTasks:'))).toHaveLength(single)
  await desk.openPage().dbSyncCycle()
  expect(desk.titles()).toHaveLength(50)
})

it('deletes elsewhere what was deleted here, at the time when that happened', async () => {
  const [phone, desk] = [openDevice(tasks(2)), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  const syncBoth = async () => {
    for (const page of [...pages, ...pages]) await page.dbSyncCycle()
  }
  await syncBoth()
  // Offline in the morning; the other task is still changed at noon, on the other device.
  const deletedAt = now.toISOString()
  // Both deletions bear 09:00:00. The clock moves here and again in `edit`, which stamps `t1` with
  // 09:00:02. So the deletion of `t0` stands, while `t1` outlives its own, although the phone is
  // the first to sync.
  phone.set({ unscheduledTasks: [], deletedTaskIds: { t0: deletedAt, t1: deletedAt } })
  desk.edit('t1', 'changed at noon')
  await syncBoth()
  expect([phone.titles(), desk.titles()]).toEqual([['changed at noon'], ['changed at noon']])
})

it('keeps its calendars to itself until it is said who uses the device', async () => {
  let isMeUnknown = true
  const [his, next] = [openDevice(tasks(1), { isMeUnknownNow: () => isMeUnknown }), openDevice()]
  his.set({ syncUrl: 'https://bo.example/b.ics', syncUrlUpdatedAt: now.toISOString() })
  const page = his.openPage()
  await page.dbSyncCycle()
  await next.openPage().dbSyncCycle()
  // The task arrives while the calendar address is held back, so the unknown user does not stop
  // the rest of the planner.
  expect([next.titles(), next.data().syncUrl]).toEqual([['t0'], ''])
  isMeUnknown = false
  // Nothing in the planner has changed since the last round, only the flag. What was held back
  // must still count as unsent, or the address would stay here for good.
  await page.dbSyncCycle()
  await next.openPage().dbSyncCycle()
  expect(next.data().syncUrl).toBe('https://bo.example/b.ics')
})

it.each([
  ['first', 0],
  ['last', 60_000],
])(
  'keeps what two devices write into one task at the same moment: whoever has typed %s sends last',
  async (_, later) => {
    // `ms` puts the stamp ahead of the clock, by which the test decides whose text is the newer
    // one, whatever the order of the calls.
    const noted = (notes: string, ms = 0) => ({
      unscheduledTasks: [{ ...task('zoo'), notes, lastModified: new Date(now.getTime() + ms).toISOString() }],
    })
    const [phone, desk] = [openDevice(), openDevice()]
    const pages = [phone.openPage(), desk.openPage()]
    const syncBoth = async () => {
      for (const page of [...pages, ...pages]) await page.dbSyncCycle()
    }
    phone.set(noted(''))
    await syncBoth()
    desk.set(noted('Buy tickets', 30_000))
    // The desk's text is stamped 09:00:31. The phone's gets 09:00:02 in the first case and
    // 09:01:02 in the second, so it is once the older and once the newer, and it is sent last both
    // times.
    phone.set(noted('Take the bus', later))
    phone.answer.to = async (address, request) => {
      // The phone has listed the news by now, so the desk's round puts a text on the server of
      // which the phone's batch knows nothing. `fetch` is put back before that, so this happens a
      // single time.
      if (address.includes('/batch')) {
        phone.answer.to = fetch
        await pages[1]?.dbSyncCycle()
      }
      return fetch(address, request)
    }
    await syncBoth()
    const notes = [phone, desk].map(({ data }) => (data().unscheduledTasks as { notes: string }[])[0]?.notes)
    // Both words alone would not do: two devices that join the texts in a different order would go
    // on correcting each other.
    expect(notes[0]).toBe(notes[1])
    for (const words of ['Buy tickets', 'Take the bus']) expect(notes[0]).toContain(words)
  },
)

it('deletes a row that somebody has named, without any other reason', async () => {
  const phone = openDevice(tasks(1))
  const page = phone.openPage()
  await page.dbSyncCycle()
  // The planner holds no such row, so the mark can only lead to a deletion. The second round shows
  // that the mark is used up once the server has answered.
  page.markDirty('unscheduledTasks:gone')
  phone.asked()
  await page.dbSyncCycle()
  await page.dbSyncCycle()
  expect(phone.asked()).toEqual(['GET list', 'DELETE unscheduledTasks:gone', 'GET list'])
})

it('sends a full planner in pieces, and after a cut only the rest', async () => {
  const phone = openDevice([...tasks(1100), task('big', 'x'.repeat(1_000_000))])
  const sizes: number[] = []
  let pieces = 0
  phone.answer.to = async (address, request) => {
    if (!address.includes('/batch')) return fetch(address, request)
    sizes.push(request.body?.length ?? 0)
    // Thrown before the request goes out, so two pieces have arrived and the third has not.
    // `sendInPieces` stops at the first piece that fails, and the big task behind it is not tried
    // in this round.
    if (++pieces === 3) throw new TypeError('cut')
    return fetch(address, request)
  }
  const page = phone.openPage()
  expect(await page.dbSyncCycle()).toMatchObject({ code: 'NETWORK_ERROR' })
  // Skips the listing and the first piece, so `first[0]` is the second piece of 500.
  const [, , ...first] = phone.asked()
  // The clock stands still since the failure. `isAsked` stands for the user's own wish, for which
  // a round does not wait until the pause after a failure is over.
  await page.dbSyncCycle({ isAsked: true })
  const second = phone.asked()
  expect(first[0]).toBe('POST batch 500')
  // What no proxy may let through goes last, alone.
  expect(second.at(-1)).toBe('POST batch 1')
  expect(second).not.toContain('POST batch 500')
  // Leaves out the last request, the one with the big task, which has to go alone because no piece
  // can hold it.
  expect(Math.max(...sizes.slice(0, -1))).toBeLessThan(1_000_000)
})

describe('ten years of five habits', () => {
  const habitIds = Array.from({ length: 5 }, () => crypto.randomUUID())
  const cells = Array.from({ length: 3650 }, (_, index) => {
    // Months count from 0, so 3 is April, and days may run past the end of a month: index 30 asks
    // for 31 April, which is 1 May.
    const at = new Date(Date.UTC(2016, 3, 1 + index, 9)).toISOString()
    return { at, date: at.slice(0, 10) }
  })
  // Five habits on 3650 days make 18,250 cells. In `habitLogTimestamps` each has a key of 47
  // characters and a time of 24, about 1.3 million characters in all, which is more than the 2 **
  // 20 that `throughProxy` lets pass.
  const habits: SyncData = {
    habitLogs: Object.fromEntries(cells.map(({ date }) => [date, Object.fromEntries(habitIds.map(id => [id, 1]))])),
    habitLogTimestamps: Object.fromEntries(
      cells.flatMap(({ at, date }) => habitIds.map(id => [`${date}:${id}`, at] as const)),
    ),
  }

  it('reach the other device', async () => {
    const [phone, desk] = [openDevice(), openDevice()]
    phone.set(habits)
    await phone.openPage().dbSyncCycle()
    await desk.openPage().dbSyncCycle()
    expect(desk.data()).toMatchObject(habits)
  })

  it.each([
    ['says so', refusal(413, {}), 'QUOTA_EXCEEDED'],
    ['hides its answer from the page', () => Promise.reject(new TypeError('Failed to fetch')), 'NETWORK_ERROR'],
  ])('hold up nothing else where a proxy lets only a megabyte through, and %s', async (_, refuse, code) => {
    const [phone, desk] = [openDevice(tasks(1)), openDevice()]
    phone.answer.to = throughProxy(refuse)
    phone.set(habits)
    const page = phone.openPage()
    // The round as a whole reports the failure, although the small rows went before the big one
    // and have arrived.
    expect(await page.dbSyncCycle()).toMatchObject({ code })
    phone.edit('t1', 'typed next')
    now = new Date(now.getTime() + 5000)
    phone.asked()
    // Six seconds after the failure the big row still waits, hence `pushSuppressed`. The new task
    // is sent all the same, in a batch of its own, and the desk gets it.
    expect(await page.dbSyncCycle()).toMatchObject({ pushSuppressed: true })
    expect(phone.asked()).toEqual(['GET list', 'POST batch 1'])
    // The status is `idle` and not `success`, and the code stays, as long as something is held
    // back.
    expect([phone.said.statuses.at(-1), phone.said.codes.at(-1)]).toEqual(['idle', code])
    await desk.openPage().dbSyncCycle()
    expect(desk.titles()).toEqual(['t0', 'typed next'])

    phone.answer.to = fetch
    // Long enough for the pause to be over, so the habits go out in an ordinary round, without the
    // user asking.
    now = new Date(now.getTime() + 30_000)
    await page.dbSyncCycle()
    expect([phone.said.statuses.at(-1), phone.said.codes.at(-1)]).toEqual(['success', null])
    await desk.openPage().dbSyncCycle()
    expect(desk.data()).toMatchObject(habits)
  })

  it('never arrive, and yet what a backup has brought back can be deleted on the other device', async () => {
    const [phone, desk] = [openDevice(tasks(1)), openDevice()]
    const pages = [phone.openPage(), desk.openPage()]
    const syncBoth = async () => {
      for (const page of [...pages, ...pages]) await page.dbSyncCycle()
    }
    phone.answer.to = throughProxy(refusal(413, {}))
    await syncBoth()
    // Leaves the phone with something that it can not send, so that none of the rounds that follow
    // is complete on its side. The restore and the deletion below have to work nevertheless.
    phone.set({ ...habits, unscheduledTasks: [], deletedTaskIds: { t0: now.toISOString() } })
    await syncBoth()

    phone.set({ unscheduledTasks: [task('t0')], deletedTaskIds: {} })
    // A restore is known by these entries in the local store. The planner alone would not tell it
    // from an ordinary edit.
    for (const [key, text] of Object.entries(marksOfRestore(now))) phone.store.write(key, text)
    await syncBoth()
    expect([phone.titles(), desk.titles()]).toEqual([['t0'], ['t0']])

    // Stamped a second ahead, which is where `set` moves the clock, so the deletion is later than
    // the marks of the restore. It has to count as a new decision and not as the one that the
    // backup has undone.
    desk.set({ unscheduledTasks: [], deletedTaskIds: { t0: new Date(now.getTime() + 1000).toISOString() } })
    await syncBoth()
    expect([phone.titles(), desk.titles()]).toEqual([[], []])
  })
})

it('takes over what another window has agreed on', async () => {
  const [phone, desk] = [openDevice(tasks(1)), openDevice()]
  // Two windows over one planner and one local store. Each page has seen the server once before
  // the change.
  const [one, other] = [phone.openPage(), phone.openPage()]
  await one.dbSyncCycle()
  await other.dbSyncCycle()
  await desk.openPage().dbSyncCycle()
  phone.edit('t0', 'changed')
  await one.dbSyncCycle()
  phone.asked()
  await other.dbSyncCycle()
  // A batch here would mean that this window still compares with what it knew itself, and sends
  // `t0` a second time.
  expect(phone.asked()).toEqual(['GET list'])
})

it('stops asking with a token that was withdrawn, until the user has it tried again', async () => {
  const phone = openDevice(tasks(1))
  phone.answer.to = refusal(401, { error: 'invalid credential' })
  expect(await phone.openPage().dbSyncCycle()).toMatchObject({ code: 'CREDENTIAL_INVALID' })
  const page = phone.openPage()
  phone.asked()
  // A new page, and yet no request at all: the refusal is remembered on the device and not just by
  // the page that met it.
  expect(await page.dbSyncCycle()).toMatchObject({ code: 'CREDENTIAL_INVALID' })
  expect(phone.asked()).toEqual([])
  phone.answer.to = fetch
  await page.dbSyncCycle({ isAsked: true })
  expect(phone.said.statuses.at(-1)).toBe('success')
})

it('says that its token was withdrawn, also while its store is full', async () => {
  const phone = openDevice(tasks(1))
  const page = phone.openPage()
  await page.dbSyncCycle()
  // From here on nothing can be noted on the device, so what the user is told must not depend on
  // the refusal having been stored first.
  phone.store.write = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  phone.answer.to = refusal(401, { error: 'invalid credential' })
  expect(await page.dbSyncCycle()).toMatchObject({ code: 'CREDENTIAL_INVALID' })
  expect([phone.said.statuses.at(-1), phone.said.codes.at(-1)]).toEqual(['error', 'CREDENTIAL_INVALID'])
})

it('still takes in what is new while the server has no room', async () => {
  const [phone, desk] = [openDevice(tasks(1)), openDevice()]
  const page = phone.openPage()
  await page.dbSyncCycle()
  const full = refusal(413, { error: 'quota exceeded', quota: 'disk', limit: 1, used: 1, requested: 1 })
  // Refuses batches alone. Listings go through, and these are what the test is about.
  phone.answer.to = (...request) => (request[0].includes('/batch') ? full(...request) : fetch(...request))
  phone.edit('t1', 'mine')
  expect(await page.dbSyncCycle()).toMatchObject({ code: 'QUOTA_EXCEEDED' })
  desk.edit('t2', 'theirs')
  await desk.openPage().dbSyncCycle()
  now = new Date(now.getTime() + 10_000)
  // Ten seconds are within the pause after the refusal, so nothing is sent, but the round still
  // lists and applies the one new task.
  expect(await page.dbSyncCycle()).toMatchObject({ applied: 1, pushSuppressed: true })
  // `mine` is still here: news that are taken in must not push out what the server has yet to get.
  expect(phone.titles().sort()).toEqual(['mine', 't0', 'theirs'])
  // Nobody is told that all is well.
  expect([phone.said.statuses.at(-1), phone.said.codes.at(-1)]).toEqual(['idle', 'QUOTA_EXCEEDED'])
  phone.answer.to = fetch
  now = new Date(now.getTime() + 30_000)
  await page.dbSyncCycle()
  expect([phone.said.statuses.at(-1), phone.said.codes.at(-1)]).toEqual(['success', null])
})

it('sends what was typed from a device that has no room for news, and takes them in later', async () => {
  let isFull = false
  // Handed in as a function and asked again by later rounds, so the test can fill the device and
  // empty it while the page stays open.
  const [phone, desk] = [openDevice(tasks(2), { isStored: () => !isFull }), openDevice()]
  const pages = [phone.openPage(), desk.openPage()] as const
  for (const page of pages) await page.dbSyncCycle()
  isFull = true
  desk.edit('t0', 'theirs')
  phone.edit('t1', 'mine')
  await pages[1].dbSyncCycle()
  // The code tells of the news that found no room. That the phone's own edit went out in spite of
  // this shows in the desk's titles below.
  expect(await pages[0].dbSyncCycle()).toMatchObject({ code: 'DEVICE_FULL' })
  await pages[1].dbSyncCycle()
  expect(desk.titles().sort()).toEqual(['mine', 'theirs'])
  isFull = false
  await phone.openPage().dbSyncCycle()
  expect(phone.titles().sort()).toEqual(['mine', 'theirs'])
})

it('keeps plans that others delete until there is room for a backup, and takes in all else', async () => {
  const phone = openDevice(tasks(4))
  let hasRoom = false
  const saveBackup = vi.fn(async () => {
    if (!hasRoom) throw new DOMException('full', 'QuotaExceededError')
  })
  const desk = openDevice([], {}, saveBackup)
  const [page, other] = [phone.openPage(), desk.openPage()]
  for (const sync of [page, other]) await sync.dbSyncCycle()
  // Deletes on the server directly, past both planners. 8.64e15 is the last moment that a Date can
  // hold, so no edit can be later than these deletions.
  for (const { id } of tasks(4))
    await phone.client.deleteRow('tolvane', `unscheduledTasks:${id}`, phone.accountId, { deletedAt: 8.64e15 })
  phone.edit('new', 'Tea')
  for (const sync of [page, other, other]) await sync.dbSyncCycle({ isAsked: true })
  // The desk has taken in the new task and still holds the four deleted ones, because `saveBackup`
  // has failed.
  expect(desk.titles().sort()).toEqual(['Tea', 't0', 't1', 't2', 't3'])
  expect(desk.said.codes.at(-1)).toBe('NO_BACKUP')
  desk.edit('mine', 'Swim')
  await other.dbSyncCycle({ isAsked: true })
  await page.dbSyncCycle()
  // The desk goes on sending, but just what is new: the plans that it keeps for now must not
  // return to the phone.
  expect(phone.titles().sort()).toEqual(['Swim', 'Tea'])

  hasRoom = true
  now = new Date(now.getTime() + 60_000)
  // Also by a page that was opened since.
  await desk.openPage().dbSyncCycle({ isAsked: true })
  expect([desk.titles().sort(), desk.said.codes.at(-1)]).toEqual([['Swim', 'Tea'], null])
  // Four rounds of the desk have met the deletions, the last one with room. Two calls mean that a
  // refused backup is not tried again in each round.
  expect(saveBackup).toHaveBeenCalledTimes(2)
})

it('brings back by a backup what somebody has deleted who can not read it, and nothing else', async () => {
  const restored = tasks(3)
  const [phone, desk] = [openDevice(restored), openDevice(restored)]
  const page = phone.openPage()
  await page.dbSyncCycle()
  // Reaches the row alone. No planner gets an entry in `deletedTaskIds` by this, unlike the
  // deletion of `t1` below.
  const deleteRow = (id: string, deletedAt: number) =>
    phone.client.deleteRow('tolvane', `unscheduledTasks:${id}`, phone.accountId, { deletedAt })
  // No list remembers this one any more.
  await deleteRow('t0', now.getTime() + 1000)
  now = new Date(now.getTime() + 100 * 24 * 60 * 60_000)
  await page.dbSyncCycle()
  // `slice(2)` leaves `t2`, so this is the ordinary deletion of `t1`, with its time in the
  // planner's own list.
  phone.set({ unscheduledTasks: restored.slice(2), deletedTaskIds: { t1: now.toISOString() } })
  await page.dbSyncCycle()
  await deleteRow('t2', now.getTime())
  await page.dbSyncCycle()
  expect(phone.titles()).toEqual([])

  for (const [key, text] of Object.entries(marksOfRestore(now))) desk.store.write(key, text)
  // The first round after the restore can read but not write. The marks have to last until a later
  // round brings the rows to the server.
  desk.answer.to = withoutWrites
  await desk.openPage().dbSyncCycle()
  desk.answer.to = fetch
  // As whoever tries to join once more.
  desk.state.setBaselineVoid(true)
  await desk.openPage().dbSyncCycle({ isAsked: true })
  await page.dbSyncCycle()
  // `t0` was deleted a hundred days before the restore, `t1` by a planner that lists the deletion,
  // and `t2` by its row alone just before. The backup held all three, and only the last may come
  // back.
  expect([desk.titles(), phone.titles()]).toEqual([['t2'], ['t2']])
})

it('keeps what a backup brings back while the server has yet to get it, whoever deletes its row there', async () => {
  const [phone, desk] = [openDevice(tasks(1)), openDevice()]
  await phone.openPage().dbSyncCycle()
  phone.edit('t0', 'restored')
  for (const [key, text] of Object.entries(marksOfRestore(now))) phone.store.write(key, text)
  phone.answer.to = withoutWrites
  await phone.openPage().dbSyncCycle()
  phone.answer.to = fetch
  // A second later than the phone's edit, so by the times alone the deletion would win. The
  // restore that still waits to be sent has to outweigh it.
  const deletedAt = now.getTime() + 1000
  await phone.client.deleteRow('tolvane', 'unscheduledTasks:t0', phone.accountId, { deletedAt })
  await phone.openPage().dbSyncCycle({ isAsked: true })
  await desk.openPage().dbSyncCycle()
  expect([phone.titles(), desk.titles()]).toEqual([['restored'], ['restored']])
})

it('knows that it shares its plans from its first round on, also while a restored planner reaches no server', async () => {
  const phone = openDevice(tasks(1))
  const hasReadAfterRestore = async (to: VaultFetch) => {
    for (const [key, text] of Object.entries(marksOfRestore(now))) phone.store.write(key, text)
    phone.answer.to = to
    await phone.openPage().dbSyncCycle()
    return phone.state.hasRead()
  }
  const isOffline = refusal(503, {})
  // The three calls build on each other. Offline the device has read nothing yet, one round that
  // works changes that, and the last restore must not undo it although its own round fails.
  expect(await hasReadAfterRestore(isOffline)).toBe(false)
  expect(await hasReadAfterRestore(fetch)).toBe(true)
  expect(await hasReadAfterRestore(isOffline)).toBe(true)
})

it('tells of a row that it cannot read when there is one more, and takes it in once it can', async () => {
  const [phone, desk] = [openDevice(), openDevice([task('t0')])]
  await desk.openPage().dbSyncCycle()
  const { client, accountId } = desk
  // Fetched before the row is overwritten, so that the very same envelope can be put back below.
  const sound = await client.getRow('tolvane', 'unscheduledTasks:t0', accountId)
  const write = (envelope = '') =>
    client.batch('tolvane', { accountId, rows: [{ entityId: 'unscheduledTasks:t0', envelope, createdAt: 0 }] })
  await write(btoa('sealed with the key of somebody else'))
  // Two pages, one after the other, find the same unreadable row. The second must know that it has
  // been told of already.
  for (const page of [phone.openPage(), phone.openPage()]) await page.dbSyncCycle()
  await write(sound?.envelope)
  await phone.openPage().dbSyncCycle()
  // The number counts the rows that can not be read, and the flag says whether one has joined
  // them. So the first page tells `true`, the second `false`, and the third that none is left.
  expect(phone.said.skipped).toEqual([
    [1, true],
    [1, false],
    [0, false],
  ])
  expect(phone.titles()).toEqual(['t0'])
})

it.each([
  ['written last of all', ['t1'], []],
  ['whose successor another device has written anew', ['t1', 't0'], ['t0']],
])('gives back to a server with an old copy of its data a row %s', async (_, edited, writtenSince) => {
  const [phone, desk] = [openDevice(tasks(3)), openDevice()]
  const [page, deskPage] = [phone.openPage(), desk.openPage()]
  // Brings both devices in step before the copy is made, so that what is lost later is just what
  // `edited` names.
  for (const one of [page, deskPage, page, deskPage]) await one.dbSyncCycle()
  server.store.exec('create table old_copy as select * from entities')
  for (const id of edited) {
    phone.edit(id, `${id} changed`)
    await page.dbSyncCycle()
  }
  // Undoes on the server what the phone has sent since the copy. The phone has had its answers and
  // holds these rows for delivered, so it can find out only by looking at what the server lists.
  server.store.exec('delete from entities; insert into entities select * from old_copy; drop table old_copy')
  // In the second case the phone wrote `t0` last, and the desk now puts a new `t0` on the server.
  // That this row is there proves nothing about `t1`, which has to be given back all the same.
  for (const id of writtenSince) desk.edit(id, 'changed here')
  await deskPage.dbSyncCycle()
  await phone.openPage().dbSyncCycle()
  await deskPage.dbSyncCycle()
  expect(desk.titles()).toContain('t1 changed')
})

it('forgets deletions once no device can have missed them', async () => {
  // Against 10 March 2026 these are 99 and 9 days old, so the age at which a deletion is forgotten
  // lies in between.
  const deletedTaskIds = { old: '2025-12-01T00:00:00.000Z', new: '2026-03-01T00:00:00.000Z' }
  const phone = openDevice()
  phone.set({ deletedTaskIds })
  const page = phone.openPage()
  await page.dbSyncCycle()
  expect(phone.data().deletedTaskIds).toEqual({ new: deletedTaskIds.new })
})

it('keeps in step with a client that knows nothing but rows', async () => {
  const phone = openDevice(tasks(2))
  // Takes the client, the account and the cipher from the phone, so it reads and writes the same
  // rows with the same key, but has a memory and a cursor of its own.
  const other = openPlainClient(phone)
  const page = phone.openPage()
  await page.dbSyncCycle()
  await other.runDbSyncCycle()
  expect([...other.rows.keys()].sort()).toEqual(['unscheduledTasks:t0', 'unscheduledTasks:t1'])
  now = new Date(now.getTime() + 1000)
  other.change('unscheduledTasks:t0', task('t0', 'changed there'))
  // Removes the row without any `deletedTaskIds`. The phone has to accept the deletion from the
  // row alone.
  other.change('unscheduledTasks:t1', null)
  other.change('unscheduledTasks:t2', task('t2'))
  await other.runDbSyncCycle()
  await page.dbSyncCycle()
  expect(phone.titles()).toEqual(['changed there', 't2'])
})

it('keeps a line that another device has sent just before this one moves the task', async () => {
  const [phone, desk] = [openDevice([task('shop')]), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  const meet = async () => {
    for (const page of [...pages, ...pages]) await page.dbSyncCycle({ isAsked: true })
  }
  await meet()
  now = new Date(now.getTime() + 1000)
  phone.set({ unscheduledTasks: [{ ...task('shop'), notes: 'milk' }] })
  now = new Date(now.getTime() + 1000)
  // Moving gives the task a new row under `tasks` and ends the one under `unscheduledTasks`. The
  // line `milk` sits in the old row, so it must be carried over before that goes.
  desk.set({ unscheduledTasks: [], tasks: [task('shop')] })
  desk.answer.to = async (address, request) => {
    // It has looked at the server already.
    if (address.includes('/batch')) await pages[0]?.dbSyncCycle({ isAsked: true })
    return fetch(address, request)
  }
  await meet()
  for (const { data } of [phone, desk])
    expect(data()).toMatchObject({ unscheduledTasks: [], tasks: [{ id: 'shop', notes: 'milk' }] })
})

it('sends what a screen stores as news take it away', async () => {
  let afterMerge = () => {}
  // Serves as a hook here: it is called once the phone has merged the news, which is the moment
  // when a screen could store something.
  const isStored = () => {
    afterMerge()
    return true
  }
  const [phone, desk] = [openDevice([task('shop')], { isStored }), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  const meet = async () => {
    for (const page of [...pages, ...pages]) await page.dbSyncCycle({ isAsked: true })
  }
  await meet()
  desk.set({ unscheduledTasks: [], tasks: [task('shop')] })
  afterMerge = () => {
    // Waits until the news have emptied the inbox. The hook is then cleared before the change, so
    // the line is typed a single time, into the task at its new place.
    if (phone.titles().length > 0) return
    afterMerge = () => {}
    phone.set({ tasks: [{ ...task('shop'), notes: 'milk' }] })
  }
  await meet()
  expect(desk.data().tasks).toMatchObject([{ notes: 'milk' }])
})

it('keeps a line that was typed before another device has deleted the task and undone that', async () => {
  const [phone, desk] = [openDevice([task('shop')]), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  const meet = async () => {
    for (const page of [...pages, ...pages]) await page.dbSyncCycle({ isAsked: true })
  }
  await meet()
  phone.set({ unscheduledTasks: [{ ...task('shop'), notes: 'milk' }] })
  // The line was typed at 09:00:00, the deletion is of 09:00:01 and the task that the undo brings
  // back of 09:00:02. So the line is older than both and must still be kept.
  desk.set({ deletedTaskIds: { shop: now.toISOString() } })
  desk.set({ unscheduledTasks: [task('shop')] })
  desk.answer.to = async (address, request) => {
    if (!address.includes('/batch')) return fetch(address, request)
    // It looks at the server right before and right after.
    await pages[0]?.dbSyncCycle({ isAsked: true })
    const answer = await fetch(address, request)
    await pages[0]?.dbSyncCycle({ isAsked: true })
    return answer
  }
  // The desk goes first, so that the phone sees the server just before and just after the batch
  // with the undone deletion.
  await pages[1]?.dbSyncCycle({ isAsked: true })
  await meet()
  for (const { data } of [phone, desk])
    expect(data()).toMatchObject({ unscheduledTasks: [{ id: 'shop', notes: 'milk' }] })
})

describe('a task whose notes this device has sent before its page was closed', () => {
  const shop = (notes: string) => ({ unscheduledTasks: [{ ...task('shop'), notes }] })
  const note = (text: string) => ({ dailyNotes: { '2026-03-10': { text, lastModified: now.toISOString() } } })

  it.each([
    ['new', []],
    ['known', ['Salt']],
  ])('has no line again that was deleted before the next page has synced: of a %s one', async (_, former) => {
    const [phone, desk] = [openDevice(), openDevice()]
    const page = phone.openPage()
    for (const notes of [...former, 'Milk\nBread']) {
      phone.set(shop(notes))
      await page.dbSyncCycle()
    }
    // The open page does not sync this any more. The next one has to know that this device itself
    // has sent `Milk`, or it would take the line on the server for somebody else's and add it
    // again.
    phone.set(shop('Bread'))
    for (const device of [phone, desk]) {
      await device.openPage().dbSyncCycle()
      expect(tasksOf(device.data())).toMatchObject([{ notes: 'Bread' }])
    }
  })

  /** What both devices hold of a text that each has written into, after a browser that broke down has lost the last minute. */
  async function textsAfterCrash(write: (text: string) => SyncData, writer: 'desk' | 'phone') {
    const [phone, desk] = [openDevice(), openDevice()]
    const pages = [phone.openPage(), desk.openPage()]
    const meet = async () => {
      for (const page of [...pages, ...pages]) await page.dbSyncCycle()
    }
    const set = (device: typeof phone, text: string) => {
      now = new Date(now.getTime() + 1000)
      device.set(write(text))
    }
    set(phone, 'Milk')
    await meet()
    // The state to which the phone falls back: both devices have agreed on `Milk`, and nobody has
    // written `Bread` yet.
    const [texts, data] = [[...phone.store.texts], phone.data()]
    set(writer === 'desk' ? desk : phone, 'Milk\nBread')
    await meet()
    // The local store has lost its last minute, the baseline nothing.
    phone.store.texts.clear()
    for (const [key, text] of texts) phone.store.texts.set(key, text)
    phone.set(data)
    // Here the lost line was the phone's own. The desk builds on it, so the server's text is no
    // longer the one that the phone has sent.
    if (writer === 'phone') {
      set(desk, 'Milk\nBread\nSalt')
      await pages[1]?.dbSyncCycle()
    }
    // Typed on top of the old text, so it lacks `Bread`. That must count as lost and not as struck
    // off.
    set(phone, 'Milk\nEggs')
    pages[0] = phone.openPage()
    await meet()
    return [phone, desk].map(device => JSON.stringify(device.data()))
  }

  it.each([
    ['others, into a task', shop, 'desk'],
    ['its user, into a task', shop, 'phone'],
    ['others, into a day’s note', note, 'desk'],
    ['its user, into a day’s note', note, 'phone'],
  ] as const)('keeps what a browser has lost that broke down: words of %s', async (_, write, writer) => {
    for (const text of await textsAfterCrash(write, writer))
      for (const word of ['Bread', 'Eggs']) expect(text).toContain(word)
  })
})

const date = '2026-03-10'
type Device = ReturnType<typeof openDevice>
const stamp = () => ({ lastModified: now.toISOString() })
/**
 * Changes `shop` alone and keeps its other fields, unlike `edit`. The clock moves before the stamp
 * is taken, so the change is later than whatever was there.
 */
const change = (device: Device, fields: object) => {
  now = new Date(now.getTime() + 1000)
  const changed = (record: Note) => (record.id === 'shop' ? { ...record, ...fields, ...stamp() } : record)
  device.set({ unscheduledTasks: tasksOf(device.data()).map(changed) })
}
/**
 * Puts one text into the notes of the task and into the note of the day, so that a test covers
 * both kinds of text at once.
 */
const write = (device: Device, text: string, fields = {}) => {
  change(device, { notes: text, ...fields })
  device.set({ dailyNotes: { [date]: { text, ...stamp() } } })
}

/** Two devices that hold the same, and the function by which they meet. */
async function openDevices(parts?: Partial<RoundParts>) {
  // `parts` go to the phone, the device on which things break in the tests below. The order of the
  // tasks matters too, as `putIntoBin` takes the first for `shop` and the second for `old`.
  const [phone, desk] = [openDevice([task('shop'), task('old')], parts), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  const meet = async () => {
    for (const page of [...pages, ...pages]) await page.dbSyncCycle({ isAsked: true })
  }
  write(phone, 'Milk\nBread\nSalt')
  await meet()
  return { phone, desk, pages, meet }
}

/** What a browser that breaks down loses is the last minute of the local store. The baseline stays. */
describe('a browser that breaks down', () => {
  it.each([
    ['before', {}],
    ['after', { priority: 2 }],
  ])('takes others at their word if it has lost nothing but numbers: %s its user goes on', async (_, changes) => {
    const { phone, desk, pages, meet } = await openDevices()
    write(phone, 'Milk\nBread\nSalt\nTea')
    await pages[0]?.dbSyncCycle()
    // Taken after `Tea` was sent, so the text itself is kept. What gets lost is what the second
    // round writes into the local store.
    const loseLater = phone.keepStore()
    await pages[0]?.dbSyncCycle()
    loseLater()
    await pages[1]?.dbSyncCycle()
    // Strikes `Milk` off. If the phone took its own copy for newer, the line would come back, and
    // the title and the tick might go.
    write(desk, 'Bread\nSalt\nTea', { title: 'Shopping', completed: true })
    await pages[1]?.dbSyncCycle()
    if ('priority' in changes) change(phone, changes)
    pages[0] = phone.openPage()
    await meet()
    const outcome = { title: 'Shopping', completed: true, notes: 'Bread\nSalt\nTea', ...changes }
    for (const { data } of [phone, desk]) {
      expect(tasksOf(data())[0]).toMatchObject(outcome)
      expect(data().dailyNotes).toMatchObject({ [date]: { text: outcome.notes } })
    }
  })

  it.each([
    ['although they came by a file before the server told of them', true, {}],
    ['also with the baseline of an earlier version', false, { lastNews: undefined }],
  ])('keeps lines that it has lost, %s', async (_, isInFile, beside) => {
    // Made here so that the test can write to it directly. The name holds `isInFile`, which gives
    // each of the two cases a database of its own.
    const baseline = createBaseline(() => true, `rows of a broken browser ${isInFile}` as DatabaseName)
    const { phone, desk, pages, meet } = await openDevices({ baseline })
    const loseLater = phone.keepStore()
    write(desk, 'Milk\nBread\nSalt\nTea')
    await pages[1]?.dbSyncCycle()
    const { unscheduledTasks, dailyNotes } = desk.data()
    // The phone has the desk's line before any round has brought it, so the round that follows
    // finds nothing to change in the planner.
    if (isInFile) phone.set({ unscheduledTasks, dailyNotes })
    await pages[0]?.dbSyncCycle()
    // In the second case this stands for a baseline without `lastNews`, as an earlier version
    // leaves it. In the first nothing is named to be changed.
    await baseline.write(new Map(), beside)
    loseLater()
    // `Tea` is absent from this text because it was lost with the store. Taking that for a
    // deletion would remove the line from the desk as well.
    write(phone, 'Milk\nBread\nSalt\nEggs')
    pages[0] = phone.openPage()
    await meet()
    for (const { data } of [phone, desk]) {
      const texts = [tasksOf(data())[0], data().dailyNotes].map(value => JSON.stringify(value))
      for (const text of texts) for (const word of ['Tea', 'Eggs']) expect(text).toContain(word)
    }
  })
})

it('brings back no line that others delete right before this device writes the same task', async () => {
  const { phone, desk, pages, meet } = await openDevices()
  phone.answer.to = async (address, request) => {
    if (address.includes('/batch')) {
      phone.answer.to = fetch
      // `lastOwnSeq` is asked without naming a device, so both devices share its number in this
      // test. The desk's round may change it, hence it is read before and put back after.
      const lastOfPhone = lastOwnSeq()
      write(desk, 'Bread')
      await pages[1]?.dbSyncCycle()
      // Each device has a page of its own.
      rememberOwnSeq(lastOfPhone)
    }
    return fetch(address, request)
  }
  // Only the title changes, but the phone's copy still has all three lines. They must not undo the
  // desk's shorter text.
  change(phone, { title: 'Shopping' })
  await meet()
  for (const { data } of [phone, desk]) expect(tasksOf(data())[0]).toMatchObject({ notes: 'Bread', title: 'Shopping' })
})

describe('a task of which the server got a new title, although no answer came', () => {
  it.each([
    ['tick', { completed: true }],
    ['title', { title: 'Bakery' }],
  ])('has the %s that somebody gives it next on another device', async (_, changes) => {
    const { phone, desk, pages, meet } = await openDevices()
    change(phone, { title: 'Shopping' })
    phone.answer.to = withoutAnswer
    await pages[0]?.dbSyncCycle()
    phone.answer.to = fetch
    await pages[1]?.dbSyncCycle()
    change(desk, changes)
    await pages[1]?.dbSyncCycle()
    // A third change, made while the phone still does not know that its title has arrived. If the
    // title went out again as new, it would overwrite `Bakery`, which the desk gave later.
    change(phone, { priority: 2 })
    await meet()
    for (const { data } of [phone, desk])
      expect(tasksOf(data())[0]).toMatchObject({ title: 'Shopping', priority: 2, ...changes })
  })

  it.each([
    ['only has the old one', false],
    ['its user goes on with the old one', true],
  ])('keeps that title if the browser breaks down and %s', async (_, isUsed) => {
    const { phone, desk, pages, meet } = await openDevices()
    const loseLater = phone.keepStore()
    change(phone, { title: 'Shopping' })
    phone.answer.to = withoutAnswer
    await pages[0]?.dbSyncCycle()
    phone.answer.to = fetch
    // Returns the phone to the title `shop`, while the server has `Shopping`. The old title is a
    // loss and not a decision of the user, also if the next edit is made on top of it.
    loseLater()
    if (isUsed) change(phone, { priority: 2 })
    await pages[1]?.dbSyncCycle()
    change(desk, { completed: true })
    await pages[1]?.dbSyncCycle()
    pages[0] = phone.openPage()
    await meet()
    for (const { data } of [phone, desk])
      expect(tasksOf(data())[0]).toMatchObject({ title: 'Shopping', completed: true })
  })
})

describe('a list of which the server got a line, although no answer came', () => {
  // The same lines as notes and as subtasks, with the title as id, so that text and list can be
  // compared by the same words.
  const list = (...lines: string[]) => ({
    notes: lines.join('\n'),
    subtasks: lines.map(title => ({ id: title, title, completed: false })),
  })
  /** Which lines the list has, in its notes and as subtasks. */
  const linesOn = ({ data }: Device) => {
    const { notes = '', subtasks = [] } = tasksOf(data()).find(({ id }) => id === 'shop') as Partial<Task>
    // Sorted, as these tests ask which lines are left and not in what order. `filter(Boolean)`
    // drops the empty line that `split` makes of empty notes.
    return [notes.split('\n').filter(Boolean).sort(), subtasks.map(({ id }) => id).sort()]
  }
  const bothHave = (...lines: string[]) => [lines.sort(), lines.sort()]

  /** What the phone has sent last it has heard nothing of. `isNew`: neither of the list. */
  async function openShop(isNew: boolean) {
    const [phone, desk] = [openDevice([task('old')]), openDevice()]
    const pages = [phone.openPage(), desk.openPage()]
    const meet = async () => {
      for (const page of [...pages, ...pages]) await page.dbSyncCycle({ isAsked: true })
    }
    const make = () => phone.set({ unscheduledTasks: [task('old'), { ...task('shop'), ...list('Milk') }] })
    // A known list is agreed on by both devices with `Milk` in it. A new one is made after `meet`,
    // so there is no common state with which it could be compared.
    if (!isNew) make()
    await meet()
    // Taken before the sending that gets no answer, so `loseLater` takes away `Bottles` and any
    // note that it was sent.
    const loseLater = phone.keepStore()
    if (isNew) make()
    change(phone, list('Milk', 'Bottles'))
    phone.answer.to = withoutAnswer
    await pages[0]?.dbSyncCycle()
    phone.answer.to = fetch
    return { phone, desk, pages, meet, loseLater }
  }

  it.each([
    ['new', 'alone', true, {}],
    ['new', 'with a tick from another device', true, { completed: true }],
    ['known', 'alone', false, {}],
    ['known', 'with a tick from another device', false, { completed: true }],
  ])('lacks that line once it is struck off: a %s one, %s', async (_, __, isNew, ticks) => {
    const { phone, desk, pages, meet } = await openShop(isNew)
    if ('completed' in ticks) {
      await pages[1]?.dbSyncCycle()
      change(desk, ticks)
      await pages[1]?.dbSyncCycle()
    }
    // Strikes `Bottles` off while the server has it. Unless the phone reckons with its unanswered
    // sending, the line looks like an addition from elsewhere and returns.
    change(phone, list('Milk'))
    await meet()
    for (const device of [phone, desk]) {
      expect(linesOn(device)).toEqual(bothHave('Milk'))
      expect(tasksOf(device.data())).toContainEqual(expect.objectContaining({ id: 'shop', ...ticks }))
    }
  })

  it('lacks that line also if the local store has no room for another number', async () => {
    const { phone, pages, meet } = await openShop(false)
    const { write } = phone.store
    phone.store.write = (key, text) => {
      // Refuses a single key, so the device can store everything but the note about what it sends
      // next. The line must stay away even so.
      if (key.endsWith('sendings')) throw new DOMException('full', 'QuotaExceededError')
      write(key, text)
    }
    change(phone, list('Milk', 'Bottles', 'Tea'))
    phone.answer.to = withoutAnswer
    await pages[0]?.dbSyncCycle({ isAsked: true })
    phone.answer.to = fetch
    change(phone, list('Milk'))
    await meet()
    expect(linesOn(phone)).toEqual(bothHave('Milk'))
  })

  it('keeps a tick that another device gives a new one right before the phone has sent what it lacks', async () => {
    const { phone, desk, pages, meet } = await openShop(true)
    await pages[1]?.dbSyncCycle()
    phone.answer.to = async (address, request) => {
      if (address.includes('/batch')) {
        // Lets the desk's tick reach the server after the phone has read and before it writes, so
        // the phone's batch is made from a row without the tick.
        phone.answer.to = fetch
        await pages[1]?.dbSyncCycle()
      }
      return fetch(address, request)
    }
    change(desk, { completed: true })
    change(phone, list('Milk'))
    await meet()
    for (const device of [phone, desk]) {
      expect(linesOn(device)).toEqual(bothHave('Milk'))
      expect(tasksOf(device.data())).toContainEqual(expect.objectContaining({ id: 'shop', completed: true }))
    }
  })

  it.each([
    ['is struck off here', ['Milk'], 'Milk\nSalt'],
    ['stays here', ['Milk', 'Bottles'], 'Milk\nBottles\nSalt'],
  ])('keeps its order if it is new, and another device goes on with it: a line that %s', async (_, lines, notes) => {
    const { phone, desk, pages, meet } = await openShop(true)
    await pages[1]?.dbSyncCycle()
    // Drops `Milk` and adds `Salt`. The phone still has `Milk` in both cases, and it stays.
    // `Bottles` goes where the phone has struck it off, and `Salt` ends up last.
    change(desk, list('Bottles', 'Salt'))
    await pages[1]?.dbSyncCycle()
    change(phone, list(...lines))
    await meet()
    for (const { data } of [phone, desk])
      expect(tasksOf(data())).toContainEqual(expect.objectContaining({ id: 'shop', notes }))
  })

  it('keeps that line if the browser breaks down, and its user goes on without it', async () => {
    const { phone, desk, pages, meet, loseLater } = await openShop(false)
    loseLater()
    // Looks like striking `Bottles` off, but the phone has lost that line together with its store.
    // So it has to stay, unlike in the tests above where the user removed it.
    change(phone, list('Milk', 'Tea'))
    pages[0] = phone.openPage()
    await meet()
    for (const device of [phone, desk]) expect(linesOn(device)).toEqual(bothHave('Milk', 'Bottles', 'Tea'))
  })
})

it('keeps a line that was lost on its way when another device has written in the same millisecond', async () => {
  const { phone, desk, pages, meet } = await openDevices()
  // The last change was made two minutes ahead: whoever comes next takes the millisecond after it.
  const stamped = (notes: string, ms: number) => ({
    unscheduledTasks: [{ ...task('shop'), notes, lastModified: new Date(last + ms).toISOString() }, task('old')],
  })
  // `stamped` reads this only when it is called, so it may stand above. With the clock at
  // 09:00:02, `last` is 09:02:02.
  const last = now.getTime() + 120_000
  phone.set(stamped('Milk', 0))
  await meet()
  phone.set(stamped('Milk\nEggs', 1))
  // Throws without sending, so `Eggs` is on the phone alone. With `withoutAnswer` the server would
  // have it.
  phone.answer.to = async () => {
    throw new TypeError('lost')
  }
  await pages[0]?.dbSyncCycle()
  phone.answer.to = fetch
  // The desk's first text bears the same millisecond as the phone's, with other words. An equal
  // time therefore does not prove an equal text, and `Eggs` must not be taken for something that
  // the desk has seen and removed.
  for (const [notes, ms] of [
    ['Milk\nTea', 1],
    ['Milk\nTea\nSalt', 2],
  ] as const) {
    desk.set(stamped(notes, ms))
    await pages[1]?.dbSyncCycle()
  }
  await meet()
  for (const { data } of [phone, desk])
    for (const word of ['Milk', 'Eggs', 'Tea', 'Salt'])
      expect((tasksOf(data())[0] as Partial<Task>).notes).toContain(word)
})

describe('a task that goes into the recycle bin, which takes two requests', () => {
  /** `isCut`: the line breaks between both requests. `meanwhile`: after the phone has read, and before it writes. */
  async function putIntoBin(phone: Device, page = phone.openPage(), isCut = true, meanwhile = async () => {}) {
    const [shop, old] = tasksOf(phone.data())
    now = new Date(now.getTime() + 1000)
    phone.set({ unscheduledTasks: [shop], recycleBin: [{ ...old, deletedAt: now.toISOString(), ...stamp() }] })
    phone.answer.to = async (address, request) => {
      // The batch that puts `old` into the bin arrives, the deletion of its former row does not.
      // The server then has the task in both places.
      if (isCut && request.method === 'DELETE') throw new TypeError('cut')
      if (address.includes('/batch')) await meanwhile()
      return fetch(address, request)
    }
    await page.dbSyncCycle()
    phone.answer.to = fetch
  }

  it.each([
    ['the page stays open', false],
    ['the page is closed then', true],
  ])('brings back no line that others delete while only half of that has arrived: %s', async (_, isClosed) => {
    const { phone, desk, pages, meet } = await openDevices()
    await putIntoBin(phone, pages[0])
    // Strikes off `Milk` and `Salt` on top of what both had agreed on. The half that failed
    // concerns `old` alone, so the phone must not resend its former text of `shop` or of the day.
    write(desk, 'Bread')
    await pages[1]?.dbSyncCycle()
    if (isClosed) pages[0] = phone.openPage()
    await meet()
    for (const { data } of [phone, desk])
      expect(data()).toMatchObject({
        unscheduledTasks: [{ notes: 'Bread' }],
        recycleBin: [{ id: 'old' }],
        dailyNotes: { [date]: { text: 'Bread' } },
      })
  })

  it('brings back no line that others delete while the device has no room for news', async () => {
    let isFull = false
    const { phone, desk, meet } = await openDevices({ isStored: () => !isFull })
    isFull = true
    // Gives the full device something to send, so its rounds write to the server while they can
    // not take in what comes from there.
    phone.edit('old', 'kept for now')
    await meet()
    write(desk, 'Bread')
    await meet()
    isFull = false
    await meet()
    for (const { data } of [phone, desk]) expect(tasksOf(data())).toMatchObject([{ notes: 'Bread' }, { id: 'old' }])
  })

  it('brings back no line that others delete after the page was closed while it took news in', async () => {
    const { phone, desk, pages, meet } = await openDevices()
    write(desk, 'Bread\nSalt')
    await pages[1]?.dbSyncCycle()
    const { remove } = phone.store
    // The baseline has the news by then, and the cursor is next.
    phone.store.remove = () => {
      throw new Error('closed')
    }
    // Breaks off between the two steps, so the next page is told of the same news again. It must
    // then see `Salt` as a line that the desk removed, and not as one that the phone has added.
    await pages[0]?.dbSyncCycle()
    phone.store.remove = remove
    pages[0] = phone.openPage()
    write(desk, 'Bread')
    await pages[1]?.dbSyncCycle()
    await meet()
    for (const { data } of [phone, desk])
      expect(data()).toMatchObject({
        unscheduledTasks: [{ notes: 'Bread' }, { id: 'old' }],
        dailyNotes: { [date]: { text: 'Bread' } },
      })
  })

  it('keeps a new title of a task that somebody else ticks while only half of that has arrived', async () => {
    const { phone, desk, pages, meet } = await openDevices()
    await putIntoBin(phone, pages[0])
    // The text is the one that the phone had before, so the title is its only real change. The
    // later stamp must not make the old lines win over the desk's `Bread`.
    write(phone, 'Milk\nBread\nSalt', { title: 'Shopping' })
    write(desk, 'Bread', { completed: true })
    await pages[1]?.dbSyncCycle()
    await meet()
    for (const { data } of [phone, desk])
      expect(tasksOf(data())).toMatchObject([{ title: 'Shopping', completed: true, notes: 'Bread' }])
  })

  it.each([
    ['half', true],
    ['all', false],
  ])('keeps lines that others write right before %s of that arrives, if the browser breaks down', async (_, isCut) => {
    const { phone, desk, pages, meet } = await openDevices()
    // The desk writes `Tea` after the phone has read and before its batch arrives, so the phone's
    // round ends without knowing of that line.
    await putIntoBin(phone, pages[0], isCut, async () => {
      write(desk, 'Milk\nBread\nSalt\nTea')
      await pages[1]?.dbSyncCycle()
    })
    // Taken before the round that brings `Tea`, so the crash takes the line away again, while the
    // baseline may know it already.
    const loseLater = phone.keepStore()
    await pages[0]?.dbSyncCycle({ isAsked: true })
    loseLater()
    write(phone, 'Milk\nBread\nSalt\nEggs')
    pages[0] = phone.openPage()
    await meet()
    for (const { data } of [phone, desk]) {
      const texts = [tasksOf(data())[0], data().dailyNotes].map(value => JSON.stringify(value))
      for (const text of texts) for (const word of ['Tea', 'Eggs']) expect(text).toContain(word)
    }
  })
})

it('leaves a tick taken back that an earlier version has sent without noting that, as no answer came', async () => {
  const baseline = createBaseline(() => true, 'rows of an earlier version' as DatabaseName)
  const [phone, desk] = [openDevice([task('shop')], { baseline }), openDevice()]
  const page = desk.openPage()
  for (const one of [phone.openPage(), page]) await one.dbSyncCycle()
  now = new Date(now.getTime() + 1000)
  phone.set({ unscheduledTasks: [{ ...task('shop'), completed: true }] })
  phone.answer.to = withoutAnswer
  await phone.openPage().dbSyncCycle()
  phone.answer.to = fetch
  // Together with the line below this removes what is noted of the sending, in the baseline and in
  // the local store. The phone then has no hint that its tick has arrived, as with a version that
  // did not note it.
  await baseline.write(new Map(), { sentRecords: {} })
  phone.store.texts.delete('tolvane-vault-db-sync-taking')

  await page.dbSyncCycle()
  expect(tasksOf(desk.data())).toMatchObject([{ completed: true }])
  now = new Date(now.getTime() + 1000)
  desk.set({ unscheduledTasks: [{ ...task('shop'), completed: false }] })
  // The desk goes first, so the tick taken back is on the server before the phone, which still has
  // the task ticked, looks there.
  for (const one of [page, phone.openPage(), page]) await one.dbSyncCycle({ isAsked: true })
  for (const { data } of [phone, desk]) expect(tasksOf(data())).toMatchObject([{ completed: false }])
})

it('gives a series no title that was taken back before the task was made one, as no answer came', async () => {
  const [phone, desk] = [openDevice([task('shop', 'Tea')]), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  for (const page of [...pages, ...pages]) await page.dbSyncCycle()
  phone.edit('shop', 'Milk')
  phone.answer.to = withoutAnswer
  await pages[0]?.dbSyncCycle()
  phone.answer.to = fetch
  await pages[1]?.dbSyncCycle()
  expect(desk.titles()).toEqual(['Milk'])
  // Takes the phone's title back before the series is made of the task. `Milk` now lives on the
  // phone alone, as a change whose fate it does not know.
  desk.edit('shop', 'Tea')
  const series = {
    ...task('daily', 'Tea'),
    recurrence: { type: 'daily', startDate: '2026-03-10' },
    madeOf: { id: 'shop' },
  }
  desk.set({ unscheduledTasks: [], recurringTasks: [series], deletedTaskIds: { shop: now.toISOString() } })
  // The desk goes first, so the server has the series and the deletion of `shop` before the phone
  // speaks of its task again.
  for (const page of [...pages.toReversed(), ...pages]) await page.dbSyncCycle({ isAsked: true })
  for (const { data } of [phone, desk])
    expect(data()).toMatchObject({ unscheduledTasks: [], recurringTasks: [{ title: 'Tea' }] })
})

it('gives a series one title on all devices when its task is renamed elsewhere, and both are sent at once', async () => {
  const [phone, desk] = [openDevice([task('gym', 'Gym')]), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  const meet = async () => {
    for (const page of [...pages, ...pages]) await page.dbSyncCycle({ isAsked: true })
  }
  await meet()
  const series = {
    ...task('daily', 'Gym'),
    recurrence: { type: 'daily', startDate: '2026-03-10' },
    madeOf: { id: 'gym' },
  }
  desk.set({ unscheduledTasks: [], recurringTasks: [series], deletedTaskIds: { gym: now.toISOString() } })
  // The series and the deletion are stamped a second or more before this rename. The task is gone
  // on the desk, so its new title has to pass to the series that names it in `madeOf`.
  phone.edit('gym', 'Gym with Ann')
  desk.answer.to = async (address, request) => {
    if (address.includes('/batch')) await pages[0]?.dbSyncCycle()
    return fetch(address, request)
  }
  // The desk's batch lets the phone send first, so the rename reaches the server while the desk is
  // already writing the series. Its second round is the first that can list the rename.
  for (const page of [pages[1], pages[1]]) await page?.dbSyncCycle({ isAsked: true })
  await meet()
  for (const { data } of [phone, desk])
    expect(data()).toMatchObject({ unscheduledTasks: [], recurringTasks: [{ title: 'Gym with Ann' }] })
})

it('has a task or its series, also when the undo that parts them arrives by half', async () => {
  const series = { ...task('daily'), recurrence: { type: 'daily', startDate: '2026-03-10' }, madeOf: { id: 'shop' } }
  const [phone, desk, other] = [openDevice(), openDevice(), openDevice([task('old')])]
  const pages = [phone, desk, other].map(device => device.openPage())
  const meet = async () => {
    for (const page of [...pages, ...pages]) await page.dbSyncCycle({ isAsked: true })
  }
  const at = () => now.toISOString()
  phone.set({ recurringTasks: [series], deletedTaskIds: { shop: at() } })
  await meet()
  now = new Date(now.getTime() + 5000)
  // The undo gives the task the time 09:00:06, and its deletion goes back to 09:00:00, the time of
  // the series. So the task outlives its deletion, while `daily` is deleted at 09:00:06, later
  // than its own stamp.
  phone.set({ recurringTasks: [], tasks: [task('shop')], deletedTaskIds: { shop: series.lastModified, daily: at() } })
  phone.answer.to = async (address, request) => {
    // Another deletion comes first, and the desk looks between the two requests.
    if (address.includes('/batch') && other.titles().length > 0) {
      // Empties the inbox that the condition asks for, so this happens a single time.
      other.set({ unscheduledTasks: [], deletedTaskIds: { shop: series.lastModified, old: at() } })
      await pages[2]?.dbSyncCycle({ isAsked: true })
    }
    // At this moment the server has the task again and still holds the series, and the desk takes
    // in both.
    if (request.method === 'DELETE') await pages[1]?.dbSyncCycle({ isAsked: true })
    return fetch(address, request)
  }
  await meet()
  for (const { data } of [phone, desk, other]) {
    const { tasks: singles, recurringTasks } = data() as Record<string, Note[]>
    // Neither both nor none: the desk must not be left with the pair, nor may the deletions take
    // the task along with its series.
    expect([...(singles ?? []), ...(recurringTasks ?? [])]).toHaveLength(1)
  }
})

it('keeps a task in one place on all devices, however often it is moved to and fro', async () => {
  const [phone, desk] = [openDevice(), openDevice()]
  const pages = [phone.openPage(), desk.openPage()]
  // The other device always looks between the two requests that a move takes.
  phone.answer.to = async (address, request) => {
    if (request.method === 'DELETE') await pages[1]?.dbSyncCycle({ isAsked: true })
    return fetch(address, request)
  }
  const lists = ['tasks', 'unscheduledTasks']
  for (let move = 0; move < 12; move++) {
    // Even moves put the task into `tasks`, odd ones into the inbox. The last is move 11, so it
    // has to end in the inbox, which is the `[0, 1]` expected below.
    phone.set({ [lists[move % 2] ?? '']: [task('restless')], [lists[(move + 1) % 2] ?? '']: [] })
    for (const page of pages) await page.dbSyncCycle({ isAsked: true })
  }
  const placesOn = ({ data }: typeof phone) => lists.map(list => (data()[list] as Note[]).length)
  expect([placesOn(phone), placesOn(desk)]).toEqual([
    [0, 1],
    [0, 1],
  ])
})

it('sends everything after a reset, also from a page that stays open', async () => {
  const [phone, desk] = [openDevice(tasks(2)), openDevice()]
  const page = phone.openPage()
  await page.dbSyncCycle()
  server.store.exec('delete from entities')
  // The same two steps that `resetVaultDbSyncState` takes. The page stays open, so it has to
  // notice them in the shared state instead of trusting what it remembers.
  phone.state.setBaselineVoid(true)
  phone.state.forget()
  await page.dbSyncCycle()
  await desk.openPage().dbSyncCycle()
  expect(desk.titles()).toEqual(['t0', 't1'])
})

it.each([1, 3])('keeps what a full device has sent and then forgotten: after %s rounds', async rounds => {
  let isFull = false
  const [phone, desk] = [openDevice(tasks(2), { isStored: () => !isFull }), openDevice()]
  const note = (text: string) => ({ dailyNotes: { '2026-03-10': { text, lastModified: now.toISOString() } } })
  phone.set(note('Rain'))
  const page = phone.openPage()
  await page.dbSyncCycle()
  await page.dbSyncCycle()
  // What the store still has, without the three edits that follow. The test returns to it as a
  // browser does that could not save.
  const stored = phone.data()
  isFull = true
  phone.edit('t0', 'mine')
  phone.edit('new', 'Tea')
  phone.set(note('Rain and sun'))
  phone.asked()
  for (let round = 0; round < rounds; round++) await page.dbSyncCycle()
  // Further rounds must not send the same edits again just because the device has had no room to
  // store them.
  expect(phone.asked().filter(request => request.startsWith('POST'))).toHaveLength(1)

  // The page goes, and with it what the store has refused.
  phone.set(stored)
  isFull = false
  // A new page on the old planner. It has to fetch the edits back from the server, and may not
  // send its older copies over them.
  await phone.openPage().dbSyncCycle()
  await desk.openPage().dbSyncCycle()
  for (const device of [phone, desk]) {
    expect(device.titles().sort()).toEqual(['Tea', 'mine', 't1'])
    expect(device.data().dailyNotes).toMatchObject({ '2026-03-10': { text: 'Rain and sun' } })
  }
})

it('sends a user’s own note as a kind of its own, which earlier versions leave alone', async () => {
  const [phone, desk] = [openDevice(), openDevice()]
  const other = openPlainClient(phone)
  const note = (text: string) => ({ text, lastModified: now.toISOString() })
  // One note of the day for everybody, and one whose key also names a user. Both lie in the same
  // `dailyNotes` of the planner.
  const notes = { '2026-03-10': note('Milk'), '2026-03-10:ann': note('Gift') }
  phone.set({ dailyNotes: notes })
  await phone.openPage().dbSyncCycle()
  await other.runDbSyncCycle()
  // The rows differ in kind although the planner has one map, so a client that knows just
  // `dailyNotes` does not take the user's note for the shared one.
  expect([...other.rows.keys()].sort()).toEqual(['dailyNotes:2026-03-10', 'dailyNotesByUser:2026-03-10:ann'])
  expect(other.rows.get('dailyNotesByUser:2026-03-10:ann')).toMatchObject({ text: 'Gift' })

  const page = desk.openPage()
  await page.dbSyncCycle()
  expect(desk.data().dailyNotes).toEqual(notes)
  desk.asked()
  // The two kinds have become one map on the desk. A batch now would mean that splitting it again
  // gives other rows than those that came, and devices would keep on sending.
  await page.dbSyncCycle()
  expect(desk.asked().filter(request => request.startsWith('POST'))).toEqual([])
})
