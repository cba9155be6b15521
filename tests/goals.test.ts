/*
 * Drives the space for goals and projects in the classic layout, with the mouse, keys, touch and
 * links from the native app. Each group of tests starts from its own stored data: hardly anything,
 * a full year, broken links or sixty projects, and then a phone and a tablet. Most tests enter
 * through `openSpace`, find cards and tiles by their text, and compare the titles of the projects
 * in the order shown. Within the space "g" leads back to the calendar, while "." and "," change
 * between its tabs.
 */
import type { Page, Route } from '@playwright/test'
import { expect, expectAccessible, guest, installBridges, longDone, openWith, phone, readStored, test } from './fixture'
import { drag, middleOf, openTab, press, touch } from './gestures'
import { yearOfGoals } from './yearOfGoals'

/**
 * Without the query the same link opens a dialog instead of leading to a card, as the test on the
 * phone shows.
 */
const address = '/?layout=classic'
/**
 * The text may stand anywhere in the card, in part and in any case, so one title can fit several
 * cards. Tests then choose one with `.last()`.
 */
const card = (page: Page, title: string) => page.getByRole('article').filter({ hasText: title })
/**
 * The buttons for goals at the side. They also serve as places to drop a project on.
 */
const tile = (page: Page, title: string) => page.getByRole('complementary').getByRole('button', { name: title })

/**
 * The calendar has to be there before the key is pressed, or nothing would be listening yet. "g"
 * works both ways, so a second press would leave the space again.
 */
async function openSpace(page: Page) {
  await page.goto(address)
  await expect(page.getByRole('tabpanel')).toBeVisible()
  await page.keyboard.press('g')
  await expect(page.getByRole('tablist', { name: 'Goals & Projects' })).toBeVisible()
}

/**
 * Reads once and does not wait, so checks put it into `expect.poll`. The titles come in the order
 * of the document, which lets the tests on sorting compare whole lists.
 */
const projectTitles = (page: Page) => page.locator('article[data-project-id] h3').allTextContents()

test.describe('at the beginning', () => {
  test.use({ stored: { ...guest, ...longDone, 'dar-adarave-goals-projects-enabled': 'true' } })

  test('while the goals are still fetched, no key changes the calendar behind them', async ({ page }) => {
    const day = page.locator('[data-date-column="2026-03-11"]')
    const held: Route[] = []
    // The request is neither answered nor passed on, so the space stays in loading for as long as
    // the test wants. `void` drops the number that `push` returns.
    await page.route('**/assets/goalsSpace-*', route => void held.push(route))
    await page.goto(address)
    await expect(day).toBeInViewport()
    await page.keyboard.press('g')
    // If the calendar behind still obeyed the arrows, nine steps would move the day out of view.
    for (let step = 0; step < 9; step++) await page.keyboard.press('ArrowRight')
    // The script was asked for once, and only now is the request let through.
    await expect.poll(() => held.length).toBe(1)
    await held[0]?.continue()
    await expect(page.getByRole('tablist', { name: 'Goals & Projects' })).toBeVisible()
    await page.keyboard.press('g')
    await expect(day).toBeInViewport()

    // A window that has become narrow shows the calendar again, and has its keys.
    await page.keyboard.press('g')
    // In the space "n" would begin a goal. Here it has to begin a task for the calendar, which
    // shows that the keys belong to the calendar again.
    await page.setViewportSize({ width: 700, height: 900 })
    await expect(page.getByRole('navigation')).toBeVisible()
    await page.keyboard.press('n')
    await expect(page.getByRole('dialog')).toContainText('New Scheduled Task')
  })

  test('a goal comes from the first thought into the archive', async ({ page }) => {
    await openSpace(page)
    await press(page, 'Manage Areas')
    await press(page, 'Add area')
    await page.getByRole('textbox', { name: 'Area name' }).fill('Home')
    await page.keyboard.press('Escape')

    await page.keyboard.press('n')
    const form = page.getByRole('dialog')
    // The text goes to whatever has the focus, so this also checks that the form puts it into the
    // title.
    await page.keyboard.type('A new kitchen')
    await form.getByLabel('Area').selectOption('Home')
    await page.keyboard.press('Enter')
    const goal = card(page, 'A new kitchen')
    await expect(goal).toContainText('Home')

    for (const title of ['Plan', 'Build']) {
      await goal.getByRole('button', { name: 'Add' }).click()
      // Any value will do: the project already belongs to the goal from whose card it was added.
      // Waiting for it also keeps the typing from starting before the form is there.
      await expect(form.getByLabel('Goal (optional)')).toHaveValue(/./)
      await page.keyboard.type(title)
      await page.keyboard.press('Enter')
      const steps = title === 'Plan' ? ['Measure', 'Ask for offers', 'Choose'] : ['Order', 'Put it up']
      for (const step of steps) {
        // Three tasks for "Plan" and two for "Build" make the five that are ticked off further
        // down.
        await card(page, title).last().getByRole('button', { name: 'Add task' }).click()
        await page.keyboard.type(step)
        await page.keyboard.press('Enter')
      }
    }
    await expect(goal).toContainText('2 projects')

    await page.locator('[data-task-id]', { hasText: 'Measure' }).getByRole('button', { name: 'Set deadline' }).click()
    await press(page, 'Today')
    await page.keyboard.press('g')
    // The deadline set in the space shows up in the calendar, and the second "g" leads back.
    await expect(page.getByRole('tabpanel').getByText('Due today')).toBeVisible()
    await page.keyboard.press('g')

    for (let left = 5; left > 0; left--) {
      // The number is checked before each press, from 5 down to 1, so a press never comes before
      // the last one has taken effect.
      await expect(page.getByRole('button', { name: 'Mark complete' })).toHaveCount(left)
      // Not the first: the next row would come under a second press at the same place.
      await page.getByRole('button', { name: 'Mark complete' }).last().click()
    }
    await expect(tile(page, 'A new kitchen')).toContainText('100%')
    // All tasks being done makes 100%, but the goal itself is completed only by this press.
    await press(page, 'Mark goal complete')
    await expect(tile(page, 'A new kitchen')).toContainText('Completed')

    await press(page, 'Edit Goal')
    await form.getByRole('button', { name: 'Archived' }).click()
    await form.getByRole('button', { name: 'Save' }).click()
    // The archived goal leaves the cards, and the archive counts it as its only one.
    await expect(goal).toHaveCount(0)
    await press(page, 'Archived (1)')
    await press(page, 'Restore: A new kitchen')
    await expect(tile(page, 'A new kitchen')).toBeVisible()
    // They went on alone.
    await page.keyboard.press('.')
    await expect.poll(() => projectTitles(page)).toEqual(['Plan', 'Build'])
  })
})

test.describe('with a year ahead', () => {
  test.use({ stored: yearOfGoals })

  test('the mouse carries a project before another, and to another goal', async ({ page }) => {
    await openSpace(page)
    await tile(page, 'Run a marathon').click()
    // The first grip in the card is the one that carries the project.
    const gripOf = (title: string) => card(page, title).last().getByRole('img', { name: 'Drag to reorder' }).first()
    await expect.poll(() => projectTitles(page)).toEqual(['Training', 'Equipment', 'Check-up'])
    // "Equipment" is dropped on the middle of the card above it and takes the place before it.
    await drag(page, gripOf('Equipment'), await middleOf(card(page, 'Training').last()))
    await expect.poll(() => projectTitles(page)).toEqual(['Equipment', 'Training', 'Check-up'])

    // Dropped on a tile, the project changes its goal, so it disappears from this list and is
    // found under the other goal.
    await drag(page, gripOf('Equipment'), await middleOf(tile(page, 'Learn Italian')))
    await expect.poll(() => projectTitles(page)).toEqual(['Training', 'Check-up'])
    await tile(page, 'Learn Italian').click()
    await expect.poll(() => projectTitles(page)).toEqual(['Equipment'])
    await press(page, 'Drop on a goal to reassign')
    // The same change without dragging. "Standalone" takes the project away from any goal, so the
    // list of this one ends up empty.
    await page.getByRole('dialog').getByRole('button', { name: 'Standalone' }).click()
    await expect.poll(() => projectTitles(page)).toEqual([])
  })

  test('keys go through goals and projects, and leave the calendar alone', async ({ page }) => {
    await openSpace(page)
    // These keys must leave a goal chosen here, and the calendar behind unmoved; the last line of
    // the test looks at the calendar.
    for (const key of ['ArrowDown', 'ArrowLeft', '3', 't', 'Space']) await page.keyboard.press(key)
    await expect(tile(page, 'Run a marathon')).toHaveAttribute('aria-pressed', 'true')
    await page.keyboard.press('/')
    await page.keyboard.type('photo')
    // The search ignores case, and Escape brings the full list back.
    await expect.poll(() => projectTitles(page)).toEqual(['Photo book for grandma'])
    await page.keyboard.press('Escape')
    await expect.poll(() => projectTitles(page)).toEqual(['Tax return', 'Photo book for grandma'])
    await page.keyboard.press('?')
    await expect(page.getByRole('dialog')).toContainText('New goal or project')
    // The help lists the keys of the space, not those of the calendar.
    await expect(page.getByRole('dialog')).not.toContainText('Go to today')
    await page.keyboard.press('Escape')
    await page.keyboard.press('g')
    // A trial makes sure that the header could be clicked, without clicking it. The day would be
    // missing or covered if the keys had moved the calendar or the space were still open.
    await page.locator('[data-day-header="2026-03-11"]').click({ trial: true })
  })

  test('arrow keys change the tab, and whoever changes it or the space by a key goes on there', async ({ page }) => {
    await page.goto(address)
    const tab = (name: string) => page.getByRole('tab', { name })
    await tab('ZELVO').focus()
    await page.keyboard.press('ArrowRight')
    // The arrow moves the focus and the selection together.
    await expect(tab('Inbox')).toBeFocused()
    await expect(tab('Inbox')).toHaveAttribute('aria-selected', 'true')
    await page.keyboard.press('Tab')
    // The focus has left the tabs, so the panel that appears has to receive it; otherwise it would
    // be lost with the old panel.
    await page.keyboard.press(',')
    await expect(page.getByRole('tabpanel', { name: 'ZELVO' })).toBeFocused()
    await page.keyboard.press('Tab')
    const search = page.getByRole('button', { name: /^Search/ })
    await expect(search).toBeFocused()
    await page.keyboard.press('g')
    await expect(page.getByRole('tablist', { name: 'Goals & Projects' })).toBeVisible()
    await page.keyboard.press('g')
    // After a visit to the space the focus is back on the button where it was before.
    await expect(search).toBeFocused()
  })

  test('who restores goals by keys goes on with the next one, and from the last to the tabs', async ({ page }) => {
    await openSpace(page)
    await tile(page, 'Run a marathon').click()
    await press(page, 'Edit Goal')
    await page.getByRole('dialog').getByRole('button', { name: 'Archived' }).click()
    await page.getByRole('dialog').getByRole('button', { name: 'Save' }).click()
    await press(page, /^Archived/)
    await page.getByRole('button', { name: 'Restore: Run a marathon' }).press('Enter')
    // Restoring removes the very button that had the focus, so the next one in the archive takes
    // it. After the last there is none, and the tab for goals gets it.
    await expect(page.getByRole('button', { name: 'Restore: Play the piano again' })).toBeFocused()
    await page.keyboard.press('Enter')
    await expect(page.getByRole('tab', { name: /^Goals/ })).toBeFocused()
  })

  test('a goal stays while somebody types beneath it, and what was just made is shown', async ({ page }) => {
    await openSpace(page)
    await card(page, 'Plan and offers').last().getByRole('button', { name: 'Add task' }).click()
    await page.keyboard.type('Call')
    // Its day has passed: another goal would come first.
    await page.clock.setSystemTime('2026-03-16T08:00:00+01:00')
    // Setting the time fires no timers. Sixteen seconds have to run for the page to notice the new
    // day.
    await page.clock.runFor(16_000)
    // The other goal is overdue now and would come first, yet the field must stay. The two halves
    // add up to "Call Tom" only if it was never replaced.
    await expect(tile(page, 'A new kitchen')).toContainText('overdue')
    await page.keyboard.type(' Tom')
    await page.keyboard.press('Enter')
    await expect(card(page, 'Plan and offers').last()).toContainText('Call Tom')

    await page.keyboard.press('.')
    await press(page, /^Completed/)
    // On the tab for projects "n" begins a project. "Shelf" is listed although "Completed" was
    // pressed just before and it is not completed.
    await page.keyboard.press('n')
    await page.keyboard.type('Shelf')
    await page.keyboard.press('Enter')
    await expect.poll(() => projectTitles(page)).toContain('Shelf')
  })

  test('notes open in the space that is shown, and nowhere else', async ({ page }) => {
    await openSpace(page)
    await tile(page, 'Run a marathon').click()
    const row = page.getByRole('article').locator('[data-task-id="Interval training"]')
    await row.getByRole('button', { name: /^Notes/ }).click()
    const notes = page.getByRole('dialog')
    await notes.getByRole('textbox').first().fill('Six times 400 m')
    // The calendar has notes on its own cards. Were they to open as well, two editors would hold
    // the same task.
    await expect(page.locator('[data-card-notes]')).toHaveCount(0)
    await page.keyboard.press('Escape')
    await page.keyboard.press('Escape')
    await expect(notes).toHaveCount(0)
    // The first stored task is the one whose notes were opened.
    const [task] = await readStored(page, 'dar-adarave-tasks')
    expect(task.notes).toBe('Six times 400 m')
  })

  test('an editor that was left open overwrites nothing', async ({ page, context }) => {
    await openSpace(page)
    await tile(page, 'Run a marathon').click()
    await press(page, 'Edit Goal')
    const form = page.getByRole('dialog')
    await form.getByLabel('Description').fill('With Ana')

    // A second page of the same context shares the storage, and there the title is changed while
    // the first form still shows the old one.
    const other = await context.newPage()
    await openSpace(other)
    await tile(other, 'Run a marathon').click()
    await press(other, 'Edit Goal')
    await other.getByLabel('Title').fill('Run a marathon in May')
    await other.getByRole('dialog').getByRole('button', { name: 'Save' }).click()

    // Saving may write only what was changed in this form, the description. Writing all its fields
    // would put the old title back.
    await form.getByRole('button', { name: 'Save' }).click()
    const goal = card(page, 'Run a marathon in May')
    await expect(goal).toContainText('With Ana')
  })

  test('a press on a goal of the day leads to it', async ({ page }) => {
    await page.goto(address)
    await page.getByRole('tabpanel').getByRole('button', { name: 'Finish the novel' }).click()
    await expect(card(page, 'Finish the novel')).toBeVisible()
  })

  test('a link leads to a project whatever the filters were', async ({ page }) => {
    // The bridge must be in place before the page loads, as the link is waiting from the start.
    // "shoes" is the id of the project "Equipment".
    await installBridges(page, () => ({
      TolvaneNative: { getPendingDeepLink: () => 'tolvane://project?id=shoes' },
    }))
    // Runs before the page's own scripts, so the filter is already set when they start. The link
    // has to lift it, or the project could stay hidden.
    await page.addInitScript(() => localStorage.setItem('dar-adarave-goals-area-filter', 'home'))
    await page.goto(address)
    await expect(card(page, 'Equipment').last()).toBeInViewport()
    await expect(page.getByLabel('Area', { exact: true })).toHaveValue('all')
  })

  test('what was typed outlasts a reload, until it is called off', async ({ page }) => {
    await openSpace(page)
    await tile(page, 'Run a marathon').click()
    await card(page, 'Training').last().getByRole('button', { name: 'Add task' }).click()
    await page.keyboard.type('Half a thought')
    await press(page, 'Edit Goal')
    await page.getByLabel('Description').fill('With Ana')
    // An emptied field is a change too: after the reload it must stay empty and not show the
    // stored date.
    await page.getByLabel('Target date').fill('')

    await page.reload()
    await openSpace(page)
    await tile(page, 'Run a marathon').click()
    await expect(card(page, 'Training').last().getByRole('textbox')).toHaveValue('Half a thought')
    await card(page, 'Training').last().getByRole('button', { name: 'Edit', exact: true }).click()
    // The form of the project shows its own title, so what was typed for the goal has not got into
    // it.
    await expect(page.getByRole('dialog').getByLabel('Title')).toHaveValue('Training')
    await page.keyboard.press('Escape')
    await press(page, 'Edit Goal')
    await expect(page.getByLabel('Description')).toHaveValue('With Ana')
    await expect(page.getByLabel('Target date')).toHaveValue('')
    // Cancelling throws the typed text away, and the next opening shows the stored description
    // again.
    await page.getByRole('dialog').getByRole('button', { name: 'Cancel' }).click()
    await press(page, 'Edit Goal')
    await expect(page.getByLabel('Description')).toHaveValue('Slowly, and to the end.')
  })

  test('the focus stays on the cards when a form or a card goes', async ({ page }) => {
    await openSpace(page)
    await page.keyboard.press('.')
    await card(page, 'Tax return').getByRole('button', { name: 'Add task' }).press('Enter')
    await page.keyboard.type('Post it')
    await page.keyboard.press('Enter')
    // The field for the new task is gone after saving, so the focus returns to the button that
    // opened it.
    await expect(card(page, 'Tax return').getByRole('button', { name: 'Add task' })).toBeFocused()
    await card(page, 'Tax return').getByRole('button', { name: 'Delete' }).press('Enter')
    await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).press('Enter')
    // The deleted card took its button with it, and the same button of the remaining card has the
    // focus. Whoever uses keys does not have to start again at the top of the page.
    await expect(card(page, 'Photo book').getByRole('button', { name: 'Delete' })).toBeFocused()
  })

  // Completed goals are pale, and so are those beside the chosen one.
  const fixed = '.opacity-45, .opacity-55, .opacity-32'

  test('nothing keeps anybody from using it', async ({ page }) => {
    await openSpace(page)
    await tile(page, 'Run a marathon').click()
    // The pale elements are handed over as a second argument on every check, on the goals, the
    // roadmap and the projects alike.
    await expectAccessible(page, fixed)
    await press(page, 'Roadmap')
    await expectAccessible(page, fixed)
    await page.keyboard.press('.')
    await expectAccessible(page, fixed)
  })

  test('a task of the inbox is offered with each tag once, and a goal names its people before its status', async ({
    page,
  }) => {
    // The tag stands in the middle of the title. Shown in the title and again as a tag it would
    // appear twice; the list must read "Paint the shed" and then "#home" once.
    const plan = {
      'dar-adarave-unscheduled': JSON.stringify([{ id: 'shed', title: 'Paint #home the shed' }]),
      'tolvane-users': JSON.stringify([{ id: 'ann', syncId: 'ann', name: 'Ann' }]),
      'tolvane-multi-user-enabled': 'true',
    }
    await openWith(page, plan, address)
    // `openWith` has already loaded the page with these entries, so the space is entered by its
    // button and not by `openSpace`, which would load it again.
    await page.getByRole('button', { name: /^Goals & Projects/ }).click()
    await press(page, 'Edit Goal')
    // One pattern over the whole text of the dialog checks the order: colour, then the person,
    // then the status.
    await expect(page.getByRole('dialog')).toContainText(/Color.*Ann.*Status/)
    await page.keyboard.press('Escape')
    await page.keyboard.press('.')
    await press(page, 'Add from Inbox')
    await expect(page.getByRole('list', { name: 'Inbox tasks' })).toHaveText('Paint the shed#home')
  })

  test('nothing keeps anybody from using its dialogs', async ({ page }) => {
    await openSpace(page)
    await page.keyboard.press('.')
    // Each dialog is closed with Escape and nothing is confirmed, so even "Delete" leaves the
    // project there for the following ones.
    for (const dialog of ['Add Project', 'Edit', 'Add from Inbox', 'Drop on a goal to reassign', 'Delete']) {
      await press(page, dialog)
      await expectAccessible(page, fixed)
      await page.keyboard.press('Escape')
    }
    await page.keyboard.press(',')
    for (const dialog of ['Add Goal', 'Manage Areas']) {
      await press(page, dialog)
      await expectAccessible(page, fixed)
      await page.keyboard.press('Escape')
    }
  })
})

test.describe('with links to what is gone', () => {
  // The goal points to an area that does not exist and has an unknown colour. "Lost" points to a
  // missing goal, while "Found" belongs to the odd goal and shows that the rest still works.
  const odd = {
    'dar-adarave-goals': JSON.stringify([
      {
        id: 'a',
        title: 'Odd',
        status: 'active',
        color: 'puce',
        areaId: 'gone',
      },
    ]),
    'dar-adarave-projects': JSON.stringify([
      { id: 'p', title: 'Lost', status: 'active', goalId: 'gone', color: 'puce' },
      { id: 'q', title: 'Found', status: 'active', goalId: 'a' },
    ]),
  }
  test.use({ stored: { ...guest, ...longDone, ...odd } })

  test('the space can be used, and leaves them as they are', async ({ page }) => {
    await openSpace(page)
    await expect(card(page, 'Found').last()).toBeVisible()
    await press(page, 'Roadmap')
    await expect(page.getByRole('region', { name: 'Roadmap' })).toContainText('Odd')
    await page.keyboard.press('.')
    // A project whose goal is missing is not dropped but appears on the tab for projects.
    await expect(card(page, 'Lost')).toBeVisible()
    // The stored records are the same as before, so showing them neither repairs nor removes the
    // broken links.
    for (const [key, text] of Object.entries(odd)) expect(await readStored(page, key)).toEqual(JSON.parse(text))
  })
})

test.describe('with more projects than a screen holds', () => {
  const projects = Array.from({ length: 60 }, (_, place) => ({
    id: `p${place}`,
    title: `Nr ${place}`,
    status: 'active',
  }))
  // The projects come after the spread, so the sixty replace those of the year while its other
  // records stay.
  test.use({ stored: { ...yearOfGoals, 'dar-adarave-projects': JSON.stringify(projects) } })

  test('a link leads to one that is far down', async ({ page }) => {
    await installBridges(page, () => ({ TolvaneNative: { getPendingDeepLink: () => 'tolvane://project?id=p45' } }))
    await page.goto(address)
    // The two digits matter: "Nr 4" would also fit "Nr 40" to "Nr 49". The card has to be scrolled
    // to, not merely be in the document.
    await expect(card(page, 'Nr 45')).toBeInViewport()
  })
})

test.describe('on a phone', () => {
  test.use({ ...phone, stored: yearOfGoals })

  test('a link leads to a project, and a goal of the day to its page', async ({ page }) => {
    await installBridges(page, () => ({ TolvaneNative: { getPendingDeepLink: () => 'tolvane://project?id=shoes' } }))
    await page.goto(address)
    await expect(card(page, 'Equipment').last()).toBeInViewport()
    await openTab(page, 'ZELVO')
    await press(page, 'Finish the novel')
    // Nine tenths of the goal's page must be in view, so a mere edge of it at the border does not
    // count.
    await expect(page.getByRole('region', { name: 'Finish the novel' })).toBeInViewport({ ratio: 0.9 })

    await page.goto('/')
    // The same link at the plain address opens the project as a dialog over the planner.
    await expect(page.getByRole('dialog', { name: 'Equipment' })).toBeVisible()
  })
})

test.describe('on a tablet', () => {
  // The size comes after the spread and replaces that of the phone; the phone's other settings
  // stay.
  test.use({ ...phone, viewport: { width: 1000, height: 750 }, stored: yearOfGoals })

  test('a finger puts projects in order by their grip', async ({ page }) => {
    await page.goto(address)
    await page.getByRole('button', { name: /^Goals & Projects/ }).tap()
    await page.getByRole('tab', { name: 'Projects' }).tap()
    const finger = await touch(page)
    // The touch begins on the grip and not elsewhere on the card, since it is the grip that puts
    // projects in order.
    const from = await middleOf(card(page, 'Photo book').getByRole('img', { name: 'Drag to reorder' }).first())
    const to = await middleOf(card(page, 'Tax return'))
    await finger.down(from.x, from.y)
    // The way is cut into moves of at most 25 pixels, so 60 pixels become three moves of 20. The
    // page sees a finger sliding and not a jump.
    await finger.move(from, to)
    await finger.up()
    // Dropped on the card before it, the photo book comes first.
    await expect.poll(() => projectTitles(page)).toEqual(['Photo book for grandma', 'Tax return'])
  })
})
