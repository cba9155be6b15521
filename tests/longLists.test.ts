/*
 * Checks that lists of 120 entries are wholly in the page, and that what is drawn or opened on
 * their cards still works there. The tests fill the app's storage with the same generated ideas,
 * changed where needed, open a view, act on a card and then look at the screen or poll the
 * storage. Several depend on the page's clock and on the day 2026-03-11. Two of them compare
 * computed background images to tell the icons apart.
 */
import { expect, guest, openWith, readStored, test } from './fixture'

const ideas = Array.from({ length: 120 }, (_, index) => ({ id: `idea-${index}`, title: `Idea ${index}`, duration: 30 }))

// Applies to each test here; those that need other entries replace them through openWith.
test.use({
  stored: { ...guest, 'dar-adarave-unscheduled': JSON.stringify(ideas) },
  viewport: { width: 1300, height: 900 },
})

test('the end of a long inbox is in the page without scrolling, and can be used', async ({ page }) => {
  await page.goto('/?layout=classic')
  await page.getByRole('tab', { name: 'Inbox' }).click()
  const cards = page.locator('[data-inbox] [data-task-id]')
  // All 120 cards must exist at once, which a list that draws only its visible part would fail.
  await expect(cards).toHaveCount(ideas.length)

  const box = cards.last().getByRole('button', { name: 'Mark complete' })
  // Nothing scrolls by hand: giving focus to the last card's button is what has to bring it into
  // view, and Enter then goes to that button.
  await box.focus()
  await expect(cards.last()).toBeInViewport()
  await page.keyboard.press('Enter')
  await expect
    .poll(() => readStored(page, 'dar-adarave-unscheduled'))
    .toContainEqual(expect.objectContaining({ id: 'idea-119', completed: true }))
})

test('a long schedule is whole without scrolling, and its rows follow the clock', async ({ page }) => {
  // Spreads the tasks over twelve days, 11 to 22 March, by the remainder: index 0, 12, 24 and so
  // on fall on the 11th. That makes ten tasks a day, all at 10:00, hence the tens expected below.
  const tasks = ideas.map((idea, index) => ({ ...idea, date: `2026-03-${11 + (index % 12)}`, startTime: '10:00' }))
  const stored = { 'dar-adarave-tasks': JSON.stringify(tasks), 'dar-adarave-unscheduled': '[]' }
  await openWith(page, stored, '/?layout=classic&view=sched')
  await expect(page.locator('[data-sched-task]')).toHaveCount(tasks.length)

  const running = page.locator('[data-sched-task]').getByText('Now', { exact: true })
  const agenda = page.getByRole('region', { name: 'Today' })
  await expect(running).toHaveCount(0)
  // Playwright reads this as minutes and seconds, so ten minutes pass. With 20 left until 10:00
  // the page had begun at 09:30; the pattern also takes 19, should a minute turn meanwhile.
  await page.clock.fastForward('10:00')
  await expect(agenda.getByText(/in (20|19) min/)).toHaveCount(10)
  // Another 25 minutes lead to about 10:05, inside the half hour that each of today's tasks lasts.
  await page.clock.fastForward('25:00')
  await expect(running).toHaveCount(10)
  await expect(agenda.getByText('In progress')).toHaveCount(10)
})

test('each icon of an inbox card has a picture of its own, which is pale only until it is pointed at', async ({
  page,
}) => {
  const kinds = [
    {},
    { notes: 'Some words', deadline: '2026-03-20' },
    { notes: 'https://example.com' },
    { notes: '+49 30 123456' },
    { subtasks: [{ id: 'step', title: 'A step', completed: false }] },
    { title: 'Read [[Plans]]' },
    { completed: true },
  ]
  // Only a device that can call shows a phone.
  await page.addInitScript(() => Object.defineProperty(navigator, 'userAgent', { value: 'Android' }))
  // The kind is spread last, so its title, where it has one, replaces that of the idea.
  const inbox = kinds.map((kind, index) => ({ ...ideas[index], ...kind }))
  await openWith(page, { 'dar-adarave-unscheduled': JSON.stringify(inbox) }, '/?layout=classic')
  await page.getByRole('tab', { name: 'Inbox' }).click()
  await expect(page.locator('[data-inbox] [data-task-id]')).toHaveCount(kinds.length)
  const icons = page.locator('[data-inbox] [data-icon]')
  // The icons are background images, so two icons with the same picture give equal strings and
  // fall together in the set below.
  const pictures = await icons.evaluateAll(all => all.map(icon => getComputedStyle(icon).backgroundImage))
  expect(pictures).not.toContain('none')
  // Twelve icons: two of them also pale, and the bulb only so.
  expect(new Set(pictures).size).toBe(14)

  const card = page.getByRole('group', { name: 'Idea 0' })
  const notes = card.locator('[data-icon]').first()
  // Pointing at the card is not enough: the icon's picture still has an opacity written into it.
  // Only pointing at the icon itself brings the full one.
  await card.hover()
  await expect(notes).toHaveCSS('background-image', /opacity/)
  await notes.hover()
  await expect(notes).not.toHaveCSS('background-image', /opacity/)
})

test('each icon of a card on the timeline has a picture of its own', async ({ page }) => {
  const task = { ...ideas[0], date: '2026-03-11', startTime: '10:00', duration: 60 }
  // The idea is spread over the task, so id, title and the duration of 30 come from the idea, and
  // only the date stays from the task. Four cards at the same hour must share the width.
  const sideBySide = ideas.slice(1, 5).map(idea => ({ ...task, ...idea, startTime: '12:00' }))
  // Daily since 1 March, so it also has an occurrence on the day that is shown.
  const series = { ...ideas[5], startTime: '14:00', recurrence: { type: 'daily', startDate: '2026-03-01' } }
  const stored = {
    'dar-adarave-tasks': JSON.stringify([task, ...sideBySide]),
    'dar-adarave-recurring-tasks': JSON.stringify([series]),
  }
  await openWith(page, stored, '/?layout=classic')
  // Reduces the icons to their distinct pictures, since the same icon stands on many cards. It is
  // polled because the cards may still be drawing.
  const pictures = () =>
    page
      .locator('[data-date-column] [data-icon]')
      .evaluateAll(all => [...new Set(all.map(icon => getComputedStyle(icon).backgroundImage))])
  // Notes, postpone, edit, to the inbox, delete, the menu, the series and the time.
  await expect.poll(pictures).toHaveLength(8)
  expect(await pictures()).not.toContain('none')
})

test('completions hang over the cards below, also from a card that ends a layer', async ({ page }) => {
  // The added task brings in the tag that "#gar" is to be completed to.
  const inbox = [...ideas, { id: 'tagged', title: 'Sow #garden', duration: 30 }]
  await openWith(page, { 'dar-adarave-unscheduled': JSON.stringify(inbox) }, '/?layout=classic')
  await page.getByRole('tab', { name: 'Inbox' }).click()
  await expect(page.locator('[data-inbox] [data-task-id]')).toHaveCount(inbox.length)
  const card = page.locator('[data-ends-layer]').nth(2)
  // In the middle of the window there is room for the completions below the card.
  await card.evaluate(element => element.scrollIntoView({ block: 'center' }))
  await card.getByText(/^Idea/).dblclick()
  await card.getByRole('combobox').fill('Dig ')
  // Real key strokes go to whatever has the focus, here the end of the text just filled in.
  await page.keyboard.type('#gar')

  const completion = card.getByRole('option')
  // Asks the browser what lies topmost at a point 2 pixels above the option's lower edge, the part
  // that reaches furthest over the next card. If that card were painted over it, the answer would
  // be the card and not the option.
  const isOnTop = () =>
    completion.evaluate(option => {
      const { left, bottom } = option.getBoundingClientRect()
      return option.contains(document.elementFromPoint(left + 20, bottom - 2))
    })
  await expect.poll(isOnTop).toBe(true)
  await completion.click()
  await expect(card.getByRole('combobox')).toHaveValue(/^Dig #garden/)
})

test('far down the schedule, the key tasks of a day open under their button', async ({ page }) => {
  const tasks = ideas.map((idea, index) => ({ ...idea, date: `2026-03-${11 + (index % 12)}`, startTime: '10:00' }))
  // Falls on a day that has ten other tasks, and is the only one with a starred date, so just one
  // button matches below.
  const key = { id: 'key', title: 'Sign', date: '2026-03-20', starredDate: '2026-03-20', startTime: '09:00' }
  const stored = { 'dar-adarave-tasks': JSON.stringify([...tasks, key]), 'dar-adarave-unscheduled': '[]' }
  await openWith(page, stored, '/?layout=classic&view=sched')
  await expect(page.locator('[data-sched-task]')).toHaveCount(tasks.length + 1)
  const button = page.locator('[data-sched-view] [data-day-key-tasks]')
  await button.evaluate(element => element.scrollIntoView({ block: 'center' }))
  await button.click()

  const entry = page.getByRole('button', { name: /^Sign/ })
  // A trial clicks nothing, but waits until the entry is visible, at rest and not covered.
  // Measured earlier, its place could still be changing.
  await entry.click({ trial: true })
  const [above, below] = [await button.boundingBox(), await entry.boundingBox()]
  // Compares upper edges: the entry has to begin below the button's, by less than 100 pixels. A
  // missing box gives NaN, which fails both checks.
  expect(Number(below?.y) - Number(above?.y)).toBeGreaterThan(0)
  expect(Number(below?.y) - Number(above?.y)).toBeLessThan(100)
})

test('a card that another window sends to the end keeps the title that is typed on it', async ({ page }) => {
  await page.goto('/?layout=classic')
  await page.getByRole('tab', { name: 'Inbox' }).click()
  const cards = page.locator('[data-inbox] [data-task-id]')
  await expect(cards).toHaveCount(ideas.length)
  // A page of the same context shares the storage, so a change made in one window reaches the
  // other.
  const other = await page.context().newPage()
  await other.goto('/?layout=classic')
  await other.getByRole('tab', { name: 'Inbox' }).click()

  // Matches one card only, as no other title contains "Idea 0": after the space, the rest begin
  // with 1 to 9.
  await cards.getByText('Idea 0').dblclick()
  await page.getByRole('combobox', { name: 'Title' }).fill('Half a wo')
  await other.getByRole('group', { name: 'Idea 0' }).getByRole('button', { name: 'Mark complete' }).click()
  await expect(cards.last()).toHaveAttribute('data-task-id', 'idea-0')
  // Typed without choosing the field again. If the move had rebuilt the card, the focus would be
  // gone and the letters with it; so "Half a wo" becomes "Half a word", and Enter saves it.
  await page.keyboard.type('rd\n')
  // The title comes from this window and the completion from the other; neither may overwrite the
  // other.
  await expect
    .poll(() => readStored(page, 'dar-adarave-unscheduled'))
    .toContainEqual(expect.objectContaining({ id: 'idea-0', title: 'Half a word', completed: true }))
})
