/*
 * Makes changes in the calm layout through the page itself and takes them back, by Control+z, by
 * the Undo button, or forward again by Control+y. The tests start from the same stored goal,
 * habit, note of a day and journal entry, and type further things in as they go. Within a test the
 * steps share one history of changes, so their order matters: an undo is judged both by what it
 * brings back and by what it leaves alone. One test opens a second window on the same storage, to
 * write something between a deletion and its undo.
 */
import type { Page } from '@playwright/test'
import { button, press, quickField } from './calmSteps'
import { expect, guest, test } from './fixture'

const stamps = { createdAt: '2026-03-01T09:00:00.000Z', updatedAt: '2026-03-01T09:00:00.000Z' }
/**
 * With every weekday listed, the habit is due whatever day the page's clock shows.
 */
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

// The task typed in first lies at the bottom of the history. An undo that reached one step too far
// would take it away, which the last two checks would notice.
test('each step outside the task lists can be undone, and the task added before stays', async ({ page }) => {
  const shown = page.getByRole('main')
  // The click on the heading takes the focus out of a text field, where the browser would use
  // Control+z for the typing in that field.
  const undo = async () => {
    await page.getByRole('heading', { level: 1 }).click()
    await page.keyboard.press('Control+z')
  }
  // Returns once the text has left the page, so the undo that follows meets a finished deletion.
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
  // The habit has a target of 2, so two clicks fill it. One undo leaves it short of 2 and the
  // pressed state goes off again.
  await habit.click()
  await habit.click()
  await expect(habit).toHaveAttribute('aria-pressed', 'true')
  await undo()
  await expect(habit).toHaveAttribute('aria-pressed', 'false')

  await press(page, '年度')
  await shown.getByText('学会游泳').click()
  await press(page, '标记已完成')
  // Archiving is the second change to the goal, after its completion. One Undo is enough to bring
  // it back into sight.
  await press(page, '归档这个目标')
  await expect(shown.getByText('学会游泳')).toBeHidden()
  await press(page, 'Undo')
  await expect(shown.getByText('学会游泳')).toBeVisible()

  await press(page, '日记')
  await remove('昨天下雨')
  await press(page, 'Undo')
  await expect(shown.getByText('昨天下雨')).toBeVisible()
  // This one comes from the journal entries and not from the notes of days, and its deletion is
  // taken back by the keys instead of the button.
  await remove('一篇随想')
  await undo()
  await expect(shown.getByText('一篇随想')).toBeVisible()

  await press(page, '今日')
  await expect(shown.getByText('买菜')).toBeVisible()
  await expect(button(page, '完成：买菜')).toBeVisible()
})

test('what was made last goes first, and comes back', async ({ page }) => {
  const shown = page.getByRole('main')
  const turn = async (keys: string) => {
    await page.getByRole('heading', { level: 1 }).click()
    await page.keyboard.press(keys)
  }
  // Ends as it began, with the text on the page, so a call leaves one step in the history to be
  // undone later. The first check has to come before the keys: pressed too early, they would take
  // back the step before.
  const expectTurns = async (text: string) => {
    await expect(shown.getByText(text)).toBeVisible()
    await turn('Control+z')
    await expect(shown.getByText(text)).toBeHidden()
    await turn('Control+y')
    await expect(shown.getByText(text)).toBeVisible()
  }
  const dialog = page.getByRole('dialog')
  await page.goto('/')
  await quickField(page).fill('买菜')
  await quickField(page).press('Enter')
  const diary = page.getByRole('textbox', { name: '今天的随想' })
  await diary.fill('下雪了')
  // Leaving the field closes the edit. The whole text is then one step, and a single Control+z
  // empties the field.
  await diary.blur()
  await turn('Control+z')
  await expect(diary).toHaveValue('')
  await turn('Control+y')
  await expect(diary).toHaveValue('下雪了')

  await press(page, '年度')
  await press(page, '添加目标')
  await dialog.getByLabel('名称').fill('学会烤面包')
  await press(page, '保存目标')
  await expectTurns('学会烤面包')
  await press(page, '习惯')
  await press(page, '添加习惯')
  await dialog.getByLabel('习惯名称').fill('早起')
  await press(page, '保存习惯')
  await expectTurns('早起')
  await button(page, /^喝水/).click()
  // The new name contains the old one, so the text looked for is the new one: after the undo 喝水
  // remains, which does not match 多喝水.
  await dialog.getByLabel('习惯名称').fill('多喝水')
  await press(page, '保存习惯')
  await expectTurns('多喝水')

  // Four steps lie above the task: the diary text, the goal, the new habit and the renamed one.
  // Four undos empty the diary and leave 买菜, the fifth, where it is.
  for (let step = 0; step < 4; step++) await turn('Control+z')
  await press(page, '今日')
  await expect(diary).toHaveValue('')
  await expect(shown.getByText('买菜')).toBeVisible()
})

test('a deleted note of a day comes back with its pin, beside what was written there since', async ({
  page,
  context,
}) => {
  // The entry is looked up anew at each use, by its first text. After the undo it must therefore
  // hold that text as well as the one written since.
  const entry = page.locator('[data-entry]').filter({ hasText: '今天下雪' })
  const choose = async (name: string) => {
    await entry.getByRole('button', { name: '更多日记操作' }).click()
    await page.getByRole('menuitem', { name }).click()
  }
  const write = async (window: Page, text: string) => {
    await window.getByRole('textbox', { name: '今天的随想' }).fill(text)
    await window.getByRole('heading', { level: 1 }).click()
  }
  await page.goto('/')
  // Pages of one context share their local storage, so this acts as a second window of the same
  // user.
  const other = await context.newPage()
  await other.goto('/')
  await write(page, '今天下雪')
  await press(page, '日记')
  await choose('置顶日记')
  await choose('删除日记')
  await page.getByRole('dialog').getByRole('button', { name: '删除' }).click()
  await expect(entry).toBeHidden()
  await write(other, '雪停了')
  // The other window's text has to arrive here before Undo is pressed, or the two texts would
  // never meet.
  await expect(page.getByText('雪停了')).toBeVisible()
  await press(page, 'Undo')
  await expect(entry).toContainText('雪停了')
  // The menu offers to unpin, which shows that the pin was restored along with the text.
  await entry.getByRole('button', { name: '更多日记操作' }).click()
  await expect(page.getByRole('menuitem', { name: '取消置顶' })).toBeVisible()
})

test('what was typed into a form is offered again after the press on the wrong button', async ({ page }) => {
  const dialog = page.getByRole('dialog')
  await page.goto('/')
  await quickField(page).fill('买菜')
  await quickField(page).press('Enter')
  await page.getByText('买菜').click()
  // The form is not saved before the task goes to the recycle bin, so the text found at the end
  // comes from the typing alone.
  await dialog.getByLabel('补充说明').fill('还有牛奶')
  await press(page, '放入回收站')
  await press(page, 'Undo')
  await page.getByText('买菜').click()
  await expect(dialog.getByLabel('补充说明')).toHaveValue('还有牛奶')
})
