/*
 * Erases all planner data from the menu and searches the device's storage for remains of the
 * plans. The tests differ in what stands in the way: another window that keeps writing, a
 * connection that blocks the deletion of a database, a reload halfway, or Back on a phone. Where a
 * deletion is to be blocked, holdDatabase comes before eraseAll, and closing the page it returns
 * lets the erase succeed. After a finished erase, leftBehind collects the stored texts, in which
 * no word of the old plans may appear.
 */
import type { Page } from '@playwright/test'
import { quickField } from './calmSteps'
import { expect, expectAccessible, expectStepsBack, guest, installBridges, phone, test } from './fixture'
import { fullPlan } from './fullPlan'
import { press } from './gestures'

test.use({ stored: { ...guest, ...fullPlan } })

const openMenu = async (page: Page) => {
  await page.goto('/?layout=classic')
  // The plans must be loaded first; otherwise their later absence would prove nothing, and the
  // shortcut might come too early.
  await expect(page.getByText('Write the quarterly report').first()).toBeVisible()
  await page.keyboard.press('b')
}

/** Asks with two presses, as the menu wants it. */
async function eraseAll(page: Page) {
  await press(page, 'Reset App Data')
  await press(page, 'Erase everything')
}

/** All texts that the page has left anywhere on the device. */
const leftBehind = (page: Page) =>
  page.evaluate(async () => {
    const texts = [JSON.stringify(localStorage), JSON.stringify(sessionStorage)]
    // Asks the browser for its databases, so one that a test doesn't know by name is searched too.
    // Cache Storage is not covered here.
    for (const { name = '' } of await indexedDB.databases()) {
      const opening = indexedDB.open(name)
      const database = await new Promise<IDBDatabase>(resolve => {
        opening.onsuccess = () => resolve(opening.result)
      })
      for (const store of database.objectStoreNames) {
        const reading = database.transaction(store).objectStore(store).getAll()
        // A request's result can't be read before its success event.
        await new Promise(resolve => {
          reading.onsuccess = resolve
        })
        texts.push(name + JSON.stringify(reading.result))
      }
      // A connection left open here could itself block a later deletion.
      database.close()
    }
    return texts.join('\n')
  })

/** A window without the planner, which holds a database and doesn't let go. */
async function holdDatabase(page: Page) {
  const holder = await page.context().newPage()
  await holder.goto('/storage-bridge.html')
  await holder.evaluate(async () => {
    // This connection has no versionchange handler that would close it, so a deletion of the
    // database stays blocked until the page is closed.
    const opening = indexedDB.open('tolvane-ruza')
    await new Promise(resolve => {
      opening.onsuccess = resolve
    })
  })
  return holder
}

test.describe('with the page kept on the device', () => {
  test.use({ serviceWorkers: 'allow' })

  test('nothing is left, though somebody types in another window', async ({ page, context }) => {
    await openMenu(page)
    await page.evaluate(async () => {
      // Waits for an active service worker, then adds a cache that the erase has to remove as
      // well.
      await navigator.serviceWorker.ready
      ;(await caches.open('of an earlier version')).put('/old', new Response('old'))
    })

    const other = await context.newPage()
    await other.goto('/')
    // Runs beside the test with no end of its own. Closing the window makes the pending step
    // throw, which ends the loop, and the catch keeps that from failing the test.
    const typing = (async () => {
      for (let count = 0; ; count++) {
        await quickField(other).fill(`typed ${count}`)
        await quickField(other).press('Enter')
      }
    })().catch(() => {})
    // Entries 0 to 3 have been typed by then, so the erase meets a window that is really writing.
    await expect.poll(() => leftBehind(page)).toContain('typed 3')

    // Listens before the presses, since the load could otherwise be over before anybody waits for
    // it.
    const erasing = page.waitForEvent('load')
    for (const name of ['Reset App Data', 'Erase everything']) {
      // The pointer of this browser is busy in the other window.
      await page.getByRole('button', { name }).dispatchEvent('click')
    }
    await erasing
    for (const window of [page, other]) {
      await expect(window.getByText('typed')).toBeHidden()
      await expect(window.getByRole('main')).toBeVisible()
      // Both windows are searched, because each has a sessionStorage of its own.
      expect(await leftBehind(window)).not.toMatch(/quarterly|typed/)
    }
    expect(await page.evaluate(() => caches.has('of an earlier version'))).toBe(false)
    await other.close()
    await typing
  })
})

test('what could not be erased is told, and no way leads back to the old plans', async ({ page }) => {
  await openMenu(page)
  const holder = await holdDatabase(page)
  // Once it has given up, Back loads the page anew. A busy machine takes its time until the clock stands.
  await page.clock.pauseAt(await page.evaluate('Date.now() + 60_000'))
  await eraseAll(page)
  const dialog = page.getByRole('dialog', { name: 'Reset App Data' })
  await expect(dialog.getByRole('status')).toHaveText('Erasing…')
  // With the clock standing, the erase can't give up yet, so Escape and Back are both tried while
  // it is under way.
  await page.keyboard.press('Escape')
  await expectStepsBack(page, 1)
  // Back stays within the document here, so popstate, not a load, tells that the step has been
  // taken.
  await page.evaluate(`new Promise(resolve => {
    addEventListener('popstate', () => resolve(), { once: true })
    history.back()
  })`)
  // Time runs on, the erase gives up, and the alert names the database that was held.
  await page.clock.resume()
  await expect(dialog.getByRole('alert')).toContainText('indexedDB "tolvane-ruza": delete blocked')
  await expectAccessible(page, 'main')

  await holder.close()
  const reloading = page.waitForEvent('load')
  await dialog.getByRole('button', { name: 'Erase everything' }).click()
  await reloading
  await expect(page.getByText('Write the quarterly report')).toBeHidden()

  expect(await leftBehind(page)).not.toContain('quarterly')
})

test('a page that is closed meanwhile goes on at the next start', async ({ page }) => {
  await openMenu(page)
  const holder = await holdDatabase(page)
  await eraseAll(page)
  await page.getByText('Erasing…').waitFor()
  // The deletion is still blocked, so the new page has to remember the erase and take it up again
  // by itself.
  await page.reload()
  await page.getByText('Erasing…').waitFor()
  await holder.close()
  await expect(page.getByText('Erasing…')).toBeHidden()
  expect(await leftBehind(page)).not.toContain('quarterly')
})

test.describe('on a phone', () => {
  test.use(phone)
  test('Back leaves a failed erase only for a fresh start', async ({ page }) => {
    await openMenu(page)
    // The holder stays open to the end, so the erase fails, and the plans must be gone from the
    // screen all the same.
    await holdDatabase(page)
    await eraseAll(page)
    await page.getByRole('alert').waitFor()
    const reloading = page.waitForEvent('load')
    await page.goBack()
    await reloading
    await expect(page.getByText('Write the quarterly report')).toBeHidden()
  })

  test('its widgets lose the plans with the planner', async ({ page }) => {
    const calls = await installBridges(page, () => ({ TolvaneNative: { updateWidgetSnapshot() {} } }))
    // The latest snapshot sent to the widgets. Before the first call this is the text "undefined",
    // which the poll below passes over.
    const onWidgets = () => String(calls.findLast(([name]) => name === 'TolvaneNative.updateWidgetSnapshot')?.[1])
    await openMenu(page)
    await expect.poll(onWidgets).toContain('quarterly')
    await holdDatabase(page)
    await eraseAll(page)
    await page.getByRole('alert').waitFor()
    // Even after a failed erase the widgets must have been sent a day without plans, not merely no
    // further snapshot.
    expect(onWidgets()).toContain('2026-03-11')
    expect(onWidgets()).not.toContain('quarterly')
  })
})
