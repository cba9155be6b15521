import type { Page } from '@playwright/test'
import { expect, guest, openWith, phone, test } from './fixture'
import { fullPlan } from './fullPlan'
import { middleOf, openTab, press } from './gestures'

// What has little room: a phone 360 px wide, longer words, and a browser whose text is larger.

const plan = {
  ...fullPlan,
  'dar-adarave-tasks': JSON.stringify([
    ...JSON.parse(fullPlan['dar-adarave-tasks'] ?? '[]'),
    { id: 'books', title: 'Return the books', date: '2026-03-10', startTime: '17:00', duration: 30 },
  ]),
  'dar-adarave-ruza-enabled': 'true',
  'dar-adarave-home-timezone': 'America/Argentina/ComodRivadavia',
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-goals': JSON.stringify([
    { id: 'kitchen', title: 'A new kitchen', status: 'active', targetDate: '2026-03-30' },
  ]),
  'dar-adarave-projects': JSON.stringify([{ id: 'shed', title: 'Shed', status: 'active' }]),
}

/** Opens the planner with the browser's text at this size, in pixels. */
async function openAt(page: Page, size: number, stored: Record<string, string> = plan) {
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Page.enable')
  await devTools.send('Page.setFontSizes', { fontSizes: { standard: size } })
  await openWith(page, stored, '/?layout=classic')
}

/** That a finger would hit it. */
const expectFree = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).first().click({ trial: true, timeout: 5000 })

test.use({ ...phone, viewport: { width: 360, height: 740 } })

test('the handle of the inbox covers nothing of a starred day', async ({ page }) => {
  await openWith(
    page,
    { ...plan, i18nextLng: 'pt-BR', 'dar-adarave-mobile-default-view': '"list"' },
    '/?layout=classic',
  )
  await openTab(page, 'Agenda')
  await expect(page.getByTitle('Abrir caixa de entrada')).toBeVisible()
  await page.locator('[data-day-focus]').click({ trial: true, timeout: 5000 })
})

test('the day dial cuts none of its names', async ({ page }) => {
  await openWith(page, { ...plan, i18nextLng: 'de' }, '/?layout=classic')
  await page.getByRole('button', { name: 'Tagesanzeige' }).click()
  const names = page.locator('dl dt')
  await expect(names.first()).toBeVisible()
  expect(await names.evaluateAll(all => all.filter(name => name.scrollWidth > name.clientWidth).length)).toBe(0)
})

test('the calm layout has room for its name, and for what narrows its list', async ({ page }) => {
  await openWith(page, guest)
  const name = page.getByRole('banner').locator('p')
  expect(await name.evaluate(text => text.scrollWidth <= text.clientWidth)).toBe(true)
  await expect(page.getByRole('button', { name: '本机保存' })).toBeVisible()
  const [inbox, hide] = await Promise.all([
    middleOf(page.getByRole('button', { name: /^收件箱/ })),
    middleOf(page.getByRole('button', { name: '隐藏已完成' })),
  ])
  expect(hide.y).toBe(inbox.y)
})

test.describe('text at 150 %', () => {
  for (const [language, next] of Object.entries({ en: 'Next', pl: 'Dalej', de: 'Weiter' })) {
    test(`leaves the welcome its way on: ${next}`, async ({ page }) => {
      await openAt(page, 24, { i18nextLng: language })
      await press(page, next)
      const button = page.getByRole('button', { name: next })
      await expect(button).toBeInViewport({ ratio: 1 })
    })
  }

  test('leaves each time of the day list beside its line', async ({ page }) => {
    await openAt(page, 24, { ...plan, 'dar-adarave-mobile-default-view': '"list"' })
    await openTab(page, 'Timeline')
    const line = await middleOf(page.locator('main [style*="linear-gradient"]').first())
    const times = await page
      .locator('main span.tabular-nums > span')
      .evaluateAll(spans => spans.map(span => span.getBoundingClientRect().right))
    expect(times.length).toBeGreaterThan(3)
    expect(Math.max(...times)).toBeLessThan(line.x)
  })

  for (const view of ['month', 'ruza']) {
    test(`keeps the date in its place: ${view}`, async ({ page }) => {
      await openAt(page, 24, { ...plan, 'dar-adarave-mobile-default-view': JSON.stringify(view) })
      await openTab(page, 'Timeline')
      const head = page.locator('[data-day-header]').first()
      await expect(head).toBeVisible()
      const cell = await middleOf(head)
      const date = await middleOf(head.getByRole('button').first())
      expect(date.width).toBeLessThanOrEqual(cell.width)
    })
  }

  test('pushes nothing out of a card, a page or a notice', async ({ page }) => {
    await openAt(page, 24)
    await openTab(page, 'Timeline')
    await expectFree(page, 'Close')
    await openTab(page, 'Goals')
    await page.getByRole('tab', { name: 'Projects' }).click()
    const card = page.locator('[data-project-id=shed]')
    const [{ x, width }, bin] = await Promise.all([
      middleOf(card),
      middleOf(card.getByRole('button', { name: 'Delete' })),
    ])
    expect(bin.x + bin.width / 2).toBeLessThanOrEqual(x + width / 2)
    await openTab(page, 'Settings')
    await press(page, 'Multi-User')
    const description = await middleOf(page.getByText(/^Share Tolvane/))
    expect(description.x - description.width / 2).toBeGreaterThan(0)
  })
})

test('text at 200 % leaves the home tab its names, dates and buttons', async ({ page }) => {
  await openAt(page, 32)
  expect((await middleOf(page.getByTitle('A new kitchen'))).width).toBeGreaterThan(120)
  const [count, cross] = await Promise.all([
    middleOf(page.getByText('0/10')),
    middleOf(page.getByRole('button', { name: 'Dismiss' })),
  ])
  expect(Math.abs(count.y - cross.y) > 20 || count.x + count.width / 2 < cross.x - 8).toBe(true)
  const row = page.locator('[data-row]', { hasText: 'Return the books' })
  const [date, button] = await Promise.all([
    middleOf(row.getByText('Mar 10')),
    middleOf(row.getByRole('button', { name: 'Postpone' })),
  ])
  expect(date.x + date.width / 2).toBeLessThanOrEqual(button.x - button.width / 2 + 1)
})
