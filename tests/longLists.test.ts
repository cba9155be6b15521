import { expect, guest, openWith, readStored, test } from './fixture'

const ideas = Array.from({ length: 120 }, (_, index) => ({ id: `idea-${index}`, title: `Idea ${index}`, duration: 30 }))

test.use({
  stored: { ...guest, 'dar-adarave-unscheduled': JSON.stringify(ideas) },
  viewport: { width: 1300, height: 900 },
})

test('the end of a long inbox is in the page without scrolling, and can be used', async ({ page }) => {
  await page.goto('/?layout=classic')
  await page.getByRole('tab', { name: 'Inbox' }).click()
  const cards = page.locator('[data-inbox] [data-task-id]')
  await expect(cards).toHaveCount(ideas.length)

  const box = cards.last().getByRole('button', { name: 'Mark complete' })
  await box.focus()
  await expect(cards.last()).toBeInViewport()
  await page.keyboard.press('Enter')
  await expect
    .poll(() => readStored(page, 'dar-adarave-unscheduled'))
    .toContainEqual(expect.objectContaining({ id: 'idea-119', completed: true }))
})

test('a long schedule is whole without scrolling, and its rows follow the clock', async ({ page }) => {
  const tasks = ideas.map((idea, index) => ({ ...idea, date: `2026-03-${11 + (index % 12)}`, startTime: '10:00' }))
  const stored = { 'dar-adarave-tasks': JSON.stringify(tasks), 'dar-adarave-unscheduled': '[]' }
  await openWith(page, stored, '/?layout=classic&view=sched')
  await expect(page.locator('[data-sched-task]')).toHaveCount(tasks.length)

  const running = page.locator('[data-sched-task]').getByText('Now', { exact: true })
  const agenda = page.getByRole('region', { name: 'Today' })
  await expect(running).toHaveCount(0)
  await page.clock.fastForward('10:00')
  await expect(agenda.getByText(/in (20|19) min/)).toHaveCount(10)
  await page.clock.fastForward('25:00')
  await expect(running).toHaveCount(10)
  await expect(agenda.getByText('In progress')).toHaveCount(10)
})
