import { writeFileSync } from 'node:fs'
import { test as base, expect, guest, longDone } from '../fixture'
import { type Browser, type Hardware, type Key, startFirefox, startWebKit, type Tab } from './browsers'

export { expect }

const noteErrors = `(() => {
  const { error } = console
  window.errors = []
  console.error = (...values) => {
    errors.push(values.join(' '))
    error(...values)
  }
  addEventListener('error', event => errors.push(event.message))
  addEventListener('unhandledrejection', event => errors.push(String(event.reason)))
})()`

interface Elsewhere {
  startBrowser(hardware: Hardware): Promise<Browser>
  elsewhere: Browser
}

interface Road {
  /** Its addresses are those within the planner. */
  openTab(browser: Browser, planner?: string): Promise<Tab>
  tab: Tab
}

/** One road is one thing that people do every day, in a browser that is not Chromium: the project names it. */
export const test = base.extend<Road, Elsewhere>({
  stored: { ...guest, ...longDone },
  startBrowser: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
    async ({}, use, { project, parallelIndex }) => {
      const browsers: Browser[] = []
      await use(async hardware => {
        const port = 4479 + 10 * parallelIndex + browsers.length
        const browser = await (project.name === 'WebKit' ? startWebKit(hardware, port) : startFirefox(hardware))
        browsers.push(browser)
        return browser
      })
      for (const browser of browsers) await browser.close()
    },
    { scope: 'worker', timeout: 60_000 },
  ],
  elsewhere: [({ startBrowser }, use) => startBrowser({ microphone: 'given' }).then(use), { scope: 'worker' }],

  openTab: async ({ address, stored }, use, testInfo) => {
    const tabs: Tab[] = []
    await use(async (browser, planner = address) => {
      const tab = await browser.newTab()
      tabs.push(tab)
      await tab.open(`${planner}/storage-bridge.html`)
      await tab.read(`Object.assign(localStorage, ${JSON.stringify(stored)}) && null`)
      return {
        ...tab,
        async open(path) {
          await tab.open(planner + path)
          await tab.read(noteErrors)
        },
      }
    })
    for (const [index, tab] of tabs.entries())
      if (testInfo.status !== testInfo.expectedStatus)
        writeFileSync(testInfo.outputPath(`tab-${index + 1}.png`), await tab.picture())
    const errors = await Promise.all(tabs.map(tab => tab.read('window.errors ?? []')))
    for (const tab of tabs) await tab.close()
    expect(errors.flat(), 'errors in the console').toEqual([])
  },
  tab: ({ openTab, elsewhere }, use) => openTab(elsewhere).then(use),
})

/** Waits until the expression is true in the page. */
export const see = (tab: Tab, expression: string) =>
  expect.poll(() => tab.read(`Boolean(${expression})`), { message: expression }).toBe(true)

export const seeText = (tab: Tab, text: string) => see(tab, `document.body.innerText.includes(${JSON.stringify(text)})`)

/** Waits for a field that has the focus, and types into it. */
export async function typeIntoDialog(tab: Tab, text: string) {
  await see(tab, `document.activeElement.matches('[role=dialog] :is(input, textarea)')`)
  await tab.type(text)
}

const nameOf = `(control =>
  document.getElementById(control.getAttribute('aria-labelledby'))?.innerText ??
  control.getAttribute('aria-label') ?? control.labels?.[0]?.innerText ?? control.innerText)`

/** Presses the first control whose name begins so: of an open dialog, or of the card on which `title` stands. */
export async function press(tab: Tab, name: string, title = '') {
  const place = title && `control.closest('[data-task-id]')?.innerText.includes(${JSON.stringify(title)}) && `
  const control = `[...([...document.querySelectorAll('[role=dialog]')].at(-1) ?? document).querySelectorAll('button, input, textarea')].find(control =>
    ${place} control.offsetWidth > 0 && ${nameOf}(control).trim().replace(/\\s+/g, ' ').startsWith(${JSON.stringify(name)}))`
  await see(tab, control)
  await tab.read(`${control}.scrollIntoView({ block: 'center' })`)
  const middle = '(box => [box.x + box.width / 2, box.y + box.height / 2])'
  const [x, y] = (await tab.read(`${middle}(${control}.getBoundingClientRect())`)) as [number, number]
  await tab.click(x, y)
}

/** Presses a field and types in place of what it holds. */
export async function fill(tab: Tab, name: string, text: string) {
  await press(tab, name)
  await pressKeys(tab, 'Control', 'a')
  await tab.type(text)
}

/** Presses the last key while those before it are held. */
export async function pressKeys(tab: Tab, ...keys: Key[]) {
  for (const key of keys) await tab.down(key)
  for (const key of keys.toReversed()) await tab.up(key)
}

/** Chooses an option by its text. */
export async function choose(tab: Tab, name: string, option: string) {
  const select = `[...document.querySelectorAll('select')].find(({ labels }) => labels[0]?.innerText === ${JSON.stringify(name)})`
  await see(tab, select)
  await tab.read(`(select => {
    select.value = [...select.options].find(({ text }) => text === ${JSON.stringify(option)}).value
    select.dispatchEvent(new Event('change', { bubbles: true }))
  })(${select})`)
}
