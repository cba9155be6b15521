/*
 * Pictures the WebDAV sync settings in their states, from switched off to locked by a passphrase.
 * The scene function starts a server of its own for each picture, opens the planner, lets the step
 * act on both and ends with an accessibility check. Steps fill the form with connect, which saves
 * nothing, and then save, test or scroll as the picture needs. Where the server must already hold
 * something, the step puts the file there before connecting.
 */
import type { Page } from '@playwright/test'
import { expect, expectAccessible, installBridges, openWith, phone } from '../fixture'
import { fullPlan } from '../fullPlan'
import { press } from '../gestures'
import { openCloudSync } from '../openCloudSync'
import type { Scene } from '../takePictures'
import { startWebdavServer } from '../webdavServer'

/**
 * folderSync.ts exports the same list, so a change here alters its pictures too.
 */
export const screens = [
  phone,
  { ...phone, viewport: { width: 768, height: 1024 } },
  { viewport: { width: 1440, height: 900 } },
]

const save = (page: Page) => page.getByRole('button', { name: /^Save/ }).click()

async function connect(page: Page, address: string, { appPassword = 'correct-horse', passphrase = '' } = {}) {
  await openCloudSync(page)
  await page.getByRole('switch', { name: 'Sync via WebDAV' }).check()
  await page.getByLabel('Provider').selectOption('Generic WebDAV')
  await page.getByLabel('WebDAV URL').fill(address)
  await page.getByLabel('Username').fill('ann')
  await page.getByLabel('App Password').fill(appPassword)
  // Without a passphrase the encryption switch stays untouched, and the fields below it are not
  // looked for.
  if (!passphrase) return
  await page.getByRole('switch', { name: 'Enable end-to-end encryption' }).check()
  await page.getByLabel('Sync passphrase').fill(passphrase)
  await page.getByLabel('Confirm passphrase').fill(passphrase)
}

type Server = Awaited<ReturnType<typeof startWebdavServer>>

const file = '/ZELVO/tolvane/tolvane-sync.json'
/** As another device has left it. */
const written = (data: object) => ({
  text: JSON.stringify({ schemaVersion: 1, appId: 'tolvane', lastModified: '2026-03-10T18:24:00Z', data }),
  version: 1,
  writtenAt: 0,
})

const scene = (name: string, step: (page: Page, server: Server) => Promise<unknown>, stored = fullPlan): Scene => ({
  name,
  async open(page) {
    const server = await startWebdavServer()
    // Ties the server's life to the page, so that a scene that fails halfway still has it stopped
    // when the page closes.
    page.on('close', server.stop)
    await openWith(page, stored, '/?layout=classic')
    await step(page, server)
    await expectAccessible(page, 'main [data-task-id], [data-date-column]')
  },
})

/** Goes to the last page of the welcome. */
async function endWelcome(page: Page) {
  const end = page.getByRole('button', { name: 'Set up cloud sync' })
  const next = page.getByRole('dialog').getByRole('button', { name: 'Next' })
  // isVisible answers at once instead of waiting, so the loop should start only when the welcome
  // is up. It goes by what is shown, so the number of pages may change.
  await next.waitFor()
  while (!(await end.isVisible())) await next.click()
}

const showEnd = (page: Page) => page.getByRole('button', { name: /^Save/ }).scrollIntoViewIfNeeded()
const synced = (page: Page) => expect(page.getByText('Last synced')).toBeVisible()

export const scenes: Scene[] = [
  scene('off', openCloudSync),
  scene('new', async page => {
    await openCloudSync(page)
    await page.getByRole('switch', { name: 'Sync via WebDAV' }).check()
  }),
  scene('new, end', async (page, { address }) => {
    await connect(page, address, { passphrase: 'a lighthouse in the fog' })
    // Replaces the matching confirmation that connect typed, so the two passphrases differ.
    await page.getByLabel('Confirm passphrase').fill('a lighthouse')
    await showEnd(page)
  }),
  scene('tested', async (page, { address }) => {
    await connect(page, address)
    await press(page, 'Test Connection')
    await expect(page.getByText('Connection successful!')).toBeVisible()
    await showEnd(page)
  }),
  scene('connected', async (page, { address }) => {
    await connect(page, address)
    await save(page)
    // Opened again after saving, as the time of the last sync is read there.
    await openCloudSync(page)
    await synced(page)
  }),
  scene('failing', async (page, { address }) => {
    // The form takes this password as it is; the refusal shows first after saving, then again at
    // the test.
    await connect(page, address, { appPassword: 'wrong' })
    await save(page)
    await expect(page.getByText('Authentication failed')).toBeVisible()
    await press(page, 'Test Connection')
    await expect(page.getByText('Invalid credentials')).toBeVisible()
    await page.getByText('Sync via WebDAV').scrollIntoViewIfNeeded()
  }),
  scene('encrypted', async (page, { address }) => {
    await connect(page, address, { passphrase: 'a lighthouse in the fog' })
    await save(page)
    await openCloudSync(page)
    await synced(page)
    await showEnd(page)
  }),
  scene('encryption ends', async (page, { address }) => {
    await connect(page, address, { passphrase: 'a lighthouse in the fog' })
    await save(page)
    await openCloudSync(page)
    await synced(page)
    await page.getByRole('switch', { name: 'Enable end-to-end encryption' }).uncheck()
    await showEnd(page)
  }),
  scene('insecure page', async (page, { address }) => {
    // What a browser lacks on a page that came over plain HTTP.
    await page.addInitScript('Object.defineProperty(SubtleCrypto.prototype, "encrypt", { value: undefined })')
    // scene has already opened the page by now, and an init script works only from the next load
    // on.
    await page.reload()
    await connect(page, address)
    await expect(page.getByText('encrypts only on pages').first()).toBeVisible()
    await expect(page.getByText('Stored in browser localStorage')).toBeVisible()
    await showEnd(page)
  }),
  {
    name: 'private address',
    async open(page) {
      // Stands apart from scene, as the bridge has to be installed before the page opens and no
      // server is needed: inspect reports the address as blocked but open to a grant.
      await installBridges(page, () => ({
        DesktopShellBridge: {
          proxyTrust: {
            inspect: async () => ({ blocked: true, canGrant: true, origin: 'http://192.168.1.20:8080' }),
            request: async () => ({ ok: false }),
            list: async () => [{ origin: 'http://192.168.1.7' }, { origin: 'https://cloud.home.arpa:8443' }],
          },
        },
      }))
      await openWith(page, fullPlan, '/?layout=classic')
      await connect(page, 'http://192.168.1.20:8080/dav')
      await press(page, 'Test Connection')
      await expect(page.getByText('on a private network')).toBeVisible()
      await showEnd(page)
    },
    // Of the three screens only the one 1440 wide passes.
    fits: width => width > 1000,
  },
  scene('first sync', async (page, { address, files }) => {
    // Laid down before connecting, so the first sync meets tasks on both sides and has to ask.
    files.set(file, written({ tasks: [{ id: 'rent', title: 'Pay the rent', date: '2026-03-12', startTime: '09:00' }] }))
    await connect(page, address)
    await save(page)
    await expect(page.getByText('Existing Data Found')).toBeVisible()
  }),
  scene('unlock', async (page, { address, files }) => {
    // The data is sixty letters x in base64, which no passphrase decrypts, as AES-GCM checks a
    // tag. The text comes after the spread to replace the plain one.
    files.set(file, { ...written({}), text: JSON.stringify({ v: 1, enc: 'AES-GCM-256', data: btoa('x'.repeat(60)) }) })
    await connect(page, address)
    await save(page)
    await page.getByLabel('Sync passphrase').fill('a lighthouse')
    await press(page, 'Unlock')
    await expect(page.getByText('Wrong sync passphrase')).toBeVisible()
  }),
  scene('welcome', endWelcome, {}),
  scene(
    'from the welcome',
    async page => {
      await endWelcome(page)
      await press(page, 'Set up cloud sync')
      await expect(page.getByRole('switch', { name: 'Sync via WebDAV' })).toBeInViewport()
    },
    {},
  ),
]
