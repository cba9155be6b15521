// @vitest-environment happy-dom
import 'fake-indexeddb/auto'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { webdavFiles } from '../../../tests/webdavServer'
import { importRootKey, randomBytes } from '../../lib/sealing'
import { newIntentEventId } from '../event/eventIds'
import { buildIntentEvent } from '../event/schemas'
import { encryptIntentEnvelope } from '../event/sealedEvents'
import { openWebdavFolder } from '../folders/webdavFolder'
import { defaultIntentConfig } from '../intentConfig'
import { type IntentsKey, keyForSaltOf } from '../keys/intentKeys'
import { eventFiles } from './eventFiles'
import { receiveAll } from './receiveAll'
import { giveUpEarly } from './receiveEvent'
import { openReceiver } from './receiver.fixture'

const minute = 60_000
const day = 24 * 60 * minute

let now: number
let server: ReturnType<typeof webdavFiles>

const folderPath = '/ZELVO/events/'
/**
 * Built anew on each call, because the server, and with it the login, is replaced before each
 * test.
 */
const configOf = () => ({ ...defaultIntentConfig, ...server.user, webdavUrl: 'https://dav.example' })

beforeEach(async () => {
  // Months count from 0, so this is 12 March 2026, 09:00 UTC. The clock stands still until a test
  // moves it.
  now = Date.UTC(2026, 2, 12, 9)
  server = webdavFiles()
  vi.stubGlobal('DesktopShellBridge', { proxyFetch: server.proxyFetch })
  vi.stubGlobal('navigator', {})
  vi.spyOn(console, 'warn').mockReturnValue()
  // Makes the folder.
  await openWebdavFolder(configOf()).put('notes.txt', '')
})

const key: IntentsKey = { id: 'right', place: '', key: await importRootKey(randomBytes(32)) }

/** The last bits of a salt say nothing: it can be written in other ways. */
const spellings: Record<string, string> = { A: 'B==', Q: 'R==', g: 'h==', w: 'x==' }

const put = (name: string, text: string) => server.files.set(folderPath + name, { text, version: 0, writtenAt: 0 })

/** An event that was made that long ago. */
async function send(action: string, payload: unknown, { ago = 0, isSealed = false } = {}): Promise<string> {
  // The id and emitted_at come from the same time, so `ago` decides both the event's turn in
  // receiveAll and whether it is too old. A negative one puts it in the future.
  const emittedAt = new Date(now - ago)
  const draft = { action, payload, emittedBy: 'app.lifezelvo', emittedAt, eventId: newIntentEventId(emittedAt) }
  const event = isSealed ? await encryptIntentEnvelope(draft, keyForSaltOf(key.key)) : buildIntentEvent(draft)
  put(`${draft.eventId}.json`, JSON.stringify(event))
  return draft.eventId
}

function openDevice() {
  const device = Object.assign(
    openReceiver(() => now),
    {
      key: null as IntentsKey | null,
      look() {
        // loadKey reads device.key at each look, so a test can change the key between two looks.
        // As the bound is null, whatever the first look lists counts as old.
        const source = { ...eventFiles(openWebdavFolder(configOf()), 30 * day, null), loadKey: async () => device.key }
        // Emptied here, so a test sees the requests of the latest look only.
        server.log = []
        return receiveAll(source, device.world)
      },
    },
  )
  return device
}

/** One that has looked into the folder when it was empty. */
async function openWatcher() {
  const device = openDevice()
  // This stores an empty list of old events for the folder. What is sent later is then new, and a
  // completion may tick its task.
  await device.look()
  return device
}

it('takes a task once, and asks a folder without news once', async () => {
  const device = await openWatcher()
  await send('create', { title: 'Milk' })
  await device.look()
  await device.look()
  // The last look lists the folder but reads no file, since the event is marked by then: one
  // PROPFIND and no GET.
  expect([device.titles(), device.log, server.log]).toEqual([['Milk'], ['Milk'], ['PROPFIND 207']])
})

it('takes what arrives late', async () => {
  const device = await openWatcher()
  await send('create', { title: 'Milk' })
  await device.look()
  // Its id sorts before that of Milk, which is handled already. It is still taken, because
  // receiveAll asks for each id whether it is marked, not how far it has come.
  await send('create', { title: 'Made on a train' }, { ago: 3 * 60 * minute })
  await device.look()
  expect(device.titles()).toEqual(['Milk', 'Made on a train'])
})

it('loses nothing to an hour of failures', async () => {
  const device = await openWatcher()
  // One and Two give (3 - 3) * 1000 = 0, but Three gives (3 - 5) * 1000 = -2000, so it is made two
  // seconds after them and comes last.
  for (const title of ['One', 'Two', 'Three']) await send('create', { title }, { ago: (3 - title.length) * 1000 })
  server.faultOf = method => (method === 'GET' ? { status: 503 } : undefined)
  for (let time = 0; time < 60; time += 2) {
    now += 2 * minute
    await device.look()
    // The first event alone is tried in passes 1 to 5, then rests, and the second is tried in
    // passes 6 to 10. Later one whose rest is over can be tried beside the one that now blocks,
    // which makes two.
    expect(server.log.filter(call => call.startsWith('GET')).length).toBeLessThan(3)
  }
  server.faultOf = () => undefined
  // A rest ends when its 15 minutes are full, so even an event that failed in the very last pass
  // is tried again.
  now += 15 * minute
  await device.look()
  expect(device.titles().sort()).toEqual(['One', 'Three', 'Two'])
})

it('is held up by a file that can never be read for a few passes only', async () => {
  const device = await openWatcher()
  const broken = await send('create', { title: 'Broken' }, { ago: minute })
  await send('create', { title: 'Sound' })
  const { answer } = server
  server.answer = call => (call.path.includes(broken) ? Promise.resolve({ status: 500 }) : answer(call))
  for (let pass = 0; pass < 5; pass++) await device.look()
  expect(device.titles()).toEqual([])
  // Each of the five passes ended at the broken file, the fifth too, as 5 > 5 is false. Now it has
  // five failures and rests, so this pass steps over it without reading it.
  await device.look()
  expect(device.titles()).toEqual(['Sound'])
})

it.each([
  ['is cut off', '{"schema_version":1,"ev', 'parse_error'],
  ['has an unknown field', JSON.stringify({ schema_version: 1, surprise: true }), 'parse_error'],
  ['is far too long', `"${'x'.repeat(10_000_000)}"`, 'parse_error'],
])('says once that a file %s, and goes on', async (_, text, error) => {
  const device = await openWatcher()
  // Made an hour before Milk, so the bad file comes first and has to let Milk pass.
  put('20260312T080000Z-abcdef.json', text)
  await send('create', { title: 'Milk' })
  for (let pass = 0; pass < 3; pass++) await device.look()
  // One line for three passes: a broken read is logged at its first failure only, and a file that
  // parsing refuses is noted in inVain and not read again.
  expect([device.titles(), device.log]).toEqual([['Milk'], [error, 'Milk']])
})

it('reads a file whose sender had broken off, once it is whole', async () => {
  const device = await openWatcher()
  const id = await send('create', { title: 'Milk' })
  const path = `${folderPath}${id}.json`
  const whole = server.files.get(path)?.text ?? ''
  put(`${id}.json`, whole.slice(0, 50))
  await device.look()
  // One failure is fewer than the five that make an event rest, so the same id is read again at
  // the next look.
  put(`${id}.json`, whole)
  await device.look()
  expect(device.titles()).toEqual(['Milk'])
})

it('takes no other page for a folder without files', async () => {
  const device = await openWatcher()
  await send('create', { title: 'Milk' })
  server.faultOf = () => 'login page'
  // receiveAll lists before it does anything else and passes the error on. Nothing is marked, and
  // the next look still finds Milk new.
  await expect(device.look()).rejects.toThrow('HTTP 200')
  server.faultOf = () => undefined
  await device.look()
  expect(device.titles()).toEqual(['Milk'])
})

it('keeps encrypted events until their key comes, and lets others pass', async () => {
  const device = await openWatcher()
  await send('create', { title: 'Secret' }, { ago: minute, isSealed: true })
  await send('create', { title: 'Open' })
  await device.look()
  await device.look()
  // The first look noted the sealed event as in vain without a key and marked the open one, so the
  // second has nothing to read.
  expect(server.log).toEqual(['PROPFIND 207'])
  // The note names the key that failed. Another key id makes the file worth one more read, which
  // here ends in WrongKeyError and is noted under that id.
  device.key = { id: 'mistyped', place: '', key: await importRootKey(randomBytes(32)) }
  await device.look()
  await device.look()
  expect([device.titles(), device.log]).toEqual([['Open'], ['no_root_key', 'Open', 'WrongKeyError']])
  device.key = key
  await device.look()
  expect(device.titles()).toEqual(['Open', 'Secret'])
})

it.each([
  ['the store is full', false],
  ['the lists are not loaded', null],
])('marks nothing while %s', async (_, isStored) => {
  const device = await openWatcher()
  await send('create', { title: 'Milk' })
  device.isStored = isStored
  await device.look()
  await device.look()
  // In both cases act answers null before it logs, and receiveAll stops at 'not now' without a
  // mark or a note.
  expect(device.log).toEqual([])
  device.isStored = true
  await device.look()
  // With the full store the lists have held Milk since the first look, so the event that acts
  // again must not add it twice.
  expect([device.titles(), device.log]).toEqual([['Milk'], ['Milk']])
})

it('takes the tasks of the last month at its first look, but ticks nothing', async () => {
  await send('create', { title: 'Milk' }, { ago: 2 * day })
  await send('create', { title: 'Expired' }, { ago: 31 * day })
  await send('complete', { title: 'Milk' }, { ago: day })
  const device = openDevice()
  await device.look()
  // Expired is past the 30 days and is marked unread. The completion was in the folder at the
  // first look, so it goes to the planner as isFirstPass and leaves Milk open.
  expect(device.titles()).toEqual(['Milk'])
  await send('complete', { title: 'Milk' })
  await device.look()
  expect(device.titles()).toEqual(['Milk (done)'])
})

describe('what comes before its task', () => {
  it('waits for it, and holds up nothing', async () => {
    const device = await openWatcher()
    const made = { title: 'Buy milk' }
    const draft = { ago: 2 * minute }
    await send('complete', { title: 'milk' }, { ago: minute })
    await send('create', { title: 'Tea' })
    await device.look()
    // One that the user adds is another.
    await send('create', { title: 'Oat milk' })
    // Oat milk is made after the completion, and actLate passes over waiting events that are older
    // than the new task.
    await device.look()
    expect([device.titles(), device.log]).toEqual([
      ['Tea', 'Oat milk'],
      ['early', 'Tea', 'Oat milk'],
    ])
    // Made a minute before the completion, so this is a task it can mean. Once it has acted, its
    // note is emptied, and More milk stays open.
    await send('create', made, draft)
    await device.look()
    expect(device.titles()).toEqual(['Tea', 'Oat milk', 'Buy milk (done)'])
    await send('create', { title: 'More milk' }, draft)
    await device.look()
    expect(device.titles()).toContain('More milk')
  })

  it('also acts when both were made in the same second', async () => {
    const device = await openWatcher()
    for (const title of ['Milk', 'Tea', 'Bread', 'Salt']) {
      // All eight share one time, so a completion may sort before its creation. It then waits, and
      // still acts, because actLate skips only smaller times, not equal ones.
      await send('create', { title })
      await send('complete', { title })
    }
    await device.look()
    expect(device.titles().filter(title => title.endsWith(' (done)'))).toHaveLength(4)
  })

  it('is tried again when the store was full', async () => {
    const device = await openWatcher()
    await send('complete', { title: 'milk' })
    await device.look()
    await send('create', { title: 'Buy milk' }, { ago: minute })
    device.isStored = false
    // The creation is refused before actLate runs and stays unmarked, so the next look takes it
    // again and then the completion.
    await device.look()
    device.isStored = true
    await device.look()
    expect(device.titles()).toEqual(['Buy milk (done)'])
  })

  it('is given up with a line in the log', async () => {
    const device = await openWatcher()
    await send('complete', { title: 'milk' })
    await device.look()
    // The completion came at exactly `now`, which is not before the limit, so it stays. With now +
    // 1 it is logged and its note emptied, which leaves the third call nothing to do.
    await giveUpEarly(now, device.world)
    await giveUpEarly(now + 1, device.world)
    await giveUpEarly(now + 1, device.world)
    expect(device.log).toEqual(['early', 'never_came'])
  })
})

it('lets an encrypted event act once, whatever its host makes of its id and time', async () => {
  const device = await openWatcher()
  device.key = key
  const id = await send('create', { title: 'Milk' }, { isSealed: true })
  const { text } = server.files.get(`${folderPath}${id}.json`) ?? { text: '' }
  await device.look()
  now += day
  const event_id = newIntentEventId(new Date(now))
  // Before == the last character carries two bits of the salt and four that decoding drops. A is
  // 000000 and B is 000001, so A== and B== give the same bytes.
  const salt = (JSON.parse(text).salt as string).replace(/.==$/, last => spellings[last[0] ?? ''] ?? last)
  // Id, time and spelling are all new, so only the name drawn from the salt can show that this
  // event has acted.
  put(`${event_id}.json`, JSON.stringify({ ...JSON.parse(text), event_id, salt, emitted_at: new Date(now) }))
  await device.look()
  expect(device.titles()).toEqual(['Milk'])
})

it("leaves another user's tasks to that user", async () => {
  const device = await openWatcher()
  device.other = 'bob'
  await send('create', { title: 'For Bob', assigned_user_ids: ['bob'] }, { ago: minute })
  await send('create', { title: 'For both', assigned_user_ids: ['bob', 'ann'] })
  await device.look()
  // The task for Bob alone is logged and marked as done, but never reaches the planner.
  expect([device.titles(), device.log]).toEqual([['For both'], ['For Bob', 'For both']])
})

it('takes in again what has come since a backup that is restored', async () => {
  const device = await openWatcher()
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now)
  for (const title of ['Milk', 'Bread']) {
    now += day
    await send('create', { title })
    await device.look()
  }
  // Bread was marked at `now` and Milk a day earlier, so only the mark of Bread goes.
  await device.world.handled.forgetSince(now - minute)
  await device.look()
  expect(device.log).toEqual(['Milk', 'Bread', 'Bread'])
  clock.mockRestore()
})
