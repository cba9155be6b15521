import type { Locator, Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, test } from './fixture'
import { middleOf, type Point, touch } from './gestures'

const today = '2026-03-11'

const task = (title: string, startTime: string, fields = {}) => ({
  id: title,
  title,
  date: today,
  startTime,
  duration: 30,
  color: 'bg-blue-500',
  ...fields,
})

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

const openTab = (page: Page, name: string) => page.getByRole('navigation').getByRole('button', { name }).click()

/** Where and when a task stands in the store. */
const storedPlan = (page: Page, id: string) =>
  page.evaluate(id => {
    const tasks: Record<string, unknown>[] = JSON.parse(localStorage.getItem('dar-adarave-tasks') ?? '[]')
    const { startTime, isAllDay = false, date } = tasks.find(task => task.id === id) ?? {}
    return { startTime, isAllDay, date }
  }, id)

/** Holds a row until it is lifted, and carries it somewhere. */
async function carry(page: Page, row: Locator, to: Point) {
  const finger = await touch(page)
  const { x, y } = await middleOf(row)
  const from = { x: x - 60, y }
  await finger.down(from.x, from.y)
  await page.clock.runFor(450)
  await expect(page.locator('[data-carried-card]')).toBeVisible()
  await finger.move(from, to)
  return finger
}

test('a held finger carries a task to another hour, and to the whole day', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  const row = page.locator('[data-item-startmin]', { hasText: 'Call Anna' })
  await expect(page.getByText('1h 30m until Call Anna')).toBeInViewport()

  // From 11:30 to 14:00.
  const gap = await middleOf(page.locator('[data-gap-from="690"]'))
  const finger = await carry(page, row, gap)
  await expect(page.locator('[data-gap-from="690"]')).toContainText('12:45')
  await finger.up()
  await expect.poll(() => storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '12:45', isAllDay: false })

  // In its own place nothing changes: what is undone is the move before.
  const { x, y } = await middleOf(row)
  await (await carry(page, row, { x: x - 30, y: y + 5 })).up()
  await page.keyboard.press('Control+z')
  await expect.poll(() => storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '11:00' })

  const toStrip = await carry(page, row, { x: 60, y: 190 })
  await expect(page.getByText('Drop here to make all-day')).toBeVisible()
  await toStrip.move({ x: 60, y: 190 }, await middleOf(page.locator('[data-allday-drop]')))
  await toStrip.up()
  await expect.poll(() => storedPlan(page, 'Call Anna')).toMatchObject({ startTime: '00:00', isAllDay: true })
})

test('a task is pulled out of the inbox into the day', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  await page.getByTitle('Open inbox').click()
  const drawer = page.getByRole('region', { name: 'Inbox' })
  const from = await middleOf(drawer.getByText('Book a train'))
  const gap = await middleOf(page.locator('[data-gap-from="690"]'))
  const finger = await touch(page)
  await finger.down(from.x, from.y)
  await finger.move(from, { x: 150, y: gap.y })
  await finger.up()
  await expect
    .poll(() => storedPlan(page, 'Book a train'))
    .toEqual({ startTime: '12:45', isAllDay: false, date: today })
  await expect(drawer).toContainText('Empty')
  await page.goBack()
  await expect(drawer).toBeHidden()
})

test('back closes what is open, then leads home from any tab', async ({ page }) => {
  await page.goto('/?layout=classic')
  const home = page.getByRole('button', { name: 'Search' })
  await openTab(page, 'Timeline')
  await openTab(page, 'Inbox')
  await page.getByRole('button', { name: 'Notes' }).click()
  const notes = page.getByRole('dialog', { name: 'Book a train' })
  await expect(notes).toContainText('To Hamburg')
  await page.goBack()
  await expect(notes).toBeHidden()
  await expect(page.getByRole('heading', { name: 'Inbox' })).toBeVisible()
  await page.goBack()
  await expect(home).toBeVisible()

  await page.getByRole('button', { name: 'Daily Summary' }).click()
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(home).toBeVisible()
})

test('the day leads to its tasks on the timeline, whatever day is open there', async ({ page }) => {
  await page.goto('/?layout=classic')
  await openTab(page, 'Timeline')
  await page.getByRole('button', { name: 'Next, by current view' }).click()
  await expect(page.getByRole('heading', { name: 'Thursday, Mar 12' })).toBeVisible()
  await openTab(page, 'ZELVO')
  await page.getByRole('button', { name: 'Write the report' }).click()
  await expect(page.locator('[data-item-startmin]', { hasText: 'Write the report' })).toBeInViewport()
})

test('everybody can use the tabs', async ({ page }) => {
  await page.goto('/?layout=classic')
  for (const tab of ['ZELVO', 'Timeline', 'Inbox']) {
    await openTab(page, tab)
    await page.clock.runFor(500)
    await expectAccessible(page, '[data-task-id]')
  }
})
