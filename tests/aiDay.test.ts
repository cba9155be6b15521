/*
 * Follows the AI features through a planner's day: the briefing, the scheduling of inbox tasks,
 * the rescheduling of overdue ones and the suggestion for a running frame. All tests start from
 * one stored planner, and most steer the answers through `ai` and then compare the screen, the
 * stored lists and the questions sent. Several open two windows in one context, so that they share
 * storage and clock. Time moves by `waitUntil`, and queued answers must be in place before the
 * action that asks.
 */
import type { Page } from '@playwright/test'
import { test } from './aiFixture'
import { joinWindows } from './desktopShell'
import { expect, expectAccessible, guest, openWith, phone, readStored } from './fixture'
import { openTab, press } from './gestures'

const today = '2026-03-11'
const tomorrow = '2026-03-12'
/**
 * The id doubles as the title, so a test can find a task on the screen and in storage by the same
 * word.
 */
const task = (id: string, fields: object = {}) => ({ id, title: id, duration: 30, color: 'bg-teal-500', ...fields })
/**
 * With all seven weekdays set, a frame is open tomorrow as well as today, which the proposals for
 * both dates rely on.
 */
const frame = (id: string, start: string, end: string, fields = {}) => ({
  id,
  label: id,
  start,
  end,
  days: [0, 1, 2, 3, 4, 5, 6],
  color: 'bg-amber-200',
  enabled: true,
  ...fields,
})

/**
 * The numbers in the tests come from here: one task overdue since 9 March, one meeting of 60
 * minutes today, three tasks in the inbox and a frame of 150 minutes. The notes on the report are
 * there to prove that they are not sent.
 */
const planner = {
  ...guest,
  welcomeDismissed: 'true',
  gettingStartedDismissed: 'true',
  'dar-adarave-use-24h-clock': 'true',
  'dar-adarave-tasks': JSON.stringify([
    task('taxes', { date: '2026-03-09', startTime: '10:00' }),
    task('meeting', { date: today, startTime: '14:00', duration: 60 }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([
    task('report', { duration: 60, priority: 3, notes: 'Nobody else reads this' }),
    task('stamps'),
    task('fence', { duration: 45 }),
  ]),
  'dar-adarave-gtd-frames': JSON.stringify([frame('Focus', '10:00', '12:30')]),
}
const config = { enabled: true, provider: 'openai', apiKey: 'k3y' }
const withAi = (fields: object = {}) => ({
  ...planner,
  'dar-adarave-ai-config': JSON.stringify({ ...config, ...fields }),
})
test.use({ stored: withAi() })

const at = (taskId: string, date: string, time: string) => ({
  taskId,
  date,
  time,
  frameLabel: 'Focus',
  reasoning: 'Why not',
})
/**
 * `unplaceable` stays empty, so whatever the dialog turns down has been rejected by the page and
 * not by the model.
 */
const proposing = (...placements: object[]) => JSON.stringify({ placements, unplaceable: [] })

/**
 * Gives undefined when the list lacks the id, so a test can check both that a task arrived in one
 * list and that it left the other.
 */
const isIn = async (page: Page, list: 'tasks' | 'unscheduled', id: string) =>
  (await readStored(page, `dar-adarave-${list}`)).find((record: { id: string }) => record.id === id)
/**
 * Waiting for a task to appear keeps the single-key shortcuts that follow from being pressed
 * before the planner is drawn.
 */
async function openPlanner(page: Page) {
  await page.goto('/?layout=classic')
  await expect(page.getByText('taxes')).toBeVisible()
}

const briefing = (page: Page) => page.getByRole('region', { name: 'Morning Briefing' })

test('a briefing is asked for once, and stands in every window until the day or the language is another', async ({
  page,
  context,
  ai,
}) => {
  await page.goto('/?layout=classic')
  const other = await context.newPage()
  await other.goto('/?layout=classic')
  // The open question lets "Regenerate" be pressed while it is still running. The count of one
  // further down shows that this press asked nothing more.
  ai.next.push('silence')
  await press(page, 'Click here to see AI briefing')
  await expect(briefing(page)).toContainText('Generating your briefing...')
  await press(page, 'Regenerate')
  ai.speak({ thought: 'He looks tired.', text: 'A calm day with <b>one</b> meeting.' })
  await expect(briefing(page)).toContainText('A calm day with <b>one</b> meeting.')
  // Nothing was pressed in this window; the briefing reaches it from the other one.
  await expect(briefing(other)).toContainText('A calm day')
  await expectAccessible(page)
  expect(ai.asked).toHaveLength(1)
  // Only the meeting counts towards the 60 minutes. The overdue task is named without adding its
  // 30, and the inbox is given as a number without titles.
  expect(ai.asked[0]?.user).toBe(
    [
      'Today is Wednesday, 2026-03-11.',
      'Scheduled tasks (1): meeting at 14:00.',
      'Total committed time: 1 hours (60 min) — includes tasks and timed calendar events.',
      'Overdue from previous days: taxes.',
      '3 unscheduled tasks in inbox.',
    ].join('\n'),
  )

  await page.reload()
  await expect(briefing(page)).toContainText('A calm day')
  // A failed renewal must not cost the user the briefing already there, so the error and the old
  // text are expected together.
  ai.next.push({ status: 401, message: 'Incorrect API key provided.' })
  await press(page, 'Regenerate')
  await expect(briefing(page)).toContainText('Incorrect API key provided.')
  await expect(briefing(page)).toContainText('A calm day')
  await press(page, 'Dismiss for today')
  await expect(briefing(page)).toHaveCount(0)
  await expect(briefing(other)).toHaveCount(0)

  // The reload under the next date has to drop both the old text and the dismissal. `toHaveText`
  // compares the whole region, so nothing but the invitation may be left in it.
  await page.clock.setSystemTime('2026-03-12T08:00:00+01:00')
  await page.reload()
  await expect(briefing(page)).toHaveText('Click here to see AI briefing')
})

test('by keys alone, two of three inbox tasks find their time, and come back', async ({ page, ai }) => {
  await openPlanner(page)
  await page.keyboard.press('.')
  await page.getByRole('button', { name: 'AI Smart Schedule' }).press('Enter')
  const dialog = page.getByRole('dialog')
  // The report takes 10:00 to 11:00, so the stamps at 10:30 run into it and are turned down. The
  // fence has tomorrow's frame to itself, which leaves two of three.
  ai.next.push(proposing(at('report', today, '10:00'), at('stamps', today, '10:30'), at('fence', tomorrow, '10:00')))
  await dialog.getByRole('button', { name: 'Run Smart Schedule' }).press('Enter')
  await expect(dialog.getByText('stamps — that time is not free')).toBeVisible()
  await expectAccessible(page)
  // The free time is the whole frame, 10:00 to 12:30 or 150 minutes, as the meeting at 14:00 lies
  // outside it.
  expect(ai.asked[0]?.user).toContain('- 2026-03-11 | 10:00-12:30 (150min) | Frame: "Focus" | Energy: medium\n')
  expect(ai.asked[0]?.user).not.toContain('Nobody')

  // The focus has to land on the first proposal by itself, since the Space below goes to whatever
  // is focused. It unticks the report, and the second Space ticks it again, so the button goes
  // from 1 back to 2.
  await expect(dialog.getByRole('checkbox', { name: /^report/ })).toBeFocused()
  await page.keyboard.press('Space')
  await expect(dialog.getByRole('button', { name: 'Apply 1 Task' })).toBeVisible()
  await dialog.getByRole('checkbox', { name: /^report/ }).press('Space')
  await dialog.getByRole('button', { name: 'Apply 2 Tasks' }).press('Enter')
  await expect(dialog).toContainText('2 tasks placed on your timeline')
  await page.keyboard.press('Escape')
  expect(await isIn(page, 'tasks', 'report')).toMatchObject({ date: today, startTime: '10:00', duration: 60 })
  await page.keyboard.press('Control+z')
  // The priority shows that the whole record came back, not just an id and a title. The fence is
  // gone from the timeline after the same single undo, so both placements form one step.
  await expect.poll(() => isIn(page, 'unscheduled', 'report')).toMatchObject({ priority: 3 })
  expect(await isIn(page, 'tasks', 'fence')).toBeUndefined()
})

test('a proposal heeds what has happened since', async ({ page, context, ai }) => {
  const other = await context.newPage()
  await openPlanner(other)
  await openPlanner(page)
  await page.keyboard.press('e')
  const dialog = page.getByRole('dialog', { name: 'Reschedule Incomplete Tasks' })
  ai.next.push(proposing(at('taxes', tomorrow, '10:00')))
  await dialog.getByRole('button', { name: 'Reschedule Tasks' }).click()
  await expect(dialog.getByRole('button', { name: 'Apply 1 Task' })).toBeEnabled()
  // Days ahead are offered and today is not. The bar after the date limits the check to the lines
  // that list free time, because the date may well stand elsewhere in the question.
  expect(ai.asked[0]?.user).toContain('2026-03-14')
  expect(ai.asked[0]?.user).not.toContain('2026-03-11 |')

  // The task is completed in the second window while the proposal is open in the first. The
  // proposal has to be checked again, so its count falls from 1 to 0 and the reason is given.
  await other.getByRole('listitem').filter({ hasText: 'taxes' }).getByRole('button', { name: 'Mark complete' }).click()
  await expect(dialog.getByRole('button', { name: 'Apply 0 Tasks' })).toBeDisabled()
  await expect(dialog).toContainText('taxes — it is done, moved or deleted')
})

/**
 * The title is wrong on purpose: the card is looked up by "report", so the page must show the
 * title of the stored task and not the one the model gives.
 */
const suggestion = JSON.stringify({ taskId: 'report', taskTitle: 'Else', reason: 'It needs a clear head.' })

/** Lets the clock of all windows come to a time, and tick there. */
async function waitUntil(page: Page, time: string) {
  // Setting the time fires no timers. The 20 seconds run afterwards let the page's periodic checks
  // notice the new time.
  await page.clock.setSystemTime(`${today}T${time}:00+01:00`)
  await page.clock.runFor(20_000)
}

test('the running frame gets one suggestion, in one window, and the task its time', async ({ page, context, ai }) => {
  // A standing answer instead of a queued one: it does not matter which window asks, and a surplus
  // question would be answered too and show up in the count.
  ai.state.answer = () => suggestion
  await openPlanner(page)
  const other = await context.newPage()
  await openPlanner(other)
  expect(ai.asked).toEqual([])
  await waitUntil(page, '10:05')
  const card = (window: Page) => window.getByRole('region', { name: 'Focus' }).getByRole('button', { name: /^report/ })
  // Either window may be the one that asks, so the cards of both are added up and must come to
  // one.
  await expect.poll(async () => (await card(page).count()) + (await card(other).count())).toBe(1)
  await waitUntil(page, '10:20')
  expect(ai.asked).toHaveLength(1)

  // The rest happens in whichever window won, as the other has no card to dismiss.
  const asking = (await card(page).count()) ? page : other
  await asking.getByRole('button', { name: 'Dismiss', exact: true }).click()
  await expect(card(asking)).toHaveCount(0)
  // Dismissing does not close the matter for good: asking by hand brings a second question and the
  // card again.
  await asking.getByRole('button', { name: 'AI', exact: true }).click()
  await card(asking).click()
  await expect(card(asking)).toHaveCount(0)
  expect(ai.asked).toHaveLength(2)
  // The clock stands at about 10:20, so the task starts at 10:30 and not at the frame's own
  // beginning, which has passed. Its 60 minutes still end before 12:30.
  expect(await isIn(asking, 'tasks', 'report')).toMatchObject({ date: today, startTime: '10:30' })
})

const noFeature = { morningSummary: false, frameNudge: false, smartScheduling: false, aiReschedule: false }

// Each case shuts AI out by one means alone. In the third the configuration is on and complete, so
// only the country is left to forbid it.
for (const [name, fields, country] of [
  ['AI off', { enabled: false }, 'de'],
  ['each feature off', { features: noFeature }, 'de'],
  ['a store that allows no AI', {}, 'chn'],
] as const) {
  test(`with ${name}, a day passes without a question, and nothing speaks of it`, async ({ page, ai }) => {
    // The script runs inside the page and cannot see variables of the test, so the country is
    // handed over as an argument.
    await page.addInitScript(code => {
      const getStorefrontCountry = async () => ({ country: code })
      Object.assign(window, { DesktopShellBridge: { isDesktopShell: true, getStorefrontCountry } })
    }, country)
    await openWith(page, withAi(fields), '/?layout=classic')
    await expect(page.getByText('taxes')).toBeVisible()
    // This key opens the rescheduling dialog when AI is on; here it must open none.
    await page.keyboard.press('e')
    // The times pass through the running frame, the end of the meeting and the evening, the
    // moments at which the planner might speak up.
    for (const time of ['10:05', '12:00', '15:05', '19:05']) await waitUntil(page, time)
    // The word boundaries keep words that merely contain "ai" from counting, while "reschedule" is
    // looked for in any position.
    await expect(page.getByText(/\bAI\b|reschedule/i)).toHaveCount(0)
    await expect(page.getByRole('button', { name: /smart schedule|^AI$/i })).toHaveCount(0)
    await expect(page.getByRole('dialog')).toHaveCount(0)
    expect(ai.asked).toEqual([])
  })
}

test('the tray has the briefing, tells the main window of its own, and leads to what is left', async ({
  context,
  ai,
}) => {
  // An init script takes effect only on pages loaded afterwards, so it is added to the context
  // before either window exists.
  await context.addInitScript(joinWindows, undefined)
  const main = await context.newPage()
  await openPlanner(main)
  const tray = await context.newPage()
  await tray.setViewportSize({ width: 380, height: 640 })
  await tray.goto('/?tray')
  ai.next.push('A calm day.')
  await press(tray, 'Click here to see AI briefing')
  await expect(briefing(tray)).toContainText('A calm day.')
  // The tray asked, yet the main window shows the same text, and the count below stays at one.
  await expect(briefing(main)).toContainText('A calm day.')
  expect(ai.asked).toHaveLength(1)

  await press(tray, 'Schedule inbox items?')
  // The press is made in the tray and the dialog opens in the main window. It is closed again
  // before the tray sends the next request.
  await expect(main.getByRole('dialog', { name: 'GTD Frames' })).toContainText('your 3 inbox tasks')
  await main.keyboard.press('Escape')
  await press(tray, 'Reschedule tasks')
  await expect(main.getByRole('dialog', { name: 'Reschedule Incomplete Tasks' })).toBeVisible()
})

test.describe('on a phone', () => {
  test.use(phone)

  test('the inbox finds its time by touch, and the evening what it has left', async ({ page, ai }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Inbox')
    await page.getByRole('button', { name: 'Smart schedule' }).tap()
    // The report ends at 11:00, just when the stamps begin. Touching is not overlapping, so both
    // can be chosen until one is unticked by hand.
    ai.next.push(proposing(at('report', tomorrow, '10:00'), at('stamps', tomorrow, '11:00')))
    await page.getByRole('button', { name: 'Run Smart Schedule' }).tap()
    await page.getByRole('checkbox', { name: /^stamps/ }).tap()
    await page.getByRole('button', { name: 'Apply 1 Task' }).tap()
    await expect(page.getByRole('dialog')).toContainText('1 task placed on your timeline')
    expect(await isIn(page, 'tasks', 'report')).toMatchObject({ date: tomorrow, startTime: '10:00' })
    // A proposal that was unticked leaves its task in the inbox.
    expect(await isIn(page, 'unscheduled', 'stamps')).toBeDefined()
    await page.getByRole('dialog').getByRole('button', { name: 'Undo' }).tap()
    await expect.poll(() => isIn(page, 'unscheduled', 'report')).toMatchObject({ priority: 3 })
    // Going back closes the dialog and stays on the inbox instead of leaving it.
    await page.goBack()
    await expect(page.getByRole('heading', { name: 'Inbox' })).toBeVisible()
    // Whoever goes on to the settings comes back to them.
    await page.getByRole('button', { name: 'Smart schedule' }).tap()
    await page.keyboard.press('s')
    await page.getByRole('main').getByRole('button', { name: 'Backups' }).tap()
    await page.goBack()
    await expect(page.getByRole('heading', { name: 'Settings' })).toBeVisible()

    // By 19:05 the meeting is over and not marked as done. Together with the taxes it makes the
    // two tasks the dialog speaks of; the report is not among them, as the undo has put it back in
    // the inbox.
    await waitUntil(page, '19:05')
    await openTab(page, 'ZELVO')
    ai.next.push('Well done.')
    await page.getByRole('button', { name: 'Click here for evening reflection' }).tap()
    await page.getByRole('button', { name: 'Reschedule tasks (1) →' }).tap()
    await expect(page.getByRole('dialog')).toContainText('your 2 incomplete tasks')
    await expectAccessible(page)
  })
})
