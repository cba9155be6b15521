import type { Page } from '@playwright/test'
import { expect, openWith, phone } from '../fixture'
import { press } from '../gestures'
import { recordedDays } from '../recordedDays'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
  { viewport: { width: 1700, height: 950 } },
]

const isUsual = (width: number) => width < 1600
/** For the views that only wide windows have. */
const isWide = (width: number) => !isUsual(width)
const isPhone = (page: Page) => (page.viewportSize()?.width ?? 0) <= phone.viewport.width

async function show(page: Page, view: string, date = '2026-03-10') {
  const onPhones = JSON.stringify(view === 'multi' ? 'grid' : view)
  const stored = { ...recordedDays, 'dar-adarave-mobile-default-view': onPhones }
  await openWith(page, stored, `/?layout=classic&view=${view}&date=${date}`)
  if (isPhone(page)) {
    await press(page, 'Timeline')
    if (date < '2026-03-11' && view !== 'month') await press(page, 'Previous, by current view')
  }
  await expect(page.locator('[data-ruza-past-do], [data-ruza-do], [aria-label^="Do:"]').first()).toBeVisible()
  await page.clock.runFor(500)
}

const pressed = (view: string, target: string) => async (page: Page) => {
  await show(page, view)
  await page.locator(target).first().click()
  await expect(page.getByText(/^Recorded /).first()).toBeVisible()
}

const report = '[data-ruza-past-do*="Write the"]'

export const scenes: Scene[] = [
  { name: 'yesterday', fits: isUsual, open: page => show(page, 'multi') },
  { name: 'yesterday, a Do', fits: isUsual, open: pressed('multi', report) },
  {
    name: 'yesterday, evening',
    fits: isUsual,
    async open(page) {
      await show(page, 'multi')
      await page.locator('[data-ruza-past-do*="Helped"]').evaluate(block => block.scrollIntoView({ block: 'center' }))
    },
  },
  { name: 'today', fits: isUsual, open: page => show(page, 'multi', '2026-03-11') },
  { name: 'day', fits: isWide, open: page => show(page, 'day') },
  { name: 'week', fits: isWide, open: page => show(page, 'week') },
  { name: 'week, a Do', fits: isWide, open: pressed('week', report) },
  { name: 'month', fits: isUsual, open: page => show(page, 'month') },
  { name: 'schedule', fits: isUsual, open: page => show(page, 'sched') },
  {
    name: 'schedule, sessions',
    fits: isUsual,
    open: pressed('sched', '[data-task-id^="Write the"] [aria-label^="Do:"]'),
  },
]
