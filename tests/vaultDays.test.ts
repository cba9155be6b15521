import type { Page } from '@playwright/test'
import { expect, guest, installBridges, phone, test } from './fixture'
import { openTab, press } from './gestures'
import { openVaultFolder } from './vaultFolder'
import { holdVaultCode } from './vaultSteps'

// What somebody meets around their notes: a slow start, copied lines, another folder.

const call = { id: 'call', title: 'Call the bank', date: '2026-03-11', startTime: '16:00', duration: 30 }
const config = { enabled: true, vaultName: 'vault', dailyNotesPath: 'Daily', completionLogEnabled: true }
const stored = {
  ...guest,
  welcomeDismissed: 'true',
  'dar-adarave-tasks': JSON.stringify([call]),
  'dar-adarave-obsidian-config': JSON.stringify(config),
}
test.use({ stored })

const today = 'Daily/2026-03-11.md'
const card = (page: Page, name: string) => page.getByRole('group', { name })
const soon = { timeout: 20_000 }

/** The user comes back to the planner's window. */
async function comeBack(page: Page) {
  await page.clock.runFor(15_000)
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
}

test('what is done before the vault’s code has come reaches the day’s note, without the template', async ({ page }) => {
  const vault = await openVaultFolder(page)
  vault.write(today, 'Went swimming\n')
  // Has to be in place before the page loads. Until letIn is called the planner doesn't see the
  // note, which is why the editor offers the template instead of the line about swimming.
  const letIn = await holdVaultCode(page)
  await page.goto('/?layout=classic&view=day')
  await card(page, 'Call the bank').getByRole('button', { name: 'Mark complete' }).click()
  await press(page, /^Daily Note/)
  const note = page.getByRole('dialog').getByRole('textbox', { name: 'Daily Note' })
  await expect(note).toHaveValue(/^## Quick Notes/)
  await note.press('ControlOrMeta+End')
  await note.pressSequentially('Rain')
  letIn()
  await expect.poll(() => vault.read(today), soon).toMatch(/✅ \d\d:\d\d Call the bank/)
  await page.keyboard.press('Escape')
  // The old line must still come first, with the typed word somewhere below it: what was typed is
  // merged into the note and doesn't replace it.
  await expect.poll(() => vault.read(today), soon).toMatch(/^Went swimming\n[\s\S]*Rain/)
  expect(vault.read(today)).not.toMatch(/## (Quick Notes|Thoughts|Accomplished)/)
  vault.remove()
})

test('a line that is copied into yesterday’s note is a task of its own there', async ({ page }) => {
  const vault = await openVaultFolder(page)
  vault.write(today, '- [ ] 14:00 Dentist\n')
  await page.goto('/?layout=classic&view=day')
  await card(page, 'Dentist').getByRole('button', { name: 'Mark complete' }).click()
  await expect.poll(() => vault.read(today), soon).toMatch(/- \[x\] 14:00 Dentist.* \^tl-\w{8}\n/)
  await comeBack(page)
  const [line = ''] = vault.read(today)?.match(/.*Dentist.*/) ?? []
  vault.write('Daily/2026-03-10.md', `${line}\n- [ ] 09:00 Gym\n`)
  await comeBack(page)
  // Gym stands only in yesterday's note. Its arrival shows that this note was read, without which
  // a single Dentist card below would prove nothing.
  await expect.poll(() => page.evaluate(() => localStorage.getItem('dar-adarave-tasks')), soon).toContain('Gym')
  await comeBack(page)
  await expect(card(page, 'Dentist')).toHaveCount(1)
  // The copied line carries the same ^tl- mark as the original. Both notes keep it as it was, and
  // Gym gets no mark in the file.
  expect(vault.read('Daily/2026-03-10.md')).toBe(`${line}\n- [ ] 09:00 Gym\n`)
  expect(vault.read(today)).toContain(`${line}\n`)

  // The journal is for people.
  await page.goto('/')
  await press(page, '日记')
  const entry = page.locator('[data-entry="2026-03-11"]')
  await expect(entry).toContainText('- [x] 14:00 Dentist')
  await expect(entry).not.toContainText(/\^tl-|completed::/)
  vault.remove()
})

test('another folder for daily notes brings its own tasks, and the former one its own again', async ({ page }) => {
  const vault = await openVaultFolder(page)
  vault.write(today, '- [ ] 14:00 Dentist\n')
  await page.goto('/?layout=classic&view=day')
  await expect(card(page, 'Dentist')).toBeVisible()
  async function choose(folder: string) {
    await press(page, 'Settings')
    // The section stays open.
    const section = page.getByRole('dialog').getByRole('button', { name: 'Obsidian Integration' })
    if ((await section.getAttribute('aria-expanded')) !== 'true') await section.press('Enter')
    await page.getByLabel('Daily notes folder').fill(folder)
    await page.getByLabel('Daily notes folder').blur()
    await page.keyboard.press('Escape')
    await comeBack(page)
  }
  // There is no such folder, as when a name is mistyped. The planner must then keep the tasks it
  // has rather than take them as deleted.
  await choose('Jurnal')
  await expect(card(page, 'Dentist')).toBeVisible()
  vault.write('Journal/2026-03-11.md', '- [ ] 10:00 Water\n')
  await choose('Journal')
  await expect(card(page, 'Water')).toBeVisible()
  await expect(card(page, 'Dentist')).toBeHidden()
  // Undo brings Dentist back while Journal is the folder. Choosing Daily afterwards reads the same
  // line from the note again, and it must meet the restored task and not make a second card.
  await page.keyboard.press('ControlOrMeta+z')
  await expect(card(page, 'Dentist')).toBeVisible()
  await choose('Daily')
  await expect(card(page, 'Water')).toBeHidden()
  await expect(card(page, 'Dentist')).toHaveCount(1)
  await expect(card(page, 'Call the bank')).toBeVisible()
  vault.remove()
})

test('a new task that the vault never got stays after Disconnect, and reaches the next note', async ({ page }) => {
  const vault = await openVaultFolder(page)
  vault.write(today, '- [ ] 14:00 Dentist\n')
  await page.goto('/?layout=classic&view=day')
  await expect(card(page, 'Dentist')).toBeVisible()
  // From here askVault answers null to every operation, so the new task stays in the planner
  // alone, while Dentist is also in the note and can go on Disconnect.
  vault.isAway = true
  await page.keyboard.press('n')
  await page.getByRole('combobox', { name: 'Title' }).fill('Call the plumber at 17:00 #obsidian')
  await page.keyboard.press('Enter')
  await press(page, 'Settings')
  await page.getByRole('dialog').getByRole('button', { name: 'Obsidian Integration' }).press('Enter')
  await press(page, 'Disconnect')
  await page.clock.runFor(5000)
  await expect(page.getByRole('button', { name: 'Select Vault' })).toBeVisible()
  await expect(card(page, 'Dentist')).toHaveCount(0)
  vault.isAway = false
  await press(page, 'Select Vault')
  // The note is now at the root and no longer under Daily, as the chosen folder does not outlive
  // Disconnect. The time and the tag have been taken out of the title.
  await expect.poll(() => vault.read('2026-03-11.md'), soon).toMatch(/- \[ \] .*Call the plumber \^tl-\w{8}/)
  await page.keyboard.press('Escape')
  await expect(card(page, 'Call the plumber')).toHaveCount(1)
  vault.remove()
})

test.describe('on an Android phone', () => {
  test.use({
    ...phone,
    stored: { ...stored, 'dar-adarave-obsidian-config': '{"enabled":true,"dailyNotesPath":"Old"}' },
  })

  test('the planner follows the folder that is set in the shell, and reads its notes', async ({ page }) => {
    await installBridges(page, () => ({
      TolvaneNative: {},
      TolvaneObsidian: {
        getVaultConfig: () =>
          JSON.stringify({ configured: true, folder: localStorage.getItem('test-folder') ?? 'Daily' }),
        getDailyNote: () => '',
        // Names the task after the folder that was asked for, so the card tells which one the
        // planner used: the shell's folder and not the stored Old. The answer comes 10
        // milliseconds later through the global dispatch function, under the id of the request.
        getAllDailyNotesAsync: (folder: string, _: string, id: string) => {
          const text = `- [ ] 14:00 ${folder}${/^[0-9a-z]{16}$/.test(id) ? '' : ' by a wrong id'}\n`
          setTimeout(() => globalThis.__obsidianDispatch?.(id, JSON.stringify([{ date: '2026-03-11', text }])), 10)
        },
      },
    }))
    await page.goto('/?layout=classic')
    await openTab(page, 'Timeline')
    await expect(card(page, 'Daily')).toBeVisible()
    await page.evaluate(() => localStorage.setItem('test-folder', 'Journal'))
    await comeBack(page)
    await expect(card(page, 'Journal')).toBeVisible()
    await expect(card(page, 'Daily')).toBeHidden()
    await openTab(page, 'Settings')
    await press(page, /^Obsidian/)
    await expect(page.getByLabel('Daily notes folder')).toHaveValue('Journal')
    await expect(page.getByText('Daily notes are written to')).toBeHidden()
    await page.screenshot({ path: 'test-results/vault-phone.png' })
  })
})
