/*
 * Drives the app in a browser with Playwright, finding controls mostly by their Chinese labels,
 * and checks both what the pages show and what they leave in localStorage. The steps inside a test
 * build on each other, while each test starts on a page of its own. Groups that set the `stored`
 * option ask for prepared data, either very long texts or a year of use. Expected dates are
 * written out, so they hold only while the app takes today for 11 March 2026. Where two windows
 * matter, a second page of the same context shares the store; a new context has a store of its
 * own.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { answerWeather, button, fillStore, press } from './calmSteps'
import { expect, expectAccessible, expectStepsBack, guest, phone, readStored, startWith, test } from './fixture'
import { longTexts, yearOfUse } from './yearOfUse'

async function downloadBy(page: Page, name: string | RegExp) {
  // Listening has to begin before the press: a download that starts while nobody waits would be
  // missed. The promise is therefore left without await here, and the caller gets the finished
  // download.
  const download = page.waitForEvent('download')
  await press(page, name)
  return download
}

test('a goal becomes plans and actions, whose ticks move all bars, and a look back', async ({ page }) => {
  await page.goto('/')
  await press(page, '年度')
  await press(page, '添加目标')
  await page.getByLabel('名称').fill('读完十本书')
  await page.keyboard.press('Enter')
  await press(page, /读完十本书/)
  await press(page, '添加一个月度计划')
  await expect(page.getByLabel('对应年度目标')).toHaveText(/读完十本书/)
  await page.getByLabel('名称').fill('第一本')
  await press(page, '保存计划')

  await press(page, '本月')
  await press(page, /第一本/)
  for (const title of ['买书', '读三十页']) {
    await press(page, '添加一个行动')
    await page.getByLabel('要做什么').fill(title)
    await press(page, '保存待办')
    // Opens the plan again after each saving, so that the next round finds the button for adding
    // an action, and the ticking after the loop finds the plan open.
    await press(page, /第一本/)
  }
  await press(page, '完成：买书')
  // One of two actions is done, so 1 / 2 gives 50%. The goal has only this plan, which is why its
  // bar must show the same 50% further down.
  await expect(page.getByText('进度 50%')).toBeVisible()
  await press(page, '标记进行中')
  await press(page, '关闭')
  await expect(button(page, /第一本/)).toContainText('进行中')
  await press(page, '根据记录补充回顾')
  // A locator looks its element up anew at each use, so this one still serves after the reload at
  // the end.
  const summary = page.getByLabel('周期总结')
  await expect(summary).toHaveValue(/安排了 2 件事，完成了 1 件（50%）。/)
  // Replaces the sentence made from the records. After the reload these own words must be there,
  // not a newly counted sentence.
  await summary.fill('买了一本好书。')

  await press(page, '年度')
  await expect(button(page, /读完十本书/)).toContainText('50%')
  await page.reload()
  await press(page, '本月')
  await expect(summary).toHaveValue('买了一本好书。')
})

test('nothing that was just made or typed seems lost', async ({ page }) => {
  await page.goto('/')
  await page.getByLabel('快速添加待办').fill('买牛奶')
  await press(page, '设置日期、优先级和月度计划')
  // What was typed into the quick field must move into the full form. After saving, the quick
  // field has to be empty, or the same task could easily be added twice.
  await expect(page.getByLabel('要做什么')).toHaveValue('买牛奶')
  await press(page, '保存待办')
  await expect(page.getByLabel('快速添加待办')).toHaveValue('')

  await press(page, '本月')
  await press(page, '添加计划')
  await page.getByLabel('名称').fill('粉刷走廊')
  await page.getByLabel('希望完成的日期').fill('2026-05-20')
  await press(page, '保存计划')
  await press(page, /粉刷走廊/)
  await press(page, '添加一个行动')
  await page.getByLabel('要做什么').fill('买油漆')
  // Without a day the action belongs to no date, so it is looked for in the list of unscheduled
  // tasks below.
  await page.getByLabel('安排到哪一天').fill('')
  await press(page, '保存待办')
  await press(page, /粉刷走廊/)
  await press(page, '编辑：买油漆')
  await page.getByLabel('补充说明').fill('白色')
  await press(page, '保存待办')
  // The array must hold exactly one task, though that task may have further fields. Editing
  // therefore has to change the stored task and not add a second one.
  expect(await readStored(page, 'dar-adarave-unscheduled')).toMatchObject([{ title: '买油漆', notes: '白色' }])
})

test('the calendar shows repeating tasks however far ahead, and opens a day', async ({ page }) => {
  // Only the rule is stored, with no entry for any single month. The 28th of August must be worked
  // out from the start in January.
  const series = {
    id: 'rent',
    title: '交房租',
    isAllDay: true,
    recurrence: { type: 'monthly', monthlyType: 'dayOfMonth', dayOfMonth: 28, startDate: '2026-01-28' },
    completedDates: [],
  }
  // An init script runs before the page's own scripts, so the series is in the store when the app
  // first reads it. It would run again at every further load of the page.
  await page.addInitScript(text => localStorage.setItem('dar-adarave-recurring-tasks', text), JSON.stringify([series]))
  await page.goto('/')
  await press(page, '日历')
  // Five steps from March lead over April, May, June and July to August.
  for (let month = 0; month < 5; month++) await press(page, '下个月')
  await press(page, '2026-08-28')
  await expect(page.getByRole('region', { name: '2026-08-28 的待办' })).toContainText('交房租')
  await press(page, '打开这一天')
  await expect(page.getByText('2026年8月28日')).toBeVisible()
  // The focus must move to the heading of the opened day, so that keyboard and screen reader users
  // go on from there.
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused()
  // Whoever only looked back doesn't write into that day.
  await press(page, '今日')
  await expect(page.getByText('2026年3月11日')).toBeVisible()
})

test('an unsaved entry of the journal outlasts Back and a reload, but not its saving', async ({ page }) => {
  const text = page.getByRole('textbox', { name: '日记内容' })
  await page.goto('/')
  await press(page, '日记')
  await press(page, '写点什么')
  await text.fill('江边的风很大。')
  await page.getByLabel('城市').fill('广州')
  // Back must close the editor and stay in the app, with a notice that something is unsaved. The
  // reload then shows that the draft lives in storage and not just in memory.
  await page.goBack()
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(page.getByText('日记还没有保存。')).toBeVisible()
  await page.reload()
  await press(page, '日记')
  await press(page, '写点什么')
  await expect(page.getByText('上次写的还没有保存。')).toBeVisible()
  // Types without clicking into the field first. This works only if the editor opens with the
  // focus in the text and the cursor at its end, so that the new words follow the old ones.
  await page.keyboard.type('回家喝茶。')
  await expect(text).toHaveValue('江边的风很大。回家喝茶。')
  await press(page, '保存日记')
  await expect(page.getByRole('article')).toContainText('广州')
  await press(page, '返回日记列表')
  await press(page, '写点什么')
  // Saving must clear the draft; otherwise the next new entry would begin with the text of the
  // last one.
  await expect(text).toHaveValue('')
})

test("an unsaved note of a day waits until it is dropped, and takes the journal's editor along", async ({ page }) => {
  await page.goto('/')
  await page.getByLabel('今天的随想').fill('早上跑步')
  await press(page, '打开日记')
  await page.getByLabel('修改内容').fill('早上跑步，晚上读书')
  // The click lands near the corner, outside the editor, and leaves the change unsaved. The
  // journal's editor works on the same entry, so it must offer this same unsaved text.
  await page.mouse.click(5, 5)
  await press(page, '日记')
  await press(page, '更多日记操作')
  await page.getByRole('menuitem', { name: '编辑内容' }).click()
  const text = page.getByRole('textbox', { name: '日记内容' })
  await expect(text).toHaveValue('早上跑步，晚上读书')
  // Dropping takes two presses, the second being the confirmation. The text then falls back to the
  // last saved state, which is the note as first typed on the page of the day.
  await press(page, '放弃')
  await press(page, '放弃这些内容')
  await expect(text).toHaveValue('早上跑步')
})

test('a saved form leaves alone what another window has changed', async ({ page, context }) => {
  async function openProfile(window: Page) {
    await press(window, '我的')
    await press(window, '编辑资料')
  }
  await page.goto('/')
  const other = await context.newPage()
  await other.goto('/')
  // Both forms are opened before either is saved, so the first window still holds the old nickname
  // when its turn to save comes.
  await openProfile(page)
  await openProfile(other)
  await other.getByLabel('昵称').fill('小雨')
  await press(other, '保存资料')
  // Only the motto is changed here. Saving must write just that field, or the old nickname in this
  // form would overwrite the new one from the other window.
  await page.getByLabel('给自己的一句话').fill('慢慢来。')
  await press(page, '保存资料')
  await expect(page.getByRole('region', { name: '个人资料' })).toContainText('小雨')
  // The other window must show the change without a reload. `first()` is needed as soon as the
  // words appear more than once, since an expectation on several elements fails.
  await expect(other.getByText('慢慢来。').first()).toBeVisible()
})

test('a journal entry is liked, pinned, found by its city and saved as a picture', async ({ page }) => {
  await page.goto('/')
  await press(page, '日记')
  for (const [text, city] of [
    ['江边的风很大。', '广州'],
    ['下雨，喝茶。', '杭州'],
  ] as const) {
    // The city goes into its own field and not into the text, so the search for 广州 below can only
    // succeed if it looks at cities too.
    await press(page, '写点什么')
    await page.getByLabel('日记内容').fill(text)
    await page.getByLabel('城市').fill(city)
    await page.getByLabel('温度 / 天气').fill('18°C')
    await press(page, '保存日记')
    await press(page, '返回日记列表')
  }
  await press(page, '搜索日记')
  await page.getByLabel('搜索日记内容').fill('广州')
  const cards = page.getByRole('region', { name: '日记' }).getByRole('listitem')
  await expect(cards).toHaveCount(1)
  await press(page, '喜欢日记')
  await press(page, '更多日记操作')
  await page.getByRole('menuitem', { name: '置顶日记' }).click()
  await expect(cards).toContainText('置顶')
  await press(page, '更多日记操作')
  const download = page.waitForEvent('download')
  await page.getByRole('menuitem', { name: '存为图片' }).click()
  expect((await download).suggestedFilename()).toMatch(/^HUSH-日记-2026-03-11-.+\.png$/)
  await page.reload()
  await press(page, '日记')
  await press(page, '只看喜欢')
  // A single pattern demands exactly one card, so this also proves that the entry without a like
  // is hidden.
  await expect(cards).toHaveText(/江边的风很大。/)
})

test('the journal is written by keys, as dark as its page, and no slip closes the editor', async ({ page }) => {
  const { keyboard } = page
  await page.goto('/')
  await press(page, '日记')
  // The colour is read from the page and not written down here, so the comparison doesn't depend
  // on a particular theme.
  const cardColour = await button(page, '写点什么').evaluate(card => getComputedStyle(card).backgroundColor)
  await button(page, '写点什么').press('Enter')
  await expect(page.getByRole('dialog')).toHaveCSS('background-color', cardColour)
  await keyboard.type('江边的风很大。')
  // A click beside the editor must not close it: the fields used next are inside it.
  await page.mouse.click(5, 5)
  await page.getByLabel('城市').fill('广州')
  // No answer has been prepared yet, so the search must end in a message and leave the editor
  // usable for a second try.
  await button(page, '搜索城市天气').press('Enter')
  await expect(page.getByText('天气服务暂时不可用。')).toBeVisible()

  await answerWeather(page)
  await button(page, '搜索城市天气').press('Enter')
  await expect(button(page, /广东/)).toBeEnabled()
  // One Tab from the search button must reach the first city found, and Enter must choose it.
  // Waiting for that button to be enabled comes first, or the keys would go elsewhere.
  await keyboard.press('Tab')
  await keyboard.press('Enter')
  await expect(page.getByLabel('温度 / 天气')).toHaveValue('28°C')
  // After the choice, one more Tab and Enter must save the entry. A control put in between would
  // break this order.
  await keyboard.press('Tab')
  await keyboard.press('Enter')
  // The time is that of the city.
  await expect(page.getByRole('article')).toContainText(/江边的风很大。广州 28°C2026\/03\/11 16:3/)
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused()
})

test('a journal entry keeps what two windows write into it', async ({ page, context }) => {
  async function edit(window: Page, text: string) {
    await press(window, '更多日记操作')
    await window.getByRole('menuitem', { name: '编辑内容' }).click()
    await window.getByLabel('日记内容').fill(text)
  }
  await page.goto('/')
  const other = await context.newPage()
  await other.goto('/')
  for (const window of [page, other]) await press(window, '日记')
  await press(page, '写点什么')
  await page.getByLabel('日记内容').fill('中午')
  await press(page, '保存日记')
  // Left unsaved on purpose. Both windows start from 中午; one puts a line before it, the other a
  // line after it.
  await edit(page, '早上\n中午')
  await edit(other, '中午\n晚上')
  await press(other, '保存日记')
  // Waits until the other window's text has arrived here. Only then does the saving below have to
  // join both changes into three lines, in place of letting the last writer win.
  await expect(page.getByRole('article')).toContainText('晚上')
  await press(page, '保存日记')
  await expect(other.getByRole('article')).toContainText('早上\n中午\n晚上')
})

test.describe('with the longest texts on a phone', () => {
  // The viewport stands after the spread, so it replaces any that `phone` brings along.
  test.use({ ...phone, viewport: { width: 360, height: 740 }, stored: longTexts })

  test('no page grows wider than the screen, nor moves it', async ({ page }) => {
    await page.goto('/')
    await press(page, /^展开专注与逾期/)
    for (const name of ['今日', '本月', '日历', '日记', '我的', '年度', '习惯', '随想日记']) {
      await press(page, name)
      // `scrollWidth` counts content that sticks out, so 360 means that nothing is wider than the
      // screen. The name is passed along to tell in a failure which page it was.
      expect(await page.getByRole('main').evaluate(main => main.scrollWidth), name).toBe(360)
      // A height equal to the viewport's means that the document itself has nothing to scroll;
      // longer pages have to scroll within their own area.
      expect(await page.evaluate('document.scrollingElement.scrollHeight'), name).toBe(740)
    }
  })
})

test.describe('with a year of plans', () => {
  test.use({ stored: yearOfUse })

  test('a reader of the journal keeps their place', async ({ page }) => {
    await page.goto('/')
    await press(page, '日记')
    const cards = page.getByRole('main').getByRole('listitem')
    // Counting starts at 0, so this is the 21st card. More than 22 are loaded below, so that
    // others still follow it when it is deleted.
    const card = cards.nth(20)
    // Further entries come as the end of the list is seen.
    await expect(async () => {
      await cards.last().evaluate(last => last.scrollIntoView())
      // `toPass` repeats the whole block: each try scrolls to the card that is last by then, which
      // brings further ones, until there are enough.
      expect(await cards.count()).toBeGreaterThan(22)
    }).toPass()
    await card.scrollIntoViewIfNeeded()
    // As in browsers that give no focus to a pressed button.
    await card.getByLabel('打开日记：').dispatchEvent('click')
    await press(page, '返回日记列表')
    // The card never had the focus, as a dispatched click gives none, so the app itself must
    // remember where the reader was.
    await expect(card.getByLabel('打开日记：')).toBeFocused()
    await expect(card).toBeInViewport()
    await card.getByLabel('打开日记：').click()
    await expectStepsBack(page, 1)
    await page.goBack()
    await expect(card.getByLabel('打开日记：')).toBeFocused()
    await card.getByLabel('更多日记操作').click()
    await page.getByRole('menuitem', { name: '删除日记' }).click()
    await press(page, '删除日记')
    await expect(page.getByText('日记已删除。')).toBeVisible()
    // The locator counts anew, so after the deletion it means the entry that moved up to this
    // place. The focus must land there and not get lost with the removed card.
    await expect(card.getByLabel('更多日记操作')).toBeFocused()
  })

  test('a backup brings them into another browser, whose owner keeps the name', async ({ page, browser, baseURL }) => {
    await page.goto('/')
    await press(page, '我的')
    const backup = await downloadBy(page, /^导出完整备份/)
    expect(backup.suggestedFilename()).toBe('HUSH-备份-2026-03-11.json')

    const context = await browser.newContext(phone)
    await startWith(context, guest, baseURL)
    const other = await context.newPage()
    await other.goto('/')
    await press(other, '我的')
    // As with downloads, the waiting begins before the press that opens the chooser.
    const chooser = other.waitForEvent('filechooser')
    await press(other, /^导入数据/)
    await (await chooser).setFiles(await backup.path())
    await expect(other.getByRole('dialog')).toContainText(/3 个习惯、4 个年度目标和 4 个计划。/)
    await press(other, '合并到我的数据')
    await expect(other.getByRole('dialog')).toBeHidden()
    for (const key of ['dar-adarave-goals', 'dar-adarave-habits', 'dar-adarave-daily-notes']) {
      expect(await readStored(other, key)).toEqual(await readStored(page, key))
    }
    await press(other, '我的')
    // The imported backup must not replace the name of the space it is brought into.
    await expect(other.getByRole('heading', { level: 2, name: '我的空间' })).toBeVisible()
    await context.close()
  })

  test('a backup brings back a deleted entry of the diary, if that is wished', async ({ page }) => {
    await page.goto('/')
    await press(page, '我的')
    const backup = await downloadBy(page, /^导出完整备份/)
    await press(page, '日记')
    const texts = page.getByRole('main').getByRole('listitem')
    // The label is kept before the deletion, so that exactly this entry can be looked for
    // afterwards, and not whichever is first by then.
    const text = await texts.first().getByLabel('打开日记：').getAttribute('aria-label')
    await page.getByLabel('更多日记操作').first().click()
    await page.getByRole('menuitem', { name: '删除日记' }).click()
    await press(page, '删除日记')
    await expect(page.getByLabel(text ?? '', { exact: true })).toBeHidden()

    await press(page, '我的')
    await page.locator('input[type=file]').setInputFiles(await backup.path())
    await expect(page.getByRole('dialog')).toContainText('文件里有 1 篇日记在这里已被删除。')
    // The app remembers deletions, so the import alone wouldn't bring the entry back; it has to be
    // asked for.
    await page.getByRole('switch', { name: '恢复已删除的日记' }).check()
    await press(page, '合并到我的数据')
    await press(page, '日记')
    await expect(page.getByLabel(text ?? '', { exact: true })).toBeVisible()
  })

  test('a backup brings back a deleted goal with its plans, if that is wished', async ({ page }) => {
    await page.goto('/')
    await press(page, '我的')
    const backup = await (await downloadBy(page, /^导出完整备份/)).path()
    const [{ id, title }] = await readStored(page, 'dar-adarave-goals')
    // Reads the store anew at each call, so it can be polled after the deletion and compared after
    // the import.
    const plansOfGoal = async () =>
      (await readStored(page, 'dar-adarave-projects')).filter((plan: { goalId?: string }) => plan.goalId === id).length
    const planCount = await plansOfGoal()
    // With no plans at all, the comparison at the end would be 0 with 0 and prove nothing.
    expect(planCount).toBeGreaterThan(0)
    await page.goto('/?layout=classic')
    await press(page, /^Goals & Projects/)
    await page.getByRole('article').filter({ hasText: title }).getByRole('button', { name: 'Edit' }).first().click()
    await press(page, 'Delete Goal')
    await page.getByRole('dialog').getByText('Delete', { exact: true }).click()
    await expect.poll(plansOfGoal).toBe(0)

    await page.goto('/')
    await press(page, '我的')
    const wished = page.getByRole('switch', { name: '恢复已删除的计划' })
    await page.locator('input[type=file]').setInputFiles(backup)
    // Only the goal counts as deleted here. Its plans lost their link to it but still exist, which
    // is why the last import reports them as updated and only the goal as new.
    await expect(page.getByRole('dialog')).toContainText('文件里有 1 条待办、习惯、目标或计划在这里已被删除。')
    await expect(wished).not.toBeChecked()
    await press(page, '合并到我的数据')
    await expect(page.getByText('没有导入新内容，已删除的没有恢复。')).toBeVisible()
    await press(page, '我的')
    // An import that changed nothing must not offer a way back to the state before it.
    await expect(page.getByText('回到导入之前')).toHaveCount(0)

    await page.locator('input[type=file]').setInputFiles(backup)
    await wished.check()
    // The second click of the pair must not start another import, whose message would no longer
    // tell of the one new goal and its updated plans.
    await button(page, '合并到我的数据').dblclick()
    await expect(page.getByText(`已导入：新增 1 条，更新 ${planCount} 条。`)).toBeVisible()
    await press(page, '年度')
    await expect(button(page, new RegExp(title))).toBeVisible()
    expect(await plansOfGoal()).toBe(planCount)
  })

  test('a deleted goal that another window brings back and renames meanwhile keeps its new name', async ({
    page,
    context,
  }) => {
    await page.goto('/')
    await press(page, '我的')
    const backup = await (await downloadBy(page, /^导出完整备份/)).path()
    const [goal, ...others] = await readStored(page, 'dar-adarave-goals')
    const other = await context.newPage()
    // Any page of the same origin shares localStorage, and its writes reach the first window as
    // storage events. This page serves for writing to the store directly.
    await other.goto('/storage-bridge.html')
    const write = (key: string, value: object) =>
      other.evaluate(([name, text]) => localStorage.setItem(name, text), [key, JSON.stringify(value)] as const)
    await write('dar-adarave-deleted-goal-ids', { [goal.id]: '2026-03-11T08:00:00.000Z' })
    await write('dar-adarave-goals', others)

    await page.locator('input[type=file]').setInputFiles(backup)
    await page.getByRole('switch', { name: '恢复已删除的计划' }).check()
    // The import dialog was opened while the goal was still deleted. The rename at 08:15 comes
    // after the deletion at 08:00, so the import has to look at the store again when confirmed and
    // leave the newer title alone.
    const renamed = { ...goal, title: '把论文交上去', updatedAt: '2026-03-11T08:15:00.000Z' }
    await write('dar-adarave-goals', [renamed, ...others])
    await press(page, '合并到我的数据')
    await expect(page.getByText('文件里的内容这里都已经有了。')).toBeVisible()
    await press(page, '年度')
    await expect(button(page, /把论文交上去/)).toBeVisible()
  })

  test('a file for others holds plans, and nothing private', async ({ page }) => {
    await page.goto('/')
    await press(page, '我的')
    const file = await downloadBy(page, /^分享计划文件/)
    const text = await readFile(await file.path(), 'utf8')
    // Shows first that the file has content, since the checks for missing words would pass on an
    // empty file as well.
    expect(text).toContain('把论文写完')
    for (const secret of ['小满', '桂花开了']) expect(text).not.toContain(secret)
  })
})

test.describe('the profile', () => {
  async function openProfile(page: Page) {
    await page.goto('/')
    await press(page, '我的')
    await press(page, '编辑资料')
  }

  test('is changed by keys, and refuses a code that no signature can carry', async ({ page }) => {
    await openProfile(page)
    const { keyboard } = page
    await keyboard.press('Control+a')
    // The spaces at both ends must be gone in the stored nickname.
    await page.getByLabel('昵称').fill(' 小满 ')
    await keyboard.press('Tab')
    // Other than Latin letters, spaces inside, and only two characters: Enter must save none of
    // these, so the dialog stays open. Selecting everything first makes each try replace the one
    // before.
    for (const wrong of ['我的代码', 'a b c', 'ab']) {
      await keyboard.press('Control+a')
      await keyboard.type(wrong)
      await keyboard.press('Enter')
      await expect(page.getByRole('dialog')).toBeVisible()
    }
    await keyboard.press('Control+a')
    await keyboard.type('My_Plan-01')
    await keyboard.press('Enter')
    await expect(page.getByText('资料已保存。')).toBeVisible()
    await expect(button(page, '编辑资料')).toBeFocused()
    // The code is stored in lower case, so My_Plan-01 becomes my_plan-01.
    expect(await readStored(page, 'hush-profile')).toMatchObject({ nickname: '小满', handle: 'my_plan-01' })
  })

  test('takes the middle of a picture, and white where that is transparent', async ({ page }) => {
    await openProfile(page)
    // Red at the left and right, nothing in the middle.
    const picture = await page.evaluate(() => {
      const canvas = document.createElement('canvas')
      canvas.width = 400
      canvas.height = 200
      const pen = canvas.getContext('2d')
      if (pen) pen.fillStyle = 'red'
      pen?.fillRect(0, 0, 90, 200)
      pen?.fillRect(310, 0, 90, 200)
      return canvas.toDataURL('image/png').split(',')[1]
    })
    const chooser = page.getByLabel('换一张头像')
    const choose = (name: string, mimeType: string, buffer: Buffer) => chooser.setInputFiles({ name, mimeType, buffer })
    // Three files in turn: a type that isn't accepted, an accepted type whose bytes are no
    // picture, and a real one. The first two must each get their own message.
    await choose('cat.gif', 'image/gif', Buffer.from('GIF'))
    await expect(page.getByText('请选择 5 MB 以内的 JPG、PNG 或 WebP 图片。')).toBeVisible()
    await choose('broken.png', 'image/png', Buffer.from('PNG'))
    await expect(page.getByText('这张图片无法读取，请换一张。')).toBeVisible()
    await choose('ring.png', 'image/png', Buffer.from(String(picture), 'base64'))
    const shown = page.getByRole('dialog').getByRole('img', { name: '我的空间的头像' })
    await expect(shown).toHaveAttribute('src', /^data:image\/jpeg/)
    const colors = await shown.evaluate((image: HTMLImageElement) => {
      const canvas = document.createElement('canvas')
      const pen = canvas.getContext('2d')
      pen?.drawImage(image, 0, 0)
      // The point (20, 128) lies near the left edge. Squeezing the whole picture would put x = 31
      // there, and a cut from the left about x = 16, both red. The canvas keeps its default 300 by
      // 150, which still contains the point.
      return [image.naturalWidth, image.naturalHeight, ...(pen?.getImageData(20, 128, 1, 1).data ?? [])]
    })
    // Width and height first, then red, green, blue and opacity. JPEG has no transparency, so
    // without a white ground the empty middle would not come out white.
    expect(colors).toEqual([256, 256, 255, 255, 255, 255])
  })

  test('stays in its form while the store has no room', async ({ page }) => {
    await openProfile(page)
    await fillStore(page)
    await page.getByLabel('昵称').fill('小满')
    await press(page, '保存资料')
    await expect(page.getByText('存储空间不足，这次没有保存。请先导出备份，再清理空间。')).toBeVisible()
    await expect(page.getByLabel('昵称')).toHaveValue('小满')
    await press(page, '关闭')
    await press(page, '本月')
    await page.getByLabel('周期总结').fill('很满的一个月')
    // The summary has no button for saving, so its own region must tell that the typed words
    // weren't stored.
    await expect(page.getByRole('region', { name: '月度总结' })).toContainText('这次没有保存')
    await press(page, '添加计划')
    await page.getByLabel('名称').fill('腾出空间')
    await press(page, '保存计划')
    await expect(page.getByLabel('名称')).toHaveValue('腾出空间')
    await press(page, '关闭')
    // A plan that couldn't be stored must not appear in the list as if it had been.
    await expect(page.getByText('还没有月度计划。')).toBeVisible()
  })
})

test('reminders and the permission of the system', async ({ page, context }) => {
  // Granted beforehand, so that no prompt of the browser appears, which the test couldn't answer.
  await context.grantPermissions(['notifications'])
  await page.goto('/')
  await press(page, '我的')
  await press(page, /^提醒设置/)
  await page.getByRole('switch', { name: '开启计划提醒' }).check()
  await page.getByLabel('全天待办提醒时间').fill('07:15')
  await press(page, '设置系统通知权限')
  await expect(page.getByText('已允许通知。')).toBeVisible()
  // Switching on the reminders for plans must leave the weekly review off.
  expect(await readStored(page, 'dar-adarave-reminder-settings')).toMatchObject({
    enabled: true,
    morningReminderTime: '07:15',
    browserNotifications: true,
    weeklyReview: { enabled: false },
  })
})

// Each scheme gets its own group, with the scheme in its name, since colours can have enough
// contrast in one and too little in the other.
for (const colorScheme of ['light', 'dark'] as const) {
  test.describe(`in ${colorScheme} colours`, () => {
    test.use({ colorScheme, stored: yearOfUse })

    test('the pages keep nobody out', async ({ page }) => {
      // Triples the time limit, as every page gets a full check.
      test.slow()
      await page.goto('/')
      for (const name of ['本月', '日历', '日记', '我的', '年度', '习惯', '随想日记']) {
        await press(page, name)
        await expectAccessible(page)
      }
    })

    test('an entry, what is done with it, and an import keep nobody out', async ({ page }) => {
      test.slow()
      await page.goto('/')
      await press(page, '日记')
      await page.getByLabel('打开日记：').first().click()
      for (const item of ['编辑内容', '删除日记']) {
        await press(page, '更多日记操作')
        await expectAccessible(page)
        await page.getByRole('menuitem', { name: item }).click()
        await expectAccessible(page)
        await page.keyboard.press('Escape')
        // Escape must lead back to the button that opened the menu, and must also close the
        // dialog, or the next round couldn't press it.
        await expect(button(page, '更多日记操作')).toBeFocused()
      }
      await press(page, '我的')
      const backup = await downloadBy(page, /^导出完整备份/)
      // The file is only chosen and the merge not confirmed, so it is the open dialog that gets
      // checked.
      await page.locator('input[type=file]').setInputFiles(await backup.path())
      await expect(page.getByRole('dialog')).toBeVisible()
      await expectAccessible(page)
    })

    test('the dialogs keep nobody out, and give the focus back', async ({ page }) => {
      test.slow()
      // Names of pages with the buttons that open a dialog there; a new dialog joins the check by
      // adding its button here.
      const openers = {
        本月: ['添加计划', /第二章初稿/],
        年度: [/把论文写完/],
        我的: ['编辑资料', /^账户与同步/, /^提醒设置/, /^回收站/, /^关于与更新/],
      }
      await page.goto('/')
      for (const [name, dialogs] of Object.entries(openers)) {
        await press(page, name)
        for (const opener of dialogs) {
          await press(page, opener)
          await expect(page.getByRole('dialog')).toBeVisible()
          await expectAccessible(page)
          await page.keyboard.press('Escape')
          await expect(button(page, opener)).toBeFocused()
        }
      }
    })
  })
}
