/*
 * Opens three planners full of odd records and goes through both layouts, expecting each page or
 * view to come up still. The planners are made from fixed seeds when the tests are collected, and
 * reach the page through the fixture as `stored`. The tests then look for a heading, a day or an
 * inbox task. A listener set before the first visit also fails a test when the console speaks of a
 * crash.
 */
import { press } from './calmSteps'
import { expect, guest, phone, test } from './fixture'
import { oddPlanner } from './oddRecords'

const switchedOn = {
  'dar-adarave-routines-enabled': 'true',
  'dar-adarave-habits-enabled': 'true',
  'dar-adarave-goals-projects-enabled': 'true',
}
/** What comes of sixty files. */
const planners = [0, 20, 40].map(seed => ({ ...guest, ...oddPlanner(seed, 20), ...switchedOn }))

const pages = ['今日', '本月', '年度', '日历', '日记', '我的']
const views = ['multi', 'day', 'week', 'month', 'sched']

for (const [index, stored] of planners.entries()) {
  test.describe(`odd records, planner ${index}`, () => {
    test.use({ stored, viewport: { width: 1700, height: 950 } })

    test.beforeEach(({ page }) => {
      // Also a part of the page that has failed alone.
      page.on('console', message => expect.soft(message.text()).not.toContain('crashed'))
    })

    test('are shown by every page of the calm layout', async ({ page }) => {
      await page.goto('/')
      for (const name of pages) {
        await press(page, name)
        await expect(page.getByRole('heading', { level: 1 })).toBeVisible()
      }
      // The year has tabs of its own. Nothing is asserted after them here, so a part that crashes
      // there shows through the console listener.
      await press(page, '年度')
      for (const tab of ['习惯', '随想日记']) await press(page, tab)
    })

    test('are shown by every view of the classic layout', async ({ page }) => {
      for (const view of views) {
        await page.goto(`/?layout=classic&view=${view}`)
        await expect(page.locator('[data-day-header]').first()).toBeVisible()
      }
      await page.getByRole('tab', { name: 'Inbox' }).click()
      await expect(page.locator('[data-inbox] [data-task-id]').first()).toBeVisible()
    })

    test.describe('on a phone', () => {
      test.use(phone)
      test('are shown by every view of the classic layout', async ({ page }) => {
        for (const view of ['grid', 'list', 'month', 'sched']) {
          await page.goto(`/?layout=classic&view=${view}`)
          await page.getByRole('button', { name: 'Timeline' }).tap()
          await expect(page.locator('[data-day-header]').first()).toBeVisible()
        }
        // These words are the title of a sound inbox record. Odd ones may have lost theirs, so one
        // that kept it is enough.
        await page.getByRole('button', { name: 'Inbox' }).tap()
        await expect(page.getByText('Inbox task').first()).toBeVisible()
      })
    })
  })
}
