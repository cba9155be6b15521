import { spawnSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { test as base, expect, guest, longDone } from './fixture'
import { press } from './gestures'
import { choosePassphrase, fillForm, type Household, openHousehold } from './ownSyncServer'

// The planner, the sync server and the built plugin on one vault. A stand-in runs the plugin as the notes app does.

export interface Application {
  notices: string[]
  run(command: string): void
  dialog(): { contentEl: HTMLElement } | null
  settings(): HTMLElement
  close(): Promise<void>
}

export const test = base.extend<{ household: Household }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  household: async ({}, use) => {
    const household = await openHousehold()
    await use(household)
    await household.remove()
  },
})

export const besideVault = {
  stored: {
    ...guest,
    ...longDone,
    'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, vaultName: 'Notes' }),
  },
  viewport: { width: 1500, height: 950 },
}

export const today = '2026-03-11.md'
export const soon = { timeout: 40_000 }
export const card = (page: Page, name: string) => page.getByRole('group', { name })

/** By its name alone: the types of the notes app's interface would hold for the whole project. */
const standIn = (file: string) => import(`../vaultPlugin/standIn/${file}.ts`)

/** `device`: what the application keeps outside the vault. */
export async function openNotesApp(page: Page, folder: string, device = new Map()): Promise<Application> {
  mkdirSync(join(folder, '.obsidian'), { recursive: true })
  const { status, stderr } = spawnSync(process.execPath, ['scripts/vaultPlugin.mjs', folder], { encoding: 'utf8' })
  expect(status, stderr).toBe(0)
  const [{ openApplication }, { createClock }] = await Promise.all([standIn('application'), standIn('clock')])
  const ahead = (await page.evaluate(() => Date.now())) - Date.now()
  return openApplication(folder, device, createClock({ speed: 2, ahead }))
}

/** The planner syncs with the household's server. */
export async function connect(page: Page, household: Household, name: string) {
  await fillForm(page, household, household.addDevice(name))
  await choosePassphrase(page, 'lighthouse')
  const settings = page.getByRole('dialog', { name: 'Settings' })
  await settings.getByRole('button', { name: /^Save/ }).click()
  await expect(settings).toBeHidden()
}

export async function openVaultSettings(page: Page) {
  await press(page, 'Settings')
  const settings = page.getByRole('dialog', { name: 'Settings' })
  const section = settings.getByRole('button', { name: 'Obsidian Integration' })
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  return settings
}

export function enterCode(application: Application, code: string) {
  application.run('Enter pairing code')
  const dialog = application.dialog()?.contentEl as HTMLElement
  const input = dialog.querySelector('input') as HTMLInputElement
  input.value = code
  input.dispatchEvent(new (input.ownerDocument.defaultView as unknown as typeof globalThis).Event('input'))
  dialog.querySelector('button')?.click()
}

/** As the user reads it off the planner's card and types it into the plugin's dialog. */
export async function pair(page: Page, application: Application) {
  const settings = await openVaultSettings(page)
  await settings.getByRole('button', { name: 'Start pairing' }).click()
  enterCode(application, (await settings.locator('output').textContent()) ?? '')
  await expect.poll(() => application.notices, soon).toContain('This vault is paired with your planner.')
  await page.clock.fastForward(10_000)
  await expect(settings.getByText('Bridge plugin active (paired today)')).toBeVisible()
  await expect(settings.locator('output')).toBeHidden()
  await page.keyboard.press('Escape')
}
