/*
 * Checks that the planner and a daily note keep in step in both directions. The first test changes
 * cards and note in turn while an editor goes on saving words into the same file. The second adds
 * a device without a vault, whose changes reach the note only through a WebDAV server and the
 * laptop.
 */
import type { Page } from '@playwright/test'
import { expect, guest, longDone, test } from './fixture'
import { drag, middleOf } from './gestures'
import { newDevice, webdavDevice } from './syncSteps'
import { openVaultFolder } from './vaultFolder'
import { typeInEditor } from './vaultSteps'
import { startWebdavServer } from './webdavServer'

const stored = {
  ...guest,
  ...longDone,
  'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, vaultName: 'vault' }),
}
test.use({ stored, viewport: { width: 1700, height: 950 } })

const today = '2026-03-11.md'
/** The planner waits until the editor rests, and a busy machine is late then. */
const patience = { timeout: 60_000 }

/** The user comes back to the planner's window. */
async function comeBack(page: Page) {
  await page.clock.runFor(10_000)
  await page.evaluate(() => window.dispatchEvent(new Event('focus')))
}

const card = (page: Page, name: string) => page.getByRole('group', { name })

test('what is changed in a note stands in the plans, and what is changed there in the note', async ({ page }) => {
  test.slow()
  const vault = await openVaultFolder(page)
  vault.write(today, '## Tasks\n- [ ] 14:00 Dentist\n- [ ] 16:00-17:00 Water 🌱\n- [ ] 18:00 Supper\n\nWords\n')
  await page.goto('/?layout=classic&view=day')
  await expect(card(page, 'Dentist')).toBeVisible()
  const editor = typeInEditor(vault, today)

  await card(page, 'Water').getByRole('button', { name: 'Mark complete' }).click()
  await expect.poll(() => vault.read(today), patience).toMatch(/- \[x\] 16:00-17:00 Water 🌱.* \^tl-\w{8}\n/)
  // Undo opens the box again and drops what completion added to the line, but the ^tl- mark stays,
  // and with it the link between line and task.
  await page.keyboard.press('ControlOrMeta+z')
  await expect.poll(() => vault.read(today), patience).toMatch(/- \[ \] 16:00-17:00 Water 🌱 \^tl-\w{8}\n/)

  // The drop lands one hour lower, so 14:00 becomes a time between 15:00 and 16:00; the pattern
  // leaves the minutes open.
  const { height } = await middleOf(page.locator('[data-hour]').first())
  const { x, y } = await middleOf(card(page, 'Dentist'))
  await drag(page, card(page, 'Dentist'), { x, y: y + height })
  const moved = /- \[ \] 15:(\d\d)-15:\d\d Dentist \^tl-\w{8}\n/
  await expect.poll(() => vault.read(today), patience).toMatch(moved)

  await page.clock.runFor(15_000)
  // The planner looks whether the note has kept it.
  await page.waitForTimeout(2000)
  // On the other side: another time, a better title, and one line in place of another.
  const before = vault.read(today) ?? ''
  // The Dentist line keeps its mark, so the new time and title belong to the same task. The Supper
  // line goes with its mark, and Read comes without one as a new task. Reading and writing happen
  // without an await between them, so no save from this process can slip in and be lost.
  const after = before
    .replace(/15:\d\d-15:\d\d Dentist/, '13:30 Dentist Dr. Hill')
    .replace(/.*Supper\n/, '- [ ] 20:00 Read\n')
  vault.write(today, after)
  await comeBack(page)
  await expect(card(page, 'Dentist Dr. Hill')).toHaveAttribute('aria-description', /^1:30\sPM/)
  await expect(card(page, 'Read')).toBeVisible()
  await expect(card(page, 'Supper')).toBeHidden()

  editor.stop()
  await page.clock.runFor(30_000)
  const text = vault.read(today) ?? ''
  // Four are the three task lines, with Read in place of Supper, and Words; the editor's words
  // come on top. With five of them nine lines must match, so a lost or doubled line shows.
  expect(text.match(/^(- \[|Words|word).*/gm)).toHaveLength(4 + editor.words.length)
  for (const word of editor.words) expect(text).toContain(`${word}\n`)
  await page.screenshot({ path: 'test-results/vault-pass.png' })
  vault.remove()
})

test('a phone that has no vault sees the same by way of a sync', async ({ browser, address, now }) => {
  test.slow()
  const server = await startWebdavServer()
  const openPage = async (more: Record<string, string>) =>
    (await newDevice(browser, { address, now, stored: { ...webdavDevice(server, now), ...more } })).newPage()
  const [laptop, other] = [await openPage(stored), await openPage({})]
  const vault = await openVaultFolder(laptop)
  vault.write(today, '- [ ] 14:00 Dentist\n- [ ] 16:00 Water\n\nWords\n')
  for (const page of [laptop, other]) await page.goto('/?layout=classic&view=day')
  // The laptop goes first to hand over what the vault has, then the other device takes it and
  // gives its own, and the laptop's second turn brings that into the note.
  const meet = async () => {
    for (const page of [laptop, other, laptop]) {
      await page.clock.runFor(15_000)
      await page.evaluate(() => window.dispatchEvent(new Event('focus')))
      await page.clock.runFor(61_000)
    }
  }
  await expect(card(laptop, 'Dentist')).toBeVisible()
  await meet()
  await card(other, 'Dentist').getByRole('button', { name: 'Mark complete' }).click()
  await other
    .getByRole('button', { name: /^Daily Note/ })
    .first()
    .click()
  const note = other.getByRole('dialog').getByRole('textbox', { name: 'Daily Note' })
  const text = other.getByRole('dialog').getByText('Words')
  await expect(text.or(note).first()).toBeVisible()
  // The note may be shown as plain text first; a click then turns it into the field.
  if (!(await note.isVisible())) await text.click()
  await note.press('ControlOrMeta+End')
  await note.pressSequentially('On the train')
  await other.keyboard.press('Escape')
  // Changed before the next meet, so both devices have altered the same note in the meantime, and
  // the words of neither may be lost.
  vault.write(
    today,
    vault
      .read(today)
      ?.replace('Words', 'Words of the laptop')
      .replace(/.*Water.*\n/, '') ?? '',
  )
  await meet()
  await meet()

  await expect.poll(() => vault.read(today)).toMatch(/^- \[x\] 14:00 Dentist.* \^tl-\w{8}\n/)
  expect(vault.read(today)).toMatch(/\nWords of the laptop\n[\s\S]*On the train/)
  expect(vault.read(today)).not.toContain('Water')
  await expect(card(other, 'Water')).toBeHidden()
  await expect(card(other, 'Dentist')).toHaveCount(1)
  await expect(card(other, 'Dentist').getByRole('button', { name: /Mark incomplete/ })).toBeVisible()
  for (const page of [laptop, other]) await page.context().close()
  server.stop()
  vault.remove()
})
