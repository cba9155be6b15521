/*
 * Walks through the calm layout with its Chinese labels as a visitor would: by touch on a phone,
 * by keys alone, and by mouse. The tests act through labels and roles, and look into the stored
 * data where the screen alone does not prove that something was kept. Time is moved by the page's
 * clock, so a focus block of 15 minutes passes at once. The last tests run the accessibility check
 * over the first page and its forms, in light and in dark colours.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, readStored, test } from './fixture'

/**
 * With a text the whole name has to match, so `添加` does not also find `添加习惯`. A pattern matches as
 * it is written.
 */
const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true })
const press = (page: Page, name: string | RegExp) => button(page, name).click()
const rows = (page: Page) => page.getByRole('region', { name: '待办' }).getByRole('listitem')

test.describe('a new visitor', () => {
  // Only the mark of a guest is stored, no tasks and no profile, so the welcome comes up first.
  test.use({ stored: { 'hush-planner-local-guest': 'true' } })

  test.describe('on a phone', () => {
    test.use(phone)

    test('plans the week by touch', async ({ page }) => {
      await page.goto('/')
      const tap = (name: string) => button(page, name).tap()
      await tap('健康')
      await tap('开始我的日计划')
      for (const title of ['洗衣服', '给爸爸打电话']) {
        await page.getByLabel('快速添加待办').fill(title)
        await tap('添加')
      }
      await tap('完成：洗衣服')
      await expect(page.getByText('1 / 2 已完成')).toBeVisible()

      await tap('编辑：给爸爸打电话')
      // The task leaves the day on show for the 12th, so one row remains here and the other is
      // found by `后一天`.
      await page.getByLabel('安排到哪一天').fill('2026-03-12')
      await page.getByLabel('优先级').selectOption('高')
      await tap('保存待办')
      await expect(rows(page)).toHaveCount(1)
      await tap('后一天')
      await expect(rows(page)).toContainText('高优先级')

      await tap('编辑：给爸爸打电话')
      await tap('放入回收站')
      await expect(page.getByText('还没有待办。先从一件小事开始。')).toBeVisible()
      await tap('我的')
      // A pattern, since the name of this button may go on after these words.
      await button(page, /^回收站/).tap()
      await tap('恢复')
      await tap('关闭')
      await tap('今日')
      await expect(rows(page)).toContainText('给爸爸打电话')
    })
  })

  test('plans by keys alone', async ({ page }) => {
    const { keyboard } = page
    // Looked up anew at each use, so it stands for whatever has the focus at that moment.
    const focused = page.locator(':focus')
    // Presses the key first and looks afterwards, at most 30 times, so an element that already has
    // the focus is left before it can be found. The label or the whole text must equal the name. A
    // target out of reach by keys ends in an error that names it.
    const tabTo = async (name: string, key = 'Tab') => {
      for (let step = 0; step < 30; step++) {
        await keyboard.press(key)
        const isThere = await focused.evaluate(
          (element, text) => [element.ariaLabel, element.textContent].includes(text),
          name,
        )
        if (isThere) return
      }
      throw new Error(`${key} never comes to ${name}`)
    }
    await page.goto('/')
    await expect(page.getByRole('dialog', { name: '你想把时间留给什么？' })).toBeVisible()
    await keyboard.press('Escape')
    await tabTo('快速添加待办')
    await keyboard.type('写信')
    await keyboard.press('Enter')
    // Typed without going back to the field: the focus has to stay there after Enter.
    await keyboard.type('散步')
    await keyboard.press('Enter')
    await expect(rows(page)).toHaveCount(2)

    await tabTo('完成：写信')
    await keyboard.press('Space')
    // The same button changes its name with the tick, and must keep the focus both then and when
    // the tick is undone.
    await expect(focused).toHaveAccessibleName('取消完成：写信')
    await keyboard.press('Control+z')
    await expect(focused).toHaveAccessibleName('完成：写信')

    await tabTo('编辑：写信')
    await keyboard.press('Enter')
    await expect(focused).toHaveValue('写信')
    // No key moves the cursor first, so the form must open with it behind the old title: 写信
    // becomes 写信给安娜.
    await keyboard.type('给安娜')
    await keyboard.press('Enter')
    // The saved task has moved to the end of its list.
    await expect(rows(page).last()).toContainText('写信给安娜')
    await expect(focused).toHaveAccessibleName('编辑：写信给安娜')

    await keyboard.press('Enter')
    // From the title field the bin is sought backwards, with Shift+Tab.
    await tabTo('放入回收站', 'Shift+Tab')
    await keyboard.press('Enter')
    await expect(rows(page)).toHaveCount(1)
    // The row that had the focus is gone; the focus must go to the one that is left and not be
    // lost.
    await expect(focused).toHaveAccessibleName('完成：散步')
    // Leaving the welcome with Escape counts as having seen it.
    expect((await readStored(page, 'hush-profile')).onboarded).toBe(true)
  })
})

test.describe('the diary of the day', () => {
  test('loses no word when the day changes or the page goes', async ({ page }) => {
    await page.goto('/')
    const diary = page.getByLabel('今天的随想')
    await diary.fill('雨停了')
    // A dispatched click does not move the focus, so the day changes while the diary field is
    // still being written in, without a blur that could save it.
    await page.getByRole('button', { name: '后一天' }).dispatchEvent('click')
    await expect(diary).toHaveValue('')
    // The reload follows the last key at once, so a save that only waits for a pause in typing
    // would come too late.
    await diary.pressSequentially('晴')
    await page.reload()
    const notes = await readStored(page, 'dar-adarave-daily-notes')
    expect([notes['2026-03-11'].text, notes['2026-03-12'].text]).toEqual(['雨停了', '晴'])
    await expect(diary).toHaveValue('雨停了')
  })

  test('says when there is no room for it', async ({ page }) => {
    await page.goto('/')
    await page.evaluate(() => {
      // Replaced after the page has loaded, so reading and starting work as usual and each later
      // write fails as a full storage does.
      Storage.prototype.setItem = () => {
        throw new DOMException('full', 'QuotaExceededError')
      }
    })
    await page.getByLabel('今天的随想').fill('很长的一天')
    await page.clock.runFor(1000)
    await expect(page.getByText('还没有保存')).toBeVisible()
    await press(page, '打开日记')
    await press(page, '保存日记')
    await expect(page.getByText('存储空间不足，这次没有保存。')).toBeVisible()
    await expect(page.getByLabel('修改内容')).toHaveValue('很长的一天')
  })
})

test('a block of focused work runs on through a reload, and counts once', async ({ page }) => {
  await page.goto('/')
  await press(page, /^展开专注与逾期/)
  await page.getByLabel('专注时长').selectOption('15')
  await press(page, '开始')
  // 10 of 15 minutes leave 05:00. The 6 minutes after the reload carry the block past its end,
  // while the page shows another view.
  await page.clock.fastForward('10:00')
  await expect(page.getByRole('timer')).toHaveText('05:00')
  await press(page, '日历')
  await page.reload()
  await page.clock.fastForward('06:00')
  await press(page, /^展开专注与逾期/)
  await expect(page.getByText('记录了 15 分钟专注，休息一下吧。')).toBeVisible()
  await expect(page.getByRole('timer')).toHaveText('25:00')
  // Two more seconds of ticking give a second count the chance to show; the log must still hold
  // one session.
  await page.clock.runFor(2000)
  expect(await readStored(page, 'dar-adarave-focus-log')).toEqual({ '2026-03-11': { totalMinutes: 15, sessions: 1 } })
})

test('the colours follow the device until one is chosen', async ({ page }) => {
  await page.emulateMedia({ colorScheme: 'dark' })
  await page.goto('/')
  const root = page.locator('html')
  await expect(root).toHaveClass('dark')
  await page.emulateMedia({ colorScheme: 'light' })
  await expect(root).not.toHaveClass('dark')
  await press(page, '外观设置')
  await press(page, '深色')
  // The device still says light at this point, so the dark colours can only come from the choice.
  await expect(root).toHaveClass('dark')
})

/**
 * One open task, one done and one overdue by ten days, so that each kind of row is on the page
 * when it is checked.
 */
const tasks = [
  { id: 'a', title: '写信', date: '2026-03-11', priority: 3 },
  { id: 'b', title: '散步', date: '2026-03-11', priority: 2, completed: true },
  { id: 'c', title: '还书', date: '2026-03-01' },
]

for (const colorScheme of ['light', 'dark'] as const) {
  test.describe(`in ${colorScheme} colours`, () => {
    test.use({ colorScheme, stored: { ...guest, 'dar-adarave-tasks': JSON.stringify(tasks) } })

    test('the first page and its forms keep nobody out', async ({ page }) => {
      await page.goto('/')
      // Unfolds the part with the timer and the overdue tasks, so that the check covers it too.
      await press(page, /^展开专注与逾期/)
      await expectAccessible(page)
      for (const opener of ['设置日期、优先级和月度计划', '添加习惯', '写日记']) {
        await press(page, opener)
        await expect(page.getByRole('dialog')).toBeVisible()
        await expectAccessible(page)
        await page.keyboard.press('Escape')
        // Closing has to give the focus back to the button that opened the form, or somebody
        // working by keys would have to start over.
        await expect(button(page, opener)).toBeFocused()
      }
    })
  })
}
