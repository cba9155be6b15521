/*
 * Checks that an encrypted file goes over to plain text only when a device has ended the
 * encryption, while the server brings old or invented texts, refusals and lost answers. The first
 * half plays named cases on devices with settings, the second random ones on the bare rounds of
 * `World`. Devices learn of one another only through the text on their shared server, so a sync
 * has to follow before a change can count. `server.fault` steps in before or after a request is
 * carried out.
 */
import fc from 'fast-check'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { randomRuns } from '../../lib/randomRuns.fixture'
import { createPlannerData } from '../payload/plannerData'
import { guardOf, makeSlices, memoryStore, sliceNamed } from '../payload/slices.fixture'
import { SyncError } from '../syncError'
import { clock, config, type Device, openDevice, Server } from '../webdav/devices.fixture'
import { createFileRounds } from '../webdav/fileRounds'
import type { SyncFileProvider } from '../webdav/providers'
import { setupEncryptionKey } from './fileKey'

// Whoever has the server can put any text in the place of the encrypted file, and refuse any.

const encrypted = { ...config, encryptionEnabled: true }
const passphrase = 'correct horse'
const isSealed = (text: string | null) => text?.startsWith('{"v":1,"enc"') === true
const madeUp = (watchwords: string[] = [], data = {}) =>
  JSON.stringify({ appId: 'tolvane', schemaVersion: 1, version: 2, watchwords, data })

beforeEach(() => {
  clock.now = new Date('2026-03-11T09:00:00Z')
  for (const level of ['error', 'info', 'warn'] as const) vi.spyOn(console, level).mockReturnValue()
})

describe('the encryption of a file that others follow', () => {
  /** A laptop that encrypts, and two devices whose own switches are off. */
  async function openThree(server: Server): Promise<[Device, Device, Device]> {
    const laptop = await openDevice(server, ['water the plants'])
    await begin(laptop)
    const others = [await openDevice(server), await openDevice(server)] as const
    // Without a passphrase the first sync can't open the laptop's file; only after `unlock` can
    // the second get as far as the first merge.
    for (const { sync } of others) {
      await sync.sync()
      await sync.unlock(passphrase)
      await sync.sync()
      await sync.answerFirstSync('merge')
    }
    return [laptop, ...others]
  }

  async function begin({ sync }: Device) {
    expect(await sync.saveSettings({ config: encrypted, passphrase })).toBeNull()
    await sync.sync()
  }
  const end = ({ sync }: Device) => sync.saveSettings({ config, passphrase: '' })

  /** Each writes something. Answers whether the server can't read it. */
  async function write(server: Server, ...devices: Device[]) {
    const answers: boolean[] = []
    for (const device of devices) {
      device.write({ id: crypto.randomUUID() })
      await device.sync.sync()
      // A device that failed to sync could leave the earlier text in place, and `answers` would
      // tell of that one instead.
      expect(device.view.failure).toBeNull()
      answers.push(isSealed(server.text))
    }
    return answers
  }

  it('does not end by a plain text that the server has made up, and what stands there is taken in', async () => {
    const server = new Server()
    const [, phone] = await openThree(server)
    const tasks = [{ id: 'theirs', title: 'theirs', lastModified: clock.now.toISOString() }]
    // The second text claims a watchword and brings a task: the word must not count, yet the task
    // is merged and goes back sealed.
    for (const text of [madeUp(), madeUp([''], { tasks })]) {
      server.put(text)
      await phone.sync.sync()
      expect([isSealed(server.text), phone.view.failure]).toEqual([true, null])
    }
    expect(phone.titles()).toEqual(['theirs', 'water the plants'])
  })

  it('ends and begins again for all, and lets the file rest', async () => {
    const server = new Server()
    const [laptop, phone, tablet] = await openThree(server)
    for (let time = 0; time < 2; time++) {
      expect(await end(laptop)).toBeNull()
      expect(await write(server, phone, tablet, laptop)).toEqual([false, false, false])
      await begin(laptop)
      expect(await write(server, phone, tablet, laptop)).toEqual([true, true, true])
    }
    // The laptop has written last, so the others fetch its text before requests are counted. After
    // that, one read each and no write means rest.
    for (const { sync } of [phone, tablet]) await sync.sync()
    server.requests = []
    for (const { sync } of [laptop, phone, tablet]) await sync.sync()
    expect(server.requests).toEqual(['read', 'read', 'read'])
  })

  it('does not end by texts of an earlier time, whichever are put back', async () => {
    const server = new Server()
    const [laptop, phone, tablet] = await openThree(server)
    const sealed = server.text
    await end(laptop)
    const plain = server.text
    // Only the phone takes part in the plain time. The tablet syncs again after the new beginning,
    // so both pasts are tried below.
    await phone.sync.sync()
    await begin(laptop)
    for (const { sync } of [phone, tablet]) await sync.sync()
    for (const text of [plain, sealed, plain]) {
      server.put(text)
      expect(await write(server, tablet, phone)).toEqual([true, true])
    }
  })

  it('begins again with a new word, also over an old text that was put back', async () => {
    const server = new Server()
    const [laptop, phone, tablet] = await openThree(server)
    const sealed = server.text
    await end(laptop)
    const plain = server.text
    for (const { sync } of [phone, tablet]) await sync.sync()
    // The phone begins on top of the first sealed text. Going on with the word in there would let
    // `plain`, which ended that encryption, end this one too.
    server.put(sealed)
    await begin(phone)
    await tablet.sync.sync()
    server.put(plain)
    expect(await write(server, tablet)).toEqual([true])
  })

  it.each(['PRECONDITION_FAILED', 'NETWORK_ERROR'] as const)(
    'does not end by a text that the server has kept, and claims to have refused: %s',
    async code => {
      const server = new Server()
      const [laptop, phone] = await openThree(server)
      const sealed = server.text
      const kept: (string | null)[] = []
      server.fault = (step, isDone) => {
        // Acts after the write is carried out: the plain text is noted, the sealed one put back
        // and the write reported as failed, though the server has seen the text.
        if (step === 'read' || !isDone) return undefined
        kept.push(server.text)
        server.put(sealed)
        return code
      }
      const ending = end(laptop)
      // `ending` isn't awaited yet, because the laptop waits on timers that are fired by hand
      // here. A refused write is tried three times, each leaving a plain text in `kept`; a network
      // error ends the attempt after one.
      await vi.waitFor(() => {
        for (const { action } of laptop.timers.splice(0)) action()
        expect(kept).toHaveLength(code === 'NETWORK_ERROR' ? 1 : 3)
      })
      expect(await ending).toBe(code)
      server.fault = () => undefined
      for (const { sync } of [laptop, phone]) await sync.sync()
      for (const text of kept) {
        expect(isSealed(text)).toBe(false)
        server.put(text)
        expect(await write(server, phone)).toEqual([true])
      }
    },
  )

  it('does not end by a version that knows no words, and gets its word back at once', async () => {
    const server = new Server()
    const [laptop, phone, tablet] = await openThree(server)
    // The key of the device that was opened last.
    const { decryptData, encryptData } = await import('./fileKey')
    // Drops the words but keeps the rest and the key, so the devices can open the file and miss
    // only their word.
    const { watchwords, ...file } = (await decryptData(JSON.parse(server.text ?? ''))) as { watchwords: string[] }
    server.put(JSON.stringify(await encryptData(file)))
    server.requests = []
    for (const { sync } of [phone, tablet, laptop]) await sync.sync()
    expect(server.requests).toEqual(['read', 'write', 'read', 'read'])
    server.put(madeUp())
    expect(await write(server, tablet)).toEqual([true])
  })

  it('begins again on a server whose answers get lost, and lets the file rest', async () => {
    const server = new Server()
    const laptop = await openDevice(server, ['water the plants'])
    await begin(laptop)
    await end(laptop)
    // Writes arrive, but their answers don't. The fault stays on for the last sync too, which has
    // to see by its read that its text stands there and needn't be sent again.
    server.fault = (_step, isDone) => (isDone ? 'NETWORK_ERROR' : undefined)
    await begin(laptop)
    server.requests = []
    expect(await laptop.sync.sync()).toBeNull()
    expect([server.requests, isSealed(server.text)]).toEqual([['read'], true])
  })

  it('does not end by settings that lead to another server and back', async () => {
    const server = new Server()
    const [, phone] = await openThree(server)
    // The empty change restores the first settings, so the phone comes back to the same file and
    // must still know that it is encrypted.
    for (const changes of [{ enabled: false, username: 'bob' }, {}])
      await phone.sync.saveSettings({ config: { ...config, ...changes }, passphrase: '' })
    expect(await write(server, phone)).toEqual([true])
  })
})

/** Three devices with one key, and a server that keeps each text that was ever sent to it. */
class World {
  server = new Server()
  sent: string[] = []
  private encrypting = new Set<number>()
  private planners = [0, 1, 2].map(device => {
    const [store, slices] = [memoryStore(), makeSlices()]
    const { write, ...provider } = this.server.provider(SyncError) as SyncFileProvider
    const takeIn = (step: () => void) => {
      step()
      return true
    }
    const rounds = createFileRounds({
      store,
      planner: { ...createPlannerData(slices, store), takeIn, guard: guardOf(store) },
      provider: () => ({
        ...provider,
        write: (config, text, condition) => {
          // Noted before the server decides, so refused texts can be put back later, too.
          this.sent.push(text)
          return write(config, text, condition)
        },
      }),
      deviceId: () => `device ${device}`,
      retentionDays: () => 30,
      now: () => clock.now,
      keepOdd: () => {},
      pause: async () => {},
      giveWay: async () => {},
      onWrite: () => {},
    })
    return { rounds, tasks: sliceNamed(slices, 'tasks') }
  })

  async sync(device: number, isPlain = false) {
    clock.now = new Date(clock.now.getTime() + 60_000)
    const encryptionEnabled = this.encrypting.has(device)
    await this.planners[device]?.rounds.run({ ...config, encryptionEnabled }, { firstSync: 'merge', isPlain })
  }

  /** All sync in turn until nothing is written any more. */
  async settle() {
    for (let turn = 1; turn <= 6; turn++) {
      // Counts attempts, refused ones included. If the first turn sends and the second doesn't,
      // the loop ends after two; six turns with a write in each count as an endless exchange.
      const before = this.sent.length
      for (const device of [0, 1, 2]) await this.sync(device)
      if (this.sent.length === before) return
    }
    throw new Error('The file never comes to rest.')
  }

  /** One of the texts that were sent, or another that the server has made up. */
  private putBack(old: number | null) {
    const { server, sent } = this
    // With 4 texts sent, an `old` of 6 gives 6 % 5 = 1, the second text, while 4 or 9 points past
    // the end and yields the made-up one. Null leaves the server's text alone.
    if (old !== null) server.put(sent[old % (sent.length + 1)] ?? madeUp(this.readable()))
  }

  async begin(device: number, old: number | null) {
    this.putBack(old)
    this.encrypting.add(device)
    await this.settle()
  }

  /** An old text may stand there, of which the others know more: then it takes a second time. */
  async end(device: number) {
    for (let time = 1; time <= 2; time++) {
      // The switch is on for the plain sync, so that the device ends an encryption of its own, and
      // off before all settle.
      this.encrypting.add(device)
      await this.sync(device, true)
      this.encrypting.delete(device)
      await this.settle()
      if (!isSealed(this.server.text)) return
    }
    throw new Error('The encryption never ends.')
  }

  /** The server has claimed to refuse what it has kept. */
  async failToEnd(device: number) {
    // The plain text is now among `sent`, where a later meeting may find it. The switch stays on,
    // so the next sync is to seal again.
    await this.meet({ device, old: null, fault: 'kept' }, true)
    await this.sync(device)
    await this.settle()
  }

  async meet({ device, old, fault }: Meeting, isPlain = false) {
    this.putBack(old)
    const { server } = this
    const tasks = this.planners[device]?.tasks
    const id = crypto.randomUUID()
    tasks?.take([...(tasks.now() as object[]), { id, title: id, lastModified: clock.now.toISOString() }])
    // Taken after `putBack` and before the sync, so that 'kept' restores what stood there when the
    // device came.
    const { text } = server
    server.fault = (step, isDone) => {
      // 'refused' acts while `isDone` is false, before the write. 'kept' and 'answer lost' act
      // once it is true, when the text has reached the server.
      if (step === 'read' || fault === 'none' || isDone === (fault === 'refused')) return undefined
      if (fault === 'kept') server.put(text)
      return fault === 'refused' ? 'PRECONDITION_FAILED' : 'NETWORK_ERROR'
    }
    await this.sync(device, isPlain).catch(() => {})
    server.fault = () => undefined
  }

  /** All words that the server could read. */
  private readable = () =>
    this.sent.filter(text => !isSealed(text)).flatMap(text => (JSON.parse(text).watchwords ?? []) as string[])
}

/**
 * One change and sync of a device, with what the server does meanwhile. 'refused' stores nothing;
 * 'kept' puts the former text back after storing the new one; 'answer lost' leaves the new one
 * there. All three report an error.
 */
interface Meeting {
  device: number
  old: number | null
  fault: 'none' | 'refused' | 'kept' | 'answer lost'
}

const runs = randomRuns(40)

it(
  'leaves it to the devices whether they encrypt, whatever the server puts back, keeps or refuses',
  async () => {
    await setupEncryptionKey(passphrase)
    const device = fc.nat(2)
    // 'none' stands twice, so 2 of 5 draws on average go undisturbed.
    const fault = fc.constantFrom<Meeting['fault']>('none', 'none', 'refused', 'kept', 'answer lost')
    const old = fc.option(fc.nat(), { freq: 2 })
    const meetings = fc.array(fc.record({ device, old, fault }), { maxLength: 12 })
    const time = fc.record({ device, old, failures: fc.nat(2), encrypted: meetings, plain: meetings })
    const property = fc.asyncProperty(fc.array(time, { minLength: 1, maxLength: 3 }), async times => {
      const world = new World()
      for (const { device, old, failures, encrypted, plain } of times) {
        await world.begin(device, old)
        for (let failure = 0; failure < failures; failure++) await world.failToEnd(device)
        // The failed endings may have sent plain texts, so only what follows is held to be sealed.
        const { length } = world.sent
        for (const meeting of encrypted) await world.meet(meeting)
        expect(world.sent.slice(length).filter(text => !isSealed(text))).toEqual([])
        await world.end(device)
        for (const meeting of plain) await world.meet(meeting)
        // A plain meeting may have put an old sealed text back, after which the file may be sealed
        // again; that has to end as well.
        await world.end(device)
      }
    })
    await fc.assert(property, runs)
  },
  30_000 + runs.numRuns * 500,
)
