/*
 * Checks where the hours stand when a view, a tab or another date comes up: at the present time,
 * and unmoved when today is merely passed by. `withTasks` puts a meeting from 09:00 to 10:00
 * around the present, and its card serves as the mark. Positions are measured by `watchComing`,
 * which has to be started before the view is called, or by `topOf` once things are at rest.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, guest, phone, test } from './fixture'
import { middleOf, openTab } from './gestures'

// At half past nine.
const today = '2026-03-11'
const later = '2026-03-24'
const task = (id: string, date: string, startTime: string, fields = {}) => ({
  id,
  title: id,
  date,
  startTime,
  duration: 60,
  color: 'bg-blue-500',
  ...fields,
})
const wholeDays = (date: string, count: number) =>
  Array.from({ length: count }, (_, index) => task(`fair ${index} ${date}`, date, '00:00', { isAllDay: true }))
const withTasks = (...tasks: object[]) => ({
  ...guest,
  'dar-adarave-ruza-enabled': 'true',
  'dar-adarave-tasks': JSON.stringify([task('meeting', today, '09:00'), ...tasks]),
})

const card = (page: Page, id: string) => page.locator(`[data-date-column] [data-task-id="${id}"]`)
/**
 * Without a box this is NaN, which fails a comparison where 0 might pass for a position.
 */
const topOf = async (locator: Locator) => (await locator.boundingBox())?.y ?? Number.NaN
/** How far the day has been scrolled. */
const scrolled = async (page: Page) => -(await topOf(page.locator('.calendar-slot').first()))

/** Watches from now on. What it answers tells where the meeting stood as a view brought it, before anybody could see it. */
async function watchComing(page: Page, view: string) {
  // The promise is wrapped in an object because a bare one would be awaited here, and the caller
  // could never go on to bring the view.
  const coming = await page.evaluateHandle(
    view => ({
      top: new Promise<number>(resolve => {
        // An observer is called after the document has changed but before that is painted, so the
        // top is that of the first picture. It stops at its first find, and later scrolling
        // doesn't count.
        new MutationObserver((_, observer) => {
          const meeting = document.querySelector(`${view} [data-task-id="meeting"]`)
          if (!meeting) return
          observer.disconnect()
          resolve(meeting.getBoundingClientRect().top)
        }).observe(document.body, { childList: true, subtree: true })
      }),
    }),
    view,
  )
  return () => coming.evaluate(({ top }) => top)
}

test.describe('at a desk', () => {
  test.use({ stored: withTasks() })

  test('the RUZA view is at its hour in the first picture of it, also when it comes late', async ({ page }) => {
    let arrive = () => {}
    const isAwaited = new Promise<void>(resolve => {
      arrive = resolve
    })
    // Holds back the view's script until `arrive` is called. The route must stand before the page
    // is opened, or the script could slip through.
    await page.route('**/RuzaDesktopView-*.js', async route => {
      await isAwaited
      await route.continue()
    })
    await page.goto('/?layout=classic', { waitUntil: 'commit' })
    await expect(card(page, 'meeting')).toBeInViewport()
    await page.keyboard.press('6')
    // The figures come with the records, which the view then needn't wait for.
    await expect(page.getByText('Scheduled tasks')).toBeVisible()
    // Watching begins while the script is still held, so the view can't come unnoticed.
    const comingTop = await watchComing(page, '[data-ruza-view]')
    arrive()
    expect(await comingTop()).toBeLessThan(600)
  })
})

test.describe('on a phone', () => {
  for (const view of ['grid', 'ruza']) {
    test.describe(`the timeline as ${view}`, () => {
      test.use({ ...phone, stored: { ...withTasks(), 'dar-adarave-mobile-default-view': JSON.stringify(view) } })

      test('is at its hour in the first picture of it, each time', async ({ page }) => {
        await page.goto('/?layout=classic')
        for (const time of ['first', 'next']) {
          const comingTop = await watchComing(page, '[data-date-column]')
          await openTab(page, 'Timeline')
          const top = await comingTop()
          expect(top, time).toBeGreaterThan(0)
          expect(top, time).toBeLessThan(400)
          await openTab(page, 'Inbox')
        }
      })
    })
  }
})

// The counts are those of today and of the later day: 'more' goes from four all-day tasks to one,
// 'fewer' from one to four.
for (const [what, here, there] of [
  ['more', 1, 4],
  ['fewer', 4, 1],
] as const) {
  test.describe(`after a day with ${what} all-day tasks`, () => {
    test.use({
      stored: withTasks(task('report', later, '11:00'), ...wholeDays(today, here), ...wholeDays(later, there)),
    })

    test('"Today" leads to the present hour, and a second press moves nothing', async ({ page }) => {
      for (const isTicked of [false, true]) {
        await page.goto(`/?layout=classic&date=${later}`)
        await expect(card(page, 'report')).toBeInViewport()
        if (isTicked) await card(page, 'report').getByRole('button', { name: 'Mark complete' }).click()
        for (const press of ['first', 'second']) {
          await page.keyboard.press('t')
          await page.clock.runFor(500)
          const line = await middleOf(page.getByRole('paragraph').filter({ hasText: 'Now: meeting' }))
          // Zero when the meeting's top is at line.y plus half the line's height. With 0 digits,
          // `toBeCloseTo` allows less than half a pixel.
          expect((await topOf(card(page, 'meeting'))) - line.y - line.height / 2, press).toBeCloseTo(0, 0)
        }
      }
    })
  })
}

test.describe('with an evening in sight', () => {
  test.use({ stored: withTasks(...wholeDays(today, 4)) })

  // 'down' without a release is a held key: from the second call on, Playwright marks it as a
  // repeat. 'press' lets go each time. The number is the wait after the first step.
  for (const [what, key, pauseMs] of [
    ['a held arrow key', 'down', 500],
    ['an arrow key that is pressed quickly', 'press', 30],
  ] as const) {
    test(`${what} passes by today, and leaves the hours where they are`, async ({ page }) => {
      // Two days are shown, and today is the second step.
      await page.goto('/?layout=classic&date=2026-03-07')
      await expect(page.locator('[data-day-header="2026-03-07"]')).toBeVisible()
      const morning = await scrolled(page)
      const { x, y } = await middleOf(page.locator('main'))
      await page.mouse.move(x, y)
      await page.mouse.wheel(0, 1200)
      // The wheel doesn't wait for the scrolling to end, hence the polling.
      await expect.poll(() => scrolled(page)).toBeCloseTo(morning + 1200, 0)
      // From here the page's time moves only by `runFor`, so the waits between the steps are
      // exact. Each step goes on two days: from 7 March to 9, 11, 13 and 15. The last 500 ms leave
      // time for a late jump to the present hour, which would show below.
      await page.clock.pauseAt(`${today}T09:40:00+01:00`)
      for (const [date, ms] of [
        ['2026-03-09', pauseMs],
        [today, 30],
        ['2026-03-13', 30],
        ['2026-03-15', 500],
      ] as const) {
        await page.keyboard[key]('ArrowRight')
        await expect(page.locator(`[data-day-header="${date}"]`)).toBeVisible()
        await page.clock.runFor(ms)
      }
      expect(await scrolled(page)).toBeCloseTo(morning + 1200, 0)
    })
  }
})

for (const [device, use] of [
  ['desk', {}],
  ['tablet', { ...phone, viewport: { width: 1100, height: 800 } }],
] as const) {
  test.describe(`another date on a ${device}`, () => {
    // At half past nine, a report at 10:00 is in sight if the day opens at the present hour.
    test.use({ ...use, stored: withTasks(task('report', later, '10:00')) })

    test('opens at the present hour, also after another view', async ({ page }) => {
      await page.goto(`/?layout=classic&date=${later}`)
      await expect(card(page, 'report')).toBeInViewport()
      await page.keyboard.press('5')
      await expect(page.locator('[data-sched-task]').first()).toBeVisible()
      await page.keyboard.press('1')
      await expect(card(page, 'report')).toBeInViewport()
    })
  })
}
