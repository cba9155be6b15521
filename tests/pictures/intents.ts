/*
 * Pictures the intent activity log and the integration settings, with and without bridges to a
 * surrounding shell. Ordinary scenes go through scene, which loads the plan, waits for the main
 * area, runs one step and checks accessibility. The shell scene repeats that sequence by itself,
 * because its bridges have to be installed before the page is opened.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, installBridges, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { intentLog } from '../intentLog'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

/**
 * A locator is resolved anew at each use, so this can be called before the dialog exists.
 */
const log = (page: Page) => page.getByRole('dialog', { name: 'Intent activity log' })

const scene = (name: string, step: (page: Page) => Promise<unknown>, stored: Record<string, string> = {}): Scene => ({
  name,
  async open(page) {
    await openWith(page, { ...fullPlan, ...stored }, '/?layout=classic')
    // The steps may begin with a bare key press, which is lost if the app is not there yet to hear
    // it.
    await expect(page.getByRole('main')).toBeVisible()
    await step(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

async function openLog(page: Page) {
  await page.keyboard.press('l')
  await expect(log(page)).toBeVisible()
}

async function openSettings(page: Page) {
  // Narrow windows use the navigation bar, wider ones the keyboard shortcut. Both ways meet at the
  // same button afterwards.
  if ((page.viewportSize()?.width ?? 0) < 721) {
    await page.getByRole('navigation').getByRole('button', { name: 'Settings' }).click()
  } else await page.keyboard.press('s')
  await page.getByRole('button', { name: 'ZELVO Integrations' }).click()
  await expect(page.getByLabel('Server URL')).toBeVisible()
}

const showEnd = (page: Page) => page.getByRole('switch').last().scrollIntoViewIfNeeded()

/** In a shell that has every way there is. */
const inShell: Scene = {
  name: 'settings, shell',
  async open(page) {
    await installBridges(page, (): Record<string, Record<string, unknown>> => {
      // The callback runs in the page, where nothing from this module is in reach. It therefore
      // measures the screen itself and declares its own status.
      const isPhone = screen.width < 721
      const status = { configured: false }
      // The phone's bridge answers with JSON text, the desktop's with plain objects or promises,
      // so the two branches cannot share their methods.
      return isPhone
        ? {
            TolvaneNative: { getAutomationIntentsEnabled: () => true, setAutomationIntentsEnabled: () => {} },
            TolvaneDirectAccess: { status: () => JSON.stringify(status), listFiles: () => '[]' },
          }
        : {
            DesktopShellBridge: {
              isDesktopShell: true,
              platform: 'darwin',
              listICloudFiles: async () => [],
              directAccess: { restore: () => status, status: () => status, read: () => ({ kind: 'absent' }) },
            },
          }
    })
    await openWith(page, fullPlan, '/?layout=classic')
    await expect(page.getByRole('main')).toBeVisible()
    await openSettings(page)
    await showEnd(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
}

export const scenes: Scene[] = [
  scene('log, empty', openLog),
  scene('log', openLog, intentLog),
  scene(
    'log, end',
    async page => {
      await openLog(page)
      // The last entry is unfolded first; then the view moves to the text "archived".
      await log(page).locator('summary').last().click()
      await log(page).getByText('archived').scrollIntoViewIfNeeded()
    },
    intentLog,
  ),
  scene('settings', openSettings),
  scene('settings, end', async page => {
    await openSettings(page)
    await showEnd(page)
  }),
  scene(
    'settings, passphrase',
    async page => {
      // The order matters here: the address is filled in and encryption switched on before Enter
      // is pressed, and the passphrase follows. The stored plan has encryption enabled while cloud
      // sync itself is off.
      await openSettings(page)
      await page.getByLabel('Server URL').fill('http://127.0.0.1:1')
      await page.getByRole('switch', { name: 'Encrypt events' }).check()
      await page.getByLabel('Server URL').press('Enter')
      await page.getByLabel('Sync passphrase').fill('a lighthouse')
      await page.keyboard.press('Enter')
      // The assertion retries until the alert shows up, so the scrolling does not start before
      // there is something to scroll to.
      await expect(page.getByRole('alert')).toBeVisible()
      await page.getByRole('alert').scrollIntoViewIfNeeded()
    },
    { 'dar-adarave-cloud-sync-config': '{"enabled":false,"encryptionEnabled":true}' },
  ),
  inShell,
]
