/*
 * Drives the planner in a real browser and checks that routines, habits and ideas outlive the ways
 * a person leaves a form: keys, Escape, Back, a reload, a second window. The tests open the
 * classic layout, act through buttons and keys found by their accessible names, and then compare
 * the page or the stored JSON with what is expected. Data is either typed in or seeded through
 * `openWith` before the planner starts. Pages of one browser context share their storage, which is
 * how two windows come to work on the same lists.
 */
import type { Page } from '@playwright/test'
import {
  expect,
  expectAccessible,
  expectStepsBack,
  guest,
  installBridges,
  longDone,
  openWith,
  phone,
  readStored,
  test,
} from './fixture'

test.use({ stored: { ...guest, ...longDone } })

/**
 * Both switches are strings, as stored values are text. A test that needs them spreads this object
 * into what it hands to `openWith`.
 */
const on = { 'dar-adarave-routines-enabled': 'true', 'dar-adarave-habits-enabled': 'true' }
/**
 * The id equals the name, so one word serves for the stored entry and for the button on the page.
 */
const routine = (id: string) => ({ id, name: id, lastModified: '2026-03-01T08:00:00.000Z' })
const definitions = {
  'dar-adarave-routine-definitions': JSON.stringify({ everyday: [routine('Stretch'), routine('Read')] }),
}
/**
 * The target of 8 returns in the tests: a tap on the ring reads 1/8, and discarding an edit must
 * bring 8 back.
 */
const water = { id: 'water', name: 'Water', icon: 'Droplets', color: 'blue', type: 'doMore', target: 8 }
const habits = { 'dar-adarave-habits': JSON.stringify([water]) }

const classic = '/?layout=classic'
/**
 * Reduces the picked routines to pairs such as ['Walk', '09:00'], with null for one that has no
 * time. Before anything is picked the store may hold nothing, and the empty list keeps `map` from
 * failing on null.
 */
const todays = async (page: Page) =>
  ((await readStored(page, 'dar-adarave-today-routines')) ?? []).map((picked: { name: string; startTime: string }) => [
    picked.name,
    picked.startTime,
  ])

/** The keys work once the planner is there. */
async function pressKey(page: Page, key: string) {
  // `keyboard.press` sends the key at once and waits for no element, unlike a click on a locator.
  // Without this wait the key could arrive before the page listens to it.
  await page.getByRole('button', { name: /^Search/ }).waitFor()
  await page.keyboard.press(key)
}

test.describe('at the desk', () => {
  test('routines are written down and picked by keys alone, and one gets a time', async ({ page }) => {
    await page.goto(classic)
    await pressKey(page, 'r')
    const dialog = page.getByRole('dialog')
    // `nth` counts from zero, so this is the fifth of the buttons that share the name. It is
    // focused and not clicked, which keeps the mouse out of the test.
    await dialog.getByRole('button', { name: 'Add routine', exact: true }).nth(4).focus()
    await page.keyboard.press('Enter')
    for (const name of ['Stretch', 'Read', 'Walk']) {
      await page.keyboard.type(name)
      // This Enter confirms the name, and the one below opens the next field. After Walk the
      // second is left out, so that no empty field stays open.
      await page.keyboard.press('Enter')
      // The focus is back at the button that opens the field.
      if (name !== 'Walk') await page.keyboard.press('Enter')
    }
    for (const name of ['Stretch', 'Walk']) {
      await dialog.getByRole('button', { name, exact: true }).press('Enter')
    }
    // Once picked, Walk has more than one button of that name. `last` takes the one that comes
    // later in the document, and its press leads to the choice of a time, where OK accepts 09:00
    // as offered.
    await dialog.getByRole('button', { name: 'Walk', exact: true }).last().press('Enter')
    await page.getByRole('button', { name: 'OK', exact: true }).press('Enter')
    // One dialog left means that the one for the time has gone while the routines are still open.
    // The check for accessibility then looks at a settled page.
    await expect(dialog).toHaveCount(1)
    await expectAccessible(page)
    await page.keyboard.press('Escape')
    await expect
      .poll(() => todays(page))
      .toEqual([
        ['Stretch', null],
        ['Walk', '09:00'],
      ])
    // A single undo empties the list, so both picks and the time count as one step.
    await page.keyboard.press('Control+z')
    await expect.poll(() => todays(page)).toEqual([])
  })

  test('a typed routine is kept by every way out but Escape, also in a low window', async ({ page }) => {
    await page.setViewportSize({ width: 1280, height: 500 })
    await page.goto(classic)
    await pressKey(page, 'r')
    // Types without a final Enter, so that the step after it decides what becomes of the words.
    // Stretch leaves by Done, Read by opening another field, Dropped by Escape and Walk by the
    // reload; Dropped alone must be missing at the end.
    const type = async (place: number, name: string) => {
      await page.getByRole('button', { name: 'Add routine', exact: true }).nth(place).click()
      await page.keyboard.type(name)
    }
    await type(0, 'Stretch')
    await page.getByRole('button', { name: 'Done' }).click()
    await page.keyboard.press('r')
    await type(0, 'Read')
    await type(1, 'Dropped')
    await page.keyboard.press('Escape')
    // No key opens the dialog again here: the Escape before it gave up the field and left the
    // dialog standing.
    await type(1, 'Walk')
    await page.reload()
    const { everyday, monday } = await readStored(page, 'dar-adarave-routine-definitions')
    expect([...everyday, ...monday].map(({ name }) => name)).toEqual(['Stretch', 'Read', 'Walk'])
  })

  test('two windows pick routines at the same time, and neither loses what it has picked', async ({
    page,
    context,
  }) => {
    await openWith(page, { ...on, ...definitions }, classic)
    const other = await context.newPage()
    await other.goto(classic)
    // Both windows open their lists before either picks. The first window therefore still shows
    // the state from before Read was picked when it adds Stretch, and writing back that state
    // would lose Read.
    for (const window of [page, other]) await pressKey(window, 'r')
    await other.getByRole('button', { name: 'Read', exact: true }).click()
    await other.getByRole('button', { name: 'Done' }).click()
    await page.getByRole('button', { name: 'Stretch', exact: true }).click()
    await page.getByRole('button', { name: 'Done' }).click()
    await expect
      .poll(async () => (await todays(page)).map(([name]: string[]) => name).sort())
      .toEqual(['Read', 'Stretch'])
  })

  test('what was typed into the form of a habit outlasts Escape', async ({ page }) => {
    await openWith(page, { ...on, ...habits }, classic)
    await pressKey(page, 'h')
    // A locator is looked up anew whenever it is used, so `name` also finds the field of the form
    // that is opened a second time.
    const [edit, name] = [page.getByRole('button', { name: 'Edit: Water' }), page.getByLabel('Name')]
    await edit.click()
    await name.fill('Water and tea')
    await page.getByLabel('Daily Goal').fill('9')
    await page.keyboard.press('Escape')
    // The Enter that follows goes to whatever has the focus. It reopens the form only because
    // Escape gave the focus back to this button.
    await expect(edit).toBeFocused()
    await page.keyboard.press('Enter')
    await expect(name).toHaveValue('Water and tea')
    // Discard drops the draft and shows the stored habit again: the goal goes from the typed 9
    // back to 8.
    await page.getByRole('button', { name: 'Discard' }).click()
    await expect(name).toHaveValue('Water')
    await expect(page.getByLabel('Daily Goal')).toHaveValue('8')
  })

  test('the wheel scrolls on over a goal that was just typed', async ({ page }) => {
    await page.setViewportSize({ width: 1366, height: 650 })
    await openWith(page, on, classic)
    await pressKey(page, 'h')
    const add = page.getByRole('button', { name: 'Add Habit' })
    await add.click()
    const goal = page.getByLabel('Daily Goal')
    await goal.fill('20')
    await goal.hover()
    // The button has to be out of sight first, or finding it in sight after the wheel would prove
    // nothing.
    await expect(add).not.toBeInViewport()
    // Wheel events go to where the mouse is, hence the hover over the goal. Browsers can let a
    // focused number field step with the wheel, so the value is compared with 20 at the end.
    await page.mouse.wheel(0, 400)
    await expect(add).toBeInViewport()
    await expect(goal).toHaveValue('20')
  })

  test('a habit is added, edited without touching what changed meanwhile, and archived', async ({ page, context }) => {
    await openWith(page, on, classic)
    await pressKey(page, 'h')
    await page.getByRole('button', { name: 'Add Habit' }).click()
    await page.keyboard.type('Water')
    await page.keyboard.press('Enter')
    // The form is opened before the other window sets the unit, so it starts from a habit without
    // glasses. Saving 6 here must change the goal alone, and the text "Goal: 6 glasses" joins the
    // edits of both windows.
    await page.getByRole('button', { name: 'Edit: Water' }).click()
    await expectAccessible(page)

    const other = await context.newPage()
    await other.goto(classic)
    await pressKey(other, 'h')
    await other.getByRole('button', { name: 'Edit: Water' }).click()
    await other.getByLabel('Unit').fill('glasses')
    await other.getByRole('button', { name: 'Save' }).click()
    await expect(other.getByText('Goal: 8 glasses')).toBeVisible()

    // A goal of 0 is refused by disabling Save, and 6 enables it again.
    await page.getByLabel('Daily Goal').fill('0')
    await expect(page.getByRole('button', { name: 'Save' })).toBeDisabled()
    await page.getByLabel('Daily Goal').fill('6')
    await page.getByRole('button', { name: 'Save' }).click()
    await expect(page.getByText('Goal: 6 glasses')).toBeVisible()
    await page.getByRole('button', { name: 'Archive habit: Water' }).click()
    await expect(page.getByText('No habits yet')).toBeVisible()
    await page.getByRole('button', { name: 'Delete: Water' }).click()
    await expect(page.getByRole('button', { name: 'Restore: Water' })).toBeHidden()
    // Undo brings the deleted habit back to the archive and not to the list, which is why Restore
    // is pressed next. Goal and unit must have survived the whole way.
    await page.keyboard.press('Control+z')
    await page.getByRole('button', { name: 'Restore: Water' }).click()
    await expect(page.getByText('Goal: 6 glasses')).toBeVisible()
  })

  test('an idea is kept although the list is closed instead of Enter, and goes to the inbox and back', async ({
    page,
  }) => {
    await page.goto(classic)
    await pressKey(page, 'u')
    await page.keyboard.type('Sail to the islands')
    // Escape keeps the idea here, unlike a routine that is being typed.
    await page.keyboard.press('Escape')
    await page.keyboard.press('u')
    await page.getByRole('button', { name: 'Show actions: Sail to the islands' }).press('Enter')
    await expectAccessible(page)
    await page.getByRole('menuitem', { name: 'Send to Inbox' }).click()
    await expect(page.getByText('"Sail to the islands" sent to Inbox')).toBeVisible()
    await page.keyboard.press('Escape')
    await page.keyboard.press('.')
    await page.getByRole('button', { name: 'Send to Bucket List' }).click()
    // The idea stays in the unscheduled list all along. What marks it as belonging to the bucket
    // list is its `bucketId`.
    await expect.poll(async () => (await readStored(page, 'dar-adarave-unscheduled'))[0].bucketId).toBe('b1')
  })

  test('an idea and the name of a list that were typed outlast a reload', async ({ page }) => {
    await page.goto(classic)
    await pressKey(page, 'u')
    await page.keyboard.type('Sail')
    // Neither text is confirmed by Enter. The click on the list's name takes the focus from the
    // idea, and the reload cuts off the renaming.
    await page.getByRole('button', { name: 'Anytime', exact: true }).click()
    await page.getByRole('textbox', { name: 'Rename list' }).fill('Trips')
    await page.reload()
    await pressKey(page, 'u')
    await expect(page.getByRole('button', { name: 'Trips 1' })).toBeVisible()
    await expect(page.getByRole('button', { name: 'Sail', exact: true })).toBeVisible()
  })
})

test.describe('on a phone', () => {
  test.use(phone)

  test('what is picked counts when Back is pressed, and Back closes one thing at a time', async ({ page }) => {
    await openWith(page, { ...on, ...definitions }, classic)
    await page.getByRole('button', { name: 'Add: Routines' }).tap()
    const read = page.getByRole('button', { name: 'Read', exact: true })
    // The first tap shows how to delete it.
    await read.tap()
    await expect(read).toHaveAttribute('aria-pressed', 'false')
    // Pushes the page's clock on by 500 ms, so that timers started by the first tap have run
    // before the second one, which is the tap that picks.
    await page.clock.runFor(500)
    await read.tap()
    await expectAccessible(page)
    await page.goBack()
    // The pick is already stored after the first Back, though no button confirmed it. The second
    // Back closes what is left.
    await expect.poll(() => todays(page)).toEqual([['Read', null]])
    await page.goBack()
    await expectStepsBack(page, 0)
  })

  test('a habit is counted by a tap and corrected after a long press', async ({ page }) => {
    await openWith(page, { ...on, ...habits }, classic)
    // Matching only the start of the name keeps the locator valid while the count in it goes from
    // 1/8 to 2/8.
    const ring = page.getByRole('button', { name: /^Water: / })
    await ring.tap()
    await expect(ring).toHaveAccessibleName('Water: 1/8')
    // Stands for the long press, which touch browsers report as a `contextmenu` event.
    await ring.dispatchEvent('contextmenu')
    await page.getByRole('button', { name: 'Add one' }).tap()
    await expect(ring).toHaveAccessibleName('Water: 2/8')
  })

  test('steps fill themselves from the health data, and leave the stamp of the habit alone', async ({ page }) => {
    // The bridge has to be there before the planner starts, so it is installed ahead of
    // `openWith`. Steps are granted and sleep is denied, which gives one card that can be added
    // and one that cannot.
    await installBridges(page, () => ({
      TolvaneNative: {
        checkStepsPermission: () => 'granted',
        checkSleepPermission: () => 'denied',
        requestHealthPermission: () => {},
        getSteps: () => '{"steps":4321}',
      },
    }))
    await openWith(page, { ...on, ...habits }, classic)
    await page.getByRole('button', { name: 'Manage Habits' }).tap()
    const cards = page.locator('section').filter({ hasText: 'automatically' })
    await expect(cards.nth(1).getByRole('button', { name: 'Add' })).toBeDisabled()
    await cards.first().getByRole('button', { name: 'Add' }).tap()
    await expect(page.getByText('Auto-synced on this device')).toBeVisible()
    await page.goBack()
    await page.goBack()
    // The count comes from the bridge's 4321, and the ring is disabled because a tap must not
    // count on top of it.
    const ring = page.getByRole('button', { name: 'Steps: 4321/10000' })
    await expect(ring).toBeDisabled()
    // Water was seeded first, so the added habit is the second entry.
    const [, steps] = await readStored(page, 'dar-adarave-habits')
    expect(steps).toMatchObject({ source: 'healthConnect', lastAutoSync: { platform: 'Android' } })
    expect(steps).not.toHaveProperty('lastModified')
  })
})
