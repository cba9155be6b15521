/*
 * Takes the classic layout through its work at many window sizes: planning a day by mouse or by
 * keys, the inbox and its archive, habits, notes, weather and languages. Most groups share one set
 * of stored tasks, a goal and a habit, and set their own window or touch screen. What is saved is
 * read back from the page's storage by polling, since a write may come after the change is seen.
 * Other tests measure instead: they compare the width of a text with the room it has, because a
 * cut text still reads as whole in the document. The order of steps within a test matters, as each
 * one builds on the state the last one left.
 */
import type { Locator, Page } from '@playwright/test'
import { joinWindows } from './desktopShell'
import { expect, expectAccessible, guest, openWith, readStored, test } from './fixture'
import { fullPlan } from './fullPlan'
import { drag, middleOf, touch } from './gestures'
import { recycleBin } from './tasksToEdit'

/**
 * The other dates are set around this day, which the page takes for the current one.
 */
const today = '2026-03-11'
/**
 * The id is the title as well, so a card can be found by either. Fields given by the caller come
 * last and replace the defaults.
 */
const task = (id: string, fields: object) => ({ id, title: id, duration: 60, color: 'bg-blue-600', ...fields })

/**
 * One task lies two days back, one is earlier today and one is three weeks ahead. In the inbox one
 * is open and one is done, which gives the filters and the counts something to tell apart.
 */
const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    task('taxes', { date: '2026-03-09', startTime: '10:00', duration: 90 }),
    task('breakfast', { date: today, startTime: '08:00', duration: 30 }),
    task('concert', { date: '2026-04-02', startTime: '20:00' }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([
    task('idea', {}),
    task('letter', { completed: true, completedAt: '2026-03-10T09:00:00+01:00' }),
  ]),
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-goals': JSON.stringify([{ id: 'g', title: 'Marathon', status: 'active', targetDate: '2026-03-13' }]),
  'dar-adarave-habits': JSON.stringify([
    { id: 'h', name: 'Water', icon: 'Droplets', color: 'blue', type: 'doMore', target: 8 },
  ]),
}

/**
 * A name given as a string matches a part of the accessible name, so the tab is still found when
 * its count is joined on, as in Inbox2.
 */
const inbox = (page: Page) => page.getByRole('tab', { name: 'Inbox' })
const panel = (page: Page) => page.getByRole('tabpanel')
/**
 * A task with a deadline has a card here and another in its day. This helper and the next keep the
 * two apart by the place they search.
 */
const inboxCard = (page: Page, title: string) => page.locator('[data-inbox]').getByRole('group', { name: title })
const dayCard = (page: Page, title: string) => page.locator('[data-date-column]').getByRole('group', { name: title })
/**
 * The name is matched loosely here, as a part and in either case. Where several buttons fit, the
 * caller has to narrow the search or pick one.
 */
const button = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name })
const titleField = (page: Page) => page.getByRole('dialog').getByLabel('Title', { exact: true })
const notesField = (within: Page | Locator) => within.getByRole('textbox', { name: 'Notes' })
/**
 * Gives what is stored at this moment. Callers poll it until the expected change has been written.
 */
const storedTasks = (page: Page) => readStored(page, 'dar-adarave-tasks')
const storedInbox = (page: Page) => readStored(page, 'dar-adarave-unscheduled')

/**
 * The deadline is today, so this inbox task is drawn in the day as well and has two cards.
 */
const withDeadline = { 'dar-adarave-unscheduled': JSON.stringify([task('present', { deadline: today })]) }

test.describe('on a desk', () => {
  test.use({ stored, viewport: { width: 1300, height: 900 } })
  test.beforeEach(async ({ page }) => {
    await page.goto('/?layout=classic')
    // Holds a test back until the stored tasks are on the page.
    await expect(panel(page).getByText('taxes')).toBeVisible()
  })

  test('what was left behind goes where its button says, and comes back', async ({ page }) => {
    await expectAccessible(page)
    const overdue = panel(page).getByRole('listitem').filter({ hasText: 'taxes' })
    // The count includes the done task: idea and letter make 2, and taxes makes it 3.
    await expect(inbox(page)).toHaveText('Inbox2')
    await overdue.getByRole('button', { name: 'To Inbox' }).click()
    await expect(inbox(page)).toHaveText('Inbox3')
    await expect(overdue).toHaveCount(0)
    await page.getByRole('status').getByRole('button', { name: 'Undo' }).click()
    await expect(overdue).toBeVisible()

    const agenda = panel(page).getByRole('listitem').filter({ hasText: 'breakfast' })
    // Breakfast ran from 8:00 for 30 minutes, so by the page's clock it is already past although
    // it belongs to today.
    await expect(agenda).toContainText('Overdue')
    await agenda.getByRole('button', { name: 'Mark complete' }).click()
    await expect(agenda).toHaveCount(0)
  })

  test('done tasks leave the inbox for the archive and return', async ({ page }) => {
    await inbox(page).click()
    const letter = page.locator('[data-inbox] [data-task-id=letter]')
    await letter.getByRole('button', { name: 'Archive task' }).click()
    await expect(letter).toHaveCount(0)
    await page.getByRole('button', { name: 'Archived (1)' }).click()
    await page.getByRole('button', { name: 'Restore', exact: true }).click()
    // The done task has to be back before the filter is set, or its absence afterwards would prove
    // nothing.
    await expect(letter).toBeVisible()

    await page.getByRole('button', { name: 'Filter Inbox' }).click()
    await page.getByRole('button', { name: 'Incomplete only' }).click()
    await page.keyboard.press('Escape')
    await expect(letter).toHaveCount(0)
    // The count follows the filter: of idea and letter only the open one is left.
    await expect(inbox(page)).toHaveText('Inbox1')
  })

  test('a held habit opens its count and is not counted', async ({ page }) => {
    const ring = panel(page).getByRole('button', { name: /^Water/ })
    await ring.click()
    await expect(ring).toHaveAccessibleName('Water: 1/8')
    // With a mouse, the right button takes the place of holding. Had it counted too, the editor
    // would show 2 and the button named 1 below would not be found.
    await ring.click({ button: 'right' })
    const editor = page.getByRole('dialog', { name: 'Water' })
    await editor.getByRole('button', { name: '1', exact: true }).click()
    // The press on the figure turns it into a field. Enter takes the 7 over, and Escape then
    // closes the editor.
    await page.keyboard.type('7')
    await page.keyboard.press('Enter')
    await page.keyboard.press('Escape')
    await expect(editor).toHaveCount(0)
    await expect(ring).toHaveAccessibleName('Water: 7/8')
  })

  test('the date, the filters and what is being typed outlive a narrow window', async ({ page }) => {
    await page.setViewportSize({ width: 1700, height: 900 })
    await inbox(page).click()
    await button(page, 'Filter Inbox').click()
    await button(page, 'Incomplete only').click()
    await page.keyboard.press('Escape')
    await page.getByRole('heading', { level: 1 }).getByRole('button').click()
    await button(page.getByRole('dialog'), 'Next').click()
    // The comma keeps April 20 to April 29 from matching.
    await button(page, /April 2,/).click()
    await button(page, 'New Task').click()
    await titleField(page).fill('Half a thought')

    // Down to a phone's width and back again, with the form open all the while.
    for (const width of [390, 1700]) {
      await page.setViewportSize({ width, height: 900 })
      // Shows that the layout really changed: the side column exists above 720 pixels and not
      // below. Without that, a title still in place would say little.
      await expect(page.locator('aside')).toHaveCount(width > 720 ? 1 : 0)
      await expect(titleField(page)).toHaveValue('Half a thought')
    }
    await titleField(page).press('Enter')
    // The list names exactly two cards. The done letter is missing, so the filter has survived.
    await expect(page.locator('[data-inbox]').getByRole('group')).toHaveText([/idea/, /Half a thought/])
    // The concert is on April 2, the day chosen before the window shrank, so its card shows that
    // the date has survived as well.
    await expect(page.locator('[data-task-id=concert]')).toBeAttached()
  })

  test('a title and notes typed on a card outlive a narrow window and another tab', async ({ page }) => {
    await inbox(page).click()
    await button(inboxCard(page, 'idea'), 'Notes').click()
    await page.keyboard.type('In green')
    // The window shrinks while the cursor is still in the notes, with no key or click to finish
    // the edit. The words must be stored all the same.
    await page.setViewportSize({ width: 390, height: 900 })
    await expect.poll(() => storedInbox(page)).toContainEqual(expect.objectContaining({ notes: 'In green' }))
    await page.setViewportSize({ width: 1300, height: 900 })

    await inboxCard(page, 'idea').getByText('idea').dblclick()
    // Puts the cursor behind the old title, so that the words are added and not written over it.
    await page.keyboard.press('End')
    await page.keyboard.type(' for Ann')
    await page.setViewportSize({ width: 390, height: 900 })
    // Waits until the narrow layout stands. Otherwise the two changes of size could follow each
    // other so fast that the page never left the wide one.
    await expect(page.locator('aside')).toHaveCount(0)
    await page.setViewportSize({ width: 1300, height: 900 })
    // Going to another tab takes the inbox away while its title is being edited, and the new title
    // must be stored nonetheless.
    await page.getByRole('tab', { name: 'ZELVO' }).click()
    await expect.poll(() => storedInbox(page)).toContainEqual(expect.objectContaining({ title: 'idea for Ann' }))
  })

  test('an overdue row leads to its task', async ({ page }) => {
    await panel(page).getByRole('button', { name: 'taxes' }).click()
    // Being in the document is not enough here: the card has to be scrolled into sight.
    await expect(dayCard(page, 'taxes')).toBeInViewport()
  })
})

test.describe('from an empty inbox', () => {
  test.use({ viewport: { width: 1300, height: 900 } })
  test.beforeEach(async ({ page }) => {
    await page.goto('/?layout=classic')
    // Skip is pressed before anything else, and the empty day is waited for, so both tests begin
    // with nothing planned.
    await button(page, 'Skip').click()
    await expect(panel(page)).toContainText('No tasks scheduled for today')
  })

  test('a day is planned with the mouse', async ({ page }) => {
    await inbox(page).click()
    for (const title of ['Write', 'Phone']) {
      await button(page, 'New Task').click()
      await titleField(page).fill(title)
      await titleField(page).press('Enter')
    }
    await expect(inbox(page)).toHaveText('Inbox2')
    const column = await middleOf(page.locator(`[data-date-column="${today}"]`))
    // The middle of the column is 12:00 and a 24th of its height is one hour, so the drop lands at
    // 11:00, the start time expected below.
    await drag(page, inboxCard(page, 'Write'), { x: column.x, y: column.y - column.height / 24 })
    await button(dayCard(page, 'Write'), 'Postpone').click()
    await expect.poll(() => storedTasks(page)).toMatchObject([{ date: '2026-03-12', startTime: '11:00' }])
    // Takes back the postponement alone. The task returns to today and not to the inbox, where
    // Phone remains the single card.
    await page.keyboard.press('Control+z')
    await expect(panel(page).getByRole('group')).toHaveText([/Phone/])
    await expect.poll(() => storedTasks(page)).toMatchObject([{ date: today }])

    await button(inboxCard(page, 'Phone'), 'Mark complete').click()
    await button(inboxCard(page, 'Phone'), 'Archive task').click()
    // With nothing left to count, the tab shows its bare name and no 0.
    await expect(inbox(page)).toHaveText('Inbox')
    await button(page, 'Archived (1)').click()
    // The loose name can fit more than one button, so the last is taken.
    await button(page, 'Restore').last().click()
    await expect(inboxCard(page, 'Phone')).toBeVisible()
  })

  test('and by keys alone', async ({ page }) => {
    const { keyboard } = page
    // Walks on with Tab until the target has the focus, then presses Enter. After 80 stops the
    // walk ends and the check of the focus fails, so a control that keys cannot reach is reported
    // instead of looping for ever. A target that already has the focus is pressed without a Tab.
    async function pressByKeys(target: Locator) {
      await expect(target).toBeAttached()
      const hasFocus = () => target.evaluate(element => element === document.activeElement)
      for (let stops = 0; stops < 80 && !(await hasFocus()); stops++) await keyboard.press('Tab')
      await expect(target).toBeFocused()
      await keyboard.press('Enter')
    }
    await keyboard.press('.')
    for (const title of ['Write', 'Phone']) {
      await keyboard.press('i')
      // Typing has to wait for the field: letters sent earlier would be taken as shortcuts, as the
      // i was.
      await expect(titleField(page)).toBeFocused()
      await keyboard.type(title)
      await keyboard.press('Enter')
      // The next i must not come before the form is done, or it would be typed into the title.
      await expect(inboxCard(page, title)).toBeVisible()
    }
    await pressByKeys(button(inboxCard(page, 'Write'), 'Schedule'))
    await expect(titleField(page)).toBeFocused()
    // Enter accepts the date the form proposes. That it is today shows after the undo below.
    await keyboard.press('Enter')
    await pressByKeys(button(dayCard(page, 'Write'), 'Postpone'))
    await expect.poll(() => storedTasks(page)).toMatchObject([{ date: '2026-03-12' }])
    await keyboard.press('Control+z')
    await expect.poll(() => storedTasks(page)).toMatchObject([{ date: today }])

    await pressByKeys(button(inboxCard(page, 'Phone'), 'Mark complete'))
    await pressByKeys(button(inboxCard(page, 'Phone'), 'Archive task'))
    await pressByKeys(button(page, 'Archived (1)'))
    await pressByKeys(button(page.locator('aside'), 'Restore'))
    await expect(inboxCard(page, 'Phone')).toBeVisible()
  })
})

test.describe('in half a window', () => {
  test.use({
    stored: { ...stored, ...fullPlan, 'dar-adarave-ruza-enabled': 'true' },
    viewport: { width: 768, height: 900 },
  })

  // A date at the start of March is tried besides today. From December 28 a week runs into the
  // next year, which makes for longer dates.
  for (const [language, date] of [
    ['fr', today],
    ['fr', '2026-03-01'],
    ['pl', today],
    ['pt-BR', today],
    ['pt-BR', '2026-12-28'],
  ] as const) {
    test(`dates and figures are whole: ${date} in ${language}`, async ({ page }) => {
      for (const view of ['multi', 'sched', 'month', 'ruza']) {
        // The page is opened anew for each view, with the language already stored, so it starts in
        // that language.
        await openWith(page, { i18nextLng: language }, `/?layout=classic&view=${view}&date=${date}`)
        await expect(page.getByRole('main')).toBeVisible()
        // Not every view has all of these. A selector that finds nothing adds nothing to the
        // count.
        const texts = page.locator('h1 span, [data-day-header] > button, [data-month-stats], [data-ruza-stats-date]')
        // A text is cut when it needs more width than its box has, that is, when its scroll width
        // exceeds its client width.
        const cut = await texts.evaluateAll(all => all.filter(text => text.scrollWidth > text.clientWidth).length)
        const signs = page.locator('[data-day-header] > [data-day-header-actions]')
        // Counts the groups of signs that are wider than the day header holding them. One without
        // a parent would be compared with 0.
        const outside = await signs.evaluateAll(
          all => all.filter(({ clientWidth, parentElement }) => clientWidth > (parentElement?.clientWidth ?? 0)).length,
        )
        // Both figures are compared in one go, and the name of the view is added to the message,
        // as the loop covers four of them.
        expect({ cut, outside }, view).toEqual({ cut: 0, outside: 0 })
      }
    })
  }
})

/**
 * The dates expected after each press, from March 11: three days on to the 14th, then four back to
 * the 10th, one day before the start.
 */
const daysInMarch = { next: ['Mar 12', 'Mar 13', 'Mar 14'], back: ['Mar 13', 'Mar 12', 'Mar 11', 'Mar 10'] }
// The expected dates are split off, and what remains goes to the test options as it is. At the
// desk two days are shown at a time, so a press moves on by two: from December 31 and January 1 to
// January 2–3. The year appears where the span crosses it.
for (const [place, { next, back, ...screen }] of Object.entries({
  'in half a window': { ...daysInMarch, viewport: { width: 768, height: 900 } },
  'on a small tablet': { ...daysInMarch, viewport: { width: 744, height: 1133 }, isMobile: true, hasTouch: true },
  'at a desk on New Year’s Eve': {
    next: ['Jan 2–3', 'Jan 4–5', 'Jan 6–7'],
    back: ['Jan 4–5', 'Jan 2–3', 'Dec 31, 2026 – Jan 1', 'Dec 29–30'],
    now: '2026-12-31T09:30:00+01:00',
    viewport: { width: 1440, height: 900 },
  },
})) {
  test.describe(place, () => {
    test.use({ stored, ...screen })

    test('each press on an arrow beside the dates goes on, with the pointer at rest', async ({ page }) => {
      await page.goto('/?layout=classic')
      for (const [name, shown] of [
        [/^Next$/, next],
        [/^Back$/, back],
      ] as const) {
        // Measured once for each arrow. A title that grows or shrinks with its dates must not move
        // the arrow from under the pointer, or a later press would miss it.
        const { x, y } = await middleOf(button(page.getByRole('banner'), name))
        for (const dates of shown) {
          await page.mouse.click(x, y)
          await expect(page.getByRole('heading', { level: 1 })).toContainText(dates)
        }
      }
    })
  })
}

test.describe('on a small tablet with two syncs', () => {
  // Names under the reserved top-level domain invalid never resolve, so the sync is set up without
  // a server to reach.
  const file = { provider: 'webdav', webdavUrl: 'https://file.invalid', username: 'ann', appPassword: 'secret' }
  test.use({
    stored: {
      ...stored,
      'dar-adarave-cloud-sync-config': JSON.stringify({ ...file, enabled: true, syncFolder: 'plans' }),
      'dar-adarave-obsidian-config': '{"enabled":true}',
      'dar-adarave-goals-projects-enabled': 'true',
    },
    viewport: { width: 744, height: 1133 },
    isMobile: true,
    hasTouch: true,
  })

  test('the date is whole beside their buttons', async ({ page }) => {
    await page.goto('/?layout=classic')
    // The buttons have to be there first, since they take the room that the date might then lack.
    for (const sync of ['Cloud Sync', 'Obsidian']) await expect(button(page.getByRole('banner'), sync)).toBeVisible()
    const date = page.getByRole('heading', { level: 1 }).locator('span')
    await expect(date).toHaveText('Wednesday, Mar 11')
    // The check of the text above passes for a cut date too, so the width is compared as well.
    // Zero means that nothing overflows.
    expect(await date.evaluate(text => text.scrollWidth - text.clientWidth)).toBe(0)
  })
})

/**
 * Answers both weather requests itself and returns once the temperature is on the page, so that
 * what is measured next includes the room the weather takes. The routes are set before the page
 * opens, or its first requests would slip past them. The parameter hides the stored set of this
 * file: what the caller gives comes on top of the weather settings.
 */
async function openWithWeather(page: Page, stored: Record<string, string>) {
  const time = [11, 12, 13, 14, 15, 16].map(day => `2026-03-${day}`)
  // The daily lists are read side by side, so each needs one number for every one of the six days.
  const numbers = time.map(() => 12)
  const daily = { time, weather_code: numbers, temperature_2m_max: numbers, temperature_2m_min: numbers }
  await page.route('**/v1/search*', route => route.fulfill({ json: { results: [{ latitude: 53, longitude: 10 }] } }))
  await page.route('**/v1/forecast*', route =>
    route.fulfill({ json: { current: { temperature_2m: 8, weather_code: 2 }, daily } }),
  )
  const weather = { 'dar-adarave-weather-enabled': 'true', 'dar-adarave-weather-zip': 'Hamburg' }
  await openWith(page, { ...weather, ...stored }, '/?layout=classic')
  await expect(page.getByText('8°F')).toBeVisible()
}

test.describe('on a wide window', () => {
  test.use({ stored, viewport: { width: 1300, height: 900 } })

  test('long words push no arrow into the dates, and none is cut in a button', async ({ page }) => {
    await openWithWeather(page, { ...recycleBin, i18nextLng: 'de' })
    const dates = await page.getByRole('button', { name: '11.–12. Mär 2026' }).boundingBox()
    const next = await page.getByRole('banner').getByRole('button', { name: 'Weiter' }).boundingBox()
    // The right end of the dates, their left edge plus their width, may touch the left edge of the
    // arrow but not pass it.
    expect((dates?.x ?? 0) + (dates?.width ?? 0)).toBeLessThanOrEqual(next?.x ?? 0)
    await expect(page.getByText('Tagesnotiz')).toBeInViewport()
    await dayCard(page, 'breakfast').click({ button: 'right' })
    const entries = page.getByRole('dialog', { name: 'breakfast' }).getByRole('button')
    // Waiting for the last entry makes sure that the menu is complete, and in German, before its
    // buttons are measured.
    await expect(entries.last()).toHaveText('Löschen')
    expect(await entries.evaluateAll(all => all.filter(entry => entry.scrollWidth > entry.clientWidth).length)).toBe(0)
  })

  test('the weather leaves the dates their room in text of 150 %', async ({ page }) => {
    await page.setViewportSize({ width: 1680, height: 900 })
    const devTools = await page.context().newCDPSession(page)
    await devTools.send('Page.enable')
    // 24 pixels in place of the browser's usual 16 make 150 %. The setting goes through the
    // developer tools protocol, which needs Chromium, and is made before the page opens.
    await devTools.send('Page.setFontSizes', { fontSizes: { standard: 24 } })
    await openWithWeather(page, { i18nextLng: 'uk' })
    const dates = page.getByRole('heading', { level: 1 }).locator('span')
    await expect(dates).toHaveText('11–13 бер. 2026')
    expect(await dates.evaluate(text => text.scrollWidth - text.clientWidth)).toBe(0)
  })

  test('the menu of a task names its energy as the figures of the day do', async ({ page }) => {
    await openWith(page, { ...recycleBin, i18nextLng: 'es' }, '/?layout=classic')
    await dayCard(page, 'breakfast').click({ button: 'right' })
    await expect(page.getByRole('button', { name: 'Energía: Auto (Descanso)' })).toBeVisible()
  })

  test('after a task has left its day by the mouse, the hours stay in sight', async ({ page }) => {
    const tasks = [
      task('night train', { date: today, startTime: '00:30' }),
      task('lunch', { date: today, startTime: '11:00' }),
    ]
    await openWith(page, { 'dar-adarave-tasks': JSON.stringify(tasks) }, '/?layout=classic')
    const { x } = await middleOf(page.locator('[data-date-column="2026-03-12"]'))
    // The target is the next day's column at the card's own height, so the task changes its day
    // and not its hour.
    await drag(page, dayCard(page, 'lunch'), { x, y: (await middleOf(dayCard(page, 'lunch'))).y })
    // The empty object accepts the night train as it is, but the list must still have two entries.
    await expect.poll(() => storedTasks(page)).toMatchObject([{}, { date: '2026-03-12' }])
    // Opening and closing a dialog moves the focus about. The hours must not jump to the top
    // meanwhile, which the card at 00:30 coming into sight would give away.
    await page.keyboard.press('s')
    await expect(page.getByRole('dialog')).toBeVisible()
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toBeHidden()
    await expect(dayCard(page, 'night train')).not.toBeInViewport()
  })

  test('of the two cards of a task with a deadline, the one that was pressed opens', async ({ page }) => {
    await openWith(page, withDeadline, '/?layout=classic')
    await inbox(page).click()
    const cards = page.getByRole('group', { name: 'present' })
    await expect(cards).toHaveCount(2)
    for (const [index, card] of (await cards.all()).entries()) {
      await button(card, 'Deadline').click()
      // Both cards belong to one task, so a menu tied to the task alone would open twice. Exactly
      // one may show, and the same goes for the subtask field below.
      await expect(button(page, /^Tomorrow/)).toHaveCount(1)
      await page.keyboard.press('Escape')
      await button(card, 'Notes').click()
      await card.getByPlaceholder('Subtask title').click()
      await expect(page.getByPlaceholder('Subtask title')).toHaveCount(1)
      // The line break is typed as Enter and adds the subtask. The index tells which card it came
      // from, and both end up in the one stored task.
      await page.keyboard.type(`Step ${index}\n`)
      await button(card, 'Notes').first().click()
    }
    await expect.poll(() => storedInbox(page)).toMatchObject([{ subtasks: [{ title: 'Step 0' }, { title: 'Step 1' }] }])

    await inboxCard(page, 'present').getByText('present').dblclick()
    await page.keyboard.press('End')
    await page.keyboard.type(' for Tom\n')
    // Renamed on the inbox card, the task must show its new title on the other card too.
    await expect(cards).toHaveText([/present for Tom/, /present for Tom/])
  })

  test('what was done long ago is archived at the start, as a change that other devices take over', async ({
    page,
  }) => {
    // That is 19 days before the current day. The last change bears the same time, so the tick
    // added by the archiving can be told from it.
    const doneAt = '2026-02-20T09:00:00.000Z'
    const old = task('old', { completed: true, completedAt: doneAt, lastModified: doneAt })
    await openWith(page, { 'dar-adarave-unscheduled': JSON.stringify([old]) }, '/?layout=classic')
    // Just after the tick: an edit that another device has made since then stays the later one.
    await expect
      .poll(() => storedInbox(page))
      .toMatchObject([{ archived: true, lastModified: '2026-02-20T09:00:00.001Z' }])
  })

  test('the title bar of the macOS shell tells what runs, or else takes the figures of the day', async ({ page }) => {
    // Runs before the page's own scripts, so the page finds the shell in place when it starts.
    await page.addInitScript(joinWindows, 'darwin')
    const meeting = task('meeting', { date: today, startTime: '09:00' })
    await openWith(page, { 'dar-adarave-tasks': JSON.stringify([meeting]) }, '/?layout=classic')
    const control = button(page, 'Set day window…')
    // The meeting lasts from 9:00 to 10:00 and is running. Its name must stand in one place alone,
    // while the figures of the day stay in the control.
    await expect(page.getByText('Now: meeting')).toHaveCount(1)
    await expect(control).toContainText('Effort 1h')
    await expectAccessible(page, '.opacity-50')
    // As narrow as a phone, the window has no such strip.
    await page.setViewportSize({ width: 500, height: 900 })
    await button(page, 'Timeline').click()
    await expect(page.getByText('Now: meeting')).toHaveCount(1)
    await page.setViewportSize({ width: 1300, height: 900 })

    // Half an hour on, the meeting is over. The control is back to its bare label, and the figures
    // are shown outside it.
    await page.clock.fastForward('30:00')
    await expect(control).toHaveText('Set day window…')
    await expect(page.getByText('Effort 1h')).toBeVisible()
  })
})

for (const isDark of [false, true]) {
  test(`the ${isDark ? 'dark' : 'light'} screens put up no barriers`, async ({ page }) => {
    // Triples the time allowed, as the accessibility check runs once for each opener.
    test.slow()
    await page.setViewportSize({ width: 1300, height: 900 })
    // Leaves out the two task lists of the stored set. Spread after the full plan, they would
    // replace the tasks it brings.
    const { 'dar-adarave-tasks': _, 'dar-adarave-unscheduled': __, ...plans } = stored
    await openWith(
      page,
      { ...fullPlan, ...plans, ...recycleBin, 'dar-adarave-darkmode': String(isDark) },
      '/?layout=classic',
    )
    // The order counts: the goals are in the panel before the inbox tab takes it over, and the
    // inbox filter is there once that tab is open. A locator is looked up when it is clicked, so
    // the later ones may be missing at first.
    const openers = [
      page.getByRole('heading', { level: 1 }).getByRole('button'),
      button(page, 'Recycle Bin'),
      button(page, 'Filter by Tag'),
      button(panel(page), /^Goals/),
      inbox(page),
      button(page, 'Filter Inbox'),
    ]
    for (const opener of openers) {
      await opener.click()
      // The timelines have tests of their own; tags are dimmed when they have no tasks in view.
      await expectAccessible(page, '.opacity-50, [data-date-column], label.opacity-40')
      await page.keyboard.press('Escape')
    }
  })
}

for (const [side, viewport] of Object.entries({
  upright: { width: 820, height: 1100 },
  across: { width: 1100, height: 820 },
})) {
  test.describe(`on a tablet, ${side}`, () => {
    test.use({ stored, viewport, isMobile: true, hasTouch: true })

    test('the button of the day dial names no key', async ({ page }) => {
      await page.goto('/?layout=classic')
      // The whole name has to match, so a shortcut added to it would fail the test. A touch screen
      // has no use for one.
      await expect(page.getByTitle('Calendar day')).toHaveAccessibleName('Calendar day')
    })

    test('a card of the inbox slides aside to be scheduled, or to be edited', async ({ page }) => {
      await page.goto('/?layout=classic')
      await inbox(page).tap()
      await expectAccessible(page, '.opacity-50')
      const finger = await touch(page)
      // A swipe to the right leads to scheduling, one to the left to editing.
      for (const [distance, form] of [
        [200, /^(New|Schedule)/],
        [-200, /^Edit/],
      ] as const) {
        const { x, y } = await middleOf(inboxCard(page, 'idea'))
        // The finger starts a third of the way to the other side of the middle. For 200 pixels it
        // goes from about 67 left of the middle to 133 right of it, and the reverse for -200.
        const from = { x: x - distance / 3, y }
        await finger.down(from.x, from.y)
        await finger.move(from, { x: from.x + distance, y })
        await finger.up()
        await expect(page.getByRole('dialog')).toHaveAccessibleName(form)
        await expect(titleField(page)).toHaveValue('idea')
        // Cancelling leaves the task in the inbox, where the second swipe needs it.
        await button(page.getByRole('dialog'), 'Cancel').tap()
      }
    })
  })
}

test.describe('under a finger', () => {
  test.use({ stored, viewport: { width: 820, height: 1100 }, isMobile: true, hasTouch: true })

  test('the count of a habit stays open however long the press lasts, and counts nothing', async ({ page }) => {
    await page.goto('/?layout=classic')
    const ring = button(panel(page), /^Water/)
    const editor = page.getByRole('dialog', { name: 'Water' })
    const { x, y } = await middleOf(ring)
    const finger = await touch(page)
    await finger.down(x, y)
    // The editor opens while the finger is still down, not when it lifts.
    await expect(editor).toBeVisible()
    // Android raises it on top of the long press.
    await ring.dispatchEvent('contextmenu')
    // Keeps the finger down for another second after the editor has opened, to see that neither
    // the length of the press nor its end closes it.
    await page.clock.runFor(1000)
    await finger.up()
    await editor.getByRole('button').nth(2).tap()
    // One step in the editor makes 1 of 8. Had the long press counted as well, it would be 2.
    await expect(ring).toHaveAccessibleName('Water: 1/8')
  })

  test('the list opens at now', async ({ page }) => {
    await openWith(page, { ...fullPlan, 'dar-adarave-mobile-default-view': '"list"' }, '/?layout=classic')
    // The test does no scrolling of its own, so the list has to bring this row into sight by
    // itself.
    await expect(page.locator('[data-task-id="Team stand-up"]')).toBeInViewport()
  })

  test('the figures of the day lie over no task, and stand in the menu of its window', async ({ page }) => {
    await openWith(page, fullPlan, '/?layout=classic')
    const opener = button(page, 'Set day window…')
    // Under 50 pixels there is no room for the figures on the button, so they are looked for in
    // the dialog it opens.
    expect((await opener.boundingBox())?.width).toBeLessThan(50)
    await opener.tap()
    await expect(page.getByRole('dialog')).toContainText('3h 45m unblocked')
  })

  test('the list shows notes in one sheet, where they are changed', async ({ page }) => {
    const lunch = task('lunch', { date: today, startTime: '12:00' })
    const list = { 'dar-adarave-tasks': JSON.stringify([lunch]), 'dar-adarave-mobile-default-view': '"list"' }
    await openWith(page, { ...withDeadline, ...list }, '/?layout=classic')
    await inbox(page).tap()
    // The two tasks are kept in different stores, so each title comes with the function that reads
    // its own.
    for (const [title, read] of [
      ['lunch', storedTasks],
      ['present', storedInbox],
    ] as const) {
      await button(page.locator(`[data-task-id=${title}]`).first(), 'Notes').tap()
      const sheet = page.getByRole('dialog', { name: title })
      await notesField(sheet).tap()
      // Searched for in the whole page and not just in the sheet: a second notes field, open in
      // the list beneath, would be counted too.
      await expect(notesField(page)).toHaveCount(1)
      await page.keyboard.type('Ask Ann')
      await button(sheet, 'Close').tap()
      // The notes are typed without a save. Once the sheet is closed they must be in the store.
      await expect.poll(() => read(page)).toMatchObject([{ notes: 'Ask Ann' }])
      await expect(sheet).toHaveCount(0)
    }
  })
})
