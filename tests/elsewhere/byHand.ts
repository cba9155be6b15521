/*
 * Tests dragging and a change of tabs in a browser with a real window, on a screen of its own that
 * nobody sees. The launch options start that screen and put its DISPLAY into the browser's
 * environment; the hand takes the same environment from there, so that xdotool reaches the same
 * window. A drag goes in a fixed order: carry, moveTo, letGo. What came of it is polled from the
 * stored data, as the page handles the input in its own time.
 */
import { execFileSync } from 'node:child_process'
import { setTimeout as wait } from 'node:timers/promises'
import type { Locator, Page } from '@playwright/test'
import { test as base, expect, readStored, wholeBrowser } from '../fixture'
import { middleOf, type Point } from '../gestures'
import { openClassic, storedTask, tasksToEdit, today } from '../tasksToEdit'
import { startScreen } from './browsers'

// In a window, by the system's mouse and keys: a page that is steered hears of moves that a hand never makes, and keeps the
// focus whatever lies above it.

interface Hand {
  /** Lifts a card, and answers once the browser drags it. */
  carry(card: Locator): Promise<void>
  /**
   * Takes a place as the page measures it, from the corner of the viewport.
   */
  moveTo(place: Point): Promise<void>
  letGo(): Promise<void>
  press(target: Locator): Promise<void>
  key(name: string): void
  type(text: string): void
}

const test = base.extend<{ hand: Hand }>({
  launchOptions: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
    async ({}, use) => {
      // One screen serves a whole worker. What follows use runs at the worker's end, so the screen
      // outlasts the tests that need it.
      const { DISPLAY, close } = await startScreen()
      const { args = [], ...options } = wholeBrowser.launchOptions
      // Else the window can open on the desktop of whoever runs the tests.
      await use({
        ...options,
        args: [...args, '--ozone-platform=x11', '--window-size=1280,900'],
        env: { ...process.env, DISPLAY },
      })
      close()
    },
    { scope: 'worker' },
  ],
  hand: async ({ page, launchOptions: { env } }, use) => {
    // Blocks until xdotool has ended, and throws if it fails, so actions can't overtake each
    // other. Numbers become strings, which is what the call accepts.
    const act = (...words: (string | number)[]) => execFileSync('xdotool', words.map(String), { env })
    // Turns a place in the page into one on the screen. With the window at 0, 0 and 85 pixels of
    // bars, the point 200, 300 becomes 200, 385.
    const moveTo = async ({ x, y }: Point) => {
      // Below the browser's own bars.
      const [left, top] = await page.evaluate(() => [screenX, screenY + outerHeight - innerHeight])
      act('mousemove', Math.round(left + x), Math.round(top + y))
    }
    await use({
      moveTo,
      async carry(card) {
        const { x, y } = await middleOf(card)
        await moveTo({ x, y })
        act('mousedown', 1)
        let isCarried = false
        // Not awaited here: it resolves through the moves made below, so waiting for it now would
        // never end.
        const drag = page.evaluate(
          () => new Promise(heard => document.addEventListener('dragover', () => heard(null), { once: true })),
        )
        drag.then(() => {
          isCarried = true
        })
        // Moves are lost until then.
        for (let distance = 30; !isCarried; distance = 70 - distance) {
          // The distance swaps between 30 and 40, since a pointer sent to the place where it
          // already is makes no move.
          await moveTo({ x: x + distance, y })
          await wait(50)
        }
      },
      async letGo() {
        // Sooner than the browser repeats the last move by itself.
        await wait(100)
        act('mouseup', 1)
      },
      async press(target) {
        await moveTo(await middleOf(target))
        act('click', 1)
      },
      key: name => act('key', name),
      type: text => act('type', '--delay', 20, text),
    })
  },
})
// Without a set viewport the page has the size of the real window, which the sums of moveTo rely
// on.
test.use({ headless: false, viewport: null, stored: tasksToEdit })

const block = (page: Page, title: string) => page.locator('[data-date-column] [data-task-id]', { hasText: title })

test('a card is let go on the bin', async ({ page, hand }) => {
  await openClassic(page)
  await hand.carry(block(page, 'Call the plumber'))
  await hand.moveTo(await middleOf(page.locator('[data-trash-target]')))
  await hand.letGo()
  await expect.poll(() => readStored(page, 'dar-adarave-recycle-bin')).toMatchObject([{ title: 'Call the plumber' }])
})

test('a card is let go in hours that come up while the day scrolls', async ({ page, hand }) => {
  await openClassic(page)
  const card = block(page, 'Call the plumber')
  const { x } = await middleOf(card)
  await hand.carry(card)
  // Held 20 pixels above the lower edge, the card makes the day scroll.
  await hand.moveTo({ x, y: (await page.evaluate(() => innerHeight)) - 20 })
  // The selectors are joined by commas, so a line of any of these hours will do. Letting go
  // earlier could drop the card on an hour that was in view from the start.
  await page.locator([17, 18, 19, 20, 21].map(hour => `[data-drop-line^="${hour}"]`).join()).waitFor()
  await hand.letGo()
  await expect
    .poll(() => storedTask(page, 'Call the plumber'))
    .toMatchObject({ date: today, startTime: expect.stringMatching(/^(1[789]|2)/) })
})

test('a task of the inbox is let go on a day, and then on the next one', async ({ page, hand }) => {
  await openClassic(page)
  await page.getByRole('tab', { name: 'Inbox' }).click()
  let card = page.locator('[data-inbox] [data-task-id]', { hasText: 'Repair the bicycle' })
  for (const date of [today, '2026-03-12']) {
    const { x } = await middleOf(page.locator(`[data-date-column="${date}"]`))
    await hand.carry(card)
    await hand.moveTo({ x, y: 500 })
    await hand.letGo()
    await expect.poll(() => storedTask(page, 'Repair the bicycle')).toMatchObject({ date })
    // After the first drop the card is no longer in the inbox, so the second round has to pick it
    // up from the day.
    card = block(page, 'Repair the bicycle')
  }
})

test('half a subtask goes on after a look into another tab', async ({ page, hand }) => {
  await openClassic(page)
  const session = await page.context().newCDPSession(page)
  // Playwright lets a page believe that it has the focus all the time. With that off, hasFocus
  // follows the real window and the tab in front.
  await session.send('Emulation.setFocusEmulationEnabled', { enabled: false })
  const hasFocus = () => page.evaluate('document.hasFocus()')
  await hand.press(block(page, 'Call the plumber').getByRole('button', { name: 'Notes' }))
  await hand.press(page.getByLabel('Add subtask'))
  await expect.poll(hasFocus).toBe(true)
  hand.type('Ask for the ')
  await expect(page.getByLabel('Add subtask')).toHaveValue('Ask for the ')
  hand.key('ctrl+t')
  await expect.poll(hasFocus).toBe(false)
  hand.key('ctrl+w')
  await expect.poll(hasFocus).toBe(true)
  // Nothing is pressed again before this: the focus has to come back to the field by itself, with
  // the first half still in it.
  hand.type('number\n')
  await expect
    .poll(() => storedTask(page, 'Call the plumber'))
    .toMatchObject({ subtasks: [{ title: 'Ask for the number' }] })
})
