import { readFile } from 'node:fs/promises'
import type { AddressInfo } from 'node:net'
import type { Page, Route } from '@playwright/test'
import { loadEnv } from 'vite'
import { startStandIn } from '../hosted/standIn'
import { startServer } from '../server/server'
import type { Account } from '../src/accounts'
import { test as base, expect, expectAccessible } from './fixture'

// One worker, so that one stand-in serves them all.
base.describe.configure({ mode: 'default' })

/** Where the page with accounts looks for its service: each run has one of its own. */
const builtInService = 'http://127.0.0.1:4199'

const test = base.extend<{ openDevice(): Promise<Page> }, { service: string }>({
  stored: {},
  address: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the names of what a fixture needs from here
    async ({}, use) => {
      const server = await startServer('dist-account', 0)
      await use(`http://127.0.0.1:${(server.address() as AddressInfo).port}`)
      server.close()
    },
    { scope: 'worker' },
  ],
  service: [
    // biome-ignore lint/correctness/noEmptyPattern: see above
    async ({}, use) => {
      const standIn = await startStandIn()
      await use(standIn.address)
      await standIn.close()
    },
    { scope: 'worker' },
  ],
  openDevice: async ({ browser, service }, use) => {
    await use(async () => {
      const context = await browser.newContext()
      await context.route(`${builtInService}/**`, route =>
        route.continue({ url: route.request().url().replace(builtInService, service) }),
      )
      const page = await context.newPage()
      await page.goto('/')
      return page
    })
  },
})

async function loseAnswer(route: Route, service: string) {
  await route.fetch({ url: route.request().url().replace(builtInService, service) })
  await route.abort()
}

const password = 'a long password'

async function register(page: Page): Promise<string> {
  const email = `${crypto.randomUUID()}@example.org`
  await page.getByRole('button', { name: '还没有账号？注册' }).click()
  await page.getByLabel('昵称').fill('小安')
  await page.getByLabel('邮箱').fill(email)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.getByLabel('再输一次密码').fill(password)
  await page.keyboard.press('Enter')
  await expect(titleField(page)).toBeVisible()
  return email
}

async function signIn(page: Page, email: string) {
  await page.getByLabel('邮箱').fill(email)
  await page.getByLabel('密码', { exact: true }).fill(password)
  await page.keyboard.press('Enter')
  await expect(titleField(page)).toBeVisible()
}

const titleField = (page: Page) => page.getByLabel('Title')

async function plan(page: Page, title: string) {
  await titleField(page).fill(title)
  await page.keyboard.press('Enter')
  await expect(page.getByRole('listitem').filter({ hasText: title })).toBeVisible()
  await titleField(page).blur()
}

/**
 * A member of what the account offers to screens; an operation is called, with the value if it takes one. No screen has
 * a button for it yet.
 */
const account = (page: Page, member: keyof Account, value?: string) =>
  page.evaluate(
    ([name, given]) => {
      const root: object = document.getElementById('root') ?? {}
      let [part] = Object.entries(root).flatMap(([key, tree]) => (key.startsWith('__reactContainer') ? [tree] : []))
      while (!part.memoizedProps?.value?.retrySync) part = part.child
      const found = part.memoizedProps.value[name]
      return typeof found === 'function' ? found(given) : found
    },
    [member, value] as const,
  )

const sync = (page: Page) => account(page, 'retrySync')
const expectStatus = (page: Page, status: Account['syncStatus']) =>
  expect.poll(() => account(page, 'syncStatus')).toBe(status)

test('plans are on every device, also when the answer to an upload gets lost', async ({ openDevice, service }) => {
  const phone = await openDevice()
  const email = await register(phone)
  await plan(phone, 'Swim')
  await sync(phone)
  const desktop = await openDevice()
  await signIn(desktop, email)
  await expect(desktop.getByText('Swim')).toBeVisible()

  await desktop.route('**/rest/**', route => loseAnswer(route, service), { times: 1 })
  await plan(desktop, 'Read')
  await sync(desktop)
  await plan(desktop, 'Write')
  await sync(desktop)
  await expectStatus(desktop, '已同步')
  await sync(phone)
  await expect(phone.getByRole('listitem')).toHaveText([/Swim/, /Read/, /Write/])
})

test('devices that disagree ask, and either answer keeps a copy', async ({ openDevice }) => {
  const phone = await openDevice()
  const desktop = await openDevice()
  await signIn(desktop, await register(phone))

  async function disagree(own: string, other: string) {
    await desktop.context().setOffline(true)
    await plan(desktop, own)
    await plan(phone, other)
    await sync(phone)
    await desktop.context().setOffline(false)
    await expectStatus(desktop, '有同步冲突')
  }
  const copy = () => desktop.evaluate(() => localStorage.getItem('hush-conflict-backup'))

  await disagree('Swim', 'Read')
  await account(desktop, 'resolveConflict', 'merge')
  await expect(desktop.getByRole('listitem')).toHaveText([/Swim/, /Read/])
  expect(await copy()).toContain('Swim')
  await sync(phone)

  await disagree('Run', 'Write')
  await account(desktop, 'resolveConflict', 'cloud')
  await expect(desktop.getByRole('listitem')).toHaveText([/Swim/, /Read/, /Write/])
  expect(await copy()).toContain('Run')
})

test('two windows side by side lose nothing', async ({ openDevice }) => {
  const first = await openDevice()
  const email = await register(first)
  const second = await first.context().newPage()
  await second.goto('/')
  await Promise.all([plan(first, 'Swim'), plan(second, 'Read')])
  await Promise.all([sync(first), sync(second)])
  await expectStatus(first, '已同步')
  await expectStatus(second, '已同步')

  const other = await openDevice()
  await signIn(other, email)
  for (const page of [first, second, other]) await expect(page.getByRole('listitem')).toHaveCount(2)
})

test('signing out saves unsynced plans as a file, and leaves nothing', async ({ openDevice }) => {
  const page = await openDevice()
  await register(page)
  await page.route('**/rest/**', route => route.abort())
  await plan(page, 'Swim')
  page.on('dialog', dialog => dialog.accept())
  const download = page.waitForEvent('download')
  await account(page, 'signOut')
  expect(await readFile(await (await download).path(), 'utf8')).toContain('Swim')
  await expect(page.getByRole('heading', { name: '欢迎回来' })).toBeVisible()
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('Swim')
})

base.describe('a build without an account service', () => {
  base.use({ stored: {} })

  base('says so, and lets you plan at once', async ({ page }) => {
    const { VITE_HOSTED_PROJECT_ADDRESS } = loadEnv('production', '.')
    base.skip(Boolean(VITE_HOSTED_PROJECT_ADDRESS), 'this build has one')
    await page.goto('/')
    await expect(page.getByText('云端账户正在准备中。')).toBeVisible()
    await expect(page.getByRole('button', { name: '登录', exact: true })).toBeDisabled()
    await expectAccessible(page)
    await page.getByRole('button', { name: '先本机体验' }).click()
    await plan(page, 'Swim')
    await page.reload()
    await expect(page.getByText('Swim')).toBeVisible()
  })
})
