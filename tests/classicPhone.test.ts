/*
 * Drives the classic phone layout in a real browser and checks three things: what the screen
 * shows, what lands in local storage, and how many steps are left for Back. A test fills the
 * store, opens the page, acts by touch, key or button, and then reads the plan back from the
 * store, where a change counts as made. Time comes from a simulated clock, so holds, countdowns
 * and midnight happen when a test moves that clock forward. Helpers at the top hold, carry and
 * slide rows; a carried row stays under the finger until the caller lifts or cancels it. The
 * default plan has tasks at 08:00, 11:00 and 14:00 and one task in the inbox, and many expected
 * times follow from it.
 */
import type { Locator, Page } from '@playwright/test'
import {
  expect,
  expectAccessible,
  expectStepsBack,
  guest,
  installBridges,
  openWith,
  phone,
  readStored,
  test,
} from './fixture'
import { fullPlan } from './fullPlan'
import { middleOf, openTab, type Point, press, setKeyboard, touch } from './gestures'

/**
 * The simulated clock has to stand on this day. The wait of 1h 30m for the task at 11:00 shows
 * that a page opens at about 09:30, so the task at 08:00 is already over.
 */
const today = '2026-03-11'

/**
 * The title doubles as the id, so one string finds both the row on the screen and the entry in the
 * store. Titles within a plan must therefore differ. The extra fields are spread last and can
 * override the defaults, such as the duration of 30 minutes or the date.
 */
const task = (title: string, startTime: string, fields = {}) => ({
  id: title,
  title,
  date: today,
  startTime,
  duration: 30,
  color: 'bg-blue-500',
  ...fields,
})

const bin = [task('Old idea', '08:00', { _deletedFrom: 'calendar', deletedAt: `${today}T07:00:00Z` })]
const water = { id: 'water', name: 'Water', icon: 'Droplets', color: 'blue', type: 'doMore', target: 8 }

// Stored values are the raw strings of local storage. Most are JSON, which is why the view is
// written with quotes inside the quotes.
test.use({
  ...phone,
  stored: {
    ...guest,
    'dar-adarave-use-24h-clock': 'true',
    'dar-adarave-mobile-default-view': '"list"',
    'dar-adarave-tasks': JSON.stringify([
      task('Breakfast', '08:00'),
      task('Call Anna', '11:00'),
      task('Write the report', '14:00', { duration: 60 }),
    ]),
    'dar-adarave-unscheduled': JSON.stringify([
      { id: 'Book a train', title: 'Book a train', duration: 45, color: 'bg-green-500', notes: 'To Hamburg' },
    ]),
  },
})

/**
 * The text matches as a substring, so a title must not be contained in another row of the same
 * plan. "At 10" is fine beside "At 11", but would match two rows beside "At 10:30".
 */
const rowOf = (page: Page, title: string) => page.locator('[data-item-startmin]', { hasText: title })

/** Opens the classic layout with these values in the store, each as JSON. */
const openWithValues = (page: Page, values: Record<string, unknown>, texts: Record<string, string> = {}) =>
  openWith(
    page,
    { ...texts, ...Object.fromEntries(Object.entries(values).map(([key, value]) => [key, JSON.stringify(value)])) },
    '/?layout=classic',
  )

/** What the present entry of the history is marked with. */
const historyMarks = (page: Page) => page.evaluate(() => Object.keys(history.state ?? {}))

/** Where and when a task stands in the store. */
const storedPlan = (page: Page, id: string) =>
  page.evaluate(id => {
    // A store without the key counts as an empty list, and an unknown id gives an undefined start
    // and date instead of an error. Polling can therefore begin before the task has arrived.
    const tasks: Record<string, unknown>[] = JSON.parse(localStorage.getItem('dar-adarave-tasks') ?? '[]')
    // Timed tasks in these plans carry no all-day flag, so a missing one is read as false and
    // comparisons can name it.
    const { startTime, isAllDay = false, date } = tasks.find(task => task.id === id) ?? {}
    return { startTime, isAllDay, date }
  }, id)

/** Holds a row until it is lifted, and carries it somewhere. */
async function carry(page: Page, row: Locator, to: Point) {
  // The finger is returned still down, so the caller has to lift, cancel or move it on. The row is
  // gripped 60 px left of its middle. The 450 ms pass on the page's clock, and the carried card
  // must be visible before the finger moves, which proves that the hold was recognised as a carry
  // and not as a scroll.
  const finger = await touch(page)
  const { x, y } = await middleOf(row)
  const from = { x: x - 60, y }
  await finger.down(from.x, from.y)
  await page.clock.runFor(450)
  await expect(page.locator('[data-carried-card]')).toBeVisible()
  await finger.move(from, to)
  return finger
}

/**
 * A swipe at constant height with no waiting in between, so it does not become a hold the way
 * carrying does.
 */
async function slide(page: Page, y: number, from: number, to: number) {
  const finger = await touch(page)
  await finger.down(from, y)
  await finger.move({ x: from, y }, { x: to, y })
  await finger.up()
}

// Each part starts from the state the one before has left: moved to 12:45, undone to 11:00, then
// dropped on the all-day strip.
test('a held finger carries a task to another hour, and to the whole day', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  const row = rowOf(page, 'Call Anna')
  await expect(page.getByText('1h 30m until Call Anna')).toBeInViewport()

  // From 11:30 to 14:00.
  const gap = await middleOf(page.locator('[data-gap-from="690"]'))
  // The gap is named by its start in minutes: 690 is 11:30. It runs 150 minutes to 14:00, so its
  // middle is 690 + 75 = 765, or 12:45. That becomes the start of the task, not its centre.
  const finger = await carry(page, row, gap)
  await expect(page.locator('[data-gap-from="690"]')).toContainText('12:45')
  await expect(page.locator('[data-carried-card]')).toContainText('12:45')
  await finger.up()
  await expect.poll(() => storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '12:45', isAllDay: false })

  // In its own place nothing changes: what is undone is the move before.
  const { x, y } = await middleOf(row)
  // The finger ends 30 px right and 5 px below where it gripped, still on the same row. Had this
  // drop been recorded as a step, the undo below would take back that one and leave the task at
  // 12:45.
  await (await carry(page, row, { x: x - 30, y: y + 5 })).up()
  await page.keyboard.press('Control+z')
  await expect.poll(() => storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '11:00' })

  // The strip comes without pushing the rows away.
  const before = await middleOf(row)
  // The strip appears only once a row is carried, so the finger first goes near the top and waits
  // for it. Its position can be measured after that, and the same finger moves on to it.
  const toStrip = await carry(page, row, { x: 60, y: 190 })
  await expect(page.getByText('Drop here to make all-day')).toBeVisible()
  // Equal coordinates before and during the carry show that the strip lies over the list. If it
  // took up room, the rows would shift under the finger.
  expect(await middleOf(row)).toEqual(before)
  await toStrip.move({ x: 60, y: 190 }, await middleOf(page.locator('[data-allday-drop]')))
  await toStrip.up()
  // An all-day task is stored with the start 00:00, so the flag is what tells it from a task at
  // midnight.
  await expect.poll(() => storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '00:00', isAllDay: true })
})

test('midnight leaves the open tab as it is, with its step for Back', async ({ page }) => {
  // One minute before midnight; the 100 seconds run below end at about 00:00:40 on the next day.
  await page.clock.setSystemTime(`${today}T23:59:00+01:00`)
  await openWithValues(page, {})
  await openTab(page, 'Inbox')
  // A property on the window does not survive a new load. Its disappearance proves that the page
  // has reloaded, and without that wait the checks below could pass on the old page.
  await page.evaluate(() => Object.assign(window, { isSamePage: true }))
  await page.clock.runFor(100_000)
  await page.waitForFunction(() => !Reflect.has(window, 'isSamePage'))
  await expect(page.getByRole('heading', { name: 'Inbox' })).toBeVisible()
  await expectStepsBack(page, 1)
  await page.goBack()
  await expect(page.getByRole('heading', { name: 'Tolvane' })).toBeVisible()
})

test('the rows of the day follow the clock', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  // From about 09:30 this leads to 11:10, and the task runs from 11:00 to 11:30, so 20 minutes are
  // left. The next two steps of ten minutes leave 10 and then none, at which point the row goes.
  // The patterns accept one minute less because the clock may have run on a little.
  await page.clock.fastForward('01:40:00')
  await expect(rowOf(page, 'Call Anna')).toContainText(/(20|19) ?m\w* left/)
  await page.clock.fastForward('10:00')
  await expect(rowOf(page, 'Call Anna')).toContainText(/(10|9) ?m\w* left/)
  await page.clock.fastForward('10:00')
  await expect(rowOf(page, 'Call Anna')).toHaveCount(0)
})

test('a task is pulled out of the inbox into the day', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  await page.getByTitle('Open inbox').click()
  const drawer = page.getByRole('region', { name: 'Inbox' })
  const from = await middleOf(drawer.getByText('Book a train'))
  const gap = await middleOf(page.locator('[data-gap-from="690"]'))
  const finger = await touch(page)
  // No time is run between touching and moving: a task leaves the drawer by being pulled, without
  // the hold that a row of the day needs.
  await finger.down(from.x, from.y)
  await finger.move(from, { x: 150, y: gap.y })
  await finger.up()
  // The inbox task lasts 45 minutes, yet gets the same 12:45 as a task of 30 in this gap, since
  // the middle of the gap sets the start. The exact comparison also checks that it has received a
  // date.
  await expect
    .poll(() => storedPlan(page, 'Book a train'))
    .toEqual({ startTime: '12:45', isAllDay: false, date: today })
  await expect(drawer).toContainText('Empty')
  // The drawer stays open after the drop, now empty, and still has its own step for Back.
  await page.goBack()
  await expect(drawer).toBeHidden()
})

// The three endings run one after the other on the same page, and the store is compared once at
// the end. A stray move in any of them would change the list of hours.
test('a carried row stays where it was when the touch is called off, joined or never moved', async ({ page }) => {
  const hours = [10, 11, 12, 13, 14, 15, 16, 17, 18, 19]
  await openWithValues(page, { 'dar-adarave-tasks': hours.map(hour => task(`At ${hour}`, `${hour}:00`)) })
  await openTab(page, 'Timeline')
  const card = page.locator('[data-carried-card]')

  const calledOff = await carry(page, rowOf(page, 'At 10'), await middleOf(rowOf(page, 'At 12')))
  await expect(card).toContainText('12:00')
  await calledOff.cancel()
  await expect(card).toBeHidden()

  const target = await middleOf(rowOf(page, 'At 13'))
  const joined = await carry(page, rowOf(page, 'At 10'), target)
  // A second finger on the tab bar ends the carry. Lifting afterwards must not drop the row
  // either, although the first finger was over another hour.
  await joined.join(target, await middleOf(page.getByRole('navigation')))
  await expect(card).toBeHidden()
  await joined.up()

  // So near the edge, a moving finger would scroll the list.
  const edge = { x: 150, y: 775 }
  const resting = await touch(page)
  // Scrolls the list by the distance between the title and the wanted height, so that this row
  // lies under a finger at y = 775, close to the lower edge.
  await page.getByText('At 16').evaluate((title, y) => {
    title.closest('.overflow-y-auto')?.scrollBy(0, title.getBoundingClientRect().y - y)
  }, edge.y)
  await resting.down(edge.x, edge.y)
  await page.clock.runFor(1500)
  // The whole text must match, so the card shows the title without a new time. Even after 1.5
  // seconds near the edge, a finger that has not moved neither scrolls the list nor proposes an
  // hour.
  await expect(card).toHaveText('At 16')
  await resting.up()
  await expect(card).toBeHidden()
  const stored: { startTime: string }[] = await readStored(page, 'dar-adarave-tasks')
  expect(stored.map(({ startTime }) => startTime)).toEqual(hours.map(hour => `${hour}:00`))
})

// Both buttons lie over the list, so the drop has to find the row beneath the button and not stop
// at the button itself.
for (const button of ['New scheduled task', 'Refocus timeline']) {
  test(`a row that is dropped on "${button}" gets the hour below it`, async ({ page }) => {
    // So many that the list still scrolls on when the row is dropped.
    const hours = Array.from({ length: 28 }, (_, half) => `${10 + Math.floor(half / 2)}:${half % 2 ? '30' : '00'}`)
    // The 28 tasks start every half hour from 10:00; the last index, 27, gives 10 + 13 = 23 and an
    // odd half, so 23:30.
    await openWithValues(page, { 'dar-adarave-tasks': hours.map(hour => task(`At ${hour}`, hour)) })
    await openTab(page, 'Timeline')
    const foot = { x: 195, y: 730 }
    const finger = await carry(page, rowOf(page, 'At 10:00'), foot)
    await finger.move(foot, { ...(await middleOf(page.getByRole('button', { name: button }))), y: 731 })
    // How far the list has scrolled by now is not fixed, so any hour from 11 on is accepted. The
    // row's own 10:00 does not match, and neither does a card that shows no time.
    await expect(page.locator('[data-carried-card]')).toContainText(/^(1[1-9]|2)/)
    await finger.up()
    await expect
      .poll(() => storedPlan(page, 'At 10:00'))
      .toMatchObject({ startTime: expect.stringMatching(/^(1[1-9]|2)/) })
  })
}

// The finger goes to the same point near the foot in both plans. With three tasks there is nothing
// to drop on; with ten, the end of the list is there.
test('at the end of a long list, a row comes after the last one; below a short one and on the tab bar, it stays', async ({
  page,
}) => {
  const hours = [10, 11, 12, 13, 14, 15, 16, 17, 18, 19]
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  const foot = { x: 195, y: 760 }
  await (await carry(page, rowOf(page, 'Call Anna'), foot)).up()
  // Nothing should change here, so the store is read once; polling would be content with the old
  // value at once.
  expect(await storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '11:00' })

  await openWithValues(page, { 'dar-adarave-tasks': hours.map(hour => task(`At ${hour}`, `${hour}:00`)) })
  await openTab(page, 'Timeline')
  await (await carry(page, rowOf(page, 'At 10'), await middleOf(page.getByRole('navigation')))).up()
  expect(await storedPlan(page, 'At 10')).toMatchObject({ startTime: '10:00' })
  const finger = await carry(page, rowOf(page, 'At 10'), foot)
  // The last task starts at 19:00 and lasts 30 minutes, so the place after it is 19:30.
  await expect(page.locator('[data-carried-card]')).toContainText('19:30')
  await finger.up()
  await expect.poll(() => storedPlan(page, 'At 10')).toMatchObject({ startTime: '19:30' })
})

test('a routine blocks a drop, and its own move is no step to undo', async ({ page }) => {
  const stretch = { id: 'r', name: 'Stretch', bucket: 'everyday', startTime: '10:00', duration: 15 }
  // The date of the routines is passed among the texts because it is stored as a bare string; as a
  // value it would get JSON quotes.
  await openWithValues(
    page,
    { 'dar-adarave-routines-enabled': true, 'dar-adarave-today-routines': [stretch] },
    { 'dar-adarave-routines-date': today },
  )
  await openTab(page, 'Timeline')
  const blocked = await carry(page, rowOf(page, 'Call Anna'), await middleOf(rowOf(page, 'Stretch')))
  await expect(page.locator('[data-carried-card]')).toContainText('Blocked')
  await blocked.up()

  // Completing the task puts one known step on the undo stack. The routine is moved after it, so
  // the undo further down shows which of the two was recorded last.
  await rowOf(page, 'Call Anna').getByRole('button', { name: 'Mark complete' }).tap()
  // Its notice covers no button.
  await expect(page.getByText('Task completed')).toBeVisible()
  // A trial tap waits until the button could be hit, and fails if something lies over it, but does
  // not press it.
  await page.getByRole('button', { name: 'New scheduled task' }).tap({ trial: true })
  await (await carry(page, rowOf(page, 'Stretch'), await middleOf(rowOf(page, 'Write the report')))).up()
  await expect.poll(() => readStored(page, 'dar-adarave-today-routines')).toMatchObject([{ startTime: '14:00' }])
  // Dropping ends with a lifted finger on the screen, which must not count as a tap that ticks the
  // routine off.
  await expect(page.getByRole('button', { name: 'Stretch' })).toHaveAttribute('aria-pressed', 'false')
  // The completion is taken back, not the routine's move. The 11:00 checked afterwards also shows
  // that the blocked drop left the task alone.
  await page.keyboard.press('Control+z')
  await expect(rowOf(page, 'Call Anna').getByRole('button', { name: 'Mark complete' })).toBeVisible()
  expect(await storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '11:00' })
})

test('only what is the user’s own and happens once is offered to the inbox', async ({ page }) => {
  await openWith(page, fullPlan, '/?layout=classic')
  await openTab(page, 'Timeline')
  const toInbox = (title: string) => rowOf(page, title).getByRole('button', { name: 'Move to Inbox' })
  await expect(toInbox('Design review')).toHaveCount(1)
  for (const title of ['Send the contract', 'Review the inbox']) {
    // Finding the edit button first proves that the row is there and has its buttons. Without
    // this, a missing row would also have no inbox button and the next check would pass for
    // nothing.
    await expect(rowOf(page, title).getByRole('button', { name: 'Edit', exact: true })).toHaveCount(1)
    await expect(toInbox(title)).toHaveCount(0)
  }
})

test('Back closes whatever is open, and nothing else', async ({ page }) => {
  // The values are spread over the texts, so the bin given here wins over one of the same key in
  // the full plan.
  await openWithValues(page, { 'dar-adarave-recycle-bin': bin }, fullPlan)
  // For each tab, a list of ways to open something. Each way is a list of buttons pressed in turn,
  // so the daily summary is opened first and then its line about what is incomplete.
  const openers: Record<string, (string | RegExp)[][]> = {
    ZELVO: [['Search'], ['Filter by Tag'], [/^Recycle Bin/], ['Daily Note'], ['Daily Summary', '1 incomplete']],
    Timeline: [['Wednesday, Mar 11'], ['Notes / links'], [/^Edit$/], [/^New scheduled task/i]],
    Inbox: [['Filter inbox'], ['Notes'], ['Deadline'], ['New Inbox Task']],
  }
  const open = page.locator('[role=dialog], [role=menu]')
  for (const [tab, ways] of Object.entries(openers)) {
    await openTab(page, tab)
    // Home is the bottom of the history and has no mark; the other tabs have one. Something open
    // adds exactly one more, so a sheet on the timeline makes two marks and two steps, and Back
    // must return to one.
    const marks = tab === 'ZELVO' ? [] : ['phoneTab']
    for (const buttons of ways) {
      await test.step(buttons.join(', '), async () => {
        for (const name of buttons) await press(page, name)
        await expect(open).toHaveCount(1)
        await expect.poll(() => historyMarks(page)).toHaveLength(marks.length + 1)
        await expectStepsBack(page, marks.length + 1)
        await page.goBack()
        await expect(open).toHaveCount(0)
        await expect(page.locator('nav [aria-current=page]')).toContainText(tab)
        await expect.poll(() => historyMarks(page)).toEqual(marks)
      })
    }
  }
  // One entry for all tabs.
  await page.goBack()
  // The tabs were visited in the order home, timeline, inbox. If each had its own entry, this Back
  // would stop at the timeline.
  await expect(page.locator('nav [aria-current=page]')).toContainText('ZELVO')
})

test('what the wide screens’ views open has one step for Back, and a reload leaves none', async ({ page }) => {
  // The task was planned for two days earlier and has been deferred once, which gives it a history
  // to show.
  const originalPlan = { date: '2026-03-09', startTime: '09:00', duration: 30 }
  await openWithValues(page, {
    'dar-adarave-mobile-default-view': 'grid',
    'dar-adarave-day-windows': { [today]: { start: '12:00', stop: '20:00' } },
    'dar-adarave-tasks': [
      task('Dentist', '10:00', { duration: 90, originalPlan, deferrals: 1 }),
      task('Fair', '10:00', { date: '2026-03-12', imported: true, importSource: 'file' }),
    ],
  })
  await openTab(page, 'Timeline')
  const card = page.locator('[data-task-id=Dentist]')
  const ways = {
    'plan history': () => card.getByRole('button', { name: /history/i }).tap(),
    'task menu': () => card.dispatchEvent('contextmenu'),
    'day window': () => page.locator('[data-day-window-marker] button').first().tap(),
    notice: () => card.getByRole('button', { name: 'Postpone' }).tap(),
    'key help': () => page.keyboard.press('?'),
  }
  const open = page.locator('[role=dialog], [role=menu]')
  // The ways share one page, so each has to be closed completely before the next. Two steps are
  // expected while something is open, one for it and one for the tab, and one step after Back.
  for (const [name, way] of Object.entries(ways)) {
    await test.step(name, async () => {
      await way()
      await expect(open.first()).toBeVisible()
      await expectStepsBack(page, 2)
      await page.goBack()
      await expect(open).toHaveCount(0)
      await expectStepsBack(page, 1)
    })
  }
  await page.reload()
  await expect(page.locator('nav [aria-current=page]')).toContainText('ZELVO')
  // A reload forgets the tab and starts at home, so the entry that the timeline had made must not
  // remain as a step that leads nowhere.
  await expectStepsBack(page, 0)
})

test('what is closed by its own buttons leaves no step for Back', async ({ page }) => {
  await openWithValues(page, { 'dar-adarave-recycle-bin': bin })
  // Home comes last: returning to it through the tab bar has to remove the entry of the tabs, just
  // as Back would.
  for (const tab of ['Timeline', 'Inbox', 'ZELVO']) await openTab(page, tab)
  await expect.poll(() => historyMarks(page)).toEqual([])

  await press(page, /^Recycle Bin/)
  await press(page, 'Empty All')
  await expect(page.getByRole('button', { name: 'Cancel' })).toBeVisible()
  // The question lies on top of the bin, and each has a step of its own. Back closes the question
  // alone, and the bin still lists its task.
  await expectStepsBack(page, 2)
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveText(/^Recycle Bin.*Old idea/)
  await press(page, 'Empty All')
  await page.getByRole('button', { name: /^Delete/ }).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // Confirming closes the question and the bin together, so both of their entries have to go, not
  // just the upper one.
  await expect.poll(() => historyMarks(page)).toEqual([])
})

test.describe('typed notes', () => {
  const leave: Record<string, (page: Page) => Promise<unknown>> = {
    Back: page => page.goBack(),
    'a tap beside the sheet': page => page.touchscreen.tap(72, 270),
    'a reload': page => page.reload(),
  }
  // Pairs of a view and a way to leave it. The second word must be a key of the table above, which
  // the constant types keep literal.
  for (const [view, way] of [
    ['list', 'a tap beside the sheet'],
    ['list', 'a reload'],
    ['grid', 'Back'],
    ['sched', 'Back'],
  ] as const) {
    test(`are kept when the ${view} is left by ${way}`, async ({ page }) => {
      await page.goto('/?layout=classic')
      await openTab(page, 'Timeline')
      const cycler = page.getByRole('button', { name: /Switch to/ })
      // The button's text names the view in force, so it is tapped until that is the wanted one.
      // For the list, which is the default, no tap is needed.
      while (!(await cycler.innerText()).toLowerCase().includes(view)) await cycler.tap()
      // The views mark their cards with different attributes, and whichever is on the screen is
      // found.
      const card = page.locator('[data-task-id="Call Anna"], [data-sched-task="Call Anna"]')
      await card.getByRole('button', { name: /notes/i }).tap()
      const notes = page.getByRole('dialog', { name: 'Call Anna' })
      await notes.getByRole('textbox', { name: 'Notes' }).fill('Ask about Sunday')
      await notes.getByPlaceholder('Subtask title').fill('Find her number')
      await leave[way]?.(page)
      await expect(notes).toBeHidden()
      // The empty objects stand for the tasks before and after, which may hold anything, but the
      // list must have three entries in this order. Neither the note nor the subtask was confirmed
      // by a key or button; leaving alone has to store them, even when that is a reload.
      await expect
        .poll(() => readStored(page, 'dar-adarave-tasks'))
        .toMatchObject([{}, { notes: 'Ask about Sunday', subtasks: [{ title: 'Find her number' }] }, {}])
      // The tap has ticked nothing beneath.
      expect(JSON.stringify(await readStored(page, 'dar-adarave-tasks'))).not.toContain('"completed":true')
    })
  }
})

test('a title that is being typed is kept when Back leaves the inbox', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Inbox')
  await page.getByText('Book a train').dblclick()
  await page.getByRole('combobox').fill('Book a night train')
  // The title has been typed without Enter, so leaving the tab has to finish the edit before the
  // field disappears.
  await page.goBack()
  await expect.poll(() => readStored(page, 'dar-adarave-unscheduled')).toMatchObject([{ title: 'Book a night train' }])
})

test('the day leads to its tasks on the timeline, whatever day is open there', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  // Puts the timeline on the next day first. A task tapped at home then has to bring back its own
  // day as well as scroll to the row.
  await press(page, 'Next, by current view')
  await expect(page.getByRole('heading', { name: 'Thursday, Mar 12' })).toBeVisible()
  // The second one is over, and folded away among the earlier items.
  for (const title of ['Write the report', 'Breakfast']) {
    await openTab(page, 'ZELVO')
    await page.getByRole('button', { name: title }).tap({ position: { x: 100, y: 15 } })
    await expect(rowOf(page, title)).toBeInViewport()
  }
})

test('an inbox card is slid aside to be edited, or to be given a time', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Inbox')
  // The height is measured once and used for both slides, so the card must lie in the same place
  // after the dialog has closed.
  const { y } = await middleOf(page.getByText('45 min'))
  // A slide of 240 px to the left opens the editor. The one of 250 px to the right further down
  // offers a time instead.
  await slide(page, y, 280, 40)
  await expect(page.getByRole('dialog').getByRole('button', { name: /^Save/ })).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await slide(page, y, 80, 330)
  await press(page, 'Add to Schedule')
  await expect.poll(() => storedPlan(page, 'Book a train')).toMatchObject({ date: today })
  await expect(page.getByText('Inbox zero')).toBeVisible()
})

test('a held habit opens its count and adds nothing, however long the finger stays', async ({ page }) => {
  await openWithValues(page, { 'dar-adarave-habits-enabled': true, 'dar-adarave-habits': [water] })
  const ring = page.getByRole('button', { name: /^Water:/ })
  // The tap sets the count to 1. The hold must not add to it, and the dialog's button with exactly
  // "1" fails to appear if it does.
  await ring.tap()
  const { x, y } = await middleOf(ring)
  const finger = await touch(page)
  await finger.down(x, y)
  await page.clock.runFor(600)
  // Browsers send this event during a long press. It comes halfway through a hold of 1.2 seconds,
  // so that neither the event nor the time after it opens or counts anything twice.
  await ring.dispatchEvent('contextmenu')
  await page.clock.runFor(600)
  await finger.up()
  await page.getByRole('dialog', { name: 'Water' }).getByRole('button', { name: '1', exact: true }).tap()
  await page.keyboard.type('5')
  // The typed 5 is confirmed by nothing but Back, which both closes the dialog and keeps the
  // number.
  await page.goBack()
  await expect(ring).toHaveAccessibleName('Water: 5/8')
})

test('a swipe turns from the habits to the goals and back, and counts no habit', async ({ page }) => {
  await openWithValues(page, {
    'dar-adarave-habits-enabled': true,
    'dar-adarave-habits': [water],
    'dar-adarave-goals-projects-enabled': true,
    'dar-adarave-goals': [{ id: 'run', title: 'Run a marathon', status: 'active' }],
  })
  const [ring, goal] = [page.getByRole('button', { name: /^Water:/ }), page.getByText('Run a marathon')]
  const { x, y } = await middleOf(ring)
  // The swipe begins on the ring itself, so it would count the habit if the lifted finger were
  // taken for a tap; the name read at the end still says 0 of 8.
  await slide(page, y, x, x - 100)
  await expect(goal).toBeVisible()
  // 40 px are too short to turn the page and leave the goals in place, while the 150 px of the
  // next swipe turn it back.
  await slide(page, y, 100, 140)
  await expect(goal).toBeVisible()
  await slide(page, y, 100, 250)
  await expect(ring).toHaveAccessibleName('Water: 0/8')
})

test('the summary opens as it was left', async ({ page }) => {
  await page.goto('/?layout=classic')
  await press(page, 'Daily Summary')
  // The section is folded at first. Opening it, closing the dialog and opening that again must
  // show it unfolded without another tap.
  await expect(page.getByText('Tasks scheduled')).toBeHidden()
  await page.getByText('All-Time Summary').tap()
  await page.goBack()
  await press(page, 'Daily Summary')
  await expect(page.getByText('Tasks scheduled')).toBeVisible()
})

test('the project of an all-day task narrows the inbox, and leaves its other filters', async ({ page }) => {
  // Three inbox tasks tell the filters apart. One is of the project and open, one is of the
  // project but completed, and one has no project. Just the first may remain: the project hides
  // the third, and the setting for completed tasks, which must stay in force, hides the second.
  const waiting = (title: string, fields: object) => ({ id: title, title, projectId: 'p', ...fields })
  await openWithValues(page, {
    'dar-adarave-tasks': [task('Choose tiles', '00:00', { isAllDay: true, projectId: 'p' })],
    'dar-adarave-unscheduled': [
      waiting('Paint', {}),
      waiting('Measure', { completed: true }),
      { id: 1, title: 'Read' },
    ],
    'dar-adarave-goals-projects-enabled': true,
    'dar-adarave-projects': [{ id: 'p', title: 'Kitchen', status: 'active' }],
    'dar-adarave-mobile-default-view': 'grid',
    hideCompletedInbox: true,
  })
  await openTab(page, 'Timeline')
  await page.getByTitle('Filter: Kitchen').tap()
  await openTab(page, 'Inbox')
  await expect(page.locator('[data-task-id]')).toHaveText([/Paint/])
})

test('the tab bar stands above the keyboard, but not above one that leaves with the daily note', async ({ page }) => {
  await page.goto('/?layout=classic')
  // The distance from the bottom of the window to the bottom of the bar: 0 when the bar rests at
  // the foot, 300 when it stands on a keyboard of that height.
  const covered = () => page.getByRole('navigation').evaluate(bar => innerHeight - bar.getBoundingClientRect().bottom)
  await press(page, 'Daily Note')
  await setKeyboard(page, 300)
  await expect.poll(covered).toBe(300)
  // From here on, time passes only through the two runs below, which makes the moments after
  // closing exact. The given time has to lie ahead of the page's clock, since it cannot be wound
  // back.
  await page.clock.pauseAt('2026-03-11T09:40:00+01:00')
  await page.keyboard.press('Escape')
  await page.clock.runFor(300)
  // The keyboard is still set to 300 here, yet 300 ms after the note has closed the bar stays
  // down, as if the keyboard were already leaving. Another 200 ms later the keyboard is still
  // there, so the bar rises to it.
  expect(await covered()).toBe(0)
  await page.clock.runFor(200)
  await expect.poll(covered).toBe(300)
})

test('a field right above the keyboard stays in sight as the tab bar rises', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Settings')
  await press(page, 'App Settings')
  const field = page.getByRole('textbox', { name: 'Tag to add to follow-up tasks' })
  await field.focus()
  const bottom = () => field.evaluate(element => element.getBoundingClientRect().bottom)
  await field.evaluate(element => {
    // Scrolls the field's lower edge to exactly where a keyboard of 300 px will begin. The 544
    // checked below is a window height of 844 minus 300.
    const above = element.getBoundingClientRect().bottom - (innerHeight - 300)
    element.closest('.overflow-y-auto')?.scrollBy(0, above)
  })
  expect(Math.abs((await bottom()) - 544)).toBeLessThan(2)
  await setKeyboard(page, 300)
  const bar = page.getByRole('navigation')
  // The keyboard alone would just spare the field, but the bar rises into its place. The field
  // must therefore have moved up to at least 28 px above the middle of the bar.
  await expect.poll(async () => (await bottom()) <= (await middleOf(bar)).y - 28).toBe(true)
})

test('with text at 200 %, nothing is pushed out of the window', async ({ page }) => {
  // The script runs before the page's own on every load. It sets the size when the document's
  // state changes, by which time the root element is there to take the style.
  await page.addInitScript(() => {
    const enlarge = () => document.documentElement.style.setProperty('font-size', '200%')
    document.addEventListener('readystatechange', enlarge)
  })
  const widest = () =>
    page.evaluate(() => {
      const controls = [
        ...document.querySelectorAll('nav button, header button, main > div > div button, [role=dialog] button'),
      ]
      // A button that is cut off by its container does not widen the document, so the right edges
      // are measured besides the scroll width, and the largest of them counts.
      const rights = controls.map(control => control.getBoundingClientRect().right)
      return Math.max(document.documentElement.scrollWidth, ...rights)
    })
  await openWith(page, { ...fullPlan, 'dar-adarave-mobile-default-view': '"grid"' }, '/?layout=classic')
  for (const tab of ['Inbox', 'Settings', 'Timeline']) {
    await openTab(page, tab)
    await expect.poll(widest, tab).toBeLessThanOrEqual(phone.viewport.width)
  }
  const cut = page
    .locator('h1 span, [data-task-id="Pay the rent"] p')
    .evaluateAll(texts => texts.filter(text => text.scrollWidth > text.clientWidth + 1).length)
  // Text is taken as cut when its content is more than 1 px wider than its box; the pixel allows
  // for rounding.
  expect(await cut).toBe(0)
  await press(page, 'New scheduled task')
  await expect(page.getByRole('dialog').getByRole('button', { name: 'Red' })).toBeVisible()
  expect(await widest()).toBeLessThanOrEqual(phone.viewport.width)
})

test('the tabs count what waits, and a project chosen at home narrows the timeline', async ({ page }) => {
  // Ten tasks from 07:00 to 07:30 are over when the page opens at about 09:30. The timeline's
  // badge stops at 9+, while that of the inbox shows its 12 in full.
  const over = Array.from({ length: 10 }, (_, index) => task(`Over ${index}`, '07:00'))
  await openWithValues(page, {
    'dar-adarave-tasks': [task('Choose tiles', '11:00', { projectId: 'p' }), task('Call Anna', '12:00'), ...over],
    'dar-adarave-unscheduled': [...Array(12).keys()].map(id => ({ id: `some day ${id}`, title: 'Some day' })),
    'dar-adarave-goals-projects-enabled': true,
    'dar-adarave-projects': [{ id: 'p', title: 'Kitchen', status: 'active' }],
    'dar-adarave-mobile-default-view': 'grid',
  })
  await expect(page.getByRole('navigation').getByRole('button')).toHaveText([
    'ZELVO',
    '9+Timeline',
    '12Inbox',
    'Goals',
    'Settings',
  ])
  // The event is sent straight to the button, without the checks and scrolling that go with a real
  // tap.
  await page.getByRole('button', { name: 'Kitchen' }).dispatchEvent('click')
  await openTab(page, 'Timeline')
  await expect(page.locator('[data-task-id]')).toHaveText([/Choose tiles/])
})

test('it narrows the list of the day, too, and ends with its last task there', async ({ page }) => {
  await openWithValues(page, {
    'dar-adarave-tasks': [task('Choose tiles', '11:00', { projectId: 'p' }), task('Call Anna', '12:00')],
    'dar-adarave-unscheduled': [{ id: 'Pay rent', title: 'Pay rent', deadline: '2026-03-11' }],
    'dar-adarave-goals-projects-enabled': true,
    'dar-adarave-projects': [{ id: 'p', title: 'Kitchen', status: 'active' }],
  })
  await page.getByTitle('Filter: Kitchen').tap()
  await openTab(page, 'Timeline')
  await expect(page.locator('[data-task-id]')).toHaveText([/Choose tiles/])
  // This takes the last task of the project off the day. The filter then has to end by itself, or
  // the list would stay empty; instead the task due today and the one at 12:00 come back.
  await rowOf(page, 'Choose tiles').getByRole('button', { name: 'Move to Inbox' }).tap()
  await expect(page.locator('[data-task-id]')).toHaveText([/Pay rent/, /Call Anna/])
})

test('a small phone that its keyboard makes wider than high is not asked to be turned', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Inbox')
  await press(page, 'New Inbox Task')
  const session = await page.context().newCDPSession(page)
  // The protocol can make the window smaller than the screen, as a keyboard does: 390 by 330 in a
  // screen of 390 by 600 that still reports portrait. Width against height alone would look like a
  // turned phone.
  await session.send('Emulation.setDeviceMetricsOverride', {
    ...{ width: 390, height: 330, screenWidth: 390, screenHeight: 600, deviceScaleFactor: 1, mobile: true },
    screenOrientation: { type: 'portraitPrimary', angle: 0 },
  })
  await page.waitForFunction(() => innerHeight < innerWidth)
  await page.keyboard.type('Buy stamps')
  await expect(page.getByText('Please rotate your device')).toBeHidden()
})

test('the widgets hear of the day, and of each change', async ({ page }) => {
  const calls = await installBridges(page, () => ({ TolvaneNative: { updateWidgetSnapshot() {} } }))
  // Reads the argument of the last call, since each change sends a new snapshot. Before the first
  // call it gives an empty object, so polling goes on instead of failing in the parser.
  const latest = () =>
    JSON.parse(String(calls.findLast(([name]) => name === 'TolvaneNative.updateWidgetSnapshot')?.[1] ?? '{}'))
  await page.goto('/?layout=classic')
  await expect.poll(latest).toMatchObject({
    date: today,
    overdueToday: [{ title: 'Breakfast' }],
    nextTask: { title: 'Call Anna' },
    daySummary: { upNext: { timeLabel: 'at 11:00' } },
    reloadWidgets: true,
  })
  await openTab(page, 'Timeline')
  await rowOf(page, 'Call Anna').getByRole('button', { name: 'Postpone' }).tap()
  // Postponing moves the task to the first of the following days, and the one at 14:00 becomes the
  // next of today. The two empty objects accept any content but fix the number of days at three.
  await expect.poll(latest).toMatchObject({
    nextTask: { title: 'Write the report' },
    days: [{ nextTask: { title: 'Call Anna' } }, {}, {}],
  })
  expect(latest().monthWindow.days).toHaveLength(49)
})

test.describe('in a narrow window with a mouse', () => {
  // Overrides the phone settings from the top of the file, so the same narrow layout is used
  // without touch.
  test.use({ viewport: { width: 700, height: 900 }, isMobile: false, hasTouch: false })

  for (const [tab, ...buttons] of [
    ['Inbox', 'Schedule'],
    ['Timeline', /^Inbox$/, 'Book a train'],
  ] as const) {
    test(`a task of the inbox gets its time from the tab ${tab}`, async ({ page }) => {
      await page.goto('/?layout=classic')
      await openTab(page, tab)
      // The buttons are pressed in this order and both ways end in the same dialog. From the
      // timeline, the inbox has to be opened and the task chosen first.
      for (const name of [...buttons, 'Add to Schedule']) await press(page, name)
      await expect.poll(() => storedPlan(page, 'Book a train')).toMatchObject({ date: today })
      // Scheduling moves the task as a whole: its notes go along, and the inbox keeps no copy.
      expect(await readStored(page, 'dar-adarave-tasks')).toContainEqual(
        expect.objectContaining({ notes: 'To Hamburg' }),
      )
      expect(await readStored(page, 'dar-adarave-unscheduled')).toEqual([])
    })
  }

  test('the key for routines opens their page', async ({ page }) => {
    await openWith(page, fullPlan, '/?layout=classic')
    await openTab(page, 'Inbox')
    await page.keyboard.press('r')
    await expect(page.getByRole('heading', { name: "Today's Routine" })).toBeVisible()
  })
})

for (const look of ['light', 'dark']) {
  test(`everybody can use the tabs and sheets, ${look}`, async ({ page }) => {
    // The setting is stored as a JSON boolean, and the full plan lies beneath it so that the tabs
    // have content to check.
    await openWithValues(page, { 'dar-adarave-darkmode': look === 'dark', 'dar-adarave-recycle-bin': bin }, fullPlan)
    // White on the colour of a task, and what is dimmed because it is over or has no task.
    const check = () => expectAccessible(page, '.opacity-50, .opacity-40')
    const sheets = {
      ZELVO: ['Filter by Tag', /^Recycle Bin/, 'Daily Summary'],
      Timeline: ['Notes / links', /^Inbox$/],
      Inbox: ['Filter inbox'],
    }
    for (const [tab, buttons] of Object.entries(sheets)) {
      await openTab(page, tab)
      // The tab is checked by itself before its sheets. Each sheet has to be hidden before the
      // next button is pressed, or two of them would be checked at once.
      await check()
      for (const name of buttons) {
        await press(page, name)
        await check()
        await page.keyboard.press('Escape')
        await expect(page.getByRole('dialog')).toBeHidden()
      }
    }
  })
}
