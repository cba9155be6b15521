/*
 * Checks which presses on a card of the classic layout open its form or its notes, and which must
 * open nothing: swipes, scrolls, long presses, presses on a button in the card, and taps that come
 * too soon. Phones, a tablet and a mouse have groups of their own, with the tasks stored
 * beforehand. Timing is steered through the page's clock, which the tests run on or pause, so that
 * delays pass without real waiting. After a check that a form is open, the form is closed again,
 * and the next press starts from the bare page.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, guest, phone, test } from './fixture'
import { middleOf, openTab, type Point, touch } from './gestures'

const today = '2026-03-11'
/**
 * The title serves as the id too, which lets a card be found by its title. The given fields come
 * last and so win over the defaults.
 */
const task = (title: string, fields: object) => ({ id: title, title, duration: 60, color: 'bg-blue-500', ...fields })

const report = task('report', { date: today, startTime: '10:00' })

/**
 * One task for each kind of card: at an hour, at an hour with notes, for the whole day, in the
 * inbox with a deadline today, and two plain ones in the inbox.
 */
const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    report,
    task('dinner', { date: today, startTime: '12:00', notes: 'For six' }),
    task('party', { date: today, startTime: '00:00', isAllDay: true }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([
    task('train', { deadline: today }),
    task('bicycle', {}),
    task('lamp', {}),
  ]),
}

/**
 * A task can be drawn more than once, and a press needs a single target, so the last card is
 * taken. The title stands in the selector without quotes and must be one plain word. As the id is
 * matched, a card is still found after its task has been renamed.
 */
const card = (page: Page, title: string) => page.locator(`[role=group][data-task-id=${title}]`).last()
const form = (page: Page) => page.getByRole('dialog', { name: 'Edit Task' })

/**
 * Also closes the form, and waits until it is gone, so that the next press does not land on it.
 */
async function expectForm(page: Page, title: string) {
  await expect(form(page).getByLabel('Title', { exact: true })).toHaveValue(title)
  await page.keyboard.press('Escape')
  await expect(form(page)).toHaveCount(0)
}

/** Gives a form the time to open, and the next press the time to be one of its own. */
async function expectNoForm(page: Page) {
  // Without this the check would pass at once, before a delayed form had its chance to appear.
  await page.clock.runFor(600)
  await expect(form(page)).toHaveCount(0)
}

/** Scrolls, then swipes. */
async function pull(finger: Awaited<ReturnType<typeof touch>>, { x, y }: Point, expectNothing: () => Promise<void>) {
  // Both ways start at the same point: 40 pixels up for the scroll, 50 pixels to the right for the
  // swipe. Each is checked by itself, so a form opened by the first cannot be put down to the
  // second.
  for (const to of [
    { x, y: y - 40 },
    { x: x + 50, y },
  ]) {
    await finger.down(x, y)
    await finger.move({ x, y }, to)
    await finger.up()
    await expectNothing()
  }
}

test.describe('on a phone', () => {
  test.use({ ...phone, stored })

  test('a tap on a card opens its form, and nothing else that a finger does', async ({ page }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Timeline')
    for (const title of ['report', 'party', 'train']) {
      await card(page, title).getByText(title).tap()
      await expectForm(page, title)
    }
    // The button lies within the card, so its tap could reach the card as well and open the form.
    await card(page, 'report').getByRole('button', { name: 'Mark complete' }).tap()
    await expectNoForm(page)

    const finger = await touch(page)
    const { x, y } = await middleOf(card(page, 'report').getByText('report'))
    await pull(finger, { x, y }, () => expectNoForm(page))
    // A long press: the finger rests for 600 ms of the page's clock and lifts without having
    // moved.
    await finger.down(x, y)
    await page.clock.runFor(600)
    await finger.up()
    await expectNoForm(page)
  })

  test('a tap on a title waits for a second one, which renames it; the tap that ends this opens nothing', async ({
    page,
  }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Inbox')
    await card(page, 'bicycle').getByText('bicycle').tap()
    await expectForm(page, 'bicycle')
    // Puts the earlier tap far enough back that the double click is not joined to it.
    await page.clock.runFor(600)

    // With the clock paused, time passes for the page only where the test says so, and the two
    // clicks fall within one double click however slow the machine is.
    await page.clock.pauseAt(`${today}T09:40:00+01:00`)
    await card(page, 'bicycle').getByText('bicycle').dblclick()
    await page.keyboard.type('Repair it')
    // This tap takes the focus from the title field and so ends the renaming. The same tap
    // repeated below does open the form, so only the first is swallowed.
    await card(page, 'lamp').getByText('60 min').tap()
    await expectNoForm(page)
    await expect(card(page, 'bicycle')).toContainText('Repair it')
    await card(page, 'lamp').getByText('60 min').tap()
    await expectForm(page, 'lamp')
  })

  test('an impatient second tap on a title does nothing to the form that has just come', async ({ page }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Inbox')
    // Measured before the form covers the card. The later tap goes to bare coordinates, as a
    // finger would, whatever lies there by then.
    const { x, y } = await middleOf(card(page, 'bicycle').getByText('bicycle'))
    await page.clock.pauseAt(`${today}T09:40:00+01:00`)
    await page.touchscreen.tap(x, y)
    // A tap on a title is held back for a possible second one. 350 ms are enough for that wait to
    // end and the form to come; with the 250 ms below, the second tap falls 600 ms after the
    // first.
    await page.clock.runFor(350)
    await expect(form(page)).toBeVisible()
    await page.clock.runFor(250)
    // It hits the page beside the form, which would close it.
    await page.touchscreen.tap(x, y)
    await page.clock.runFor(600)
    await expectForm(page, 'bicycle')
  })

  test('on a slow phone, a form that has just come into sight takes no impatient tap, and soon any other', async ({
    page,
  }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Inbox')
    // Away from the title no second tap is waited for: the form is expected although the paused
    // clock has not moved.
    const { x, y } = await middleOf(card(page, 'train').getByText('60 min'))
    await page.clock.pauseAt(`${today}T09:40:00+01:00`)
    await page.touchscreen.tap(x, y)
    await expect(form(page)).toBeVisible()
    // Its first frame comes that late.
    await page.clock.fastForward(1000)
    // A tap there hits the page beside the form, and closes it.
    await page.touchscreen.tap(x, y)
    // The tap came 1000 ms after the first one, yet the form must still be there, as it had only
    // just been drawn. After these 600 ms the same tap counts and closes it.
    await page.clock.runFor(600)
    await expect(form(page)).toBeVisible()
    await page.touchscreen.tap(x, y)
    await page.clock.runFor(600)
    await expect(form(page)).toHaveCount(0)
  })
})

test.describe('an appointment', () => {
  // Being imported is what sets this task apart: a tap shows its notes in a dialog named after it,
  // where other tasks open the edit form.
  const visit = { date: today, startTime: '11:00', imported: true, importSource: 'file', notes: 'Bring the plan' }
  const withVisit = { ...guest, 'dar-adarave-tasks': JSON.stringify([report, task('visit', visit)]) }
  test.use({ stored: withVisit })

  test.describe('on a phone', () => {
    test.use(phone)

    test('shows its notes after a tap, in the hours and in the list, and after no swipe', async ({ page }) => {
      const notes = page.getByRole('dialog', { name: 'visit' })
      await page.goto('/?layout=classic')
      await openTab(page, 'Timeline')
      const finger = await touch(page)
      await pull(finger, await middleOf(card(page, 'visit').getByText('visit')), async () => {
        await page.clock.runFor(600)
        await expect(notes).toHaveCount(0)
      })
      await card(page, 'visit').getByText('visit').tap()
      await expect(notes).toContainText('Bring the plan')
      await page.keyboard.press('Escape')

      // The stored value is JSON, hence the quotes within the quotes. The page is loaded again so
      // that it starts with the list.
      await page.evaluate(() => localStorage.setItem('dar-adarave-mobile-default-view', '"list"'))
      await page.reload()
      await openTab(page, 'Timeline')
      await page.getByText('visit', { exact: true }).tap()
      await expect(notes).toContainText('Bring the plan')
    })
  })

  test.describe('on a tablet', () => {
    // The later viewport replaces the one of the phone, while its other settings stay.
    test.use({ ...phone, viewport: { width: 768, height: 1024 } })

    test('shows its notes without a keyboard, until the next tap', async ({ page }) => {
      await page.goto('/?layout=classic')
      const title = card(page, 'visit').locator('[title]').getByText('visit')
      await title.tap()
      await expect(page.locator('[data-card-notes]')).toContainText('Bring the plan')
      // Gives a delayed focus the time to happen. A focused text area would bring up the keyboard
      // on the screen.
      await page.clock.runFor(600)
      await expect(page.locator('textarea:focus')).toHaveCount(0)
      // So soon, it would be the second tap of a double one.
      await page.waitForTimeout(600)
      await title.tap()
      await expect(page.locator('[data-card-notes]')).toHaveCount(0)
    })
  })
})

test.describe('with a mouse', () => {
  test.use({ stored })

  /** In the free part of a card. */
  const beside = async (title: Locator) => ({ position: { x: (await middleOf(title)).width + 12, y: 8 }, force: true })

  test('a double click opens the form, but not in open notes', async ({ page }) => {
    await page.setViewportSize({ width: 1700, height: 950 })
    await page.goto('/?layout=classic')
    for (const title of ['report', 'party']) {
      const words = card(page, title).getByText(title)
      // A card is drawn anew when its width is known, and seen only then.
      await expect(words).toBeVisible()
      // The click lands 12 pixels beyond the right end of the words, on the card but off its
      // title. That point is outside the element it is measured from, so the click has to be
      // forced.
      await words.dblclick(await beside(words))
      await expectForm(page, title)
      await page.clock.runFor(600)
    }
    await card(page, 'dinner').getByRole('button', { name: 'Notes & subtasks' }).click()
    await page.locator('[data-card-notes]').getByText('Subtasks').dblclick()
    await expectNoForm(page)
    // In the week view the same double click leads to the notes area of the task instead of the
    // form.
    await page.goto('/?layout=classic&view=week')
    await page.locator('.week-block', { hasText: 'report' }).dblclick()
    await expect(page.locator('[data-notes-area]', { hasText: 'report' })).toBeVisible()
  })

  test('in a narrow window, a click opens the form, but none that ends a pull', async ({ page }) => {
    await page.setViewportSize({ width: 600, height: 850 })
    await page.goto('/?layout=classic')
    await openTab(page, 'Timeline')
    const { x, y } = await middleOf(card(page, 'report').getByText('report'))
    // The pull covers 40 pixels and begins and ends on the same card, so the browser still reports
    // a click when the button is let go. That click must open nothing, while the plain one
    // afterwards must.
    await page.mouse.move(x - 20, y)
    await page.mouse.down()
    await page.mouse.move(x + 20, y, { steps: 4 })
    await page.mouse.up()
    await expectNoForm(page)
    await page.mouse.click(x, y)
    await expectForm(page, 'report')
  })
})
