/*
 * Drives the app on a phone-sized touch page and checks what its sheets, pickers and notes keep,
 * drop or store. The tests begin in the classic view on the Timeline with the tasks of
 * tasksToEdit, and some move on to another tab. Fingers, typed keys and the browser's Back act on
 * the page; the outcome is then read from the stored tasks, the dialogs that are left and the
 * steps in the history. That count is 1 on the Timeline and 2 with a sheet above it, so a step
 * that a closed sheet leaves behind shows up.
 */
import type { Page } from '@playwright/test'
import type { Subtask } from '../src/tasks'
import { expect, expectStepsBack, phone, test } from './fixture'
import { middleOf, openTab, setKeyboard, touch } from './gestures'
import { button, card, openClassic, storedTask, tasksToEdit, topDialog, yogaToday } from './tasksToEdit'

test.use({ ...phone, stored: tasksToEdit })
test.beforeEach(async ({ page }) => {
  await openClassic(page)
  await openTab(page, 'Timeline')
})

const title = (page: Page) => page.getByRole('textbox', { name: 'Title' })
const newTask = (page: Page) => page.getByRole('button', { name: 'New scheduled task' }).tap()
const back = (page: Page) => page.evaluate(() => history.back())

/**
 * Brings the card to the middle of the screen before its place is read, as scrolling changes y.
 * The finger then goes 250 pixels to the left at that height. It returns once the edit sheet is on
 * top, so callers can tap in it at once.
 */
async function swipeToEdit(page: Page, id: string) {
  await card(page, id).evaluate(element => element.scrollIntoView({ block: 'center' }))
  const { y } = await middleOf(card(page, id))
  const finger = await touch(page)
  await finger.down(330, y)
  await finger.move({ x: 330, y }, { x: 80, y })
  await finger.up()
  await expect(topDialog(page)).toHaveAccessibleName('Edit Task')
}

test('a task is added, changed and deleted in the sheet, and fingers bring it back', async ({ page }) => {
  await newTask(page)
  // Nothing was tapped in the sheet before this, so the text lands in the title only if the sheet
  // opens with the focus there.
  await page.keyboard.type('Buy bread')
  await button(page, /^Time/).tap()
  for (const name of ['18', '45', 'OK']) await button(page, name).tap()
  await button(page, 'Add to Schedule').tap()
  // The new task gets its id from the app; the swipe below needs it to find the card.
  const { id, startTime } = await storedTask(page, 'Buy bread')
  expect(startTime).toBe('18:45')
  await expectStepsBack(page, 1)

  await swipeToEdit(page, id)
  await expect(topDialog(page)).toBeFocused()
  await button(page, /^Date/).tap()
  await button(page, /March 13,/).tap()
  await button(page, 'Green').tap()
  await button(page, 'Save Changes').tap()
  expect(await storedTask(page, 'Buy bread')).toMatchObject({ date: '2026-03-13', color: 'bg-green-500' })

  await swipeToEdit(page, 'call')
  await button(page, 'Delete Task').tap()
  await expect(card(page, 'call')).toBeHidden()
  await expectStepsBack(page, 1)

  const session = await page.context().newCDPSession(page)
  // Holds several fingers still until the expectation is met, then lifts them all with an empty
  // list of points. Three fingers lie at x 100, 160 and 220. Here two bring the deleted task back,
  // and three take it away again.
  const rest = async (fingers: number, until: () => Promise<void>) => {
    const touchPoints = Array.from({ length: fingers }, (_, id) => ({ id, x: 100 + 60 * id, y: 100 }))
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
    await until()
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
  await rest(2, () => expect(card(page, 'call')).toBeAttached())
  await rest(3, () => expect(card(page, 'call')).toBeHidden())
})

test('the cross calls another hour off, which Back and a press beside the sheet keep', async ({ page }) => {
  // Both ways leave the sheet without saving, so the picked hour has to live on as a draft.
  const slips = [() => back(page), () => page.touchscreen.tap(195, 30)]
  for (const slip of slips) {
    await swipeToEdit(page, 'call')
    // The name holds the stored time. In the second round it also proves that the cross threw away
    // the 18:45 of the first.
    await button(page, 'Time, 11:15').tap()
    for (const name of ['18', '45', 'OK']) await button(page, name).tap()
    await slip()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await swipeToEdit(page, 'call')
    await expect(button(page, 'Time, 18:45')).toBeVisible()
    // Without this the draft would stay, and the next round would find 18:45 where it looks for
    // 11:15.
    await button(page, 'Close').tap()
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  await swipeToEdit(page, 'call')
  await expect(button(page, 'Time, 11:15')).toBeVisible()
})

test('notes that come back are known above the title, also when they lie unfolded below the edge', async ({ page }) => {
  await newTask(page)
  await page.keyboard.type('Taxes')
  await button(page, 'Notes & subtasks').tap()
  await topDialog(page).getByRole('textbox', { name: 'Notes' }).fill('IBAN 123')
  await back(page)
  await newTask(page)
  // The text is in the sheet twice. The first one in the document has to be wholly in view; the
  // second may lie further down.
  await expect(topDialog(page).getByText('IBAN 123').first()).toBeInViewport({ ratio: 1 })
  await expect(topDialog(page).getByText('IBAN 123')).toHaveCount(2)
})

test('a task of the inbox gets a day where it is edited, with the title as typed there', async ({ page }) => {
  await openTab(page, 'Inbox')
  await card(page, 'bicycle').press('Enter')
  await title(page).fill('Repair both bicycles')
  await button(page, 'Schedule').tap()
  await expect(title(page)).toHaveValue('Repair both bicycles')
  await button(page, 'Add to Schedule').tap()
  // The same id shows that the task itself moved out of the inbox and no copy was made. No day was
  // picked, so it lands on the one that the sheet offers.
  expect(await storedTask(page, 'Repair both bicycles')).toMatchObject({ id: 'bicycle', date: '2026-03-11' })
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expectStepsBack(page, 1)
})

test('Back closes one thing at a time, and waits for a picker', async ({ page }) => {
  await newTask(page)
  await page.keyboard.type('Buy bread')
  await button(page, /^Date/).tap()
  // history.back() returns before the page has gone back. The listener is set first and its event
  // awaited, else the count below could be read too early and pass without Back having done
  // anything.
  await page.evaluate(() => new Promise(resolve => [addEventListener('popstate', resolve), history.back()]))
  await expectStepsBack(page, 2)
  // Cancel and then Repeat can still be tapped, so Back closed neither the picker nor the sheet
  // under it.
  await button(page, 'Cancel').tap()
  await button(page, /^Repeat/).tap()
  await expectStepsBack(page, 3)
  await back(page)
  await expect(page.getByRole('button', { name: 'Every day' })).toHaveCount(0)

  // What the shortcut opens lies above the sheet and takes a step of its own. One Back removes it,
  // and the typed title is still there.
  await page.keyboard.press('Control+k')
  await expectStepsBack(page, 3)
  await back(page)
  await expect(page.getByRole('dialog')).toHaveCount(1)
  await expect(title(page)).toHaveValue('Buy bread')
  await back(page)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expectStepsBack(page, 1)

  await swipeToEdit(page, yogaToday)
  await button(page, 'Delete Task').tap()
  await expect(topDialog(page)).toHaveAccessibleName('Delete Recurring Task')
  // The count is 2 and not 3: the question takes the place of the edit sheet instead of adding a
  // step. One Back therefore ends both, and the task stays.
  await expectStepsBack(page, 2)
  await back(page)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expect(card(page, yogaToday)).toBeVisible()

  await page.getByRole('button', { name: 'Daily Note' }).tap()
  await page.keyboard.type('Rain')
  // The note isn't saved by a button; leaving with Back has to store it.
  await back(page)
  await expect(page.locator('[data-day-note=present]')).toBeVisible()
  await expectStepsBack(page, 1)

  await openTab(page, 'ZELVO')
  await page.getByRole('button', { name: 'Bucket List' }).tap()
  await page.getByPlaceholder('Add to Anytime…').fill('See Iceland')
  await page.keyboard.press('Enter')
  await button(page, 'Show actions: See Iceland').tap()
  await expectStepsBack(page, 2)
  await back(page)
  await expect(page.getByRole('menu')).toHaveCount(0)
  await expect(topDialog(page)).toHaveAccessibleName('Bucket List')
})

test('no dead step stays of sheets that go together, or that were open at a reload', async ({ page }) => {
  await openTab(page, 'Inbox')
  await card(page, 'bicycle').getByRole('button', { name: 'Notes' }).tap()
  await page.getByRole('link', { name: 'the report' }).tap()
  await expectStepsBack(page, 3)
  // Two sheets are open, one from the other. Both close with this tap, and the count has to fall
  // from 3 to 1, not just to 2.
  await button(page, 'Go to task').tap()
  await expect(card(page, 'report')).toBeInViewport()
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await expectStepsBack(page, 1)

  await newTask(page)
  await expectStepsBack(page, 2)
  // The reload happens with a sheet open, whose step must not outlive it. Afterwards a single Back
  // has to close a new sheet again.
  await page.reload()
  await page.getByRole('main').waitFor()
  await expectStepsBack(page, 0)
  await openTab(page, 'Timeline')
  await newTask(page)
  await back(page)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a day that was found opens at its first task, and the next search takes the place of the last', async ({
  page,
}) => {
  // The second round starts from where the first search led, so it fails if the page holds on to
  // the earlier day. The second id is one occurrence of a repeated task, named by its date.
  for (const [query, id] of [
    ['2024-05-02', 'taxes'],
    ['2026-03-18', 'recurring-yoga-2026-03-18'],
  ] as const) {
    await openTab(page, 'ZELVO')
    await page.getByRole('button', { name: 'Search' }).tap()
    await page.keyboard.type(query)
    await page.getByRole('option').first().tap()
    await expect(card(page, id)).toBeInViewport()
  }
})

test('notes are seen above the keyboard', async ({ page }) => {
  // Expects the dialog to be open already, and leaves with the keyboard down and no dialog, ready
  // for the next one. The field's lower edge is polled, since the layout may need a moment to make
  // room for the 340 pixels.
  const expectSeen = async (name: string) => {
    const field = topDialog(page).getByRole('textbox', { name })
    await field.tap()
    await setKeyboard(page, 340)
    await expect
      .poll(() => field.evaluate(element => element.getBoundingClientRect().bottom))
      .toBeLessThanOrEqual(phone.viewport.height - 340)
    await expect(field).toBeInViewport({ ratio: 0.95 })
    await setKeyboard(page, 0)
    await back(page)
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }

  await newTask(page)
  await button(page, 'Notes & subtasks').tap()
  await expect(page.getByLabel('Add subtask')).toBeInViewport()
  await expectSeen('Notes')
  await page.getByRole('button', { name: 'Daily Note' }).tap()
  await expectSeen('Daily Note')
  await openTab(page, 'Inbox')
  await card(page, 'train').getByRole('button', { name: 'Notes' }).tap()
  await expectSeen('Notes')
})

test('a card stays where it is as its notes close above the keyboard', async ({ page }) => {
  const opener = card(page, 'long').getByRole('button', { name: 'Notes' })
  // At the foot of the screen.
  const { y } = await middleOf(opener)
  // Scrolls by what is missing to 720: a button at 900 moves the list by 180. The height is passed
  // in, because the function runs in the page and can't see the test's variables.
  await opener.evaluate((element, y) => element.closest('.overflow-y-auto')?.scrollBy(0, y - 720), y)
  const before = await middleOf(opener)
  await opener.tap()
  await page.getByLabel('Add subtask').tap()
  await setKeyboard(page, 340)
  // The tab bar rises, too.
  await expect.poll(async () => (await middleOf(page.locator('nav'))).y).toBeLessThan(phone.viewport.height - 340)
  await button(page, 'Close').tap()
  // Giving the focus back can make a browser scroll, so the place is compared after that, with the
  // keyboard still up.
  await expect(opener).toBeFocused()
  expect(await middleOf(opener)).toEqual(before)
})

test('half a subtask is stored while another app is in front, and goes on as one', async ({ page }) => {
  // The property set on the document hides the browser's own value, and it must be configurable to
  // be set a second time. Setting it fires nothing, so the event is sent by hand.
  const turn = (state: string) =>
    page.evaluate(value => {
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
  const titles = async () => (await storedTask(page, 'Book a train')).subtasks?.map(({ title }: Subtask) => title)
  await openTab(page, 'Inbox')
  await card(page, 'train').getByRole('button', { name: 'Notes' }).tap()
  await page.getByLabel('Add subtask').tap()
  await page.keyboard.type('Ask Ann for ')
  await turn('hidden')
  // Stored without the space at its end, while the field keeps it: the words typed next give "Ask
  // Ann for her card". The list then still has one entry, so the half was replaced and not joined
  // by a second.
  expect(await titles()).toEqual(['Ask Ann for'])
  await turn('visible')
  await page.keyboard.type('her card')
  await page.keyboard.press('Enter')
  await expect.poll(titles).toEqual(['Ask Ann for her card'])

  await page.keyboard.type('Ask for')
  await turn('hidden')
  // The field is gone after this, so the second title can only come from what was stored on
  // hiding.
  await page.reload()
  expect(await titles()).toEqual(['Ask Ann for her card', 'Ask for'])
})
