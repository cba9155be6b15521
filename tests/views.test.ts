/*
 * Moves tasks about in the calendar with mouse, keyboard and finger, in windows from phone to wide
 * desktop. Elements are turned into points on the screen by middleOf and pointOf, a gesture is
 * made between them, and the outcome is mostly read from the stored lists through placeOf,
 * scheduled and inbox. Storing can lag behind the gesture, so most of these reads are polled.
 * Points hold only for the layout in which they were measured, which is why targets are often
 * measured right before a move, and why tests first wait for a card to be in view.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, expectAccessible, guest, phone, readStored, test } from './fixture'
import { crowdedPlan } from './fullPlan'
import { drag, middleOf, type Point, pull, touch } from './gestures'

const today = '2026-03-11'
/**
 * The id serves as the title too, so a card can be found by either. Fields come last and win over
 * the defaults.
 */
const task = (id: string, fields: object) => ({ id, title: id, duration: 60, color: 'bg-blue-500', ...fields })

const stored = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([
    task('meeting', { date: today, startTime: '09:00' }),
    task('lunch', { date: today, startTime: '12:00' }),
  ]),
  'dar-adarave-unscheduled': JSON.stringify([
    task('idea', { priority: 2, deadline: '2026-03-20', notes: 'See https://example.org/' }),
  ]),
}

/**
 * A list that was never stored reads as empty.
 */
const readList = async (page: Page, list: string): Promise<Record<string, unknown>[]> =>
  (await readStored(page, `dar-adarave-${list}`)) ?? []
const scheduled = (page: Page) => readList(page, 'tasks')
const inbox = (page: Page) => readList(page, 'unscheduled')

/** In which list a task is stored, and when it is planned. */
async function placeOf(page: Page, id: string) {
  // Gathers every list that has the task. One that was copied instead of moved gives, say,
  // "2026-03-12 10:30 and unscheduled" and fails an exact comparison; one that is nowhere gives an
  // empty string.
  const places = []
  for (const list of ['tasks', 'unscheduled', 'recycle-bin']) {
    const record = (await readList(page, list)).find(other => other.id === id)
    if (record)
      places.push(list === 'tasks' ? `${record.date} ${record.isAllDay ? 'all day' : record.startTime}` : list)
  }
  return places.join(' and ')
}

/**
 * By default it finds the card in a day's column alone, so a copy in the inbox or a day's header
 * doesn't count.
 */
const card = (page: Page, id: string, place = '[data-date-column]') => page.locator(`${place} [data-task-id="${id}"]`)

/** The point of an hour in a column. */
async function pointOf(page: Page, date: string, hour: number) {
  // The column's middle less half its height is its top, and its height stands for 24 hours. In a
  // column 2400 px high, hour 10.5 lies 1050 px below the top.
  const grid = await middleOf(page.locator(`[data-date-column="${date}"]`))
  return { x: grid.x, y: grid.y - grid.height / 2 + (hour * grid.height) / 24 }
}

test.describe('with a mouse', () => {
  test.use({ stored, viewport: { width: 1440, height: 900 } })
  // The inbox tab has to be open for its cards to be dragged, and the day must have scrolled to
  // the meeting before anything is measured.
  test.beforeEach(async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('tab', { name: 'Inbox' }).click()
    await expect(card(page, 'meeting')).toBeInViewport()
  })

  test('a task from the inbox lands where the line shows, and one undo takes it back', async ({ page }) => {
    let shown: string | null = null
    // The line exists during the drag, so its time is read in the callback, before the card is let
    // go.
    await drag(page, card(page, 'idea', '[data-inbox]'), await pointOf(page, '2026-03-12', 10.5), async () => {
      shown = await page.locator('[data-drop-line]').getAttribute('data-drop-line')
    })
    await expect(card(page, 'idea')).toBeVisible()
    expect(shown).toBe('10:30')
    expect(await scheduled(page)).toContainEqual(
      expect.objectContaining({ id: 'idea', date: '2026-03-12', startTime: '10:30' }),
    )
    // After a reload the card can only come from what was stored.
    await page.reload()
    await expect(card(page, 'idea')).toBeInViewport()

    // A second move, so that the undo has to lead back to the 12th and not all the way to the
    // inbox.
    await drag(page, card(page, 'idea'), await pointOf(page, today, 11))
    await expect(card(page, 'idea', `[data-date-column="${today}"]`)).toBeVisible()
    await page.keyboard.press('Control+z')
    await expect(card(page, 'idea', '[data-date-column="2026-03-12"]')).toBeVisible()
  })

  test('a card is carried while its notes are open, but not by what stands in them', async ({ page }) => {
    const idea = card(page, 'idea', '[data-inbox]')
    await idea.getByRole('button', { name: 'Notes' }).click()
    // Filled in but not confirmed with Enter. The unfinished subtask must still be saved when the
    // card is carried off, as the last check shows.
    await idea.getByLabel('Add subtask').fill('Ask Ann')
    const target = await pointOf(page, today, 10.5)
    // A field and a link have uses of their own for a pressed mouse, so a drag that begins on them
    // must leave the card in the inbox. One that begins on the title moves it.
    for (const inside of [idea.getByLabel('Add subtask'), idea.getByRole('link')]) {
      await drag(page, inside, target)
      expect(await placeOf(page, 'idea')).toBe('unscheduled')
    }
    await drag(page, idea.getByText('idea'), target)
    await expect.poll(() => placeOf(page, 'idea')).toBe(`${today} 10:30`)
    expect(await scheduled(page)).toContainEqual(
      expect.objectContaining({ id: 'idea', subtasks: [expect.objectContaining({ title: 'Ask Ann' })] }),
    )
  })

  test("a card that is let go on an hour's line lands there", async ({ page }) => {
    // Counted from zero, so this is the row from 10:00 to 11:00.
    const hour = page.locator(':has(> .calendar-slot)').nth(10)
    const { x } = await middleOf(card(page, 'meeting'))
    const { y, height } = await middleOf(hour)
    // One pixel above the row's lower line. The time is rounded to the nearest step and not down,
    // so the card lands at 11:00 instead of 10:45.
    await drag(page, card(page, 'meeting'), { x, y: y + height / 2 - 1 })
    await expect.poll(() => placeOf(page, 'meeting')).toBe(`${today} 11:00`)
  })

  test.describe('in a wide window', () => {
    test.use({ viewport: { width: 1700, height: 900 } })
    test('a card of the week lands on the day that its details covered', async ({ page }) => {
      const cycler = page.getByRole('button', { name: /Current view/ })
      // The text is checked after each press, so the second one isn't sent before the view has
      // changed.
      for (const view of ['DAY', 'WEEK']) {
        await cycler.press('Enter')
        await expect(cycler).toHaveText(view)
      }
      const meeting = page.locator('.week-block[data-task-id="meeting"]')
      await meeting.click()
      // The target is the middle of the open details, measured while they still cover the next
      // day. They have to give way during the drag, or the day beneath would never get the card.
      await drag(page, meeting, await middleOf(page.locator('.z-popover.w-75')))
      await expect.poll(() => placeOf(page, 'meeting')).toMatch('2026-03-12 ')
    })
  })

  test('a card that is held still at the foot of the day lands in the hours that come up there', async ({ page }) => {
    const { x } = await middleOf(card(page, 'meeting'))
    // 20 px above the lower end of the window. The mouse rests there until the day has scrolled so
    // far that the line shows 20:00 or later.
    await drag(page, card(page, 'meeting'), { x, y: 880 }, async () => {
      await expect(page.locator('[data-drop-line^="2"]')).toBeVisible()
    })
    await expect.poll(() => placeOf(page, 'meeting')).toMatch(`${today} 2`)
  })

  test('a press that slips moves no card, also while the day still scrolls after an earlier drag', async ({ page }) => {
    await drag(page, card(page, 'idea', '[data-inbox]'), await pointOf(page, '2026-03-12', 10.5))
    // Measured after the first drag, which may have scrolled the day.
    const { x, y, height } = await middleOf(card(page, 'lunch'))
    // Distances count from a point halfway between the card's middle and its lower edge: 0 is the
    // press, 6 the slip.
    const moveTo = (distance: number) => page.mouse.move(x, y + height / 4 + distance, { steps: 3 })
    await moveTo(0)
    await page.mouse.down()
    // As if the wheel had only just been let go.
    await page.evaluate(() => document.addEventListener('dragstart', () => document.dispatchEvent(new Event('scroll'))))
    await moveTo(6)
    await page.mouse.up()
    await page.mouse.move(x, y)
    expect(await placeOf(page, 'lunch')).toBe(`${today} 12:00`)
  })

  test('undo after planning gives the inbox its task with priority and deadline', async ({ page }) => {
    // The deadline is compared with what was stored before, in whatever form the planner keeps it.
    const before = await inbox(page)
    await drag(page, card(page, 'idea', '[data-inbox]'), await pointOf(page, today, 10.5))
    await expect.poll(() => inbox(page)).toEqual([])
    await page.keyboard.press('Control+z')
    await expect
      .poll(() => inbox(page))
      .toEqual([expect.objectContaining({ priority: 2, deadline: before[0]?.deadline })])
    // The undo must also take the task out of the calendar, which leaves meeting and lunch.
    expect(await scheduled(page)).toHaveLength(2)
  })

  test('a pulled edge makes a task longer, in one step to undo', async ({ page }) => {
    // About half an hour in pixels at this zoom, so 60 minutes become 90. One undo leads straight
    // back to 60: lengths passed on the way are no steps of their own.
    await pull(page, card(page, 'meeting').locator('[data-resize-grip]'), 80)
    const meeting = async () => (await scheduled(page)).find(({ id }) => id === 'meeting')
    await expect.poll(meeting).toMatchObject({ startTime: '09:00', duration: 90 })
    await page.keyboard.press('Control+z')
    await expect.poll(meeting).toMatchObject({ duration: 60 })
  })

  test('zoomed in, the time under the pointer stays and the last hour can be reached', async ({ page }) => {
    const pointer = { x: 700, y: 500 }
    const hourUnderPointer = async () => {
      const { y, height } = await middleOf(page.locator(`[data-date-column="${today}"]`))
      // The share of the column above the pointer, as hours. With the top at -1000 and a height of
      // 3600 px, the pointer at 500 is at hour 10.
      return ((pointer.y - (y - height / 2)) / height) * 24
    }
    const before = await hourUnderPointer()
    await page.mouse.move(pointer.x, pointer.y)
    await page.keyboard.down('Control')
    // Five small turns add up to the same 250 as the single turn in the next test, and both end at
    // 150%.
    for (let step = 0; step < 5; step++) await page.mouse.wheel(0, -50)
    await page.keyboard.up('Control')
    await expect(page.getByText('150%')).toBeVisible()
    // One decimal allows a difference of less than 0.05 hours, which is three minutes.
    expect(await hourUnderPointer()).toBeCloseTo(before, 1)
    // Control is up again, so the wheel scrolls instead of zooming, and by more than the day can
    // go.
    await page.mouse.wheel(0, 9000)
    await expect(page.locator('.calendar-slot').last()).toBeInViewport({ ratio: 0.9 })
  })

  test('zoomed in, the menu of a card opens at its button', async ({ page }) => {
    // At 9:30 lunch overlaps the meeting, so its card has to share the column's width.
    await drag(page, card(page, 'lunch'), await pointOf(page, today, 9.5))
    await page.keyboard.down('Control')
    await page.mouse.wheel(0, -250)
    await page.keyboard.up('Control')
    await expect(page.getByText('150%')).toBeVisible()
    const button = card(page, 'lunch').getByRole('button', { name: 'Show actions' })
    await button.click()
    const [menu, opener] = [await middleOf(page.getByRole('menu')), await middleOf(button)]
    // Right edge against right edge, then the menu's top less a gap of 4 px against the button's
    // foot. A precision of -1 allows a difference of less than 5 px.
    expect(menu.x + menu.width / 2).toBeCloseTo(opener.x + opener.width / 2, -1)
    expect(menu.y - menu.height / 2 - 4).toBeCloseTo(opener.y + opener.height / 2, -1)
  })

  test('a first day window is set, and cleared for one day', async ({ page }) => {
    await page.getByRole('button', { name: 'Set day window…' }).click()
    await page.getByRole('button', { name: 'Starts: Set…' }).click()
    await page.getByRole('button', { name: 'OK' }).click()
    await page.getByRole('button', { name: 'Done' }).click()
    const markers = page.locator('[data-day-window-marker]')
    await expect(markers).toHaveCount(2)
    // Setting the start gave two markers. Clearing through the last one must leave the other.
    await markers.last().getByRole('button').click()
    await page.getByRole('button', { name: 'Clear for this day' }).click()
    await expect(markers).toHaveCount(1)
  })
})

// A narrower window has room for fewer days, so the target moves closer: two days ahead, tomorrow,
// today.
for (const [width, day] of [
  [1700, '2026-03-13'],
  [1300, '2026-03-12'],
  [900, today],
] as const) {
  test.describe(`in a window of ${width} px`, () => {
    test.use({ stored, viewport: { width, height: 900 } })

    test('each move is stored, and is one step to undo', async ({ page }) => {
      await page.goto('/?layout=classic')
      await page.getByRole('tab', { name: 'Inbox' }).click()
      await expect(card(page, 'meeting')).toBeInViewport()
      const place = () => placeOf(page, 'meeting')
      // Targets are functions because each move can shift the layout; they are measured just
      // before their drag. The moves form a chain, and each starts where the redo of the one
      // before left the task.
      const moves: [string, () => Promise<Point>][] = [
        [`${day} 10:30`, () => pointOf(page, day, 10.5)],
        [`${day} all day`, () => middleOf(page.locator(`[data-day-header="${day}"]`))],
        ['unscheduled', () => middleOf(page.locator('[data-inbox]'))],
        ['recycle-bin', () => middleOf(page.getByRole('button', { name: 'New Scheduled Task' }))],
      ]
      for (const [after, target] of moves) {
        const before = await place()
        // Not bound to a column, since the card also has to be picked up from the day's header and
        // from the inbox.
        await drag(page, page.locator('[data-task-id="meeting"]'), await target())
        await expect.poll(place).toBe(after)
        await page.keyboard.press('Control+z')
        await expect.poll(place).toBe(before)
        await page.keyboard.press('Control+Shift+z')
        await expect.poll(place).toBe(after)
      }
      await page.reload()
      await expect(card(page, 'lunch')).toBeVisible()
      expect(await place()).toBe('recycle-bin')
    })
  })
}

for (const [width, height] of [
  [390, 844],
  [744, 1133],
  [820, 1180],
  [1920, 970],
] as const) {
  test.describe(`in ${width} × ${height} px`, () => {
    test.use({ stored, viewport: { width, height } })

    test('the notice after a tick covers no button that is pressed next', async ({ page }) => {
      await page.goto('/?layout=classic')
      if (width < 721) await page.getByRole('button', { name: 'Timeline' }).click()
      await card(page, 'meeting').getByRole('button', { name: 'Mark complete' }).click()
      // Over the timeline, so that the wheel scrolls it away from its place and there is something
      // to refocus.
      await page.mouse.move(width * 0.7, height / 2)
      await page.mouse.wheel(0, 1500)
      const panel = width < 721 ? [] : ['Daily Summary', 'Weekly Review', 'Hide actions']
      for (const name of ['Refocus timeline', ...panel]) {
        // So it stays.
        await page.getByText('Task completed').hover()
        // A trial makes the checks of a click, among them that nothing else would catch it, but
        // doesn't press. So a notice on top fails the test, and no dialog opens in the way of the
        // next button.
        await page.getByRole('button', { name }).click({ trial: true })
      }
    })
  })
}

/** White on the colours of markers; what is done or belongs to another month is pale. */
const fixedColours = [
  '.opacity-50',
  '[data-day-window-marker]',
  '[data-routine]',
  '[data-in-month=false]',
  '[data-sched-task]:has(.line-through)',
].join()

for (const [screen, use, views] of [
  ['desk', { viewport: { width: 1700, height: 950 } }, 'MULTI DAY WEEK MONTH SCHED'],
  ['phone', phone, 'GRID LIST MONTH SCHED'],
] as const) {
  for (const look of ['light', 'dark']) {
    test.describe(`on a ${look} ${screen}`, () => {
      test.use({ ...use, stored: { ...guest, ...crowdedPlan, 'dar-adarave-darkmode': String(look === 'dark') } })

      test('Enter leads through the views, and nothing bars the way in any', async ({ page }) => {
        test.slow()
        await page.goto('/?layout=classic')
        if (screen === 'phone') await page.getByRole('button', { name: 'Timeline' }).click()
        await expect(card(page, 'Design review')).toBeVisible()
        // The button's name differs between the screens and may change with the view, so the
        // pattern covers both wordings.
        const cycler = page.getByRole('button', { name: /Current view|Switch to \w+ view/ })
        // Focus leaves the button and comes back by Tab, as it would for somebody at the keyboard.
        // If it came back elsewhere, the Enter below would miss the button and the next view's
        // name would not appear.
        await cycler.press('Shift+Tab')
        await page.keyboard.press('Tab')
        // The order in the string is the order in which Enter must lead through the views.
        for (const view of views.split(' ')) {
          await expect(cycler).toHaveText(view)
          // The list has tests of its own.
          if (view !== 'LIST') await expectAccessible(page, fixedColours)
          await page.keyboard.press('Enter')
        }
      })
    })
  }
}

for (const [device, viewport] of Object.entries({
  'tablet held across': { width: 1100, height: 800 },
  'tablet held upright': { width: 800, height: 1100 },
  phone: phone.viewport,
})) {
  test.describe(`on a ${device}`, () => {
    // Day 3 is Wednesday, which 2026-03-11 is, so the frame stands in today's column.
    const frame = { id: 'f', label: 'Calls', start: '10:30', end: '11:30', days: [3], color: '', enabled: true }
    // The viewport comes after the phone's settings and replaces theirs.
    test.use({ ...phone, viewport, stored: { ...stored, 'dar-adarave-gtd-frames': JSON.stringify([frame]) } })

    test('a finger pulls a task, carries it to the whole day, back and into the trash, and scrolls over edges', async ({
      page,
    }) => {
      await page.goto('/?layout=classic')
      if (device === 'phone') await page.getByRole('button', { name: 'Timeline' }).tap()
      // Without a column, as the card also moves to the whole day; the handle tells it from other
      // places that show the task.
      const meeting = page.locator('[data-task-id="meeting"]').filter({ has: page.locator('[data-drag-handle]') })
      await expect(meeting).toBeInViewport()
      const finger = await touch(page)
      // With no rest the finger moves at once, which should scroll. A rest runs on the page's
      // clock, so a hold is recognised without real waiting.
      async function stroke(from: Locator, distance: number, restMs = 0) {
        const { x, y } = await middleOf(from)
        await finger.down(x, y)
        await page.clock.runFor(restMs)
        await finger.move({ x, y }, { x, y: y + distance })
        await finger.up()
      }
      async function carryTo(target: () => Promise<Point>) {
        const grip = await middleOf(meeting.locator('[data-drag-handle]'))
        await finger.down(grip.x, grip.y)
        // The trash appears once the card is lifted. Waiting for it proves that the hold took
        // effect, and only then can the trash be measured as a target.
        await expect(page.locator('[data-trash-target]')).toBeVisible()
        const to = await target()
        // In one move, so that the day doesn't scroll on the way.
        await finger.move({ x: to.x, y: to.y - 1 }, to)
        await finger.up()
      }
      const place = () => placeOf(page, 'meeting')

      // After a rest of 400 ms the edge is held: 80 px up takes about half an hour off the 60
      // minutes.
      await stroke(meeting.locator('[data-resize-grip]'), -80, 400)
      await expect.poll(() => scheduled(page)).toContainEqual(expect.objectContaining({ id: 'meeting', duration: 30 }))
      await carryTo(() => middleOf(page.locator(`[data-day-header="${today}"]`)))
      await expect.poll(place).toBe(`${today} all day`)
      await carryTo(() => pointOf(page, today, 10))
      await expect.poll(place).toBe(`${today} 10:00`)
      await carryTo(() => middleOf(page.locator('[data-trash-target]')))
      await expect.poll(place).toBe('recycle-bin')

      const edge = page.locator('[data-frame-edge="top"]')
      const before = await middleOf(edge)
      await stroke(edge, -100)
      // Lunch has its middle at 12:30, two hours or roughly 320 px below the frame's edge at
      // 10:30. Less than 300 px means that the day has scrolled.
      await expect.poll(async () => (await middleOf(card(page, 'lunch'))).y).toBeLessThan(before.y + 300)
      // The stroke must not have changed the frame for this day either, which would be kept as an
      // exception.
      expect(await readList(page, 'gtd-frames')).toEqual([
        expect.not.objectContaining({ exceptions: expect.anything() }),
      ])
    })

    test('a stroke from the edge of a card scrolls the day, and leaves the length', async ({ page }) => {
      await page.goto('/?layout=classic')
      if (device === 'phone') await page.getByRole('button', { name: 'Timeline' }).tap()
      const before = await middleOf(card(page, 'lunch'))
      const { x, y } = await middleOf(page.locator('[data-task-id="meeting"] [data-resize-grip]'))
      const finger = await touch(page)
      await finger.down(x, y)
      // No time passes on the page's clock between touch and stroke, so this is no hold. The same
      // stroke after a rest would shorten the task.
      await finger.move({ x, y }, { x, y: y - 100 })
      await finger.up()
      // Half of the stroke's 100 px is enough to tell a scroll from a day that stood still.
      await expect.poll(async () => (await middleOf(card(page, 'lunch'))).y).toBeLessThan(before.y - 50)
      expect(await scheduled(page)).toContainEqual(expect.objectContaining({ id: 'meeting', duration: 60 }))
    })

    test('the running task is put off by a quarter of an hour, however long the finger stays', async ({ page }) => {
      await page.goto('/?layout=classic')
      if (device === 'phone') await page.getByRole('button', { name: 'Timeline' }).tap()
      const grip = await middleOf(page.locator('[data-task-id="meeting"] [data-drag-handle]'))
      const { height } = await middleOf(card(page, 'meeting'))
      const finger = await touch(page)
      await finger.down(grip.x, grip.y)
      await expect(page.locator('[data-trash-target]')).toBeVisible()
      // The card is an hour high, so a quarter of its height is 15 minutes.
      await finger.move(grip, { x: grip.x, y: grip.y + height / 4 })
      // The finger stays where it is for a while. The card must not creep on beyond 09:15 in that
      // time.
      await page.clock.runFor(1200)
      await finger.up()
      await expect.poll(() => placeOf(page, 'meeting')).toBe(`${today} 09:15`)
    })

    test('a card that is carried straight down goes on to the evening', async ({ page }) => {
      await page.goto('/?layout=classic')
      if (device === 'phone') await page.getByRole('button', { name: 'Timeline' }).tap()
      const grip = await middleOf(page.locator('[data-task-id="meeting"] [data-drag-handle]'))
      const finger = await touch(page)
      await finger.down(grip.x, grip.y)
      await expect(page.locator('[data-trash-target]')).toBeVisible()
      // Above a phone's tab bar.
      await finger.move(grip, { x: grip.x, y: viewport.height - (device === 'phone' ? 90 : 30) })
      // The finger lies still near the foot while the day scrolls beneath it, and it isn't lifted
      // before the line shows 20:00 or later.
      await expect(page.locator('[data-drop-line^="2"]')).toBeVisible()
      await finger.up()
      await expect.poll(() => placeOf(page, 'meeting')).toMatch(`${today} 2`)
    })
  })
}

test.describe('late in the evening', () => {
  const tasks = [task('film', { date: today, startTime: '22:30' })]
  test.use({
    ...phone,
    stored: { ...guest, 'dar-adarave-tasks': JSON.stringify(tasks) },
    now: `${today}T21:30:00+01:00`,
  })

  test('a finger pulls an edge past midnight, where it is gone, and then scrolls the day', async ({ page }) => {
    await page.goto('/?layout=classic')
    await page.getByRole('button', { name: 'Timeline' }).tap()
    const { x, y } = await middleOf(card(page, 'film').locator('[data-resize-grip]'))
    const finger = await touch(page)
    await finger.down(x, y)
    await page.clock.runFor(400)
    // The film ends at 23:30. An hour more takes its end to 00:30, below the foot of today's
    // column.
    await finger.move({ x, y }, { x, y: y + 170 })
    await finger.up()
    await expect.poll(() => scheduled(page)).toContainEqual(expect.objectContaining({ duration: 120 }))

    const before = await middleOf(card(page, 'film'))
    // The pull must be over by now: a new touch that moves 200 px down scrolls the day, and the
    // card goes down with it.
    await finger.down(x, 300)
    await finger.move({ x, y: 300 }, { x, y: 500 })
    await finger.up()
    await expect.poll(async () => (await middleOf(card(page, 'film'))).y).toBeGreaterThan(before.y + 100)
  })
})

test.describe('with a finger', () => {
  test.use({ stored, viewport: { width: 1024, height: 768 }, isMobile: true, hasTouch: true })
  test.beforeEach(async ({ page }) => {
    await page.goto('/?layout=classic')
    await expect(card(page, 'meeting')).toBeInViewport()
  })

  test('a held grip carries a task to another day and hour; broken off, it stays and the page scrolls', async ({
    page,
  }) => {
    const finger = await touch(page)
    const meeting = async () => (await scheduled(page)).find(({ id }) => id === 'meeting')
    const line = page.locator('[data-date-column="2026-03-12"] [data-drop-line]')
    // Ends with the finger still down and gives back the time that the line shows. The caller
    // decides whether to break off or let go.
    async function carry() {
      const grip = await middleOf(card(page, 'meeting').locator('[data-drag-handle]'))
      await finger.down(grip.x, grip.y)
      await page.clock.runFor(600)
      await finger.move(grip, { x: 870, y: 420 })
      return line.getAttribute('data-drop-line')
    }

    await carry()
    await finger.cancel()
    await expect(line).toHaveCount(0)
    expect(await meeting()).toMatchObject({ date: today, startTime: '09:00' })

    // The card must land at the time that the line showed, whatever the layout makes of this
    // point.
    const startTime = await carry()
    await finger.up()
    await expect.poll(meeting).toMatchObject({ date: '2026-03-12', startTime })

    const column = page.locator(`[data-date-column="${today}"]`)
    const before = await middleOf(column)
    // After a drop, a plain stroke has to scroll the page again.
    await finger.down(500, 600)
    await finger.move({ x: 500, y: 600 }, { x: 500, y: 400 })
    await finger.up()
    await expect.poll(async () => (await middleOf(column)).y).toBeLessThan(before.y)
  })

  test('two fingers pull no edge, though one of them rests on it', async ({ page }) => {
    const edge = await middleOf(card(page, 'meeting').locator('[data-resize-grip]'))
    const finger = await touch(page)
    await finger.down(edge.x, edge.y)
    // The second finger joins before the hold has lasted long enough, so the rest and the stroke
    // that follow would otherwise shorten the task.
    await finger.join(edge, { x: edge.x, y: edge.y + 60 })
    await page.clock.runFor(500)
    await finger.move(edge, { x: edge.x, y: edge.y - 80 })
    await finger.up()
    expect((await scheduled(page)).find(({ id }) => id === 'meeting')).toMatchObject({ duration: 60 })
  })

  test('a swipe puts a task into the inbox', async ({ page }) => {
    const finger = await touch(page)
    const block = await middleOf(card(page, 'meeting'))
    const start = { x: block.x - 60, y: block.y }
    await finger.down(start.x, start.y)
    await finger.move(start, { x: start.x + 250, y: start.y })
    // The card announces its new place while the finger is still down; the task moves when it is
    // lifted.
    await expect(card(page, 'meeting').getByText('Inbox')).toBeVisible()
    await finger.up()
    await expect.poll(() => inbox(page)).toContainEqual(expect.objectContaining({ id: 'meeting' }))
  })
})
