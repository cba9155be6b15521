/*
 * Makes the planner fail while it draws or starts, and checks what the user can still do. Init
 * scripts break a browser feature before the planner's own code runs, and do so again at each
 * load. The first tests store a broken plan beside a copy from before the import, save the data,
 * go back to the copy and reload. The others cover a copy that must not be offered and a browser
 * that denies storage.
 */
import { readFile } from 'node:fs/promises'
import type { Page } from '@playwright/test'
import { button, press } from './calmSteps'
import { expect, guest, test } from './fixture'

const tasks = 'dar-adarave-tasks'
const listOf = (title: string) => JSON.stringify([{ id: 1, title, date: '2026-03-11', startTime: '10:00' }])
/**
 * Holds Swim while the storage holds Odd, so the title on screen tells which of the two is in use.
 */
const copy = {
  format: 'hush-planner-backup',
  version: 1,
  kind: 'backup',
  exportedAt: '2026-01-07T09:05:00.000Z',
  payload: { 'hush-profile': guest['hush-profile'], [tasks]: listOf('Swim') },
}

async function savedFile(page: Page, name: string) {
  // The wait begins before the press, so a download that starts at once is not missed.
  const [download] = await Promise.all([page.waitForEvent('download'), press(page, name)])
  return readFile(await download.path(), 'utf8')
}

const stored = {
  ...guest,
  [tasks]: listOf('Odd'),
  'hush-before-import': JSON.stringify(copy),
  'sb-auth-token': 'secret',
}

test.describe('after an import that no screen can show', () => {
  test.use({ stored })

  for (const address of ['/', '/?layout=classic']) {
    test(`the error screen saves the stored data, and goes back to before the import: ${address}`, async ({ page }) => {
      // Fails as a record would that no screen can show.
      await page.addInitScript(() => {
        const { DateTimeFormat } = Intl
        Intl.DateTimeFormat = new Proxy(DateTimeFormat, {
          construct(target, input) {
            // Throws as long as the stored tasks contain Odd. Once the copy is back, the same
            // script lets the planner work, even after the reload.
            if (localStorage.getItem('dar-adarave-tasks')?.includes('Odd')) throw new RangeError('Odd')
            return new target(...input)
          },
        })
      })
      await page.goto(address)
      await expect(page.getByRole('heading', { name: 'Something went wrong' })).toBeVisible()
      // The date of the copy, from its exportedAt. The error screen has to write it while
      // constructing a DateTimeFormat still throws.
      await expect(page.getByText('January 7, 2026')).toBeVisible()
      const file = await savedFile(page, 'Save my data as a file')
      expect(file).toContain('Odd')
      // The stored sign-in token must stay out of a file that the user may pass on.
      expect(file).not.toContain('secret')

      // Going back also downloads the data it is about to replace, so the broken plan is not lost.
      expect(await savedFile(page, 'Go back to before the last import')).toContain('Odd')
      await expect(page.getByText('Swim').first()).toBeVisible()
      await page.reload()
      await expect(page.getByText('Swim').first()).toBeVisible()
      await expect(button(page, 'Reload app')).toBeHidden()
    })
  }
})

test('the error screen leads back to no planner from before the plans of other devices came', async ({ page }) => {
  await page.addInitScript(
    text => {
      localStorage.setItem('hush-before-import', text)
      // Throws on each construction, whatever is stored, so the error screen is certain to come.
      Intl.DateTimeFormat = new Proxy(Intl.DateTimeFormat, {
        construct() {
          throw new RangeError('Odd')
        },
      })
    },
    JSON.stringify({ others: 'came', ...copy }),
  )
  await page.goto('/')
  await expect(button(page, 'Save my data as a file')).toBeVisible()
  // Checked after the save button is visible, since the count would also be 0 before the screen is
  // drawn.
  await expect(button(page, /^Go back/)).toHaveCount(0)
})

test('with site data blocked, the planner says that the browser keeps nothing', async ({ page }) => {
  await page.addInitScript(() => {
    const refuse = () => {
      throw new DOMException('Access is denied for this document.', 'SecurityError')
    }
    // Reading the property itself throws, before any method of the store can be called.
    for (const store of ['localStorage', 'sessionStorage']) Object.defineProperty(window, store, { get: refuse })
  })
  await page.goto('/')
  await press(page, '先本机体验')
  await expect(page.getByText('浏览器没有为此页面保存任何内容')).toBeVisible()
})
