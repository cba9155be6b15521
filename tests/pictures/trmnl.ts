/*
 * Pictures the TRMNL form when new, when sending works and when the server refuses. Each scene
 * starts its own display server and opens the form from the settings before its step runs, so a
 * step can begin with the fields at once.
 */
import type { Page } from '@playwright/test'
import { startDisplayServer } from '../displayServer'
import { expect, expectAccessible, openWith } from '../fixture'
import { fullPlan } from '../fullPlan'
import { press } from '../gestures'
import type { Scene } from '../takePictures'

/** Phones have no such form. */
export const screens = [
  { viewport: { width: 768, height: 1024 }, isMobile: true, hasTouch: true },
  { viewport: { width: 1440, height: 900 } },
]

type Display = Awaited<ReturnType<typeof startDisplayServer>>

const scene = (name: string, step: (page: Page, display: Display) => Promise<unknown>): Scene => ({
  name,
  async open(page) {
    const display = await startDisplayServer()
    // Ties the server's life to the page, so it stops even when a step fails.
    page.once('close', display.stop)
    await openWith(page, fullPlan, '/?layout=classic')
    await press(page, 'Settings')
    await press(page, 'TRMNL Dashboard')
    await step(page, display)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

/**
 * Pressing the button also sends data straight away, so the server's behaviour must be set before
 * this is called.
 */
async function enable(page: Page, address: string) {
  await page.getByLabel('Webhook URL').fill(address)
  await page.getByLabel('API Key').fill('s3cret')
  await press(page, 'Enable Sync')
}

export const scenes: Scene[] = [
  scene('new', page => expect(page.getByLabel('Webhook URL')).toBeVisible()),
  scene('on', async (page, { address }) => {
    await enable(page, address)
    await expect(page.getByText('Data sent to TRMNL')).toBeVisible()
  }),
  scene('refused, long address', async (page, display) => {
    display.refusals = [422, 422]
    // Five repeats of 29 characters put 145 more behind the server's address, enough to show how
    // the form copes with a long one.
    await enable(page, `${display.address}/${'a-very-long-name-of-a-plugin/'.repeat(5)}`)
    await expect(page.getByText('TRMNL refused it.')).toBeVisible()
    await page.getByText('TRMNL refused it.').scrollIntoViewIfNeeded()
  }),
]
