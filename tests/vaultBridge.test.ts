/*
 * Sets a planner, a household's sync server and a notes app with a paired plugin around one vault,
 * and checks that tasks and text travel both ways without being doubled. A test changes a card or
 * a file, then polls the other side. To create conflicts it stops the server, edits both sides and
 * restarts it, moving the page's clock so that waiting work comes due. At the end the app is
 * closed before its folder is removed.
 */
import type { Page } from '@playwright/test'
import { expect, readStored } from './fixture'
import type { Household } from './ownSyncServer'
import { besideVault, card, connect, openNotesApp, pair, soon, test, today } from './vaultBridgeSteps'
import { openVaultFolder } from './vaultFolder'
import { holdVaultCode, openDay } from './vaultSteps'

test.use(besideVault)

/** A planner that syncs with the household's server, beside a vault whose plugin is paired with it. */
async function openPairedVault(page: Page, household: Household, notes: Record<string, string>) {
  const vault = await openVaultFolder(page)
  // The notes must be there before the page and the app open, so that both find them at the start.
  // Pairing comes last because it needs the connected page and the running app.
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
  // Triples the time limit, as several waits for the other side add up.
  test.slow()
  const { vault, application } = await openPairedVault(page, household, {
    [today]: '## Tasks\n- [ ] 14:00 Dentist\n\nWords\n',
  })

  // From the plans into the note
  await card(page, 'Dentist').getByRole('button', { name: 'Mark complete' }).click()
  // The tick has to reach the line that was typed by hand, which also gains a reference.
  await expect.poll(() => vault.read(today), soon).toMatch(/- \[x\] 14:00 Dentist.* \^tl-\w{8}\n/)

  // From the note into the plans
  vault.write(today, `${vault.read(today)}- [ ] 16:00 Call the plumber\n`)
  await expect(card(page, 'Call the plumber')).toBeVisible(soon)
  // The card alone isn't enough: the reference must be written back too, since it ties the line to
  // its task when either changes later.
  await expect.poll(() => vault.read(today), soon).toMatch(/Call the plumber \^tl-\w{8}\n/)

  // Both at once, while the server is away
  await household.stop()
  // With the server stopped, the tick and the edit of the file can't know of each other. Half a
  // minute passes without a connection, and a full minute after the restart gives both sides time
  // to catch up.
  await card(page, 'Call the plumber').getByRole('button', { name: 'Mark complete' }).click()
  vault.write(today, (vault.read(today) ?? '').replace('Words', 'Other words\n- [ ] 18:00 Supper'))
  await page.clock.fastForward(30_000)
  await household.restart()
  await page.clock.fastForward(60_000)
  await expect.poll(() => vault.read(today), soon).toMatch(/- \[x\] 16:00 Call the plumber/)
  await expect(card(page, 'Supper')).toBeVisible(soon)
  const text = vault.read(today) ?? ''
  // A merge that took the two versions of a line for two tasks would leave the title there twice.
  expect(text.match(/Call the plumber/g)).toHaveLength(1)
  expect(text.match(/Supper/g)).toHaveLength(1)
  expect(text).toContain('Other words')
  // The server's file must not show titles or the note's name in readable form.
  expect(await household.fileText()).not.toMatch(/plumber|Supper|2026-03-11\.md/)
  await page.screenshot({ path: 'test-results/vault-bridge.png' })

  // Without its plugin, the vault is the planner's to write again.
  const buttons = [...application.settings().querySelectorAll('button')]
  buttons.find(({ textContent }) => textContent === 'Unpair')?.click()
  // The plugin's state file has to say that it is unpaired before the clock moves on. The tick
  // that follows can then reach the note through the planner alone.
  await expect.poll(() => vault.read('.tolvane/heartbeat'), soon).toContain('"paired":false')
  await page.clock.fastForward(5 * 60_000)
  await card(page, 'Supper').getByRole('button', { name: 'Mark complete' }).click()
  await page.clock.fastForward(10_000)
  await expect.poll(() => vault.read(today), soon).toMatch(/- \[x\] 18:00 Supper/)
  await application.close()
  vault.remove()
})

test('a line keeps its place, title and task, whoever writes next to it or copies it', async ({ page, household }) => {
  test.slow()
  const { vault, application } = await openPairedVault(page, household, {})
  /** A note without references and times of completion. */
  const wordsOf = (note: string) => vault.read(note)?.replace(/ \[completed::.*?\]| \^tl-\w{8}/g, '')
  const storedTasks = (): Promise<{ id: string; title: string; date: string }[]> =>
    readStored(page, 'dar-adarave-tasks')

  // Typed before the vault has answered, into a note that is there by now
  const letIn = await holdVaultCode(page)
  await page.reload()
  vault.write(today, '- [ ] 14:00 Dentist\n- [ ] 16:00 Gym\n- [ ] Train\n\nBuy milk\n')
  const note = await openDay(page)
  // The text box shows the planner's own starting text, because the file hasn't been read yet.
  await expect(note).toHaveValue(/^## Quick Notes/)
  await note.pressSequentially('Sunny')
  letIn()
  await expect.poll(() => storedTasks().then(JSON.stringify), soon).toContain('Dentist')
  await page.keyboard.press('Escape')
  // What was in the file comes first, then the typed word after a blank line. The starting heading
  // is not carried over.
  const lines = '- [ ] 14:00 Dentist\n- [ ] 16:00 Gym\n- [ ] Train\n\nBuy milk\n\nSunny'
  await expect.poll(() => wordsOf(today), soon).toBe(lines)

  // A title that begins like a time
  await page.getByRole('tab', { name: 'Inbox' }).click()
  await card(page, 'Train').press('Enter')
  await page.getByRole('combobox', { name: 'Title' }).fill('10:00-11:00 train #obsidian')
  await page.keyboard.press('Enter')
  // The colon is escaped in the file, because a line that begins with 10:00-11:00 would otherwise
  // be read as the task's time.
  await expect.poll(() => wordsOf(today), soon).toBe(lines.replace('Train', '10\\:00-11:00 train'))

  // Each side changes a line next to one that the other changes.
  await household.stop()
  // The planner ticks Dentist and lengthens "Buy milk", while the file ticks Gym and puts "Rain"
  // in front of that same line. All four changes are in the expected text, so neither side may win
  // as a whole.
  await card(page, 'Dentist').getByRole('button', { name: 'Mark complete' }).click()
  await openDay(page)
  await note.fill((await note.inputValue()).replace('Buy milk', 'Buy milk and bread'))
  await page.keyboard.press('Escape')
  vault.write(today, (vault.read(today) ?? '').replace('[ ] 16:00', '[x] 16:00').replace('Buy', 'Rain\nBuy'))
  await page.clock.fastForward(30_000)
  await household.restart()
  await page.clock.fastForward(60_000)
  const joined = '- [x] 14:00 Dentist\n- [x] 16:00 Gym\n- [ ] 10\\:00-11:00 train\n\nRain\nBuy milk and bread\n\nSunny'
  await expect.poll(() => wordsOf(today), soon).toBe(joined)
  // The card shows the title without the backslash, which belongs to the file alone.
  await expect(card(page, '10:00-11:00 train')).toBeVisible()

  // Copied into yesterday's note, and from there
  const yesterday = '2026-03-10.md'
  // Gives the id of the matching task for each date. A task copied into another day's note
  // therefore appears as a second entry beside the first.
  const idsOf = async (title: string) =>
    Object.fromEntries(
      (await storedTasks()).flatMap(task => (task.title.startsWith(title) ? [[task.date, task.id]] : [])),
    )
  const dentist = await idsOf('Dentist')
  const [line] = vault.read(today)?.split('\n') ?? []
  // The copied line brings its reference along, so for a while two notes hold the same one.
  vault.write(yesterday, `${line}\n- [ ] 09:00 Walk\n`)
  // Walk needs its reference and its stored task before it is copied in turn. It is the second
  // line of yesterday's note, hence index 1 below.
  await expect.poll(() => vault.read(yesterday), soon).toMatch(/Walk \^tl-/)
  await expect.poll(() => idsOf('Walk'), soon).toHaveProperty('2026-03-10')
  const walk = await idsOf('Walk')
  vault.write(today, `${vault.read(yesterday)?.split('\n')[1]}\n${vault.read(today)}`)
  await expect.poll(() => idsOf('Walk'), soon).toHaveProperty('2026-03-11')
  await page.clock.fastForward(60_000)
  // The task that had the line first keeps its id on its own date, and the copy becomes a task on
  // the date of the note it was put into. The minute before this gives a late mix-up time to show.
  expect(await idsOf('Dentist')).toEqual({ ...dentist, '2026-03-10': expect.any(String) })
  expect(await idsOf('Walk')).toEqual({ ...walk, '2026-03-11': expect.any(String) })
  expect(wordsOf(yesterday)).toBe('- [x] 14:00 Dentist\n- [ ] 09:00 Walk\n')
  expect(wordsOf(today)).toBe(`- [ ] 09:00 Walk\n${joined}`)
  await application.close()
  vault.remove()
})

test.describe('with a project that has a note', () => {
  const garden = 'Projects/Garden.md'
  const stamp = '2026-03-11T07:00:00.000Z'
  // The project names its note, and the task belongs to the project but has no line there yet. The
  // pairing has to write that line.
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
    // Start 10:00 plus 30 minutes gives 10:00-10:30. The note's name holds no date, so the line
    // has to state the day itself.
    await expect
      .poll(() => vault.read(garden), soon)
      .toMatch(/- \[ \] 10:00-10:30 Buy seeds .*\[scheduled:: 2026-03-11\] \^tl-\w{8}\n/)
    // The task's notes go into a file of their own beside the project's note.
    await expect.poll(() => vault.read('Projects/Buy seeds.md'), soon).toContain('Two bags')

    await card(page, 'Dig').getByRole('button', { name: 'Mark complete' }).click()
    await expect.poll(() => vault.read(garden), soon).toMatch(/- \[x\] 14:00 Dig/)
    // Renames the note as a new file followed by the removal of the old one. The time changes
    // along the way, so the card moving to 4:00 PM proves that the planner reads the new file.
    vault.write('Projects/Yard.md', (vault.read(garden) ?? '').replace('10:00-10:30', '16:00-16:30'))
    vault.delete(garden)
    await expect(card(page, 'Buy seeds')).toContainText('4:00 PM', soon)
    const text = vault.read('Projects/Yard.md') ?? ''
    // The bracket after the title marks the task's line, and the rename must not leave a second
    // one.
    expect(text.match(/Buy seeds \[/g)).toHaveLength(1)
    await page.screenshot({ path: 'test-results/vault-project.png' })

    // Deletion is tried both ways: removing Dig's line takes away its card, and deleting the card
    // for the seeds takes away its line.
    vault.write('Projects/Yard.md', text.replace(/- .*Dig.*\n/, ''))
    await expect(card(page, 'Dig')).toBeHidden(soon)
    await card(page, 'Buy seeds').press('Enter')
    await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
    await expect.poll(() => vault.read('Projects/Yard.md'), soon).not.toContain('Buy seeds')
    // Five more minutes give a deleted task the chance to come back from the vault or the server,
    // which it must not do.
    await page.clock.fastForward(5 * 60_000)
    await expect(card(page, 'Buy seeds')).toBeHidden()
    expect(await household.fileText()).not.toMatch(/Buy seeds|Garden\.md|Two bags/)
    await application.close()
    vault.remove()
  })
})
