import { button, press, quickField } from './calmSteps'
import { expect, guest, test } from './fixture'

const stamps = { createdAt: '2026-03-01T09:00:00.000Z', updatedAt: '2026-03-01T09:00:00.000Z' }
const everyDay = [0, 1, 2, 3, 4, 5, 6]

test.use({
  stored: {
    ...guest,
    'dar-adarave-goals': JSON.stringify([{ id: 'g', title: '学会游泳', status: 'active', ...stamps }]),
    'dar-adarave-habits': JSON.stringify([
      { id: 'h', name: '喝水', icon: 'Droplets', type: 'doMore', target: 2, scheduledDays: everyDay, ...stamps },
    ]),
    'dar-adarave-daily-notes': JSON.stringify({ '2026-03-10': { text: '昨天下雨', lastModified: stamps.updatedAt } }),
    'hush-journal-meta': JSON.stringify({
      'entry:1': { date: '2026-03-09', text: '一篇随想', pinned: true, ...stamps },
    }),
  },
})

test('each step outside the task lists can be undone, and the task added before stays', async ({ page }) => {
  const shown = page.getByRole('main')
  const undo = async () => {
    await page.getByRole('heading', { level: 1 }).click()
    await page.keyboard.press('Control+z')
  }
  const remove = async (text: string) => {
    await page.locator('[data-entry]').filter({ hasText: text }).getByRole('button', { name: '更多日记操作' }).click()
    await page.getByRole('menuitem', { name: '删除日记' }).click()
    await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
    await expect(shown.getByText(text)).toBeHidden()
  }
  await page.goto('/')
  await quickField(page).fill('买菜')
  await quickField(page).press('Enter')

  const habit = shown.getByRole('button', { name: /喝水/ })
  await habit.click()
  await habit.click()
  await expect(habit).toHaveAttribute('aria-pressed', 'true')
  await undo()
  await expect(habit).toHaveAttribute('aria-pressed', 'false')

  await press(page, '年度')
  await shown.getByText('学会游泳').click()
  await press(page, '标记已完成')
  await press(page, '归档这个目标')
  await expect(shown.getByText('学会游泳')).toBeHidden()
  await press(page, 'Undo')
  await expect(shown.getByText('学会游泳')).toBeVisible()

  await press(page, '日记')
  await remove('昨天下雨')
  await press(page, 'Undo')
  await expect(shown.getByText('昨天下雨')).toBeVisible()
  await remove('一篇随想')
  await undo()
  await expect(shown.getByText('一篇随想')).toBeVisible()

  await press(page, '今日')
  await expect(shown.getByText('买菜')).toBeVisible()
  await expect(button(page, '完成：买菜')).toBeVisible()
})
