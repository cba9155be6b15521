/*
 * Leads one planner through two real folders on disk: connect, change, undo, redo, reload,
 * disconnect and connect again. The function choose names a folder in vault.shown and waits until
 * vault.root has followed; expectTasksOf then closes the dialog, gives the planner time to write,
 * and compares the cards, the stored lists and the files of both folders. The steps build on each
 * other, undo history included, so their order can't be changed freely.
 */
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from '@playwright/test'
import { addDays } from '../src/lib/civilDate'
import type { DailyNotes, Task } from '../src/tasks'
import { expect, guest, readStored, test } from './fixture'
import { press } from './gestures'
import { openVaultFolder } from './vaultFolder'

// Two vaults with a year of notes each, beside a planner that has words of its own on many of these days.

const today = '2026-03-11'
/**
 * Runs backwards from three days ahead: index 0 is 2026-03-14, index 3 is today and index 364 is
 * 2025-03-15.
 */
const days = Array.from({ length: 365 }, (_, index) => addDays(today, 3 - index))
/**
 * Every third day from index 1 on, so 2026-03-13, 2026-03-10 and so forth, 122 days in all. Today
 * isn't among them.
 */
const typedDays = days.filter((_, index) => index % 3 === 1)
const lastModified = '2026-03-01T08:00:00.000Z'

/**
 * The first task names its vault and day, which lets card find it. Standup is the same in every
 * note, so its title can't tell two of them apart.
 */
const noteOf = (vault: string, date: string) =>
  `# ${date}\n\n## Tasks\n- [ ] 09:00 ${vault} ${date}\n- [ ] Standup\n\n${vault} went well.\n\n| a | b |\n|---|---|\n| ${vault} | 1 |\n`
const typedOn = (date: string) => `Typed on ${date}`

test.use({
  stored: {
    ...guest,
    welcomeDismissed: 'true',
    'dar-adarave-tasks': JSON.stringify([
      { id: 'own', title: 'Own', date: today, startTime: '15:00', duration: 30, notes: 'own words', lastModified },
    ]),
    'dar-adarave-daily-notes': JSON.stringify(
      Object.fromEntries(typedDays.map(date => [date, { text: typedOn(date), lastModified }])),
    ),
  },
  viewport: { width: 1500, height: 950 },
})

/** A busy machine goes through a year of notes. */
const patience = { timeout: 60_000 }

/** Of the line that stands in today's note of this vault. */
const card = (page: Page, vault: string) => page.getByRole('group', { name: `${vault} ${today}` })

async function openSection(page: Page) {
  await press(page, 'Settings')
  const section = page.getByRole('dialog').getByRole('button', { name: 'Obsidian Integration' })
  // A click toggles the section and would close one that is already open.
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
}

test('vaults come, go and come back, and nothing that was typed is lost or stands twice', async ({ page }) => {
  test.slow()
  const vault = await openVaultFolder(page)
  // Garden's path is copied here, because vault.root changes with the chosen vault.
  const folders = { Garden: vault.root, Office: mkdtempSync(join(tmpdir(), 'vault-')) }
  const fileOf = (folder: string, date: string) => join(folder, `${date}.md`)
  const inFolder = (folder: string, date: string) => readFileSync(fileOf(folder, date), 'utf8')
  for (const [name, folder] of Object.entries(folders)) {
    for (const date of days) writeFileSync(fileOf(folder, date), noteOf(name, date))
  }

  async function choose(name: keyof typeof folders) {
    vault.shown = folders[name]
    await openSection(page)
    await press(page, /^(Select|Change) Vault/)
    await expect.poll(() => vault.root, patience).toBe(folders[name])
  }
  /** Those of the vault that is there, and of no other one. */
  async function expectTasksOf(name: string | null) {
    await page.keyboard.press('Escape')
    // With null no name matches, so neither vault may have a card left.
    for (const other of Object.keys(folders)) await expect(card(page, other)).toHaveCount(other === name ? 1 : 0)
    await expect(page.getByRole('group', { name: 'Own' })).toBeVisible()
    // The planner writes, and looks whether the notes have kept it.
    await page.clock.runFor(20_000)
    // Real time, beside the page's clock that was just moved on: writing files takes some.
    await page.waitForTimeout(1000)
    const notes: DailyNotes = await readStored(page, 'dar-adarave-daily-notes')
    const tasks: Task[] = await readStored(page, 'dar-adarave-tasks')
    expect(new Set(tasks.map(({ id }) => id)).size).toBe(tasks.length)
    for (const date of typedDays) {
      const texts = [notes[date]?.text ?? '', ...Object.values(folders).map(folder => inFolder(folder, date))]
      // Splitting at the typed line gives one piece more than there are copies. Counts of 0,1,0 or
      // 1,1,0 pass; 0,0,0 means the line is lost, and a 2 that one text holds it twice.
      const counts = texts.map(text => text.split(typedOn(date)).length - 1)
      expect(Math.max(...counts), `${date}: ${counts}`).toBe(1)
    }
  }

  await page.goto('/?layout=classic&view=day')
  await choose('Garden')
  await expectTasksOf('Garden')

  // Ticked right before the vault is changed
  await card(page, 'Garden').getByRole('button', { name: 'Mark complete' }).click()
  vault.meanwhile = () => expect.poll(() => inFolder(folders.Garden, today), patience).toContain('- [x] 09:00 Garden')
  await choose('Office')
  await expectTasksOf('Office')
  vault.meanwhile = async () => {}
  await page.keyboard.press('ControlOrMeta+z')
  await expect(card(page, 'Garden')).toBeVisible()
  await page.keyboard.press('ControlOrMeta+Shift+z')
  await expectTasksOf('Office')

  // Closed before the notes of the other folder are known
  await choose('Garden')
  await page.reload()
  await expectTasksOf('Garden')

  await openSection(page)
  await press(page, 'Disconnect')
  await expectTasksOf(null)
  await page.keyboard.press('ControlOrMeta+z')
  await expect(card(page, 'Garden')).toBeVisible()
  // The undo has just brought Garden's card back without its vault. Connecting again must join the
  // two, as expectTasksOf wants exactly one card.
  await choose('Garden')
  await expectTasksOf('Garden')
  for (const folder of Object.values(folders)) rmSync(folder, { recursive: true })
})
