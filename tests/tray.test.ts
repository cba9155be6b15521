/*
 * Opens the tray page and the main window side by side in one browser context and checks that what
 * is done in one shows in the other. Where both take part, the script that joins them is added to
 * the context before a page is opened, because init scripts run when a page loads. The tests share
 * one set of stored tasks and act on the rows by their titles. The last two work without a main
 * window: one lets a day pass, the other records the calls to the bridge.
 */
import type { BrowserContext, Page } from '@playwright/test'
import { joinWindows } from './desktopShell'
import { expect, expectAccessible, guest, installBridges, test } from './fixture'

/**
 * The title equals the id, so one word finds a task either way. The fields come last and can
 * override the defaults, as the night train does with its duration.
 */
const task = (id: string, fields: object) => ({ id, title: id, duration: 60, color: 'bg-blue-500', ...fields })

// The tests need a task left over from 9 March, one that is running, one later the same day, and a
// weekly series that began on 10 March. "Now: meeting" holds just while the page's clock is
// between 9 and 10 on 11 March.
test.use({
  viewport: { width: 1300, height: 900 },
  stored: {
    ...guest,
    'dar-adarave-tasks': JSON.stringify([
      task('taxes', { date: '2026-03-09', startTime: '10:00' }),
      task('meeting', { date: '2026-03-11', startTime: '09:00' }),
      task('dentist', { date: '2026-03-11', startTime: '16:00' }),
    ]),
    'dar-adarave-recurring-tasks': JSON.stringify([
      task('bins', { startTime: '00:00', isAllDay: true, recurrence: { type: 'weekly', startDate: '2026-03-10' } }),
    ]),
  },
})

/**
 * Waits for a stored task to be drawn, so that a test doesn't act on an empty tray.
 */
async function openTray(context: BrowserContext): Promise<Page> {
  const tray = await context.newPage()
  await tray.setViewportSize({ width: 380, height: 640 })
  await tray.goto('/?tray')
  await expect(tray.getByText('taxes')).toBeVisible()
  return tray
}

/**
 * The text matches any part of a row, so a title must not occur in the text of another row.
 */
const row = (page: Page, title: string) => page.getByRole('listitem').filter({ hasText: title })

test('what is done in one window stands in the other', async ({ context }) => {
  await context.addInitScript(joinWindows, undefined)
  const tray = await openTray(context)
  await expectAccessible(tray)
  const main = await context.newPage()
  await main.goto('/?layout=classic')
  await expect(tray.getByRole('button', { name: 'Now: meeting' })).toHaveText(/·\s+9am–10am$/)

  await row(tray, 'taxes').getByRole('button', { name: 'To Inbox' }).click()
  await expect(row(tray, 'taxes')).toHaveCount(0)
  // The tab's label and its count have no space between them, so one task reads as "Inbox1".
  await expect(main.getByRole('tab', { name: 'Inbox' })).toHaveText('Inbox1')

  await main.locator('[data-task-id=dentist]').getByRole('button', { name: 'Mark complete' }).click()
  // A task finished on its own day stays in the list and fades, unlike the overdue one, which
  // leaves it when ticked.
  await expect(row(tray, 'dentist')).toHaveCSS('opacity', '0.5')

  // The main window is moved off 11 March first; otherwise the header expected below would be
  // there without the tray's doing. The exact name keeps the click off the "Now: meeting" button.
  await main.getByRole('button', { name: 'Next', exact: true }).click()
  await tray.getByRole('button', { name: 'meeting', exact: true }).click()
  await expect(main.locator('[data-day-header="2026-03-11"]')).toBeVisible()
})

test('a thought survives a main window that was closed, and arrives once', async ({ context }) => {
  await context.addInitScript(joinWindows, undefined)
  const tray = await openTray(context)
  const field = tray.getByRole('textbox', { name: 'Add to Inbox' })
  await field.fill('Call Ann')
  await field.press('Enter')
  await field.fill('Buy')
  // No main window is open to take the thought, so the clock is moved past the tray's wait for an
  // answer. The half-typed "Buy" must survive the failure notice.
  await tray.clock.runFor(3500)
  await expect(tray.getByRole('alert')).toContainText('was not saved')
  await expect(field).toHaveValue('Buy')

  const main = await context.newPage()
  await main.goto('/?layout=classic')
  const count = main.getByRole('tab', { name: 'Inbox' })
  await expect(count).toHaveText('Inbox')
  await field.fill('Buy milk')
  await field.press('Enter')
  // Two arrive together: "Call Ann", which was kept from before, and "Buy milk". The next thought
  // makes three; four would mean that the kept one was delivered again.
  await expect(count).toHaveText('Inbox2')
  await field.fill('Water the roses')
  await field.press('Enter')
  await expect(count).toHaveText('Inbox3')
})

test('a tick in the tray holds, and a series is deleted only after the main window has asked', async ({ context }) => {
  await context.addInitScript(joinWindows, undefined)
  const main = await context.newPage()
  await main.goto('/?layout=classic')
  await expect(row(main, 'taxes')).toBeVisible()
  const tray = await openTray(context)

  await row(tray, 'taxes').getByRole('button', { name: 'Mark complete' }).click()
  // An undo in the tray must not bring the task back, so the row has to be gone from both windows.
  await tray.keyboard.press('Control+z')
  await expect(row(main, 'taxes')).toHaveCount(0)
  await expect(row(tray, 'taxes')).toHaveCount(0)

  await row(tray, 'bins')
    .getByRole('button', { name: /Recycle Bin/i })
    .click()
  await expect(main.getByRole('dialog').or(main.getByRole('alertdialog'))).toBeVisible()
  // Nobody has confirmed the question in the main window, so the series has to be there still.
  await expect(row(tray, 'bins')).toBeVisible()
})

test('the search leads to the day of what it finds, also from the calm layout', async ({ context }) => {
  await context.addInitScript(joinWindows, undefined)
  const tray = await openTray(context)
  const main = await context.newPage()
  await main.goto('/')
  await expect(tray.getByRole('button', { name: 'Now: meeting' })).toBeVisible()
  // Seeing the dentist first shows that the main window stands on 11 March. Its absence at the end
  // then shows the move to 9 March, where it isn't planned.
  await expect(main.getByText('dentist').first()).toBeVisible()
  await tray.getByRole('button', { name: 'Search tasks' }).click()
  await tray.keyboard.type('taxes')
  await expect(tray.getByRole('option')).toHaveText(['taxesMar 9 · Scheduled'])
  await expectAccessible(tray)
  await tray.keyboard.press('Enter')
  await expect(main.getByText('dentist')).toHaveCount(0)
})

test('what it manages opens over the calm layout, too', async ({ context }) => {
  await context.addInitScript(joinWindows, undefined)
  const tray = await openTray(context)
  const main = await context.newPage()
  await main.goto('/')
  await expect(main.getByText('dentist').first()).toBeVisible()
  for (const [action, name] of [
    ['habits', 'Manage Habits'],
    ['routines', 'What’s in today’s routine?'],
    ['schedule-inbox', 'GTD Frames'],
    ['reschedule', 'Reschedule Incomplete Tasks'],
  ] as const) {
    // The callback runs inside the page and can't see the loop's variable, so the action is passed
    // in. If the bridge were absent the call would do nothing, and the wait for the dialog would
    // fail.
    await tray.evaluate(action => globalThis.DesktopShellBridge?.openMainAt?.({ action }), action)
    await expect(main.getByRole('dialog', { name })).toBeVisible()
    await main.keyboard.press('Escape')
    await expect(main.getByRole('dialog')).toHaveCount(0)
  }
})

test('a tray that stays open begins the new day', async ({ context }) => {
  const tray = await openTray(context)
  // A whole day passes without a reload. The dentist is then overdue and shows its date, and the
  // new day has no tasks.
  await tray.clock.fastForward('24:00:00')
  await expect(row(tray, 'dentist')).toContainText('Mar 11')
  await expect(tray.getByText('No tasks scheduled for today')).toBeVisible()
})

test.describe('after midnight', () => {
  // 22:30 plus 480 minutes ends at 06:30, so the train is still running at 00:30 on 12 March.
  const train = task('Night train', { date: '2026-03-11', startTime: '22:30', duration: 480 })
  test.use({
    now: '2026-03-12T00:30:00+01:00',
    stored: { ...guest, 'dar-adarave-tasks': JSON.stringify([train]) },
  })

  test('what still runs leads to the hour at which it began', async ({ page }) => {
    const calls = await installBridges(page, () => ({
      DesktopShellBridge: { isDesktopShell: true, openMainAt: () => {} },
    }))
    await page.goto('/?tray')
    await page.getByRole('button', { name: 'Night train' }).click()
    // The target has the day on which the train began, not the day that the clock shows.
    const target = { action: 'goto-task', taskId: 'Night train', date: '2026-03-11', startTime: '22:30' }
    await expect.poll(() => calls).toEqual([['DesktopShellBridge.openMainAt', target]])
  })
})
