import { expect, type Locator, type Page } from '@playwright/test'

export interface Point {
  x: number
  y: number
}

/** The middle of something, and how large it is. */
export async function middleOf(locator: Locator) {
  const box = await locator.boundingBox()
  if (!box) throw new Error('it is not on the screen')
  return { ...box, x: box.x + box.width / 2, y: box.y + box.height / 2 }
}

/** Presses the first button whose name holds this. */
export const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click()

/** Of the phone's tab bar. */
export const openTab = (page: Page, name: string) => page.getByRole('navigation').getByRole('button', { name }).click()

/**
 * The field then gets a "blur", though it stays the active element. Pages of tests all have the focus, but for this, which
 * needs `wholeBrowser`.
 */
export async function visitOtherWindow(page: Page, meanwhile = async (_other: Page) => {}) {
  const session = await page.context().newCDPSession(page)
  await session.send('Emulation.setFocusEmulationEnabled', { enabled: false })
  await page.bringToFront()
  const other = await page.context().newPage()
  await other.bringToFront()
  await expect.poll(() => page.evaluate('document.hasFocus()')).toBe(false)
  await meanwhile(other)
  await other.close()
  await page.bringToFront()
}

/** A browser's keyboard of this height covers the foot of the window. */
export const setKeyboard = (page: Page, height: number) =>
  page.evaluate(height => {
    Object.defineProperty(visualViewport, 'height', { value: innerHeight - height, configurable: true })
    visualViewport?.dispatchEvent(new Event('resize'))
  }, height)

/** Drags with the mouse. `beforeDrop` runs while the button is still held. */
export async function drag(page: Page, from: Locator, to: Point, beforeDrop = async () => {}) {
  const start = await middleOf(from)
  await page.mouse.move(start.x, start.y)
  await page.mouse.down()
  await page.mouse.move(start.x + 20, start.y + 5, { steps: 2 })
  await page.mouse.move(to.x, to.y, { steps: 5 })
  await beforeDrop()
  await page.mouse.up()
}

/** Holds the mouse button down for the length of a pull. */
export async function pull(page: Page, edge: Locator, distance: number) {
  const { x, y } = await middleOf(edge)
  await page.mouse.move(x, y)
  await page.mouse.down()
  await page.mouse.move(x, y + distance, { steps: 8 })
  await page.mouse.up()
}

/** A finger, as raw touch events. */
export async function touch(page: Page) {
  const session = await page.context().newCDPSession(page)
  const send = (type: 'touchStart' | 'touchMove' | 'touchEnd' | 'touchCancel', touchPoints: Point[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints })
  return {
    down: (x: number, y: number) => send('touchStart', [{ x, y }]),
    /** Smaller first moves are not reported. */
    async move(from: Point, to: Point) {
      const steps = Math.ceil(Math.hypot(to.x - from.x, to.y - from.y) / 25)
      for (let step = 1; step <= steps; step++) {
        const share = step / steps
        await send('touchMove', [{ x: from.x + (to.x - from.x) * share, y: from.y + (to.y - from.y) * share }])
      }
    },
    /** A second finger comes down beside the first. */
    join: (first: Point, second: Point) => send('touchStart', [first, second]),
    up: () => send('touchEnd', []),
    cancel: () => send('touchCancel', []),
  }
}
