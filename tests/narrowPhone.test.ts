/*
 * Checks that text and controls stay readable and reachable when space is short, mostly by
 * measuring boxes in the rendered page. A test seeds a plan, opens the planner at a given text
 * size, goes to a view, and compares edges or asks whether an element is wholly in the viewport.
 * `middleOf` yields a centre with a width and height, so an edge is the centre plus or minus half
 * the size. The phone viewport set for the whole file is the default, which groups and single
 * tests override before they open the page.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, guest, openWith, phone, test } from './fixture'
import { fullPlan } from './fullPlan'
import { middleOf, openTab, press } from './gestures'

// What has little room: a phone 360 px wide, longer words, and a browser whose text is larger.

const plan = {
  ...fullPlan,
  'dar-adarave-tasks': JSON.stringify([
    ...JSON.parse(fullPlan['dar-adarave-tasks'] ?? '[]'),
    { id: 'books', title: 'Return the books', date: '2026-03-10', startTime: '17:00', duration: 30 },
  ]),
  'dar-adarave-ruza-enabled': 'true',
  'dar-adarave-home-timezone': 'America/Argentina/ComodRivadavia',
  'dar-adarave-goals-projects-enabled': 'true',
  'dar-adarave-goals': JSON.stringify([
    { id: 'kitchen', title: 'A new kitchen', status: 'active', targetDate: '2026-03-30' },
  ]),
  'dar-adarave-projects': JSON.stringify([{ id: 'shed', title: 'Shed', status: 'active' }]),
}

/** Opens the planner with the browser's text at this size, in pixels. */
async function openAt(page: Page, size: number, stored: Record<string, string> = plan) {
  // The text size is set through the DevTools protocol, which Playwright offers for Chromium
  // browsers only. It has to come before `openWith`, so that the planner is laid out at this size
  // from the start. Against the usual 16 px, 20 is 125 %, 24 is 150 % and 32 is 200 %.
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Page.enable')
  await devTools.send('Page.setFontSizes', { fontSizes: { standard: size } })
  await openWith(page, stored, '/?layout=classic')
}

/** That a finger would hit it. */
const expectFree = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).first().click({ trial: true, timeout: 5000 })

test.use({ ...phone, viewport: { width: 360, height: 740 } })

test('the handle of the inbox covers nothing of a starred day', async ({ page }) => {
  await openWith(
    page,
    { ...plan, i18nextLng: 'pt-BR', 'dar-adarave-mobile-default-view': '"list"' },
    '/?layout=classic',
  )
  await openTab(page, 'Agenda')
  await expect(page.getByTitle('Abrir caixa de entrada')).toBeVisible()
  // A trial click runs Playwright's checks, among them that nothing else would receive the click
  // at that point, but doesn't press. If the handle lay over the star, this would time out after
  // five seconds.
  await page.locator('[data-day-focus]').click({ trial: true, timeout: 5000 })
})

test('the day dial cuts none of its names', async ({ page }) => {
  await openWith(page, { ...plan, i18nextLng: 'de' }, '/?layout=classic')
  await page.getByRole('button', { name: 'Tagesanzeige' }).click()
  const names = page.locator('dl dt')
  // `evaluateAll` doesn't wait for elements. Without this line an empty list would count zero cut
  // names and pass.
  await expect(names.first()).toBeVisible()
  expect(await names.evaluateAll(all => all.filter(name => name.scrollWidth > name.clientWidth).length)).toBe(0)
})

test('the calm layout has room for its name, and for what narrows its list', async ({ page }) => {
  // Opened without the `layout=classic` address that the other tests use, which gives the calm
  // layout.
  await openWith(page, guest)
  const name = page.getByRole('banner').locator('p')
  expect(await name.evaluate(text => text.scrollWidth <= text.clientWidth)).toBe(true)
  await expect(page.getByRole('button', { name: '本机保存' })).toBeVisible()
  const [inbox, hide] = await Promise.all([
    middleOf(page.getByRole('button', { name: /^收件箱/ })),
    middleOf(page.getByRole('button', { name: '隐藏已完成' })),
  ])
  // Equal centres mean that both buttons share one row; had the second wrapped, its `y` would be
  // larger.
  expect(hide.y).toBe(inbox.y)
})

test.describe('a wide card', () => {
  const task = { date: '2026-03-11', duration: 30, notes: 'Room 4' }
  // The tasks follow one another without overlap, 10:00 to 10:30, 10:30 to 11:15 and 11:15 to
  // 11:45, so none has to share the width of the column.
  const tasks = [
    { ...task, id: 'shift', title: 'Handover', startTime: '10:00' },
    { ...task, id: 'talk', title: 'Talk #work', startTime: '10:30', duration: 45 },
    { ...task, id: 'letter', title: 'Write to the housing association about the heating', startTime: '11:15' },
  ]
  const stored = {
    ...guest,
    'dar-adarave-mobile-default-view': '"grid"',
    'dar-adarave-tasks': JSON.stringify(tasks),
  }
  for (const [width, height, size] of [
    [360, 740, 20],
    [360, 740, 24],
    [1180, 820, 20],
    [1280, 800, 24],
  ] as const) {
    test(`says when it is and that it has notes: ${width} pixels, text of ${size}`, async ({ page }) => {
      await page.setViewportSize({ width, height })
      await openAt(page, size, stored)
      // Narrow windows have to open the tab first; at 1180 and 1280 px the day's column is there
      // without it.
      if (width < 600) await openTab(page, 'Timeline')
      for (const { id, duration } of tasks) {
        const card = page.locator(`[data-date-column] [data-task-id=${id}]`)
        // Centres the card, so that a failed viewport check means the card cut something off, not
        // that the page was scrolled elsewhere.
        await card.evaluate(element => element.scrollIntoView({ block: 'center' }))
        await expect(card.locator('[data-icon=NotebookPen]')).toBeInViewport({ ratio: 1 })
        const time = card.getByText(`${duration} min`)
        // The title of the last one leaves it no whole line.
        await (id === 'letter' ? expect(time).not.toBeInViewport() : expect(time).toBeInViewport({ ratio: 1 }))
      }
    })
  }
})

test.describe('tasks side by side', () => {
  const openTasks = async (page: Page, size: number, count: number, duration: number) => {
    const task = { title: 'Write the quarterly report', date: '2026-03-11', startTime: '10:00', duration }
    // All copies start at 10:00 and last equally long, so they overlap and split the column
    // between them. The ids run from `report-0`, and that card is the one returned.
    const tasks = Array.from({ length: count }, (_, place) => ({ ...task, id: `report-${place}` }))
    const stored = { 'dar-adarave-mobile-default-view': '"grid"', 'dar-adarave-tasks': JSON.stringify(tasks) }
    await openAt(page, size, { ...guest, ...stored })
    await openTab(page, 'Timeline')
    const card = page.locator('[data-date-column] [data-task-id=report-0]')
    await card.evaluate(element => element.scrollIntoView({ block: 'center' }))
    return card
  }

  /** Where each letter of its name is that the card doesn't cut off. */
  const lettersOf = (card: Locator) =>
    card.getByText(/^Write/).evaluate(name => {
      // Relies on the name being a plain text node that comes first in its element, since the
      // ranges below count characters within that node.
      const text = name.firstChild as Text
      return [...text.data].flatMap((letter, place) => {
        const range = new Range()
        range.setStart(text, place)
        range.setEnd(text, place + 1)
        const { x, y, width, height } = range.getBoundingClientRect()
        // Hit testing leaves out what an ancestor clips, so a cut letter doesn't find its own
        // element at its centre. The list holds everything stacked at that point, so an element
        // lying on top doesn't make the letter count as cut.
        const isSeen = document.elementsFromPoint(x + width / 2, y + height / 2).includes(name)
        // The `x` returned is the letter's centre but `y` is its top, which callers need to know
        // when they aim at it. An empty array makes `flatMap` drop the letter.
        return isSeen ? [{ letter, x: x + width / 2, y, height }] : []
      })
    })

  // The less room a card has, the less of its name is demanded: four quarter-hour cards need to
  // show just `Wri`, two of an hour the whole name. The optional spaces allow for line breaks,
  // where a space may take no width.
  for (const [width, size, count, duration, seen] of [
    [390, 20, 4, 30, /^Write/],
    [390, 16, 4, 15, /^Wri/],
    [430, 16, 2, 60, /^Write the ?quarterly ?report$/],
  ] as const) {
    test(`have names: ${count} of ${duration} minutes, ${width} pixels, text of ${size}`, async ({ page }) => {
      await page.setViewportSize({ width, height: 844 })
      const card = await openTasks(page, size, count, duration)
      const read = async () => (await lettersOf(card)).map(({ letter }) => letter).join('')
      // Reads the letters again until they match, because the layout may still be settling after
      // the scroll.
      await expect.poll(read).toMatch(seen)
    })
  }

  // The second number is how far down the first letter the finger lands. For a letter with its top
  // at 100 and a height of 20, that is 115 on the half-hour card and 110 on the quarter-hour one.
  for (const [duration, height] of [
    [30, 0.75],
    [15, 0.5],
  ] as const) {
    test(`open under a finger on their names: ${duration} minutes`, async ({ page }) => {
      await page.setViewportSize({ width: 390, height: 844 })
      const card = await openTasks(page, 20, 4, duration)
      const [first] = await lettersOf(card)
      if (!first) throw new Error('it has no name')
      await page.touchscreen.tap(first.x, first.y + height * first.height)
      await expect(page.getByRole('dialog')).toBeVisible()
      await page.keyboard.press('Escape')
      // The button still offers to complete the task, so the tap opened the card and didn't tick
      // it.
      await expect(card.getByRole('button', { name: 'Mark complete' })).toBeVisible()
    })
  }

  test.describe('with a mouse', () => {
    // The file's default is a touch phone; hovering needs a desktop pointer, though the window
    // stays as narrow.
    test.use({ isMobile: false, hasTouch: false })

    test('have their menus under the pointer, and by keys', async ({ page }) => {
      await page.setViewportSize({ width: 390, height: 844 })
      const card = await openTasks(page, 16, 4, 30)
      const dots = card.getByRole('button', { name: 'Show actions' })
      await expect(dots).not.toBeInViewport()
      await card.hover()
      await dots.click()
      // With the pointer gone from the card, the open menu alone has to keep the dots in view.
      await page.mouse.move(5, 5)
      await expect(dots).toBeInViewport({ ratio: 1 })
      await page.keyboard.press('Escape')
      await card.getByRole('button', { name: 'Mark complete' }).focus()
      // One other control sits between the tick and the dots in the tab order, hence two presses.
      // Focus has to bring the dots into view just as hovering does.
      await page.keyboard.press('Tab')
      await page.keyboard.press('Tab')
      await expect(dots).toBeFocused()
      await expect(dots).toBeInViewport({ ratio: 1 })
      await page.keyboard.press('Enter')
      await page.getByRole('menuitem', { name: 'Postpone' }).press('Enter')
      await expect(card).toBeHidden()
    })
  })
})

test('the sign of notes takes no room from the time on a card beside another', async ({ page }) => {
  await page.setViewportSize({ width: 390, height: 844 })
  const task = { date: '2026-03-11', startTime: '10:00', duration: 60, notes: 'Room 4' }
  // Two tasks at the same hour, so the cards stand side by side and the notes sign competes with
  // the time for half a column.
  const tasks = ['handover', 'report'].map(id => ({ ...task, id, title: 'Write it down for Monday' }))
  const stored = { 'dar-adarave-mobile-default-view': '"grid"', 'dar-adarave-tasks': JSON.stringify(tasks) }
  await openWith(page, { ...guest, ...stored }, '/?layout=classic')
  await openTab(page, 'Timeline')
  const time = page.locator('[data-date-column] [data-task-id=handover]').getByText('60 min')
  await expect(time).toBeVisible()
  // `scrollWidth` is never below `clientWidth`, so zero means that the whole time fits.
  expect(await time.evaluate(line => line.scrollWidth - line.clientWidth)).toBe(0)
})

test.describe('text at 150 %', () => {
  for (const [language, next] of Object.entries({ en: 'Next', pl: 'Dalej', de: 'Weiter' })) {
    test(`leaves the welcome its way on: ${next}`, async ({ page }) => {
      // Only the language is stored, without the `guest` entries, so the planner starts with its
      // welcome. The button is measured after one press, on the step that follows.
      await openAt(page, 24, { i18nextLng: language })
      await press(page, next)
      const button = page.getByRole('button', { name: next })
      await expect(button).toBeInViewport({ ratio: 1 })
    })
  }

  test('leaves each time of the day list beside its line', async ({ page }) => {
    await openAt(page, 24, { ...plan, 'dar-adarave-mobile-default-view': '"list"' })
    await openTab(page, 'Timeline')
    const line = await middleOf(page.locator('main [style*="linear-gradient"]').first())
    const times = await page
      .locator('main span.tabular-nums > span')
      .evaluateAll(spans => spans.map(span => span.getBoundingClientRect().right))
    // Guards the next line: `Math.max` of an empty list is `-Infinity`, which would pass without a
    // single time on the page.
    expect(times.length).toBeGreaterThan(3)
    expect(Math.max(...times)).toBeLessThan(line.x)
  })

  for (const view of ['month', 'ruza']) {
    test(`keeps the date in its place: ${view}`, async ({ page }) => {
      await openAt(page, 24, { ...plan, 'dar-adarave-mobile-default-view': JSON.stringify(view) })
      await openTab(page, 'Timeline')
      const head = page.locator('[data-day-header]').first()
      await expect(head).toBeVisible()
      const cell = await middleOf(head)
      const date = await middleOf(head.getByRole('button').first())
      expect(date.width).toBeLessThanOrEqual(cell.width)
    })
  }

  test('pushes nothing out of a card, a page or a notice', async ({ page }) => {
    await openAt(page, 24)
    await openTab(page, 'Timeline')
    await expectFree(page, 'Close')
    await openTab(page, 'Goals')
    await page.getByRole('tab', { name: 'Projects' }).click()
    const card = page.locator('[data-project-id=shed]')
    const [{ x, width }, bin] = await Promise.all([
      middleOf(card),
      middleOf(card.getByRole('button', { name: 'Delete' })),
    ])
    // Right edge against right edge: a card centred at 180 and 320 wide ends at 340, and the bin
    // may not reach past that.
    expect(bin.x + bin.width / 2).toBeLessThanOrEqual(x + width / 2)
    await openTab(page, 'Settings')
    await press(page, 'Multi-User')
    const description = await middleOf(page.getByText(/^Share Tolvane/))
    // The left edge has to be positive; a text wider than its place and centred there would begin
    // left of the screen.
    expect(description.x - description.width / 2).toBeGreaterThan(0)
  })

  test('leaves the figures of the week in their tiles', async ({ page }) => {
    await openAt(page, 24, { ...plan, i18nextLng: 'it' })
    await press(page, 'Revisione settimanale')
    const tiles = page.getByRole('dialog').locator('dl > div')
    await expect(tiles.first()).toBeVisible()
    expect(await tiles.evaluateAll(all => all.filter(tile => tile.scrollWidth > tile.clientWidth).length)).toBe(0)
  })

  test('leaves a finger the star of a card', async ({ page }) => {
    await openAt(page, 24, { ...plan, 'dar-adarave-mobile-default-view': '"grid"' })
    await openTab(page, 'Timeline')
    // This task's id is its title, and the selector needs the quotes because of the punctuation in
    // it.
    const card = page.locator('[data-date-column] [data-task-id="Read https://example.org/a/long/address?with=things"]')
    await card.getByRole('button', { name: 'Show actions' }).tap()
    await page.getByRole('menuitem', { name: 'Star as a key task for today' }).tap()
    await expect(card.getByRole('button', { name: 'Remove key-task star' })).toBeInViewport({ ratio: 1 })
    await card.getByRole('button', { name: 'Mark complete' }).tap()
    // On a completed task the star is an image and no longer a button, so it is looked up by
    // another role and name. Both forms have to be wholly visible.
    await expect(card.getByRole('img', { name: 'Star as a key task for today' })).toBeInViewport({ ratio: 1 })
  })

  test('leaves no gap under the views in the settings when these get wider', async ({ page }) => {
    await page.setViewportSize({ width: 1180, height: 820 })
    await openAt(page, 24, { ...plan, i18nextLng: 'uk' })
    await press(page, 'Налаштування')
    const bar = page.getByRole('group', { name: 'Типовий режим у книжковій орієнтації' })
    const next = page.getByRole('group', { name: 'Типовий режим в альбомній орієнтації' })
    // The distance from the bottom of the first group to the top of the second. With centres at
    // 100 and 180 and heights of 40, it is 180 - 20 - 100 - 20 = 40.
    const gap = async () => {
      const [above, below] = await Promise.all([middleOf(bar), middleOf(next)])
      return below.y - below.height / 2 - above.y - above.height / 2
    }
    const before = await gap()
    await page.setViewportSize({ width: 1000, height: 820 })
    // Polled because the page lays itself out again after the resize. Zero digits of precision
    // allow a difference of less than half a pixel.
    await expect.poll(gap).toBeCloseTo(before, 0)
  })

  test('leaves a deadline its name on a tablet', async ({ page }) => {
    await page.setViewportSize({ width: 1024, height: 768 })
    await openAt(page, 24)
    const name = page.locator('[data-task-id^=Birthday]').getByTitle('Birthday present for Tom')
    expect((await middleOf(name)).width).toBeGreaterThan(96)
  })

  test('leaves the keys their words, and the way back to now its place above the round button', async ({ page }) => {
    await openAt(page, 24, { ...plan, i18nextLng: 'de', 'dar-adarave-mobile-default-view': '"grid"' })
    await openTab(page, 'Zeitplan')
    // Scrolling to the end of the day brings up the button that leads back to now.
    await page.locator('[data-date-column]').evaluate(day => day.scrollIntoView({ block: 'end' }))
    const [back, round] = await Promise.all([
      middleOf(page.getByRole('button', { name: 'Zurück zu jetzt' })),
      middleOf(page.getByTitle('Neue geplante Aufgabe')),
    ])
    expect(back.y + back.height / 2).toBeLessThan(round.y - round.height / 2)

    await page.keyboard.press('?')
    const help = await middleOf(page.getByRole('dialog', { name: 'Tastenkürzel' }))
    // 360 is the width of the viewport, so the right edge of the help has to lie inside it.
    expect(help.x + help.width / 2).toBeLessThan(360)
  })

  test('leaves a project its name beside its next session', async ({ page }) => {
    const hyperzelvo = { enabled: true, isRecurring: false, scheduledDate: '2026-03-12', scheduledTime: '11:00' }
    const novel = { id: 'novel', title: 'Novel', status: 'active', hyperzelvo }
    await openAt(page, 24, { ...plan, 'dar-adarave-projects': JSON.stringify([novel]) })
    await openTab(page, 'Goals')
    await page.getByRole('tab', { name: 'Projects' }).click()
    expect((await middleOf(page.getByRole('heading', { name: 'Novel' }))).width).toBeGreaterThan(60)
  })

  test('leaves the day dial its buttons and figures', async ({ page }) => {
    await openAt(page, 24, { ...plan, i18nextLng: 'pl' })
    await press(page, 'Tarcza dnia')
    // Waiting for the dialog's button comes first, since reading the figures below doesn't wait
    // for them to appear.
    await expect(page.getByRole('dialog').getByRole('button', { name: '(Esc)' })).toBeInViewport({ ratio: 1 })
    const figures = page.locator('dl dd')
    const ends = await figures.evaluateAll(all => all.map(figure => figure.getBoundingClientRect().right))
    expect(Math.max(...ends)).toBeLessThan(360)
  })
})

test.describe('text at 150 % on a desk', () => {
  test.use({ viewport: { width: 768, height: 900 }, isMobile: false, hasTouch: false })

  test('leaves the dates in their bar, and the bin under its badge', async ({ page }) => {
    await openAt(page, 24, { ...plan, 'dar-adarave-recycle-bin': JSON.stringify([{ id: 'idea', title: 'Old idea' }]) })
    // The key press below needs a loaded planner; sent earlier, it could be lost.
    await page.getByRole('heading', { level: 1 }).waitFor()
    // The dates of a week.
    await page.keyboard.press('5')
    // The dot stands for whatever single character joins the two days. March 8 to 14 is the week
    // from Sunday to Saturday around March 11.
    await expect(page.getByRole('heading', { level: 1 })).toHaveText(/8.14, 2026/)
    const [bar, dates] = await Promise.all([
      middleOf(page.getByRole('banner')),
      middleOf(page.getByRole('heading', { level: 1 }).getByRole('button')),
    ])
    expect(dates.height).toBeLessThan(bar.height)
    const bin = page.getByRole('button', { name: /^Recycle Bin/ })
    const [{ y }, badge] = await Promise.all([middleOf(bin), middleOf(bin.getByText('1'))])
    // The badge has to end above the middle of the bin's button, so it leaves the lower half free.
    expect(badge.y + badge.height / 2).toBeLessThan(y)
  })

  test('cuts no line of a short card', async ({ page }) => {
    await page.setViewportSize({ width: 1280, height: 800 })
    const task = { id: 'pay', title: 'Pay #home', date: '2026-03-11', startTime: '10:00', duration: 30 }
    await openAt(page, 24, { 'dar-adarave-tasks': JSON.stringify([task]) })
    const card = page.locator('[data-date-column] [data-task-id=pay]')
    const [{ y, height }, lines] = await Promise.all([
      middleOf(card),
      card.locator('p').evaluateAll(all => all.map(line => line.getBoundingClientRect().bottom)),
    ])
    // The lowest edge of all lines has to stay above the card's bottom edge, given by its centre
    // plus half its height.
    expect(Math.max(...lines)).toBeLessThan(y + height / 2)
  })
})

test('text at 200 % leaves the home tab its names, dates and buttons', async ({ page }) => {
  await openAt(page, 32)
  expect((await middleOf(page.getByTitle('A new kitchen'))).width).toBeGreaterThan(120)
  const [count, cross] = await Promise.all([
    middleOf(page.getByText('0/10')),
    middleOf(page.getByRole('button', { name: 'Dismiss' })),
  ])
  // Either the two stand on different rows, more than 20 px apart, or the count ends over 8 px
  // before the centre of the cross. With the cross at 330, a count centred at 300 and 40 wide ends
  // at 320 and passes, as the limit is 322.
  expect(Math.abs(count.y - cross.y) > 20 || count.x + count.width / 2 < cross.x - 8).toBe(true)
  const row = page.locator('[data-row]', { hasText: 'Return the books' })
  const [date, button] = await Promise.all([
    middleOf(row.getByText('Mar 10')),
    middleOf(row.getByRole('button', { name: 'Postpone' })),
  ])
  // The date has to end where the button begins; the extra pixel forgives fractions in the
  // measured positions.
  expect(date.x + date.width / 2).toBeLessThanOrEqual(button.x - button.width / 2 + 1)
})
