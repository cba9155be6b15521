/*
 * Changes settings as a person would, by keys, mouse or touch, and checks that each change shows
 * at once, is stored, and outlives a reload. At a desk the settings are a dialog; on a phone they
 * are a tab with pages, where the steps of the browser's history matter as much as what is shown.
 * Most tests begin with a single task today, while the tests for somebody new begin with none and
 * follow the welcome and its checklist. The last ones drag the window across the width where one
 * form turns into the other.
 */
import type { Locator, Page } from '@playwright/test'
import { expect, expectStepsBack, guest, installBridges, longDone, openWith, phone, readStored, test } from './fixture'
import { middleOf, openTab, press } from './gestures'

const today = '2026-03-11'
/**
 * One task of an hour at three in the afternoon: its time shows the clock format, and its height
 * shows the scale of the timeline.
 */
const planned = {
  ...guest,
  ...longDone,
  'dar-adarave-tasks': JSON.stringify([{ id: 'tea', title: 'Tea', date: today, startTime: '15:00', duration: 60 }]),
}
const heading = (page: Page, name: string) => page.getByRole('heading', { name, exact: true })
const dialog = (page: Page) => page.getByRole('dialog', { name: 'Settings' })
/**
 * Gives the text just as it is stored, or null where the key is missing. readStored is for values
 * kept as JSON.
 */
const readText = (page: Page, key: string) => page.evaluate(name => localStorage.getItem(name), key)

/** Walks on by Tab. */
async function tabTo(page: Page, target: Locator) {
  // Looks before each press, so a target that already has the focus costs none. The limit ends the
  // walk when the focus goes round without meeting the target. It only walks forward, so targets
  // must be asked for in the order of the page.
  for (let presses = 0; presses < 60; presses++) {
    if (await target.evaluate(element => element === document.activeElement)) return
    await page.keyboard.press('Tab')
  }
  throw new Error('Tab does not lead there')
}

test.use({ stored: planned, viewport: { width: 1700, height: 950 } })

test('by keys alone, the planner becomes mine at once, and is so after a reload', async ({ page }) => {
  // Stands in for the search of places, and keeps the names that were asked for.
  const geocoded: string[] = []
  await page.route('**/v1/search*', route => {
    geocoded.push(new URL(route.request().url()).searchParams.get('name') ?? '')
    return route.fulfill({ json: { results: [{ latitude: 53, longitude: 10 }] } })
  })
  await page.goto('/?layout=classic')
  const agenda = page.getByRole('region', { name: 'Today' })
  await expect(agenda).toContainText('3:00')
  const tea = page.locator('[data-date-column] [data-task-id=tea]')
  const height = async () => (await middleOf(tea)).height
  // Measured before anything is changed, as the measure for the larger scale at the end.
  const before = await height()

  await page.keyboard.press('s')
  // MULTI names both a switch and a box for its scale, so the role has to tell them apart.
  const inDialog = (role: 'button' | 'switch' | 'combobox' | 'textbox', name: string) =>
    dialog(page).getByRole(role, { name, exact: true })
  await expect(dialog(page)).toBeVisible()

  // The view on screen gives way to the next one, and the switch keeps the focus.
  await tabTo(page, inDialog('switch', 'MULTI'))
  await page.keyboard.press('Space')
  // With MULTI off, the next view takes over. Its title bears the number of its key.
  await expect(page.getByTitle(/^View: DAY \(2/)).toBeAttached()
  await expect(inDialog('switch', 'MULTI')).toBeFocused()
  await page.keyboard.press('Space')
  await tabTo(page, inDialog('combobox', 'MULTI'))
  await page.keyboard.type('150')
  await tabTo(page, inDialog('button', '24-hour'))
  await page.keyboard.press('Enter')
  await expect(agenda).toContainText('15:00')
  await tabTo(page, inDialog('button', 'Monday'))
  await page.keyboard.press('Enter')
  await tabTo(page, inDialog('combobox', 'Home timezone'))
  // The beginning is enough to choose: what is found stored below is Asia/Tokyo.
  await page.keyboard.type('Asia/T')
  await expect(dialog(page)).toContainText('Timezone mismatch')
  await tabTo(page, inDialog('textbox', 'Tag to add to follow-up tasks'))
  // Of the two signs none is stored and one is shown: the store gets waiting/for-2, the field
  // #waiting/for-2.
  await page.keyboard.type('##waiting/for-2')
  await tabTo(page, inDialog('switch', 'Show weather in header'))
  await expect(inDialog('textbox', 'Tag to add to follow-up tasks')).toHaveValue('#waiting/for-2')
  await page.keyboard.press('Space')
  await tabTo(page, inDialog('textbox', 'ZIP code or city name'))
  await page.keyboard.type('Hamburg')
  // The field that is being typed in hears nothing of being taken away.
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toBeHidden()
  // The place was never confirmed by Enter or Tab, so closing the dialog must have taken it over.
  await expect.poll(() => geocoded).toContain('Hamburg')

  // The first round checks the page as it is, the second after a reload, when all must come from
  // the store.
  for (const isReloaded of [false, true]) {
    if (isReloaded) await page.reload()
    await expect(agenda).toContainText('15:00')
    expect(await readText(page, 'dar-adarave-weather-zip')).toBe('Hamburg')
    expect(await readText(page, 'dar-adarave-home-timezone')).toBe('Asia/Tokyo')
    expect(await readText(page, 'tl-follow-up-tag')).toBe('waiting/for-2')
    expect(await readStored(page, 'dar-adarave-week-start-day')).toBe(1)
    // Goes back to MULTI, the view whose scale was set to 150: a block of 40 pixels would now
    // measure 60, give or take less than half a pixel.
    await page.keyboard.press('1')
    await expect.poll(height).toBeCloseTo(before * 1.5, 0)
  }
})

test('the last view that a window lists stays on', async ({ page }) => {
  await page.setViewportSize({ width: 1300, height: 900 })
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  // A view that is switched off keeps its switch, so the places in this list do not shift between
  // the clicks.
  const views = dialog(page).getByRole('switch', { name: /^(MULTI|MONTH|SCHED)$/ })
  await views.nth(0).click()
  await views.nth(1).click()
  await expect(views.nth(2)).toBeDisabled()
  const first = dialog(page).getByRole('group', { name: 'Default view on load' }).getByRole('button')
  // The views switched off are no longer offered as a default, and the one left is chosen without
  // a click.
  await expect(first).toHaveText(['SCHED'])
  await expect(first).toHaveAttribute('aria-pressed', 'true')
})

test('a half-typed tag is kept when the page is hidden, and the field keeps its text', async ({ page }) => {
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  const field = page.locator('#follow-up-tag')
  const hide = (state: string) =>
    page.evaluate(value => {
      // The page is not really hidden; it is only told so. The property must stay configurable,
      // since a second call with another value would otherwise throw.
      Object.defineProperty(document, 'visibilityState', { value, configurable: true })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
  await field.fill('later')
  await hide('hidden')
  await expect.poll(() => readText(page, 'tl-follow-up-tag')).toBe('later')
  await field.fill('later on')
  await hide('hidden')
  // With a space in it the text is no tag, so the last good one stays stored, while the field
  // keeps what was typed.
  expect(await readText(page, 'tl-follow-up-tag')).toBe('later')
  await hide('visible')
  await expect(field).toHaveValue('later on')
  // Enter ends the typing, and now the unfit text does have an effect: the field is emptied and
  // the stored tag goes.
  await field.press('Enter')
  await expect(field).toHaveValue('')
  await expect.poll(() => readText(page, 'tl-follow-up-tag')).toBeNull()
})

test('on macOS a field takes a hotkey for the shell, and lets Tab and Escape pass', async ({ page }) => {
  const calls = await installBridges(page, () => ({
    DesktopShellBridge: { isDesktopShell: true, platform: 'darwin', setGlobalHotkey() {}, setMainWindowHotkey() {} },
  }))
  await openWith(page, { 'tl-main-window-hotkey': 'Cmd+M' }, '/?layout=classic')
  await press(page, 'Settings')
  // The fields for hotkeys are the readonly ones with a placeholder, in the order of the page.
  // Taken from an array, each may be undefined to the type checker, hence the question marks and
  // casts below.
  const [quickAdd, mainWindow] = [0, 1].map(index =>
    dialog(page).getByPlaceholder(/./).and(page.locator('[readonly]')).nth(index),
  )
  await quickAdd?.focus()
  // Tab has to move on to the next field and not be taken for a hotkey, or the keyboard could not
  // get out.
  await page.keyboard.press('Tab')
  await expect(mainWindow as Locator).toBeFocused()
  await page.keyboard.press('Shift+Tab')
  await page.keyboard.press('Control+Shift+K')
  await expect(quickAdd as Locator).toHaveValue('Ctrl+Shift+K')
  // Once a combination is taken, the field lets go of the focus, so that the next keys are not
  // caught as well.
  await expect(quickAdd as Locator).not.toBeFocused()
  // The last of these buttons belongs to the main window; the hotkey for quick adding must survive
  // it.
  await dialog(page).getByRole('button', { name: 'Clear' }).last().click()
  await expect(mainWindow as Locator).toHaveValue('')
  expect(await readText(page, 'tl-main-window-hotkey')).toBeNull()
  expect(await readText(page, 'tl-tray-hotkey')).toBe('Ctrl+Shift+K')
  expect(calls).toContainEqual(['DesktopShellBridge.setGlobalHotkey', 'Ctrl+Shift+K'])
  // The shell is told of the clearing too, and nothing may be sent to it after that.
  expect(calls.at(-1)).toEqual(['DesktopShellBridge.setMainWindowHotkey', ''])
  await quickAdd?.focus()
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toBeHidden()
})

test.describe('on a phone', () => {
  test.use(phone)

  test('tiles change what is pressed often, and a page is left by its first row, Back or another tab', async ({
    page,
  }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Settings')
    // The name of a tile goes with its state, so after a press it is found under another one:
    // 12-hour becomes 24-hour.
    const tile = (name: string) => page.getByRole('button', { name, exact: true })
    await tile('12-hour').tap()
    await tile('Week: Sun').tap()
    await tile('Sound on').tap()
    await expect(tile('Sound off')).toHaveAttribute('aria-pressed', 'false')
    await tile('Dark').tap()
    await expect(page.locator('html')).toHaveCSS('color-scheme', 'dark')
    expect(await readStored(page, 'dar-adarave-week-start-day')).toBe(1)

    // Can be used again after each way of leaving: a way that left a step behind would make the
    // count here differ from 2.
    const openPage = async () => {
      await press(page, 'App Settings')
      await expect(heading(page, 'App Settings')).toBeVisible()
      await expectStepsBack(page, 2)
    }
    await openPage()
    // Sought in the main part, because the tab in the navigation has the same name.
    await page.getByRole('main').getByRole('button', { name: 'Settings', exact: true }).tap()
    await expect(tile('24-hour')).toBeVisible()
    await expectStepsBack(page, 1)
    await openPage()
    await page.getByRole('button', { name: 'MONTH', exact: true }).tap()
    // Choosing a view on the page adds no step, so a single Back is enough to leave it.
    await page.goBack()
    await expect(tile('24-hour')).toBeVisible()
    await press(page, 'Notifications')
    await press(page, /^Time:/)
    await expect(page.getByRole('dialog')).toBeVisible()
    // The dialog lies a step above the page: the first Back closes only the dialog, the second
    // leaves the page.
    await page.goBack()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(heading(page, 'Notifications')).toBeVisible()
    await page.goBack()
    await openPage()
    await openTab(page, 'Timeline')
    // Changing the tab from within a page gives up the step of that page instead of adding one, so
    // 2 becomes 1.
    await expectStepsBack(page, 1)
    await expect(page.getByRole('button', { name: /MONTH/ })).toBeVisible()
    await openTab(page, 'Settings')
    // The tab opens on its tiles again, not on the page that was left through the other tab.
    await expect(tile('24-hour')).toBeVisible()
    await page.goBack()
    await expectStepsBack(page, 0)
    await expect(page.getByRole('navigation').getByRole('button', { name: 'ZELVO' })).toHaveAttribute(
      'aria-current',
      'page',
    )
  })

  test('a view that is switched off comes back by a press at the same place', async ({ page }) => {
    await openWith(page, { 'dar-adarave-ruza-enabled': 'true' }, '/?layout=classic')
    await openTab(page, 'Settings')
    await press(page, 'App Settings')
    const month = page.getByRole('switch', { name: 'MONTH' })
    const { x, y } = await middleOf(month)
    // Tapped by coordinates, since a locator would follow the switch if it moved. The second tap
    // only works if the row has stayed where it was.
    await page.touchscreen.tap(x, y)
    await expect(month).not.toBeChecked()
    await page.touchscreen.tap(x, y)
    await expect(month).toBeChecked()
  })

  test('a page begins at its top, and the window stays in place', async ({ page }) => {
    await page.setViewportSize({ width: 360, height: 640 })
    await page.goto('/?layout=classic')
    await openTab(page, 'Settings')
    await press(page, 'App Settings')
    await expect(heading(page, 'App Settings')).toBeInViewport()
    // The document is no higher than the window, so it cannot scroll itself; whatever is longer
    // scrolls inside it.
    expect(await page.evaluate('document.scrollingElement.scrollHeight')).toBe(640)
  })
})

for (const [side, viewport, ownView] of [
  ['portrait', { width: 768, height: 1024 }, 'LIST'],
  ['landscape', { width: 1024, height: 768 }, 'SCHED'],
] as const) {
  test.describe(`on a tablet in ${side}`, () => {
    // The viewport comes after the phone's settings and replaces the one in them, while the rest
    // of them stays.
    test.use({ ...phone, viewport })

    test('the default view of this side is shown at once, and can be hidden', async ({ page }) => {
      await page.goto('/?layout=classic')
      await press(page, 'Settings')
      const choices = dialog(page).getByRole('group', { name: `Default view in ${side}` })
      await choices.getByRole('button', { name: ownView }).tap()
      const onScreen = page.getByTitle(new RegExp(`^(Current )?view: ${ownView}`, 'i'))
      await expect(onScreen).toBeAttached()
      const switches = dialog(page).getByRole('group', { name: `Views in ${side}` })
      await switches.getByRole('switch', { name: ownView }).tap()
      // Hiding the view that is both on screen and the default takes it away from both places.
      await expect(onScreen).toHaveCount(0)
      await expect(choices.getByRole('button', { name: ownView })).toHaveCount(0)
    })
  })
}

for (const [place, use] of [
  ['at a desk', { viewport: { width: 1300, height: 900 } }],
  ['on a phone', phone],
] as const) {
  test.describe(`somebody new ${place}`, () => {
    // Replaces the store of the other tests, so there is no task yet.
    test.use({ ...use, stored: guest })

    test('is shown around until there is a task, and sees the first steps tick themselves off', async ({ page }) => {
      const welcome = page.getByRole('dialog', { name: 'Welcome to your day planner' })
      await page.goto('/?layout=classic')
      await expect(welcome).toBeVisible()
      await press(page, 'Skip')
      await expect(welcome).toBeHidden()
      // Skipping is not remembered, which is why the welcome is back after the reload.
      expect(await readText(page, 'welcomeDismissed')).toBeNull()

      await page.reload()
      await expect(welcome).toBeVisible()
      const next = welcome.getByRole('button', { name: 'Next' })
      // The number of steps is left open: the walk ends where there is no Next. Waiting for the
      // number of the step before each click keeps the clicks from running ahead of the page.
      for (let step = 1; (await next.count()) > 0; step++) {
        await expect(welcome.getByRole('status')).toHaveText(`Step ${step}`)
        await next.click()
      }
      await press(page, 'Just get started')
      const checklist = page.locator('section', { has: page.getByRole('heading', { name: /^Getting Started/ }) })
      await expect(checklist).toContainText('0/')

      // The first letter is a key of its own that opens the entry; the task is called Buy milk.
      // This one entry ticks off two steps.
      await page.keyboard.type('iBuy milk #home')
      await page.keyboard.press('Enter')
      await expect(checklist).toContainText('2/')
      await page.reload()
      await expect(checklist).toContainText('2/')
      // There is a task now, so the welcome stays away for good.
      await expect(welcome).toHaveCount(0)

      await checklist.getByRole('button', { name: 'Dismiss' }).click()
      await expect(checklist).toHaveCount(0)
      await page.reload()
      if (place === 'on a phone') {
        await openTab(page, 'Settings')
        await press(page, 'Help & Feedback')
      } else await press(page, 'Help')
      // Dismissing only hides the checklist. Switched on again, it still knows the two steps that
      // were done.
      await page.getByRole('switch', { name: 'Getting Started checklist' }).click()
      await page.keyboard.press('Escape')
      if (place === 'on a phone') await openTab(page, 'ZELVO')
      await expect(checklist).toContainText('2/')
      await page.reload()
      await expect(checklist).toContainText('2/')
    })
  })
}

test('without a way in for assistants, no settings for them are offered', async ({ page }) => {
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  const offered = (name: string) => page.getByRole('button', { name })
  // Waiting for a neighbouring entry first makes sure the list is drawn; otherwise the missing one
  // would prove nothing.
  await expect(offered('ZELVO Integrations')).toBeVisible()
  await expect(offered('Local Integrations')).toHaveCount(0)
  await page.setViewportSize({ width: 500, height: 900 })
  await expect(offered('App Settings')).toBeVisible()
  await expect(offered('Local Integrations')).toHaveCount(0)
})

test('a window dragged across the phone boundary keeps the settings open', async ({ page }) => {
  await page.goto('/?layout=classic')
  await press(page, 'Settings')
  // Neither Enter nor Tab follows, so the text is still unfinished when the window shrinks.
  await page.locator('#follow-up-tag').fill('later')
  await page.setViewportSize({ width: 500, height: 900 })
  await expect(page.getByRole('button', { name: 'App Settings' })).toBeVisible()
  await expect(dialog(page)).toHaveCount(0)
  await page.setViewportSize({ width: 1300, height: 900 })
  // The dialog is back without a press, and the tag has been taken over on the way, as its sign
  // shows.
  await expect(page.locator('#follow-up-tag')).toHaveValue('#later')
  await page.keyboard.press('Escape')
  await expect(dialog(page)).toHaveCount(0)
})

test('a window dragged across the phone boundary keeps the welcome open', async ({ page }) => {
  await openWith(page, { 'dar-adarave-tasks': '[]' }, '/?layout=classic')
  const welcome = page.getByRole('dialog', { name: 'Welcome to your day planner' })
  await expect(welcome).toContainText('quick tour')
  await page.setViewportSize({ width: 500, height: 900 })
  // The tour's wording goes with the wide window, so its absence tells that the narrow form is in
  // place before Back is pressed.
  await expect(welcome).not.toContainText('quick tour')
  await page.goBack()
  await expect(welcome).toBeHidden()
})
