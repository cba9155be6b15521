/*
 * Checks that a change reaches the disk even if the browser is killed soon after it. Three
 * browsers run one after another on the same profile folder: the first stores a task and closes in
 * order, the second makes the change and is crashed, and the third reads what is left.
 */
import type { Page } from '@playwright/test'
import { quickField } from './calmSteps'
import { expect, guest, readStored, startWith, test } from './fixture'
import { press } from './gestures'

const add = (title: string) => async (page: Page) => {
  await quickField(page).fill(title)
  await quickField(page).press('Enter')
  await expect(page.getByText(title)).toBeVisible()
}

async function eraseAll(page: Page) {
  await page.goto('/?layout=classic')
  await page.getByText('Water the plants').first().waitFor()
  await page.keyboard.press('b')
  await press(page, 'Reset App Data')
  // Waiting begins before the press, or a quick load would be missed.
  const reloading = page.waitForEvent('load')
  await press(page, 'Erase everything')
  await reloading
  await page.getByRole('main').waitFor()
}

for (const [change, act, titles] of [
  ['a task that was just added', add('Call the plumber'), ['Water the plants', 'Call the plumber']],
  ['what was just erased', eraseAll, []],
] as const) {
  test(`a killed browser knows of ${change}`, async ({ playwright, launchOptions, baseURL }, testInfo) => {
    // The folder is the same at each call within a test, which carries the storage from one
    // browser to the next.
    const openBrowser = () =>
      playwright.chromium.launchPersistentContext(testInfo.outputPath('browser'), { ...launchOptions, baseURL })
    const openPlanner = async (context: Awaited<ReturnType<typeof openBrowser>>) => {
      const page = await context.newPage()
      await page.goto('/')
      return page
    }
    const first = await openBrowser()
    await startWith(first, guest, baseURL)
    await add('Water the plants')(await openPlanner(first))
    // It puts everything on the disk.
    await first.close()

    const second = await openBrowser()
    const page = await openPlanner(second)
    // What follows a start is on the disk after five seconds, and then nothing for long.
    await page.waitForTimeout(6000)
    await act(page)
    // This second is all the time the change gets to reach the disk.
    await page.waitForTimeout(1000)
    const killing = second.waitForEvent('close')
    const session = await second.newCDPSession(page)
    // The browser dies without answering, so the command isn't awaited and its failure is
    // swallowed.
    session.send('Browser.crash').catch(() => {})
    await killing

    const third = await openBrowser()
    const next = await openPlanner(third)
    await next.getByRole('main').waitFor()
    const tasks: { title: string }[] = (await readStored(next, 'dar-adarave-tasks')) ?? []
    expect(tasks.map(task => task.title)).toEqual(titles)
    await third.close()
  })
}
