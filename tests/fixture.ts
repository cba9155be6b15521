import type { AddressInfo } from 'node:net'
import { type BrowserContext, test as base, expect, type Page } from '@playwright/test'
import axe, { type AxeResults, type ElementContext, type RunOptions } from 'axe-core'
import config from '../playwright.config'
import { startServer } from '../server/server'

export { expect }

/** The local store of somebody who uses the planner without an account and has seen its introduction. */
export const guest: Record<string, string> = {
  'hush-planner-local-guest': 'true',
  'hush-profile': JSON.stringify({
    nickname: '我的空间',
    handle: 'my-planner',
    avatar: '',
    quote: '把事情做小，日子会变亮。',
    interests: [],
    onboarded: true,
  }),
}

/** What a planner holds in which nothing is to be seen, and which yet welcomes nobody: a task that was done long ago. */
export const longDone: Record<string, string> = {
  'dar-adarave-tasks': JSON.stringify([
    { id: 'long-done', title: 'Buy a calendar', date: '2024-01-08', startTime: '10:00', duration: 30, completed: true },
  ]),
  welcomeDismissed: 'true',
}

/** For `test.use(phone)`. */
export const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true }

const { launchOptions } = config.use ?? {}
/**
 * For `test.use(wholeBrowser)`. Most tests run in a Chromium without windows, which has no microphone and no recogniser,
 * keeps no notifications of a worker, and takes the focus from no page.
 */
export const wholeBrowser = {
  launchOptions: { ...launchOptions, executablePath: process.env.WHOLE_CHROMIUM || launchOptions?.executablePath },
}

/**
 * Fills the local store of a new browser as the planner at this address first opens. What the planner then changes or
 * erases stays so.
 */
export const startWith = (context: BrowserContext, stored: Record<string, string>, address: string | undefined) =>
  context.addInitScript(
    ({ home, texts }) => {
      // This runs at each load, in each window and frame. The planner itself has no cookies.
      if (location.origin !== home || document.cookie.includes('filled')) return
      // biome-ignore lint/suspicious/noDocumentCookie: nothing else outlasts an erased store
      document.cookie = 'filled=yes; path=/'
      for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text)
    },
    { home: address, texts: stored },
  )

interface Start {
  /** What the local store holds before the page first opens. */
  stored: Record<string, string>
  /** The moment at which the page opens; its clock runs on from there, or as `page.clock` says. */
  now: string
}

export const test = base.extend<Start, { address: string }>({
  stored: [guest, { option: true }],
  now: ['2026-03-11T09:30:00+01:00', { option: true }],
  // Most tests open the page once: keeping all its files on the device would only slow them down.
  serviceWorkers: 'block',

  address: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
    async ({}, use) => {
      const server = await startServer('dist', 0)
      await use(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
      server.close()
    },
    { scope: 'worker' },
  ],
  baseURL: ({ address }, use) => use(address),

  context: async ({ context, baseURL, stored, now, serviceWorkers }, use) => {
    await startWith(context, stored, baseURL)
    // Playwright only blocks the registration, which then answers as no browser does.
    if (serviceWorkers === 'block') await context.addInitScript('delete Navigator.prototype.serviceWorker')
    const errors: Error[] = []
    context.on('weberror', error => errors.push(error.error()))
    // A clock that a test has paused makes a double press of all that come at one place.
    await context.clock.install({ time: now })
    await use(context)
    expect(errors, 'errors that nothing in the page caught').toEqual([])
  },
})

type Bridges = Record<string, Record<string, unknown>>

/**
 * Puts plain objects on the window as the program's shells do, before the page opens. Answers the list of all calls of
 * their functions: `["TolvaneNative.shareFile", "name", "text"]`. The function runs in the page and sees nothing of the
 * test around it.
 */
export async function installBridges(page: Page, makeBridges: () => Bridges): Promise<unknown[][]> {
  const calls: unknown[][] = []
  await page.exposeFunction('recordBridgeCall', (call: string) => calls.push(JSON.parse(call)))
  await page.addInitScript(`{
    const recorded = (path, value) => {
      if (typeof value === 'function') {
        return (...values) => {
          recordBridgeCall(JSON.stringify([path, ...values]))
          return value(...values)
        }
      }
      if (value?.constructor !== Object) return value
      return Object.fromEntries(Object.entries(value).map(([name, part]) => [name, recorded(path + '.' + name, part)]))
    }
    for (const [name, bridge] of Object.entries((${makeBridges})())) window[name] = recorded(name, bridge)
  }`)
  return calls
}

/** Opens the planner with what the local store then holds, also after a reload. */
export async function openWith(page: Page, stored: Record<string, string>, address = '/') {
  await page.addInitScript(texts => {
    for (const [key, text] of Object.entries(texts)) localStorage.setItem(key, text)
  }, stored)
  await page.goto(address)
}

/** What the local store holds under a key; null for nothing. */
export const readStored = (page: Page, key: string) =>
  page.evaluate(name => JSON.parse(localStorage.getItem(name) ?? 'null'), key)

/** How many steps Back can take within the page. */
export const expectStepsBack = (page: Page, steps: number) =>
  expect.poll(() => page.evaluate('navigation.currentEntry.index')).toBe(steps)

/**
 * Fails with each barrier that the page as it stands puts before somebody. `fixedColours` selects what is meant to be
 * as it is, whatever its contrast: a dimmed row, a marker.
 */
export async function expectAccessible(page: Page, fixedColours?: string): Promise<void> {
  await page.evaluate(axe.source)
  const find = (where: ElementContext, options: RunOptions) => {
    // To describe all that is in order, and to carry it out of the page, takes longer than the search.
    const values = JSON.stringify([where, { ...options, resultTypes: ['violations'] }])
    return page.evaluate<AxeResults['violations']>(`axe.run(...${values}).then(found => found.violations)`)
  }
  const violations = [
    // The page fixes its zoom on purpose.
    ...(await find(
      { exclude: [] },
      { rules: { 'meta-viewport': { enabled: false }, 'color-contrast': { enabled: false } } },
    )),
    ...(await find({ exclude: fixedColours ?? [] }, { runOnly: ['color-contrast'] })),
  ]
  expect(violations.map(({ help, nodes }) => [help, ...nodes.map(node => node.html)])).toEqual([])
}
