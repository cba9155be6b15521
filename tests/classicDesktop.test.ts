import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, test } from './fixture'
import { touch } from './gestures'

const today = '2026-03-11'
const task = (id: string, fields: object) => ({ id, title: id, duration: 60, color: 'bg-blue-600', ...fields })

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

const inbox = (page: Page) => page.getByRole('tab', { name: 'Inbox' })
const panel = (page: Page) => page.getByRole('tabpanel')

test.describe('on a desk', () => {
  test.use({ stored, viewport: { width: 1300, height: 900 } })
  test.beforeEach(async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(panel(page).getByText('taxes')).toBeVisible()
  })

  test('what was left behind goes where its button says, and comes back', async ({ page }) => {
    await expectAccessible(page)
    const overdue = panel(page).getByRole('listitem').filter({ hasText: 'taxes' })
    await expect(inbox(page)).toHaveText('Inbox2')
    await overdue.getByRole('button', { name: 'To Inbox' }).click()
    await expect(inbox(page)).toHaveText('Inbox3')
    await expect(overdue).toHaveCount(0)
    await page.getByRole('status').getByRole('button', { name: 'Undo' }).click()
    await expect(overdue).toBeVisible()

    const agenda = panel(page).getByRole('listitem').filter({ hasText: 'breakfast' })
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
    await expect(letter).toBeVisible()

    await page.getByRole('button', { name: 'Filter Inbox' }).click()
    await page.getByRole('button', { name: 'Incomplete only' }).click()
    await page.keyboard.press('Escape')
    await expect(letter).toHaveCount(0)
    await expect(inbox(page)).toHaveText('Inbox1')
  })

  test('a held habit opens its count and is not counted', async ({ page }) => {
    const ring = panel(page).getByRole('button', { name: /^Water/ })
    await ring.click()
    await expect(ring).toHaveAccessibleName('Water: 1/8')
    await ring.click({ button: 'right' })
    const editor = page.getByRole('dialog', { name: 'Water' })
    await editor.getByRole('button', { name: '1', exact: true }).click()
    await page.keyboard.type('7')
    await page.keyboard.press('Enter')
    await page.keyboard.press('Escape')
    await expect(editor).toHaveCount(0)
    await expect(ring).toHaveAccessibleName('Water: 7/8')
  })

  test('the date and the tab outlive a narrow window', async ({ page }) => {
    await inbox(page).click()
    await page.getByRole('heading', { level: 1 }).getByRole('button').click()
    await page.getByRole('button', { name: 'Next', exact: true }).last().click()
    await page.getByRole('button', { name: /April 2,/ }).click()
    await expect(page.locator('[data-task-id=concert]')).toBeAttached()
    await page.setViewportSize({ width: 500, height: 900 })
    await expect(inbox(page)).toHaveCount(0)
    await page.setViewportSize({ width: 1300, height: 900 })
    await expect(inbox(page)).toHaveAttribute('aria-selected', 'true')
    await expect(page.locator('[data-task-id=concert]')).toBeAttached()
  })
})

test.describe('on a tablet', () => {
  test.use({ stored, viewport: { width: 820, height: 1100 }, isMobile: true, hasTouch: true })

  test('a card of the inbox slides aside to be scheduled', async ({ page }) => {
    await page.goto('/?layout=classic')
    await inbox(page).tap()
    // What is done is pale on purpose.
    await page.addStyleTag({ content: '* { opacity: 1 !important }' })
    await expectAccessible(page)
    const box = await page.locator('[data-inbox] [data-task-id=idea]').boundingBox()
    const from = { x: (box?.x ?? 0) + 60, y: (box?.y ?? 0) + 10 }
    const finger = await touch(page)
    await finger.down(from.x, from.y)
    await finger.move(from, { ...from, x: from.x + 200 })
    await finger.up()
    await page.clock.runFor(500)
    await expect(page.getByRole('dialog').getByRole('combobox').first()).toHaveValue('idea')
  })
})
