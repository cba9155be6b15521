// Started by `npm run pictures`, which then lays the pictures on sheets.

import type { Page } from '@playwright/test'
import { guest, phone, test } from './fixture'

export interface Scene {
  name: string
  /** Brings the page to what the picture is to show. */
  open(page: Page): Promise<unknown>
}

const area = process.env.PICTURE_AREA
const { scenes }: { scenes: Scene[] } = await import(`./pictures/${area}.ts`)

const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

for (const screen of screens) {
  for (const colorScheme of ['light', 'dark'] as const) {
    const look = `${screen.viewport.width}-${colorScheme}`
    test.describe(look, () => {
      test.use({
        ...screen,
        colorScheme,
        stored: { ...guest, 'dar-adarave-darkmode': String(colorScheme === 'dark') },
      })
      for (const [index, { name, open }] of scenes.entries()) {
        test(name, async ({ page }) => {
          await open(page)
          const file = `${String(index + 1).padStart(2, '0')} ${name}.png`
          await page.screenshot({ path: `pictures/${area}/${look}/${file}`, animations: 'disabled' })
        })
      }
    })
  }
}
