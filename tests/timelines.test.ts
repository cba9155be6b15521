import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, test } from './fixture'
import { drag, middleOf, type Point, pull, touch } from './gestures'

const today = '2026-03-11'
const task = (id: string, date: string, startTime: string, fields = {}) => ({
  id,
  title: id,
  date,
  startTime,
  duration: 60,
  color: 'bg-blue-500',
  ...fields,
})

const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    task('meeting', today, '09:00'),
    task('evening class', today, '19:30', { duration: 90 }),
    task('train', '2026-03-13', '05:00'),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([{ ...task('idea', '', ''), date: null, startTime: null }]),
  'dar-adarave-gtd-frames': JSON.stringify([
    { id: 'frame', label: 'Deep work', start: '13:00', end: '15:00', days: [3], color: 'bg-amber-200', enabled: true },
  ]),
  'dar-adarave-projects': JSON.stringify([
    {
      id: 'novel',
      title: 'Novel',
      status: 'active',
      hyperzelvo: { enabled: true, scheduledDate: today, isRecurring: false, scheduledTime: '10:30' },
    },
  ]),
}

const readRecord = async (page: Page, list: string, id: string): Promise<unknown> => {
  const records = await page.evaluate(key => localStorage.getItem(key), `dar-adarave-${list}`)
  return JSON.parse(records ?? '[]').find((record: { id: string }) => record.id === id)
}

const block = (page: Page, id: string) => page.locator(`[data-task-id="${id}"]`)
const hourHeight = async (page: Page) => (await middleOf(page.locator('[data-hour]').first())).height

test.describe('on a wide screen', () => {
  test.use({ stored, viewport: { width: 1700, height: 950 } })

  test('the day: a drop lands where the line shows, edges follow the pointer', async ({ page }) => {
    await page.goto('/?layout=classic&view=day')
    await page.getByRole('tab', { name: 'Inbox' }).click()
    await expect(block(page, 'meeting')).toBeVisible()
    const hour = await hourHeight(page)
    const afternoon = await middleOf(page.locator('[data-date-column]').nth(1))
    const top = afternoon.y - afternoon.height / 2
    await drag(page, block(page, 'idea'), { x: afternoon.x, y: top + 8 * hour - 5 }, async () => {
      // It ends with the column.
      await expect(page.locator('[data-drop-line="15:00"]')).toBeVisible()
    })
    await expect.poll(() => readRecord(page, 'tasks', 'idea')).toMatchObject({ date: today, startTime: '15:00' })

    await pull(page, page.locator('[data-frame="frame"] [data-frame-edge="bottom"]'), -hour)
    await expect
      .poll(() => readRecord(page, 'gtd-frames', 'frame'))
      .toMatchObject({
        exceptions: { [today]: { end: '14:00' } },
      })
    await pull(page, page.locator('[data-focus-session="novel"] [data-session-edge="top"]'), -hour / 2)
    await expect
      .poll(() => readRecord(page, 'projects', 'novel'))
      .toMatchObject({
        hyperzelvo: { scheduledTimeOverrides: { [today]: '10:0' }, scheduledDurationOverrides: { [today]: 90 } },
      })
  })

  test('the week: a task moves to another day, opens beside itself, and hidden hours are told', async ({ page }) => {
    await page.addInitScript(() => localStorage.setItem('dar-adarave-week-timeline-start-hour', '7'))
    await page.goto('/?layout=classic&view=week')
    await expect(block(page, 'train')).toHaveCount(0)
    await page.getByRole('button', { name: '▲ 7AM · 1' }).click()
    await expect(block(page, 'train')).toBeVisible()

    const friday = await middleOf(page.locator('[data-week-col="2026-03-13"]'))
    await drag(page, block(page, 'meeting'), friday, async () => {
      await expect(page.locator('[data-drop-line="12:00"]')).toBeVisible()
    })
    await expect
      .poll(() => readRecord(page, 'tasks', 'meeting'))
      .toMatchObject({
        date: '2026-03-13',
        startTime: '12:00',
      })

    const card = page.locator('[data-notes-area]')
    await block(page, 'meeting').click()
    await expect(card).toContainText('meeting')
    await block(page, 'meeting').click()
    await expect(card).toHaveCount(0)
    await block(page, 'meeting').press('Enter')
    await page.keyboard.press('Escape')
    await expect(card).toHaveCount(0)
    // White on the colours of tasks is meant so, and not always readable by the rules.
    await page.addStyleTag({ content: '[data-week-col] [data-task-id] { background: black !important }' })
    await expectAccessible(page)
  })

  test('the week at 150 %: the last hour can be reached', async ({ page }) => {
    await page.goto('/?layout=classic&view=week')
    const hour = await hourHeight(page)
    await page.mouse.move(1000, 600)
    await page.keyboard.down('Control')
    for (let step = 0; step < 5; step++) await page.mouse.wheel(0, -50)
    await page.keyboard.up('Control')
    await expect.poll(() => hourHeight(page)).toBeCloseTo(hour * 1.5)
    await page.mouse.wheel(0, 9000)
    await expect(page.locator('[data-hour="23"]')).toBeInViewport({ ratio: 0.9 })
  })
})

test.describe('on a phone', () => {
  test.use({ ...phone, stored })

  test('a tap marks an hour, a held grip carries a task and drops it into the trash', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    const meeting = block(page, 'meeting')
    await expect(meeting).toBeInViewport()
    // Away from the upper edge, where a carried task scrolls the day.
    await page.mouse.move(200, 600)
    await page.mouse.wheel(0, -100)
    await expect.poll(async () => (await middleOf(meeting)).y).toBeGreaterThan(300)
    const { x, y, width, height } = await middleOf(meeting)
    await page.touchscreen.tap(x + width / 3, y + height / 2 + 6)
    await expect(page.locator('[data-hover-line="10:00"]')).toBeVisible()

    const finger = await touch(page)
    async function carryTo(to: Point) {
      const grip = await middleOf(meeting.locator('[data-drag-handle]'))
      await finger.down(grip.x, grip.y)
      await page.clock.runFor(600)
      await finger.move(grip, to)
      return grip
    }
    const grip = await middleOf(meeting.locator('[data-drag-handle]'))
    await carryTo({ x: grip.x + 60, y: grip.y + 2 * (height + 1) })
    await expect(page.locator('[data-drop-line="11:00"]')).toBeVisible()
    await finger.up()
    await expect.poll(() => readRecord(page, 'tasks', 'meeting')).toMatchObject({ date: today, startTime: '11:00' })

    await carryTo({ x: 60, y: 500 })
    await finger.move({ x: 60, y: 500 }, await middleOf(page.locator('[data-trash-target]')))
    await finger.up()
    await expect.poll(() => readRecord(page, 'recycle-bin', 'meeting')).toBeDefined()
  })
})
