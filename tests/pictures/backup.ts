/*
 * Pictures the backup menu, the dialogs for reset, restore and automatic backups, and the phone's
 * backup page. The function scene wraps a step: it loads the full plan with backups on or off,
 * waits for the planner, runs the step and ends with an accessibility check. inMacShell wraps a
 * finished scene once more, to run it as if inside the desktop shell.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, installBridges, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { openTab, press } from '../gestures'
import type { Scene } from '../takePictures'

export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

/**
 * Takes a width and not a page, so that it can be passed as the fits of a scene that is for phones
 * alone.
 */
const isPhone = (width: number) => width === phone.viewport.width

/**
 * One flag switches the local and the remote backup together, while the folder backup stays off in
 * both cases.
 */
const config = (isOn: boolean) => ({
  'dar-adarave-auto-backup-config': JSON.stringify({
    local: { enabled: isOn, frequency: 'hourly' },
    remote: {
      enabled: isOn,
      frequency: 'weekly',
      provider: 'nextcloud',
      nextcloudUrl: 'https://cloud.example.org/of-a-family-with-a-long-name',
      username: 'ann',
      appPassword: 'correct-horse',
    },
    folder: { enabled: false, snapshotFrequency: 'daily' },
  }),
})

const scene = (name: string, step: (page: Page) => Promise<unknown>, isOn = false, fits?: Scene['fits']): Scene => ({
  name,
  fits,
  // The check comes after the step, so that it meets the opened menu or dialog and not just the
  // bare planner.
  async open(page) {
    await openWith(page, { ...fullPlan, ...config(isOn) }, '/?layout=classic')
    await expect(page.getByRole('main')).toBeVisible()
    await step(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

const inMacShell = ({ open, ...scene }: Scene): Scene => ({
  ...scene,
  // The bridge has to be installed before the wrapped open loads the page, or the planner would
  // start without it. Its list of iCloud files is empty.
  async open(page) {
    await installBridges(page, () => ({
      DesktopShellBridge: { isDesktopShell: true, platform: 'darwin', listICloudFiles: async () => [] },
    }))
    await open(page)
  },
})

const openMenu = (page: Page) => page.keyboard.press('b')

async function openManager(page: Page, tab: 'Settings' | 'History') {
  await openMenu(page)
  await press(page, 'Auto-Backup')
  const dialog = page.getByRole('dialog', { name: 'Auto-Backup' })
  await dialog.getByRole('button', { name: tab }).click()
  const folded = dialog.getByRole('button', { expanded: false })
  // Each click must expand its button, which then no longer matches, so the count falls to zero
  // and the loop ends. The locator is searched anew each time, hence first and not an index. With
  // nothing folded, no click happens.
  if (tab === 'History') while (await folded.count()) await folded.first().click()
}

async function openPhonePage(page: Page) {
  await openTab(page, 'Settings')
  await press(page, 'Backups')
}

export const scenes: Scene[] = [
  scene('menu', openMenu),
  scene('menu with backups on', openMenu, true),
  scene('reset', async page => {
    await openMenu(page)
    await press(page, 'Reset App Data')
  }),
  inMacShell(
    scene('reset with a copy elsewhere', async page => {
      await openMenu(page)
      await press(page, 'Reset App Data')
      await page.getByRole('radio', { name: 'This device and iCloud' }).check()
    }),
  ),
  scene('restore', async page => {
    await openMenu(page)
    const name = 'tolvane-backup-2026-03-10 of the laptop that was left in the kitchen.json'
    // Puts the file straight into the input, without the system's file chooser. Its content is an
    // empty JSON object, and its long name tests the layout.
    await page
      .locator('input[type=file]')
      .setInputFiles({ name, mimeType: 'application/json', buffer: Buffer.from('{}') })
  }),
  scene('automatic, off', page => openManager(page, 'Settings')),
  scene('automatic, on', page => openManager(page, 'Settings'), true),
  scene('history, empty', page => openManager(page, 'History')),
  scene('history', page => openManager(page, 'History'), true),
  scene('phone page', openPhonePage, false, isPhone),
  scene('phone page with backups', openPhonePage, true, isPhone),
  scene('erase failed', async page => {
    // Makes the deletion throw before 'Erase everything' is pressed. The change lives in the
    // loaded page and would be lost on a reload, so it comes after loading.
    await page.evaluate(() => {
      IDBFactory.prototype.deleteDatabase = name => {
        throw new Error(`${name} is in use`)
      }
    })
    await openMenu(page)
    await press(page, 'Reset App Data')
    await press(page, 'Erase everything')
    await page.getByRole('alert').waitFor()
  }),
]
