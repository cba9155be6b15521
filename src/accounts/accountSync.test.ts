/*
 * Drives the account sync through devices, windows and one shared service that live in memory. One
 * group plays random histories from fixed seeds and holds the devices against a small model of
 * what was done last; the other walks through named situations. In both, a window saves texts on
 * its device, push and pull carry them to and from the service, and the test then looks at the
 * texts, the view, the exported files and the names of the requests. Timers only gather in the
 * window, so a test that needs one runs its action itself.
 */
import { beforeAll, describe, expect, it, vi } from 'vitest'
import { sha256 } from '../lib/sha256'
import { sharingOf } from '../sync'
import { Device, type Fate, Service, Window } from './accountSync.fixture'
import { buildHushBackup } from './backupFile'
import { defaultHushProfile } from './profile'

const userId = 'ann'
const dayKey = 'dar-adarave-tasks'
const inboxKey = 'dar-adarave-unscheduled'
const tombstonesKey = 'dar-adarave-deleted-task-ids'
const notesKey = 'dar-adarave-daily-notes'

/**
 * Promise callbacks that are already queued, and those that they queue in turn, run before a
 * setImmediate callback. Awaiting this therefore lets syncs under way move on as far as they can.
 */
const settled = () => new Promise(resolve => setImmediate(resolve))

beforeAll(() => {
  // The platform's digest answers from another thread: histories would not repeat.
  vi.spyOn(crypto.subtle, 'digest').mockImplementation(async (_, data) => sha256(data as ArrayBuffer).buffer)
})

/**
 * Seeds run from 1 to 20. Zero would not do: the generator below multiplies its state, so it would
 * stay at zero for good.
 */
const seeds = Array.from({ length: 20 }, (_, index) => index + 1)

describe('random histories', () => {
  interface Task {
    id: string
    title: string
    lastModified: string
  }

  // Sets up one history and hands out the functions that move it on. Every choice is drawn from
  // the one generator, so a seed repeats its history; an extra draw anywhere changes all that
  // follows it.
  function play(seed: number, deviceCount: number) {
    let state = seed
    const random = () => {
      // The product stays below 2^53 and is therefore exact. Seed 1 leads to 48271, then to
      // 182605794, which come out as about 0.00002 and 0.085. The state never becomes 0 or the
      // modulus, so a result lies strictly between 0 and 1.
      state = (state * 48271) % 2147483647
      return state / 2147483647
    }
    const chance = (probability: number) => random() < probability
    // A draw is below 1, so the index stays within the list. An empty list would give undefined in
    // spite of the cast; callers make sure that there is something to pick.
    const pick = <T>(items: readonly T[]) => items[Math.floor(random() * items.length)] as T

    let faults = true
    // Each request first waits for zero to three turns, so that later steps can overtake it. Then
    // four in ten fail, in one of three ways with equal chance. The faults flag is read after the
    // wait, so a request still waiting when the faults end is answered.
    const fateOf = async (): Promise<Fate> => {
      for (let turns = Math.floor(random() * 4); turns > 0; turns--) await settled()
      return faults && chance(0.4) ? pick(['request lost', 'answer lost', 'late']) : 'answered'
    }
    const service = new Service()
    const devices = Array.from({ length: deviceCount }, () => new Device())
    // Windows that have given up signing in and go on without the account. Without this record,
    // step() would keep sending them back to the sign-in, as their view may not be hydrated.
    const guests = new Set<Window>()
    const openWindow = (device: Device) => new Window(device, service.connect(fateOf))

    // What a person would expect: of each task and note, what was done last.
    let minute = 0
    // Holds tasks by id and notes by date in one map. A task stands as its title and its list,
    // such as "7 in dar-adarave-tasks", a note as its title alone.
    const expected = new Map<string, string>()
    // Every call moves the clock on by a minute, whichever device edits, so no two edits share a
    // time. The first one is 2025-03-04T00:01:00.000Z.
    const stamp = () => new Date(Date.UTC(2025, 2, 4) + ++minute * 60_000).toISOString()

    // Makes one change as a user would and enters it in the model as well. The model is updated
    // even if save() drops the text, so this may only run where the window accepts writes.
    function edit(device: Device, window: Window): void {
      // A missing key is parsed as null, and null gives way to the empty value.
      const read = <T>(key: string, empty: T): T => JSON.parse(device.texts.get(key) ?? 'null') ?? empty
      const lists = new Map([dayKey, inboxKey].map(key => [key, read<Task[]>(key, [])]))
      const lastModified = stamp()
      // The title is the minute that stamp() has just reached. Titles are therefore unique and
      // grow with time, which contentOf() relies on to find the latest note.
      const title = `${minute}`
      if (chance(0.2)) {
        const date = pick(['2025-03-01', '2025-03-02'])
        // Only the note of the chosen date is replaced; the others are written back as they were
        // read.
        window.save(notesKey, JSON.stringify({ ...read(notesKey, {}), [date]: { text: title, lastModified } }))
        expected.set(date, title)
        return
      }
      const known = [...lists.values()].flat()
      // Six in ten edits go to a task that this device knows, if it knows one. Otherwise the
      // minute makes an id that no other edit on any device can have.
      const id = known.length > 0 && chance(0.6) ? pick(known).id : `task-${minute}`
      // The task leaves both lists before it is put back into one, so an edit can also be a move
      // and never leaves a double on the device.
      for (const [key, tasks] of lists)
        lists.set(
          key,
          tasks.filter(task => task.id !== id),
        )
      // A quarter of the edits delete. The id may be a new one: then a tombstone is stored for a
      // task that never was, and the model has nothing to remove.
      if (chance(0.25)) {
        window.save(tombstonesKey, JSON.stringify({ ...read(tombstonesKey, {}), [id]: lastModified }))
        expected.delete(id)
      } else {
        const place = pick([dayKey, inboxKey])
        lists.get(place)?.push({ id, title, lastModified })
        // This also brings back a task that another device has deleted in the meantime, since the
        // later action counts.
        expected.set(id, `${title} in ${place}`)
      }
      // Both lists are saved each time. The fixture ignores a text equal to the stored one, so an
      // untouched list reports no change.
      for (const [key, list] of lists) window.save(key, JSON.stringify(list))
    }

    // Does one random thing on one random device. The sync calls are started and not awaited, so
    // that pushes, pulls and edits of several windows run into each other.
    async function step(): Promise<void> {
      const device = pick(devices)
      // A device without a window gets one. With one window there is a chance of one in ten for a
      // second, and with two there is no draw at all, so a device never has more than two here.
      if (device.windows.length === 0 || (device.windows.length < 2 && chance(0.1))) {
        void openWindow(device).sync.open(userId)
        return
      }
      const window = pick(device.windows)
      const action = random()
      // A window that is reading the account is left alone: an edit that it refused would still be
      // entered in the model.
      if (window.view.syncStatus === '读取云端资料…') return
      // A window that is not signed in tries again seven times in ten. Otherwise it becomes a
      // guest and goes straight on to the action drawn above, so that plans are also made without
      // the account.
      if (!window.view.hydrated && !guests.has(window)) {
        if (chance(0.7)) return void window.sync.open(userId)
        guests.add(window)
        window.sync.close()
        window.sync.openAsGuest()
      }
      // The limits add up, so the shares are 40% edits, 5% edits held back until the planner is
      // next taken away, 15% pushes, 15% pulls, 5% becoming busy, 8% becoming idle, 6% merges, 3%
      // arrivals of a late request and 3% closed windows. The late request is any of those
      // waiting, so they arrive out of order; with none waiting, splice returns an empty list and
      // nothing happens.
      if (action < 0.4) edit(device, window)
      else if (action < 0.45) window.unsaved = () => edit(device, window)
      else if (action < 0.6) void window.sync.push()
      else if (action < 0.75) void window.sync.pull()
      else if (action < 0.8) window.isBusy = true
      else if (action < 0.88) window.becomeIdle()
      else if (action < 0.94) void window.sync.resolveConflict('merge')
      else if (action < 0.97) service.late.splice(Math.floor(random() * service.late.length), 1)[0]?.()
      else window.closeWindow()
    }

    // Ends the faults and lets all windows sync in turn until a whole round asks for versions
    // only, which means that nobody has anything left to send or to fetch. Twenty rounds without
    // that count as a failure: the devices would be passing changes round for ever.
    async function comeToRest(): Promise<boolean> {
      faults = false
      // Requests that their senders have given up still take effect, so they arrive before the
      // rounds begin and not in the middle of them.
      for (const late of service.late.splice(0)) late()
      for (let round = 0; round < 20; round++) {
        // Emptied for each round, because the check after it concerns the requests of that round
        // alone.
        service.requests = []
        for (const device of devices) {
          // The new window enters itself in device.windows, so the loop below finds it and signs
          // it in.
          if (device.windows.length === 0) openWindow(device)
          for (const window of device.windows) {
            window.becomeIdle()
            if (!window.view.hydrated) await window.sync.open(userId)
            // Asked of each window, whether it shows a conflict or not.
            await window.sync.resolveConflict('merge')
            await window.sync.pull()
          }
        }
        if (service.requests.every(request => request === 'version')) return true
      }
      return false
    }

    // Brings the stored texts into the form of the model, so that the two can be compared
    // directly.
    function contentOf(device: Device): Map<string, string> {
      const content = new Map<string, string>()
      for (const key of [dayKey, inboxKey]) {
        const tasks: Task[] = JSON.parse(device.texts.get(key) ?? '[]')
        // A second entry with the same id gets a value that the model never contains, so a doubled
        // task fails the comparison and does not just overwrite the first.
        for (const { id, title } of tasks) content.set(id, content.has(id) ? 'in two lists' : `${title} in ${key}`)
      }
      const notes: Record<string, { text: string }> = JSON.parse(device.texts.get(notesKey) ?? '{}')
      // What devices have written on the same day stands there together: the last of it counts.
      for (const [date, { text }] of Object.entries(notes)) {
        // "7\n\n12" splits into "7", "" and "12", which become 7, 0 and 12, and the result is
        // "12". The blank line counts as 0 and cannot win. Comparing numbers matters, since as
        // text "7" would come after "12".
        content.set(date, String(Math.max(...text.split('\n').map(Number))))
      }
      return content
    }

    return { service, devices, step, comeToRest, contentOf, expected }
  }

  // Each device is compared with the model and not just with the others: three devices that had
  // all lost the same task would agree with each other.
  it.each(seeds)('lose nothing and end in the same data (%i)', async seed => {
    const history = play(seed, 3)
    for (let count = 0; count < 600; count++) {
      await history.step()
      // Requests move on after every third step only, so the steps between them pile up on
      // whatever is under way.
      if (count % 3 === 0) await settled()
    }
    // The comparison below means something only after this, as the devices may differ until they
    // have come to rest.
    expect(await history.comeToRest()).toBe(true)
    for (const device of history.devices) {
      expect(Object.fromEntries(history.contentOf(device))).toEqual(Object.fromEntries(history.expected))
    }
  })

  // With a single device nobody else changes the account. A conflict could only come from its own
  // requests whose answers were lost or late, or from its own second window, and the user should
  // not be asked about either.
  it.each(seeds)('never make a device disagree with itself (%i)', async seed => {
    const history = play(seed, 1)
    for (let count = 0; count < 600; count++) {
      await history.step()
      if (count % 3 === 0) await settled()
      // Looked at after each step, since a conflict could appear and be gone again by the end.
      expect(history.devices.flatMap(device => device.windows).filter(window => window.view.conflict)).toEqual([])
    }
  })
})

describe('the account sync', () => {
  // Equal arguments give equal objects with their properties in the same order, so their JSON
  // texts are equal too. The minute counts from 09:00 UTC and decides which of two changes is the
  // later; the title is the id unless `more` replaces it.
  const task = (id: string, minute = 0, more: object = {}) => ({
    id,
    title: id,
    lastModified: new Date(Date.UTC(2025, 2, 4, 9, minute)).toISOString(),
    ...more,
  })
  // Gives a list in its stored form. A comparison with toBe therefore also fixes the order of
  // tasks and of their properties.
  const tasks = (...list: object[]) => JSON.stringify(list)
  const titles = (device: Device) =>
    JSON.parse(device.texts.get(dayKey) ?? '[]').map((stored: { title: string }) => stored.title)

  // Opens one more window on the device and waits until its sign-in is over. Windows that the
  // device already has stay open, so a second call for the same device gives it two.
  async function signIn(service: Service, device = new Device(), account = userId) {
    const window = new Window(
      device,
      service.connect(() => 'answered'),
    )
    await window.sync.open(account)
    return { device, window }
  }

  /** A phone and a desktop that hold the same two tasks. */
  async function pair() {
    const service = new Service()
    // The order matters: the phone's tasks go up into an account that is still empty, and the
    // desktop, which starts with nothing, then receives them.
    const phone = await signIn(service, new Device({ [dayKey]: tasks(task('swim'), task('read')) }))
    const desktop = await signIn(service)
    return { service, phone, desktop }
  }

  /** The phone has been changed while the desktop's change went up, and has lost what both had agreed on. */
  async function disagreement() {
    const { service, phone, desktop } = await pair()
    // Without the agreed texts the sync can't tell what either side has added or removed since.
    // Two added tasks, which it would otherwise join by itself, become a question to the user.
    phone.device.agreed = {}
    phone.window.save(dayKey, tasks(task('swim'), task('read'), task('phone')))
    desktop.window.save(dayKey, tasks(task('swim'), task('read'), task('desktop')))
    // The desktop goes first, so the phone's push meets a row that it has not seen.
    await desktop.window.sync.push()
    await phone.window.sync.push()
    return { service, phone, desktop }
  }

  it('takes changes to the other device, and asks only for the version while there are none', async () => {
    const { service, phone, desktop } = await pair()
    expect(titles(desktop.device)).toEqual(['swim', 'read'])
    phone.window.save(dayKey, tasks(task('swim')))
    expect(phone.window.view.syncStatus).toBe('等待同步…')
    await phone.window.sync.push()
    await desktop.window.sync.pull()
    expect(titles(desktop.device)).toEqual(['swim'])
    expect([phone, desktop].map(({ window }) => window.view.syncStatus)).toEqual(['已同步', '已同步'])

    // Cleared here so that only the requests of the two idle pulls are counted, one for each
    // device.
    service.requests = []
    const mounts = desktop.window.mounts
    await desktop.window.sync.pull()
    await phone.window.sync.pull()
    expect(service.requests).toEqual(['version', 'version'])
    // Another version with the same content.
    service.put(userId, service.payload(userId))
    // The row has a new updated_at and an equal payload, so the planner must not be mounted again.
    await desktop.window.sync.pull()
    expect(desktop.window.mounts).toBe(mounts)
  })

  it('brings news into the running planner, also while the user works', async () => {
    const { phone, desktop } = await pair()
    phone.window.save(dayKey, tasks(task('swim')))
    await phone.window.sync.push()
    const { window, device } = desktop
    const mounts = window.mounts
    window.isBusy = true
    await window.sync.pull()
    // The planner is told which key to take over and stays mounted, so what the user is doing is
    // not interrupted.
    expect([titles(device), window.told, window.mounts]).toEqual([['swim'], [dayKey], mounts])
  })

  it('notes for the vault of a device what comes into its days', async () => {
    const { phone, desktop } = await pair()
    // Written straight into the texts and not through save(), so no observer takes it for a change
    // made by the user.
    desktop.device.texts.set('dar-adarave-obsidian-config', '{"enabled":true}')
    phone.window.save(
      notesKey,
      JSON.stringify({ '2025-03-04': { text: 'Rain', lastModified: new Date().toISOString() } }),
    )
    await phone.window.sync.push()
    await desktop.window.sync.pull()
    expect(desktop.device.texts.get('tolvane-vault-unseen-notes')).toContain('2025-03-04')
  })

  it('joins what two devices have changed since they agreed, and asks nobody', async () => {
    const { service, phone, desktop } = await pair()
    const note = (text: string, minute: number) => ({
      '2025-03-04': { text, lastModified: task('', minute).lastModified },
    })
    // The two devices change different properties of "swim", and the phone drops "read", which the
    // desktop leaves as it was. The joined list keeps duration and color, takes the later time,
    // and goes without "read", though no tombstone was stored for it.
    phone.window.save(dayKey, tasks(task('swim', 1, { duration: 30 }), task('phone')))
    phone.window.save(notesKey, JSON.stringify(note('Rain', 1)))
    desktop.window.save(dayKey, tasks(task('swim', 2, { color: 'blue' }), task('read'), task('desktop')))
    desktop.window.save(notesKey, JSON.stringify(note('Sun', 2)))
    await desktop.window.sync.push()
    await phone.window.sync.push()
    await desktop.window.sync.pull()
    for (const { window, device } of [phone, desktop]) {
      expect(window.view).toMatchObject({ syncStatus: '已同步', conflict: null })
      expect(JSON.parse(device.texts.get(dayKey) ?? '')).toEqual([
        task('swim', 2, { duration: 30, color: 'blue' }),
        task('phone'),
        task('desktop'),
      ])
      expect(JSON.parse(device.texts.get(notesKey) ?? '')).toEqual(note('Sun\n\nRain', 2))
    }
    // The account must hold the very text of the phone; otherwise the next comparison would find a
    // difference and send again.
    expect(service.payload(userId)[dayKey]).toBe(phone.device.texts.get(dayKey))
  })

  it('joins them also right after an upload whose answer got lost', async () => {
    const { service, phone, desktop } = await pair()
    const plans = [task('swim'), task('read'), task('phone')]
    let fate: Fate = 'answered'
    let beforeUpdate = async () => {}
    const window = new Window(
      phone.device,
      service.connect(async () => {
        // The service notes the name of a request before it asks for its fate, so the last name is
        // that of the current request. The hook thus runs after the update was sent and before it
        // is carried out.
        if (service.requests.at(-1) === 'update') await beforeUpdate()
        return fate
      }),
    )
    await window.sync.open(userId)
    window.save(dayKey, tasks(...plans))
    // The row is written all the same, so the account already holds "phone" while the window has
    // been told of a failure.
    fate = 'answer lost'
    await window.sync.push()

    fate = 'answered'
    window.save(dayKey, tasks(...plans, task('later')))
    beforeUpdate = async () => {
      // Disarmed first, because the window sends a second update once it has joined the lists, and
      // the desktop should get in between only once.
      beforeUpdate = async () => {}
      await desktop.window.sync.pull()
      desktop.window.save(dayKey, tasks(...plans, task('desktop')))
      await desktop.window.sync.push()
    }
    await window.sync.push()
    expect(window.view.conflict).toBeNull()
    // The sync must recognise the row that its own lost upload left behind. Only then are "later"
    // and "desktop" additions to a common state and not a conflict.
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone', 'later', 'desktop'])
  })

  it('joins them also at the next start, after a day without a network', async () => {
    const { service, phone, desktop } = await pair()
    phone.window.save(dayKey, tasks(task('swim'), task('read'), task('phone')))
    // Closed before anything was sent. The change is in the device's texts, and what was agreed is
    // kept by the device too, so the next window can still join the two.
    phone.window.closeWindow()
    desktop.window.save(dayKey, tasks(task('swim'), task('read'), task('desktop')))
    await desktop.window.sync.push()
    const { window } = await signIn(service, phone.device)
    expect(window.view.conflict).toBeNull()
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone', 'desktop'])
  })

  // Each row gives the list of the phone and then that of the desktop. In the second row the
  // properties differ, and the user is asked all the same: a date and isAllDay belong together,
  // unlike duration and color, which are joined.
  it.each<[string, object[], object[]]>([
    ['a title', [task('swim', 1, { title: 'Run' })], [task('swim', 2, { title: 'Row' })]],
    ['a date and "all day"', [task('swim', 1, { date: '2025-03-05' })], [task('swim', 2, { isAllDay: true })]],
    ['a deleted task', [], [task('swim', 2, { title: 'Row' })]],
  ])('asks when both have changed the same thing: %s', async (_, onPhone, onDesktop) => {
    const { phone, desktop } = await pair()
    phone.window.save(dayKey, tasks(...onPhone, task('read')))
    desktop.window.save(dayKey, tasks(...onDesktop, task('read')))
    await desktop.window.sync.push()
    await phone.window.sync.push()
    expect(phone.window.view.syncStatus).toBe('有同步冲突')
    // Until there is an answer, the phone keeps its own list to the letter.
    expect(phone.device.texts.get(dayKey)).toBe(tasks(...onPhone, task('read')))
  })

  it.each([
    ['cloud', ['swim', 'read', 'desktop']],
    ['merge', ['swim', 'read', 'phone', 'desktop']],
  ] as const)('asks when two devices disagree, and keeps a copy whatever the answer: %s', async (choice, merged) => {
    const { phone, desktop } = await disagreement()
    expect(phone.window.view).toMatchObject({ syncStatus: '有同步冲突', conflict: { payload: {} } })
    // The question alone changes nothing on the device.
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone'])
    await phone.window.sync.resolveConflict(choice)
    await desktop.window.sync.pull()
    expect([titles(phone.device), titles(desktop.device)]).toEqual([merged, merged])
    expect(phone.window.view).toMatchObject({ syncStatus: '已同步', conflict: null, busy: false })
    const copy = JSON.parse(phone.device.texts.get('hush-conflict-backup') ?? '{}')
    // The copy holds the phone's list as it was before the answer, for "merge" as well as for
    // "cloud".
    expect(copy.payload[dayKey]).toBe(tasks(task('swim'), task('read'), task('phone')))
  })

  it('asks again when the row has changed under a merge', async () => {
    const { service, phone } = await disagreement()
    // This replaces the row after the conflict was shown, so the merge that the user agrees to
    // would be made with a row that no longer exists. The first answer changes nothing; the second
    // joins the new row, in which "desktop" is gone.
    service.put(userId, { [dayKey]: tasks(task('third')) })
    await phone.window.sync.resolveConflict('merge')
    expect(phone.window.view).toMatchObject({ message: '云端刚刚又更新了，请再确认一次。', busy: false })
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone'])
    await phone.window.sync.resolveConflict('merge')
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone', 'third'])
  })

  it('keeps what is planned while a merge is under way, and sends it next', async () => {
    const { service, phone } = await disagreement()
    // The fixture calls this when the planner is taken away, after the merged texts were made. The
    // inbox is therefore not part of what the merge sent, and must still count as a change.
    phone.window.unsaved = () => phone.window.save(inboxKey, tasks(task('meanwhile')))
    await phone.window.sync.resolveConflict('merge')
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone', 'desktop'])
    expect(phone.window.view.syncStatus).toBe('等待同步…')
    await phone.window.sync.push()
    expect(service.payload(userId)[inboxKey]).toBe(tasks(task('meanwhile')))
  })

  it('leaves the planner to whoever writes by the time a merge is done', async () => {
    const { phone } = await disagreement()
    const { mounts } = phone.window
    phone.window.isBusy = true
    await phone.window.sync.resolveConflict('merge')
    // Becoming idle must not mount the planner after all: it was told of the changed key while the
    // user was busy, and its mount count stays the same.
    phone.window.becomeIdle()
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone', 'desktop'])
    expect(phone.window).toMatchObject({ mounts, told: [dayKey], view: { conflict: null, syncStatus: '已同步' } })
  })

  it('carries out an answer also where a timer has run on since another window gave the last one', async () => {
    const { service, phone } = await disagreement()
    const { window } = await signIn(service, phone.device)
    // Being busy, this window is not mounted afresh when the other one answers, and goes on with
    // its old list.
    window.isBusy = true
    await phone.window.sync.resolveConflict('merge')
    phone.window.closeWindow()

    // A second disagreement, made like the first one. The answer given in the other window must
    // not be taken for an answer to this one.
    phone.device.agreed = {}
    service.put(userId, { [dayKey]: tasks(task('third')) })
    window.save(dayKey, tasks(task('swim'), task('timed')))
    await window.sync.push()
    expect(window.view.syncStatus).toBe('有同步冲突')
    await window.sync.resolveConflict('merge')
    expect(window.view.syncStatus).toBe('已同步')
    expect(titles(phone.device)).toEqual(['swim', 'timed', 'third'])
  })

  it('carries out an answer also after an import', async () => {
    const { phone } = await disagreement()
    // An import writes past save(), inside replaceStoredData(). It replaces the phone's list while
    // the conflict is open, so the merge joins "imported" with the row, and "phone" is no longer
    // there.
    phone.window.sync.replaceStoredData(() => phone.device.texts.set(dayKey, tasks(task('imported'))))
    await phone.window.sync.resolveConflict('merge')
    expect(phone.window.view.conflict).toBeNull()
    expect(titles(phone.device)).toEqual(['imported', 'swim', 'read', 'desktop'])
  })

  it('sends what was taken back at once, and says so', async () => {
    const { service, phone } = await pair()
    const { device, window } = phone
    window.sync.replaceStoredData(() => {
      device.texts.set(dayKey, tasks(task('swim')))
      // The stored sync state is marked as dirty by hand, as if the texts taken back had not been
      // sent yet.
      const state = JSON.parse(device.texts.get('hush-planner-sync-state') ?? '')
      device.texts.set('hush-planner-sync-state', JSON.stringify({ ...state, dirty: true }))
    })
    expect(window.view.syncStatus).toBe('等待同步…')
    // Only the timers of less than a second are run, since the upload has to follow at once and
    // not with a later, regular one.
    for (const { action, ms } of window.timers) if (ms < 1000) action()
    // The timer's action gives no promise to wait for, so the result is polled.
    await vi.waitFor(() => expect(service.payload(userId)[dayKey]).toBe(tasks(task('swim'))))
  })

  // The parameters are the ids planned here before the pull, and whether the user is asked. The
  // flag is missing in the first two rows and then false.
  it.each([
    ['as they come', []],
    ['as they join changes made here', ['phone']],
    ['as the user has both merged', ['phone'], true],
  ])("leads back to before an import until another device's plans are here: %s", async (_, own, isAsked = false) => {
    const { service, phone, desktop } = await pair()
    const copy = JSON.stringify(buildHushBackup({ [dayKey]: tasks(task('earlier')) }, new Date()))
    phone.device.texts.set('hush-before-import', copy)
    phone.window.save(dayKey, tasks(task('swim'), task('read'), task('run')))
    // The phone's own upload, a pull without news and a further sign-in must all leave the copy as
    // it is.
    await phone.window.sync.push()
    await phone.window.sync.pull()
    const { window } = await signIn(service, phone.device)
    expect(phone.device.texts.get('hush-before-import')).toBe(copy)

    await desktop.window.sync.pull()
    desktop.window.save(inboxKey, tasks(task('desktop')))
    await desktop.window.sync.push()
    // Takes away the common state, so that in the third row the two inboxes become a question and
    // are not joined silently.
    if (isAsked) phone.device.agreed = {}
    for (const id of own) window.save(inboxKey, tasks(task(id)))
    await window.sync.pull()
    expect(Boolean(window.view.conflict)).toBe(isAsked)
    // In the first two rows there is no conflict to answer; the desktop's task has already come
    // with the pull.
    await window.sync.resolveConflict('merge')
    expect(phone.device.texts.get(inboxKey)).toContain('desktop')
    // The copy stays, but it is marked: going back to it would now also undo plans that came from
    // another device.
    expect(phone.device.texts.get('hush-before-import')).toContain('"others":"came"')
  })

  it('takes no row over what is planned while it is read', async () => {
    const { service, phone } = await pair()
    let plan = () => {}
    const window = new Window(
      phone.device,
      service.connect(() => {
        // The plan changes on each request, before the service carries it out. A pull makes more
        // than one, but saving the same text again is ignored, so this is a single change.
        plan()
        return 'answered'
      }),
    )
    await window.sync.open(userId)
    service.put(userId, { [dayKey]: tasks(task('swim'), task('read'), task('new')) })
    plan = () => window.save(dayKey, tasks(task('swim'), task('read'), task('meanwhile')))
    await window.sync.pull()
    // The row that was read is put aside, because the list changed in the meantime. Taking it
    // would have overwritten "meanwhile"; the push below joins the two.
    expect(titles(phone.device)).toEqual(['swim', 'read', 'meanwhile'])
    plan = () => {}
    await window.sync.push()
    expect(titles(phone.device)).toEqual(['swim', 'read', 'meanwhile', 'new'])
  })

  it('makes a file of what gives way to the account, or does not replace it', async () => {
    const { phone } = await disagreement()
    // The fixture exports by pushing to this array, so replacing its push makes each export fail.
    phone.device.files.push = () => {
      throw new Error('无法导出文件，请重试。')
    }
    await phone.window.sync.resolveConflict('cloud')
    expect(phone.window.view).toMatchObject({ message: '无法导出文件，请重试。', conflict: {}, busy: false })
    expect(titles(phone.device)).toEqual(['swim', 'read', 'phone'])

    // A fresh array has the ordinary push again, so the same answer now succeeds.
    phone.device.files = []
    await phone.window.sync.resolveConflict('cloud')
    expect(titles(phone.device)).toEqual(['swim', 'read', 'desktop'])
    expect(phone.device.files).toMatchObject([
      { content: { payload: { [dayKey]: tasks(task('swim'), task('read'), task('phone')) } } },
    ])
  })

  it('saves the copy as a file when the store has no room for it, and else changes nothing', async () => {
    const { phone } = await disagreement()
    // Room is counted in characters over all the texts. A hundred spare ones are too few for the
    // copy, while the list from the account still fits in place of the old one.
    phone.device.room = [...phone.device.texts.values()].join('').length + 100
    await phone.window.sync.resolveConflict('cloud')
    expect(phone.device.files.map(file => file.name)).toEqual(['HUSH-未同步备份-2025-03-04.json'])
    expect(titles(phone.device)).toEqual(['swim', 'read', 'desktop'])

    const { service, phone: full } = await disagreement()
    const before = new Map(full.device.texts)
    // With no room at all, every text that isn't empty is refused. The answer can't be recorded,
    // so the account's list must not be taken either.
    full.device.room = 0
    await full.window.sync.resolveConflict('cloud')
    expect(full.window.view).toMatchObject({ syncStatus: '同步失败', conflict: {}, failedAnswer: 'full' })
    expect(full.device.texts).toEqual(before)

    full.device.room = Number.POSITIVE_INFINITY
    // The second window gives the answer, and the first one must drop both its conflict and its
    // failed answer.
    await (await signIn(service, full.device)).window.sync.resolveConflict('merge')
    expect(full.window.view).toMatchObject({ conflict: null, failedAnswer: null })
  })

  describe('at the first sign-in of a device', () => {
    it('asks about plans that differ, also after a reload', async () => {
      const { service } = await pair()
      const guest = new Device({ [dayKey]: tasks(task('guest')) })
      // The second round stands for the reload. The push within each round must not send the
      // guest's plans as long as the question is open.
      for (let start = 0; start < 2; start++) {
        const { window } = await signIn(service, guest)
        expect(window.view.syncStatus).toBe('有同步冲突')
        await window.sync.push()
        window.closeWindow()
      }
      expect(titles(guest)).toEqual(['guest'])
      expect(service.payload(userId)[dayKey]).toBe(tasks(task('swim'), task('read')))
    })

    it('shares nothing until the user has answered', async () => {
      const { service } = await pair()
      const { device, window } = await signIn(service, new Device({ [dayKey]: tasks(task('guest')) }))
      const isSharing = () =>
        sharingOf({ read: key => device.texts.get(key) ?? null, write: () => {}, remove: () => {} }) === 'shared'
      // sharingOf() reads the device's texts afresh on each call, so the same function shows the
      // state before and after the answer.
      expect(isSharing()).toBe(false)
      await window.sync.resolveConflict('merge')
      expect(isSharing()).toBe(true)
    })

    it('makes a file of what the guest had before an import, from which nobody can go back over the account', async () => {
      const { service } = await pair()
      const copy = JSON.stringify(buildHushBackup({ [dayKey]: tasks(task('earlier')) }, new Date()))
      const guest = { [dayKey]: tasks(task('guest')), 'hush-before-import': copy }
      const { device } = await signIn(service, new Device(guest))
      // Were the copy kept, going back to it would put a guest's plans in place of the account's.
      // It leaves the device and lives on as a file.
      expect(device.texts.has('hush-before-import')).toBe(false)
      expect(JSON.stringify(device.files)).toContain('earlier')

      // The account "carol" has no row yet, so there is nothing that going back could overwrite,
      // and the copy may stay.
      const alone = await signIn(service, new Device(guest), 'carol')
      expect(alone.device.texts.has('hush-before-import')).toBe(true)
    })

    it('does so also where the guest has just what the account has, as after a restore', async () => {
      const { service } = await pair()
      const copy = JSON.stringify(buildHushBackup({ [dayKey]: tasks(task('earlier')) }, new Date()))
      const { device, window } = await signIn(
        service,
        new Device({ ...service.payload(userId), 'hush-before-import': copy }),
      )
      // No question is asked here, so the copy has to be removed on this path as well and not just
      // with an answer.
      expect([window.view.conflict, device.texts.has('hush-before-import')]).toEqual([null, false])
      expect(JSON.stringify(device.files)).toContain('earlier')
    })

    it('asks nothing of somebody who only looked around, nor for an account that is still empty', async () => {
      const { service } = await pair()
      // All these keys hold something, yet none of it is a plan: empty lists, a switch, a date, a
      // time without its tick and an untouched profile. Comparing the texts alone would find a
      // difference and ask.
      const lookedAround = new Device({
        [dayKey]: '[]',
        'dar-adarave-routine-definitions': '{"monday":[],"everyday":[]}',
        'dar-adarave-habits-enabled': 'true',
        'dar-adarave-routines-date': '2025-03-04',
        'dar-adarave-routine-completion-timestamps': '{"stretch":"2025-03-04T00:00:00.000Z"}',
        'hush-profile': JSON.stringify({
          ...defaultHushProfile(),
          onboarded: true,
          updatedAt: '2025-03-04T09:00:00.000Z',
        }),
      })
      expect((await signIn(service, lookedAround)).window.view.syncStatus).toBe('已同步')
      expect(titles(lookedAround)).toEqual(['swim', 'read'])

      // This account has a row whose list is empty, which differs from having no row. The guest's
      // tasks go up without a question.
      service.put('bob', { [dayKey]: '[]' })
      const { window } = await signIn(service, new Device({ [dayKey]: tasks(task('guest')) }), 'bob')
      await window.sync.push()
      expect(service.payload('bob')[dayKey]).toBe(tasks(task('guest')))
    })

    it('sends afterwards what is saved while a long upload pauses', async () => {
      const service = new Service()
      const { window } = await signIn(service, new Device())
      const long = tasks(task('x'.repeat(200_000)))
      window.save(dayKey, long)
      // The save falls into the pause of the upload. The payload was put together before it, so
      // the inbox has to wait for the second push, where the same save is repeated and ignored.
      window.inPause = () => window.save(inboxKey, tasks(task('meanwhile')))
      await window.sync.push()
      expect(service.payload(userId)).toEqual({ [dayKey]: long })
      expect(window.view.syncStatus).toBe('等待同步…')
      await window.sync.push()
      expect(service.payload(userId)[inboxKey]).toBe(tasks(task('meanwhile')))
    })

    it('keeps at home what no account could take', async () => {
      const service = new Service()
      const { device, window } = await signIn(service, new Device({ [dayKey]: '[{"title":"no id"}]' }))
      await window.sync.push()
      expect(service.payload(userId)).toEqual({})
      // The sign-in itself holds, and the window stays usable; only the upload fails, with the
      // reason from the validation.
      expect(window.view).toMatchObject({ hydrated: true, syncStatus: '同步失败', message: '备份中有缺少编号的记录。' })
      // Mends the stored list directly; the save after it is what the sync hears of.
      device.texts.set(dayKey, '[]')
      window.save(dayKey, tasks(task('mended')))
      await window.sync.push()
      expect(service.payload(userId)[dayKey]).toBe(tasks(task('mended')))
    })
  })

  describe('on a device that holds the data of an account', () => {
    it('sends what was planned as a guest with the next sign-in', async () => {
      const { service, phone } = await pair()
      phone.window.sync.close()
      phone.window.sync.openAsGuest()
      phone.window.save(dayKey, tasks(task('swim'), task('read'), task('offline')))
      // The device's data already belongs to this account, so the guest's addition is a change to
      // send and raises no question. The guest marker is gone afterwards.
      await phone.window.sync.open(userId)
      await phone.window.sync.push()
      expect(service.payload(userId)[dayKey]).toContain('offline')
      expect(phone.device.texts.has('hush-planner-local-guest')).toBe(false)
    })

    it('saves them as a file before another account takes the device, or does not take it', async () => {
      const { service, phone } = await pair()
      const { files } = phone.device
      // An export that fails must stop the change of accounts, since it would otherwise erase the
      // only copy of the first account's tasks.
      files.push = () => {
        throw new Error('无法导出文件，请重试。')
      }
      await phone.window.sync.open('bob')
      expect(phone.window.view).toMatchObject({
        hydrated: false,
        syncStatus: '同步失败',
        message: '暂时无法读取云端资料：无法导出文件，请重试。',
      })
      expect(titles(phone.device)).toEqual(['swim', 'read'])

      phone.device.files = []
      await phone.window.sync.open('bob')
      expect(JSON.stringify(phone.device.files)).toContain('swim')
      expect(titles(phone.device)).toEqual([])
      // The file is the only place that the tasks go to; none of them reaches the second account.
      expect(service.payload('bob')).toEqual({})
    })

    it('leaves nothing behind at sign-out, and saves unsynced work as a file first', async () => {
      const { phone } = await pair()
      // The first function answers the question whether to leave, the second one ends the session
      // with the service.
      const leave = (agrees: boolean, endSession = async () => {}) =>
        phone.window.sync.signOut(async () => agrees, endSession)
      for (const copy of [
        `${dayKey}-unreadable`,
        'hush-conflict-backup',
        'hush-before-import',
        'connection',
        'connection-unreadable',
      ]) {
        // These are leftovers that hold an account's data outside the planner's ordinary keys, and
        // they have to go as well.
        phone.device.texts.set(copy, '[{')
      }
      phone.window.save(dayKey, tasks(task('unsynced')))
      expect(await leave(false)).toBe(false)
      // The session could not be ended, so the error goes on to the caller, and the plans and
      // whatever else belongs to the account stay.
      await expect(leave(true, () => Promise.reject(new Error('refused')))).rejects.toThrow('refused')
      expect([titles(phone.device), phone.window.endings]).toEqual([['unsynced'], 0])

      // Emptied so that only the files of the last attempt are counted.
      phone.device.files = []
      // Saved while the planner is being taken away, after the first file was made. A second file
      // must therefore follow, or these words would be erased with the rest.
      phone.window.unsaved = () => phone.window.save(dayKey, tasks(task('last words')))
      expect(await leave(true)).toBe(true)
      expect(phone.device.files.map(file => JSON.stringify(file.content))).toEqual([
        expect.stringContaining('unsynced'),
        expect.stringContaining('last words'),
      ])
      expect([[...phone.device.texts], phone.window.endings]).toEqual([[], 1])
    })

    it('records what somebody is still at before the account leaves, and asks about it', async () => {
      const { phone } = await pair()
      const { window, device } = phone
      const record = () => window.save('hush-focus-records', '{"block":{"minutes":12}}')
      window.underWay = record
      const leave = (agrees: boolean) =>
        window.sync.signOut(
          async () => agrees,
          async () => {},
        )
      // Declining keeps the account and records nothing: the block is still running and will be
      // recorded when it ends.
      expect([await leave(false), device.texts.has('hush-focus-records')]).toEqual([false, false])
      await leave(true)
      expect(device.files.map(file => JSON.stringify(file.content))).toEqual([expect.stringContaining('12')])

      const { window: next, device: other } = (await pair()).desktop
      next.underWay = () => next.save('hush-focus-records', '{"block":{"minutes":15}}')
      // Another account takes the device without a sign-out before it. The running block has to be
      // in the file on this path, too.
      await next.sync.open('bob')
      expect(other.files.map(file => JSON.stringify(file.content))).toEqual([expect.stringContaining('15')])
    })

    it('keeps the plans of a guest whose sign-in failed', async () => {
      const device = new Device({ [dayKey]: tasks(task('guest')) })
      const window = new Window(
        device,
        new Service().connect(() => 'request lost'),
      )
      await window.sync.open(userId)
      expect(window.view).toMatchObject({ hydrated: false, syncStatus: '同步失败' })
      await window.sync.signOut(
        async () => false,
        async () => {},
      )
      // The failed sign-in never took the guest's tasks into an account, so signing out must not
      // treat them as data of one.
      expect(titles(device)).toEqual(['guest'])
    })
  })

  describe('with two windows', () => {
    async function twoWindows() {
      const { service, phone, desktop } = await pair()
      const second = (await signIn(service, phone.device)).window
      return { service, device: phone.device, first: phone.window, second, desktop }
    }

    it('begins afresh in the other window, once that is idle', async () => {
      const { first, second } = await twoWindows()
      second.isBusy = true
      const mounts = second.mounts
      // Even a replacement that writes nothing makes the other window begin again, though not
      // while its user is busy. It then does so exactly once.
      first.sync.replaceStoredData(() => {})
      expect(second.mounts).toBe(mounts)
      second.becomeIdle()
      expect(second.mounts).toBe(mounts + 1)
    })

    it('forgets a conflict that was resolved in the other one', async () => {
      const { service, device, first, second } = await twoWindows()
      device.agreed = {}
      service.put(userId, { [dayKey]: tasks(task('new')) })
      first.save(dayKey, tasks(task('mine')))
      await first.sync.push()
      await second.sync.push()
      expect([first.view.syncStatus, second.view.syncStatus]).toEqual(['有同步冲突', '有同步冲突'])
      // A busy window isn't mounted afresh, but its view must drop the conflict at once, or its
      // user could answer a question that is settled.
      second.isBusy = true
      await first.sync.resolveConflict('cloud')
      expect(second.view).toMatchObject({ syncStatus: '已同步', conflict: null })
    })

    it('leaves with the other one at once, writes nothing more, and saves as a file what only it held', async () => {
      const { device, first, second } = await twoWindows()
      second.isBusy = true
      // Texts that exist only in the second window: one that the store refused, and a diary entry
      // that is not saved yet. Both have to be in the file that this window makes as it leaves.
      second.refused = { [dayKey]: tasks(task('typed')), 'dar-adarave-local-edit-at': 'a device key' }
      second.diary = { 'entry:1': { text: 'Half an hour' } }
      await first.sync.signOut(
        async () => true,
        async () => {},
      )
      // The window has left, so this save is dropped. If it were written, the account's data would
      // be back on a device that was just cleared.
      second.save(dayKey, tasks(task('late')))
      await second.sync.push()
      expect([...device.texts]).toEqual([])
      expect([first.hasLeft, second.hasLeft, second.view]).toMatchObject([false, true, { hydrated: false }])
      expect([first.endings, second.endings]).toEqual([1, 1])
      expect(device.files.map(file => file.content)).toMatchObject([
        { payload: { [dayKey]: tasks(task('typed')), 'hush-journal-meta': '{"entry:1":{"text":"Half an hour"}}' } },
      ])
      expect(second.diary).toEqual({})
      expect(device.agreed).toEqual({})
    })

    it('ends nothing of whoever has the device by the time at which the other one wakes up', async () => {
      const { device, first, second } = await twoWindows()
      // The device tells only the windows in this list about changes. Leaving the second one out
      // makes it miss the sign-out, like a page that was asleep.
      device.windows = [first]
      await first.sync.signOut(
        async () => true,
        async () => {},
      )
      first.sync.openAsGuest()
      first.save(dayKey, tasks(task('next')))
      await second.sync.pull()
      // The second window leaves without ending anything: what it would end belongs to whoever
      // uses the device now.
      expect([second.hasLeft, second.endings]).toEqual([true, 0])
      // The fixture keeps the timers, so the reload happens when they are run here. The new list
      // must survive it.
      for (const { action } of second.timers) action()
      expect([second.hasReloaded, titles(device)]).toEqual([true, ['next']])
    })
  })

  describe('comes to rest', () => {
    it('with different calendars on each device', async () => {
      // A task that comes from a calendar feed of the device itself.
      const feed = (id: string) => task(id, 0, { imported: true, importSource: 'sync' })
      const { service, phone, desktop } = await pair()
      service.requests = []
      phone.window.save(dayKey, tasks(task('swim'), feed('school'), task('read')))
      desktop.window.save(dayKey, tasks(feed('office'), task('swim'), task('read')))
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      // The differing feeds count as no change. A push and a pull together cost one question for
      // the version, so the devices don't overwrite each other's calendars in turn.
      expect(service.requests).toEqual(['version'])

      phone.window.save(dayKey, tasks(task('swim', 1), feed('school')))
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      expect(titles(desktop.device)).toEqual(['swim', 'office'])
      // Real changes go up without the feed, and each device puts its own entries back into what
      // it receives, as "office" shows above.
      expect(service.payload(userId)[dayKey]).toBe(tasks(task('swim', 1)))
    })

    it('with devices on different dates, and after a new day', async () => {
      const { service, phone, desktop } = await pair()
      const routines = 'dar-adarave-today-routines'
      const date = 'dar-adarave-routines-date'
      // Map.set returns the map, which allows the chain. Both are written past save(), so the
      // desktop has no change of its own to send.
      desktop.device.texts.set(date, '2025-03-05').set(routines, '[]')
      desktop.device.now = new Date(2025, 2, 5, 1)
      phone.window.save(date, '2025-03-04')
      phone.window.save(routines, tasks(task('stretch')))
      phone.window.save(dayKey, tasks(task('swim', 1)))
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      expect(titles(desktop.device)).toEqual(['swim'])
      // The tasks are taken, but routines belong to a date. Those of the 4th must not fill the
      // list of a device that is already at the 5th.
      expect([desktop.device.texts.get(date), desktop.device.texts.get(routines)]).toEqual(['2025-03-05', '[]'])

      phone.window.isNewDay = true
      phone.window.save(date, '2025-03-05')
      phone.window.save(routines, '[]')
      service.requests = []
      await phone.window.sync.pull()
      expect(service.requests).toEqual(['version'])
    })
  })

  describe('carries the ticks of today’s routines', () => {
    const routinesKey = 'dar-adarave-today-routines'
    const dateKey = 'dar-adarave-routines-date'
    const ticksKey = 'dar-adarave-routine-completions'
    const stampsKey = 'dar-adarave-routine-completion-timestamps'
    const [today, tomorrow] = ['2025-03-04', '2025-03-05']
    type Opened = Awaited<ReturnType<typeof signIn>>

    const mapOf = ({ device }: Opened, key: string): Record<string, string> => JSON.parse(device.texts.get(key) ?? '{}')
    const ticked = (opened: Opened) => Object.keys(mapOf(opened, ticksKey)).sort()

    // Switches a routine's tick. The time is written in both cases, so a tick that was taken back
    // leaves a time without a tick, and other devices can see which came later. The hour needs two
    // digits to give a valid time.
    function press(opened: Opened, id: string, hour: number): void {
      const date = opened.device.texts.get(dateKey)
      const { [id]: isDone, ...others } = mapOf(opened, ticksKey)
      opened.window.save(ticksKey, JSON.stringify(isDone ? others : { ...others, [id]: date }))
      opened.window.save(stampsKey, JSON.stringify({ ...mapOf(opened, stampsKey), [id]: `${date}T${hour}:00:00.000Z` }))
    }

    function pick(opened: Opened, ...routines: object[]): void {
      opened.window.save(routinesKey, tasks(...routines))
    }

    // Does what a planner does at midnight: a new date, no routines, no ticks, and midnight as the
    // time of each tick that was cleared. The flag is up only during these saves, so that they are
    // not taken for actions of the user, while later ones are.
    function beginDay({ device, window }: Opened): void {
      device.now = new Date(2025, 2, 5, 9)
      const midnight = new Date(2025, 2, 5).toISOString()
      const cleared = Object.keys(mapOf({ device, window }, stampsKey)).map(id => [id, midnight])
      window.isNewDay = true
      window.save(dateKey, tomorrow)
      window.save(routinesKey, '[]')
      window.save(ticksKey, '{}')
      window.save(stampsKey, JSON.stringify(Object.fromEntries(cleared)))
      window.isNewDay = false
    }

    /** Both have picked the same two routines. */
    async function pairOfToday() {
      const { service, phone, desktop } = await pair()
      // Both devices need the same date first, as routines are carried only between devices that
      // are on the same day.
      for (const { window } of [phone, desktop]) window.save(dateKey, today)
      pick(phone, task('stretch'), task('read'))
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      return { service, phone, desktop }
    }

    it('and takes them back, but leaves a device on another date its own', async () => {
      const { phone, desktop } = await pairOfToday()
      press(phone, 'stretch', 10)
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      expect(ticked(desktop)).toEqual(['stretch'])
      // The second press takes the tick back, with a later time than the phone's, so the phone
      // must drop it and not bring it back.
      press(desktop, 'stretch', 11)
      press(desktop, 'read', 11)
      await desktop.window.sync.push()
      await phone.window.sync.pull()
      expect(ticked(phone)).toEqual(['read'])

      beginDay(phone)
      press(desktop, 'stretch', 12)
      await desktop.window.sync.push()
      await phone.window.sync.pull()
      // The desktop's tick is one for the 4th, and the phone has moved on to the 5th.
      expect(ticked(phone)).toEqual([])
    })

    it('in the evening, too, when a device further east has already begun the next day', async () => {
      const { service, phone, desktop } = await pairOfToday()
      const laptop = await signIn(service)
      beginDay(laptop)
      pick(laptop, task('walk'))
      // A new day alone sends nothing, so a task is added to make sure that the laptop's push
      // really reaches the row.
      laptop.window.save(inboxKey, tasks(task('shop')))
      await laptop.window.sync.push()
      press(phone, 'stretch', 22)
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      // The row now comes from a device on the 5th, and the tick for the 4th must still get
      // through it to the desktop.
      expect(ticked(desktop)).toEqual(['stretch'])
      await laptop.window.sync.pull()
      expect(laptop.device.texts.get(routinesKey)).toBe(tasks(task('walk')))
    })

    it('right after a start, too, while a new day alone sends nothing', async () => {
      const { service, phone, desktop } = await pairOfToday()
      // The guard for a new day is up while the user ticks. It may hold back what the date change
      // writes, but not this press.
      phone.window.isNewDay = true
      press(phone, 'stretch', 10)
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      expect(ticked(desktop)).toEqual(['stretch'])
      pick(phone, task('stretch'), task('read'), task('walk'))
      await phone.window.sync.push()
      await desktop.window.sync.pull()
      expect(desktop.device.texts.get(routinesKey)).toContain('walk')

      beginDay(phone)
      service.requests = []
      await phone.window.sync.pull()
      expect(service.requests).toEqual(['version'])
    })

    it('of both devices after a morning without a network, and asks nobody', async () => {
      const { phone, desktop } = await pairOfToday()
      // The index of each device serves as the hour: the phone ticks at 10 and the desktop at 12.
      // The same tick with two times is no reason to ask.
      for (const [hour, opened] of [phone, desktop].entries()) press(opened, 'read', 10 + 2 * hour)
      press(phone, 'stretch', 11)
      await phone.window.sync.push()
      await desktop.window.sync.pull()

      // Both begin the day on their own, with nothing exchanged yet, and each then picks and ticks
      // a routine that the other one lacks.
      for (const opened of [phone, desktop]) beginDay(opened)
      pick(phone, task('stretch', 1))
      press(phone, 'stretch', 10)
      pick(desktop, task('read', 2))
      press(desktop, 'read', 11)
      await phone.window.sync.push()
      await desktop.window.sync.push()
      await phone.window.sync.pull()
      for (const opened of [phone, desktop]) {
        expect(opened.window.view.conflict).toBeNull()
        expect(ticked(opened)).toEqual(['read', 'stretch'])
        expect(opened.device.texts.get(routinesKey)).toContain('read')
        expect(opened.device.texts.get(routinesKey)).toContain('stretch')
      }
    })

    it('and loses none where an older version, which knows nothing of them, has written last', async () => {
      const { service, phone, desktop } = await pairOfToday()
      press(phone, 'stretch', 10)
      await phone.window.sync.push()
      // Builds the row as a writer without knowledge of the ticks would leave it: all the other
      // keys, and neither of the two maps.
      const { [ticksKey]: _, [stampsKey]: __, ...known } = service.payload(userId)
      service.put(userId, known)
      await phone.window.sync.pull()
      await desktop.window.sync.pull()
      // A missing map means that nothing is known, not that all ticks were taken back.
      expect(ticked(phone)).toEqual(['stretch'])
      press(desktop, 'read', 11)
      await desktop.window.sync.push()
      await phone.window.sync.pull()
      expect(ticked(phone)).toEqual(['read', 'stretch'])
    })
  })

  it('gets back from the account what the planner could not read, before it sends anything', async () => {
    const { service, phone } = await pair()
    // Marks the stored list as one that could not be read. The short list saved next would
    // otherwise look as if the user had deleted "swim" and "read", and the deletion would go up.
    phone.device.texts.set(`${dayKey}-unreadable`, '[{"id":')
    phone.window.save(dayKey, tasks(task('new', 1)))
    await phone.window.sync.push()
    expect(titles(phone.device)).toEqual(['new', 'swim', 'read'])
    expect(service.payload(userId)[dayKey]).toBe(phone.device.texts.get(dayKey))

    // The same list once more, now that the planner has everything again. This time the missing
    // tasks are a real deletion, and it is sent.
    phone.window.save(dayKey, tasks(task('new', 1)))
    await phone.window.sync.push()
    expect(service.payload(userId)[dayKey]).toBe(tasks(task('new', 1)))
  })

  it('stands still while everything is being erased', async () => {
    const { service, phone } = await pair()
    // Neither a push nor a pull may act now: the emptied list would otherwise go up and erase the
    // account's tasks as well.
    phone.window.isReset = true
    phone.window.save(dayKey, '[]')
    await phone.window.sync.push()
    await phone.window.sync.pull()
    expect(service.payload(userId)[dayKey]).toBe(tasks(task('swim'), task('read')))
  })

  it('knows after each pull whether the account is in reach, also with a change to send or a question open', async () => {
    const service = new Service()
    let fate: Fate = 'answered'
    const device = new Device()
    const window = new Window(
      device,
      service.connect(() => fate),
    )
    await window.sync.open(userId)
    async function expectReach(next: Fate, isOutOfReach: boolean) {
      // The connection asks for the fate on each request, so setting the variable changes the line
      // of a window that is already open.
      fate = next
      await window.sync.pull()
      expect(window.view.isOutOfReach).toBe(isOutOfReach)
    }
    // A change is waiting during the next two pulls, and a conflict is open during the two at the
    // end. Both are states in which a pull could stop early without noticing the line.
    window.save(dayKey, tasks(task('swim')))
    await expectReach('request lost', true)
    await expectReach('answered', false)

    device.agreed = {}
    service.put(userId, { [dayKey]: tasks(task('read')) })
    window.save(dayKey, tasks(task('write')))
    await expectReach('answered', false)
    expect(window.view.conflict).not.toBeNull()
    await expectReach('request lost', true)
  })

  it('tries a failed upload again', async () => {
    const service = new Service()
    let fate: Fate = 'answered'
    const window = new Window(
      new Device(),
      service.connect(() => fate),
    )
    await window.sync.open(userId)
    window.save(dayKey, tasks(task('swim')))
    fate = 'request lost'
    await window.sync.push()
    expect(window.view.syncStatus).toBe('同步失败')
    fate = 'answered'
    // The second timer, of five seconds, is the one that tries the upload again. Timers never fire
    // by themselves here, so the test runs its action and lets the requests settle.
    expect(window.timers.map(timer => timer.ms)).toEqual([20_000, 5_000])
    window.timers[1]?.action()
    await settled()
    expect(service.payload(userId)[dayKey]).toBe(tasks(task('swim')))
  })
})
