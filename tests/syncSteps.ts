import type { Browser, BrowserContext, Locator, Page } from '@playwright/test'
import { expect, guest, longDone, startWith } from './fixture'
import type { startWebdavServer } from './webdavServer'

// What the tests of devices that share a file do again and again, in the classic layout.

export type WebdavServer = Awaited<ReturnType<typeof startWebdavServer>>

interface Device {
  address: string
  now: string
  /** What its local store holds beside that of somebody who has planned before. */
  stored?: Record<string, string>
  timezoneId?: string
}

/** A browser of its own. */
export async function newDevice(
  browser: Browser,
  { address, now, stored, timezoneId }: Device,
): Promise<BrowserContext> {
  const context = await browser.newContext({
    baseURL: address,
    viewport: { width: 1500, height: 950 },
    timezoneId,
  })
  await startWith(context, { ...guest, ...longDone, ...stored }, address)
  await context.clock.install({ time: now })
  await context.addInitScript('delete Navigator.prototype.serviceWorker')
  return context
}

/** What the store of a device holds that shares a file on this server with others. */
export const webdavDevice = (server: WebdavServer, now: string, encryptionEnabled = false) => ({
  'dar-adarave-cloud-sync-config': JSON.stringify({
    enabled: true,
    provider: 'webdav',
    webdavUrl: server.address,
    ...server.user,
    syncFolder: 'plans',
    encryptionEnabled,
  }),
  'dar-adarave-cloud-sync-last-synced': now,
})

export async function openPlanner(page: Page) {
  await page.goto('/?layout=classic')
  await expect(page.getByRole('button', { name: /^Search/ })).toBeVisible()
}

export const button = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: typeof name === 'string' })
export const card = (page: Page, title: string | RegExp) => page.getByRole('group', { name: title, exact: true })
export const titleField = (page: Page) => page.getByRole('dialog').getByLabel('Title', { exact: true })

export async function plan(page: Page, words: string) {
  await page.keyboard.press('n')
  await titleField(page).fill(words)
  await page.keyboard.press('Enter')
  await expect(titleField(page)).toBeHidden()
}

/** Types into the notes of each task, and adds a subtask. */
export async function typeInto(page: Page, titles: string[]) {
  for (const title of titles) {
    await button(card(page, title), 'Notes & subtasks').click()
    await page.keyboard.type(`Ask Anna about ${title}`)
    await page.getByLabel('Add subtask').fill('Call her')
    await page.keyboard.press('Enter')
    await page.keyboard.press('Escape')
  }
}

/** The stored task, with what `typeInto` has typed. */
export const typedInto = (title: string, fields = {}) =>
  expect.objectContaining({
    title,
    notes: `Ask Anna about ${title}`,
    subtasks: [expect.objectContaining({ title: 'Call her' })],
    ...fields,
  })

export async function rename(page: Page, title: string, next: string) {
  await button(card(page, title), 'Edit').click()
  await titleField(page).fill(next)
  await page.keyboard.press('Enter')
  await expect(card(page, next)).toBeVisible()
}

/** Of the tasks "Call Ann" and "Call Bo", one gets a new title here and is ticked there later, the other in turn. */
export async function renameAndTick(here: Page, there: Page) {
  await rename(here, 'Call Ann', 'Call Ann, key is with Bo')
  await button(card(here, 'Call Bo'), 'Mark complete').click()
  await there.clock.fastForward(60 * 60_000)
  await button(card(there, 'Call Ann'), 'Mark complete').click()
  await rename(there, 'Call Bo', 'Call Bo at work')
}

export async function expectRenamedAndTicked(page: Page) {
  for (const title of ['Call Ann, key is with Bo', 'Call Bo at work'])
    await expect(button(card(page, title), /^Mark incomplete/)).toBeVisible({ timeout: 1000 })
}

export async function repeatDaily(page: Page, title: string) {
  await button(card(page, title), 'Edit').click()
  await button(page, /^Repeat/).click()
  await button(page, 'Every day').click()
  await button(page, 'Save Changes').click()
}
