import { expect, expectAccessible, guest, readStored, test } from './fixture'
import { press } from './gestures'
import { openVaultFolder } from './vaultFolder'

const call = { id: 'call', title: 'Call the bank', date: '2026-03-11', startTime: '14:00', duration: 30 }
test.use({ stored: { ...guest, welcomeDismissed: 'true', 'dar-adarave-tasks': JSON.stringify([call]) } })

const today = 'Daily/2026-03-11.md'

test('notes and tasks reach the vault, also what was written while it was away', async ({ page }) => {
  const vault = await openVaultFolder(page)
  vault.write(today, '## Tasks\r\n- [ ] 10:00 Water\r\n')
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  await page.getByRole('dialog').getByRole('button', { name: 'Obsidian Integration' }).press('Enter')
  await press(page, 'Select Vault')
  await page.getByLabel('Daily notes folder').fill('Daily')
  await page.getByLabel('Daily notes folder').blur()
  await expect(page.getByText('Sync complete')).toBeVisible()
  await page.getByRole('switch', { name: 'Completion log' }).check()
  await expectAccessible(page)
  await page.screenshot({ path: 'test-results/vault.png' })
  await page.keyboard.press('Escape')

  // A task of the vault, a note that an editor changes meanwhile, and a tick.
  await page.keyboard.press('n')
  await page.getByRole('combobox', { name: 'Title' }).fill('Call the plumber #obsidian')
  await page.keyboard.press('Enter')
  await expect.poll(() => vault.read(today)).toMatch(/- \[ \] .*Call the plumber \^tl-[0-9a-z]{8}\r\n/)
  await press(page, /^Daily Note/)
  const note = page.getByRole('dialog').getByRole('textbox', { name: 'Daily Note' })
  const edit = page.getByRole('dialog').getByText('10:00 Water')
  await expect(edit.or(note).first()).toBeVisible()
  if (!(await note.isVisible())) await edit.click()
  vault.write(today, `${vault.read(today)}Typed in the editor\r\n`)
  await note.press('ControlOrMeta+End')
  await note.pressSequentially('Typed here')
  await page.keyboard.press('Escape')
  await expect.poll(() => vault.read(today)).toContain('Typed here')
  expect(vault.read(today)).toContain('Typed in the editor\r\n')

  vault.isAway = true
  const card = page.getByRole('group', { name: 'Call the bank' })
  await card.getByRole('button', { name: 'Mark complete' }).click()
  await expect.poll(() => readStored(page, 'tolvane-bridge-outbox').then(JSON.stringify)).toContain('Call the bank')
  await page.reload()
  vault.isAway = false
  await press(page, 'Settings')
  await press(page, 'Obsidian Integration')
  await press(page, 'Sync Now')
  await expect.poll(() => vault.read(today)).toMatch(/## Completed\r\n- ✅ \d\d:\d\d Call the bank/)
  vault.remove()
})
