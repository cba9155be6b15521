/*
 * Keeps one day's note and tasks equal between two devices of one household: a Playwright page
 * with a vault folder, and a tab in another browser without one. Both join the same sync server,
 * then take turns at ticking, undoing, editing and writing while a simulated editor keeps typing
 * into the note file. Changes are followed on the other device's screen, in its storage and in the
 * file. At the end both devices must agree with the file, and no typed word may be lost.
 */
import { guest, longDone, openWith } from '../fixture'
import { type Household, openHousehold } from '../ownSyncServer'
import { openVaultFolder } from '../vaultFolder'
import { typeInEditor } from '../vaultSteps'
import { type Tab, tabOf } from './browsers'
import { test as base, expect, fill, press, pressKeys, see } from './road'

const test = base.extend<{ household: Household }>({
  // The other device has no clock of its own making.
  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
  now: async ({}, use) => use(new Date().toISOString()),
  stored: { ...guest, ...longDone, 'dar-adarave-use-24h-clock': 'true' },
  viewport: { width: 1280, height: 800 },
  // biome-ignore lint/correctness/noEmptyPattern: the same
  household: async ({}, use) => {
    const household = await openHousehold()
    await use(household)
    await household.remove()
  },
})

/**
 * For changes that have to travel through the vault file or the sync server before they can be
 * seen.
 */
const soon = { timeout: 40_000 }
/**
 * An expression for the page, undefined until the card is there. The title goes between single
 * quotes as it is, so it must not contain one.
 */
const card = (title: string) =>
  `[...document.querySelectorAll('[data-date-column] [data-task-id]')].find(card => card.innerText.includes('${title}'))`

/**
 * Each device gets a token of its own, but the account and the passphrase must be the same on
 * both, or one could not read what the other encrypted. The closed dialog shows that saving is
 * done.
 */
async function joinHousehold(tab: Tab, household: Household, name: string) {
  await press(tab, 'Settings')
  await press(tab, 'Cloud Sync')
  await press(tab, 'Sync via DIDUViviva')
  await fill(tab, 'Vault URL', household.vaultUrl)
  await fill(tab, 'Device token', household.addDevice(name))
  await fill(tab, 'Account ID', household.accountId)
  await press(tab, 'Enable end-to-end encryption')
  await fill(tab, 'Sync passphrase', 'lighthouse')
  await fill(tab, 'Confirm passphrase', 'lighthouse')
  await press(tab, 'Save & Enable')
  await see(tab, `!document.querySelector('[role=dialog]')`)
}

/** All that a device knows of the day. */
async function dayOn(tab: Tab, day: string) {
  const [tasks, notes] = (await tab.read(
    `['tasks', 'daily-notes'].map(name => JSON.parse(localStorage.getItem('dar-adarave-' + name)))`,
  )) as [Record<string, unknown>[], Record<string, { text: string }>]
  // Gives lines such as "13:30 Water Chromium false", where a missing completed counts as false.
  // They are sorted because the stored order may differ between devices.
  const lines = tasks.filter(({ date }) => date === day)
  return {
    text: notes[day]?.text,
    tasks: lines.map(({ title, startTime, completed }) => `${startTime} ${title} ${completed === true}`).sort(),
  }
}

async function openNote(tab: Tab) {
  await press(tab, 'Daily Note')
  // What stands there already is shown first.
  await press(tab, 'Edit Daily Note')
  await see(tab, `document.activeElement.matches('textarea')`)
}

async function writeLine(tab: Tab, line: string) {
  await openNote(tab)
  // The first newline starts a line of its own, and the last one ends it, which deleteLine relies
  // on.
  await tab.type(`\n${line}\n`)
  await pressKeys(tab, 'Escape')
}

/**
 * Selects the line with whatever follows on it, newline included: a line at 50 whose newline is at
 * 78 is selected from 50 to 79. The line must be in the field and end with a newline.
 */
async function deleteLine(tab: Tab, line: string) {
  await openNote(tab)
  await tab.read(`(field => {
    const start = field.value.indexOf(${JSON.stringify(line)})
    field.setSelectionRange(start, field.value.indexOf('\\n', start) + 1)
  })(document.activeElement)`)
  await pressKeys(tab, 'Backspace')
  await pressKeys(tab, 'Escape')
}

test('a note and its tasks are the same in a vault and on a device without one', async ({
  household,
  page,
  tab: other,
}, { project }) => {
  test.skip(project.name === 'WebKit', 'it takes a minute')
  test.setTimeout(480_000)
  const vault = await openVaultFolder(page)
  // Wraps the Playwright page as a Tab, so that the same steps serve both devices.
  const laptop = tabOf(page)
  const today = String(await page.evaluate(() => new Date().toLocaleDateString('sv')))
  const note = `${today}.md`
  const text = () => vault.read(note) ?? ''
  vault.write(note, '## Tasks\n- [ ] 09:00 Dentist\n- [ ] 11:00 Water\n- [ ] 13:00 Supper\n\nWords\n')
  const connected = { 'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, vaultName: 'vault' }) }
  await openWith(page, connected, '/?layout=classic&view=day')
  await see(laptop, card('Dentist'))
  await joinHousehold(laptop, household, 'laptop')
  await other.open('/?layout=classic&view=day')
  await joinHousehold(other, household, 'other')
  await see(other, card('Dentist'))

  // Writes into the same file as the devices do, so a sync that overwrote the note with an older
  // text would lose one of its words.
  const editor = typeInEditor(vault, note, 7000)
  // Each device is once the one that acts and once the one that watches. The second turn leaves
  // Water at 13:30 with Chromium in its title.
  for (const [here, there, name, hour] of [
    [other, laptop, 'Firefox', '12'],
    [laptop, other, 'Chromium', '13'],
  ] as const) {
    await press(here, 'Mark complete', 'Dentist')
    await expect.poll(text, soon).toMatch(/- \[x\] 09:00.* Dentist/)
    await see(there, `${card('Dentist')}.querySelector('[aria-label="Mark incomplete"]')`)
    // With the line's reference, the task has got another id, which undo has to follow.
    await expect.poll(async () => (await dayOn(here, today)).text, soon).toMatch(/- \[x\] 09:00.* \^tl-/)
    await pressKeys(here, 'Control', 'z')
    await press(here, 'Edit', 'Water')
    await fill(here, 'Title', `Water ${name}`)
    await press(here, 'Time')
    for (const part of [hour, '30', 'OK']) await press(here, part)
    await press(here, 'Save Changes')
    await see(here, card(name))
    await writeLine(here, `- [ ] 20:00 Read in ${name}`)
    await see(there, card(`Read in ${name}`))
    await expect.poll(text, soon).toMatch(new RegExp(`- \\[ \\] ${hour}:30.* Water ${name}`))
    await expect.poll(text, soon).toMatch(/- \[ \] 09:00.* Dentist/)
  }
  const line = '- [ ] 20:00 Read in Chromium'
  // The line was written on the laptop, and deleteLine can select it here once this device holds
  // it.
  await expect.poll(async () => (await dayOn(other, today)).text, soon).toContain(line)
  await deleteLine(other, line)
  await expect.poll(text, soon).not.toContain(line)
  editor.stop()
  // The editor is stopped first, because a word typed between this read and the write would be
  // lost. Supper is thereby deleted from outside the planner.
  vault.write(note, text().replace(/.*Supper.*\n/, ''))
  // Dentist is open again through undo, Water was given a new title without the tag, and Supper
  // and the Chromium line are gone.
  const tasks = ['09:00 Dentist #obsidian false', '13:30 Water Chromium false', '20:00 Read in Firefox #obsidian false']
  for (const tab of [laptop, other])
    await expect(async () => {
      // The user comes back to the planner, which then reads the note.
      await page.evaluate(() => window.dispatchEvent(new Event('focus')))
      // The file is read anew on each attempt, since a sync may still be changing it.
      expect(await dayOn(tab, today)).toEqual({ text: text(), tasks })
    }).toPass(soon)
  // Capitalised "Words" from the first text doesn't match, so these are the editor's words,
  // compared in order and number.
  expect(text().match(/word\d+/g)).toEqual(editor.words)
  vault.remove()
})
