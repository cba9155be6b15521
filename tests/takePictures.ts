// Started by `npm run pictures`, which then lays the pictures on sheets.

import type { Page, PlaywrightTestOptions } from '@playwright/test'
import { guest, phone, test } from './fixture'

export interface Scene {
  name: string
  /** Brings the page to what the picture is to show. */
  open(page: Page): Promise<unknown>
  /** For what only some screens show: whether one of this width does. */
  fits?(width: number): boolean
}

type Screen = Partial<PlaywrightTestOptions> & { viewport: { width: number; height: number } }

const { PICTURE_AREA: area, PICTURE_EYES: eyes, PICTURE_FOLDER: folder } = process.env
const usualScreens: Screen[] = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
  { viewport: { width: 1920, height: 1080 } },
]
/** What 400 % leaves of a window of 1280 by 900 pixels. */
const zoomedScreens: Screen[] = [{ viewport: { width: 320, height: 225 }, deviceScaleFactor: 4 }]
const { scenes, screens = usualScreens }: { scenes: Scene[]; screens?: Screen[] } = await import(
  `./pictures/${area}.ts`
)

async function lookWith(page: Page) {
  if (eyes === 'forced-colours') await page.emulateMedia({ forcedColors: 'active' })
  if (eyes !== 'deuteranope') return
  const devTools = await page.context().newCDPSession(page)
  await devTools.send('Emulation.setEmulatedVisionDeficiency', { type: 'deuteranopia' })
}

for (const screen of eyes === 'zoomed' ? zoomedScreens : screens) {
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
          await lookWith(page)
          await open(page)
          const file = `${String(index + 1).padStart(2, '0')} ${name}.png`
          await page.screenshot({ path: `${folder}/${look}/${file}`, animations: 'disabled' })
        })
      }
    })
  }
}
