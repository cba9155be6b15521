import type { Page } from '@playwright/test'
import { phone } from './fixture'
import { openTab, press } from './gestures'

/** Goes to the settings of all that is synced through files, in the classic layout. */
export async function openCloudSync(page: Page) {
  if (page.viewportSize()?.width === phone.viewport.width) {
    await openTab(page, 'Settings')
    await press(page, 'Cloud Sync')
  } else {
    await press(page, 'Settings')
    const section = page.getByRole('dialog').getByRole('button', { name: 'Cloud Sync' })
    await section.waitFor()
    if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  }
  await page.getByRole('button', { name: 'Run check' }).waitFor()
}
