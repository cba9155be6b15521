import type { Page } from '@playwright/test'
import { expect } from './fixture'
import { openTab, press } from './gestures'
import type { startTodoistServer } from './todoistServer'

type Todoist = Awaited<ReturnType<typeof startTodoistServer>>

/**
 * Widths up to 720 count as a phone, and so does a page without a fixed viewport, whose width is
 * taken as 0.
 */
export const isPhone = (page: Page) => (page.viewportSize()?.width ?? 0) < 721

/** A day in Todoist. */
export function fillTodoist({ setItem, setProject, setLabel }: Todoist) {
  // New items belong to `inbox` unless told otherwise, so milk, bank and book land in this
  // project.
  setProject('inbox', { name: 'Inbox' })
  setProject('home', { name: 'Home' })
  setProject('garden', { name: 'Garden', parent_id: 'home' })
  setLabel('errand')
  setItem('milk', { content: 'Buy milk', priority: 4, labels: ['errand'], due: { date: '2026-03-11' } })
  setItem('bank', { content: 'Call the bank', description: 'Ask for Ms Lee', due: { date: '2026-03-11T14:00:00' } })
  setItem('roses', { content: 'Cut the roses', project_id: 'garden', due: { date: '2026-03-20' } })
  setItem('book', { content: 'Read the long book' })
}

export async function openTodoist(page: Page) {
  if (isPhone(page)) await openTab(page, 'Settings')
  else await press(page, 'Settings')
  await press(page, 'Todoist Sync')
  await expect(page.getByLabel('Sync mode')).toBeVisible()
}

export async function connectTodoist(page: Page, token = 'secret-token') {
  await page.getByLabel('Personal API token').fill(token)
  await press(page, 'Connect and load preview')
}

export async function syncTodoist(page: Page) {
  await press(page, 'Sync now')
  await expect(page.getByText('Status: Request completed')).toBeVisible()
}
