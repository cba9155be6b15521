/*
 * Plays several devices, each a browser context with its own store and clock, that sync through
 * one simulated folder. The tests change plans on some pages, push the page clocks forward so that
 * syncs fall due, and compare the stores or the text of the shared file. The folder also counts
 * reads and writes and can close a page at a set point of a sync. Because pages are closed and
 * replaced on the way, a device is an object whose page changes while its context, and with it the
 * store, stays.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { expect, expectAccessible, readStored, test } from './fixture'
import { type Cut, type Shell, sharedFolder } from './sharedFolder'
import { button, card, newDevice, openPlanner, plan, webdavDevice } from './syncSteps'
import { startWebdavServer } from './webdavServer'

interface Device {
  context: BrowserContext
  page: Page
}

const shells: Shell[] = ['android', 'ios', 'mac']
const cuts: Cut[] = ['before read', 'before write', 'in write', 'after write']

/** One for each device to change in each round. */
const titles = cuts.flatMap((_, round) => ['Tick', 'Move', 'Drop'].map(deed => `${deed} ${round}`))
/**
 * Twelve tasks, an hour each from 08:00 to 19:00, so none covers another's buttons. The id equals
 * the title, which lets a test name a task by its title. They were last modified the day before,
 * so a change made in a test is the newer one.
 */
const tasks = titles.map((title, index) => ({
  id: title,
  title,
  date: '2026-03-11',
  startTime: `${String(8 + index).padStart(2, '0')}:00`,
  duration: 60,
  lastModified: '2026-03-10T08:00:00.000Z',
}))

/** In a new page: the browser may never answer one that asks its shell just when it is loaded again. */
async function reopen(device: Device) {
  await device.page.close()
  // The object is changed in place, so whoever holds the device sees the new page; a page kept in
  // a variable of its own would be the closed one.
  device.page = await device.context.newPage()
  await openPlanner(device.page)
}

const putAway = (page: Page) =>
  page.evaluate(() => {
    // The own property hides the browser's getter and stays until the page is replaced, so the
    // planner goes on finding itself hidden.
    Object.defineProperty(document, 'visibilityState', { value: 'hidden', configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  })

interface Plan {
  id: string
  title: string
  date: string
  completed?: boolean
}

/**
 * Reads the store and not the screen. A task without the completed field counts as not done, and
 * sorting takes the order out of the comparison, so expected lists must be sorted too.
 */
const plansOf = async ({ page }: Device) =>
  ((await readStored(page, 'dar-adarave-tasks')) as Plan[])
    .map(({ title, date, completed = false }) => `${title}: ${date} ${completed}`)
    .sort()

/** Each looks at the file once. */
const passMinutes = async (devices: Device[], minutes: number) => {
  for (const { page } of devices) await page.clock.fastForward(minutes * 60_000)
}

/** Time passes until all have these plans. */
const expectPlans = (devices: Device[], plans: unknown) =>
  expect(async () => {
    // Each try moves every device on by five minutes of its own clock, while the limit of 60
    // seconds is real time.
    await passMinutes(devices, 5)
    for (const device of devices) expect(await plansOf(device)).toEqual(plans)
  }).toPass({ intervals: [100], timeout: 60_000 })

test('three devices keep the same plans, wherever in a sync a page goes away', async ({ browser, address, now }) => {
  test.slow()
  const folder = sharedFolder()
  const devices: Device[] = []
  for (const [index, shell] of shells.entries()) {
    // Only the first device starts with the tasks; the other two can get them through the folder
    // alone.
    const stored = index === 0 ? { 'dar-adarave-tasks': JSON.stringify(tasks) } : undefined
    const context = await newDevice(browser, { address, now, stored })
    await folder.join(context, shell)
    const device = { context, page: await context.newPage() }
    await openPlanner(device.page)
    devices.push(device)
  }
  // These are the same objects as in the array, so a page replaced by reopen is also seen through
  // these names.
  const [android, ios, mac] = devices as [Device, Device, Device]
  const expected = new Map(tasks.map(({ title }) => [title, '2026-03-11 false']))
  // The map is read at each call, so changes made to it during a round count at the next check.
  const expectAll = () => expectPlans(devices, [...expected].map(([title, rest]) => `${title}: ${rest}`).sort())
  expected.set('Buy a calendar', '2024-01-08 true')
  await expectAll()

  // In each round the three devices change different tasks before any has taken in the others'
  // changes, so all four changes must survive the merge.
  for (const [round, cut] of cuts.entries()) {
    await button(card(android.page, `Tick ${round}`), 'Mark complete').click()
    expected.set(`Tick ${round}`, '2026-03-11 true')
    await button(card(ios.page, `Move ${round}`), 'Postpone to tomorrow').click()
    expected.set(`Move ${round}`, '2026-03-12 false')
    await button(card(mac.page, `Drop ${round}`), 'Edit').click()
    await button(mac.page.getByRole('dialog'), 'Delete').click()
    expected.delete(`Drop ${round}`)
    await plan(mac.page, `New ${round} at 9pm`)
    expected.set(`New ${round}`, '2026-03-11 false')

    // Rounds 0 to 3 take android, ios, mac and android again, so each cut is tried once, on the
    // device whose turn it is.
    const leaving = devices[round % devices.length] as Device
    // Listening starts before the clock moves, because the page may close during that very step
    // and the event would be missed.
    const isClosed = leaving.page.waitForEvent('close')
    folder.cuts.set(leaving.context, cut)
    // The page may be gone before it answers.
    await leaving.page.clock.fastForward(15_000).catch(() => {})
    // Ends only if the cut really took place, so a round cannot pass without its interruption.
    await isClosed
    await reopen(leaving)
    await expectAll()
  }

  // Then the file comes to rest.
  for (let looks = 0; looks < 5; looks++) await passMinutes(devices, 5)
  // Noted after 25 quiet minutes on each device. In the next 25 the reads must grow and the writes
  // must not, which shows that the devices still look but no longer answer each other with new
  // files.
  const [writes, reads] = [folder.writes, folder.reads]
  for (let looks = 0; looks < 5; looks++) await passMinutes(devices, 5)
  expect(folder.reads).toBeGreaterThan(reads)
  expect(folder.writes).toBe(writes)
  for (const { context } of devices) await context.close()
})

/**
 * The first three tasks are Tick 0, Move 0 and Drop 0; with the one idea they make the '3 tasks
 * and 1 inbox items' of the question.
 */
const inIcloud = {
  version: 2,
  lastModified: '2026-03-10T18:20:00.000Z',
  data: { tasks: tasks.slice(0, 3), unscheduledTasks: [{ id: 'idea', title: 'Idea', duration: 30 }] },
}

for (const isRestored of [true, false]) {
  const answer = isRestored ? /^Restore from iCloud/ : /^Start fresh on this device/
  // The slice drops the ^ of the pattern, so the name ends in 'Restore from iCloud' or 'Start
  // fresh on this device'.
  test(`an empty device is asked what becomes of the plans in iCloud: ${answer.source.slice(1)}`, async ({
    browser,
    address,
    now,
  }) => {
    const folder = sharedFolder()
    folder.files.icloud.set('tolvane-sync.json', JSON.stringify(inIcloud))
    const context = await newDevice(browser, { address, now, stored: { 'dar-adarave-tasks': '[]' } })
    await folder.join(context, 'ios', false)
    const device = { context, page: await context.newPage() }
    await openPlanner(device.page)
    // A function, since reopen replaces the page and a locator made earlier would stay bound to
    // the closed one.
    const question = () => device.page.getByRole('dialog', { name: 'Data found in iCloud' })
    await expect(question()).toContainText('3 tasks and 1 inbox items')
    await expectAccessible(device.page)
    // Escape must not count as an answer: the next step still finds the question open.
    await device.page.keyboard.press('Escape')
    await button(question(), answer).click()
    await expect(question()).toBeHidden()
    await expect(card(device.page, 'Tick 0')).toHaveCount(isRestored ? 1 : 0)

    await reopen(device)
    // Counted after the reopening, so that only reads from here on matter.
    const reads = folder.reads
    // What changes right after a start is taken for part of it.
    await device.page.clock.fastForward(15_000)
    if (!isRestored) await button(device.page, 'Skip').click()
    await plan(device.page, 'Lunch at 1pm')
    await device.page.clock.fastForward(15_000)
    // A restored device goes on writing to iCloud; one that started fresh must not even read it,
    // though a plan was added.
    if (isRestored) await expect.poll(() => folder.files.icloud.get('tolvane-sync.json')).toContain('Lunch')
    else expect(folder.reads).toBe(reads)
    await expect(question()).toBeHidden()
    await expect(card(device.page, 'Tick 0')).toHaveCount(isRestored ? 1 : 0)
    await context.close()
  })
}

test('a phone sends what was done right after a start or a write, although it is put away at once', async ({
  browser,
  address,
  now,
}) => {
  const folder = sharedFolder()
  const context = await newDevice(browser, { address, now, stored: { 'dar-adarave-tasks': JSON.stringify(tasks) } })
  await folder.join(context, 'android')
  const phone = { context, page: await context.newPage() }
  await openPlanner(phone.page)
  await expect.poll(folder.text).toContain('Tick 0')
  // Lets the first sync settle, so that the next change comes right after a start and not within
  // an earlier wait.
  await phone.page.clock.fastForward(60_000)
  await reopen(phone)
  await button(card(phone.page, 'Tick 0'), 'Mark complete').click()
  await putAway(phone.page)
  await expect.poll(folder.text).toContain('"completed":true')
  await plan(phone.page, 'Lunch at 1pm')
  await putAway(phone.page)
  await expect.poll(folder.text).toContain('Lunch')

  // Pressed on a notification, which then opens the planner.
  await context.addInitScript(() => {
    // The id is the task's title, as in the list above.
    const action = JSON.stringify({ action: 'complete', taskId: 'Move 0' })
    Object.assign(window.TolvaneNative ?? {}, { getPendingAction: () => action })
  })
  await reopen(phone)
  await expect(button(card(phone.page, 'Move 0'), /Mark incomplete/)).toBeVisible()
  await putAway(phone.page)
  // One match is Tick 0 from before, the other Move 0 from the notification.
  await expect.poll(() => folder.text()?.match(/"completed":true/g)).toHaveLength(2)
  await context.close()
})

test('a device that syncs in two ways passes on what comes in by one, also right before it is put away', async ({
  browser,
  address,
  now,
}) => {
  const folder = sharedFolder()
  const server = await startWebdavServer()
  // Without a shell the device does not join the folder. So the phone has only the folder, the
  // desk only the server, and the laptop both: Lunch and Swim can cross only through the laptop.
  const open = async (shell: Shell | null, stored = {}) => {
    const context = await newDevice(browser, { address, now, stored })
    if (shell) await folder.join(context, shell)
    const page = await context.newPage()
    await openPlanner(page)
    return { context, page }
  }
  const phone = await open('android')
  const laptop = await open('mac', webdavDevice(server, now))
  const desk = await open(null, webdavDevice(server, now))
  const devices = [phone, laptop, desk]
  await passMinutes(devices, 1)

  await plan(phone.page, 'Lunch at 1pm')
  await plan(desk.page, 'Swim at 3pm')
  await putAway(phone.page)
  await expect.poll(folder.text).toContain('Lunch')
  await expectPlans(devices, ['Buy a calendar: 2024-01-08 true', 'Lunch: 2026-03-11 false', 'Swim: 2026-03-11 false'])
  for (const { context } of devices) await context.close()
  server.stop()
})
