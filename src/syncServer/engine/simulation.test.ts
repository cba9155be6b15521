/*
 * Plays random histories of edits, syncs and faults against a server and checks that the planners
 * end alike and lose nothing unsaved. `rowServer` is the transport that a `World` drives: each
 * device connected there has its own store and page, and its `sync` builds the fate of that step
 * into the requests of one round. All worlds share one server but each opens its own household, so
 * the statements on the tables name the account.
 */
import fc from 'fast-check'
import { afterAll, beforeAll, expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import type { SyncData } from '../../sync/merge/syncData'
import { memoryStore } from '../../sync/payload/slices.fixture'
import { type TakenRecords, takenAway } from '../../sync/payload/takenAway'
import { deedsApart, liveApart } from '../../sync/simulation/apart.fixture'
import {
  clocks,
  type Fate,
  histories,
  plannerSideOf,
  stepsWith,
  type Transport,
  World,
} from '../../sync/simulation/history.fixture'
import { lastEditsStand } from '../../sync/simulation/onePerson.fixture'
import { plannerApp } from '../client/vaultClient'
import { marksOfRestore } from '../connection'
import { openQuickServer } from '../quickServer.fixture'
import { openHousehold } from './devices.fixture'
import { createSealedRows } from './sealedRows'

// Three devices, the real server, which at some time gets an old copy of its data back, and a line that breaks at any
// moment.
//
// HISTORIES=1000 npx vitest run src/syncServer/engine/simulation    lives through others, and more of them

vi.mock('../guards', async actual => ({
  ...(await actual()),
  // They count for each page, and here all devices are in one.
  checkReconcileWarGuard: () => false,
  checkRetirementHealBreaker: () => false,
  isDeletePropagationLatched: () => false,
  noteDeletePropagation: () => {},
}))

let server: Awaited<ReturnType<typeof openQuickServer>>
beforeAll(async () => {
  server = await openQuickServer()
})
afterAll(() => server.close())

/** Where something else happens in the middle of a round, or the page is closed: while it reads or while it writes. */
type Moment = 'read' | 'write'

/** After how many syncs the server's data are copied, and after how many more the copy takes their place. */
type OldCopy = [made: number, putBack: number]

/**
 * What a device held when it was about to take deletions in: its whole planner then, and the texts
 * of the records taken away.
 */
interface Backup {
  data: SyncData
  taken: Record<string, string>
}

/** Years of habits, sealed, and what the page hears of a proxy that lets only a megabyte through. */
const [bigEnvelope, tooBig] = ['x'.repeat(950_000), 'Failed to fetch']

/** All remember that the first tasks of any history were deleted once: it is a backup that has brought them back. */
const deletedBefore = (now: number) =>
  Object.fromEntries(Array.from({ length: 60 }, (_, index) => [`w${index}`, new Date(now - 1000).toISOString()]))

/**
 * `backups`: what each device has kept before deletions. `isNarrow`: each has restored a backup, and no whole round succeeds,
 * as one row never gets through.
 */
async function rowServer(moment: Moment, [made, putBack]: OldCopy, backups: Backup[][] = [], isNarrow = false) {
  const addDevice = await openHousehold(server)
  let writes = 0
  let syncs = 0

  // Runs before each sync, also one that never reaches the server. With [2, 3] the rows are copied
  // before the second sync and put back before the fifth. With [0, 0] nothing happens, as the
  // count is 1 at the first comparison.
  function keepOldCopy(account: string): void {
    syncs++
    const ofAccount = `from entities where account = '${account}'`
    if (syncs === made)
      server.store.exec(`drop table if exists old_copy; create table old_copy as select * ${ofAccount}`)
    // The table holds rows of this account alone, as it was made with the same condition, so all
    // of it can go back in.
    if (syncs === made + putBack) {
      server.store.exec(`delete ${ofAccount}; insert into entities select * from old_copy`)
      // All is not at rest before each device has met it.
      writes++
    }
  }

  // Deletes the account's rows in pieces and pauses after each, so that the caller can let the
  // devices meet a half-done deletion: 7 rows with 3 at once give pieces of 3, 3 and 1. The device
  // added for it has an empty planner and serves only for its client and account. The deletions
  // bear the latest time a Date can hold, so no edit is newer.
  async function* deleteRows(atOnce: number) {
    const { client, accountId } = addDevice(
      plannerSideOf({ now: Date.now, data: () => ({}), take() {} }),
      () => new Date(),
    )
    // Listed once, before the first piece: what the devices write between the pieces is not
    // deleted. Singletons stay.
    const rows = server.store
      .prepare("select id from entities where account = ? and id not like 'singleton%'")
      .all(accountId) as { id: string }[]
    for (let start = 0; start < rows.length; start += atOnce) {
      for (const { id } of rows.slice(start, start + atOnce))
        await client.deleteRow(plannerApp, id, accountId, { deletedAt: 8.64e15 })
      yield
    }
  }

  return {
    deleteRows,
    // True where an old copy is to come back.
    isUnsure: () => made > 0,
    writes: () => writes,
    connect(planner: Parameters<Transport['connect']>[0]) {
      const own: Backup[] = []
      backups.push(own)
      const saveBackup = async (taken: Record<string, string>) => own.push({ data: planner.data(), taken })
      const device = addDevice(plannerSideOf(planner, memoryStore(), saveBackup), () => new Date(planner.now()))
      if (isNarrow) {
        planner.take({ ...planner.data(), deletedTaskIds: deletedBefore(planner.now()) })
        // Written before the page opens, so that its first round already finds the marks.
        for (const [key, text] of Object.entries(marksOfRestore(new Date(planner.now())))) device.store.write(key, text)
      }
      // Only the sealed form of this one row grows; the planner keeps its real habits. The request
      // that carries it is refused below by its content.
      const encrypt: typeof device.encrypt = async (value, entityId) =>
        isNarrow && entityId === 'singleton:habitLogs' ? bigEnvelope : device.encrypt(value, entityId)
      // The page calls this through the variable, so each sync can put its own function here, also
      // for a page opened later.
      let hasTaken = () => {}
      const openPage = () =>
        device.openPage({
          sealed: createSealedRows({ encrypt, decrypt: device.decrypt }),
          isStored() {
            hasTaken()
            return true
          },
        })
      let page = openPage()
      return {
        noticeEdit: () => {},
        async sync(fate: Fate, meanwhile: () => Promise<void>) {
          // Comes before the check for an unreachable server, so that the count of syncs doesn't
          // depend on the fate.
          keepOldCopy(device.accountId)
          if (fate === 'unreachable') throw new TypeError(fate)
          let between = meanwhile
          // Settles only when the page closes in the middle of a round. With any other fate the
          // round itself ends the race below.
          const closed = new Promise<'closed'>(close => {
            hasTaken = () => {
              // When reading, the page closes as soon as it asks whether its planner is stored;
              // the error stops the round at that point. When writing, it closes only after the
              // server has answered.
              if (fate !== 'half stored' || moment === 'write') return
              close('closed')
              throw new Error('closed')
            }
            // Replaced for each sync, as the function holds the fate of that sync.
            device.request = async (address, request) => {
              if (request.body?.includes(bigEnvelope)) throw new TypeError(tooBig)
              const isWrite = request.method === 'DELETE' || address.includes('/batch')
              if (moment === (isWrite ? 'write' : 'read')) {
                // Emptied before it is awaited: requests made meanwhile, and later ones of this
                // round, must not start it again.
                const happens = between
                between = async () => {}
                await happens()
              }
              if (!isWrite) return fetch(address, request)
              // Counted before anything can be lost: a request that never arrives is a write too.
              writes++
              if (fate === 'request lost') throw new TypeError(fate)
              // The server has taken the rows here, though the device hears of a failure and has
              // to cope with sending them again.
              const answer = await fetch(address, request)
              if (fate === 'answer lost') throw new TypeError(fate)
              if (fate !== 'half stored') return answer
              close('closed')
              // Never settles, so the round of the closed page goes no further while a new page
              // takes over.
              return new Promise(() => {})
            }
          })
          // As if the user had asked: otherwise a halt or a wait after an earlier fault would keep
          // this round from running at all.
          const ended = await Promise.race([page.dbSyncCycle({ isAsked: true }), closed])
          // The same device and store with a new page: what the old one knew only in memory is
          // gone.
          if (fate === 'half stored') page = openPage()
          // A round reports its failure in the result, so it is thrown on here. The row that is
          // too big fails by design and counts as a finished sync.
          if (ended !== 'closed' && ended?.error && ended.error !== tooBig) throw new Error(ended.error)
        },
      }
    },
  }
}

const runs = randomRuns(30)

const moments = fc.constantFrom<Moment>('read', 'write')
/**
 * Both cases are equally likely, so about half of the histories run without an old copy.
 */
const oldCopies = fc.oneof(
  fc.tuple(fc.integer({ min: 1, max: 8 }), fc.integer({ min: 1, max: 10 })),
  fc.constant<OldCopy>([0, 0]),
)

it(
  'brings three devices to the same plans, whatever is lost on the way',
  async () => {
    // Rounds log each failure, and here most faults are intended.
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    const property = fc.asyncProperty(
      moments,
      oldCopies,
      clocks,
      histories(),
      async (moment, copy, offsets, history) => {
        const world = new World(await rowServer(moment, copy), offsets)
        await world.live(history)
        expect(await world.settle()).toBeLessThan(6)
        expect(world.faults()).toEqual([])
      },
    )
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 400,
)

it(
  'deletes what a backup has brought back, also where one row never arrives',
  async () => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    const names = ['planTask', 'renamePlanned', 'moveToInbox', 'moveToDay', 'binPlanned', 'restore', 'deleteForGood']
    const property = fc.asyncProperty(moments, stepsWith(names, 30), async (moment, history) => {
      // All clocks agree, and steps that set one are left out: tasks must be planned after the
      // deletions, which are dated one second before the device connected.
      const world = new World(await rowServer(moment, [0, 0], [], true), [0, 0, 0])
      // Who plans before the first deletion has restored nothing.
      await world.live(history.filter(step => step === 'all meet' || !('setClock' in step)))
      // Taken before the faults are checked but judged after them, so that a wrong plan is
      // reported before a slow one.
      const turns = await world.settle()
      expect(world.faults()).toEqual([])
      expect(turns).toBeLessThan(6)
    })
    // To look for a shorter history takes longer than the test may.
    await fc.assert(property, { ...runs, endOnFailure: true })
  },
  30_000 + runs.numRuns * 400,
)

it(
  'brings back nothing that somebody has taken back',
  async () => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    await fc.assert(
      lastEditsStand(fc.tuple(moments, oldCopies), circumstances => rowServer(...circumstances)),
      runs,
    )
  },
  30_000 + runs.numRuns * 400,
)

it.each(deedsApart)('keeps what only one device has changed: %s here, %s there', async (first, second, outcome) => {
  const planners = await liveApart(await rowServer('read', [0, 0]), first, second)
  for (const planner of planners) expect(planner).toMatchObject(outcome)
})

it.each([
  ['series', 'addSeries', ['toggleDate', 'renameSeries', 'toggleDate']],
  ['project', 'addProject', ['changeSessions', 'renameProject', 'changeSessionDay']],
])('keeps the new title of a %s of which others change days', async (_, make, deeds) => {
  const world = new World(await rowServer('read', [0, 0]), [0, 0, 0])
  await world.live([{ device: 0, deed: make, choice: 0 }, 'all meet'])
  // The second device renames while the first and the third change days, none knowing of the
  // others.
  await world.live(deeds.map((deed, device) => ({ device, deed, choice: device })))
  // The renaming device syncs first, so the changes of days arrive after the new title and could
  // overwrite it if whole records won.
  await world.live([1, 0, 2].map(device => ({ device, fate: 'stored', typed: null, quicker: null })))
  await world.settle()
  for (const { recurringTasks, projects } of world.planners())
    expect([recurringTasks, projects].flat()).toMatchObject([{ title: 'w3' }])
})

/**
 * The ids of all kinds of records in one list.
 */
const idsIn = (taken: TakenRecords) => Object.values(taken).flatMap(records => Object.keys(records))

it(
  'leaves each device what somebody deletes who can not read a word',
  async () => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    const piece = fc.integer({ min: 3, max: 30 })
    const property = fc.asyncProperty(piece, histories(20), async (piece, history) => {
      // Filled by `connect`, one list for each device in the order of connecting;
      // `backups[device]` below relies on that order.
      const backups: Backup[][] = []
      const { deleteRows, ...transport } = await rowServer('read', [0, 0], backups)
      const world = new World(transport, [0, 0, 0])
      await world.live(history)
      await world.settle()
      // The devices have settled, so the first planner stands for all.
      const [before = {}] = world.planners()

      // One turn after each piece, so the devices take the deletion in bit by bit.
      for await (const _ of deleteRows(piece)) await world.settle(1)
      world.planners().forEach((after, device) => {
        // A backup keeps a record if its planner still held it, or if the texts of what was taken
        // name it. The quotes keep "w1" from being found in "w10".
        const isIn = ({ data, taken }: Backup, id: string) =>
          !idsIn(takenAway(before, data)).includes(id) || Object.values(taken).some(text => text.includes(`"${id}"`))
        // Only what is gone from the planner and also absent from every backup of that same device
        // counts as lost.
        const lost = idsIn(takenAway(before, after)).filter(id => !backups[device]?.some(backup => isIn(backup, id)))
        expect(lost).toEqual([])
      })
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 400,
)
