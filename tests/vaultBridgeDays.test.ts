import { cpSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import { createVaultClient } from '../src/syncServer/client/vaultClient'
import { expect, expectAccessible } from './fixture'
import { press } from './gestures'
import type { Household } from './ownSyncServer'
import { newDevice } from './syncSteps'
import {
  besideVault,
  card,
  connect,
  openNotesApp,
  openVaultSettings,
  pair,
  soon,
  test,
  today,
} from './vaultBridgeSteps'
import { openVaultFolder } from './vaultFolder'

// What becomes of notes and plans over days: copies of the vault that sleep, servers that fail, notes that come and go.

test.use(besideVault)

const address = '/?layout=classic&view=day'
const complete = { name: 'Mark complete' }

test('after a night without the notes app, another laptop goes on, and each line stands once', async ({
  page,
  household,
  browser,
  address: planner,
  now,
}) => {
  test.slow()
  const vault = await openVaultFolder(page)
  vault.write(today, '## Tasks\n- [ ] 14:00 Dentist\n\nWords\n')
  await page.goto(address)
  await connect(page, household, 'laptop')
  // Evening and again get this same map, so the reopened application counts as the same device,
  // while morning gets a fresh map and is another one.
  const device = new Map()
  const evening = await openNotesApp(page, vault.root, device)
  await pair(page, evening)
  await evening.close()

  await page.clock.fastForward('04:00:00')
  await card(page, 'Dentist').getByRole('button', complete).click()
  vault.write(today, `${vault.read(today)}- [ ] 18:00 Supper\n`)
  await page.clock.fastForward(60_000)
  // With the application closed, the tick on the card stays out of the file, although the page
  // could reach the folder itself: in a paired vault the box waits for a plugin to write it.
  expect(vault.read(today)).toContain('- [ ] 14:00 Dentist')

  // Another copy of the vault wakes up first, beside a planner of its own.
  const context = await newDevice(browser, { address: planner, now, stored: besideVault.stored })
  const other = await context.newPage()
  const copy = await openVaultFolder(other)
  // The copy takes the pairing along with the notes, as morning is never paired by hand. It still
  // has Dentist open and already has Supper.
  cpSync(vault.root, copy.root, { recursive: true })
  await other.goto(address)
  // This page needs the same four hours before its application is opened, which measures its
  // offset from the page at that moment.
  await other.clock.fastForward('04:00:00')
  const morning = await openNotesApp(other, copy.root)
  // The page beside this copy is not connected to the server yet, so the tick can only have come
  // by way of the plugin.
  await expect.poll(() => copy.read(today), soon).toContain('- [x] 14:00 Dentist')
  await connect(other, household, 'other laptop')
  await expect(card(other, 'Supper')).toBeVisible(soon)
  await page.clock.fastForward(60_000)
  await expect(card(page, 'Supper')).toBeVisible(soon)

  // The server goes down in the middle of it.
  await card(page, 'Supper').getByRole('button', complete).click()
  await page.clock.fastForward(3000)
  await household.stop()
  copy.write(today, `${copy.read(today)}- [ ] 20:00 Walk\n`)
  await page.clock.fastForward(30_000)
  await household.restart()
  await page.clock.fastForward(60_000)
  await expect.poll(() => copy.read(today), soon).toContain('- [x] 18:00 Supper')
  await expect(card(page, 'Walk')).toBeVisible(soon)

  // Whatever carries the notes about brings them to the first laptop.
  cpSync(join(copy.root, today), join(vault.root, today))
  const again = await openNotesApp(page, vault.root, device)
  await page.clock.fastForward(60_000)
  const settings = await openVaultSettings(page)
  // The application has been opened three times by now, yet two entries are expected, since the
  // first laptop's second opening reuses its map.
  await expect(settings.getByText('Linux: current')).toHaveCount(2, soon)
  await card(other, 'Walk').getByRole('button', complete).click()
  await other.clock.fastForward(10_000)
  await expect.poll(() => `${vault.read(today)}${copy.read(today)}`, soon).toContain('- [x] 20:00 Walk')
  // Splitting at a word gives two pieces when it occurs once, three when a line was doubled and
  // one when it was lost. A note that is gone gives undefined and fails as well.
  for (const { read } of [vault, copy])
    for (const word of ['Dentist', 'Supper', 'Walk', 'Words']) expect(read(today)?.split(word)).toHaveLength(2)

  for (const application of [morning, again]) await application.close()
  for (const { remove } of [vault, copy]) remove()
  await context.close()
})

/** All that whoever runs the server can read in its file, also what is only written in another way. */
async function hostReads(household: Household): Promise<string> {
  const text = await household.fileText()
  const coded = text.match(/[\w+/-]{16,}/g) ?? []
  // Base64 packs three bytes into four characters, so a run that begins with foreign characters
  // decodes only from the right offset. Greek is R3JlZWs: in a run that starts with xR3JlZWs,
  // offset 0 yields garbage and offset 1 the word. Four offsets cover every alignment.
  const decoded = coded.flatMap(piece => [0, 1, 2, 3].map(from => Buffer.from(piece.slice(from), 'base64').toString()))
  return [text, ...decoded].join('\n')
}

test.describe('with goals', () => {
  // A second use of stored replaces the whole value, so the settings from besideVault are spread
  // in again beside the switch for goals.
  test.use({ stored: { ...besideVault.stored, 'dar-adarave-goals-projects-enabled': 'true' } })

  test('a goal knows its note, whatever becomes of it, and the server’s host knows neither', async ({
    page,
    household,
  }) => {
    test.slow()
    const vault = await openVaultFolder(page)
    await page.goto(address)
    await connect(page, household, 'laptop')
    const application = await openNotesApp(page, vault.root)
    await pair(page, application)

    await page.keyboard.press('g')
    await page.getByRole('button', { name: 'Add Goal' }).first().click()
    const form = page.getByRole('dialog')
    await page.keyboard.type('Learn Greek')
    await form.getByLabel('Description').fill('For a summer on Crete')
    await form.getByRole('switch', { name: /^Create a note in Obsidian/ }).check()
    await page.keyboard.press('Enter')
    await expect.poll(() => vault.read('Goals/Learn Greek.md'), soon).toContain('For a summer on Crete')
    const goal = page.getByRole('article').filter({ hasText: 'Learn Greek' })
    const passMinute = () => page.clock.fastForward(60_000)
    const note = goal.getByRole('button', { name: 'Open goal note in Obsidian' })
    await passMinute()
    await expect(note).toHaveAttribute('title', /Goals\/Learn Greek/, soon)

    // Filled in the vault, then renamed and deleted there
    vault.write('Goals/Learn Greek.md', `${vault.read('Goals/Learn Greek.md')}Verbs first\n`)
    await press(page, 'Edit goal')
    await expect(form.getByText('Verbs first')).toBeVisible(soon)
    await page.keyboard.press('Escape')
    renameSync(join(vault.root, 'Goals/Learn Greek.md'), join(vault.root, 'Greek.md'))
    // Each attempt gives the planner another minute and then up to two real seconds, so a change
    // that needs several rounds can still be met within the 40 seconds of soon.
    await expect(async () => {
      await passMinute()
      await expect(note).toHaveAttribute('title', /\WGreek/, { timeout: 2000 })
    }).toPass(soon)
    rmSync(join(vault.root, 'Greek.md'))
    await expect(async () => {
      await passMinute()
      await expect(goal.getByLabel('Obsidian note missing')).toBeVisible({ timeout: 2000 })
    }).toPass(soon)

    const read = await hostReads(household)
    // Shows that the server's file held something and was read; on an empty text the next check
    // would pass for nothing.
    expect(read).toContain('pairing-meta')
    expect(read).not.toMatch(/Greek|Crete|Verbs|Goals\//)
    await application.close()
    vault.remove()
  })
})

test('says what is in the way, passes over what isn’t for it, and writes nothing then', async ({ page, household }) => {
  test.slow()
  const vault = await openVaultFolder(page)
  vault.write(today, `## Tasks\n- [ ] 14:00 Dentist\n\n${'It rained. '.repeat(1000)}\n`)
  await page.goto(address)
  await connect(page, household, 'laptop')
  const application = await openNotesApp(page, vault.root)
  await pair(page, application)
  await card(page, 'Dentist').getByRole('button', complete).click()
  await expect.poll(() => vault.read(today), soon).toContain('- [x] 14:00 Dentist')
  const before = vault.read(today)

  // Rows that were sealed with a key of somebody else
  const client = createVaultClient({ vaultUrl: household.vaultUrl, vaultToken: household.addDevice('stranger') })
  const envelope = Buffer.from('{"v":1,"iv":"AAAAAAAAAAAAAAAA","ct":"AAAAAAAAAAAAAAAAAAAAAAAA"}').toString('base64')
  // One envelope under three ids, sent with the token of a further device but into the household's
  // own account. Settings must then count one change held back, and the note must not differ by a
  // character.
  const rows = ['int:a', 'obs:a', 'act:a'].map(entityId => ({ entityId, envelope, createdAt: 0 }))
  await client.batch('tolvane-bridge', { accountId: household.accountId, rows })
  const settings = await openVaultSettings(page)
  await expect(async () => {
    await page.clock.fastForward(5 * 60_000)
    await expect(settings.getByText('Changes it is holding back: 1')).toBeVisible({ timeout: 2000 })
  }).toPass(soon)
  await expectAccessible(page, 'main')
  await page.keyboard.press('Escape')
  expect(vault.read(today)).toBe(before)

  // No room on the server's disk: what is typed waits.
  await household.fill()
  await card(page, 'Dentist').getByRole('button', { name: 'Mark incomplete' }).click()
  await expect(async () => {
    await page.clock.fastForward(60_000)
    await expect(page.getByText(/^Vault changes are not arriving/)).toBeVisible({ timeout: 2000 })
  }).toPass(soon)
  await household.restart()
  await page.clock.fastForward(120_000)
  await expect.poll(() => vault.read(today), soon).toContain('- [ ] 14:00 Dentist')

  // The plugin's sign of life is damaged: the notes are left alone.
  await application.close()
  // The text breaks off inside a string, so it can't be parsed as JSON. The tick further down must
  // then stay out of the note, even with the folder in reach.
  vault.write('.tolvane/heartbeat', '{"ts": "2026-0')
  const last = vault.read(today)
  await page.clock.fastForward(5 * 60_000)
  await card(page, 'Dentist').getByRole('button', complete).click()
  await page.clock.fastForward(10_000)
  await openVaultSettings(page)
  await expect(settings.getByText(/^Obsidian is not running on this device/)).toBeVisible(soon)
  await expectAccessible(page, 'main')
  expect(vault.read(today)).toBe(last)

  // The server has withdrawn the token that the vault was paired with.
  household.withdraw('laptop')
  // The name laptop is the one that connect registered. The vault isn't paired again here, so the
  // reopened plugin finds its old token with the folder and is turned away.
  const again = await openNotesApp(page, vault.root)
  await expect.poll(() => again.settings().textContent, soon).toContain('no longer accepts the token')
  expect(vault.read(today)).toBe(last)
  await again.close()
  vault.remove()
})
