/*
 * Checks in the browser that tasks, notes and notices survive what may happen to a page: reloads,
 * undo, a second window, a full or broken store, midnight. The helpers act as a user would and
 * wait for the result on the page, so that one step is finished before the next begins. What must
 * last is compared before and after a reload, since the page alone could show something that was
 * never stored. Time is moved by hand with the page's clock, so timers of seconds or minutes pass
 * at once.
 */
import type { Page } from '@playwright/test'
import { fillStore, quickField, rows } from './calmSteps'
import { expect, guest, longDone, openWith, phone, test } from './fixture'

const rowOf = (page: Page, title: string) => rows(page).filter({ hasText: title })

/**
 * Waits for the new row, because later checks depend on the order in which tasks were added.
 */
async function add(page: Page, title: string) {
  await quickField(page).fill(title)
  await quickField(page).press('Enter')
  await expect(rowOf(page, title)).toBeVisible()
}

async function openForm(page: Page, title: string) {
  await page.getByRole('button', { name: `编辑：${title}` }).click()
  return page.getByRole('dialog', { name: '编辑待办' })
}

/**
 * Deletes by way of the edit form, so the form must open before its button can be pressed.
 */
const remove = async (page: Page, title: string) =>
  (await openForm(page, title)).getByRole('button', { name: '放入回收站' }).click()

/** A field that is being written in has its own undo. */
async function pressOnPage(page: Page, keys: string) {
  // Pressing the heading takes the focus out of the quick field, where it still is after a task
  // was added.
  await page.getByRole('heading', { level: 1 }).click()
  await page.keyboard.press(keys)
}

/** These are the day's tasks, and no others. */
const expectTasks = (page: Page, ...titles: string[]) =>
  expect(rows(page)).toHaveText(titles.map(title => new RegExp(title)))

/**
 * Needs expectTasks twice: before the reload it shows that the change has arrived, after it that
 * the change was stored. Since a list is compared, the number of rows and their order count too,
 * while each title may be just a part of its row's text.
 */
async function expectKept(page: Page, ...titles: string[]) {
  await expectTasks(page, ...titles)
  await page.reload()
  await expectTasks(page, ...titles)
}

test('what was added, changed and deleted is so after a reload', async ({ page }) => {
  await page.goto('/')
  await add(page, 'Water the plants')
  await add(page, 'Call Anna')
  await expectKept(page, 'Water the plants', 'Call Anna')

  const form = await openForm(page, 'Call Anna')
  await form.getByRole('textbox', { name: '要做什么' }).fill('Call Ben')
  await form.getByRole('button', { name: '保存待办' }).click()
  await expectKept(page, 'Water the plants', 'Call Ben')

  await remove(page, 'Water the plants')
  await expectKept(page, 'Call Ben')
})

test('what was undone and redone is so after a reload', async ({ page }) => {
  await page.goto('/')
  await add(page, 'Call Ben')
  await add(page, 'Read')
  await remove(page, 'Call Ben')
  await expectTasks(page, 'Read')
  await pressOnPage(page, 'Control+z')
  // The restored task has to return to its old place before Read, not to the end of the list.
  await expectKept(page, 'Call Ben', 'Read')

  await remove(page, 'Read')
  await pressOnPage(page, 'Control+z')
  await expectTasks(page, 'Call Ben', 'Read')
  // The redo repeats the deletion of Read, which leaves one task.
  await pressOnPage(page, 'Control+y')
  await expectKept(page, 'Call Ben')
})

test('two windows side by side show the same, and lose nothing', async ({ page, context }) => {
  const other = await context.newPage()
  // Takes the number of rows and how many of them are done, and asks both windows for the same. A
  // done row is known by its button for taking the tick back.
  const expectBoth = async (total: number, done: number) => {
    for (const window of [page, other]) {
      await expect(rows(window)).toHaveCount(total)
      await expect(rows(window).getByRole('button', { name: '取消完成' })).toHaveCount(done)
    }
  }
  await page.goto('/')
  await other.goto('/')
  await add(page, 'Water the plants')
  await expectBoth(1, 0)
  await add(other, 'Call Anna')
  await add(page, 'Read')
  await expectBoth(3, 0)

  // Two different tasks are changed in two windows: of three rows one goes and one is ticked,
  // hence 2 and 1.
  await remove(other, 'Water the plants')
  await page.getByRole('button', { name: '完成：Call Anna' }).click()
  await expectBoth(2, 1)
  // Each window takes back only what was done in it.
  await pressOnPage(other, 'Control+z')
  // The undo in the other window brings back the deleted task, and the tick made in the first one
  // has to outlast it: 3 rows, 1 done.
  await expectBoth(3, 1)
  await page.reload()
  await expectBoth(3, 1)
})

test('a window that was asleep while another one wrote keeps what that has written', async ({ page, context }) => {
  const other = await context.newPage()
  // Browsers wake no sleeping page to tell it of a change.
  await page.addInitScript("addEventListener('storage', event => event.stopImmediatePropagation())")
  // The script above has to be added before this load. It then runs ahead of the page's own code,
  // so its listener is called first and stops the storage event from reaching the others. It
  // belongs to this page alone; the other window still hears of changes.
  await page.goto('/')
  await add(page, 'Water the plants')
  await other.goto('/')
  await add(other, 'Call Anna')
  // Shows that the page really slept: it knows nothing yet of the task added in the other window.
  await expectTasks(page, 'Water the plants')
  // Writing from the old list would wipe out the other window's task. Both windows must come to 3
  // rows, so what is stored has to be taken in before the write.
  await add(page, 'Read')
  await expect(rows(page)).toHaveCount(3)
  await expect(rows(other)).toHaveCount(3)
})

test('a full store is told once, and all is saved when there is room again', async ({ page }) => {
  const notice = page.getByText('Storage full')
  await page.goto('/')
  await add(page, 'Water the plants')
  await page.evaluate(() => {
    // Fills the store down to the last characters. Each size is written until setItem throws, then
    // halved: 1048576, 524288 and so on down to 1. The key holds the current number of entries,
    // which grows with each success, so no filler overwrites an earlier one.
    for (let size = 1024 * 1024; size >= 1; size /= 2) {
      try {
        for (;;) localStorage.setItem(`filler-${localStorage.length}`, 'x'.repeat(size))
      } catch {
        // A smaller piece may still fit.
      }
    }
  })
  await add(page, 'Call Anna')
  await expect(notice).toBeVisible()
  await page.clock.runFor(3000)
  await expect(notice).toBeHidden()
  // This task can't be stored either, but the notice has been given once and must not come again.
  // The tasks themselves stay on the page.
  await add(page, 'Read')
  await expect(notice).toBeHidden()
  await expectTasks(page, 'Water the plants', 'Call Anna', 'Read')

  await page.evaluate(() => {
    // Object.keys gives a finished list of names, so removing entries on the way skips none.
    for (const key of Object.keys(localStorage)) if (key.startsWith('filler')) localStorage.removeItem(key)
  })
  // Nobody changes anything here; the page has to save by itself within these 15 seconds. The
  // reload in expectKept would otherwise lose the two tasks that were refused.
  await page.clock.runFor(15_000)
  await expectKept(page, 'Water the plants', 'Call Anna', 'Read')
})

// The same promise is checked in both layouts, which word it differently and take a new task in
// different ways.
for (const [address, sign] of [
  ['/', '还没有保存'],
  ['/?layout=classic', 'Not saved yet: no room left'],
] as const) {
  test(`what the store refuses is said as long as it lasts, and before the window closes: ${address}`, async ({
    page,
  }) => {
    await openWith(page, longDone, address)
    await expect(page.getByRole('main')).toBeVisible()
    await fillStore(page)
    // The classic layout is worked by keys: n starts a new task, the title follows, and the line
    // break at the end is typed as Enter.
    if (address === '/') await add(page, 'Call Anna')
    else await page.keyboard.type('nCall Anna \n')
    // A passing notice would be gone after 20 seconds, but this sign has to stay while the store
    // is full.
    await page.clock.runFor(20_000)
    await expect(page.getByText(sign).first()).toBeVisible()
    // The wait is set up before the closing, so the question can't be missed. Without
    // runBeforeUnload the page would close and skip its beforeunload handlers, and no question
    // would come.
    const question = page.waitForEvent('dialog')
    await page.close({ runBeforeUnload: true })
    expect((await question).type()).toBe('beforeunload')
    await (await question).accept()
  })
}

test.describe('with a broken list in the store', () => {
  // Cut off in the middle of a string, so JSON.parse throws on it.
  const broken = '[{"id":"a","title":"Water the pla'
  test.use({ stored: { ...guest, 'dar-adarave-tasks': broken } })

  test('the page starts, says so, and keeps the text', async ({ page }) => {
    const notice = page.getByText('Some stored data could not be read')
    await page.goto('/')
    await expect(notice).toBeVisible()
    // Unlike the notice of a full store, this one must not go by itself; it waits for OK.
    await page.clock.runFor(20_000)
    await page.getByRole('button', { name: 'OK' }).click()
    await expect(notice).toBeHidden()
    await add(page, 'Call Anna')
    await expectKept(page, 'Call Anna')
    await expect(notice).toBeHidden()
    // The new list has taken the place of the broken one by now, so the old text has to be found,
    // letter for letter, under a key of its own.
    expect(await page.evaluate(() => localStorage.getItem('dar-adarave-tasks-unreadable'))).toBe(broken)
  })
})

test.describe('late in the evening', () => {
  test.use({ now: '2026-03-11T23:58:00+01:00' })

  test('the new day waits for a note that is being written', async ({ page }) => {
    const note = page.getByRole('textbox', { name: '今天的随想' })
    const day = page.getByRole('region', { name: '日期选择' })
    await page.goto('/')
    await note.pressSequentially('Anna wanted')
    // Midnight passes two minutes into this, at 23:58 plus 4. The writing goes on in the same
    // field, and even three minutes later it must hold both halves.
    await page.clock.runFor(4 * 60_000)
    await note.pressSequentially(' to know')
    await page.clock.runFor(3 * 60_000)
    await expect(note).toHaveValue('Anna wanted to know')

    // This press takes the focus out of the note, and the day may change now. The note has to stay
    // with March 11: the field is empty for the new day, and the text is found one day back.
    await day.click()
    await page.clock.runFor(20_000)
    await expect(day).toContainText('今天2026年3月12日')
    await expect(note).toHaveValue('')
    await day.getByRole('button', { name: '前一天' }).click()
    await expect(note).toHaveValue('Anna wanted to know')
  })

  test('the new day waits for a task that was begun and left in its field', async ({ page }) => {
    await page.goto('/')
    await quickField(page).fill('Ask Anna about')
    await page.getByRole('heading', { level: 1 }).click()
    // Eight minutes lead to 00:06. The field has lost the focus but still holds a draft, so the
    // day may be late to change, and the draft must come through it.
    await page.clock.runFor(8 * 60_000)
    await expect(page.getByRole('region', { name: '日期选择' })).toContainText('今天2026年3月12日')
    await expect(quickField(page)).toHaveValue('Ask Anna about')
  })
})

test.describe('late in the evening, with the year open', () => {
  test.use({ now: '2026-03-11T23:58:00+01:00' })

  test('the new day comes to whoever is reading', async ({ page }) => {
    await page.goto('/?date=2026-03-11')
    await page.getByRole('button', { name: '年度', exact: true }).click()
    const tab = page.getByRole('button', { name: '习惯', exact: true })
    await tab.click()
    // Listens before the clock moves, because the reload comes while the three minutes run.
    const reloaded = page.waitForEvent('load')
    await page.clock.runFor(3 * 60_000)
    await reloaded
    await expect(tab).toHaveAttribute('aria-pressed', 'true')
    await page.getByRole('button', { name: '今日', exact: true }).click()
    // The address named March 11 at the start. After the reload the page must still show the same
    // tab of the year, but the new day.
    await expect(page.getByRole('region', { name: '日期选择' })).toContainText('今天2026年3月12日')
  })
})

test('a start changes nothing in the store', async ({ page }) => {
  const storedTexts = () => page.evaluate(() => Object.entries(localStorage).sort())
  await page.goto('/')
  await add(page, 'Water the plants #home')
  // The first reload lets the page settle after the new task. The texts are taken after it, so the
  // comparison covers nothing but a plain start and the 20 seconds that follow.
  await page.reload()
  await expectTasks(page, 'Water the plants #home')
  const before = await storedTexts()
  await page.reload()
  await expectTasks(page, 'Water the plants #home')
  await page.clock.runFor(20_000)
  expect(await storedTexts()).toEqual(before)
})

test('a notice that offers to undo something waits for the pointer', async ({ page }) => {
  const notice = page.getByText('已放入回收站')
  await page.goto('/')
  await add(page, 'Water the plants')
  await remove(page, 'Water the plants')
  await notice.hover()
  // With the pointer on it the notice outlasts 10 seconds; once the pointer has left, 4.5 seconds
  // are enough for it to go.
  await page.clock.runFor(10_000)
  await expect(notice).toBeVisible()
  await page.mouse.move(0, 0)
  await page.clock.runFor(4500)
  await expect(notice).toBeHidden()
})

test.describe('with a deleted task', () => {
  const deleted = { id: 'a', title: 'Water the plants', date: '2026-03-11', startTime: '09:00', duration: 30 }
  test.use({ stored: { ...guest, ...longDone, 'dar-adarave-recycle-bin': JSON.stringify([deleted]) } })

  test('the recycle bin closes when its last one is restored', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Recycle Bin' }).click()
    const bin = page.getByRole('dialog', { name: 'Recycle Bin 1' })
    await bin.getByRole('button', { name: 'Restore' }).click()
    await expect(bin).toBeHidden()
    await expect(page.getByRole('main')).toContainText('Water the plants')
  })

  test('the recycle bin is emptied after a question', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Recycle Bin' }).click()
    await page.getByRole('button', { name: 'Empty All' }).click()
    await page.getByRole('button', { name: 'Delete All' }).click()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    // An emptied bin is stored as an empty list, not removed from the store.
    expect(await page.evaluate(() => localStorage.getItem('dar-adarave-recycle-bin'))).toBe('[]')
  })

  test('an overlay that fails leaves the rest usable', async ({ page }) => {
    // Makes the code of the help dialog fail to load. The failure has to be told on the page, and
    // another overlay must still open after it.
    await page.route('**/HelpDialog*', route => route.abort())
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Help' }).click()
    await expect(page.getByText('Something went wrong')).toBeVisible()
    await page.getByRole('button', { name: 'Daily Summary' }).click()
    await expect(page.getByRole('dialog', { name: 'Daily Summary' })).toBeVisible()
  })
})

test.describe('on a phone held sideways', () => {
  test.use({ ...phone, viewport: { width: 844, height: 390 } })

  test('the classic layout asks to be turned', async ({ page }) => {
    const cover = page.getByText('Please rotate your device to portrait mode')
    await page.goto('/?layout=classic')
    await expect(cover).toBeVisible()
    // Turning the phone is played by giving the window its upright size; the cover has to go
    // without a reload.
    await page.setViewportSize(phone.viewport)
    await expect(cover).toBeHidden()
  })
})
