/*
 * Connects the planner to a vault of daily notes in two ways and checks that tasks, ticks and
 * typed text reach the right note. The browser tests replace the directory picker with one that
 * hands out folders of the origin's private file system, so readNote can look into the same folder
 * from inside the page. The phone tests put objects into the page as native bridges and keep their
 * notes in localStorage, where readStored finds them. Writing follows some time after a key press,
 * so results are polled.
 */
import type { Page } from '@playwright/test'
import { expect, guest, installBridges, phone, readStored, test } from './fixture'
import { openTab, press } from './gestures'
import { openDay } from './vaultSteps'

// The vault in a folder that the browser hands out, and in a phone's shell.

const task = (id: string, title: string, startTime: string) => ({
  id,
  title,
  date: '2026-03-11',
  startTime,
  duration: 30,
})
const connected = {
  ...guest,
  'dar-adarave-tasks': JSON.stringify([task('call', 'Call the bank', '14:00'), task('milk', 'Buy milk', '15:00')]),
  'dar-adarave-obsidian-config': JSON.stringify({ enabled: true, completionLogEnabled: true }),
}
const today = '2026-03-11.md'

/**
 * Runs in the page, as the folder belongs to its origin. A missing file gives null, and a missing
 * vault is made on the way, so polling can begin before the planner has written anything.
 */
const readNote = (page: Page, name: string, vault = 'Notes') =>
  page.evaluate(
    async ([file, vault]) => {
      const folder = await (await navigator.storage.getDirectory()).getDirectoryHandle(vault, { create: true })
      const read = async () => {
        const handle = await folder.getFileHandle(file).catch(() => null)
        return handle && (await handle.getFile()).text()
      }
      // Once more, if it was replaced just now.
      return read().catch(read)
    },
    [name, vault] as const,
  )

/**
 * The first key must reach the page and not a text field, so an open editor or dialog in that
 * window has to be closed before.
 */
async function addToVault(page: Page, title: string) {
  await page.keyboard.press('n')
  await page.getByRole('combobox', { name: 'Title' }).fill(`${title} #obsidian`)
  await page.keyboard.press('Enter')
}

test.describe('in the browser', () => {
  test.use({ stored: { ...connected, 'dar-adarave-obsidian-config': '' } })
  // Set on the context before the first goto, so that a window opened later with newPage has the
  // picker too.
  test.beforeEach(({ context }) =>
    context.addInitScript(() => {
      // sessionStorage belongs to one tab and is read at each call: one window can pick Others
      // while the next still gets Notes.
      const pick = async () =>
        (await navigator.storage.getDirectory()).getDirectoryHandle(sessionStorage.shown ?? 'Notes', { create: true })
      Object.assign(window, { showDirectoryPicker: pick })
    }),
  )

  test('two windows write into one note, and both texts stay', async ({ page, context }) => {
    await page.goto('/?layout=classic')
    await press(page, 'Settings')
    await page.getByRole('dialog').getByRole('button', { name: 'Obsidian Integration' }).press('Enter')
    await press(page, 'Select Vault')
    await expect(page.getByText('Sync complete')).toBeVisible()
    await page.keyboard.press('Escape')
    await addToVault(page, 'Call the plumber')
    await expect.poll(() => readNote(page, today)).toMatch(/- \[ \] .*Call the plumber \^tl-/)

    const other = await context.newPage()
    await other.goto('/?layout=classic')
    // Both editors are open before either is typed in, so neither starts from the other's words. A
    // save that simply replaced the note would lose one of the two lines.
    const [here, there] = [await openDay(page), await openDay(other)]
    await here.pressSequentially('\nTyped here')
    await there.pressSequentially('\nTyped there')
    await other.keyboard.press('Escape')
    await page.keyboard.press('Escape')
    await expect.poll(() => readNote(page, today)).toContain('Typed here')
    await expect.poll(() => readNote(page, today)).toContain('Typed there')
    await page.reload()
    const note = await openDay(page)
    await expect(note).toHaveValue(/Typed here/)
    await expect(note).toHaveValue(/Typed there/)
    expect((await readNote(page, today))?.match(/Call the plumber/g)).toHaveLength(1)
  })

  test('a vault that one window leaves is left by the other, and keeps what it was given', async ({
    page,
    context,
  }) => {
    await page.goto('/?layout=classic')
    await press(page, 'Settings')
    await page.getByRole('dialog').getByRole('button', { name: 'Obsidian Integration' }).press('Enter')
    await press(page, 'Select Vault')
    // Buy milk has no #obsidian tag. With the log on, its tick is what brings it into the note.
    await page.getByRole('switch', { name: 'Completion log' }).check()
    await expect(page.getByText('Sync complete')).toBeVisible()
    const other = await context.newPage()
    await other.goto('/?layout=classic')
    const milk = other.getByRole('group', { name: 'Buy milk' })
    await expect(milk).toBeVisible()
    await addToVault(other, 'Call the plumber')
    await expect.poll(() => readNote(page, today)).toContain('Call the plumber')
    await milk.getByRole('button', { name: 'Mark complete' }).click()
    await expect.poll(() => readNote(page, today)).toContain('Buy milk')

    await page.evaluate(() => sessionStorage.setItem('shown', 'Others'))
    await press(page, 'Change Vault')
    await expect(other.getByRole('group', { name: 'Call the plumber' })).toHaveCount(0)
    await expect.poll(() => readStored(page, 'tolvane-vault-choice')).toBeNull()
    await addToVault(other, 'Water the roses')
    await expect.poll(() => readNote(page, today, 'Others')).toContain('Water the roses')
    // The checks below look at the notes once, and would pass too early if a write to the old
    // vault still waited on a timer.
    for (const window of [page, other]) await window.clock.fastForward(15_000)
    expect(await readNote(page, today)).not.toContain('roses')
    expect(await readNote(page, today, 'Others')).not.toMatch(/Buy milk|plumber/)
    await expect(other.getByRole('group', { name: 'Call the plumber' })).toHaveCount(0)

    await press(page, 'Disconnect')
    await expect(other.getByRole('group', { name: 'Water the roses' })).toHaveCount(0)
    for (const window of [page, other]) await window.clock.fastForward(15_000)
    await expect(page.getByRole('button', { name: 'Select Vault' })).toBeVisible()
    // Both windows share localStorage, so either can be asked. A missing config counts as off.
    expect((await readStored(other, 'dar-adarave-obsidian-config'))?.enabled).toBeFalsy()
  })
})

for (const shell of ['Android', 'iOS']) {
  test.describe(shell, () => {
    test.use({ ...phone, stored: connected })

    test('the phone writes tasks and notes into the vault of its shell', async ({ page }) => {
      // The bridge functions run in the page and can't see the loop's variable.
      await page.addInitScript(name => sessionStorage.setItem('shell', name), shell)
      await installBridges(page, () => {
        // Kept in localStorage to outlive the reload below.
        const notes = () => JSON.parse(localStorage.getItem('test-notes') ?? '{}')
        const write = (name: string, text: string) => {
          // A refused write answers false and leaves the old text as it was.
          if (sessionStorage.getItem('locked')) return false
          localStorage.setItem('test-notes', JSON.stringify({ ...notes(), [name]: text }))
          return true
        }
        return {
          ...(sessionStorage.getItem('shell') === 'iOS' && { TolvaneIOS: {} }),
          TolvaneNative: {},
          TolvaneObsidian: {
            getVaultConfig: () => JSON.stringify({ configured: true, folder: '', pattern: 'yyyy-MM-dd' }),
            getDailyNote: (date: string) => notes()[date] ?? '',
            writeDailyNote: write,
            // No note, or one with empty text, gives an empty string instead of JSON.
            getNote: (name: string) => (notes()[name] ? JSON.stringify({ text: notes()[name] }) : ''),
            writeNote: write,
          },
        } as never
      })
      const noteOf = async (name: string) => (await readStored(page, 'test-notes'))?.[name]
      await page.goto('/?layout=classic')
      await openTab(page, 'Timeline')
      const tick = (title: string) =>
        page.getByRole('group', { name: title }).getByRole('button', { name: 'Mark complete' }).tap()
      await tick('Call the bank')
      await expect.poll(() => noteOf('2026-03-11')).toMatch(/✅ \d\d:\d\d Call the bank/)

      // A note that can't be written now waits, also while the page is closed.
      await page.evaluate(() => sessionStorage.setItem('locked', 'yes'))
      await tick('Buy milk')
      await expect.poll(() => readStored(page, 'tolvane-bridge-outbox').then(JSON.stringify)).toContain('Buy milk')
      await page.evaluate(() => sessionStorage.removeItem('locked'))
      await page.reload()
      // The earlier tick must still be there and come first; [\s\S] lets line breaks stand between
      // the two.
      await expect.poll(() => noteOf('2026-03-11')).toMatch(/Call the bank[\s\S]*Buy milk/)
    })
  })
}
