/*
 * Follows tasks through what a user does to them: typing them in, ticking, postponing, deleting
 * and restoring them, and changing a single day of a series. A plan with one lunch and one weekly
 * gym is put into the local store before each test, and the results are read back from that store
 * as well as from the cards. Steps on the lunch go through `expectStep`, which leaves the step
 * done, so each one starts where the last one ended and their order matters. The same steps are
 * tried by mouse, by keys and by touch.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, guest, installBridges, phone, readStored, test } from './fixture'
import { middleOf, touch } from './gestures'

const today = '2026-03-11' // a Wednesday
const look = { duration: 90, color: 'bg-blue-500' }
/**
 * Days are counted from Sunday as 0, so 3 and 4 are Wednesday and Thursday. The series therefore
 * has a card on 11 March and one on 12 March, the two days that the tests look at first.
 */
const gym = {
  id: 'gym',
  title: 'Gym',
  startTime: '12:00',
  ...look,
  recurrence: { type: 'weekly', startDate: '2026-03-04', daysOfWeek: [3, 4] },
}

test.use({
  stored: {
    ...guest,
    'dar-adarave-tasks': JSON.stringify([{ id: 'lunch', title: 'Lunch', date: today, startTime: '10:00', ...look }]),
    'dar-adarave-recurring-tasks': JSON.stringify([gym]),
  },
})

const card = (page: Page, id: string) => page.locator(`[role=group][data-task-id="${id}"]`)
/**
 * The card of an occurrence is found by the id of its series and its date, as in
 * `recurring-gym-2026-03-12`.
 */
const gymOn = (page: Page, date: string) => card(page, `recurring-gym-${date}`)
/**
 * `exact` counts for strings only; a pattern is matched as it is written.
 */
const button = (within: Page | Locator, name: string | RegExp) => within.getByRole('button', { name, exact: true })
const titleField = (page: Page) => page.getByRole('dialog').getByLabel('Title', { exact: true })
/**
 * Gives back a polling expectation that still needs a matcher and an `await`. With
 * `toMatchObject`, the list must have exactly as many entries as are named, while each entry may
 * have more fields.
 */
const stored = (page: Page, list: string) => expect.poll(() => readStored(page, `dar-adarave-${list}`))

/** The lists that hold the lunch, each with its day and whether it is done. */
async function placeOfLunch(page: Page): Promise<string> {
  // All three lists are searched, so a lunch that was copied instead of moved shows up as two
  // places, such as "tasks 2026-03-11, unscheduled", and fails the comparison.
  const places: string[] = []
  for (const list of ['tasks', 'unscheduled', 'recycle-bin']) {
    for (const { id, date, completed } of (await readStored(page, `dar-adarave-${list}`)) ?? []) {
      // What is missing is left out: a lunch that is done gives "tasks 2026-03-11 done", and one
      // without a date in the inbox just "unscheduled".
      if (id === 'lunch') places.push([list, date, completed && 'done'].filter(Boolean).join(' '))
    }
  }
  return places.join(', ')
}

/** Does it, takes it back, does it again, and finds it so after a reload. */
async function expectStep(page: Page, action: () => Promise<unknown>, undo: () => Promise<unknown>, place: string) {
  const before = await placeOfLunch(page)
  await action()
  await expect.poll(() => placeOfLunch(page)).toBe(place)
  await undo()
  await expect.poll(() => placeOfLunch(page)).toBe(before)
  await action()
  await expect.poll(() => placeOfLunch(page)).toBe(place)
  await page.reload()
  // Layouts differ in what they show after a reload, so either sign will do that the page has been
  // drawn.
  await expect(button(page, 'Search').or(gymOn(page, today))).toBeVisible()
  // Read once and not polled: the reload must find the step already in the store.
  expect(await placeOfLunch(page)).toBe(place)
}

test.describe('on a desk', () => {
  test.use({ viewport: { width: 1500, height: 950 } })
  test.beforeEach(async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(card(page, 'lunch')).toBeVisible()
  })

  async function typeNewTask(page: Page, title: string) {
    await page.keyboard.press('n')
    await titleField(page).pressSequentially(title)
  }

  test('a sentence fills the form, gives it back, and becomes a series', async ({ page }) => {
    const chips = page.getByRole('group', { name: 'Detected task details' }).getByRole('button')
    await page.keyboard.press('n')
    const time = page.getByRole('button', { name: /^Time,/ })
    // The time that the empty form offers, kept to see that it comes back once the words that
    // replaced it are gone.
    const offered = await time.innerText()
    await titleField(page).pressSequentially('Swim friday at 7am')
    await expect(chips).toHaveText(['Friday', '7:00 AM'])
    await expect(button(page, 'Date, Mar 13')).toBeVisible()
    // One Backspace for each of the 13 characters. "Swim " stays in the field with its space, and
    // the next sentence is typed on behind it.
    for (const _ of 'friday at 7am') await page.keyboard.press('Backspace')
    await expect(button(page, 'Date, Mar 11')).toBeVisible()
    await expect(time).toHaveText(offered)

    await page.keyboard.type('#fun every tue, thu, and sat at 7am for 90 min')
    await expect(chips).toHaveText(['#fun', 'Every week on Tue/Thu/Sat', '7:00 AM', 'For 1h 30m'])
    await page.keyboard.press('Enter')
    const recurrence = { type: 'weekly', daysOfWeek: [2, 4, 6], startDate: today }
    await stored(page, 'recurring-tasks').toMatchObject([
      gym,
      { title: 'Swim #fun', startTime: '07:00', duration: 90, recurrence },
    ])
    // The series starts on 11 March, a Wednesday, but its rule names Tuesday, Thursday and
    // Saturday. The only card in sight is therefore that of Thursday, 12 March.
    await expect(page.getByRole('group', { name: /^Swim/ })).toHaveAttribute('data-task-id', /-2026-03-12$/)
  })

  test('words that set a field leave the title, and all others stay as they were typed', async ({ page }) => {
    // Each of these holds something close to a command, such as a weekday within an address, a `#`
    // without a tag or an `@` within a mail address.
    const asTyped = ['Menu https://example.org/friday-lunch', '100% sure: F# scales for $50', 'Mail sam@today.org']
    for (const title of [...asTyped, 'Dentist @next friday ~5 pm', 'Tonight']) {
      await typeNewTask(page, title)
      await page.keyboard.press('Enter')
      // The form must be gone before the next round, or the `n` that should open a new one would
      // be typed into the old one.
      await expect(titleField(page)).toBeHidden()
    }
    await stored(page, 'tasks').toMatchObject([
      { id: 'lunch' },
      ...asTyped.map(title => ({ title, date: today, duration: 30 })),
      { title: 'Dentist', date: '2026-03-13', startTime: '17:00' },
      { title: 'Tonight', date: today, startTime: '21:00' },
    ])
  })

  test('a title is typed to its end, although its date takes the card off the screen', async ({ page }) => {
    await card(page, 'lunch').getByText('Lunch').dblclick()
    await page.keyboard.press('End')
    await page.keyboard.type(' @sunday ~1pm and a walk')
    await page.keyboard.press('Enter')
    await stored(page, 'tasks').toMatchObject([{ title: 'Lunch and a walk', date: '2026-03-15', startTime: '13:00' }])
    // Title, date and time were changed by one entry, so a single undo must bring back all three.
    await page.keyboard.press('Control+z')
    await stored(page, 'tasks').toMatchObject([{ title: 'Lunch', date: today, startTime: '10:00' }])
  })

  const hands = { mouse: (target: Locator) => target.click(), keys: (target: Locator) => target.press('Enter') }
  for (const [name, use] of Object.entries(hands)) {
    test(`every step can be undone and outlasts a reload: by ${name}`, async ({ page }) => {
      // Gives back a function, because `expectStep` runs the action twice and the button has to be
      // looked up anew each time.
      const onCard = (name: string | RegExp) => () => use(button(card(page, 'lunch'), name))
      const undo = () => page.keyboard.press('Control+z')
      await expectStep(page, onCard('Mark complete'), undo, `tasks ${today} done`)
      // Undoes the tick of the step before by pressing the same button, under either of its names.
      await expectStep(page, onCard(/^Mark (in)?complete/), undo, `tasks ${today}`)
      await expectStep(page, onCard('Postpone to tomorrow'), undo, 'tasks 2026-03-12')
      const remove = async () => {
        await onCard('Edit')()
        await use(button(page.getByRole('dialog'), 'Delete'))
      }
      await expectStep(page, remove, undo, 'recycle-bin 2026-03-12')
      const restore = async () => {
        await use(button(page, /^Recycle Bin/))
        await use(button(page, 'Restore'))
      }
      await expectStep(page, restore, undo, 'tasks 2026-03-12')
      await expectStep(page, onCard('Move to Inbox'), undo, 'unscheduled')
    })
  }

  test('one day of a series is ticked, changed, postponed and deleted alone', async ({ page }) => {
    await button(gymOn(page, today), 'Mark complete').click()
    await button(gymOn(page, '2026-03-12'), 'Edit').click()
    await titleField(page).fill('Legs')
    await page.keyboard.press('Enter')
    await expect(gymOn(page, '2026-03-12')).toContainText('Legs')
    await expect(gymOn(page, today)).toContainText('Gym')

    await page.goto('/?layout=classic&date=2026-03-18')
    await button(gymOn(page, '2026-03-19'), 'Delete').click()
    await page.getByRole('button', { name: /^This occurrence/ }).click()
    // The occurrence of the 19th was deleted just before, so the one moved there from the 18th
    // stands alone. It has become a plain task, and no card of the series is left on the two days.
    await button(gymOn(page, '2026-03-18'), 'Postpone to Mar 19').click()
    await stored(page, 'tasks').toMatchObject([{ id: 'lunch' }, { title: 'Gym', date: '2026-03-19', duration: 90 }])
    await expect(page.locator('[role=group][data-task-id^=recurring-]')).toHaveCount(0)

    await page.goto('/?layout=classic&date=2026-03-25')
    await expect(page.getByRole('group', { name: 'Gym' })).toHaveCount(2)
    // The changes to single days leave title, time and rule of the series as they were, and only
    // the ticked day is listed as completed.
    await stored(page, 'recurring-tasks').toMatchObject([{ ...gym, completedDates: [today] }])
  })

  test('a new rule holds from the day on which it was chosen', async ({ page }) => {
    await button(gymOn(page, '2026-03-12'), 'Edit Recurrence').click()
    // The second rule is chosen right after the first in the same dialog. The Wednesday card fits
    // neither rule, so it shows that days before the chosen one keep the old rule.
    for (const rule of ['Every 2 weeks on Thursday', 'Yearly on March 12']) {
      await page.getByRole('dialog').getByText(rule).click()
      await expect(gymOn(page, today)).toBeAttached()
      await expect(gymOn(page, '2026-03-12')).toBeAttached()
    }
    await stored(page, 'recurring-tasks').toMatchObject([{ recurrence: { type: 'yearly' } }])
    await page.goto('/?layout=classic&date=2026-03-18')
    await expect(page.getByRole('group', { name: 'Gym' })).toHaveCount(0)
  })
})

test.describe('on a phone', () => {
  test.use(phone)

  const openTimeline = (page: Page) => button(page, 'Timeline').tap()

  async function swipe(page: Page, distance: number) {
    const title = card(page, 'lunch').getByText('Lunch')
    await title.scrollIntoViewIfNeeded()
    // The path is centred on x = 195: a distance of 200 leads from 95 to 295, and -200 from 295 to
    // 95. The height is measured after scrolling, which may have moved the card.
    const from = { x: 195 - distance / 2, y: (await middleOf(title)).y }
    const finger = await touch(page)
    await finger.down(from.x, from.y)
    await finger.move(from, { ...from, x: from.x + distance })
    await finger.up()
  }

  test('every step can be undone and outlasts a reload: by touch', async ({ page }) => {
    await page.goto('/?layout=classic')
    // `expectStep` reloads the page after each step, so the timeline is opened again before every
    // action on it.
    const onTimeline = (action: () => Promise<unknown>) => () => openTimeline(page).then(action)
    const onCard = (name: string | RegExp) => onTimeline(() => button(card(page, 'lunch'), name).tap())
    const undo = () => button(page.getByRole('status'), 'Undo').tap()
    // A tap with two fingers, sent through the DevTools protocol because Playwright's own
    // touchscreen taps with one. The empty list of points at the end lifts both.
    const undoByFingers = async () => {
      const session = await page.context().newCDPSession(page)
      const touchPoints = [200, 260].map((x, id) => ({ x, y: 600, id }))
      await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints })
      await page.clock.runFor(400)
      await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
    }
    await expectStep(page, onCard('Mark complete'), undo, `tasks ${today} done`)
    await expectStep(page, onCard(/^Mark (in)?complete/), undoByFingers, `tasks ${today}`)
    const remove = onTimeline(async () => {
      await swipe(page, -200)
      await button(page, 'Delete Task').tap()
    })
    await expectStep(page, remove, undo, `recycle-bin ${today}`)
    const restore = async () => {
      await button(page, /^Recycle Bin/).tap()
      await button(page, 'Restore').tap()
    }
    await expectStep(page, restore, undoByFingers, `tasks ${today}`)
    // Tried outside `expectStep` and then undone, so that the lunch is back on its day for the
    // swipe that follows.
    await onCard('Postpone to tomorrow')()
    await expect.poll(() => placeOfLunch(page)).toBe('tasks 2026-03-12')
    await undo()
    await expectStep(
      page,
      onTimeline(() => swipe(page, 200)),
      undo,
      'unscheduled',
    )
  })

  test('a shared text waits for the task that is being typed', async ({ page }) => {
    await installBridges(page, () => ({
      TolvaneNative: {
        // Hands the texts over once: they are removed as they are read, so a second call gets
        // null.
        getShareExtensionPending() {
          const texts = sessionStorage.getItem('shared')
          sessionStorage.removeItem('shared')
          return texts
        },
      },
    }))
    await page.goto('/?layout=classic')
    await openTimeline(page)
    await button(page, 'New scheduled task').tap()
    await titleField(page).pressSequentially('Call A')
    // The texts are put in place first and the event is sent second, since it is the event that
    // makes the page ask for them.
    await page.evaluate(() => {
      sessionStorage.setItem('shared', '["Soup https://example.org/soup", "Bread"]')
      document.dispatchEvent(new Event('tolvaneForeground'))
    })
    // Completes "Call A" to "Call Ana", which works only if the arriving texts took neither the
    // field nor its focus.
    await page.keyboard.type('na')
    for (const title of ['Call Ana', 'Soup', 'Bread']) {
      await expect(titleField(page)).toHaveValue(title)
      // A tap at once would be the second of a double one.
      await page.clock.runFor(500)
      await button(page, /^Add to/).tap()
    }
    // The shared texts go to the inbox although the form was opened for a scheduled task, and the
    // address in the first one moves to its notes.
    await stored(page, 'tasks').toMatchObject([{ id: 'lunch' }, { title: 'Call Ana' }])
    await stored(page, 'unscheduled').toMatchObject([
      { title: 'Soup', notes: 'https://example.org/soup' },
      { title: 'Bread' },
    ])
  })
})
