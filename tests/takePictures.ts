// Started by `npm run pictures`, which then lays the pictures on sheets.

import type { Page } from '@playwright/test'
import { guest, phone, test } from './fixture'

export interface Scene {
  name: string
  /** Brings the page to what the picture is to show. */
  open(page: Page): Promise<unknown>
  /** For what only some screens show: whether one of this width does. */
  fits?(width: number): boolean
}

const area = process.env.PICTURE_AREA
const usualScreens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]
const { scenes, screens = usualScreens }: { scenes: Scene[]; screens?: typeof usualScreens } = await import(
  `./pictures/${area}.ts`
)

for (const screen of screens) {
  for (const colorScheme of ['light', 'dark'] as const) {
    const look = `${screen.viewport.width}-${colorScheme}`
    test.describe(look, () => {
      test.use({
        ...screen,
        colorScheme,
        stored: { ...guest, 'dar-adarave-darkmode': String(colorScheme === 'dark') },
      })
      for (const [index, { name, open, fits }] of scenes.entries()) {
        if (fits?.(screen.viewport.width) === false) continue
        test(name, async ({ page }) => {
          await open(page)
          const file = `${String(index + 1).padStart(2, '0')} ${name}.png`
          await page.screenshot({ path: `pictures/${area}/${look}/${file}`, animations: 'disabled' })
        })
      }
    })
  }
}
