/*
 * Runs whole sync cycles of simulated devices and checks their planners, their files and the
 * outcome of each round. A device has its own store, slices and place, and a folder carries the
 * file from place to place. Tests also set the text of a place by hand, to play a folder that
 * loses, swaps or delays files. A round gets the state that the last one returned, while the store
 * outlives a reload. Time moves only through pass, and one encryption key serves all devices of a
 * test.
 */
import 'fake-indexeddb/auto'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import type { DirectAccessBridge } from '../../platform/bridges'
import { seal, unseal } from '../../platform/secrets'
import type { DailyNotes, Task } from '../../tasks'
import {
  clearFileTierKey,
  decryptData,
  isEncryptedEnvelope,
  setSyncPassphrase,
  setupEncryptionKey,
} from '../crypto/fileKey'
import { createPlannerData } from '../payload/plannerData'
import { guardOf, makeSlices, memoryStore, sliceNamed } from '../payload/slices.fixture'
import type { SyncFile } from '../roundSteps'
import { forgetSharedFile, noteEdits } from '../sharedFile'
import { createDirectAccessTransport, type DirectAccessTransport } from './directAccess/transport'
import { Folder, ioOf, Place } from './folder.fixture'
import { runSnapshotSyncCycle } from './round'
import type { SnapshotIo, SnapshotState } from './snapshotFile'

const [second, minute, day] = [1000, 60_000, 86_400_000]
const clock = { now: new Date() }
/**
 * A new Date replaces the old one, so an instant handed out earlier does not move along with the
 * clock.
 */
const pass = (ms: number) => {
  clock.now = new Date(clock.now.getTime() + ms)
}

// The key lives outside the devices: without clearing it, a test could open files with the key of
// the one before.
beforeEach(async () => {
  clock.now = new Date('2026-03-11T09:00:00Z')
  await clearFileTierKey()
  for (const level of ['warn', 'error'] as const) vi.spyOn(console, level).mockReturnValue()
})

/**
 * hasUnsentEdits compares the time under this key with the last time the file held all. A test
 * that changes a slice directly has to write it too, or the change does not count as an edit.
 */
const localEditKey = 'dar-adarave-local-edit-at'

class Device {
  place = new Place()
  store = memoryStore()
  isOffline = false
  folder: Folder
  private slices = makeSlices()
  /**
   * Undefined before the first round and after reload, as in a page that was just opened.
   */
  private state?: SnapshotState
  io: SnapshotIo

  constructor(folder: Folder, name: string, ...ids: string[]) {
    // The step runs at once and the answer is true each time, so nothing that a round brings is
    // put off here.
    const takeIn = (step: () => void) => {
      step()
      return true
    }
    const planner = { ...createPlannerData(this.slices, this.store), takeIn, guard: guardOf(this.store) }
    this.io = ioOf(name, { store: this.store, planner, now: () => clock.now })
    this.folder = folder
    for (const id of ids) this.write(id)
  }

  slice = (name: string) => sliceNamed(this.slices, name)

  /** As its user adds a task or changes it. */
  write(id: string, fields: Partial<Task> = {}) {
    // The changed task moves to the end of the list. The given fields are spread last, so they can
    // replace even the title and the time.
    const others = (this.slice('tasks').now() as Task[]).filter(task => task.id !== id)
    this.slice('tasks').take([...others, { id, title: id, lastModified: clock.now.toISOString(), ...fields }])
    this.store.write(localEditKey, clock.now.toISOString())
  }

  /**
   * The record of deleted ids is replaced, not added to: a second call leaves only its own id
   * there. A test that deletes twice therefore runs a round in between.
   */
  delete(id: string) {
    this.slice('tasks').take((this.slice('tasks').now() as Task[]).filter(task => task.id !== id))
    this.store.write('dar-adarave-deleted-task-ids', JSON.stringify({ [id]: clock.now.toISOString() }))
    this.store.write(localEditKey, clock.now.toISOString())
  }

  writeNote(text: string) {
    // Has to be read ahead of take, since noteEdits gets the notes from before the edit as well as
    // those after it.
    const before = this.slice('dailyNotes').now() as DailyNotes
    const after = { ...before, '2026-03-11': { text, lastModified: clock.now.toISOString() } }
    noteEdits(this.store, { dailyNotes: before }, { dailyNotes: after })
    this.slice('dailyNotes').take(after)
    this.store.write(localEditKey, clock.now.toISOString())
  }

  note = () => (this.slice('dailyNotes').now() as Record<string, { text: string }>)['2026-03-11']?.text
  ids = () => (this.slice('tasks').now() as Task[]).map(({ id }) => id).sort()

  /**
   * Offline leaves out the folder on both sides of the cycle: the round sees what its own place
   * holds, and what it writes stays there. When the cycle throws, the old state is kept and
   * nothing is carried afterwards.
   */
  async round() {
    if (!this.isOffline) this.folder.carry(this.place)
    const { state, outcome } = await runSnapshotSyncCycle({
      transport: this.place.transport,
      io: this.io,
      state: this.state,
    })
    this.state = state
    if (!this.isOffline) this.folder.carry(this.place)
    return outcome
  }

  /**
   * The store, the slices and the place stay. What a round still knows after this cannot come from
   * the state.
   */
  reload() {
    this.state = undefined
  }

  /** What stands in the file on this device. */
  file = () => JSON.parse(this.place.text ?? 'null')
  fileIds = () =>
    this.file()
      .data.tasks.map(({ id }: Task) => id)
      .sort()
}

/** Two devices that share what both had. */
async function openPair(): Promise<[Device, Device]> {
  const folder = new Folder()
  const [laptop, phone] = [new Device(folder, 'a', 'water the plants'), new Device(folder, 'b', 'call mum')]
  // The laptop finds no file and starts one, the phone adds its task, and the laptop takes that in
  // with nothing left to send. After two rounds the laptop would still lack 'call mum'.
  expect(await laptop.round()).toMatchObject({ kind: 'seeded', wrote: true })
  expect(await phone.round()).toMatchObject({ kind: 'merged', applied: true, ownEdits: true, wrote: true })
  expect(await laptop.round()).toMatchObject({ kind: 'merged', applied: true, wrote: false })
  expect([laptop.ids(), phone.ids()]).toEqual(Array(2).fill(['call mum', 'water the plants']))
  // hasUnsentEdits asks for an edit later than the last meeting, not one of the same instant, so
  // time has to pass before a test goes on to edit.
  pass(minute)
  return [laptop, phone]
}

it('reads, merges and writes nothing again while all is the same', async () => {
  const [laptop, phone] = await openPair()
  for (const device of [laptop, phone]) {
    // Taken before the round, which could change both. Rest means that this very text is not
    // parsed again and that the count of writes stands still.
    const { text, writes } = device.place
    const parse = vi.spyOn(JSON, 'parse')
    await device.round()
    expect(parse.mock.calls.filter(([parsed]) => parsed === text)).toEqual([])
    expect(device.place.writes).toBe(writes)
    parse.mockRestore()
  }
})

it('writes nothing for another order alone', async () => {
  const [laptop] = await openPair()
  const file = laptop.file()
  file.data.tasks.reverse()
  laptop.place.text = JSON.stringify(file)
  // Offline keeps the folder from touching the reversed text, and the reload takes away what the
  // last round remembered of the file.
  laptop.isOffline = true
  laptop.reload()
  expect(await laptop.round()).toMatchObject({ kind: 'merged', wrote: false, deferred: false })
})

it('sends own edits at once, and those of others when it is its turn', async () => {
  const [laptop, phone] = await openPair()
  phone.write('buy milk')
  expect(await phone.round()).toMatchObject({ ownEdits: true, wrote: true })
  await laptop.round()
  pass(minute)

  // An older text has come back. Both miss the task there; none of them has just written it.
  const file = laptop.file()
  // Only the data lose the task. The counts of writes in the file stay, so by them no write is
  // missing.
  file.data.tasks = file.data.tasks.filter(({ id }: Task) => id !== 'buy milk')
  for (const { place } of [laptop, phone]) place.text = JSON.stringify(file)
  laptop.isOffline = phone.isOffline = true
  const bothRounds = async () => [await laptop.round(), await phone.round()]
  const waits = { deferred: true, wrote: false }
  expect(await bothRounds()).toMatchObject([waits, waits])
  // Also while the page is closed.
  for (const device of [laptop, phone]) device.reload()
  // The wait goes on from the rounds before the reload. After 90 s the laptop's turn has come,
  // after 150 s in all the phone's. Being offline, each puts the task back into its own place.
  pass(90 * second)
  expect(await bothRounds()).toMatchObject([{ wrote: true }, waits])
  pass(60 * second)
  expect(await bothRounds()).toMatchObject([{ wrote: false, deferred: false }, { wrote: true }])
})

it('sends an edit whose write was held back at the next start', async () => {
  const [laptop] = await openPair()
  laptop.write('one')
  await laptop.round()
  pass(second)
  laptop.write('two')
  // One second after 'one' was stored the next write is held back, which is neither a write nor a
  // failure. The time of the edit is in the store, so after the reload the round still counts it
  // as the user's own.
  expect(await laptop.round()).toMatchObject({ ownEdits: true, wrote: false, writeFailed: false })
  laptop.reload()
  pass(day)
  expect(await laptop.round()).toMatchObject({ ownEdits: true, wrote: true })
  expect(laptop.fileIds()).toContain('two')
})

it('takes in what has come while it slept before a write', async () => {
  const [laptop, phone] = await openPair()
  laptop.write('typed before the nap')
  const { reads } = laptop.place
  laptop.place.beforeRead = async count => {
    // Acts only at the read with this number, so an earlier one in the same round still finds the
    // old file. The three hours and the phone's write thus fall between looking at the file and
    // writing it.
    if (count !== reads + 2) return
    pass(3 * 60 * minute)
    phone.write('written meanwhile')
    await phone.round()
    // Text and version go together, as if the folder had delivered the phone's file during the
    // nap. Writing the result of the first read would drop 'written meanwhile'.
    laptop.place.text = phone.place.text
    laptop.place.version = phone.place.version
  }
  expect(await laptop.round()).toMatchObject({ wrote: true })
  await phone.round()
  const all = ['call mum', 'typed before the nap', 'water the plants', 'written meanwhile']
  expect([laptop.fileIds(), phone.ids()]).toEqual([all, all])
})

it('tells a write that the folder has refused, and tries again', async () => {
  const [laptop] = await openPair()
  laptop.write('one')
  // The file isn't stored and the device hears of no success. The edit stays unsent, so the round
  // 15 s later writes it without a new edit.
  laptop.place.fate = { stored: 0, isHeard: false }
  expect(await laptop.round()).toMatchObject({ wrote: false, writeFailed: true })
  laptop.place.fate = { stored: 1, isHeard: true }
  pass(15 * second)
  expect(await laptop.round()).toMatchObject({ wrote: true })
})

it('writes nothing for what has to stay on this device', async () => {
  const [laptop] = await openPair()
  // Habit logs are cut from what goes out. The edit is marked as the user's, yet the file would
  // gain nothing by a write, so none is made or put off.
  laptop.io.outgoing = ({ habitLogs, ...data }) => data
  laptop.slice('habitLogs').take({ '2026-03-11': { steps: 9000 } })
  laptop.store.write(localEditKey, clock.now.toISOString())
  expect(await laptop.round()).toMatchObject({ kind: 'merged', wrote: false, deferred: false })
  laptop.io.outgoing = data => data
  laptop.reload()
  // Now the same log belongs to what goes out and the file lacks it. The round puts the write off
  // instead of sending it at once.
  expect(await laptop.round()).toMatchObject({ deferred: true })
})

it('sends what was typed on a device that has no room for the news of others', async () => {
  const [laptop, phone] = await openPair()
  laptop.write('from the laptop')
  await laptop.round()
  phone.write('from the phone')
  const { applyEngineData } = phone.io.planner
  // Taking in the merged data fails, as in a browser whose storage is full. The round rejects, but
  // the file must get the phone's task all the same.
  phone.io.planner.applyEngineData = () => {
    throw new DOMException('No room', 'QuotaExceededError')
  }
  for (let turn = 0; turn < 2; turn++) await expect(phone.round()).rejects.toThrow('No room')
  const all = ['call mum', 'from the laptop', 'from the phone', 'water the plants']
  expect(phone.fileIds()).toEqual(all)
  // The file is ahead of the planner here. Once there is room again, one ordinary round brings the
  // phone level with it.
  expect(phone.ids()).not.toContain('from the laptop')
  phone.io.planner.applyEngineData = applyEngineData
  await phone.round()
  expect(phone.ids()).toEqual(all)
})

describe('a file that is not there', () => {
  it.each([
    ['missing', null, 'missing-grace'],
    ['cut off', '{"version":2,"data":{"tas', 'unparseable'],
  ])('comes back after ten minutes, however short the page is open: %s', async (_, text, reason) => {
    const [laptop] = await openPair()
    laptop.isOffline = true
    laptop.place.text = text
    expect(await laptop.round()).toEqual({ kind: 'skipped', reason })
    // Each reload drops the state, so the start of the wait has to come from the store. At 0 and 9
    // minutes the file is left alone; at 10 it is written from the planner.
    laptop.reload()
    pass(9 * minute)
    expect(await laptop.round()).toEqual({ kind: 'skipped', reason })
    laptop.reload()
    pass(minute)
    expect(await laptop.round()).toMatchObject({ kind: 'seeded', wrote: true })
    expect(laptop.fileIds()).toEqual(laptop.ids())
  })

  it('is waited for anew after it was back', async () => {
    const [laptop] = await openPair()
    laptop.isOffline = true
    const { text } = laptop.place
    // The file is gone at 0 minutes, back at 20 and gone again at 40. The last look is still
    // skipped, though 40 minutes have passed since the first: the meeting in between has ended the
    // old wait.
    for (const found of [null, text, null]) {
      laptop.place.text = found
      expect(await laptop.round()).toMatchObject({ kind: found ? 'merged' : 'skipped' })
      pass(20 * minute)
    }
  })

  // None of these is a file of the planner, even where the JSON is broken or of another shape.
  // Unlike the cut-off file above, they are not replaced when time passes: three rounds, each a
  // day apart, reject and leave the text alone.
  it.each(['{\\rtf1 Dear Ada', '[1, 2]', '{"title":"Shopping"}', '{"appId":"other","data":{}}'])(
    'leaves what belongs to somebody else as it is: %s',
    async text => {
      const laptop = new Device(new Folder(), 'a', 'call mum')
      laptop.isOffline = true
      laptop.place.text = text
      for (let turn = 0; turn < 3; turn++) {
        await expect(laptop.round()).rejects.toMatchObject({ code: 'APP_ID_MISMATCH' })
        pass(day)
      }
      expect(laptop.place.text).toBe(text)
    },
  )

  it.each([
    ['{"downloading":true}', { kind: 'skipped', reason: 'downloading' }],
    ['{"error":"offline"}', { kind: 'error', reason: 'unavailable', error: 'offline' }],
  ])('is no reason to write while it is on its way: %s', async (text, outcome) => {
    const [laptop] = await openPair()
    laptop.isOffline = true
    laptop.place.text = text
    // Two days go by between the first look and the last, far more than the ten minutes after
    // which a missing file is replaced. An answer like these starts no such wait.
    for (let turn = 0; turn < 3; turn++) {
      expect(await laptop.round()).toEqual(outcome)
      pass(day)
    }
    expect(laptop.place.text).toBe(text)
  })
})

it('asks before an empty device takes over the plans of others', async () => {
  const folder = new Folder()
  await new Device(folder, 'a', 'call mum', 'buy milk').round()
  const phone = new Device(folder, 'b')
  phone.place.transport.firstRunDecided = () => false
  // The clock has not moved, so the latest change in the file bears the present instant. Both
  // tasks count, and neither is in the inbox.
  const info = { taskCount: 2, inboxCount: 0, lastModified: clock.now.toISOString() }
  expect(await phone.round()).toEqual({ kind: 'prompted', info })
  expect(phone.ids()).toEqual([])
  phone.place.transport.firstRunDecided = () => true
  await phone.round()
  expect(phone.ids()).toEqual(['buy milk', 'call mum'])
})

it('asks nobody who has deleted the last task', async () => {
  const [laptop, phone] = await openPair()
  phone.place.transport.firstRunDecided = () => false
  // After the second turn the phone is as empty as a new device, and the first run is undecided
  // too. It still merges instead of asking, because it has met this file before.
  for (const id of ['call mum', 'water the plants']) {
    phone.delete(id)
    expect(await phone.round()).toMatchObject({ kind: 'merged', wrote: true })
    pass(minute)
  }
  await laptop.round()
  expect(laptop.ids()).toEqual([])
})

it('lets no empty planner take the place of a file that is on its way', async () => {
  const folder = new Folder(false)
  await new Device(folder, 'a', 'call mum').round()
  const phone = new Device(folder, 'b')
  phone.isOffline = true
  // The phone has neither a file nor plans of its own. Anything it wrote now would be an empty
  // planner beside the file that holds 'call mum', so the count of writes has to stay at zero.
  for (let look = 0; look < 3; look++) {
    await phone.round()
    pass(minute)
  }
  expect(phone.place.writes).toBe(0)
  phone.isOffline = false
  await phone.round()
  expect(phone.ids()).toEqual(['call mum'])
})

describe('what was planned long ago', () => {
  it('stays when others have begun the folder anew', async () => {
    const [laptop] = await openPair()
    pass(100 * day)
    laptop.folder = new Folder()
    laptop.place = new Place()
    // The new file counts writes of c alone, so those of a and b are missing from it. Whichever of
    // the two wrote last, mergeOptionsFor then gives a null boundary and no bases, and old tasks
    // that the file lacks are not taken as deleted.
    await new Device(laptop.folder, 'c', 'plan of another year').round()
    await laptop.round()
    expect(laptop.ids()).toEqual(['call mum', 'plan of another year', 'water the plants'])
    expect(laptop.fileIds()).toEqual(laptop.ids())
  })

  it('stays when the folder had thrown away the write that held it', async () => {
    const [laptop, phone] = await openPair()
    phone.isOffline = true
    phone.write('written offline')
    await phone.round()
    laptop.write('written at home')
    await laptop.round()
    // The laptop's file replaces the phone's, which held 'written offline'. It counts one write of
    // b less than the phone has made, and by that the phone can tell a lost write from a deletion,
    // even 100 days later.
    phone.place.text = laptop.place.text
    phone.reload()
    pass(100 * day)
    laptop.write('written later')
    await laptop.round()
    phone.place.text = laptop.place.text
    await phone.round()
    expect(phone.ids()).toContain('written offline')
  })

  it('goes when it was deleted elsewhere meanwhile', async () => {
    const [laptop, phone] = await openPair()
    // The phone looks at the file again two days after 'call mum' was last changed, so the task is
    // clearly older than their last meeting.
    pass(2 * day)
    await phone.round()
    laptop.delete('call mum')
    await laptop.round()
    pass(100 * day)
    laptop.write('written later')
    await laptop.round()
    // The record of the deletion has run out by now. The phone must conclude it from the file: all
    // writes that it knows of are in there, so an old task that is missing was deleted.
    expect(laptop.file().data.deletedTaskIds).toEqual({})
    await phone.round()
    expect(phone.ids()).toEqual(['water the plants', 'written later'])
  })
})

it('keeps the words of both when the folder has thrown away one of two notes', async () => {
  const [laptop, phone] = await openPair()
  laptop.writeNote('Rain')
  await laptop.round()
  await phone.round()
  pass(minute)
  // Both notes grow from 'Rain'. Measured against that, each side has added a line. Measured
  // against the phone's own lost text, the phone's line would look as if the laptop had deleted
  // it.
  phone.writeNote('Rain\nfrom the phone')
  phone.isOffline = true
  await phone.round()
  pass(minute)
  laptop.writeNote('Rain\nfrom the laptop')
  await laptop.round()
  phone.place.text = laptop.place.text
  phone.place.version = laptop.place.version
  // The phone's copy was replaced, so its place must not offer the folder a write any more when it
  // is online again.
  phone.place.isWritten = false
  phone.isOffline = false
  await phone.round()
  expect(phone.note()).toContain('from the phone')
  expect(phone.note()).toContain('from the laptop')
})

it('leaves lines deleted that others have deleted while the folder has thrown away a write', async () => {
  const [laptop, phone] = await openPair()
  laptop.writeNote('Rain\nTea with Ann\nGym')
  await laptop.round()
  await phone.round()
  pass(minute)
  phone.isOffline = true
  phone.write('written offline')
  await phone.round()
  // The deletion of a line and the loss of the phone's write come together. Keeping the task must
  // not bring back 'Tea with Ann', which both had before.
  laptop.writeNote('Rain\nGym')
  await laptop.round()
  // The laptop runs no further round, so the same file without the phone's task comes back a
  // second time. The phone has to repair the loss again, now starting from a note that is already
  // shortened.
  for (let turn = 0; turn < 2; turn++) {
    pass(minute)
    phone.place.text = laptop.place.text
    await phone.round()
    expect([phone.note(), phone.file().data.dailyNotes['2026-03-11'].text]).toEqual(Array(2).fill('Rain\nGym'))
    expect(phone.fileIds()).toContain('written offline')
  }
})

describe('an encrypted file', () => {
  const isEncrypted = ({ place }: Device) => isEncryptedEnvelope(JSON.parse(place.text ?? 'null'))

  /** One wants encryption, the other only follows. */
  async function openEncryptedPair() {
    // One key serves both devices. What differs is the switch: just the laptop's place asks for
    // encryption, and the phone learns of it from the file.
    await setupEncryptionKey('open sesame')
    const [laptop, phone] = await openPair()
    laptop.place.encrypts = true
    laptop.write('secret')
    await laptop.round()
    expect(isEncrypted(laptop)).toBe(true)
    await phone.round()
    expect(phone.ids()).toContain('secret')
    pass(minute)
    return [laptop, phone] as const
  }

  it('is written and put back encrypted also by who only follows', async () => {
    const [, phone] = await openEncryptedPair()
    phone.write('another secret')
    expect(await phone.round()).toMatchObject({ wrote: true })
    expect(isEncrypted(phone)).toBe(true)
    phone.isOffline = true
    phone.place.text = null
    await phone.round()
    // The ten minutes are over, so only the key stands in the way. Without it the place stays
    // empty rather than getting a plain file; with it the next round writes at once.
    pass(10 * minute)
    await clearFileTierKey()
    expect(await phone.round()).toEqual({ kind: 'skipped', reason: 'key-needed' })
    expect(phone.place.text).toBeNull()
    await setupEncryptionKey('open sesame')
    expect(await phone.round()).toMatchObject({ kind: 'seeded', wrote: true })
    expect(isEncrypted(phone)).toBe(true)
  })

  // The boolean tells whether the file that the phone starts next is encrypted. Choosing a folder,
  // once or twice, carries encryption over; turning the switch off before the first round, or
  // disconnecting, ends it.
  it.each<[string, boolean, (folder: DirectAccessTransport) => unknown]>([
    ['another folder', true, ({ pickFolder }) => pickFolder()],
    [
      'one that was chosen after a wrong one',
      true,
      async ({ pickFolder }) => {
        await pickFolder()
        await pickFolder()
      },
    ],
    [
      'one before whose first sync the switch was turned off',
      false,
      async ({ pickFolder, setEncryptsWrites }) => {
        await pickFolder()
        setEncryptsWrites(false)
      },
    ],
    ['one that is chosen after the last was disconnected', false, ({ disconnect }) => disconnect()],
  ])('is followed by one of its kind in %s: %s', async (_, isNextEncrypted, turn) => {
    const [, phone] = await openEncryptedPair()
    const pick = async () => ({ configured: true, reachable: true })
    const bridge = { restore: pick, pick, disconnect: pick } as unknown as DirectAccessBridge
    // The transport works on the phone's own store, so what a step notes there is what the next
    // round finds. The round itself still goes through phone.place.
    const parts = { bridge: () => bridge, store: phone.store, underLock: <T>(work: () => Promise<T>) => work() }
    await turn(createDirectAccessTransport(parts))
    phone.isOffline = true
    phone.place.text = null
    // No time has passed since the file went, yet it is written at once. The ten-minute wait
    // belongs to a folder that the device already knows.
    expect(await phone.round()).toMatchObject({ kind: 'seeded', wrote: true })
    expect(isEncrypted(phone)).toBe(isNextEncrypted)
  })

  it('stays as it is without its passphrase, and tells what has to open', async () => {
    const [laptop] = await openEncryptedPair()
    const { text } = laptop.place
    const tablet = new Device(laptop.folder, 'c', 'plan')
    // Both attempts end the same way, and a day after the first the file is still not treated as
    // missing. Only a passphrase that opens it lets the tablet merge its plan.
    for (const passphrase of ['', 'open barley']) {
      await clearFileTierKey()
      setSyncPassphrase(passphrase)
      const locked = JSON.parse(text ?? '')
      const outcome = { kind: 'skipped', reason: 'encrypted-unreadable', needsKey: true, locked }
      expect(await tablet.round()).toEqual(outcome)
      pass(day)
    }
    expect(tablet.place.text).toBe(text)
    setSyncPassphrase('open sesame')
    expect(await tablet.round()).toMatchObject({ kind: 'merged', wrote: true })
    expect(isEncrypted(tablet)).toBe(true)
  })

  it('that is damaged counts as missing', async () => {
    const [, phone] = await openEncryptedPair()
    phone.isOffline = true
    const envelope = phone.file()
    const middle = envelope.data.length >> 1
    // Eight characters make way for eight others, so the text keeps its length and the envelope
    // still parses. The key is there, so no key is asked for, and the file is replaced after the
    // usual ten minutes.
    envelope.data = `${envelope.data.slice(0, middle)}AAAAAAAA${envelope.data.slice(middle + 8)}`
    phone.place.text = JSON.stringify(envelope)
    expect(await phone.round()).toMatchObject({ reason: 'encrypted-unreadable', needsKey: false })
    pass(10 * minute)
    expect(await phone.round()).toMatchObject({ kind: 'seeded', wrote: true })
    expect(isEncrypted(phone)).toBe(true)
  })

  it('becomes a plain one for all that follow once it was decrypted', async () => {
    const [laptop, phone] = await openEncryptedPair()
    laptop.place.encrypts = false
    phone.isOffline = true
    // A file that comes from decrypting the shared one ends encryption for the phone, though the
    // phone still has the key.
    phone.place.text = JSON.stringify(await decryptData(phone.file()))
    phone.write('no secret')
    expect(await phone.round()).toMatchObject({ wrote: true })
    expect(isEncrypted(phone)).toBe(false)
  })

  it('stays encrypted when somebody puts a plain or an old one in its place, until a device ends that', async () => {
    const [laptop, phone] = await openEncryptedPair()
    const tablet = new Device(laptop.folder, 'c')
    const all = [laptop, phone, tablet]
    const put = (text: string | null) => {
      for (const { place } of all) place.text = text
      // The laptop's place is marked as written so that the folder takes the text over from it and
      // hands it on, instead of carrying an older one back.
      laptop.folder.carry(Object.assign(laptop.place, { isWritten: true }))
    }
    /** All look at the file, and wait for their turns. */
    const meet = async () => {
      // Four turns of ten minutes outlast the waits for a missing file and for a device's turn, so
      // the answers show where the devices have settled.
      for (let turn = 0; turn < 4; turn++) {
        for (const device of all) await device.round()
        pass(10 * minute)
      }
      expect(laptop.ids()).toEqual(['call mum', 'secret', 'water the plants'])
      return all.map(isEncrypted)
    }
    /** As a device does that removes the encryption. */
    const end = async () => {
      put(JSON.stringify(await decryptData(laptop.file())))
      return laptop.place.text
    }

    // From here on, nobody's own switch is on.
    laptop.place.encrypts = false
    await meet()
    // This one counts no writes and holds no tasks. It neither ends the encryption nor empties the
    // planners: meet still expects all three tasks.
    put(JSON.stringify({ appId: 'tolvane', schemaVersion: 1, version: 2, data: {} }))
    expect(await meet()).toEqual([true, true, true])
    const sealed = laptop.place.text
    const plain = await end()
    expect(await meet()).toEqual([false, false, false])

    laptop.place.encrypts = true
    // The id exists already, so the task is changed and not added, and the list in meet stays
    // right. With the switch on, this write begins encryption anew.
    laptop.write('secret')
    await meet()
    laptop.place.encrypts = false
    // The plain text is from the first ending and the sealed one from before it. Encryption has
    // begun again since, so an ending that is older than this beginning no longer counts.
    for (const text of [plain, sealed, plain]) {
      put(text)
      expect(await meet()).toEqual([true, true, true])
    }
    const { writes } = laptop.place
    // A further 40 minutes without one more write show that the devices agree, and don't replace
    // each other's files in turn.
    await meet()
    expect(laptop.place.writes).toBe(writes)
    await end()
    expect(await meet()).toEqual([false, false, false])
  })

  it('rests in a folder that never tells what it has stored, also where encryption has begun again', async () => {
    const [laptop] = await openEncryptedPair()
    laptop.place.text = JSON.stringify(await decryptData(laptop.file()))
    laptop.isOffline = true
    // The laptop meets the decrypted file while its own switch is still on, so encryption ends and
    // begins again on the same device.
    await laptop.round()
    pass(minute)
    // The text is stored, but the device hears nothing of it and reports a failure. Later rounds
    // have to see from the file itself that the edit is there, or they would write it again every
    // time.
    laptop.place.fate = { stored: 1, isHeard: false }
    laptop.write('another secret')
    expect(await laptop.round()).toMatchObject({ writeFailed: true })
    for (let turn = 0; turn < 3; turn++) {
      pass(2 * minute)
      expect(await laptop.round()).toMatchObject({ wrote: false, writeFailed: false })
    }
  })

  it('becomes a plain one also for who has never had the key', async () => {
    const [laptop, phone] = await openPair()
    await setupEncryptionKey('open sesame')
    laptop.place.encrypts = true
    laptop.write('secret')
    await laptop.round()
    // Decrypted while the key is still there, since the next line clears it for both devices.
    const plain = JSON.stringify(await decryptData(laptop.file()))
    await clearFileTierKey()
    expect(await phone.round()).toMatchObject({ reason: 'encrypted-unreadable', needsKey: true })
    phone.isOffline = true
    phone.place.text = plain
    phone.write('no secret')
    expect(await phone.round()).toMatchObject({ keyNeeded: false, wrote: true })
    expect(phone.fileIds()).toContain('no secret')
  })

  it('alone has logins to calendars', async () => {
    const [laptop, phone] = await openPair()
    const entry = (login = {}) => ({ ann: { icsCalendars: [{ id: 'school', ...login }], updatedAt: '2026-03-11' } })
    const configOf = (device: Device) => device.slice('calendarConfigByUser').now()
    const login = { username: 'ann', password: await seal('secret'), passwordHost: 'school.example' }
    laptop.slice('calendarConfigByUser').take(entry(login))
    laptop.write('feed the cat')
    await laptop.round()
    // A plain file gets the calendar without user name, password and host. The laptop keeps its
    // login even after reading the file that lacks it.
    expect(laptop.file().data.calendarConfigByUser).toEqual(entry())
    await phone.round()
    expect([configOf(laptop), configOf(phone)]).toEqual([entry(login), entry()])

    await setupEncryptionKey('open sesame')
    laptop.place.encrypts = true
    pass(minute)
    laptop.write('secret')
    await laptop.round()
    const { data } = (await decryptData(laptop.file())) as SyncFile
    // Inside the encrypted file the password stands unsealed. The phone seals it again when it
    // takes it in, so its slice doesn't show the word, while unseal gives it back.
    expect(data.calendarConfigByUser).toEqual(entry({ ...login, password: 'secret' }))
    await phone.round()
    const taken = configOf(phone) as ReturnType<typeof entry>
    expect(JSON.stringify(taken)).not.toContain('secret')
    expect(await unseal((taken.ann.icsCalendars[0] as typeof login & { id: string }).password)).toBe('secret')
  })

  it('that is wanted without a key leaves the plain one alone, and still reads it', async () => {
    const [laptop, phone] = await openPair()
    phone.write('from the phone')
    await phone.round()
    laptop.place.encrypts = true
    laptop.write('secret')
    const { writes } = laptop.place
    // Reading a plain file needs no key, so the phone's task is taken in. The laptop's own edit
    // waits: writing it plain would go against the switch.
    expect(await laptop.round()).toMatchObject({ kind: 'merged', applied: true, keyNeeded: true, wrote: false })
    expect(laptop.place.writes).toBe(writes)
  })
})

it('begins anew with a folder after the last one was forgotten', async () => {
  const [laptop] = await openPair()
  // Forgetting the place also drops what the store knew of the file. An empty place is then filled
  // at once, without the ten minutes that a known file gets.
  forgetSharedFile(laptop.store, laptop.place.transport.lastSyncedKey)
  laptop.isOffline = true
  laptop.place.text = null
  expect(await laptop.round()).toMatchObject({ kind: 'seeded', wrote: true })
})
