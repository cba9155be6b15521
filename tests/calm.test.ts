import type { Page } from '@playwright/test'
import { button, fillStore, press, quickField, rows } from './calmSteps'
import { expect, expectAccessible, guest, installBridges, openWith, phone, readStored, test } from './fixture'

test.describe('a new visitor', () => {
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
      await tap('Undo')
      await expect(page.getByText('0 / 2 已完成')).toBeVisible()

      await tap('编辑：给爸爸打电话')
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
      await button(page, /^回收站/).tap()
      await tap('恢复')
      await tap('关闭')
      await tap('今日')
      await tap('后一天')
      await expect(rows(page)).toContainText('给爸爸打电话')
    })

    test('gets into a layout in their own language by the first tap', async ({ page }) => {
      await page.goto('/')
      await page.getByRole('dialog').getByRole('link', { name: 'English' }).tap()
      await expect(page).toHaveURL('/?layout=classic')
    })

    test('closes a dialog by a tap beside it, which presses nothing beneath', async ({ page }) => {
      await page.goto('/')
      await expect(page.getByRole('dialog')).toBeVisible()
      const beneath = await button(page, '日历').boundingBox()
      await page.touchscreen.tap(Number(beneath?.x) + 10, Number(beneath?.y) + 10)
      await expect(page.getByRole('dialog')).toBeHidden()
      await expect(button(page, '今日')).toHaveAttribute('aria-current', 'page')
    })
  })

  test('finds the way into a layout in their own language', async ({ page }) => {
    await page.goto('/')
    await press(page, '开始我的日计划')
    await page.getByRole('link', { name: 'English' }).click()
    await expect(page.getByRole('tab', { name: 'Inbox' })).toBeVisible()
  })

  test.describe('who reads Chinese', () => {
    test.use({ locale: 'zh-CN' })

    test('is shown no way out', async ({ page }) => {
      await page.goto('/')
      await expect(page.getByRole('banner')).toContainText('/ 今日')
      await expect(page.getByRole('banner').getByRole('link')).toHaveCount(0)
    })
  })

  test('gets past the welcome although the store has no room', async ({ page }) => {
    await page.goto('/')
    await expect(page.getByRole('dialog')).toBeVisible()
    await fillStore(page)
    await press(page, '先跳过，空白开始')
    await expect(page.getByRole('dialog')).toBeHidden()
  })

  test('plans by keys alone', async ({ page }) => {
    const { keyboard } = page
    const focused = page.locator(':focus')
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
    await keyboard.type('散步')
    await keyboard.press('Enter')
    await expect(rows(page)).toHaveCount(2)

    await tabTo('完成：写信')
    await keyboard.press('Space')
    await expect(focused).toHaveAccessibleName('取消完成：写信')
    await keyboard.press('Control+z')
    await expect(focused).toHaveAccessibleName('完成：写信')

    await tabTo('编辑：写信')
    await keyboard.press('Enter')
    await expect(focused).toHaveValue('写信')
    await keyboard.type('给安娜')
    await keyboard.press('Enter')
    // The saved task has moved to the end of its list.
    await expect(rows(page).last()).toContainText('写信给安娜')
    await expect(focused).toHaveAccessibleName('编辑：写信给安娜')

    await keyboard.press('Enter')
    await tabTo('放入回收站', 'Shift+Tab')
    await keyboard.press('Enter')
    await expect(rows(page)).toHaveCount(1)
    await expect(focused).toHaveAccessibleName('编辑：散步')
    expect((await readStored(page, 'hush-profile')).onboarded).toBe(true)
  })
})

test.describe('the diary of the day', () => {
  test('loses no word when the day changes or the page goes', async ({ page }) => {
    await page.goto('/')
    const diary = page.getByLabel('今天的随想')
    await diary.fill('雨停了')
    await page.getByRole('button', { name: '后一天' }).dispatchEvent('click')
    await expect(diary).toHaveValue('')
    await diary.pressSequentially('晴')
    await page.reload()
    const notes = await readStored(page, 'dar-adarave-daily-notes')
    expect([notes['2026-03-11'].text, notes['2026-03-12'].text]).toEqual(['雨停了', '晴'])
    await expect(diary).toHaveValue('雨停了')
    await diary.fill('')
    await diary.blur()
    await diary.fill(' ')
    await expect(page.getByText('已保存在这台设备')).toBeVisible()
  })

  test('takes in what another window adds while its dialog is open', async ({ page, context }) => {
    await page.goto('/')
    await press(page, '写日记')
    await page.getByLabel('修改内容').fill('早上跑步')
    const other = await context.newPage()
    await other.goto('/')
    await other.getByLabel('今天的随想').fill('晚上读书')
    await other.getByLabel('今天的随想').blur()
    await expect(page.getByRole('article')).toContainText('晚上读书')
    await press(page, '保存日记')
    await expect(other.getByLabel('今天的随想')).toHaveValue('晚上读书\n\n早上跑步')
  })

  test('asks before its window closes on a half-written one', async ({ page }) => {
    await page.goto('/')
    await press(page, '写日记')
    const text = page.getByLabel('修改内容')
    await text.fill('很长的一天')
    const question = page.waitForEvent('dialog')
    await page.close({ runBeforeUnload: true })
    await (await question).dismiss()
    await expect(text).toHaveValue('很长的一天')
  })

  test('calls no day empty that the journal has', async ({ page }) => {
    await page.goto('/')
    await press(page, '写日记')
    const card = page.getByRole('dialog').getByRole('article')
    await expect(card).toContainText('还没有写下这一天。')
    await page.keyboard.press('Escape')
    await press(page, '日记')
    await press(page, '写点什么')
    await page.getByLabel('日记内容').fill('江边的风很大。')
    await press(page, '保存日记')
    await press(page, '今日')
    await press(page, '写日记')
    await expect(card).toContainText('这一天写在“日记”里。2026/03/11 09:30')
  })

  test('calls a day unwritten again when its note is emptied', async ({ page }) => {
    await page.goto('/')
    const diary = page.getByLabel('今天的随想')
    await diary.fill('雨停了')
    await diary.blur()
    await diary.fill('')
    await press(page, '写日记')
    await expect(page.getByRole('article')).toContainText('还没有写下这一天。写下一句，留下这一刻')
  })

  test('says when there is no room for it', async ({ page }) => {
    await page.goto('/')
    await fillStore(page)
    await page.getByLabel('今天的随想').fill('很长的一天')
    await page.clock.runFor(1000)
    await expect(page.getByRole('main').getByText('还没有保存')).toBeVisible()
    await press(page, '打开日记')
    await press(page, '保存日记')
    await expect(page.getByText('存储空间不足，这次没有保存。')).toBeVisible()
    await expect(page.getByLabel('修改内容')).toHaveValue('很长的一天')
  })
})

test.describe('the task form', () => {
  test('stays open for the Escape of an input method, and for a title of spaces', async ({ page }) => {
    await page.goto('/')
    await press(page, '设置日期、优先级和月度计划')
    const title = page.getByLabel('要做什么')
    await title.fill('  ')
    await expect(title).toHaveJSProperty('validity.valid', false)
    await title.fill('写信')
    await title.dispatchEvent('keydown', { key: 'Escape', isComposing: true })
    await title.dispatchEvent('keydown', { key: 'Escape', keyCode: 229 })
    await press(page, '保存待办')
    await expect(rows(page)).toHaveText(/写信/)
  })

  test('holds what was typed after a slip, until that is saved or given up', async ({ page }) => {
    await page.goto('/')
    const open = () => press(page, '设置日期、优先级和月度计划')
    const [title, notes] = [page.getByLabel('要做什么'), page.getByLabel('补充说明')]
    await open()
    await title.fill('写信')
    await notes.fill('给安娜')
    await page.keyboard.press('Escape')
    await open()
    await expect(notes).toHaveValue('给安娜')
    await press(page, '放弃')
    await press(page, '放弃这些内容')
    await expect(title).toHaveValue('')
    await title.fill('散步')
    await page.reload()
    await open()
    await press(page, '保存待办')
    await expect(rows(page)).toHaveText(/散步/)
    await open()
    await expect(title).toHaveValue('')
  })

  test.describe('for a task that is planned', () => {
    const letter = { id: 'a', title: '写信', date: '2026-03-11', startTime: '11:00', duration: 30 }
    test.use({ stored: { ...guest, 'dar-adarave-tasks': JSON.stringify([letter]) } })

    test('takes X and Escape for a no to another hour, and Back and a press beside it for slips', async ({ page }) => {
      const [time, notes] = [page.getByLabel('开始时间'), page.getByLabel('补充说明')]
      const open = () => press(page, '编辑：写信')
      await page.goto('/')
      for (const callOff of [() => press(page, '关闭'), () => page.keyboard.press('Escape')]) {
        await open()
        await time.fill('02:00')
        await page.getByLabel('截止日期').fill('2026-03-12')
        await notes.fill('给安娜')
        await callOff()
        await open()
        await expect(time).toHaveValue('11:00')
        await expect(page.getByLabel('截止日期')).toHaveValue('')
        await expect(notes).toHaveValue('给安娜')
        await callOff()
      }
      for (const slip of [() => page.goBack(), () => page.mouse.click(5, 5), () => page.reload()]) {
        await open()
        await time.fill('13:00')
        await slip()
        await expect(time).toBeHidden()
        await open()
        await expect(time).toHaveValue('13:00')
        await press(page, '关闭')
      }
      await open()
      await press(page, '保存待办')
      expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ ...letter, notes: '给安娜' }])
    })

    test('forgets another hour once the task has moved, but not the next one', async ({ page, context }) => {
      const time = page.getByLabel('开始时间')
      const open = () => press(page, '编辑：写信')
      await page.goto('/')
      await open()
      await time.fill('02:00')
      await page.getByLabel('补充说明').fill('给安娜')
      await page.goBack()

      const other = await context.newPage()
      await other.goto('/')
      await press(other, '编辑：写信')
      await other.getByLabel('开始时间').fill('01:00')
      await press(other, '保存待办')
      await expect(rows(page)).toContainText('01:00')

      await open()
      await expect(time).toHaveValue('01:00')
      await expect(page.getByLabel('补充说明')).toHaveValue('给安娜')
      await time.fill('13:00')
      await page.goBack()
      await open()
      await expect(time).toHaveValue('13:00')
    })
  })

  test('has the day that was chosen for a new task also the next morning, until it is over', async ({ page }) => {
    const day = page.getByLabel('安排到哪一天')
    const open = () => press(page, '设置日期、优先级和月度计划')
    await page.goto('/')
    await open()
    await page.getByLabel('要做什么').fill('写信')
    await day.fill('2026-03-13')
    await page.goBack()
    for (const [morning, shown] of [
      ['2026-03-12', '2026-03-13'],
      ['2026-03-14', '2026-03-14'],
    ] as const) {
      await page.clock.setSystemTime(`${morning}T08:00:00+01:00`)
      await page.reload()
      await open()
      await expect(page.getByLabel('要做什么')).toHaveValue('写信')
      await expect(day).toHaveValue(shown)
      await page.goBack()
    }
  })

  test.describe('for a quick title', () => {
    const [milk, rent] = ['买牛奶', '交房租']
    const openWithTitle = async (page: Page, title: string) => {
      await quickField(page).fill(title)
      await press(page, '设置日期、优先级和月度计划')
    }
    const expectForm = async (page: Page, title: string, time: string, notes: string) => {
      await expect(page.getByLabel('要做什么')).toHaveValue(title)
      await expect(page.getByLabel('开始时间')).toHaveValue(time)
      await expect(page.getByLabel('补充说明')).toHaveValue(notes)
      await expect(page.getByText('上次写的还没有保存。')).toBeVisible({ visible: notes !== '' })
    }
    const typeDetails = async (page: Page, title: string, time: string, notes: string) => {
      await openWithTitle(page, title)
      await page.getByLabel('开始时间').fill(time)
      await page.getByLabel('补充说明').fill(notes)
      await page.goBack()
    }

    test('has its details again, or gives them to an empty form, but to no other title', async ({ page }) => {
      await page.goto('/')
      await typeDetails(page, milk, '15:00', '两盒')
      for (const [typed, title, time, notes] of [
        [rent, rent, '', ''],
        [milk, milk, '15:00', '两盒'],
        ['', milk, '15:00', '两盒'],
        [milk, milk, '15:00', '两盒'],
      ] as const) {
        await openWithTitle(page, typed)
        await expectForm(page, title, time, notes)
        await page.goBack()
      }
      await openWithTitle(page, '')
      await press(page, '保存待办')
      await openWithTitle(page, milk)
      await expectForm(page, milk, '', '')
    })

    test('hands its details to the task that is made of it', async ({ page }) => {
      await page.goto('/')
      await typeDetails(page, milk, '15:00', '两盒')
      // An empty form takes them up.
      await openWithTitle(page, '')
      await page.goBack()
      await typeDetails(page, rent, '09:00', '转账')
      for (const title of [milk, rent]) {
        await quickField(page).fill(title)
        await press(page, '添加')
      }
      for (const title of ['', milk]) {
        await openWithTitle(page, title)
        await expectForm(page, title, '', '')
        await page.goBack()
      }
      await press(page, `编辑：${rent}`)
      await expectForm(page, rent, '09:00', '转账')
      await page.goBack()
      await press(page, `编辑：${milk}`)
      await expectForm(page, milk, '15:00', '两盒')
      await press(page, '保存待办')
      await expect(rows(page).first()).toContainText('15:00')
    })
  })

  test('keeps a duration and a plan that it does not offer', async ({ page }) => {
    const task = { id: 'a', title: '写信', date: '2026-03-11', duration: 50, projectId: 'gone' }
    await openWith(page, { 'dar-adarave-tasks': JSON.stringify([task]) })
    await press(page, '编辑：写信')
    await page.getByLabel('要做什么').fill('回信')
    await press(page, '保存待办')
    expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ ...task, title: '回信' }])
  })

  test('does not call saved what the store has refused', async ({ page }) => {
    await page.goto('/')
    await press(page, '设置日期、优先级和月度计划')
    await page.getByLabel('要做什么').fill('写信')
    await fillStore(page)
    await press(page, '保存待办')
    await expect(page.getByText('存储空间不足，这次没有保存。')).toBeVisible()
    await expect(rows(page)).toHaveText(/写信/)
  })
})

test('midnight waits for a title that is typed and not yet added', async ({ page }) => {
  await page.goto('/')
  const field = page.getByLabel('快速添加待办')
  await field.fill('明天再说')
  await field.blur()
  await page.clock.fastForward('15:00:00')
  await page.clock.runFor(20_000)
  await press(page, '添加')
  expect(await readStored(page, 'dar-adarave-tasks')).toMatchObject([{ title: '明天再说' }])
})

test('what is overdue moves to today with one key, row after row', async ({ page }) => {
  const late = ['还书', '交房租'].map(title => ({ id: title, title, date: '2026-03-01' }))
  await openWith(page, { 'dar-adarave-tasks': JSON.stringify(late) })
  await press(page, '展开专注与逾期 · 2 件待处理')
  await expect(page.getByRole('timer')).toBeInViewport()
  await button(page, '移到今天').first().press('Enter')
  await expect(button(page, '移到今天')).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(rows(page)).toHaveText([/还书/, /交房租/])
  await expect(page.getByRole('heading', { level: 1 })).toBeFocused()
})

test('a habit is made by keys, and counts its taps up to the target', async ({ page }) => {
  await page.goto('/')
  await button(page, '添加习惯').press('Enter')
  await page.getByLabel('每天几次').selectOption('2 次')
  await button(page, '日').press('Space')
  await page.getByLabel('习惯名称').fill('喝水')
  await page.keyboard.press('Enter')
  await expect(button(page, '添加习惯')).toBeFocused()
  expect(await readStored(page, 'dar-adarave-habits')).toMatchObject([{ scheduledDays: [1, 2, 3, 4, 5, 0] }])
  for (const isDone of ['false', 'true', 'false']) {
    await press(page, /^喝水/)
    await expect(button(page, /^喝水/)).toHaveAttribute('aria-pressed', isDone)
  }
})

test.describe('a block of focused work', () => {
  test('runs on through other pages and a reload, and counts once', async ({ page }) => {
    await page.goto('/')
    await press(page, /^展开专注与逾期/)
    await page.getByLabel('专注时长').selectOption('15')
    await press(page, '开始')
    await page.clock.fastForward('10:00')
    await expect(page.getByRole('timer')).toHaveText(/^0(5:00|4:\d\d)$/)
    await press(page, '日历')
    await page.reload()
    await page.clock.fastForward('06:00')
    await press(page, /^展开专注与逾期/)
    await expect(page.getByText('记录了 15 分钟专注，休息一下吧。')).toBeVisible()
    await expect(page.getByRole('timer')).toHaveText('25:00')
    await page.clock.runFor(2000)
    await press(page, '日历')
    await expect(page.getByText('专注 15 分钟 · 1 次')).toBeVisible()
    await press(page, '我的')
    await expect(page.getByRole('definition').last()).toHaveText('15')
  })

  test('stays in view when midnight begins the page afresh', async ({ page }) => {
    await page.clock.setSystemTime('2026-03-11T23:55:00+01:00')
    await page.goto('/')
    await press(page, /^展开专注与逾期/)
    await press(page, '开始')
    await page.evaluate(() => Object.assign(window, { isSamePage: true }))
    await page.clock.runFor(6 * 60_000)
    await page.waitForFunction(() => !Reflect.has(window, 'isSamePage'))
    await expect(page.getByRole('timer')).toHaveText(/^1[89]:/)
  })

  test('stays until it is recorded, and so does the reminder of the phone', async ({ page }) => {
    const calls = await installBridges(page, () => ({ TolvaneNative: { scheduleReminder() {}, cancelReminder() {} } }))
    const called = () => calls.map(([name]) => String(name).replace('TolvaneNative.', ''))
    await page.goto('/')
    await press(page, /^展开专注与逾期/)
    await press(page, '开始')
    await fillStore(page)
    await page.clock.fastForward('26:00')
    await expect(page.getByText('存储空间不足，这次没有保存。')).toBeVisible()
    await expect(page.getByRole('timer')).toHaveText('00:00')
    expect(called()).toEqual(['scheduleReminder'])
    await page.reload()
    await press(page, /^展开专注与逾期/)
    await expect(page.getByText('记录了 25 分钟专注，休息一下吧。')).toBeVisible()
    await expect.poll(called).toEqual(['scheduleReminder', 'cancelReminder'])
  })
})

test('records that lack fields, or hold strange ones, still open', async ({ page }) => {
  await openWith(page, {
    'hush-profile': '{"onboarded":true}',
    'dar-adarave-tasks': '[{"id":"a","title":"写信","date":"2026-03-11","priority":4}]',
  })
  await expect(rows(page)).toHaveText(/写信/)
  await press(page, '本月')
  await press(page, '添加计划')
  await expect(page.getByLabel('分类')).toHaveValue('other')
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
  await expect(root).toHaveClass('dark')
})

const tasks = [
  { id: 'a', title: '写信', date: '2026-03-11', priority: 3 },
  { id: 'b', title: '散步', date: '2026-03-11', priority: 2, completed: true },
  { id: 'c', title: '还书', date: '2026-03-01' },
]

for (const colorScheme of ['light', 'dark'] as const) {
  test.describe(`in ${colorScheme} colours`, () => {
    test.use({ colorScheme, stored: { ...guest, 'dar-adarave-tasks': JSON.stringify(tasks) } })

    test('the welcome and the empty pages keep nobody out', async ({ page }) => {
      await openWith(page, { 'hush-profile': 'null', 'dar-adarave-tasks': '[]' })
      await press(page, '健康')
      await expectAccessible(page)
      await press(page, '关闭')
      for (const name of ['本月', '日记']) {
        await press(page, name)
        await expectAccessible(page)
      }
    })

    test('the first page and its forms keep nobody out', async ({ page }) => {
      await page.goto('/')
      await press(page, /^展开专注与逾期/)
      await expectAccessible(page)
      for (const opener of ['设置日期、优先级和月度计划', '添加习惯', '写日记', '外观设置']) {
        await press(page, opener)
        await expect(page.getByRole('dialog')).toBeVisible()
        await expectAccessible(page)
        await page.keyboard.press('Escape')
        await expect(button(page, opener)).toBeFocused()
      }
    })
  })
}

test('a title that was not sent waits in its field over other pages and a reload', async ({ page }) => {
  const turnTo = (index: number) => page.getByRole('navigation').getByRole('button').nth(index).click()
  await page.goto('/')
  await quickField(page).fill('问问安娜')
  await turnTo(1)
  await expect(quickField(page)).toBeHidden()
  await turnTo(0)
  await quickField(page).press('End')
  await page.keyboard.insertText('周五')
  await page.reload()
  await quickField(page).press('Enter')
  await expect(rows(page)).toHaveText([/问问安娜周五/])
  await page.reload()
  await expect(quickField(page)).toHaveValue('')
})
