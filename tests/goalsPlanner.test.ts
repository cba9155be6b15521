/*
 * Tests the planner of one project, "Write the chapters", in wide windows and at the change to
 * narrow ones. openPlanner leads from the start page through the goal to the dialog, and the
 * locators sheet, row and selectedRow work within it. What a test does there is checked twice, on
 * screen and in the store, which storedProject and storedInbox read afresh at each call. Two tests
 * open several windows on the same storage, to show that one window's writing does not undo
 * another's.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, expectStepsBack, readStored, test } from './fixture'
import { drag, middleOf } from './gestures'
import { yearOfGoals } from './yearOfGoals'

test.use({ stored: yearOfGoals, viewport: { width: 1440, height: 900 } })

const sheet = (page: Page) => page.getByRole('dialog', { name: 'Write the chapters' })
/**
 * Each of these locators starts from the sheet, so a task of the same id on the page behind it is
 * not touched.
 */
const row = (page: Page, id: string) => sheet(page).locator(`[data-sched-task="${id}"]`)
const selectedRow = (page: Page) => sheet(page).locator('[data-selected=true]')
/**
 * The search for aria-pressed finds the switches between panels and passes over other buttons with
 * the same word, such as "Edit Notes".
 */
const toggle = (page: Page, name: string) => sheet(page).locator('[aria-pressed]', { hasText: name })
const projectNotes = (page: Page) => sheet(page).getByRole('textbox', { name: 'Notes' }).first()

/**
 * It returns only when the sheet is visible, since keys pressed earlier would go to the page
 * behind it.
 */
async function openPlanner(page: Page) {
  await page.goto('/?layout=classic')
  await page.getByRole('button', { name: /^Goals & Projects/ }).click()
  await page
    .getByRole('button', { name: /Finish the novel/ })
    .first()
    .click()
  await page.locator('[data-project-id=chapters]').getByRole('button', { name: 'Duzaruz' }).click()
  await expect(sheet(page)).toBeVisible()
}

/** Of the project "Write the chapters". */
const storedProject = async (page: Page) =>
  (await readStored(page, 'dar-adarave-projects')).find(({ id }: { id: string }) => id === 'chapters')

/** Its waiting tasks. */
const storedInbox = async (page: Page) =>
  (await readStored(page, 'dar-adarave-unscheduled')).filter(
    ({ projectId }: { projectId?: string }) => projectId === 'chapters',
  )

/** Their titles, in their order. */
async function storedOrder(page: Page): Promise<string[]> {
  const tasks: { title: string; projectOrder: number }[] = await storedInbox(page)
  // The planner's order lies in projectOrder and not in the place within the stored array, so a
  // carried task may stay where it is in the array.
  return tasks.toSorted((a, b) => a.projectOrder - b.projectOrder).map(({ title }) => title)
}

test('by keys alone: through both lists, into a note, into a task, and back to the same row', async ({ page }) => {
  await openPlanner(page)
  await toggle(page, 'Notes').click()
  await expectAccessible(page, '.opacity-55, [data-selected], [type=submit]')
  // The planner was opened with the mouse for the check of the notes. It is closed and opened
  // again with Enter, so that the way from here on needs no pointer.
  await page.keyboard.press('Escape')
  await page.locator('[data-project-id=chapters]').getByRole('button', { name: 'Duzaruz' }).press('Enter')

  await page.keyboard.press('ArrowDown')
  await page.keyboard.press('ArrowDown')
  await expect(selectedRow(page)).toContainText('Read it aloud')
  // The arrow to the right keeps the height: from the second row of one list it comes to the
  // second row of the other, "Ask Marta".
  await page.keyboard.press('ArrowRight')
  await expect(selectedRow(page)).toContainText('Ask Marta')

  await page.keyboard.press('e')
  // The note contains letters that are commands outside a field, such as e, and here they must
  // arrive as text.
  await page.keyboard.type('About the harbour')
  await page.keyboard.press('Shift+Enter')
  // Index 1 counts in the stored array, which storedInbox filters but does not sort.
  await expect.poll(async () => (await storedInbox(page))[1].notes).toBe('About the harbour')

  // So soon only a test presses it.
  await expect(sheet(page).locator('[tabindex="-1"]').first()).toBeFocused()
  // Enter opens the selected task only when the focus is back in the list, which is why the focus
  // is awaited first.
  await page.keyboard.press('Enter')
  await page.getByLabel('Title', { exact: true }).fill('Ask Marta and Jon')
  await page.keyboard.press('Enter')
  await expect(selectedRow(page)).toContainText('Ask Marta and Jon')
  // One step down from the renamed task reaches "Find a title", so the selection stayed on its row
  // while the dialog was open.
  await page.keyboard.press('ArrowDown')
  await expect(selectedRow(page)).toContainText('Find a title')

  await page.keyboard.press('Escape')
  await expect(sheet(page)).toBeHidden()
  await expectStepsBack(page, 0)
})

test('a new step comes first, goes to the bottom, and is carried before another', async ({ page }) => {
  await openPlanner(page)
  const field = sheet(page).getByRole('textbox', { name: 'Add a task…' })
  // The blanks around the title are dropped, as the message and the store show.
  await field.fill('  Draw a map ')
  await field.press('Enter')
  await expect(sheet(page).getByRole('status').first()).toContainText('Added “Draw a map” to the top.')
  expect(await storedOrder(page)).toEqual(['Draw a map', 'Name the ship', 'Ask Marta', 'Find a title'])
  await sheet(page).getByRole('button', { name: 'Send to bottom' }).click()
  await expect.poll(() => storedOrder(page)).toEqual(['Name the ship', 'Ask Marta', 'Find a title', 'Draw a map'])

  // Dropped on the middle of the first row, the task goes before that row and not after it.
  await drag(page, row(page, 'title'), await middleOf(row(page, 'ship')))
  await expect.poll(() => storedOrder(page)).toEqual(['Find a title', 'Name the ship', 'Ask Marta', 'Draw a map'])

  // Between two rows, at the line.
  const [above, below] = [await middleOf(row(page, 'title')), await middleOf(row(page, 'ship'))]
  // middleOf gives centres, so half a height is added to reach the lower edge of one row and taken
  // off to reach the upper edge of the next. With centres at 100 and 150 and rows 40 high, the
  // edges are 120 and 130 and the gap lies at 125.
  const gap = (above.y + above.height / 2 + below.y - below.height / 2) / 2
  await drag(page, row(page, 'marta'), { x: below.x, y: gap })
  await expect.poll(() => storedOrder(page)).toEqual(['Find a title', 'Ask Marta', 'Name the ship', 'Draw a map'])

  // A line that was not added is there when the planner opens again.
  await field.fill('Half a thought')
  // The corner lies outside the sheet, and a press there closes it without adding the line.
  await page.mouse.click(5, 5)
  await expect(sheet(page)).toBeHidden()
  await page.locator('[data-project-id=chapters]').getByRole('button', { name: 'Duzaruz' }).click()
  await expect(field).toHaveValue('Half a thought')
})

test('notes typed in two windows are both kept, and whoever only looks changes nothing', async ({ page, context }) => {
  const [reader, other] = [await context.newPage(), await context.newPage()]
  // The pages share one context and so one storage. All three are open before anything is typed,
  // so each starts from the old notes.
  for (const window of [reader, page, other]) await openPlanner(window)

  for (const [window, text] of [
    [page, 'The harbour is next.'],
    [other, 'The lighthouse is last.'],
  ] as const) {
    // The notes are shown formatted until they are pressed; then the text field takes their place,
    // and End puts the caret behind the line.
    await sheet(window).getByText('one page').click()
    await projectNotes(window).press('End')
    await projectNotes(window).pressSequentially(`\n${text}`)
  }
  // A press on a task, whose place may change with the notes above it.
  await row(page, 'draft').getByRole('button', { name: 'Mark complete' }).click()
  await expect(row(page, 'draft').getByRole('button', { name: 'Mark incomplete' })).toBeVisible()
  await other.keyboard.press('Escape')
  // The reader closes last with the notes it opened with. If closing wrote them back, both new
  // sentences would be lost.
  await reader.keyboard.press('Escape')
  for (const text of ['one page', 'The harbour is next.', 'The lighthouse is last.']) {
    // Only the presence of each sentence is checked, so the order in which the two windows' lines
    // are joined stays open.
    await expect.poll(async () => (await storedProject(page)).description).toContain(text)
  }
})

test('a sentence in the notes goes on when the window gets wide', async ({ page }) => {
  await openPlanner(page)
  await page.setViewportSize({ width: 700, height: 900 })
  await sheet(page).getByRole('button', { name: 'Edit Notes' }).press('Enter')
  await page.keyboard.type(' By')
  await page.setViewportSize({ width: 1440, height: 900 })
  await expect(toggle(page, 'Notes')).toBeVisible()
  // The keys go to whatever has the focus. They complete the sentence only if the field of the
  // wide layout has taken over both the focus and the caret at the end.
  await page.keyboard.type(' bike')
  await expect(projectNotes(page)).toHaveValue(/ By bike$/)
})

test('a goal that is being typed waits when the window gets narrow, and its next letters are no commands', async ({
  page,
}) => {
  const openForm = async () => {
    await page.keyboard.press('g')
    await page.getByRole('button', { name: 'Edit Goal' }).first().click()
  }
  await page.goto('/?layout=classic')
  // The key g does something only once the page listens, so the page is awaited first.
  await page.getByRole('tabpanel').waitFor()
  await openForm()
  const description = page.getByRole('dialog').getByLabel('Description')
  await description.fill('By bi')
  await page.keyboard.type('ke')
  await page.setViewportSize({ width: 700, height: 900 })
  await expect(description).toBeHidden()
  // With the form gone these letters have no field. They must neither open a dialog nor join the
  // draft, which is "By bike" at the end.
  await page.keyboard.type(' and on')
  await expect(page.getByRole('dialog')).toBeHidden()
  await page.setViewportSize({ width: 1440, height: 900 })
  await page.getByRole('button', { name: 'Edit Goal' }).first().click()
  await expect(description).toHaveValue('By bike')
})

test('a project has sessions: each change is stored, and Back leaves one thing at a time', async ({ page }) => {
  await openPlanner(page)
  await toggle(page, 'hyperZELVO').click()
  // Looking at the panel stores nothing; the block comes into being with the switch.
  expect((await storedProject(page)).hyperzelvo).toBeUndefined()

  const panel = sheet(page).getByRole('complementary', { name: 'hyperZELVO' })
  await panel.getByRole('switch', { name: 'hyperZELVO' }).click()
  await panel.getByRole('button', { name: 'Mon' }).click()
  await panel.getByRole('textbox', { name: 'Add task…' }).fill('Read yesterday’s page')
  await page.keyboard.press('Enter')
  // The time was not entered by the test: 09:30 is what a new block starts with.
  await expect
    .poll(async () => (await storedProject(page)).hyperzelvo)
    .toMatchObject({
      enabled: true,
      scheduledDays: ['monday'],
      scheduledTime: '09:30',
      templateTasks: [{ name: 'Read yesterday’s page', notes: '' }],
    })
  await expectAccessible(page, '.opacity-55, [data-selected], [type=submit], [aria-pressed=true]')

  await panel.getByRole('button', { name: 'One-off' }).click()
  await panel.getByRole('button', { name: /Mar 11, 2026/ }).click()
  // The first step back leaves the planner as the one dialog, with its panel open; the second
  // closes the panel and the third the planner.
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(1)
  await expect(panel).toBeVisible()
  await page.goBack()
  await expect(panel).toBeHidden()
  await page.goBack()
  await expect(sheet(page)).toBeHidden()
  await expectStepsBack(page, 0)
})

test('a session panel that was left open writes only what is changed in it', async ({ page, context }) => {
  const other = await context.newPage()
  const panelOf = (window: Page) => sheet(window).getByRole('complementary', { name: 'hyperZELVO' })
  const addTask = async (window: Page, name: string) => {
    await panelOf(window).getByRole('textbox', { name: 'Add task…' }).fill(name)
    await window.keyboard.press('Enter')
  }
  for (const window of [page, other]) {
    await openPlanner(window)
    await toggle(window, 'hyperZELVO').click()
    // The switch is pressed in the first window only. The second opens after it and finds the
    // sessions on, so a press there would turn them off.
    if (window === page) await panelOf(page).getByRole('switch', { name: 'hyperZELVO' }).click()
  }
  await addTask(other, 'Read yesterday’s page')
  await panelOf(other).getByRole('button', { name: 'Mon' }).click()
  // This panel was opened before the other window added Monday and a task. Writing its whole block
  // back would lose both, so the expected result holds the changes of the two windows together.
  await panelOf(page).getByRole('button', { name: 'Tue' }).click()
  await addTask(page, 'Sharpen the pencils')
  await expect(panelOf(page)).toContainText('Read yesterday’s page')
  await expect
    .poll(async () => (await storedProject(other)).hyperzelvo)
    .toMatchObject({
      scheduledDays: ['monday', 'tuesday'],
      templateTasks: [{ name: 'Read yesterday’s page' }, { name: 'Sharpen the pencils' }],
    })

  // A slip costs nothing that the block no longer holds.
  await panelOf(page).getByRole('button', { name: 'One-off' }).click()
  await panelOf(page).getByRole('button', { name: 'Recurring' }).click()
  // The sessions go off and on again, and the days and tasks must survive that. The two empty
  // objects check that there are two tasks, whatever they contain.
  await panelOf(page).getByRole('switch', { name: 'hyperZELVO' }).click()
  await panelOf(page).getByRole('switch', { name: 'hyperZELVO' }).click()
  await expect
    .poll(async () => (await storedProject(other)).hyperzelvo)
    .toMatchObject({ scheduledDays: ['monday', 'tuesday'], templateTasks: [{}, {}] })
})
