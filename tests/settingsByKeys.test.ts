/*
 * Walks through the settings with the keyboard alone and collects the names of the controls after
 * whose press the focus has fallen to the page's body. focusNext picks the next control inside the
 * page, and pressAll presses it, closes what came up and has the settings reopened if they went
 * away. The list of pressed names is the state they share: focusNext reads it, pressAll adds to
 * it, and the walk ends when no new name turns up. Both tests expect the collected list to be
 * empty.
 */
import type { Page } from '@playwright/test'
import { expect, guest, longDone, phone, test } from './fixture'
import { openTab, press } from './gestures'
import { connectPageVault } from './pageVault'

const server = { username: 'ann', appPassword: 'secret', webdavUrl: 'https://cloud.example.com/dav', enabled: true }

test.use({
  stored: {
    ...guest,
    ...longDone,
    'dar-adarave-cloud-sync-config': JSON.stringify({ ...server, provider: 'webdav', syncFolder: 'plans' }),
    'dar-adarave-auto-backup-config': JSON.stringify({ remote: { ...server, provider: 'webdav', frequency: 'daily' } }),
    'dar-adarave-ics-calendars': JSON.stringify([{ id: 'work', name: 'Work', url: 'https://example.com/work.ics' }]),
    'dar-adarave-trmnl-config': JSON.stringify({ enabled: true, webhookUrl: 'https://display.example.com/me' }),
    'dar-adarave-ai-config': JSON.stringify({ enabled: true, provider: 'custom', baseUrl: 'https://ai.example.com' }),
    'tolvane-multi-user-enabled': 'true',
    'tolvane-users': JSON.stringify([{ id: '1', syncId: 'ann', name: 'Ann', updatedAt: '2026-03-01T08:00:00Z' }]),
  },
})

/** Opens the planner with a vault, and with servers that take a while to answer nothing. */
async function openPlanner(page: Page) {
  await page.goto('/?layout=classic')
  await connectPageVault(page, [])
  // An init script takes effect at the next load only, hence the reload at the end. The route is
  // set before it too, so that requests of the start are already held.
  await page.addInitScript(() => {
    const pick = async () => (await navigator.storage.getDirectory()).getDirectoryHandle('vault')
    Object.assign(window, { showDirectoryPicker: pick })
  })
  // The 80 ms have to stay below the 150 ms that pressAll waits, so that a failure shows before
  // the focus is looked at. The catch covers a page that has gone by then.
  await page.route('**/api/**', route => setTimeout(() => route.abort().catch(() => {}), 80))
  await page.reload()
}

/** A finger's keyboard closes with Enter, and its field is left. */
const fields = 'input:not([type=checkbox], [type=radio], [type=range], [type=file])'

/**
 * Gives the focus to the first button, switch or text field below that hasn't been pressed yet, and answers its name; null
 * when all have been. One with another name or state is another.
 */
const focusNext = (page: Page, within: string, pressed: string[]) =>
  page.evaluate(
    ({ within, pressed, fields }) => {
      // A switch "Sync" that is off in the section "Cloud" is "Cloud · Sync · false". Once pressed
      // it ends in "true", so it is pressed a second time, and then both names are known. Controls
      // that share a name count as one.
      const nameOf = (control: HTMLElement & Partial<Pick<HTMLInputElement, 'labels'>>) =>
        [
          control.closest('section:has(h3 [aria-expanded])')?.querySelector('h3')?.textContent,
          control.getAttribute('aria-label') ?? (control.textContent || control.labels?.[0]?.textContent),
          control.getAttribute('aria-checked'),
        ]
          .filter(Boolean)
          .join(' · ')
      const kinds = ['button', '[role=switch]', ...(matchMedia('(pointer: coarse)').matches ? [] : [fields])]
      // Goes kind by kind, not in the order of the page. The buttons in an h3 are left out, since
      // pressing them would fold the sections.
      const controls = kinds.flatMap(kind => [
        ...document.querySelectorAll<HTMLElement>(`${within} ${kind}:not(:disabled, [aria-disabled=true], h3 *)`),
      ])
      const next = controls.find(control => control.checkVisibility() && !pressed.includes(nameOf(control)))
      next?.focus()
      return next ? nameOf(next) : null
    },
    { within, pressed, fields },
  )

const isLost = (page: Page) => page.evaluate(() => document.activeElement === document.body)

/** Presses all that is to be pressed there, also what comes by that. Answers what has thrown the user off the page. */
async function pressAll(page: Page, within: string, reopen: () => Promise<void>, pressed: string[]) {
  const lost: string[] = []
  const opened = page.locator('[role=dialog], [role=alertdialog], [role=menu]')
  // Settings that are a dialog themselves are counted here, so the Escapes below stop before
  // closing them.
  const below = await opened.count()
  for (;;) {
    const name = await focusNext(page, within, pressed)
    if (name === null) return lost
    pressed.push(name)
    // In a text field, Space would only type a blank.
    await page.keyboard.press((await page.locator(`${fields}:focus`).count()) ? 'Enter' : 'Space')
    // Until the servers have answered.
    await page.waitForTimeout(150)
    while ((await opened.count()) > below) {
      await page.keyboard.press('Escape')
      await page.waitForTimeout(50)
    }
    // Has to come before reopen, which may move the focus itself.
    if (await isLost(page)) lost.push(name)
    await reopen()
  }
}

test('in the settings, no press by keys loses its place', async ({ page }) => {
  test.setTimeout(240_000)
  await openPlanner(page)
  const dialog = page.getByRole('dialog', { name: 'Settings' })
  async function open() {
    if (await dialog.isVisible()) return
    await press(page, 'Settings')
    // The last of all.
    await dialog.getByRole('button', { name: 'ZELVO Integrations' }).waitFor()
  }
  await open()
  const closed = dialog.locator('h3 [aria-expanded=false]')
  // The locator is evaluated anew each time: an opened section no longer matches, so the first one
  // is the next that is closed.
  while (await closed.count()) await closed.first().press('Enter')
  await dialog.getByRole('button', { name: 'Activity Log' }).waitFor()
  // "Close" passes as pressed already, since it would only shut the dialog.
  expect(await pressAll(page, '[role=dialog]', open, ['Close'])).toEqual([])
})

test.describe('on a phone', () => {
  test.use(phone)

  test('no press by keys loses its place in the settings, nor between their pages', async ({ page }) => {
    test.setTimeout(240_000)
    await openPlanner(page)
    await openTab(page, 'Settings')
    // From here on, Enter presses what has the focus, whatever else it does.
    await page.keyboard.press('Tab')
    const rows = page.locator('main button:has(.lucide-chevron-right)')
    await rows.first().waitFor()
    const tiles = ['Frames', 'Routines', 'Habits', 'AI']
    const lost: string[] = []
    // The names are read once, before the first row is opened.
    for (const name of [...tiles, ...(await rows.allTextContents()).filter(name => !name.startsWith('Help'))]) {
      // The word boundary lets a name go on after the title, yet keeps "AI" from matching "AIM".
      const row = page.getByRole('main').getByRole('button', { name: new RegExp(`^${name}\\b`) })
      const heading = page.locator('main h2[tabindex]')
      async function open() {
        if (await heading.isVisible()) return
        await row.press('Enter')
        await expect(heading).toBeFocused()
      }
      await open()
      // "Settings" is the way back, which the next line presses itself to see that the focus
      // returns to the row.
      lost.push(...(await pressAll(page, 'main', open, ['Settings'])))
      await page.getByRole('main').getByRole('button', { name: 'Settings', exact: true }).press('Enter')
      await expect(row).toBeFocused()
    }
    expect(lost).toEqual([])
  })
})
