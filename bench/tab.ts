import type { Browser, Locator } from '@playwright/test'
import { middleOf } from '../tests/gestures'
import type { Yardstick } from './yardstick'

/** What every row works with. */
export interface Bench {
  browser: Browser
  /** Where the built page is served. */
  origin: string
  /** The script of `page/probe.ts`. */
  probe: string
  yardstick: Yardstick
}

const screens = {
  desk: { viewport: { width: 1700, height: 950 } },
  phone: { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true },
}
export type Screen = keyof typeof screens

/** A finger does not come up in the frame in which it went down. */
const keyHeldMs = 30

export type Tab = Awaited<ReturnType<typeof openTab>>

/** Runs in the page, before the planner does. */
const storeDos = (dos: string) =>
  new Promise<void>((resolve, reject) => {
    const opening = indexedDB.open('tolvane-ruza', 1)
    opening.onerror = reject
    opening.onupgradeneeded = () => opening.result.createObjectStore('kv').put(JSON.parse(dos), 'records')
    opening.onsuccess = () => resolve(opening.result.close())
  })

/** A browser of its own with this local store, and the ways to use it step by step. */
export async function openTab(
  { browser, origin, probe }: Bench,
  stored: Record<string, string>,
  dos: object[] = [],
  screen: Screen = 'desk',
) {
  const context = await browser.newContext({
    ...screens[screen],
    baseURL: origin,
    locale: 'en-GB',
    timezoneId: 'Europe/Berlin',
    reducedMotion: 'reduce',
  })
  await context.addInitScript(probe)
  const page = await context.newPage()
  const session = await context.newCDPSession(page)
  // Not as the context's `storageState`: that closes its page before the browser has taken in so much.
  await page.goto('/storage-bridge.html')
  await page.evaluate(texts => {
    for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text)
  }, stored)
  await page.evaluate(storeDos, JSON.stringify(dos))

  /** Lighter than Playwright's own way, which would be measured along. */
  async function run<T>(expression: string): Promise<T> {
    const answer = await session.send('Runtime.evaluate', { expression, awaitPromise: true, returnByValue: true })
    if (answer.exceptionDetails) throw new Error(answer.exceptionDetails.exception?.description)
    return answer.result.value
  }

  /** A step without a name is waited for, but not measured. */
  async function step(name: string, act: () => Promise<unknown>) {
    await run(`probe.begin(${JSON.stringify(name)})`)
    await act()
    await run('probe.settle()')
  }

  const press = (name: string, key: string) => step(name, () => page.keyboard.press(key, { delay: keyHeldMs }))
  return {
    page,
    run,
    step,
    press,
    async type(name: string, text: string) {
      for (const key of text) await press(name, key)
    },
    async click(name: string, target: Locator) {
      const { x, y } = await middleOf(target)
      await step('', () => page.mouse.move(x, y))
      await step(name, () => page.mouse.click(x, y, { delay: keyHeldMs }))
    },
    /** Only for so long: a slowed page keeps a processor busy even while it waits. */
    async slowed<T>(rate: number, act: () => Promise<T>) {
      await session.send('Emulation.setCPUThrottlingRate', { rate })
      const result = await act()
      await session.send('Emulation.setCPUThrottlingRate', { rate: 1 })
      return result
    },
    async heapMegabytes() {
      await session.send('HeapProfiler.collectGarbage')
      const { usedSize } = await session.send('Runtime.getHeapUsage')
      return usedSize / 2 ** 20
    },
    close: () => context.close(),
  }
}

/** Runs a script in the page, and waits until that has stored another text under the key. */
export const runUntilStored = (tab: Tab, key: string, script: string) =>
  tab.run(`new Promise(resolve => {
    const before = localStorage['${key}']
    ${script}
    const timer = setInterval(() => {
      if (localStorage['${key}'] === before) return
      clearInterval(timer)
      resolve()
    }, 100)
  })`)
