/*
 * Drives the planner in a browser with a clock under the tests' control, and checks what reminders
 * show, announce and store. Tests seed the local store with settings and tasks, open the page, and
 * then move the clock to a moment at which something is due. Whatever has to be in place before
 * the page's own scripts, such as the recorder of notifications, is installed before goto. Toasts
 * are looked up by task title, and results that arrive late are polled. Later groups cover the
 * tray, focus mode, the night, the settings, the phone shell and the service worker.
 */
import type { BrowserContext, Locator, Page } from '@playwright/test'
import { joinWindows } from './desktopShell'
import {
  expect,
  expectAccessible,
  guest,
  installBridges,
  longDone,
  phone,
  readStored,
  test,
  wholeBrowser,
} from './fixture'
import { middleOf, openTab } from './gestures'

test.use(wholeBrowser)

const today = '2026-03-11'
/**
 * The title is also the id, so a selector such as [data-task-id=Dentist] finds the task. Fields
 * come last and may replace the duration of 30 minutes.
 */
const task = (title: string, startTime: string, fields = {}) => ({
  id: title,
  title,
  date: today,
  startTime,
  duration: 30,
  color: 'bg-red-500',
  ...fields,
})
const wholeDay = { isAllDay: true }

/**
 * A task from 10:00 to 10:30 is thus due at 09:45, 10:00 and 10:30, and silent at 09:50 and 09:55.
 */
const flags = { before15: true, before10: false, before5: false, atStart: true, atEnd: true }
/**
 * Fields replace whole top-level entries; passing categories would drop the ones given here, not
 * merge with them.
 */
const settings = (fields = {}) => ({
  'dar-adarave-reminder-settings': JSON.stringify({
    enabled: true,
    inAppToasts: true,
    browserNotifications: true,
    morningReminderTime: '08:00',
    preset: 'custom',
    categories: {
      calendarEvents: flags,
      calendarTasks: flags,
      scheduledTasks: flags,
      recurringTasks: flags,
      allDayTasks: { morningReminder: true },
    },
    weeklyReview: { enabled: true, day: 0, time: '19:00' },
    ...fields,
  }),
})
const storedTasks = (...tasks: object[]) => ({ 'dar-adarave-tasks': JSON.stringify(tasks) })

/** The clock runs on by itself, too: on a busy machine, by a minute until the page stands. */
async function untilQuarterTo(page: Page) {
  // Before that, nothing ticks.
  await expect(page.getByRole('main')).toBeVisible()
  // From 09:40 this leads to 09:45, a quarter of an hour before a task at 10:00. runFor fires each
  // timer on the way, where fastForward fires a due timer once at most.
  await page.clock.runFor(5 * 60_000)
}

const classic = '/?layout=classic'
/**
 * The items are found by role, so these locators also hold the list to being accessible.
 */
const toasts = (page: Page) => page.getByRole('region', { name: 'Notifications' }).getByRole('listitem')
const toast = (page: Page, title: string) => toasts(page).filter({ hasText: title })

/** Notifications that the browser would show, by title and text, from all windows. */
async function watchNotifications(context: BrowserContext): Promise<string[]> {
  // Callers get this very array, and it goes on filling after the return. As the function is
  // exposed on the context, all its windows write to the one list.
  const shown: string[] = []
  await context.exposeFunction('recordNotification', (text: string) => shown.push(text))
  // Has to be added before goto, since init scripts run only in documents loaded afterwards. The
  // permission reads as granted, so no prompt stands in the way.
  await context.addInitScript(`window.Notification = class {
    static permission = 'granted'
    constructor(title, { body }) { recordNotification(title + ': ' + body) }
  }`)
  return shown
}

test.describe('on a desk', () => {
  test.use({
    viewport: { width: 1440, height: 900 },
    now: '2026-03-11T09:40:00+01:00',
    stored: {
      ...guest,
      ...settings(),
      ...storedTasks(task('Dentist', '10:00'), task('Fair', '10:00', { imported: true, importSource: 'file' })),
    },
  })

  test('a task rings in time, can be snoozed, and the snooze be undone, by keys alone', async ({ page, context }) => {
    const shown = await watchNotifications(context)
    await page.goto(classic)
    await untilQuarterTo(page)
    await expect(toast(page, 'Dentist')).toContainText('10:00 AM · Starts in 15 minutes')
    // Fair differs from Dentist by being imported, and gets a single button. The focus check below
    // relies on that, as a locator matching two buttons would fail.
    await expect(toast(page, 'Fair').getByRole('button')).toHaveCount(1)
    // One more minute gives a repeated announcement time to occur; the exact list below would then
    // be longer.
    await page.clock.runFor(60_000)
    expect(shown).toEqual(['Dentist: Starts in 15 minutes', 'Fair: Starts in 15 minutes'])
    await expectAccessible(page, '[data-task-id], [data-day-header]')

    // Snoozing moves the task from 10:00 to 10:15, so its quarter-hour reminder is not due before
    // 10:00 and the toast leaves. The focused button leaves with it, and focus must pass to the
    // toast that remains.
    await toast(page, 'Dentist').getByRole('button', { name: 'Snooze 15 min' }).focus()
    await page.keyboard.press('Enter')
    await expect(page.locator('[data-undo-toast]')).toContainText('Task moved to 10:15 AM')
    await expect(toasts(page)).toHaveText([/Fair/])
    await expect(toast(page, 'Fair').getByRole('button')).toBeFocused()
    await page.keyboard.press('Control+z')
    await expect(toast(page, 'Dentist')).toBeVisible()
    // Undo has to reach the store as well as the screen. Polling keeps the test independent of
    // when the write happens.
    await expect.poll(async () => (await readStored(page, 'dar-adarave-tasks'))[0].startTime).toBe('10:00')
  })

  test('a toast stands only while its task is open and still has that time', async ({ page }) => {
    await page.goto(classic)
    await untilQuarterTo(page)
    await page.locator('[data-task-id=Dentist]').getByRole('button', { name: 'Mark complete' }).first().press('Enter')
    await expect(toasts(page)).toHaveText([/Fair/])
    // Stops the clock fifteen seconds before the start, so that 10:00 can't arrive while the empty
    // list is checked. The following minute then passes 10:00 and brings the start reminder, for
    // Fair alone, since Dentist is completed.
    await page.clock.pauseAt('2026-03-11T09:59:45+01:00')
    await expect(toasts(page)).toHaveCount(0)
    await page.clock.runFor(60_000)
    await expect(toasts(page)).toHaveText([/Fair.*Starting now/])
  })

  test('its card says how soon the task starts only while that is so, and it is not announced again', async ({
    page,
    context,
  }) => {
    const shown = await watchNotifications(context)
    await page.goto(classic)
    await untilQuarterTo(page)
    const spoken = page.locator('#spoken-line')
    await expect(spoken).toContainText('Dentist: Starts in 15 minutes')
    // At about 09:47 some 13 minutes are left, so "in 15 minutes" would be untrue and the card
    // falls back to "Reminder". The spoken line keeps its old text, because a change there would
    // be read out again.
    await page.clock.runFor(2 * 60_000)
    // The dot between time and AM accepts whichever kind of space the time is formatted with.
    await expect(toasts(page)).toHaveText([/Dentist10:00.AM · Reminder/, /Fair10:00.AM · Reminder/])
    expect(shown).toHaveLength(2)
    await expect(spoken).toContainText('Dentist: Starts in 15 minutes')
    await toast(page, 'Dentist').getByRole('button', { name: 'Snooze 15 min' }).click()
    await expect(page.locator('[data-undo-toast]')).toContainText('Task moved to 10:15 AM')
    await expect(toasts(page)).toHaveText([/Fair/])
  })

  test('two windows show it, one announces it, and a dismissal counts in both', async ({ page, context }) => {
    const shown = await watchNotifications(context)
    // Both pages belong to one context and so share the local store and the clock: moving time
    // through page moves it in the other window too.
    const other = await context.newPage()
    await other.goto('/')
    await page.goto(classic)
    await untilQuarterTo(page)
    for (const window of [page, other]) await expect(toasts(window)).toHaveCount(2)
    // Exactly two entries mean that each task was announced by one window only. They are sorted
    // because their order of arrival is not what is tested.
    expect(shown.toSorted()).toEqual(['Dentist: Starts in 15 minutes', 'Fair: Starts in 15 minutes'])
    await toast(page, 'Dentist').getByRole('button', { name: 'Dismiss' }).click()
    for (const window of [page, other]) await expect(toasts(window)).toHaveText([/Fair/])
  })

  test('a device that wakes up tells what is still to come, and says no false time', async ({ page, context }) => {
    const shown = await watchNotifications(context)
    await page.goto(classic)
    await expect(page.getByRole('button', { name: 'Reminder', exact: true })).toBeVisible()
    // Lets the page tick once while awake, before the jump.
    await page.clock.runFor(1000)
    // Twelve minutes, not hours: the clock lands at about 09:52, past the reminder of 09:45 but
    // before the task. The toast still comes, without claiming 15 minutes.
    await page.clock.fastForward('12:00')
    await expect(toast(page, 'Dentist')).toContainText('10:00 AM · Reminder')
    // The text crosses from the page to the test asynchronously, hence the poll.
    await expect.poll(() => shown[0]).toMatch(/^Dentist: Reminder · 10:00\sAM$/)
  })

  test('the shell’s tray shows the same reminders and answers them', async ({ page, context }) => {
    // Added to the context before either window opens, so that it runs in both.
    await context.addInitScript(joinWindows, undefined)
    const tray = await context.newPage()
    await tray.goto('/?tray')
    await expect(tray.getByRole('textbox', { name: 'Add to Inbox' })).toBeVisible()
    await page.goto(classic)
    await untilQuarterTo(page)
    await expect(toasts(page)).toHaveCount(2)
    const list = tray.getByRole('list', { name: 'Notifications' }).getByRole('listitem')
    await expect(list).toHaveText([/Dentist.*15 minutes/, /Fair.*15 minutes/])
    await list.filter({ hasText: 'Fair' }).getByRole('button', { name: 'Dismiss' }).click()
    await expect(toasts(page)).toHaveText([/Dentist/])
    // With Fair dismissed only Dentist is left, so the button needs no filter by title. The snooze
    // made in the tray has to empty both lists and reach the store as 10:15.
    await list.getByRole('button', { name: 'Snooze 15 min' }).click()
    await expect(toasts(page)).toHaveCount(0)
    await expect(list).toHaveCount(0)
    await expect.poll(async () => (await readStored(page, 'dar-adarave-tasks'))[0].startTime).toBe('10:15')
  })
})

test.describe('over focus mode', () => {
  // The task runs from 09:30 to 10:20, so the page opens one minute into it.
  test.use({
    now: '2026-03-11T09:31:00+01:00',
    stored: { ...guest, ...settings(), ...storedTasks(task('Report', '09:30', { duration: 50 })) },
  })

  test('it can be answered by keys, and its “Complete” ends the session with the last task', async ({ page }) => {
    await page.goto(classic)
    await page.getByRole('button', { name: 'Focus mode' }).first().click()
    await page.getByRole('button', { name: 'Start Focus Session' }).click()
    // 09:31 plus 49:30 is 10:20:30, still in the minute in which the task ends. The seconds run
    // afterwards let the page's timers tick.
    await page.clock.fastForward('49:30')
    await page.clock.runFor(16_000)
    const session = page.getByRole('dialog', { name: 'Focus Mode' })
    await expect(toast(page, 'Report')).toContainText('Ending now')
    // Stepping back from Close wraps round to the end of the dialog's tab order. Finding the toast
    // there shows that the focus trap includes it; outside the trap, keys could not reach it.
    await session.getByRole('button', { name: 'Close' }).focus()
    // The last one before the dialog begins anew.
    await page.keyboard.press('Shift+Tab')
    await expect(toast(page, 'Report').getByRole('button', { name: 'Dismiss' })).toBeFocused()
    await page.keyboard.press('Shift+Tab')
    await page.keyboard.press('Enter')
    await expect(session).toContainText('Session Complete!')
    await expect(session.getByRole('definition').nth(1)).toHaveText('1')
  })
})

// Six all-day tasks and one timed make seven reminders: five are shown and two are counted.
// Dentist leads although it is stored last and falls due at 09:30, a minute after the morning
// reminder.
test('timed reminders come before all-day ones, five at a time', async ({ page }) => {
  // test.use can't be set for one test: the plan is stored before the page opens.
  const plan = {
    ...settings({ morningReminderTime: '09:29' }),
    ...storedTasks(
      ...['Rent', 'Tax', 'Bins', 'Water', 'Post', 'Call'].map(title => task(title, '00:00', wholeDay)),
      task('Dentist', '09:45'),
    ),
  }
  // The function is serialized and run in the page, so it can't see plan from here and must
  // receive it as an argument.
  await page.addInitScript(texts => {
    for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text)
  }, plan)
  await page.goto('/')
  await page.clock.runFor(1000)
  await expect(toasts(page)).toHaveText([/Dentist/, /Rent/, /Tax/, /Bins/, /Water/])
  await expect(page.getByText('+2 more')).toBeVisible()
  await toast(page, 'Rent').getByRole('button', { name: 'Dismiss' }).click()
  // Dismissing one lets the next in line, Post, move up into the fifth place.
  await expect(toasts(page).last()).toContainText('Post')
  // Must also clear the reminders that wait beyond the five, or they would move up and the count
  // would not be zero.
  await page.getByRole('button', { name: 'Dismiss all' }).click()
  await expect(toasts(page)).toHaveCount(0)
})

test.describe('over night', () => {
  test.use({
    now: '2026-03-10T22:00:00+01:00',
    stored: { ...guest, ...settings(), ...storedTasks(task('Rent', '00:00', wholeDay)) },
  })

  test('a laptop that slept tells the all-day tasks once, also as the page begins the new day', async ({
    page,
    context,
  }) => {
    const shown = await watchNotifications(context)
    await page.goto(classic)
    await expect(page.getByRole('button', { name: 'Reminder', exact: true })).toBeVisible()
    await page.clock.runFor(1000)
    // Eleven hours from 22:00 lead to 09:00 on the task's day, an hour after the morning reminder
    // of 08:00.
    await page.clock.fastForward('11:00:00')
    await expect(toast(page, 'Rent')).toContainText('All-day task reminder')
    // Awaited from before the clock moves, because the page reloads by itself during those ten
    // seconds and a later listener could miss the event.
    const reloaded = page.waitForEvent('load')
    await page.clock.runFor(10_000)
    await reloaded
    await expect(toast(page, 'Rent')).toBeVisible()
    // Gives the reloaded page time to announce again. The list lives in the test, not the page, so
    // it still holds what was told before the reload.
    await page.clock.runFor(30_000)
    expect(shown).toEqual(['Rent: All-day task reminder'])
  })
})

test.describe('the settings', () => {
  test.use({ stored: { ...guest, ...longDone } })

  test('are made by keys alone', async ({ page }) => {
    await page.setViewportSize({ width: 1440, height: 900 })
    await page.goto(classic)
    // Focuses and presses Space, never clicks, so a control that keys can't work fails the test.
    // For a name given as a pattern, exact has no effect.
    const step = async (name: string | RegExp, role: 'button' | 'switch' = 'button') => {
      await page.getByRole(role, { name, exact: true }).focus()
      await page.keyboard.press('Space')
    }
    await step('Reminder')
    await step('Enable reminders', 'switch')
    await step('Aggressive')
    // Looked up within its group, as a button of that name may stand in others. Changing one flag
    // of a preset turns the preset into Custom.
    await page.getByRole('group', { name: 'Scheduled Tasks' }).getByRole('button', { name: 'End' }).focus()
    await page.keyboard.press('Space')
    await expect(page.getByRole('dialog').getByText('Custom')).toBeVisible()
    // Matched by its beginning, since the rest of the name changes with the chosen time.
    await step(/^Morning reminder at/)
    for (const name of ['7', '30', 'OK']) await step(name)
    await step(/^Time/)
    for (const name of ['8', '15', 'OK']) await step(name)
    await expectAccessible(page, '[data-task-id], [data-day-header]')
    await page.keyboard.press('Escape')
    await expect(page.getByRole('dialog')).toHaveCount(0)
    // Closing by Escape has to hand focus back to the button that opened the dialog, or a keyboard
    // user would lose their place.
    await expect(page.getByRole('button', { name: 'Reminder', exact: true })).toBeFocused()
    const stored = await readStored(page, 'dar-adarave-reminder-settings')
    expect(stored).toMatchObject({ enabled: true, preset: 'custom', morningReminderTime: '07:30' })
    // The steps pick 8 and 15 but no half of the day; the result is in the evening, 20:15 and not
    // 08:15.
    expect(stored.weeklyReview.time).toBe('20:15')
    // The flags other than atEnd come from Aggressive, which shows that switching one off leaves
    // its neighbours as they were.
    expect(stored.categories.scheduledTasks).toEqual({
      before15: true,
      before10: false,
      before5: true,
      atStart: true,
      atEnd: false,
    })
  })
})

test.describe('on a phone', () => {
  test.use({ ...phone, stored: { ...guest, ...storedTasks(task('Dentist', '10:00')) } })

  test('the shell asks for the permission and learns of every change of the plan', async ({ page }) => {
    const calls = await installBridges(page, () => ({
      TolvaneNative: { requestNotificationPermission() {}, syncReminders() {}, showTaskNotification() {} },
    }))
    // Each call carries the whole plan as JSON text, so the latest list alone tells what the shell
    // now knows.
    const lists = () =>
      calls.filter(([name]) => name === 'TolvaneNative.syncReminders').map(([, text]) => JSON.parse(String(text)))
    await page.goto(classic)
    // Exactly one call with an empty list: a task is stored, but reminders are not yet enabled.
    await expect.poll(lists).toEqual([[]])
    await page.getByRole('button', { name: 'Settings' }).tap()
    await page.getByRole('button', { name: 'Notifications' }).tap()
    await page.getByRole('switch', { name: 'Enable reminders' }).tap()
    await expect.poll(() => calls).toContainEqual(['TolvaneNative.requestNotificationPermission'])
    await expect(page.getByRole('switch', { name: 'Browser notifications' })).toHaveCount(0)
    // The offset is written out, so the expected milliseconds don't depend on the time zone of the
    // machine.
    const at = (time: string) => new Date(`${today}T${time}+01:00`).getTime()
    const moments = () =>
      lists()
        .at(-1)
        ?.map(({ triggerAtMillis }: { triggerAtMillis: number }) => triggerAtMillis)
    await expect.poll(moments).toEqual([at('09:45'), at('10:00')])
    await page.getByRole('button', { name: 'Minimal' }).tap()
    // Minimal drops the reminder of 09:45. The new list must replace the old one, or the shell
    // would still ring then.
    await expect.poll(moments).toEqual([at('10:00')])
    await expectAccessible(page)

    // Thirty minutes, in minutes and seconds.
    await page.clock.fastForward('30:00')
    await expect(toast(page, 'Dentist')).toContainText('Starting now')
    // All arguments are compared in order; only the end of the first is left open.
    await expect
      .poll(() => calls)
      .toContainEqual([
        'TolvaneNative.showTaskNotification',
        expect.stringMatching(/^start-Dentist-/),
        'Dentist',
        'Dentist',
        'Starting now',
        'start',
        false,
      ])
  })
})

test.describe('beside the notice after a tick, on a phone', () => {
  test.use({
    ...phone,
    stored: {
      ...guest,
      ...settings(),
      ...storedTasks(task('Report', '09:00'), task('Dentist', '09:45')),
      'dar-adarave-mobile-default-view': '"grid"',
    },
  })

  test('both stand free, whatever is below, until a sheet opens', async ({ page }) => {
    // Derives the edges from the middle: a middle of 700 with a height of 40 gives 680 and 720.
    const edges = async (locator: Locator) => {
      const { y, height } = await middleOf(locator)
      return { top: y - height / 2, bottom: y + height / 2 }
    }
    const notice = page.locator('[data-undo-toast]')
    await page.goto(classic)
    await openTab(page, 'Timeline')
    await page.locator('[data-task-id=Report]').getByRole('button', { name: 'Mark complete' }).tap()
    await openTab(page, 'ZELVO')
    await expect(toast(page, 'Dentist')).toBeVisible()
    // Polled, since either box may still be moving. A positive gap means that the notice lies
    // wholly below the toast.
    await expect
      .poll(async () => (await edges(notice)).top - (await edges(toast(page, 'Dentist'))).bottom)
      .toBeGreaterThan(0)
    const actions = await edges(page.getByRole('button', { name: 'Daily Note' }))
    expect((await edges(notice)).bottom).toBeLessThan(actions.top)
    await openTab(page, 'Inbox')
    await expect(notice).toBeVisible()
    // Opening the sheet must remove the notice, which was still visible on this tab a moment
    // before.
    await page.getByRole('button', { name: 'New Inbox Task' }).tap()
    await expect(page.getByRole('dialog')).toBeVisible()
    await expect(notice).toHaveCount(0)
  })
})

test.describe('with the worker', () => {
  // Here the browser's own notifications are used, with the permission granted, in place of the
  // recording class of the other tests.
  test.use({
    serviceWorkers: 'allow',
    permissions: ['notifications'],
    now: '2026-03-11T09:40:00+01:00',
    stored: { ...guest, ...settings(), ...storedTasks(task('Dentist', '10:00')) },
  })

  test('the system shows it while the page is hidden, and a press brings the planner back', async ({
    page,
    context,
  }) => {
    await page.goto('/')
    // The worker must be active before the clock reaches 09:45. The empty then keeps the
    // registration, which can't be serialized, from being the result.
    await page.evaluate('navigator.serviceWorker.ready.then(() => {})')
    await untilQuarterTo(page)
    const worker = context.serviceWorkers()[0]
    const titles = () => worker?.evaluate('registration.getNotifications().then(all => all.map(one => one.title))')
    // Asked for one that it is about to show, Chromium forgets it.
    await page.waitForTimeout(1000)
    expect(await titles()).toEqual(['Dentist'])
    // Replaces focus, so that the worker's attempt to focus a window is reported by its address,
    // and then sends the click that a user would make. If the worker focused no window, the
    // promise would stay open until the test times out.
    const focused = await worker?.evaluate(`new Promise(resolve => {
      WindowClient.prototype.focus = async function () { resolve(this.url) }
      registration.getNotifications().then(([notification]) =>
        dispatchEvent(new NotificationEvent('notificationclick', { notification })))
    })`)
    // The address is that of the page already open, so the press returns to it.
    expect(focused).toBe(page.url())
    // The press also has to take the notification away.
    await expect.poll(titles).toEqual([])
  })
})
