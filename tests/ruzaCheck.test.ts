/*
 * Plays through the review at the end of a day, in which open tasks are continued, moved, deleted
 * or followed up. The stored tasks and deeds set up the cases, and a fixed clock decides what
 * counts as today and as the next quarter hour. Tests open the review with `openCheck`, act on a
 * row with `pressIn`, and compare the text of the row with the place that `placesOf` reads from
 * storage. Opening an editor closes the review, so it is opened again before the next row is used.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, test } from './fixture'
import { press } from './gestures'
import { aDo, storeWith } from './recordedDays'

// The evening of a working day: what was planned, what was done, and what comes next.

const [today, tomorrow] = ['2026-03-11', '2026-03-12']

/**
 * Without a start the date becomes null as well, because `null && today` is null; that is how a
 * task for the inbox is made. `fields` comes last, so the board meeting can replace today by
 * tomorrow.
 */
const task = (title: string, startTime: string | null, fields = {}) => ({
  id: title,
  title,
  date: startTime && today,
  startTime,
  duration: 60,
  color: 'bg-blue-500',
  completed: false,
  ...fields,
})
/**
 * Gives a deed the date, start and length of its task, which ties it to the plan.
 */
const plan = (startTime: string) => ({ planSnapshot: { date: today, startTime, duration: 60 } })

/**
 * Five of these are open and planned for today: the report, Anna, the plants, the fence and the
 * errand. The invoice is completed and the meeting belongs to tomorrow, hence the "5 tasks" of the
 * first line.
 */
const tasks = [
  task('Write the report #work', '09:00'),
  task('Call Anna', '14:00'),
  task('Send the invoice #work', '11:00', {
    projectId: 'house',
    completed: true,
    completedAt: `${today}T11:40:00+01:00`,
  }),
  task('Water the plants', '16:00'),
  task('Paint the fence', '17:00', { projectId: 'house' }),
  task('Old errand', '18:00'),
  task('Board meeting', '14:30', { date: tomorrow, imported: true, importSource: 'file' }),
]
/**
 * The hours matter for what is left to do. The report was planned for 60 minutes and got 20; of
 * the remaining 40, the step to tomorrow is expected to make 45.
 */
const dos = [
  aDo('Write the report #work', today, '09:10–09:30', { progress: 'partial', ...plan('09:00') }),
  aDo('Call Anna', today, '14:05–14:10', { progress: 'started', ...plan('14:00') }),
  aDo('Send the invoice #work', today, '11:00–11:40', { progress: 'mostly', ...plan('11:00') }),
  aDo('Read the contract', today, '12:00–12:20', { progress: 'started' }),
]

const evening: Record<string, string> = {
  ...guest,
  ...storeWith(tasks, dos),
  'dar-adarave-unscheduled': JSON.stringify([task('Read the contract', null)]),
  'dar-adarave-projects': JSON.stringify([{ id: 'house', title: 'House', status: 'active' }]),
  'dar-adarave-goals-projects-enabled': 'true',
}

// At 21:00 the last task, planned from 18:00 to 19:00, is over.
test.use({ stored: evening, now: `${today}T21:00:00+01:00` })

/** Where each open task stands now. */
const placesOf = (page: Page) =>
  page.evaluate(() => {
    // Has to be defined inside, as `evaluate` sends the function to the page without the variables
    // around it. A list that was not stored yet counts as empty.
    const read = (name: string) => JSON.parse(localStorage.getItem(`dar-adarave-${name}`) ?? '[]')
    const places = [...read('tasks'), ...read('unscheduled')].map(({ title, date, startTime, duration }) => [
      title,
      date ? `${date} ${startTime} ${duration}` : 'inbox',
    ])
    // Gives entries such as "2026-03-12 09:00 45" or "inbox" by title. A deleted task is in
    // neither list and so has no entry.
    return Object.fromEntries(places)
  })

const checkOf = (page: Page) => page.getByRole('dialog', { name: /^Check/ })
/**
 * `hasText` looks for a part of the text, so a title can be given without its tag.
 */
const rowOf = (page: Page, title: string) => checkOf(page).locator('[data-row]', { hasText: title })
const pressIn = (page: Page, title: string, name: string | RegExp) =>
  rowOf(page, title).getByRole('button', { name }).click()
async function openCheck(page: Page) {
  // On phones the button is there before the view that answers it.
  await page.locator('[data-ruza-view]').waitFor()
  await page.getByRole('button', { name: 'Check', exact: true }).click()
}

test('every task gets its next step, and each step can be taken back', async ({ page }) => {
  await page.goto('/?layout=classic&view=ruza')
  await openCheck(page)
  const check = checkOf(page)
  const expectLine = (text: string) => expect(check.getByRole('status').first()).toHaveText(text)
  await expectLine('5 tasks from this day still need a next step')
  await expectAccessible(page)

  // Each entry holds the beginning of a title, the button, the message in the row and the place in
  // storage afterwards. The place of a deleted task is undefined.
  const steps = [
    ['Write the report', /^Continue/, 'Continued to Thu, Mar 12 9:00 AM', `${tomorrow} 09:00 45`],
    ['Water the plants', /^Continue/, 'Continued to Thu, Mar 12 4:00 PM', `${tomorrow} 16:00 60`],
    ['Water the plants', /^Move to Inbox/, 'Moved to the Inbox', 'inbox'],
    ['Paint the fence', /^Move to its project/, 'Moved to its project', 'inbox'],
    ['Old errand', /^Delete/, 'Deleted, in the Recycle Bin', undefined],
  ] as const
  // Takes each step, undoes it and takes it again, to show that the undo restores the very place
  // from before and leaves the row usable. The plants are undone once more, as they have two
  // entries and the second needs an open row.
  for (const [title, name, told, place] of steps) {
    const stored = async () => Object.entries(await placesOf(page)).find(([name]) => name.startsWith(title))?.[1]
    const before = await stored()
    await pressIn(page, title, name)
    await expect(rowOf(page, title)).toContainText(told)
    await expect.poll(stored).toBe(place)
    await pressIn(page, title, /^Undo/)
    await expect.poll(stored).toBe(before)
    await pressIn(page, title, name)
    await expect.poll(stored).toBe(place)
    if (title === 'Water the plants') await pressIn(page, title, /^Undo/)
  }
  // With the plants moved as well, Call Anna is the one task left open.
  await pressIn(page, 'Water the plants', /^Move to Inbox/)
  await expectLine('1 task from this day still needs a next step')

  await pressIn(page, 'Call Anna', /^Continue/)
  // The board meeting begins at 14:30. Anna's call at 14:00 would run past that with what is left
  // of its 60 minutes; cut to 30, it ends exactly when the meeting begins and no longer clashes.
  await expect(rowOf(page, 'Call Anna')).toContainText('Thu, Mar 12 2:00 PM clashes with “Board meeting”.')
  await pressIn(page, 'Call Anna', /^Edit/)
  await expect(check).toHaveCount(0)
  await page.getByLabel('Duration').selectOption('30 min')
  await press(page, 'Save Changes')
  await openCheck(page)
  await expect(rowOf(page, 'Call Anna')).toContainText('Next: Thu, Mar 12 2:00 PM')
  await expectLine('Every task from this day has a next step')

  await pressIn(page, 'Read the contract', /^Schedule/)
  await press(page, 'Save Changes')
  await openCheck(page)
  await pressIn(page, 'Send the invoice', /^Add follow-up/)
  // The words go before the tag that the follow-up takes over from its task, which gives "Ask for
  // the money #work".
  await page.keyboard.type('Ask for the money')
  await page.keyboard.press('Enter')
  await expect
    .poll(() => placesOf(page))
    .toMatchObject({
      'Call Anna': `${tomorrow} 14:00 30`,
      'Read the contract': `${tomorrow} 21:00 60`,
      'Ask for the money #work': 'inbox',
    })
})

test.describe('however soon the first letter of a follow-up comes', () => {
  // From here on the page gets no animation frames, so anything put off to the next frame does not
  // happen. The field must have its focus and caret as soon as it opens, or the first letter would
  // go astray. It is called after the page has loaded, since a load would bring the real function
  // back.
  const stopFrames = (page: Page) => page.evaluate('requestAnimationFrame = () => 0')
  const expectTitle = (page: Page, title: string | RegExp) =>
    expect(page.getByRole('combobox', { name: 'Title' })).toHaveValue(title)

  test('it stands before the tag', async ({ page }) => {
    await page.goto('/?layout=classic&view=ruza')
    await openCheck(page)
    await stopFrames(page)
    await pressIn(page, 'Send the invoice', /^Add follow-up/)
    await page.keyboard.type('A')
    await expectTitle(page, 'A #work')
  })

  test('so do the next words of one that was left', async ({ page }) => {
    await page.goto('/?layout=classic&view=ruza')
    // The first round leaves "Ask for " with its own space in front of " #work", hence the two
    // spaces. In the second the caret must stand after those words, so that "money" goes between
    // the two spaces.
    for (const [words, title] of [
      ['Ask for ', 'Ask for  #work'],
      ['money', 'Ask for money #work'],
    ] as const) {
      await openCheck(page)
      await pressIn(page, 'Send the invoice', /^Add follow-up/)
      await page.keyboard.type(words)
      await expectTitle(page, title)
      await page.keyboard.press('Escape')
    }
  })

  test.describe('with its card in sight', () => {
    // At 11:00 the view of the day has the invoice's card, planned for that hour, in sight.
    test.use({ now: `${today}T11:00:00+01:00` })

    test('it replaces the words before the title, and none that were typed earlier', async ({ page }) => {
      await page.goto('/?layout=classic&view=day')
      const openFollowUp = async () => {
        await page.getByRole('group', { name: 'Send the invoice' }).click({ button: 'right' })
        await stopFrames(page)
        await press(page, 'Schedule follow-up task')
      }
      await openFollowUp()
      // The words put before the title are replaced by what is typed, while the title and its tag
      // stay.
      await page.keyboard.type('Pay and')
      await expectTitle(page, 'Pay and Send the invoice #work')
      await page.keyboard.press('Escape')
      await openFollowUp()
      // The second opening finds the earlier words again. One more character must be added to them
      // and replace nothing; the pattern leaves open where after the title it lands.
      await page.keyboard.type('!')
      await expectTitle(page, /^Pay and Send the invoice.*!/)
    })
  })
})

test('what is undone elsewhere is open again, and the keys of the page rest', async ({ page }) => {
  await page.goto('/?layout=classic&view=ruza')
  await openCheck(page)
  await rowOf(page, 'Old errand')
    .getByRole('button', { name: /^Delete/ })
    .press('Enter')
  // Delete gives way to Undo in the row, and the focus has to move along, or someone using keys
  // would lose their place.
  await expect(rowOf(page, 'Old errand').getByRole('button', { name: /^Undo/ })).toBeFocused()
  // Neither key may reach the page beneath: the errand stays deleted, and no further dialog opens.
  await page.keyboard.press('Control+z')
  await page.keyboard.press('Control+k')
  await expect(page.getByRole('dialog')).toHaveCount(1)
  await expect(rowOf(page, 'Old errand')).toContainText('Deleted, in the Recycle Bin')
  // This undo comes from the toast and not from the row, and the row must still offer its steps
  // again.
  await page.locator('[data-undo-toast]').getByRole('button', { name: 'Undo' }).click()
  await expect(rowOf(page, 'Old errand').getByRole('button', { name: /^Delete/ })).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(page.getByRole('button', { name: 'Check', exact: true })).toBeFocused()
})

test.describe('shortly before midnight', () => {
  // Ten minutes before midnight the next quarter hour is 00:00, so the date has to move on
  // together with the time.
  test.use({ now: `${today}T23:50:00+01:00` })

  test('the next quarter hour for a follow-up is one of tomorrow', async ({ page }) => {
    await page.goto('/?layout=classic&view=ruza')
    await openCheck(page)
    await pressIn(page, 'Send the invoice', /^Add follow-up/)
    await page.keyboard.type('Ask for the money')
    // Clears the box so that the follow-up gets a time; left as it is, it would go to the inbox.
    await page.getByRole('checkbox', { name: 'Unscheduled' }).click()
    await page
      .getByRole('dialog')
      .getByRole('button', { name: /^Add to/ })
      .click()
    await expect.poll(() => placesOf(page)).toMatchObject({ 'Ask for the money #work': `${tomorrow} 00:00 30` })
  })
})

test.describe('on a phone', () => {
  // The value is JSON, hence the quotes within the quotes. `stored` is replaced as a whole here,
  // so the evening has to be spread in again.
  test.use({ ...phone, stored: { ...evening, 'dar-adarave-mobile-default-view': '"ruza"' } })

  test('a row offers Undo only while its own change is the newest', async ({ page }) => {
    await page.goto('/?layout=classic')
    await press(page, 'Timeline')
    await openCheck(page)
    await pressIn(page, 'Write the report', /^Continue/)
    const undo = rowOf(page, 'Write the report').getByRole('button', { name: /^Undo/ })
    await expect(undo).toBeVisible()
    // Scheduling the contract is a newer change, and an undo now would take that back instead. The
    // report's row therefore keeps its message and loses its button.
    await pressIn(page, 'Read the contract', /^Schedule/)
    await press(page, 'Save')
    await expect(rowOf(page, 'Read the contract')).toContainText('Next: Thu, Mar 12')
    await expect(rowOf(page, 'Write the report')).toContainText('Continued to Thu, Mar 12 9:00 AM')
    await expect(undo).toHaveCount(0)
    await page.goBack()
    await expect(page.getByRole('dialog')).toHaveCount(0)
  })

  test('a follow-up begins with its words, and what was typed earlier is first to be read', async ({ page }) => {
    await page.goto('/?layout=classic')
    await press(page, 'Timeline')
    await openCheck(page)
    await pressIn(page, 'Send the invoice', /^Add follow-up/)
    await page.keyboard.type('Ask')
    const title = page.getByRole('textbox', { name: 'Title' })
    await expect(title).toHaveValue('Ask #work')
    await page.goBack()
    await expect(title).toHaveCount(0)
    await pressIn(page, 'Send the invoice', /^Add follow-up/)
    await expect(title).toHaveValue('Ask #work')
    // On reopening, the field keeps the text but not the focus, unlike the first time, when typing
    // could begin at once.
    await expect(title).not.toBeFocused()
  })
})
