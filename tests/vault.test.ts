/*
 * Runs the planner against a vault folder that the test can read, change behind the page's back
 * and put out of reach with `isAway`. Notes are mostly written before the page loads, then edited
 * on both sides, and the file's text is compared down to its line endings. The page writes in its
 * own time, so files and storage are polled rather than read once. While the vault is away,
 * changes wait in an outbox in the page's storage. The folder is removed at the end of each test.
 */
import { expect, expectAccessible, guest, readStored, test } from './fixture'
import { press } from './gestures'
import { openVaultFolder } from './vaultFolder'

const call = { id: 'call', title: 'Call the bank', date: '2026-03-11', startTime: '14:00', duration: 30 }
/**
 * Two links in one title: the tests that open its notes create Garden beforehand, while New
 * doesn't exist until something is typed into it.
 */
const water = { id: 'water', title: 'Water [[Garden]] [[New]]', date: '2026-03-11', startTime: '10:00', duration: 60 }
const stored = { ...guest, welcomeDismissed: 'true', 'dar-adarave-tasks': JSON.stringify([call]) }
test.use({ stored })

const today = 'Daily/2026-03-11.md'

test('notes and tasks reach the vault, also what was written while it was away', async ({ page }) => {
  const vault = await openVaultFolder(page)
  // The file has Windows line endings, and lines that the planner adds have to follow them.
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
  // The planner ends the line with a reference of eight characters, so the task can be told apart
  // from others by more than its title.
  await expect.poll(() => vault.read(today)).toMatch(/- \[ \] .*Call the plumber \^tl-[0-9a-z]{8}\r\n/)
  await press(page, /^Daily Note/)
  const note = page.getByRole('dialog').getByRole('textbox', { name: 'Daily Note' })
  const edit = page.getByRole('dialog').getByText('10:00 Water')
  // The note may open as displayed text or directly as a text box. Waiting for either avoids a
  // race, and the click is needed in the first case alone.
  await expect(edit.or(note).first()).toBeVisible()
  if (!(await note.isVisible())) await edit.click()
  // The file changes on disk while the text box still holds the older text. Both additions must be
  // in the file afterwards, so the planner has to merge and not overwrite.
  vault.write(today, `${vault.read(today)}Typed in the editor\r\n`)
  await note.press('ControlOrMeta+End')
  await note.pressSequentially('Typed here')
  await page.keyboard.press('Escape')
  await expect.poll(() => vault.read(today)).toContain('Typed here')
  expect(vault.read(today)).toContain('Typed in the editor\r\n')

  vault.isAway = true
  const card = page.getByRole('group', { name: 'Call the bank' })
  await card.getByRole('button', { name: 'Mark complete' }).click()
  // The tick has to be in storage before the page is reloaded, or the reload could lose it.
  // Finding it in the vault later shows that the outbox survived.
  await expect.poll(() => readStored(page, 'tolvane-bridge-outbox').then(JSON.stringify)).toContain('Call the bank')
  await page.reload()
  vault.isAway = false
  await press(page, 'Settings')
  await press(page, 'Obsidian Integration')
  await press(page, 'Sync Now')
  // The time is matched by its form alone, since the tick's exact minute depends on the page's
  // clock.
  await expect.poll(() => vault.read(today)).toMatch(/## Completed\r\n- ✅ \d\d:\d\d Call the bank/)
  vault.remove()
})

test.describe('a connected vault', () => {
  // The stored settings already name a connected vault, so these tests skip the steps of choosing
  // one. Keys given here replace those spread from the shared set.
  test.use({
    stored: {
      ...stored,
      'dar-adarave-tasks': JSON.stringify([water]),
      'dar-adarave-goals': JSON.stringify([{ id: 'house', title: 'A house', description: 'A roof', status: 'active' }]),
      'dar-adarave-goals-projects-enabled': 'true',
      'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, vaultName: 'vault' }),
    },
  })

  test('a title opens the notes that it links to', async ({ page }) => {
    const vault = await openVaultFolder(page)
    // The note lies in a subfolder while the title says just [[Garden]], so the link has to be
    // found by name and not by path.
    vault.write('Places/Garden.md', '# Garden\r\nSee [[Tools]]\r\n')
    vault.write('Tools.md', 'A spade')
    await page.goto('/?layout=classic')
    const card = page.getByRole('group', { name: 'Water' })
    await card.hover()
    await card.getByRole('button', { name: 'Notes' }).click()
    await card.getByText('See', { exact: false }).first().click()
    const garden = page.getByRole('textbox', { name: 'Edit “Garden”' })
    await garden.press('ControlOrMeta+End')
    await garden.pressSequentially('Roses')
    // The heading changes on disk while "Roses" is typed but not yet saved.
    vault.write('Places/Garden.md', '# The garden\r\nSee [[Tools]]\r\n')
    // The first attempt doesn't write. It shows the notice and puts the new heading and the typed
    // word together in the text box, so the user sees the result before saving it.
    await garden.press('Shift+Enter')
    await expect(page.getByText('This note changed in Obsidian')).toBeVisible()
    await expect(garden).toHaveValue('# The garden\nSee [[Tools]]\nRoses')
    // The second attempt saves. The text box works with plain line feeds, and the file gets its
    // Windows line endings back.
    await garden.press('Shift+Enter')
    await expect.poll(() => vault.read('Places/Garden.md')).toBe('# The garden\r\nSee [[Tools]]\r\nRoses')

    // A note that a note links to, and one that isn't there yet: both are written as the page goes.
    await page.getByRole('button', { name: 'Tools' }).click()
    await page.getByText('A spade').click()
    await page.getByRole('textbox', { name: 'Edit “Tools”' }).press('ControlOrMeta+End')
    await page.keyboard.type(' and a rake')
    await page.getByRole('textbox', { name: 'Edit “New”' }).fill('Written here')
    await expectAccessible(page)
    await page.screenshot({ path: 'test-results/linked-notes.png' })
    await page.reload()
    await expect.poll(() => vault.read('Tools.md')).toBe('A spade and a rake')
    // Tools is written where it lies, whereas a note that didn't exist is created in the planner's
    // own folder.
    await expect.poll(() => vault.read('Tolvane/New.md')).toContain('Written here')

    // Out of reach, a note is what was typed into it, and takes more.
    vault.isAway = true
    // A locator is looked up anew at each use, so `card` still works after the reload.
    await card.hover()
    await card.getByRole('button', { name: 'Notes' }).click()
    await page.getByText('Written here').click()
    await page.getByRole('textbox', { name: 'Edit “New”' }).press('ControlOrMeta+End')
    await page.keyboard.type(' and there')
    await page.keyboard.press('Shift+Enter')
    // The vault returns once the outbox holds the text; returning sooner could let the note be
    // written directly and leave the outbox untested.
    await expect.poll(() => readStored(page, 'tolvane-bridge-outbox').then(JSON.stringify)).toContain('and there')
    vault.isAway = false
    await page.getByRole('button', { name: 'Obsidian', exact: true }).click()
    // The note opens with a block of properties between two lines of dashes. The end of the
    // pattern requires both pieces of text once and in the order they were typed.
    await expect.poll(() => vault.read('Tolvane/New.md')).toMatch(/^---\n[\s\S]*---\n+Written here and there$/)
    vault.remove()
  })

  test('a sentence goes on in a linked note when the window gets narrow', async ({ page }) => {
    const vault = await openVaultFolder(page)
    vault.write('Garden.md', 'Soil')
    await page.goto('/?layout=classic')
    await page.getByRole('group', { name: 'Water' }).getByRole('button', { name: 'Notes' }).click()
    await page.getByText('Soil').click()
    const garden = page.getByRole('textbox', { name: 'Edit “Garden”' })
    await garden.press('ControlOrMeta+End')
    await page.keyboard.type(' and a')
    // At this width the note may be drawn in another place. Nothing is clicked afterwards, so "
    // spade" arrives just if the focus and the cursor's place were kept.
    await page.setViewportSize({ width: 700, height: 900 })
    await expect(garden).toBeVisible()
    await page.keyboard.type(' spade')
    await page.keyboard.press('Escape')
    await expect.poll(() => vault.read('Garden.md')).toBe('Soil and a spade')
    vault.remove()
  })

  test('the description of a goal moves into its note', async ({ page }) => {
    const vault = await openVaultFolder(page)
    vault.write('Plans/House.md', '# House\r\n\r\n## Log\r\nbought\r\n')
    await page.goto('/?layout=classic')
    // The shortcut below needs a page that is ready to hear it, so the test waits for the tab
    // panel first.
    await expect(page.getByRole('tabpanel')).toBeVisible()
    await page.keyboard.press('g')
    await press(page, 'Edit Goal')
    const editor = page.getByRole('dialog')
    await editor.getByLabel('Obsidian note').fill('Plans/House')
    await editor.getByLabel('Obsidian note').press('Enter')
    // The description goes under the heading and ahead of the Log section, with the file's line
    // endings, and what stood there stays.
    await expect.poll(() => vault.read('Plans/House.md')).toBe('# House\r\nA roof\r\n\r\n## Log\r\nbought\r\n')
    await editor.getByText('A roof').click()
    await editor.getByRole('textbox', { name: 'Edit “House”' }).fill('A roof and a door')
    await expectAccessible(page)
    await page.screenshot({ path: 'test-results/linked-goal.png' })
    await editor.getByRole('button', { name: 'Save' }).click()
    await expect(editor).toBeHidden()
    await expect.poll(() => vault.read('Plans/House.md')).toContain('# House\r\nA roof and a door\r\n\r\n## Log')
    await expect(page.getByRole('button', { name: 'Open goal note in Obsidian' })).toBeVisible()
    await expectAccessible(page)
    await page.screenshot({ path: 'test-results/linked-badge.png' })
    await page.keyboard.press('g')
    await page.keyboard.press('n')
    const title = page.getByRole('combobox', { name: 'Title' })
    // Lower case and three letters are enough to find House. Tab then closes the brackets and adds
    // a space to type on from.
    await title.pressSequentially('Call about [[hou')
    await expect(page.getByRole('option', { name: 'House' })).toBeVisible()
    await page.keyboard.press('Tab')
    await expect(title).toHaveValue('Call about [[House]] ')

    const { width, height } = page.viewportSize() ?? { width: 1280, height: 720 }
    await page.setViewportSize({ width: 390, height })
    // In the narrow layout the title is a plain text box and no longer a combobox, so it needs a
    // locator of its own.
    const narrowTitle = page.getByRole('textbox', { name: 'Title' })
    await narrowTitle.fill('Ask about [[hou')
    await page.getByRole('option', { name: 'House' }).click()
    await expect(narrowTitle).toHaveValue('Ask about [[House]] ')
    await page.setViewportSize({ width, height })
    // The description was moved, not copied: the goal in storage no longer holds it, and the note
    // is the one place to edit it.
    expect((await readStored(page, 'dar-adarave-goals')) as unknown).toMatchObject([{ description: '' }])
    vault.remove()
  })
})
