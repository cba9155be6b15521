import type { Page } from '@playwright/test'
import { expect } from './fixture'
import type { Household } from './ownSyncServer'
import { besideVault, card, connect, openNotesApp, pair, soon, test, today } from './vaultBridgeSteps'
import { openVaultFolder } from './vaultFolder'

test.use(besideVault)

/** A planner that syncs with the household's server, beside a vault whose plugin is paired with it. */
async function openPairedVault(page: Page, household: Household, notes: Record<string, string>) {
  const vault = await openVaultFolder(page)
  for (const [path, text] of Object.entries(notes)) vault.write(path, text)
  await page.goto('/?layout=classic&view=day')
  await connect(page, household, 'laptop')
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
      ...besideVault.stored,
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
