/*
 * Tests how the program starts: for newcomers, in old browsers, inside the shells, after an error,
 * in the dark, and offline with a service worker. Init scripts, routes and bridges are set up
 * before the page they concern is opened, as they have to be there when its first code runs.
 * Several tests hold back or abort the scripts to see what the page document does by itself. The
 * last one runs its own server, so that it can swap the program under open windows.
 */
import { cp, mkdtemp, readFile, rm, writeFile } from 'node:fs/promises'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Route } from '@playwright/test'
import { startServer } from '../server/server'
import { expect, expectAccessible, guest, installBridges, longDone, phone, readStored, test } from './fixture'

test.use({ stored: { ...guest, ...longDone } })

test('the page opens', async ({ page }) => {
  await page.goto('/')
  await expect(page).toHaveTitle('HUSH Duzaruz')
  await expect(page.getByRole('main')).toBeVisible()
  await expectAccessible(page)
})

test.describe('a newcomer', () => {
  // Replaces the stored data set above, so that the page finds nothing.
  test.use({ stored: {} })

  test('who reads no Chinese plans a task for tomorrow, and sees where it went', async ({ page }) => {
    await page.goto('/')
    await expectAccessible(page)
    await page.getByRole('link', { name: 'Just get started (English)' }).click()
    await page.getByRole('button', { name: 'Skip' }).click()
    // Either layout will do. Without first(), a page that has both would fail, since a locator
    // must match one element only.
    await page
      .getByRole('button', { name: 'Inbox' })
      .or(page.getByRole('tab', { name: 'Inbox' }))
      .first()
      .waitFor()
    // The "n" is the shortcut, and the rest goes into the field it opens. "friday at 3pm" is read
    // as the time, so the title that remains is "Dentist".
    await page.keyboard.type('nDentist friday at 3pm')
    await page.keyboard.press('Enter')
    const notice = page.getByRole('status').filter({ hasText: 'Added: Mar 13' })
    await notice.getByRole('button', { name: 'Undo' }).click()
    await expect(page.getByText('Undone')).toBeVisible()
    // Polled, since the storage may be written later than the notice shows.
    await expect
      .poll(() => readStored(page, 'dar-adarave-tasks'))
      .not.toContainEqual(expect.objectContaining({ title: 'Dentist' }))

    // What comes into sight tells it by itself.
    await page.keyboard.type('nDentist at 10am')
    await page.keyboard.press('Enter')
    await expect(page.getByRole('group', { name: 'Dentist' })).toBeInViewport()
    // Moves the page's clock on, so that a notice that comes with a delay would be there before
    // its absence is checked.
    await page.clock.runFor(500)
    await expect(page.getByRole('button', { name: 'Undo' })).toHaveCount(0)

    await page.goto('/')
    await expect(page.getByRole('dialog', { name: '你想把时间留给什么？' })).toBeVisible()
  })

  test.describe('from Austria', () => {
    test.use({ locale: 'de-AT' })

    test('is asked in by name of the language', async ({ page }) => {
      await page.goto('/?layout=classic')
      await page.getByRole('link', { name: 'Einfach loslegen (Deutsch)' }).click()
      await expect(page.getByRole('button', { name: 'Überspringen' })).toBeVisible()
    })

    test.describe('with a phone', () => {
      // What the browser's own bars leave.
      test.use({ ...phone, viewport: { width: 390, height: 664 } })

      test('sees the way in as the page opens', async ({ page }) => {
        await page.goto('/')
        const door = page.getByRole('link', { name: 'Einfach loslegen (Deutsch)' })
        // The whole link has to be in view without scrolling, not just a corner of it.
        await expect(door).toBeInViewport({ ratio: 1 })
        await door.tap()
        await expect(page.getByRole('button', { name: 'Überspringen' })).toBeVisible()
      })
    })
  })
})

for (const address of ['/', '/?layout=classic']) {
  test(`the page document names all that the first picture of ${address} needs`, async ({ page }) => {
    const asked: string[] = []
    // Has to listen before the page is opened, or the first files would be missed.
    page.on('request', request => request.url().endsWith('.js') && asked.push(new URL(request.url()).pathname))
    // The program is held back, since it names further files itself.
    let program: Route | undefined
    await page.route('**/assets/index-*.js', route => {
      program = route
    })
    // The load event can't come while the program is held back, so waiting for it would never end.
    await page.goto(address, { waitUntil: 'commit' })
    await expect.poll(() => Boolean(program)).toBe(true)
    await page.waitForFunction(() => document.readyState === 'interactive')
    // Read before the program goes on, since it may add such tags itself.
    const named = await page.$$eval('script[src], link[rel=modulepreload]', tags =>
      tags.map(tag => tag.getAttribute('src') ?? tag.getAttribute('href')),
    )
    await program?.continue()
    await expect(page.getByRole('main')).toBeVisible()
    // The ledger of what was done is read beside it.
    expect(asked.filter(file => !named.includes(file) && !file.includes('ledgerWorker'))).toEqual([])
    // Neither layout may fetch the files of the other: "/" none of ClassicShell or TaskEditor, the
    // classic one none of HushShell.
    expect(asked.filter(file => (address === '/' ? /ClassicShell|TaskEditor/ : /HushShell/).test(file))).toEqual([])
  })

  test(`an icon that was installed from ${address} opens it`, async ({ page, context }) => {
    // Chromium may overlook what the program changes later.
    await page.route('**/*.js', route => route.abort())
    // The manifest has to be right in the document as it was served, since no script file gets
    // through.
    await page.goto(address)
    const browser = await context.newCDPSession(page)
    const { manifest } = await browser.send('Page.getAppManifest')
    // Where a page names no manifest, Chromium makes one up, which has no name. With an "id" in common, an icon would go
    // over to the layout that was looked at last.
    expect(manifest).toMatchObject({ name: 'HUSH Duzaruz', startUrl: page.url(), id: page.url() })
  })
}

test.describe('in the oldest browsers, which lack functions', () => {
  const task = { id: 'a', title: 'Read https://example.org/long', date: '2026-03-11', starredDate: '2026-03-11' }
  test.use({ stored: { ...guest, 'dar-adarave-tasks': JSON.stringify([{ ...task, isAllDay: true }]) } })

  test('both layouts work', async ({ page }) => {
    // Runs before the program at each load, so both layouts miss the functions. Deleting
    // showPopover doesn't stop the browser from hiding elements with the attribute, which the
    // style added below makes up for.
    await page.addInitScript(`
      delete URL.canParse
      delete Intl.Segmenter
      delete Element.prototype.checkVisibility
      delete HTMLElement.prototype.showPopover
    `)
    await page.goto('/')
    await expect(page.getByText(task.title)).toBeVisible()

    await page.goto('/?layout=classic')
    // There, the attribute "popover" says nothing.
    await page.addStyleTag({ content: '[popover] { display: block }' })
    await page.getByRole('button', { name: 'Key tasks: 1' }).click()
    await expect(page.locator('[popover]').getByText(task.title)).toBeInViewport()
    await page.keyboard.press('Escape')
    await page.keyboard.press('n')
    // After thirty stops, the focus still has to be on something visible within the dialog, though
    // checkVisibility is gone.
    for (let stop = 0; stop < 30; stop++) await page.keyboard.press('Tab')
    await expect(page.getByRole('dialog').locator(':focus')).toBeVisible()
  })
})

test('the editor takes the keys that follow the one that opens it', async ({ page }) => {
  await page.goto('/?layout=classic')
  await expect(page.getByRole('main')).toBeVisible()
  // From here on no further script can be loaded, so the editor has to open with the code that is
  // already there.
  await page.route('**/*.js', route => route.abort())
  // The "n" must not end up in the field, and none of the three letters after it may get lost.
  await page.keyboard.type('nTea')
  await expect(page.getByRole('dialog').locator('input:focus')).toHaveValue('Tea')
})

test('the desktop shell gets the texts of its menu', async ({ page }) => {
  // The list goes on filling while the page runs, hence the polling. Each entry is the name of the
  // method followed by its arguments.
  const calls = await installBridges(page, () => ({ DesktopShellBridge: { setApplicationMenuLabels: () => {} } }))
  await page.goto('/')
  const labels = expect.objectContaining({ file: 'File', toggleDevTools: 'Toggle Developer Tools' })
  await expect.poll(() => calls).toContainEqual(['DesktopShellBridge.setApplicationMenuLabels', labels])
})

test('a phone shell gets what its widgets show', async ({ page }) => {
  const calls = await installBridges(page, () => ({ TolvaneNative: { updateWidgetSnapshot: () => {} } }))
  await page.goto('/')
  await expect
    .poll(() => calls)
    .toContainEqual(['TolvaneNative.updateWidgetSnapshot', expect.stringContaining('2026-03-11')])
})

test('an error in a screen shows the panel, and "Reload app" brings the page back', async ({ page }) => {
  await page.addInitScript(() => {
    // The session storage outlives a reload in the same tab, so the failure comes on the first
    // load only and "Reload app" finds a page that works.
    if (sessionStorage.getItem('hasFailed')) return
    sessionStorage.setItem('hasFailed', 'true')
    // A failed screen is drawn a second time before it is given up: each second <main> is the panel's.
    let isPanel = true
    // Bound to the document, since it is called on its own below. The first <main> turns isPanel
    // to false and throws, the second turns it back to true and is made, and a third would throw
    // again.
    const createElement = document.createElement.bind(document)
    document.createElement = (name: string) => {
      if (name === 'main') isPanel = !isPanel
      if (name === 'main' && !isPanel) throw new Error('no screen today')
      return createElement(name)
    }
  })
  await page.goto('/')
  await expect(page.getByRole('heading', { name: 'Something went wrong' })).toBeVisible()
  await page.getByRole('button', { name: 'Reload app' }).click()
  await expect(page.getByRole('main')).toBeVisible()
})

test.describe('in dark mode', () => {
  test.use({ stored: { ...guest, 'dar-adarave-darkmode': 'true' } })

  test('the page is dark before the program runs', async ({ page }) => {
    // With the script files aborted, the colour has to come from the page document and its styles.
    await page.route('**/*.js', route => route.abort())
    await page.goto('/')
    await expect(page.locator('html')).toHaveCSS('background-color', 'rgb(31, 41, 55)')
  })
})

test.describe('installed', () => {
  test.use({ serviceWorkers: 'allow' })

  test('the page opens offline from the second visit', async ({ page, context }) => {
    await page.goto('/')
    // Only a page that the worker controls gets its files from it, so the network may go only
    // after this.
    await page.waitForFunction(() => navigator.serviceWorker.controller)
    await context.setOffline(true)
    // The other layout is opened, though it wasn't visited while online.
    await page.goto('/?layout=classic')
    await expect(page.getByRole('main')).toBeVisible()
  })

  test.describe('in German', () => {
    test.use({ locale: 'de-AT' })

    test('its texts are fetched once, and are there offline right after the first visit', async ({ page, context }) => {
      const fetched: string[] = []
      // Listens on the context rather than the page, so that requests of the service worker count
      // as well.
      context.on(
        'request',
        request => void (request.url().includes('/assets/translation') && fetched.push(request.url())),
      )
      await page.goto('/?layout=classic')
      await expect(page.getByRole('button', { name: 'Einstellungen' })).toBeVisible()
      await page.waitForFunction(() => navigator.serviceWorker.controller)
      await context.setOffline(true)
      await page.reload()
      await expect(page.getByRole('button', { name: 'Einstellungen' })).toBeVisible()
      expect(fetched).toHaveLength(1)
      const kept = await page.evaluate(async () => {
        // Needs "window." because the constant of the same name hides the global one within its
        // own initializer.
        const caches = await Promise.all((await window.caches.keys()).map(name => window.caches.open(name)))
        return (await Promise.all(caches.map(cache => cache.keys()))).flat().map(({ url }) => url)
      })
      // One file in all caches together: neither a second copy nor the texts of another language
      // are kept.
      expect(kept.filter(url => url.endsWith('.json'))).toHaveLength(1)
    })
  })

  test('the worker of earlier versions removes itself and opens the page anew', async ({ page }) => {
    await page.goto('/storage-bridge.html')
    // Another worker takes control first, so that the page has one to be freed from. The second
    // registration has the same scope and replaces it.
    await page.evaluate(() => navigator.serviceWorker.register('/worker.js'))
    await page.waitForFunction(() => navigator.serviceWorker.controller)
    await page.evaluate(() => {
      // If the title from the document is back later, the page has really been loaded anew.
      document.title = 'the old page'
      return navigator.serviceWorker.register('/service-worker.js')
    })
    await expect(page).toHaveTitle('Tolvane storage bridge')
    expect(await page.evaluate(() => navigator.serviceWorker.getRegistrations())).toEqual([])
  })

  test('a new version waits until no window is in use', async ({ page, context }) => {
    const folder = await mkdtemp(join(tmpdir(), 'planner-'))
    // Port 0 lets the system choose a free one. It is read for the second server, since a service
    // worker belongs to an origin, and the port is part of that.
    let server = await startServer('dist', 0)
    const { port } = server.address() as AddressInfo
    // The page's clock goes on second by second, with a real pause after each for what doesn't
    // follow that clock, such as requests. Ten seconds take at least one real second.
    const seconds = async (count: number) => {
      for (let second = 0; second < count; second++) {
        await context.clock.runFor(1000)
        await page.waitForTimeout(100)
      }
    }
    const other = await context.newPage()
    // Both windows have to be under the old worker before a new one can wait behind it.
    for (const window of [page, other]) {
      await window.goto(`http://127.0.0.1:${port}`)
      await window.waitForFunction(() => navigator.serviceWorker.controller)
    }

    await cp('dist', folder, { recursive: true })
    // The title shows which version a window runs. The copy is changed, so "dist" stays as it was.
    await replace(join(folder, 'index.html'), '<title>HUSH Duzaruz', '<title>Newer')
    // A revision "ab" becomes "newerab". The changed script makes the browser see a new worker,
    // and the changed revision makes that worker fetch index.html again.
    await replace(join(folder, 'worker.js'), /(url:"index.html",revision:")/, '$1newer')
    // close() only stops new connections, so the open ones are cut first and can't go on being
    // served from the old folder.
    server.closeAllConnections()
    server.close()
    server = await startServer(folder, port)

    // A focused field with text stands for a window in use: a reload would lose what was typed.
    await other.evaluate(() => {
      const field = document.body.appendChild(document.createElement('textarea'))
      field.value = 'half a thought'
      field.focus()
    })
    await page.evaluate(async () => (await navigator.serviceWorker.ready).update())
    // The new worker is installed now but not active, as the old one still serves both windows.
    await page.waitForFunction(async () => (await navigator.serviceWorker.ready).waiting)
    await seconds(10)
    await expect(other.locator('textarea').last()).toHaveValue('half a thought')
    await expect(page).toHaveTitle('HUSH Duzaruz')

    // Leaving the field is the only change between the two waits, so it is what lets the new
    // version in. Both windows have to move to it, also the one that had the text.
    await other.evaluate(() => (document.activeElement as HTMLElement).blur())
    await seconds(10)
    await expect(page).toHaveTitle('Newer')
    await expect(other).toHaveTitle('Newer')
    server.close()
    await rm(folder, { recursive: true })
  })
})

/**
 * A string replaces its first occurrence only, and "$1" in the new text stands for the first group
 * of the pattern. Where nothing is found, the file keeps its text.
 */
async function replace(file: string, found: string | RegExp, put: string) {
  const text = await readFile(file, 'utf8')
  await writeFile(file, text.replace(found, put))
}
