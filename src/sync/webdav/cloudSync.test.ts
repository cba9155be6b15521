/*
 * Lets simulated devices sync with one simulated server, and checks their plans, the file and what
 * the user is shown. A device is edited through its own `write` or `writeNote`, and `sync.sync()`
 * runs a round, whose requests gather in `server.requests`. Failures and events in the middle of a
 * round come from `server.fault`, which is asked at the steps of a request and may answer with an
 * error code. The fixture's `clock` is shared by all tests and set anew before each. A round that
 * has to wait is started first, then given time with `pass`, and only then awaited.
 */
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { clock, config, type Device, openDevice, pass, Server } from './devices.fixture'
import type { CloudSyncConfig } from './providers'

beforeEach(() => {
  // The day matters: the tests look for what `writeNote` writes under "2026-03-11".
  clock.now = new Date('2026-03-11T09:00:00Z')
  vi.spyOn(console, 'error').mockReturnValue()
  vi.spyOn(console, 'info').mockReturnValue()
})

const minute = 60_000
/**
 * Put into `server.fault` to end a fault: undefined lets the step go through.
 */
const noFault = () => undefined

/** Two devices that share one task. */
async function openPair(server: Server): Promise<[Device, Device]> {
  // The order counts. The laptop finds no file and creates it; the phone then finds one and has to
  // answer the question before it may merge.
  const laptop = await openDevice(server, ['water the plants'])
  await laptop.sync.sync()
  const phone = await openDevice(server)
  await phone.sync.sync()
  await phone.sync.answerFirstSync('merge')
  // Forgets the requests of the setup, so that a test counts only its own.
  server.requests = []
  return [laptop, phone]
}

/** Starts a device that has its first round behind it then. */
async function begin(device: Device, server: Server) {
  // Must be emptied before the start, or a read from earlier would satisfy the wait below at once.
  server.requests = []
  const end = device.sync.start()
  await vi.waitFor(() => expect(server.requests).toContain('read'))
  // The read shows only that the round has begun; this lets the rest of it finish.
  await pass(0, device)
  return end
}

it('sets up the first device, asks the second, and keeps both alike', async () => {
  const server = new Server()
  const laptop = await openDevice(server, ['water the plants'])
  await laptop.sync.sync()
  expect(server.data().tasks).toHaveLength(1)

  const phone = await openDevice(server, ['call mum'])
  await phone.sync.sync()
  // The phone has a plan of its own and meets a file it has never read, so it asks instead of
  // merging.
  expect(phone.view.cloudSyncConflict).toEqual({ remoteModified: clock.now.toISOString() })
  // Nothing happens before the answer.
  await phone.sync.sync()
  await pass(10 * minute, phone)
  expect(server.data().tasks).toHaveLength(1)
  await phone.sync.answerFirstSync('merge')
  await laptop.sync.sync()
  expect([laptop.titles(), phone.titles()]).toEqual(Array(2).fill(['call mum', 'water the plants']))
  expect(phone.view).toMatchObject({ cloudSyncConflict: null, failure: null })

  // With both alike, a round costs one read and no write. Otherwise two devices could keep each
  // other busy for ever.
  server.requests = []
  await laptop.sync.sync()
  await phone.sync.sync()
  expect(server.requests).toEqual(['read', 'read'])
})

// "server" drops the phone's "call mum"; "local" drops the laptop's "water the plants" from the
// file. Neither choice merges.
it.each([
  ['server', ['water the plants']],
  ['local', ['call mum']],
] as const)('lets the data of one side hold at a first sync: %s', async (choice, titles) => {
  const server = new Server()
  const laptop = await openDevice(server, ['water the plants'])
  await laptop.sync.sync()
  const phone = await openDevice(server, ['call mum'])
  await phone.sync.sync()
  await phone.sync.answerFirstSync(choice)
  expect(phone.titles()).toEqual(titles)
  expect(server.data().tasks.map(({ title }: { title: string }) => title)).toEqual(titles)
})

it('keeps what is typed while the file is being written, and what another device writes meanwhile', async () => {
  const server = new Server()
  const [laptop, phone] = await openPair(server)
  laptop.write({ id: 'from the laptop' })
  // Steps in just before the laptop's first write is done. The phone then gets its own text into
  // the file, so the laptop's write rests on a file that is no longer there.
  server.fault = async (step, isDone) => {
    if (step === 'read' || isDone) return
    // Has to come before the phone's round, whose write asks the same `fault` and would otherwise
    // start this all over again.
    server.fault = noFault
    laptop.write({ id: 'typed meanwhile' })
    phone.write({ id: 'from the phone' })
    await phone.sync.sync()
  }
  const round = laptop.sync.sync()
  // The round needs time to go by before it can end, so awaiting it first would hang.
  await pass(5000, laptop)
  await round
  await phone.sync.sync()
  const all = ['from the laptop', 'from the phone', 'typed meanwhile', 'water the plants']
  expect([laptop.titles(), phone.titles()]).toEqual([all, all])
  expect(server.requests).not.toContain('write over')
})

// Without a usable tag the server can't tell a device that the file has changed since it was read,
// so the device has to find out by itself.
it.each(['none', 'changing'] as const)('writes safely to a server with tags that are of no use: %s', async tags => {
  const server = new Server()
  // Set before the pair is opened, so that the very first writes have to do without tags as well.
  server.tags = tags
  const [laptop, phone] = await openPair(server)
  laptop.write({ id: 'from the laptop' })
  const rounds = [laptop.sync.sync()]
  await pass(5000, laptop)
  expect(server.data().tasks).toHaveLength(2)

  // Somebody else writes between the look at the file and the write.
  phone.write({ id: 'from the phone' })
  let reads = 0
  server.fault = step => {
    // Steps other than reads return before the count goes up. The first read passes with `reads`
    // at 1; the second makes it 2 and gets past this line.
    if (step !== 'read' || ++reads < 2) return undefined
    server.fault = noFault
    const file = JSON.parse(server.text ?? '')
    file.data.tasks.push({ id: 'third', title: 'from a third', lastModified: clock.now.toISOString() })
    // The foreign task is in the file before the second read is answered, so that read must bring
    // it to light. All four tasks have to survive: the shared one and one from each of the three
    // writers.
    server.put(JSON.stringify(file))
    return undefined
  }
  rounds.push(phone.sync.sync())
  await pass(20_000, phone)
  await Promise.all(rounds)
  expect(phone.titles()).toEqual(['from a third', 'from the laptop', 'from the phone', 'water the plants'])
  expect(server.data().tasks).toHaveLength(4)
})

it('finds nothing to do when only the answer to a write was lost', async () => {
  const server = new Server()
  const laptop = await openDevice(server, ['water the plants'])
  // `isDone` is true once the server has stored the text. The file is complete then, but the
  // laptop hears only of an error.
  server.fault = (_, isDone) => (isDone ? 'NETWORK_ERROR' : undefined)
  await laptop.sync.sync()
  expect(laptop.view).toMatchObject({ failure: 'NETWORK_ERROR' })
  // No time of a sync may be shown, because the laptop can't know that its write arrived.
  expect(laptop.view.cloudSyncLastSynced ?? null).toBeNull()
  server.requests = []
  await laptop.sync.sync()
  // The next read shows that the file already holds everything, so a second write would be
  // needless. Only now is the time of the sync set.
  expect(server.requests).toEqual(['read'])
  expect(laptop.view).toMatchObject({ failure: null, cloudSyncLastSynced: clock.now.toISOString() })
})

it('waits longer after each failure, until the user asks', async () => {
  const server = new Server()
  const [laptop] = await openPair(server)
  const end = await begin(laptop, server)
  server.fault = () => 'NETWORK_ERROR'
  server.requests = []
  await pass(30 * minute, laptop)
  // Fewer than twelve requests in thirty minutes: the pauses between attempts have to grow.
  expect(server.requests.length).toBeLessThan(12)
  // A network failure leaves the status at "idle", unlike a full server, which sets it to "error".
  expect(laptop.view).toMatchObject({ failure: 'NETWORK_ERROR', cloudSyncStatus: 'idle' })

  // A refused login won't mend itself. Neither an edit, nor coming back, nor fifty minutes may
  // lead to a request; only a sync that the user asks for does.
  server.fault = () => 'AUTH_FAILURE'
  await laptop.sync.sync()
  server.requests = []
  laptop.write({ id: 'typed meanwhile' })
  laptop.sync.noteEdit()
  laptop.sync.comeBack()
  await pass(50 * minute, laptop)
  expect(server.requests).toEqual([])
  server.fault = noFault
  await laptop.sync.sync()
  // The edit made during the pause isn't lost: the shared task and the new one are both in the
  // file.
  expect(server.data().tasks).toHaveLength(2)
  end()
})

it('sends a refused password once', async () => {
  const server = new Server()
  const laptop = await openDevice(server)
  server.fault = () => 'AUTH_FAILURE'
  await laptop.sync.saveSettings({ config, passphrase: '' })
  // Not awaited yet, so that the start falls into the running round.
  const round = laptop.sync.sync()
  const end = laptop.sync.start()
  await round
  await pass(10 * minute, laptop)
  // Saving, the round, the start and ten minutes of waiting make one request together. Each
  // further one would send the refused password again.
  expect(server.requests).toEqual(['read'])
  end()
})

it('goes on once another window has mended what is wrong', async () => {
  const server = new Server()
  const [laptop] = await openPair(server)
  const end = await begin(laptop, server)
  server.fault = () => 'FORBIDDEN'
  await laptop.sync.sync()
  server.fault = noFault
  server.requests = []
  await pass(30 * minute, laptop)
  // The server is in order again, but the laptop doesn't find out by itself: after FORBIDDEN it
  // rests.
  expect([server.requests, laptop.view.failure]).toEqual([[], 'FORBIDDEN'])
  // What the hook calls when another window has synced. It clears the failure and sets the regular
  // rounds going again, so one read follows within the minute.
  await laptop.sync.followOthers()
  expect(laptop.view.failure).toBeNull()
  await pass(minute, laptop)
  expect(server.requests).toEqual(['read'])
  end()
})

it('tells of a full server, and never that it has synced', async () => {
  const server = new Server()
  const [laptop] = await openPair(server)
  const { cloudSyncLastSynced } = laptop.view
  // Moves the clock away from the last sync. If the failed round set a new time, it would now
  // differ from the one kept above.
  await pass(minute, laptop)
  laptop.write({ id: 'too much' })
  // Reads still succeed, so the round gets as far as the write before it fails.
  server.fault = step => (step === 'write' ? 'QUOTA_EXCEEDED' : undefined)
  await laptop.sync.sync()
  await pass(3000, laptop)
  expect(laptop.view).toMatchObject({ failure: 'QUOTA_EXCEEDED', cloudSyncStatus: 'error', cloudSyncLastSynced })
})

it('brings to the file what a full store has refused, and takes what is new there once there is room', async () => {
  const server = new Server()
  const [laptop, phone] = await openPair(server)
  // Kept so that the store can be given room again at the end.
  const { write } = laptop.store
  laptop.store.write = () => {
    throw new DOMException('full', 'QuotaExceededError')
  }
  await pass(minute, laptop, phone)
  // The store refuses this note, so it lives only in the open planner, and the file is the one
  // place where it can be kept.
  laptop.writeNote('typed on a full laptop')
  await pass(minute, laptop, phone)
  phone.store.write('dar-adarave-deleted-habit-ids', JSON.stringify({ run: clock.now.toISOString() }))
  phone.writeNote('typed on the phone')
  await phone.sync.sync()

  // Once is as good as twice.
  for (const _ of [1, 2]) await laptop.sync.sync()
  expect(laptop.view.failure).toBe('DEVICE_FULL')
  await phone.sync.sync()
  // Two texts for the same day without a common line are joined with an empty line between them,
  // each once.
  const both = { text: 'typed on a full laptop\n\ntyped on the phone' }
  // The phone has the laptop's words, so the laptop wrote the file even though its round ended
  // with DEVICE_FULL.
  expect(phone.slice('dailyNotes').now()).toMatchObject({ '2026-03-11': both })

  laptop.store.write = write
  await laptop.sync.sync()
  expect(laptop.view.failure).toBeNull()
  // What the phone typed arrives as soon as the store accepts writes, with no new edit on either
  // side.
  expect(laptop.slice('dailyNotes').now()).toMatchObject({ '2026-03-11': both })
})

it('keeps plans that others delete until there is room for a backup, and takes in all else', async () => {
  const server = new Server()
  const [laptop, phone] = await openPair(server)
  const plans = ['call mum', 'lunch', 'run', 'water the plants']
  // The shared task is written again along with three new ones, so the phone has four in all.
  for (const id of plans) phone.write({ id })
  await phone.sync.sync()
  await laptop.sync.sync()
  await pass(minute, laptop, phone)

  const deletedAt = clock.now.toISOString()
  const deleted = JSON.stringify(Object.fromEntries(plans.map(id => [id, deletedAt])))
  // Deletes in two steps: the list is emptied, then the ids are entered among the deleted ones
  // with their time. That entry tells other devices that the tasks are gone on purpose.
  phone.slice('tasks').take([])
  phone.store.write('dar-adarave-deleted-task-ids', deleted)
  phone.write({ id: 'swim' })
  await phone.sync.sync()
  // From here on the laptop can't make a backup, and without one it may not carry out these
  // deletions.
  laptop.hasRoom = false
  laptop.write({ id: 'tea' })
  // Once is as good as twice.
  for (const _ of [1, 2]) await laptop.sync.sync()
  // Six titles: the four that were deleted elsewhere, the phone's "swim" and the laptop's own
  // "tea". Only the deletions wait.
  expect([laptop.titles(), laptop.view.failure]).toEqual([[...plans, 'swim', 'tea'].sort(), 'NO_BACKUP'])
  // The file holds just "swim" and "tea". The laptop still shows the four tasks, but must not
  // bring them back for the others.
  expect(server.data().tasks).toHaveLength(2)

  laptop.hasRoom = true
  await pass(minute, laptop)
  await laptop.sync.sync()
  expect([laptop.titles(), laptop.view.failure]).toEqual([['swim', 'tea'], null])
  // One backup, taken before the deletion: it has all six titles, while two remain in the planner.
  expect(laptop.backups).toMatchObject([{ titles: [...plans, 'swim', 'tea'].sort() }])
})

it('loses no line of the day when an old copy of the file is put back', async () => {
  const server = new Server()
  const [laptop, phone] = await openPair(server)
  laptop.writeNote('Rain')
  await laptop.sync.sync()
  // The file as it was when the note had only its first line.
  const copy = server.text
  await phone.sync.sync()
  phone.writeNote('Rain\nTea with Ann')
  await phone.sync.sync()
  await laptop.sync.sync()
  // Both devices have read the longer note already, so the shorter one is old, not a deletion of
  // "Tea with Ann". It must not shorten the note on either of them.
  server.put(copy)
  for (const device of [laptop, phone]) {
    await device.sync.sync()
    expect(device.slice('dailyNotes').now()).toMatchObject({ '2026-03-11': { text: 'Rain\nTea with Ann' } })
  }
})

it('leaves lines deleted after a version has written the file that does not name it', async () => {
  const server = new Server()
  const [laptop, phone] = await openPair(server)
  laptop.writeNote('Rain\nTea with Ann\nGym')
  await laptop.sync.sync()
  await phone.sync.sync()
  // Takes out the three fields that such a version doesn't write; `id` is kept aside for the
  // comparison at the end.
  const { id, writes, writtenBy, ...file } = JSON.parse(server.text ?? '')
  file.data.dailyNotes['2026-03-11'] = {
    text: 'Rain\nGym',
    lastModified: new Date(clock.now.getTime() + 1).toISOString(),
  }
  server.put(JSON.stringify(file))
  server.requests = []
  await laptop.sync.sync()
  expect(laptop.slice('dailyNotes').now()).toMatchObject({ '2026-03-11': { text: 'Rain\nGym' } })
  // The laptop takes the deletion in and leaves the file alone. It doesn't write merely to put the
  // missing fields back.
  expect(server.requests).toEqual(['read'])
  laptop.write({ id: 'swim' })
  await laptop.sync.sync()
  // The next write that has a reason of its own brings the id back, and it is the same as before,
  // not a new one.
  expect(JSON.parse(server.text ?? '').id).toBe(id)
})

it('joins what was typed into a task with what happened to it elsewhere', async () => {
  const server = new Server()
  const [laptop, phone] = await openPair(server)
  // Explicit times, since the clock stands still here and the two edits would otherwise bear the
  // same one.
  const later = (ms: number) => new Date(clock.now.getTime() + ms).toISOString()
  const id = 'water the plants'
  phone.write({ id, notes: 'not the cactus', lastModified: later(1) })
  laptop.write({ id, completed: true, lastModified: later(2) })
  await phone.sync.sync()
  // The laptop's copy is the later one, and knows nothing of the line.
  for (const device of [laptop, phone]) {
    await device.sync.sync()
    // If the later copy won as a whole, the phone's line would be gone. Notes and tick are
    // therefore merged separately.
    expect(device.slice('tasks').now()).toMatchObject([{ id, completed: true, notes: 'not the cactus' }])
  }
  // The laptop has read the line by now, so its empty text is a deletion and not mere ignorance.
  // The phone must lose the line too.
  laptop.write({ id, completed: true, notes: '', lastModified: later(9) })
  for (const device of [laptop, phone]) await device.sync.sync()
  expect(phone.slice('tasks').now()).toMatchObject([{ id, notes: '' }])
})

describe('what was taken back on one device', () => {
  const id = 'water the plants'
  const subtask = (title: string) => ({ id: title, title, completed: false })
  const noon = Date.parse('2026-03-11T12:00:00Z')
  // The two faults leave different files behind. With a lost request the file never gets the
  // change; with a lost answer it has the change, but the device was told that it failed.
  const lostRequest: Server['fault'] = step => (step === 'write' ? 'NETWORK_ERROR' : undefined)
  const lostAnswer: Server['fault'] = (_, isDone) => (isDone ? 'NETWORK_ERROR' : undefined)

  /** Both have the task as it was first, and the laptop has changed it since, in a sync with this fault. */
  async function openAfter(first: object, change: object, fault: Server['fault']) {
    const server = new Server()
    const [laptop, phone] = await openPair(server)
    const write = (device: Device, minutes: number, changes: object) =>
      device.write({ id, lastModified: new Date(noon + minutes * minute).toISOString(), ...changes })
    write(laptop, 0, first)
    for (const device of [laptop, phone]) await device.sync.sync()
    write(laptop, 1, change)
    server.fault = fault
    await laptop.sync.sync()
    // The laptop now holds a change that it couldn't confirm, and the server works again for the
    // rest of the test.
    server.fault = noFault
    return { server, laptop, phone, write }
  }

  // The columns are the name, the first state, the laptop's change, what the phone writes, and the
  // outcome. Without an outcome, the laptop's change itself is expected.
  it.each<[string, object, object, object?, object?]>([
    ['a line', { notes: 'Milk\nBread' }, { notes: 'Bread' }],
    ['all notes', { notes: 'Milk' }, { notes: '' }],
    ['a subtask', { subtasks: [subtask('Milk'), subtask('Bread')] }, { subtasks: [subtask('Bread')] }],
    [
      'a line, beside one that was typed elsewhere',
      { notes: 'Milk\nBread' },
      { notes: 'Bread' },
      { notes: 'Milk\nBread\nEggs' },
      { notes: 'Bread\nEggs' },
    ],
  ])('stays deleted where the request that told of it got lost: %s', async (_, first, change, others, outcome) => {
    const { laptop, phone, write } = await openAfter(first, change, lostRequest)
    // In the last row the phone adds "Eggs" at 12:02 to a text that still has "Milk". Its text is
    // the later one, yet "Milk" must go, because the phone had never read of the deletion.
    if (others) write(phone, 2, others)
    // The phone goes first, so that its older knowledge reaches the file before the laptop can
    // tell of the deletion. Its second round fetches the result.
    for (const device of [phone, laptop, phone]) await device.sync.sync()
    for (const device of [laptop, phone]) expect(device.slice('tasks').now()).toMatchObject([outcome ?? change])
  })

  it('stays deleted likewise in the note of a day', async () => {
    const { server, laptop, phone } = await openAfter({}, {}, noFault)
    const writeNote = (device: Device, text: string) => {
      // `writeNote` is given no time, so the clock moves on a minute for each note to keep their
      // order clear.
      clock.now = new Date(clock.now.getTime() + minute)
      device.writeNote(text)
    }
    writeNote(laptop, 'Milk\nBread')
    for (const device of [laptop, phone]) await device.sync.sync()
    writeNote(laptop, 'Bread')
    server.fault = lostRequest
    await laptop.sync.sync()
    server.fault = noFault
    writeNote(phone, 'Milk\nBread\nEggs')
    for (const device of [phone, laptop, phone]) await device.sync.sync()
    for (const device of [laptop, phone])
      expect(device.slice('dailyNotes').now()).toMatchObject({ '2026-03-11': { text: 'Bread\nEggs' } })
  })

  it('is there again once somebody who has read the deletion types the same', async () => {
    const { laptop, phone, write } = await openAfter({ notes: 'Milk\nBread' }, { notes: 'Bread' }, lostAnswer)
    // This read makes the difference to the cases above: the deletion is in the file despite the
    // lost answer, and the phone now knows of it. Typing "Milk" again is then a new wish that
    // holds everywhere.
    await phone.sync.sync()
    write(phone, 2, { notes: 'Milk\nBread' })
    for (const device of [phone, laptop]) {
      await device.sync.sync()
      expect(device.slice('tasks').now()).toMatchObject([{ notes: 'Milk\nBread' }])
    }
  })

  it('is not ticked again by a device that was put back to an earlier state', async () => {
    const { laptop, phone, write } = await openAfter({}, { notes: 'Bread' }, noFault)
    write(laptop, 2, { completed: true })
    // Copies the laptop's state after its tick and before the round that tells of it, so the
    // restored laptop believes that its tick is still to be sent.
    const [texts, tasks] = [[...laptop.store.texts], laptop.slice('tasks').now()]
    for (const device of [laptop, phone]) await device.sync.sync()
    write(phone, 3, { completed: false })
    await phone.sync.sync()
    // Emptied first, so that entries made since the copy don't outlive the return to the earlier
    // state.
    laptop.store.texts.clear()
    for (const [key, text] of texts) laptop.store.texts.set(key, text)
    // The list in the open planner is put back separately, since restoring the texts alone leaves
    // the slice as it is.
    laptop.slice('tasks').take(tasks)
    for (const device of [laptop, phone]) {
      await device.sync.sync()
      // The tick dates from 12:02, its removal from 12:03. The laptop offers the old tick again,
      // and it must lose on both devices.
      expect(device.slice('tasks').now()).toMatchObject([{ completed: false }])
    }
  })
})

it('goes up soon after an edit, in a long run of them after a minute, and at once when the page is hidden', async () => {
  const server = new Server()
  const [laptop] = await openPair(server)
  const end = await begin(laptop, server)
  const count = () => server.data().tasks.length
  const edit = (id: string) => {
    laptop.write({ id })
    laptop.sync.noteEdit()
  }
  edit('one')
  // Nothing has gone up after four seconds, but it has after five and a half: the wait lies
  // between the two.
  await pass(4000, laptop)
  expect(count()).toBe(1)
  await pass(1500, laptop)
  expect(count()).toBe(2)

  edit('hidden')
  // No time goes by here, so the edit can only have gone up through the flush.
  laptop.sync.flush()
  await pass(0, laptop)
  expect(count()).toBe(3)
  end()

  // Twenty-one edits, three seconds apart, leave no pause as long as the wait seen above. If each
  // edit simply began that wait anew, the count would stay at 3.
  for (let second = 0; second < 63; second += 3) {
    edit(`at ${second}`)
    await pass(3000, laptop)
  }
  expect(count()).toBeGreaterThan(20)
})

it('replaces a file that was cut off once nobody can be writing it any more', async () => {
  const server = new Server()
  const [laptop] = await openPair(server)
  const end = laptop.sync.start()
  // The beginning of a real file, as an interrupted write would leave it.
  const cut = server.text?.slice(0, 80) ?? ''
  server.put(cut)
  await pass(9 * minute, laptop)
  // After nine minutes another device might still be writing, so the text stays and the user sees
  // a network error. After sixteen in all it is replaced.
  expect([server.text, laptop.view.failure]).toEqual([cut, 'NETWORK_ERROR'])
  await pass(7 * minute, laptop)
  expect(server.data().tasks).toHaveLength(1)

  const page = '<html>Please sign in to the hotel</html>'
  server.put(page)
  await pass(60 * minute, laptop)
  // A page that is no beginning of such a file is never written over, however long it stands
  // there.
  expect(server.text).toBe(page)
  end()
})

it('asks again before it merges with another file', async () => {
  const server = new Server()
  const [laptop] = await openPair(server)
  const data = { tasks: [{ id: 'foreign', title: 'foreign' }] }
  server.put(JSON.stringify({ version: 2, lastModified: '2025-01-01T00:00:00Z', data }))
  // Another user name means another file, even at the same address. What the laptop knows of the
  // first file must not count for this one.
  await laptop.sync.saveSettings({ config: { ...config, username: 'bob' }, passphrase: '' })
  await laptop.sync.sync()
  expect(laptop.view).toMatchObject({ cloudSyncConflict: { remoteModified: '2025-01-01T00:00:00Z' } })
  // Until the question is answered, the foreign task stays out, and the time of the last sync,
  // which belonged to the former file, is gone.
  expect([laptop.titles(), laptop.view.cloudSyncLastSynced]).toEqual([['water the plants'], null])
  await laptop.sync.saveSettings({ config, passphrase: '' })
  await laptop.sync.sync()
  // Going back to the first settings doesn't bring back the old trust: the file there is asked
  // about as well.
  expect(laptop.view.cloudSyncConflict).not.toBeNull()
})

describe('with encryption', () => {
  /** To another address: whether it can be reached, and what stands there. */
  interface Turn extends Partial<CloudSyncConfig> {
    isReached?: boolean
    text?: string
  }
  // `hasEnded`: the laptop has switched the encryption off before the turns. `hasKey`: the phone
  // was given the passphrase. `isOwn`: the turns are made on the laptop, which wants encryption
  // itself, and not on the phone, which only follows.
  interface Circumstances {
    hasEnded?: boolean
    hasKey?: boolean
    isOwn?: boolean
  }
  const encrypted = { ...config, encryptionEnabled: true }
  // Goes by the opening characters of the text, and is undefined while there is no file.
  const isSealed = (server: Server) => server.text?.startsWith('{"v":1,"enc"')

  it('takes a passphrase only when it opens the file, and then keeps the file sealed', async () => {
    const server = new Server()
    const laptop = await openDevice(server, ['water the plants'])
    expect(await laptop.sync.saveSettings({ config: encrypted, passphrase: 'correct horse' })).toBeNull()
    await laptop.sync.sync()
    expect(isSealed(server)).toBe(true)

    const phone = await openDevice(server)
    // Makes the phone a device without settings, so that the check below shows whether a refused
    // save has kept any.
    phone.config = null
    const before = server.text
    expect(await phone.sync.saveSettings({ config: encrypted, passphrase: 'corect horse' })).toBe('KEY_MISMATCH')
    expect([phone.config, server.text]).toEqual([null, before])
    // Its own switch is off: the file stays as it is all the same.
    expect(await phone.sync.saveSettings({ config, passphrase: '' })).toBeNull()
    await phone.sync.sync()
    expect(phone.view).toMatchObject({ syncKeyReady: false, isUnlockOpen: true, failure: 'PASSPHRASE_REQUIRED' })
    expect(await phone.sync.unlock('corect horse')).toBe(false)
    expect(await phone.sync.unlock('correct horse')).toBe(true)
    await phone.sync.sync()
    await phone.sync.answerFirstSync('merge')
    phone.write({ id: 'from the phone' })
    await phone.sync.sync()
    expect(isSealed(server)).toBe(true)
    // The file is gone, and the phone begins a new one. It must be sealed as well, although the
    // phone's own switch is off.
    server.put(null)
    await phone.sync.sync()
    expect(isSealed(server)).toBe(true)
    await laptop.sync.sync()
    expect(laptop.titles()).toEqual(['from the phone', 'water the plants'])
  })

  it('asks for a passphrase once, and for none any more when the file is plain again', async () => {
    const server = new Server()
    const laptop = await openDevice(server, ['water the plants'])
    await laptop.sync.saveSettings({ config: encrypted, passphrase: 'correct horse' })
    await laptop.sync.sync()
    const phone = await openDevice(server)
    await phone.sync.saveSettings({ config, passphrase: '' })
    const end = phone.sync.start()
    await phone.sync.sync()
    expect(phone.view.isUnlockOpen).toBe(true)
    // Stands for the user closing the question. The regular rounds go on failing for ten minutes,
    // but may not open it again.
    phone.view.isUnlockOpen = false
    await pass(10 * minute, phone)
    expect(phone.view).toMatchObject({ isUnlockOpen: false, failure: 'PASSPHRASE_REQUIRED' })

    // This save writes the file anew as plain text, and the phone's next look at it needs no key.
    await laptop.sync.saveSettings({ config, passphrase: '' })
    await pass(minute, phone)
    expect(phone.view).toMatchObject({ syncKeyReady: true, failure: null })
    end()
  })

  it('ends only with a file that all can read, or not at all', async () => {
    const server = new Server()
    const laptop = await openDevice(server, ['water the plants'])
    await laptop.sync.saveSettings({ config: encrypted, passphrase: 'correct horse' })
    await laptop.sync.sync()
    server.fault = () => 'NETWORK_ERROR'
    expect(await laptop.sync.saveSettings({ config, passphrase: '' })).toBe('NETWORK_ERROR')
    // The old settings stay because the file couldn't be rewritten. Otherwise the device would be
    // set to plain text beside a file that is still sealed.
    expect(laptop.config).toEqual(encrypted)
    server.fault = noFault
    await laptop.sync.sync()
    expect(isSealed(server)).toBe(true)
    expect(await laptop.sync.saveSettings({ config, passphrase: '' })).toBeNull()
    // Plain already before the next round: the save itself has rewritten the file.
    expect(server.data().tasks).toHaveLength(1)
    await laptop.sync.sync()
    expect(laptop.view).toMatchObject({ failure: null, syncKeyReady: true })
  })

  const theirs = JSON.stringify({ version: 2, lastModified: '2025-01-01', data: { tasks: [{ id: 1, title: 'Tea' }] } })
  const mistyped = { nextcloudUrl: 'https://clod.example', isReached: false }
  const next = { nextcloudUrl: 'https://next.example' }
  const off = { encryptionEnabled: false }

  // Each row gives the name, whether the last file must be sealed, the settings saved one after
  // another, and the circumstances. A row without circumstances follows the phone, which has the
  // key and whose own switch is off.
  it.each<[string, boolean, Turn[], Circumstances?]>([
    ['for who only follows', true, [next]],
    ['after a mistyped address', true, [mistyped, next]],
    ['after an address with a file of somebody else', true, [{ ...mistyped, isReached: true, text: theirs }, next]],
    ['where the last one stood, after another address', true, [mistyped, {}]],
    ['but not where a plain one stands', false, [{ ...next, text: theirs }]],
    ['but not after another device has ended the encryption', false, [next], { hasEnded: true }],
    ['but not for who has never had the key', false, [next], { hasKey: false }],
    ['for who wants it', true, [next], { isOwn: true }],
    ['but not when the same save switches that off', false, [{ ...next, ...off }], { isOwn: true }],
    [
      'but not when a later save does',
      false,
      [
        { ...next, isReached: false },
        { ...next, ...off },
      ],
      { isOwn: true },
    ],
  ])('begins an encrypted file at a new address %s', async (_, isEncrypted, turns, circumstances = {}) => {
    const { hasEnded = false, hasKey = true, isOwn = false } = circumstances
    const server = new Server()
    const laptop = await openDevice(server, ['water the plants'])
    await laptop.sync.saveSettings({ config: encrypted, passphrase: 'correct horse' })
    await laptop.sync.sync()
    const phone = await openDevice(server, ['call mum'])
    if (hasKey) await phone.sync.unlock('correct horse')
    await phone.sync.sync()
    if (hasKey) await phone.sync.answerFirstSync('merge')
    if (hasEnded) await laptop.sync.saveSettings({ config, passphrase: '' })
    // Lets the phone learn how things stand before it moves, above all that the encryption has
    // ended.
    await phone.sync.sync()

    const device = isOwn ? laptop : phone
    for (const { text = null, isReached = true, ...changes } of turns) {
      const next = { ...(isOwn ? encrypted : config), ...changes }
      // The fault of the turn before is still in force here, so a save that switches encryption
      // off is accepted even though the server can't be reached.
      expect(await device.sync.saveSettings({ config: next, passphrase: '' })).toBeNull()
      // There is one simulated server for all addresses, so a new address is played by replacing
      // its text: with nothing, or with the file of somebody else.
      server.put(text)
      server.fault = () => (isReached ? undefined : 'NETWORK_ERROR')
      await device.sync.sync()
    }
    await device.sync.answerFirstSync('merge')
    // For "after a mistyped address" the first turn fails and the second finds no file. The new
    // one must be sealed, so the failed turn may not wipe out what the phone knew of the last
    // file.
    expect([device.view.failure, isSealed(server)]).toEqual([null, isEncrypted])
  })
})

it('carries what is a user’s own apart from everybody’s notes', async () => {
  const server = new Server()
  const [laptop, phone] = await openPair(server)
  laptop.writeNote('Milk')
  // The user stands behind the day in the key, which sets this note apart from everybody's note of
  // that day.
  const own = { '2026-03-11:ann': { text: 'Gift', lastModified: clock.now.toISOString() } }
  const notes = laptop.slice('dailyNotes').now() as object
  laptop.slice('dailyNotes').take({ ...notes, ...own })
  await laptop.sync.sync()
  expect(server.data()).toMatchObject({ dailyNotesByUser: own })
  // The key with the user must not appear among the common notes as well. On the phone both parts
  // come together again in one slice.
  expect(Object.keys(server.data().dailyNotes)).toEqual(['2026-03-11'])
  await phone.sync.sync()
  expect(phone.slice('dailyNotes').now()).toEqual({ ...notes, ...own })
  server.requests = []
  for (const device of [laptop, phone]) await device.sync.sync()
  // Taking the notes apart and joining them again must not look like a change, or each round would
  // write.
  expect(server.requests).toEqual(['read', 'read'])
})
