import { expect, guest, readStored, test } from './fixture'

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
