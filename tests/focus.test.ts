/*
 * Drives focus sessions in the browser and checks them twice: by what the screen shows, and by
 * what the page has written to its local store. The tests start from the same four tasks and one
 * project, and from a clock that the fixture installs for the whole context, so that twenty
 * minutes pass in an instant. openPlanner loads the page, and startFocus goes on from there to a
 * running session. The clock also runs by itself between the steps, so timers are matched by their
 * first digits unless a test has paused it.
 */
import type { Page } from '@playwright/test'
import { joinWindows } from './desktopShell'
import { expect, expectAccessible, guest, installBridges, phone, readStored, test } from './fixture'

/**
 * Has to be the date of the fixture's `now`, and of the one set for the late evening. It is a
 * Wednesday, the day on which the project's session is scheduled.
 */
const today = '2026-03-11'
const task = (id: string, fields: object) => ({ id, title: id, duration: 60, color: 'bg-blue-500', ...fields })

/**
 * The order of the tasks is the order of the four numbers that minutesOf gives. At 09:30 the first
 * two form one block, from 09:00 to 11:00. The tea serves the test around midnight, and the door
 * belongs to the project although its date is nine days later.
 */
const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    task('Write the report', { date: today, startTime: '09:00', notes: 'Ask Marta for the figures' }),
    task('Check the sums', { date: today, startTime: '10:00' }),
    task('Late tea', { date: today, startTime: '23:30' }),
    task('Paint the door', { date: '2026-03-20', startTime: '10:00', projectId: 'house' }),
  ]),
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-projects': JSON.stringify([
    {
      id: 'house',
      title: 'The house',
      status: 'active',
      hyperzelvo: {
        enabled: true,
        scheduledDays: ['wednesday'],
        scheduledTime: '09:15',
        templateTasks: [{ id: 'tidy', name: 'Tidy up the cellar' }],
        createdAt: `${today}T06:00:00Z`,
      },
    },
  ]),
}
// A `stored` given here takes the place of the fixture's default, which is why the guest's entries
// are spread into it above.
test.use({ stored, viewport: { width: 1300, height: 900 } })

const screen = (page: Page, name: string) => page.getByRole('dialog', { name })
const focusScreen = (page: Page) => screen(page, 'Focus Mode')
const timer = (page: Page) => page.getByRole('timer')
const logOf = (page: Page) => readStored(page, 'dar-adarave-focus-log')
/**
 * A task without focusMinutes counts as 0. Rounding takes away the seconds that the running clock
 * adds between two steps.
 */
const minutesOf = async (page: Page) =>
  (await readStored(page, 'dar-adarave-tasks')).map(({ focusMinutes = 0 }) => Math.round(focusMinutes))

/** White on the colours of tasks. */
const cards = '[data-task-id], [role=tabpanel]'

async function openPlanner(page: Page) {
  await page.goto('/?layout=classic')
  await expect(page.getByText('Check the sums').first()).toBeVisible()
}

/**
 * The timer may already have left 25:00 when it is read, so 24 is accepted as well.
 */
async function startFocus(page: Page) {
  await openPlanner(page)
  await page.keyboard.press('f')
  await expect(focusScreen(page)).toBeVisible()
  await page.keyboard.press('Enter')
  await expect(timer(page)).toHaveText(/^2[45]:/)
}

test('by keys alone, a block is worked through from F to its statistics', async ({ page }) => {
  await openPlanner(page)
  await page.keyboard.press('f')
  await expectAccessible(page, cards)
  await expect(focusScreen(page).getByRole('listitem')).toHaveText([/Write the report/, /Check the sums/])
  await page.keyboard.press('Enter')
  await expect(page.getByRole('button', { name: 'Pause' })).toBeFocused()
  await expectAccessible(page, cards)
  // Escape must not end the session: twenty minutes later the timer still runs, with 25 - 20 = 5
  // minutes left.
  await page.keyboard.press('Escape')
  await page.clock.fastForward('20:00')
  await expect(timer(page)).toHaveText(/^0[45]:/)
  const complete = focusScreen(page).getByRole('button', { name: 'Complete' })
  await complete.first().focus()
  await page.keyboard.press('Enter')
  // Ticking the first task takes its button away. The focus has to move to the one that is left,
  // or the next Enter would reach nothing. This also proves that one button remains, since the
  // check refuses a locator that matches several.
  await expect(complete).toBeFocused()
  await page.keyboard.press('Enter')
  await expect(focusScreen(page)).toContainText('Session Complete!')
  await expect(focusScreen(page).getByRole('definition')).toHaveText(['20 min', '2', '0'])
  await expectAccessible(page, cards)
  // The session is over, so ten more minutes must not change its figures or the log read below.
  await page.clock.fastForward('10:00')
  await expect(focusScreen(page).getByRole('definition').first()).toHaveText('20 min')
  await page.keyboard.press('Enter')
  await expect(focusScreen(page)).toBeHidden()
  // Spans are in minutes since midnight: 09:30 is 9 * 60 + 30 = 570, and twenty minutes later is
  // 590. No cycle is complete, as the work phase of 25 minutes was not finished.
  expect(await logOf(page)).toEqual({
    [today]: {
      totalMinutes: 20,
      sessions: 1,
      cyclesCompleted: 0,
      tasksCompleted: 2,
      spans: [{ start: 570, end: 590 }],
    },
  })
  // The twenty minutes are shared equally by the two tasks of the block; the tea and the door get
  // nothing.
  expect(await minutesOf(page)).toEqual([10, 10, 0, 0])
  await page.locator(`[data-day-header-actions="${today}"]`).getByRole('button', { name: 'Focus Log' }).first().click()
  await expect(screen(page, 'Focus Log')).toContainText('20m')
  await expectAccessible(page, cards)
})

test('a tick that was undone does not count, and can be made again', async ({ page }) => {
  await startFocus(page)
  await page.clock.fastForward('10:00')
  const complete = focusScreen(page).getByRole('button', { name: 'Complete' })
  await complete.first().click()
  await page.getByRole('button', { name: 'Undo' }).click()
  await expect(complete).toHaveCount(2)
  // Stands for the window being hidden or shown again, without leaving the page. The log is polled
  // afterwards, and must not hold the tick that was taken back.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await expect.poll(() => logOf(page)).toMatchObject({ [today]: { tasksCompleted: 0 } })
  // The task whose tick was undone is among these two, so a tick that was still counted would make
  // the figure 3 instead of 2.
  await complete.last().click()
  await complete.click()
  await expect(focusScreen(page).getByRole('definition')).toHaveText(['10 min', '2', '0'])
})

test('the last tick, which ends the session, does not count once it was undone', async ({ page }) => {
  await startFocus(page)
  await page.clock.fastForward('10:00')
  const complete = focusScreen(page).getByRole('button', { name: 'Complete' })
  await complete.first().click()
  await complete.click()
  const figures = focusScreen(page).getByRole('definition')
  await expect(figures).toHaveText(['10 min', '2', '0'])
  // The session has already ended here, so undoing has to correct both the figures on the screen
  // and the log that was written; its minutes and the session itself stay.
  await page.keyboard.press('Control+z')
  await expect(figures).toHaveText(['10 min', '1', '0'])
  await expect.poll(() => logOf(page)).toMatchObject({ [today]: { totalMinutes: 10, sessions: 1, tasksCompleted: 1 } })
  await page.keyboard.press('Control+y')
  await expect(figures).toHaveText(['10 min', '2', '0'])
})

test('after an hour elsewhere the clock is right, and a closed window loses and doubles no minute', async ({
  page,
}) => {
  await startFocus(page)
  // fastForward jumps and fires each due timer at most once, as when a computer wakes up. The page
  // therefore has to work out the phases it missed: 25 + 5 + 25 + 5 = 60 minutes, and 2 minutes of
  // the third work phase, which leaves 23:00.
  await page.clock.fastForward('01:02:00')
  await expect(timer(page)).toHaveText(/^2[23]:/)
  await expect(focusScreen(page)).toContainText('Cycle 3 of 4')
  await page.reload()
  await expect(page.getByText('Check the sums').first()).toBeVisible()
  // The log counts the breaks too, hence 62. The tasks below share the work alone: 25 + 25 + 2 =
  // 52 minutes, 26 for each of the two.
  expect(await logOf(page)).toMatchObject({ [today]: { totalMinutes: 62, sessions: 1, cyclesCompleted: 2 } })
  expect(await minutesOf(page)).toEqual([26, 26, 0, 0])
})

test('a second window shows the running session, and both together count each minute once', async ({
  page,
  context,
}) => {
  // Both windows belong to one context and so share one clock: moving it through either page moves
  // it for both.
  await startFocus(page)
  await page.clock.fastForward('10:00')
  const other = await context.newPage()
  await openPlanner(other)
  await other.keyboard.press('f')
  await expect(timer(other)).toHaveText(/^1[45]:/)
  await page.clock.fastForward('05:00')
  await other.getByRole('button', { name: 'Pause' }).click()
  await expect(page.getByRole('button', { name: 'Resume' })).toBeVisible()
  await page.getByRole('button', { name: 'Resume' }).click()
  await expect(other.getByRole('button', { name: 'Pause' })).toBeVisible()

  // The window that counts is closed: the other one goes on.
  await page.clock.fastForward('05:00')
  // With runBeforeUnload, close() does not wait until the page is gone, so the test waits for the
  // event. The wait is set up first, or the event could be missed.
  await Promise.all([page.waitForEvent('close'), page.close({ runBeforeUnload: true })])
  await other.clock.fastForward('03:00')
  await other.getByRole('button', { name: 'Close' }).click()
  // 10 + 5 + 5 minutes passed with the first window open and 3 after it was closed. Shared by two
  // tasks that is 11.5 each, which minutesOf rounds to 12, so the two numbers add up to 24 and not
  // to 23.
  await expect(focusScreen(other).getByRole('definition').first()).toHaveText('23 min')
  expect(await minutesOf(other)).toEqual([12, 12, 0, 0])
  expect(await logOf(other)).toMatchObject({ [today]: { totalMinutes: 23, sessions: 1 } })
})

test('a computer asleep over night has not worked', async ({ page }) => {
  await startFocus(page)
  await page.clock.fastForward('10:00')
  await expect(timer(page)).toHaveText(/^1[45]:/)
  // Unlike the jump of 62 minutes above, which counts in full, nine hours end the session at the
  // last minute known before them: 10 in all, 5 for each task.
  await page.clock.fastForward('09:00:00')
  await expect(focusScreen(page).getByRole('definition').first()).toHaveText('10 min')
  expect(await minutesOf(page)).toEqual([5, 5, 0, 0])
})

test.describe('late in the evening', () => {
  test.use({ now: '2026-03-11T23:50:00+01:00' })

  test('a session goes on past midnight, and belongs to the day on which it began', async ({ page }) => {
    // Has to come before the page is opened, since init scripts run as a page loads. The function
    // is sent to the page as text, so `asked` must be made inside it.
    const calls = await installBridges(page, () => {
      const asked = ['com.tolvane.startFocus']
      return {
        TolvaneNative: {
          // Gives the request once per load and null after that. It is what opens the focus screen
          // here, in place of the F key.
          getPendingShortcutAction: () => asked.pop() ?? null,
          showFocusTimerNotification() {},
          dismissFocusTimerNotification() {},
        },
      }
    })
    await page.goto('/?layout=classic')
    // The phone is told the seconds that are left.
    await page.clock.pauseAt('2026-03-11T23:50:40+01:00')
    await focusScreen(page).getByRole('button', { name: 'Start Focus Session' }).click()
    await expect(timer(page)).toHaveText('25:00')
    await page.clock.resume()
    // A mark that a reload would wipe out: as long as it is there, the page has not been loaded
    // anew.
    await page.evaluate(() => Object.assign(window, { isSamePage: true }))
    const isSamePage = () => page.evaluate(() => Reflect.has(window, 'isSamePage'))
    // runFor fires all timers on the way, so the page lives through midnight and through the end
    // of the work phase at 00:15:40. The jump of one minute after it ends at about 00:19:40, still
    // within the break.
    await page.clock.runFor(28 * 60_000)
    await page.clock.fastForward('01:00')
    await expect(focusScreen(page)).toContainText('Short Break')
    expect(await isSamePage()).toBe(true)
    const shown = calls.filter(([name]) => name === 'TolvaneNative.showFocusTimerNotification')
    // Two calls in 29 minutes: the phone is told at the start of a phase, not at each second. 1500
    // and 300 are the seconds of 25 and 5 minutes.
    expect(shown.map(([, ...state]) => state)).toEqual([
      ['work', 1500, false, 0],
      ['shortBreak', 300, false, 1],
    ])
    await focusScreen(page).getByRole('button', { name: 'Close' }).click()
    // The end counts on past midnight: 00:19 is 1440 + 19 = 1459, which is 1430 + 29. So the span
    // stays whole under the day on which it began.
    expect(await logOf(page)).toMatchObject({ [today]: { totalMinutes: 29, spans: [{ start: 1430, end: 1459 }] } })
    // The figures are still on the screen, and the page must not reload under them although the
    // date has changed; it does so once Done is pressed.
    await page.clock.runFor(30_000)
    expect(await isSamePage()).toBe(true)
    await focusScreen(page).getByRole('button', { name: 'Done' }).click()
    await page.clock.runFor(10_000)
    // The new day begins afterwards.
    await page.waitForFunction(() => !Reflect.has(window, 'isSamePage'))
  })
})

test('what is asked for elsewhere does not end a running session', async ({ page, context }) => {
  // Has to be added before startFocus opens the page, as an init script does not reach a page that
  // is already loaded.
  await context.addInitScript(joinWindows, undefined)
  await startFocus(page)
  const tray = await context.newPage()
  await tray.goto('/?tray')
  await page.clock.runFor(1000)
  await expect(tray.getByRole('region', { name: 'Focus Mode' })).toContainText('Work')
  // The two texts are read one after the other and a second may pass in between, so the comparison
  // is repeated until they agree.
  await expect.poll(async () => (await timer(tray).textContent()) === (await timer(page).textContent())).toBe(true)
  // Asks the main window for the project's session while another one runs. The steps after it show
  // that the first session is still there and still obeys the tray.
  await tray.evaluate(() =>
    globalThis.DesktopShellBridge?.openMainAt?.({ action: 'hyperzelvo', projectId: 'house', date: '2026-03-11' }),
  )
  await tray.getByRole('button', { name: 'Skip' }).click()
  await expect(focusScreen(page)).toContainText('Short Break')
  await tray.getByRole('button', { name: 'Stop' }).click()
  await expect(focusScreen(page)).toContainText('Session Complete!')
  await expect(tray.getByRole('button', { name: 'Skip' })).toHaveCount(0)
})

test.describe('a project’s session', () => {
  test('is there again after a reload, paused, and goes on when asked to', async ({ page }) => {
    await openPlanner(page)
    await page
      .getByRole('tabpanel')
      .getByRole('button', { name: /The house/ })
      .click()
    const session = screen(page, 'The house')
    await session.getByRole('button', { name: 'Start hyperZELVO' }).click()
    // The half minute leaves 14:30 on the timer, far enough from a full minute that the seconds
    // spent on the steps do not change the 14.
    await page.clock.fastForward('10:30')
    await expect(timer(page)).toHaveText(/^14:/)
    await page.reload()
    // Cancel leaves the session standing: the timer shows the same minute as before the reload,
    // and waits to be resumed.
    await session.getByRole('button', { name: 'Cancel' }).click()
    await expect(timer(page)).toHaveText(/^14:/)
    await expect(session.getByRole('button', { name: 'Resume' })).toBeVisible()
  })

  test('begins with its tasks, and is done with the last one', async ({ page }) => {
    await openPlanner(page)
    await page
      .getByRole('tabpanel')
      .getByRole('button', { name: /The house/ })
      .click()
    const session = screen(page, 'The house')
    await expect(session).toContainText('Tasks (2 remaining)')
    await expectAccessible(page, cards)
    // Lengths that make no sense must not break the session: the 0 gives a work phase of 25
    // minutes.
    await session.getByLabel('Work (min)').fill('0')
    await session.getByLabel('Break (min)', { exact: true }).fill('-5')
    await session.getByRole('button', { name: 'Start hyperZELVO' }).click()
    await expect(timer(page)).toHaveText(/^2[45]:/)
    await expectAccessible(page, cards)
    // Half a minute after the end of the work phase. A break of five minutes would show 04:30
    // here; what the -5 leads to has less than a minute left.
    await page.clock.fastForward('25:30')
    await expect(timer(page)).toHaveText(/^00:/)
    await session.getByRole('button', { name: 'Close' }).click()
    await session.getByRole('button', { name: 'Cancel' }).click()
    for (const title of ['Paint the door', 'Tidy up the cellar']) {
      await session
        .getByRole('listitem')
        .filter({ hasText: title })
        .getByRole('button', { name: 'Mark complete' })
        .click()
      // The next one has come under the pointer: at once, that would be one press.
      await page.clock.runFor(1000)
    }
    await expect(session.getByRole('definition')).toHaveText(['2 / 2', '25 min', '1', '100%'])
    await session.getByRole('button', { name: 'Done' }).click()
    await expect(session).toBeHidden()
    const [{ hyperzelvo }] = await readStored(page, 'dar-adarave-projects')
    // Arrays are compared with their length, so the session must have been entered exactly once.
    expect(hyperzelvo.completions).toMatchObject([{ date: today, tasksCompleted: 2, tasksTotal: 2, cycleCount: 1 }])
  })

  test('is moved and cancelled for one date by its menu', async ({ page }) => {
    await openPlanner(page)
    const block = page.locator(`[data-date-column="${today}"] [data-focus-session=house]`)
    await block.click({ button: 'right' })
    await page.getByRole('button', { name: 'Adjust time' }).click()
    const dialog = screen(page, 'Adjust Session Time')
    const picker = screen(page, 'Set time')
    // Opens the picker for one edge, presses the named buttons in turn and confirms with OK.
    // Without names it confirms the time as it stands. Names are matched exactly, or '8' would
    // also find an '18'.
    async function pick(edge: RegExp, ...names: string[]) {
      await dialog.getByRole('button', { name: edge }).click()
      for (const name of [...names, 'OK']) await picker.getByRole('button', { name, exact: true }).click()
    }
    // Moves the start from 09:15 to 11:15. The end is confirmed untouched and reads 12:15, so it
    // has moved along and the session keeps its hour.
    await pick(/^Start/, 'AM', '11')
    await pick(/^End/)
    await expect(dialog.getByRole('button', { name: /^End/ })).toHaveText(/12:15/)
    await pick(/^End/, 'minute, 15', '00')
    await expect(dialog.getByRole('button', { name: /^End/ })).toHaveText(/12:00/)
    // This hour is not kept for the end: it comes back as 11:30, a quarter of an hour after the
    // start at 11:15. That is the 15 found in the store below.
    await pick(/^End/, '8')
    await expect(dialog.getByRole('button', { name: /^End/ })).toHaveText(/11:30/)
    await expectAccessible(page, cards)
    await dialog.getByRole('button', { name: 'Save' }).click()
    const config = async () => (await readStored(page, 'dar-adarave-projects'))[0].hyperzelvo
    expect(await config()).toMatchObject({ scheduledDurationOverrides: { [today]: 15 } })
    await block.click({ button: 'right' })
    await page.getByRole('button', { name: 'Cancel session' }).click()
    // The locator is looked up anew at each use and is bound to the column of this date. The
    // project's session as such stays enabled; just the one date is skipped.
    await expect(block).toHaveCount(0)
    expect(await config()).toMatchObject({ enabled: true, skippedDates: [today] })
  })
})

test.describe('on a phone', () => {
  test.use({ ...phone })

  test('a block is worked through by touch', async ({ page }) => {
    await openPlanner(page)
    await page.getByRole('button', { name: 'Focus mode' }).tap()
    await focusScreen(page).getByRole('button', { name: 'Start Focus Session' }).tap()
    await page.getByRole('button', { name: 'Skip phase' }).tap()
    await expect(focusScreen(page)).toContainText('Short Break')
    await expectAccessible(page, cards)
    await focusScreen(page).getByRole('button', { name: 'Close' }).tap()
    await focusScreen(page).getByRole('button', { name: 'Done' }).tap()
    await expect(focusScreen(page)).toBeHidden()
    // A phase that was skipped after a few seconds leaves no trace: the log has no entry for the
    // day, not even one with zeros.
    expect(await logOf(page)).toEqual({})
  })
})
