import type { Page } from '@playwright/test'
import { test as base } from './fixture'
import { type Household, openHousehold } from './ownSyncServer'
import { newDevice, openPlanner, type WebdavServer } from './syncSteps'
import { startWebdavServer } from './webdavServer'

// For tests in which several devices meet over a sync server or a file. Neither server starts unless a test names it.

export interface Devices {
  household: Household
  server: WebdavServer
  /** A browser of its own. */
  openDevice(stored?: Record<string, string>): Promise<Page>
}

export const test = base.extend<Devices>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  household: async ({}, use) => {
    const household = await openHousehold()
    await use(household)
    await household.remove()
  },
  // biome-ignore lint/correctness/noEmptyPattern: as above
  server: async ({}, use) => {
    const server = await startWebdavServer()
    await use(server)
    server.stop()
  },
  openDevice: async ({ browser, address, now }, use) => {
    const pages: Page[] = []
    await use(async stored => {
      const page = await (await newDevice(browser, { address, now, stored })).newPage()
      pages.push(page)
      await openPlanner(page)
      return page
    })
    for (const page of pages) await page.context().close()
  },
})
