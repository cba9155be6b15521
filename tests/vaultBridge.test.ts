import { spawnSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { test as base, expect, guest, longDone } from './fixture'
import { press } from './gestures'
import { choosePassphrase, fillForm, type Household, openHousehold } from './ownSyncServer'
import { openVaultFolder } from './vaultFolder'

// The planner, the sync server and the built plugin on one vault. A stand-in runs the plugin as the notes app does.

interface Application {
  notices: string[]
  run(command: string): void
  dialog(): { contentEl: HTMLElement } | null
  settings(): HTMLElement
  close(): Promise<void>
}

/** By its name alone: the types of the notes app's interface would hold for the whole project. */
const standIn = (file: string) => import(`../vaultPlugin/standIn/${file}.ts`)

const test = base.extend<{ household: Household }>({
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  household: async ({}, use) => {
    const household = await openHousehold()
    await use(household)
    await household.remove()
  },
})
test.use({
  stored: {
    ...guest,
    ...longDone,
    'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, vaultName: 'Notes' }),
  },
  viewport: { width: 1500, height: 950 },
})

const today = '2026-03-11.md'
const soon = { timeout: 40_000 }
const card = (page: Page, name: string) => page.getByRole('group', { name })

async function openNotesApp(page: Page, folder: string): Promise<Application> {
  mkdirSync(join(folder, '.obsidian'), { recursive: true })
  const { status, stderr } = spawnSync(process.execPath, ['scripts/vaultPlugin.mjs', folder], { encoding: 'utf8' })
  expect(status, stderr).toBe(0)
  const [{ openApplication }, { createClock }] = await Promise.all([standIn('application'), standIn('clock')])
  const ahead = (await page.evaluate(() => Date.now())) - Date.now()
  return openApplication(folder, new Map(), createClock({ speed: 2, ahead }))
}

/** As the user reads it off the planner's card and types it into the plugin's dialog. */
async function pair(page: Page, application: Application) {
  await press(page, 'Settings')
  const settings = page.getByRole('dialog', { name: 'Settings' })
  const section = settings.getByRole('button', { name: 'Obsidian Integration' })
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  await settings.getByRole('button', { name: 'Start pairing' }).click()
  const code = (await settings.locator('output').textContent()) ?? ''
  application.run('Enter pairing code')
  const dialog = application.dialog()?.contentEl as HTMLElement
  const input = dialog.querySelector('input') as HTMLInputElement
  input.value = code
  input.dispatchEvent(new (input.ownerDocument.defaultView as unknown as typeof globalThis).Event('input'))
  dialog.querySelector('button')?.click()
  await expect.poll(() => application.notices, soon).toContain('This vault is paired with your planner.')
  await page.clock.fastForward(10_000)
  await expect(settings.getByText('Bridge plugin active (paired today)')).toBeVisible()
  await expect(settings.locator('output')).toBeHidden()
  await page.keyboard.press('Escape')
}

/** A planner that syncs with the household's server, beside a vault whose plugin is paired with it. */
async function openPairedVault(page: Page, household: Household, notes: Record<string, string>) {
  const vault = await openVaultFolder(page)
  for (const [path, text] of Object.entries(notes)) vault.write(path, text)
  await page.goto('/?layout=classic&view=day')
  await fillForm(page, household, household.addDevice('laptop'))
  await choosePassphrase(page, 'lighthouse')
  await page.getByRole('dialog', { name: 'Settings' }).getByRole('button', { name: /^Save/ }).click()
  await expect(page.getByRole('dialog', { name: 'Settings' })).toBeHidden()
  const application = await openNotesApp(page, vault.root)
  await pair(page, application)
  return { vault, application }
}

test('what changes in the notes or in the plans is on the other side within a minute, once', async ({
  page,
  household,
}) => {
  test.slow()
  const { vault, application } = await openPairedVault(page, household, {
    [today]: '## Tasks\n- [ ] 14:00 Dentist\n\nWords\n',
  })

  // From the plans into the note
  await card(page, 'Dentist').getByRole('button', { name: 'Mark complete' }).click()
  await expect.poll(() => vault.read(today), soon).toMatch(/- \[x\] 14:00 Dentist.* \^tl-\w{8}\n/)

  // From the note into the plans
  vault.write(today, `${vault.read(today)}- [ ] 16:00 Call the plumber\n`)
  await expect(card(page, 'Call the plumber')).toBeVisible(soon)
  await expect.poll(() => vault.read(today), soon).toMatch(/Call the plumber \^tl-\w{8}\n/)

  // Both at once, while the server is away
  await household.stop()
  await card(page, 'Call the plumber').getByRole('button', { name: 'Mark complete' }).click()
  vault.write(today, (vault.read(today) ?? '').replace('Words', 'Other words\n- [ ] 18:00 Supper'))
  await page.clock.fastForward(30_000)
  await household.restart()
  await page.clock.fastForward(60_000)
  await expect.poll(() => vault.read(today), soon).toMatch(/- \[x\] 16:00 Call the plumber/)
  await expect(card(page, 'Supper')).toBeVisible(soon)
  const text = vault.read(today) ?? ''
  expect(text.match(/Call the plumber/g)).toHaveLength(1)
  expect(text.match(/Supper/g)).toHaveLength(1)
  expect(text).toContain('Other words')
  expect(await household.fileText()).not.toMatch(/plumber|Supper|2026-03-11\.md/)
  await page.screenshot({ path: 'test-results/vault-bridge.png' })

  // Without its plugin, the vault is the planner's to write again.
  const buttons = [...application.settings().querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent === 'Unpair')?.click()
  await expect.poll(() => vault.read('.tolvane/heartbeat'), soon).toContain('"paired":false')
  await page.clock.fastForward(5 * 60_000)
  await card(page, 'Supper').getByRole('button', { name: 'Mark complete' }).click()
  await page.clock.fastForward(10_000)
  await expect.poll(() => vault.read(today), soon).toMatch(/- \[x\] 18:00 Supper/)
  await application.close()
  vault.remove()
})

test.describe('with a project that has a note', () => {
  const garden = 'Projects/Garden.md'
  const stamp = '2026-03-11T07:00:00.000Z'
  test.use({
    stored: {
      ...guest,
      ...longDone,
      'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, vaultName: 'Notes' }),
      'dar-adarave-projects': JSON.stringify([
        {
          ...{ id: 'garden', title: 'Garden', status: 'active', lastModified: stamp },
          ...{ obsidianNotePath: garden, obsidianNoteLinkPending: stamp },
        },
      ]),
      'dar-adarave-tasks': JSON.stringify([
        {
          ...{
            id: 'seeds',
            title: 'Buy seeds',
            date: '2026-03-11',
            startTime: '10:00',
            duration: 30,
            color: 'bg-blue-500',
          },
          ...{ completed: false, projectId: 'garden', notes: 'Two bags', lastModified: stamp },
        },
      ]),
    },
  })

  test('its tasks stand there, also under another name, and leave with their lines', async ({ page, household }) => {
    test.slow()
    const { vault, application } = await openPairedVault(page, household, {
      [garden]: '# Garden\n\n## Tasks\n- [ ] 14:00 Dig ⏳ 2026-03-11\n- [x] Plan ✅ 2025-11-01\n\n## Ideas\n',
    })
    await expect(card(page, 'Dig')).toBeVisible(soon)
    await expect
      .poll(() => vault.read(garden), soon)
      .toMatch(/- \[ \] 10:00-10:30 Buy seeds .*\[scheduled:: 2026-03-11\] \^tl-\w{8}\n/)
    await expect.poll(() => vault.read('Projects/Buy seeds.md'), soon).toContain('Two bags')

    await card(page, 'Dig').getByRole('button', { name: 'Mark complete' }).click()
    await expect.poll(() => vault.read(garden), soon).toMatch(/- \[x\] 14:00 Dig/)
    vault.write('Projects/Yard.md', (vault.read(garden) ?? '').replace('10:00-10:30', '16:00-16:30'))
    vault.delete(garden)
    await expect(card(page, 'Buy seeds')).toContainText('4:00 PM', soon)
    const text = vault.read('Projects/Yard.md') ?? ''
    expect(text.match(/Buy seeds \[/g)).toHaveLength(1)
    await page.screenshot({ path: 'test-results/vault-project.png' })

    vault.write('Projects/Yard.md', text.replace(/- .*Dig.*\n/, ''))
    await expect(card(page, 'Dig')).toBeHidden(soon)
    await card(page, 'Buy seeds').press('Enter')
    await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
    await expect.poll(() => vault.read('Projects/Yard.md'), soon).not.toContain('Buy seeds')
    await page.clock.fastForward(5 * 60_000)
    await expect(card(page, 'Buy seeds')).toBeHidden()
    expect(await household.fileText()).not.toMatch(/Buy seeds|Garden\.md|Two bags/)
    await application.close()
    vault.remove()
  })
})
