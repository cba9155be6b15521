/*
 * Checks with random histories what restoring a backup, and going back from it, does to planners
 * that sync. Simulated devices hold their data in memory, turn it into stored texts for the backup
 * code and back again, and report their own changes to a connection of the transport under test.
 * The devices of one world share a clock that deeds, copies, restores and syncs move on, so the
 * order of calls decides which change is later. Some tests play one history in two ways and
 * compare the ends, the others compare an end with states noted on the way.
 */
import fc from 'fast-check'
import { expect, it, vi } from 'vitest'
import { isSyncedKey } from '../accounts'
import type { StoredTexts } from '../backup/backupMembers'
import { exportDocument } from '../backup/exportBackup'
import { parseStored } from '../backup/parseStored'
import type { Backup } from '../backup/readBackup'
import { restoredTexts } from '../backup/restoredTexts'
import { textsAsBefore, textsBeforeImport } from '../backup/takeBackImport'
import { randomRuns } from '../lib/randomRuns.fixture'
import type { SyncData } from '../sync/merge/syncData'
import { payloadTable } from '../sync/payload/payloadTable'
import { deeds, emptyPlanner, subjects } from '../sync/simulation/deeds.fixture'
import { plannerSideOf, type Transport } from '../sync/simulation/history.fixture'
import { factsOf } from '../sync/simulation/ledger.fixture'
import { sharedFile } from '../sync/simulation/sharedFile.fixture'
import { marksOfRestore } from '../syncServer/connection'
import { openHousehold } from '../syncServer/engine/devices.fixture'
import { openQuickServer } from '../syncServer/quickServer.fixture'
import { sharedRows } from '../syncServer/rows/sharedRows.fixture'

// A backup comes back on one of two devices, and both meet afterwards.
//
// HISTORIES=5000 npx vitest run src/app/restoreAndJoin    lives through others, and more of them

const storedAs = Object.keys(emptyPlanner).flatMap(key => {
  // A key without a row in the table is left out, and so never reaches a backup or a copy.
  const row = payloadTable[key]
  return row ? [{ key, stored: 'slice' in row ? row.slice : row.stored }] : []
})
/**
 * The empty planner decides the form: where it has null or a string, the text is stored as it is,
 * and elsewhere as JSON. Both directions below have to agree on this.
 */
const isBare = (key: string) => emptyPlanner[key] === null || typeof emptyPlanner[key] === 'string'

const textsOf = (data: SyncData): StoredTexts =>
  Object.fromEntries(
    storedAs.flatMap(({ key, stored }) => {
      // Null has no text at all, which `dataOf` reads back as the value of the empty planner.
      const value = data[key]
      return value === null ? [] : [[stored, isBare(key) ? String(value) : JSON.stringify(value)]]
    }),
  )
const dataOf = (texts: Record<string, string | null>): SyncData =>
  Object.fromEntries(
    storedAs.map(({ key, stored }) => {
      // Null and a missing text both mean that nothing is stored.
      const text = texts[stored] ?? undefined
      return [key, text === undefined ? emptyPlanner[key] : isBare(key) ? text : parseStored(text)]
    }),
  )

/**
 * One step of a history. The choice is a number from 0 to 9 that selects among whatever the
 * planner holds at that moment, so a history stays playable while it is shrunk.
 */
interface Done {
  deed: string
  choice: number
}

const historyOf = (names: string[], maxLength: number) =>
  fc.array(fc.record({ deed: fc.constantFrom(...names), choice: fc.nat(9) }), { maxLength, size: 'max' })

/** Opens devices that share one clock. */
function openWorld(transport: Transport) {
  // Months count from 0, so this is 10 March 2026, 9:00 UTC. Both values belong to the whole
  // world: no two deeds get the same time or the same word, whichever device does them.
  let [now, words] = [Date.UTC(2026, 2, 10, 9), 0]
  const nextMinute = () => {
    now += 60_007
    return new Date(now)
  }

  return function openDevice() {
    let data: SyncData = { ...emptyPlanner, routinesDate: '2026-03-10' }
    // Makes a new object instead of changing the old one, so that `change` can still hand over the
    // state before. News from the connection comes in here directly and is not reported back as an
    // edit.
    const take = (news: SyncData) => {
      data = { ...data, ...news }
    }
    const connection = transport.connect({ now: () => now, data: () => data, take })
    function change(changes: SyncData) {
      const before = data
      take(changes)
      connection.noticeEdit(before, data)
    }
    return {
      data: () => data,
      do(history: Done[]) {
        for (const { deed, choice } of history) {
          // The remainder keeps the index in range: choice 7 among 3 entries takes the one at
          // index 1. An empty list gives undefined.
          const pick = <T>(choices: readonly T[]) => choices[choice % choices.length]
          // A deed that returns nothing counts as an edit without changes, but has still moved the
          // clock and used up a word.
          change(deeds[deed]?.(data, { now: nextMinute(), word: `w${++words}`, pick }) ?? {})
        }
      },
      // The export moves the clock first, so `madeAt` is the very time that the export was given.
      backUp: (): Backup => ({ ...exportDocument({ texts: textsOf(data), now: nextMinute() }), madeAt: now }),
      restore(backup: Backup, isAlone: boolean) {
        const stored = textsOf(data)
        const texts = restoredTexts(backup, {
          source: 'file',
          stored,
          now: nextMinute(),
          sharing: isAlone ? 'alone' : 'shared',
        })
        // What the restore does not mention keeps its present text. The result passes through
        // `change`, so the connection sees the restore like any other edit.
        change(dataOf({ ...stored, ...texts }))
      },
      copy: () => ({
        madeAt: nextMinute(),
        texts: Object.fromEntries(Object.entries(textsOf(data)).filter(([key]) => isSyncedKey(key))),
      }),
      goBack({ madeAt, texts }: { madeAt: Date; texts: StoredTexts }, isAlone: boolean) {
        const [stored, now] = [textsOf(data), nextMinute()]
        // Only the way back for a device that is alone is told when the copy was made.
        const before = isAlone ? textsAsBefore(texts, stored, { madeAt, now }) : textsBeforeImport(texts, stored, now)
        change(dataOf({ ...stored, ...before }))
      },
      sync() {
        // Puts each sync later than the change before it.
        nextMinute()
        return connection.sync('stored', async () => {})
      },
    }
  }
}

type Device = ReturnType<ReturnType<typeof openWorld>>

/** Empty for what is not there, or not ticked. */
function stateIn(facts: ReturnType<typeof factsOf>, name: string): string {
  // A missing fact, a removed one and an unticked one all compare as equal. The time of deletion
  // is cut out, so only the rest of a deleted record's state counts.
  const { state = '' } = facts.get(name) ?? {}
  return ['gone', 'false', 'null'].includes(state) ? '' : state.replace(/"deletedAt":"[^"]+",/, '')
}

async function meet(one: Device, other: Device) {
  // One round is not enough: what the second device sends reaches the first only at its next sync.
  for (const device of [one, other, one, other]) await device.sync()
}

const ways = [
  ['a file', sharedFile],
  ['a server of rows', sharedRows],
] as const
const runs = randomRuns(200)
const all = Object.keys(deeds)
const adding = ['planTask', 'noteTask', 'addSeries', 'addGoal', 'addProject', 'addFrame', 'addHabit', 'addRoutine']

/** What the others hold in the end. The backup comes back where nothing was planned before, or where `own` was. */
async function endOf(
  transport: Transport,
  [earlier, since, own]: [Done[], Done[], Done[]],
  isInUse: boolean,
): Promise<SyncData> {
  // A new world starts at the same time with the same words, which makes two runs of one history
  // comparable.
  const openDevice = openWorld(transport)
  const [laptop, desk, unused] = [openDevice(), openDevice(), openDevice()]
  laptop.do(earlier)
  const backup = laptop.backUp()
  laptop.do(since)
  await laptop.sync()
  // The deeds in `own` are done in both cases, if need be on a device that never syncs. Otherwise
  // the clock and the words would differ from there on, and the ends could not be equal.
  const used = isInUse ? desk : unused
  used.do(own)
  desk.restore(backup, true)
  await meet(desk, laptop)
  return laptop.data()
}

it.each(ways)(
  'takes no more from others over %s where something was planned before the restore',
  async (_, openTransport) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const histories = fc.tuple(historyOf(all, 40), historyOf(all, 30), historyOf(adding, 4))
    const property = fc.asyncProperty(histories, async histories => {
      const end = await endOf(openTransport(), histories, true)
      expect(end).toEqual(await endOf(openTransport(), histories, false))
    })
    // With 200 runs the time limit comes to 50 seconds, and it grows with the number of runs.
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 100,
)

/** Words are joined, and a setting that was never changed has no stamp. */
const changing = Object.entries(subjects)
  .filter(([subject]) => !['notes', 'routines', 'settings'].includes(subject))
  .flatMap(([, some]) => Object.keys(some).filter(name => !/repeat|alike|ToGoal/i.test(name)))

it.each(ways)(
  'brings all back over %s but what others have changed later, also where the sync was off meanwhile',
  async (_, openTransport) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const [long, short] = [historyOf(changing, 30), historyOf(changing, 8)]
    const histories = fc.tuple(long, short, short, short, short)
    const property = fc.asyncProperty(
      fc.boolean(),
      histories,
      async (isAlone, [earlier, here, there, last, lastThere]) => {
        const openDevice = openWorld(openTransport())
        const [desk, laptop] = [openDevice(), openDevice()]
        const factsHere = () => factsOf(desk.data())
        const factsThere = () => factsOf(laptop.data())
        // Begins with a fixed deed, so that even an empty random history leaves something to back
        // up.
        desk.do([{ deed: 'planTask', choice: 0 }, ...earlier])
        await meet(desk, laptop)
        const [backup, saved] = [desk.backUp(), factsHere()]
        desk.do(here)
        laptop.do(there)
        await meet(desk, laptop)
        // The last state both have met on. What the laptop does after it is unknown to the desk
        // when the backup comes back.
        const agreed = factsThere()
        desk.do(last)
        laptop.do(lastThere)
        // Noted before the restore, which changes the desk's facts.
        const [own, theirs] = [factsHere(), factsThere()]
        desk.restore(backup, isAlone)
        await meet(desk, laptop)

        // Lists the ledgers whose state a fact may end with, instead of foretelling a single one.
        // A fact in the backup that the laptop has left alone since the last meeting may only be
        // as saved, unless its record is gone here. If the laptop has changed it, its state is
        // allowed too, and for a desk restored as alone the saved one no longer is.
        function mayBe(name: string) {
          const [record = '', part] = name.split(' ')
          // A part, named after its record and a space, counts as saved when the record was, even
          // if the part was empty then.
          const isInBackup = stateIn(saved, name) !== '' || (part && saved.has(record))
          // Compares stamps, not states: a change there and back again is still a later change.
          const isTheirs = agreed.get(name)?.stamp !== theirs.get(name)?.stamp
          return [
            ...(isTheirs ? [theirs] : []),
            ...(isTheirs && isAlone ? [] : [saved]),
            // What was made, counted or ticked since the backup is still there elsewhere.
            ...(isTheirs || isInBackup ? [] : [agreed, own]),
            // Of a record that is gone here, nobody knows what was changed in it.
            ...(part && stateIn(own, record) === '' ? [agreed] : []),
          ]
        }
        // A rule that was never changed has no stamp.
        const isKnown = (name: string) => !name.endsWith('rule') || saved.has(name)
        // Facts that were removed on the way are included, so one that wrongly returns is noticed.
        const names = [saved, agreed, own, theirs].flatMap(facts => [...facts.keys()].filter(isKnown))
        for (const end of [factsHere(), factsThere()])
          for (const name of names)
            expect([name, mayBe(name).map(facts => stateIn(facts, name))]).toEqual([
              name,
              expect.arrayContaining([stateIn(end, name)]),
            ])
      },
    )
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 100,
)

/** Of settings and the order of the inbox, a copy has no dates. */
const dated = Object.entries(subjects)
  .filter(([subject]) => subject !== 'settings')
  .flatMap(([, some]) => Object.keys(some).filter(name => name !== 'reorderInbox'))

/** What a copy holds of a planner. */
function copiedIn(data: SyncData) {
  const copied = storedAs.filter(({ stored }) => isSyncedKey(stored)).map(({ key }) => [key, data[key]])
  // Keys outside a copy are set to their empty values, and facts with an empty state are dropped.
  // A removed record thus equals one that never existed.
  const facts = factsOf({ ...emptyPlanner, ...Object.fromEntries(copied) })
  const states = [...facts.keys()].map(name => [name, stateIn(facts, name)])
  return Object.fromEntries(states.filter(([, state]) => state !== ''))
}

it.each(ways)(
  'takes nothing from others over %s where somebody went back to before the restore',
  async (_, openTransport) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    async function endOf(
      [earlier, since, own, later]: [Done[], Done[], Done[], Done[]],
      presses: number,
      hasRestored: boolean,
    ) {
      const openDevice = openWorld(openTransport())
      const [laptop, desk, another] = [openDevice(), openDevice(), openDevice()]
      laptop.do(earlier)
      const backup = laptop.backUp()
      laptop.do(since)
      await laptop.sync()
      desk.do(own)
      // Without a restore on the desk, a third device that never syncs goes through the same
      // steps, so that clock and words keep pace.
      const restoring = hasRestored ? desk : another
      let copy = restoring.copy()
      restoring.restore(backup, true)
      restoring.do(later)
      for (let press = 0; press < presses; press++) {
        // Has to be taken before going back, as it is what the next press returns to. With three
        // presses the planner goes to the state before the restore, to the one after `later`, and
        // to the first again.
        const present = restoring.copy()
        restoring.goBack(copy, true)
        copy = present
      }
      await meet(desk, laptop)
      return copiedIn(laptop.data())
    }
    const histories = fc.tuple(historyOf(dated, 40), historyOf(dated, 30), historyOf(dated, 10), historyOf(dated, 10))
    // Three presses: back, forth and back again.
    const property = fc.asyncProperty(histories, fc.constantFrom(1, 3), async (histories, presses) => {
      expect(await endOf(histories, presses, true)).toEqual(await endOf(histories, presses, false))
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 100,
)

it.each(ways)(
  'brings all back over %s to whoever went back and returns',
  async (_, openTransport) => {
    vi.spyOn(console, 'warn').mockReturnValue()
    const histories = fc.tuple(historyOf(dated, 30), historyOf(dated, 10), historyOf(dated, 10))
    const property = fc.asyncProperty(histories, async ([earlier, since, later]) => {
      const openDevice = openWorld(openTransport())
      const [laptop, desk] = [openDevice(), openDevice()]
      desk.do(earlier)
      const backup = desk.backUp()
      desk.do(since)
      await meet(desk, laptop)
      const before = desk.copy()
      desk.restore(backup, false)
      desk.do(later)
      await meet(desk, laptop)
      // Taken after the meeting, so `end` is what both devices already share.
      const [present, end] = [desk.copy(), copiedIn(desk.data())]
      // Goes back to before the restore, then forth to the present. Each step is synced, so the
      // second has to win over the first on both devices.
      for (const copy of [before, present]) {
        desk.goBack(copy, false)
        await meet(desk, laptop)
      }
      expect([desk, laptop].map(device => copiedIn(device.data()))).toEqual([end, end])
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 100,
)

it(
  'brings all back to a sync server whose rows somebody has deleted who can not read them',
  async () => {
    for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
    // One server serves all runs, and a household of its own keeps each run apart.
    const server = await openQuickServer()
    const property = fc.asyncProperty(historyOf(dated, 30), async history => {
      const addDevice = await openHousehold(server)
      const devices: ReturnType<typeof addDevice>[] = []
      const openDevice = openWorld({
        writes: () => 0,
        connect(planner) {
          // The device reads the shared clock, not the real one.
          const device = addDevice(plannerSideOf(planner), () => new Date(planner.now()))
          devices.push(device)
          const page = device.openPage()
          return { noticeEdit() {}, sync: async () => void (await page.dbSyncCycle({ isAsked: true })) }
        },
      })
      const [desk, laptop] = [openDevice(), openDevice()]
      // Devices are listed in the order they were opened, so the first is the desk's.
      const [{ client, accountId, store }] = devices as [(typeof devices)[0]]
      desk.do([{ deed: 'planTask', choice: 0 }, ...history])
      await meet(desk, laptop)
      const [backup, end] = [desk.backUp(), copiedIn(desk.data())]
      const rows = server.store.prepare('select id from entities where account = ?').all(accountId)
      // With a time that no change can outrun.
      for (const { id } of rows) await client.deleteRow('tolvane', String(id), accountId, { deletedAt: 8.64e15 })
      // The laptop syncs first and loses its tasks to the deletions. This proves that they took
      // effect before the restore has to undo them.
      await meet(laptop, desk)
      expect(laptop.data().tasks).toEqual([])

      desk.restore(backup, false)
      // The marks, made from the backup's time, must be in the desk's store before the sync that
      // brings the rows back.
      for (const [key, text] of Object.entries(marksOfRestore(new Date(backup.madeAt)))) store.write(key, text)
      await meet(desk, laptop)
      expect([desk, laptop].map(device => copiedIn(device.data()))).toEqual([end, end])
    })
    // Closes the server also when a run has failed.
    await fc.assert(property, randomRuns(20)).finally(server.close)
  },
  30_000 + randomRuns(20).numRuns * 400,
)
