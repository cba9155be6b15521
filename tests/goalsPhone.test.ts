/*
 * Plays a finger on the Goals tab of a phone-sized page and compares what shows with what is
 * stored. Before each test the tab is opened and its first chosen chip awaited; chip, goalPage and
 * card then find the parts to touch. A gesture is a press, a move and a lift of one finger object,
 * and storedProjects reads the outcome from the page's store. Two tests end by counting the steps
 * back in history, so a layer that leaves a step behind makes them fail.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, expectStepsBack, phone, readStored, test } from './fixture'
import { middleOf, openTab, touch } from './gestures'
import { yearOfGoals } from './yearOfGoals'

test.use({ ...phone, stored: yearOfGoals })
// The pressed chip shows that the tab is drawn and which goal it starts with. A test that touched
// the page sooner could meet a half-built list.
test.beforeEach(async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Goals')
  await expect(chip(page, 'A new kitchen')).toHaveAttribute('aria-pressed', 'true')
})

/**
 * The exact name keeps out buttons that merely contain a goal's title, and the search within main
 * keeps out those of navigation and dialogs beside it.
 */
const chip = (page: Page, name: string) => page.getByRole('main').getByRole('button', { name, exact: true })
const goalPage = (page: Page, name: string) => page.getByRole('region', { name })
/**
 * The id stands unquoted in the selector, which works for ids such as editor; one that begins with
 * a digit would need quotes.
 */
const card = (page: Page, id: string) => page.locator(`[data-project-id=${id}]`)

/** The titles of a goal's projects, in their order. */
async function storedProjects(page: Page, goalId?: string): Promise<string[]> {
  const projects: { title: string; goalId?: string; sortOrder: number }[] = await readStored(
    page,
    'dar-adarave-projects',
  )
  // Without a goalId this picks the projects that have no goal, as undefined is compared like an
  // id. Sorting is by sortOrder, so the place of a project in the stored array is not what is
  // compared.
  return projects
    .filter(project => project.goalId === goalId)
    .toSorted((a, b) => a.sortOrder - b.sortOrder)
    .map(({ title }) => title)
}

/**
 * A negative across moves the finger to the left: -70 goes from x 200 to x 130 and asks for the
 * next goal, 70 for the one before.
 */
async function slide(page: Page, across: number, down = 0) {
  const finger = await touch(page)
  await finger.down(200, 500)
  await finger.move({ x: 200, y: 500 }, { x: 200 + across, y: 500 + down })
  await finger.up()
}

test('goals are leafed through with a finger, by chips, and are found again', async ({ page }) => {
  // Completed goals are pale.
  await expectAccessible(page, '[data-goal-id], .opacity-55')
  await chip(page, 'Run a marathon').click()
  await expect(goalPage(page, 'Run a marathon')).toBeInViewport({ ratio: 0.9 })
  // Neither of these two may turn the page: the first is too short with 30 pixels, the second goes
  // further down (90) than across (60), as a scroll does. Had one of them turned it, the slide by
  // -70 below would end beyond "Finish the novel".
  await slide(page, -30)
  await slide(page, -60, 90)
  await expect(chip(page, 'Run a marathon')).toHaveAttribute('aria-pressed', 'true')
  await slide(page, -70)
  await expect(goalPage(page, 'Finish the novel')).toBeInViewport({ ratio: 0.9 })
  await slide(page, 70)
  await expect(goalPage(page, 'Run a marathon')).toBeInViewport({ ratio: 0.9 })

  await chip(page, 'Learn Italian').click()
  await expect(goalPage(page, 'Learn Italian')).toBeInViewport({ ratio: 0.9 })
  await expect(goalPage(page, 'Learn Italian').getByText('No projects yet')).toBeVisible()

  // Another tab, another width: the page stays.
  await openTab(page, 'Inbox')
  await openTab(page, 'Goals')
  // A scroll offset kept in pixels would show parts of two pages at the new width, so the place
  // has to follow the goal itself.
  await page.setViewportSize({ width: 430, height: 844 })
  await expect(goalPage(page, 'Learn Italian')).toBeInViewport({ ratio: 0.9 })
  await expect(chip(page, 'Learn Italian')).toHaveAttribute('aria-pressed', 'true')
})

test('a project is carried before another, and moved to another goal', async ({ page }) => {
  await chip(page, 'Finish the novel').click()
  await expect(goalPage(page, 'Finish the novel')).toBeInViewport({ ratio: 0.9 })
  const grip = card(page, 'editor').getByRole('img', { name: 'Drag to reorder' }).first()
  // Touches are given in coordinates of the viewport, so the grip must be in view before its
  // middle is measured. The first drag changes nothing, which is why the same point serves the
  // second.
  await grip.scrollIntoViewIfNeeded()
  const finger = await touch(page)
  const from = await middleOf(grip)

  // Over nothing but its own card, nothing changes; sideways, no page turns.
  await finger.down(from.x, from.y)
  // 120 pixels across is more than the 70 that turn a page elsewhere, so this shows that a finger
  // on the grip does not leaf.
  await finger.move(from, { x: from.x + 120, y: from.y })
  await finger.up()
  expect(await storedProjects(page, 'novel')).toEqual(['Write the chapters', 'Find an editor'])
  await expect(chip(page, 'Finish the novel')).toHaveAttribute('aria-pressed', 'true')

  await finger.down(from.x, from.y)
  // Going up by 130 pixels brings the card over the one above it, and "Find an editor" takes the
  // first place.
  await finger.move(from, { x: from.x + 20, y: from.y - 130 })
  await finger.up()
  await expect.poll(() => storedProjects(page, 'novel')).toEqual(['Find an editor', 'Write the chapters'])

  // The same control can be tapped instead of dragged, and then offers the goals in a dialog.
  await card(page, 'editor').getByRole('button', { name: 'Drop on a goal to reassign' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Learn Italian' }).click()
  await expect.poll(() => storedProjects(page, 'italian')).toEqual(['Find an editor'])
  // The one step left is the Goals tab itself; the closed dialog must not have added another.
  await expectStepsBack(page, 1)
})

test('in the planner a held finger puts tasks in order, and Back leaves one thing at a time', async ({ page }) => {
  await chip(page, 'Finish the novel').click()
  await card(page, 'chapters').getByRole('button', { name: 'Duzaruz' }).click()
  const sheet = page.getByRole('dialog', { name: 'Write the chapters' })
  await sheet.getByRole('button', { name: /^Unscheduled/ }).click()
  const rowOf = (id: string) => sheet.locator(`[data-sched-task=${id}]`)
  const [from, to] = [await middleOf(rowOf('title')), await middleOf(rowOf('ship'))]
  const finger = await touch(page)
  await finger.down(from.x, from.y)
  // A row is picked up only after the finger has rested on it. Moving the page's clock by 550 ms
  // lets that time pass without a real wait; it has to happen between the press and the move.
  await page.clock.runFor(550)
  await finger.move(from, to)
  await finger.up()
  await expect(sheet.locator('[data-sched-task]').first()).toContainText('Find a title')

  await sheet.getByRole('button', { name: /hyperZELVO/ }).click()
  await expect(sheet.getByRole('switch')).toBeVisible()
  // Back undoes the layers from the top: the session panel, then the task's dialog, then the
  // planner, then the Goals tab. A layer without a history step of its own would take the one
  // beneath along.
  await page.goBack()
  await expect(sheet.getByRole('switch')).toBeHidden()
  await rowOf('marta').click()
  await expect(page.getByRole('dialog')).toHaveCount(2)
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(1)
  await page.goBack()
  await expect(sheet).toBeHidden()
  await expect(chip(page, 'Finish the novel')).toBeVisible()
  await page.goBack()
  await expect(page.getByRole('navigation').getByRole('button', { name: 'ZELVO' })).toHaveAttribute('aria-current')
  await expectStepsBack(page, 0)
})

test('a task that was typed into the planner opens at the first tap', async ({ page }) => {
  await chip(page, 'Finish the novel').click()
  await card(page, 'chapters').getByRole('button', { name: 'Duzaruz' }).click()
  const sheet = page.getByRole('dialog', { name: 'Write the chapters' })
  await sheet.getByRole('textbox', { name: 'Add a task' }).fill('Buy ink')
  await page.keyboard.press('Enter')
  // There is one tap and no second try, so a tap that merely took the focus from the text field
  // would fail here.
  await sheet.locator('[data-sched-task]').getByText('Buy ink').tap()
  await expect(page.getByLabel('Title', { exact: true })).toHaveValue('Buy ink')
})

test('projects without a goal are filtered and added', async ({ page }) => {
  await page.getByRole('tab', { name: /Projects/ }).click()
  await page.getByRole('button', { name: 'Filter projects…' }).click()
  const field = page.getByRole('textbox', { name: 'Filter projects…' })
  await expect(field).toBeFocused()
  await field.fill('garden')
  await expect(page.getByText('No projects match')).toBeVisible()
  await field.fill('')
  await page.getByRole('button', { name: 'Completed', exact: false }).first().click()
  await expect(field).toBeHidden()
  await expect(page.getByRole('heading', { name: 'Clear out the cellar' })).toBeVisible()

  await page.getByRole('button', { name: 'Add Project' }).click()
  await page.getByRole('dialog').getByRole('textbox').first().fill('Plant the garden')
  await page.getByRole('dialog').getByRole('button', { name: 'Create Project' }).click()
  // The list still shows the completed projects, among which a new one does not appear.
  await page.getByRole('button', { name: /^Open/ }).click()
  await expect(page.getByRole('heading', { name: 'Plant the garden' })).toBeVisible()
})

test('notes open above the cards, and a slip loses nothing', async ({ page }) => {
  await chip(page, 'Finish the novel').click()
  await card(page, 'chapters')
    .locator('[data-task-id=draft]')
    .getByRole('button', { name: /^Notes/ })
    .click()
  await page.getByRole('dialog').getByRole('textbox').first().fill('About the harbour')
  await page.goBack()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  // The store is read once, without polling: the note must be there by the time the dialog has
  // gone.
  expect(await readStored(page, 'dar-adarave-tasks')).toContainEqual(
    expect.objectContaining({ id: 'draft', notes: 'About the harbour' }),
  )

  await page.getByRole('button', { name: 'Add Goal' }).click()
  const title = page.getByRole('dialog').getByRole('textbox').first()
  await title.fill('Learn to sail')
  // Beside the form.
  await page.touchscreen.tap(200, 20)
  await expect(title).toBeHidden()
  await page.getByRole('button', { name: 'Add Goal' }).click()
  await expect(title).toHaveValue('Learn to sail')
  await page.getByRole('button', { name: 'Create Goal' }).click()
  await expect(goalPage(page, 'Learn to sail')).toBeInViewport({ ratio: 0.9 })
  await page.getByRole('button', { name: 'Add Goal' }).click()
  // The kept draft ends with the goal that was made from it. The locator looks the field up anew,
  // so it finds the one in the newly opened form.
  await expect(title).toHaveValue('')
})
