/*
 * Pictures the card that syncs through a shared folder, and its diagnostics, in the browser and in
 * the Android, iOS and Mac shells. A scene describes its starting state as data: which shell,
 * whether it is connected, which files lie in the folder. The scene function sets that up before
 * the planner opens, goes to the sync settings, runs show and ends with an accessibility check.
 * The helpers below it are steps that show is put together from.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, openWith } from '../fixture'
import { fullPlan } from '../fullPlan'
import { press } from '../gestures'
import { openCloudSync } from '../openCloudSync'
import { type Shell, sharedFolder } from '../sharedFolder'
import type { Scene } from '../takePictures'

export { screens } from './fileSync'

interface Looked {
  /**
   * Left out, the planner runs as in a plain browser and no folder is joined.
   */
  shell?: Shell
  isConnected?: boolean
  stored?: Record<string, string>
  /** What stands there before the planner opens, by path. */
  files?: Record<string, string>
  /** The planner asks for a passphrase first. */
  isLocked?: boolean
  /** Of the shell's status. */
  answer?: object
  show?(page: Page): Promise<unknown>
}

const task = (title: string) => ({ id: title, title, date: '2026-03-12', startTime: '09:00', duration: 60 })
/**
 * The title is also the task's id, so two files written with the same titles are equal, while
 * different titles give tasks that a merge has to bring together.
 */
const written = (...titles: string[]) =>
  JSON.stringify({ version: 2, lastModified: '2026-03-10T18:24:00Z', data: { tasks: titles.map(task) } })
const envelope = JSON.stringify({ v: 1, enc: 'AES-GCM-256', data: btoa('x'.repeat(60)) })

const scene = (
  name: string,
  { shell, isConnected, stored = fullPlan, files = {}, isLocked, answer, show }: Looked,
): Scene => ({
  name,
  async open(page) {
    const folder = sharedFolder()
    for (const [path, text] of Object.entries(files)) {
      // Put in both places, so a scene needn't say which of them its shell reads.
      folder.files.folder.set(path, text)
      folder.files.icloud.set(path, text)
    }
    if (shell) await folder.join(page.context(), shell, isConnected)
    if (answer) {
      await page.route('**/shell', route => {
        const [operation] = route.request().postDataJSON()
        // Three operations get the canned answer; the others fall back to whichever handler was
        // registered before this one.
        return ['status', 'choose', 'read'].includes(operation) ? route.fulfill({ json: answer }) : route.fallback()
      })
    }
    await openWith(page, stored, '/?layout=classic')
    // The Unlock dialog would otherwise lie over the settings. Cancelling it leaves the data
    // locked, which is the state to be pictured.
    if (isLocked) await page.getByRole('dialog', { name: 'Unlock' }).getByRole('button', { name: 'Cancel' }).click()
    await openCloudSync(page)
    await show?.(page)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

/**
 * Scrolls the section as a whole, not just the line of text, which could leave the rest of the
 * card out of sight.
 */
const showCard = (page: Page) =>
  page.getByText('Sync through a folder another app').evaluate(text => text.closest('section')?.scrollIntoView())
const showCheck = (page: Page) =>
  page.getByText('Sync diagnostics').evaluate(text => text.closest('section')?.scrollIntoView())
const encryption = (page: Page) => page.getByRole('switch', { name: 'Encrypt the file in the folder' })

async function check(page: Page) {
  await press(page, 'Run check')
  // The Copy report button is taken as the sign that the check has ended.
  await page.getByRole('button', { name: 'Copy report' }).waitFor()
  await showCheck(page)
}

async function encrypt(page: Page) {
  await encryption(page).click()
  await page.getByLabel('Sync passphrase').fill('a lighthouse in the fog')
  await page.getByLabel('Confirm passphrase').fill('a lighthouse in the fog')
  await press(page, 'Turn on encryption')
  await expect(encryption(page)).toBeChecked()
}

export const scenes: Scene[] = [
  scene('browser', { show: check }),
  scene('android, empty', { shell: 'android', isConnected: false, show: showCard }),
  scene('ios, empty', { shell: 'ios', isConnected: false, show: showCard }),
  scene('mac, connected', { shell: 'mac', show: showCard }),
  scene('ios, icloud', {
    shell: 'ios',
    show: page => page.getByRole('switch', { name: 'iCloud sync' }).scrollIntoViewIfNeeded(),
  }),
  scene('new passphrase', {
    shell: 'android',
    async show(page) {
      await encryption(page).click()
      await page.getByLabel('Sync passphrase').fill('a lighthouse in the fog')
      // Shorter than the passphrase above, so the form answers with an alert.
      await page.getByLabel('Confirm passphrase').fill('a lighthouse')
      await press(page, 'Turn on encryption')
      await page.getByRole('alert').scrollIntoViewIfNeeded()
    },
  }),
  scene('encrypted', {
    shell: 'mac',
    async show(page) {
      await encrypt(page)
      await press(page, 'Remove encryption from the file…')
    },
  }),
  scene('plain again', {
    shell: 'mac',
    async show(page) {
      await encrypt(page)
      await press(page, 'Remove encryption from the file…')
      await page
        .getByRole('dialog', { name: 'Remove encryption' })
        .getByRole('button', { name: 'Remove encryption' })
        .press('Enter')
      await page.getByText(/^(Done|The file is already)/).scrollIntoViewIfNeeded()
    },
  }),
  scene('out of reach', {
    shell: 'mac',
    answer: { configured: true, name: 'Plans', reachable: false, kind: 'error', error: 'ENOENT: /Volumes/nas/Plans' },
    show: showCard,
  }),
  scene('failed pick', {
    shell: 'android',
    isConnected: false,
    async show(page) {
      // Registered after the planner has opened, so loading gets its usual answers and just what
      // follows is refused. Playwright asks the newest handler first.
      await page.route('**/shell', route => route.fulfill({ json: { error: 'denied', path: '/storage/Plans' } }))
      await press(page, 'Choose folder…')
      await page.getByText('The folder could not be connected').waitFor()
      await showCard(page)
    },
  }),
  scene('another app’s file', { shell: 'mac', files: { 'tolvane-sync.json': '{"notes":[]}' }, show: showCard }),
  scene('check, mac', {
    shell: 'mac',
    files: { 'tolvane-sync.json': written('Pay the rent'), 'tolvane-sync (1).json': written('Pay the rent') },
    show: check,
  }),
  scene('check, end', {
    shell: 'mac',
    files: { 'tolvane-sync.json': written('Pay the rent'), 'tolvane-sync (1).json': written('Call Marta') },
    async show(page) {
      await check(page)
      // The copy holds another task than the file, unlike in the scene before, so there is one to
      // merge.
      await press(page, 'Merge and remove copies')
      await page.getByText('1 merged').waitFor()
      await page.getByRole('button', { name: 'Copy report' }).scrollIntoViewIfNeeded()
    },
  }),
  scene('check, locked', {
    shell: 'ios',
    files: { 'tolvane-sync.json': envelope },
    isLocked: true,
    show: check,
  }),
]
