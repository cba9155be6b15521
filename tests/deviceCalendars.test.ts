/*
 * Runs the planner over a faked device and checks that the events of its calendars are shown,
 * searched, reminded of and edited. Each test starts with openOn, which sets up the shell before
 * the page loads. What the page hands to the shell is read back through the function that openOn
 * answers, and what the planner keeps for itself through readStored. Values that arrive late are
 * polled, or read once a card on the screen shows that the events are there.
 */
import type { Page } from '@playwright/test'
import { openOn } from './deviceShells'
import { expect, expectAccessible, guest, longDone, phone, readStored, test } from './fixture'
import { middleOf, openTab, press, touch } from './gestures'

const card = (page: Page, title: string, date = '2026-03-11') =>
  page.locator(`[data-date-column="${date}"]`).getByRole('group', { name: title, exact: true })
const sheet = (page: Page) => page.getByRole('dialog', { name: 'Edit Event' })
const rename = async (page: Page, title: string) => {
  await sheet(page).getByRole('textbox', { name: 'Title' }).fill(title)
  await sheet(page).getByRole('button', { name: 'Save Changes' }).click()
}
/** Waits for the year of the device's calendars that a search reads. */
async function searchConcert(page: Page) {
  await page.keyboard.press('Control+k')
  await page.getByRole('combobox').fill('concert')
  await expect(page.getByRole('option', { name: /Concert.*2026-04-17/ })).toBeVisible()
}

const reminding = {
  'dar-adarave-reminder-settings': '{"enabled":true,"categories":{"calendarEvents":{"atStart":true}}}',
}

// The device gives its times without an offset, so the time zone is fixed to keep the expected
// days the same on any machine.
test.use({ stored: { ...guest, ...longDone, ...reminding }, timezoneId: 'Europe/Berlin' })

test.describe('on phones', () => {
  test.use(phone)

  for (const shell of ['Android', 'iOS']) {
    test(`${shell}: the calendars of the device are in the day, the widgets and the search`, async ({ page }) => {
      const latest = await openOn(page, shell)
      await openTab(page, 'Timeline')
      await expect(card(page, 'Standup')).toBeVisible()
      await expect(page.getByText('Trip').first()).toBeVisible()
      // For the notes vault.
      const told = await readStored(page, 'tolvane-calendar-projection-cache')
      expect(JSON.stringify(told)).toContain('Standup')

      const dayOf = (date: string) =>
        latest('updateWidgetSnapshot')?.monthWindow.days.find((day: { date: string }) => day.date === date)?.agenda
      // 2026-04-17 is a Friday, so the daily meeting stands before the concert. toMatchObject also
      // compares the length of an array, so the single entry expected further down proves that the
      // concert has gone.
      await expect.poll(() => dayOf('2026-04-17')).toMatchObject([{ t: 'Standup' }, { t: 'Concert' }])
      // Also from a month that shows none of these days.
      const remindedOf = () =>
        latest('syncReminders').map((reminder: { triggerAtMillis: number }) =>
          new Date(reminder.triggerAtMillis).getUTCDate(),
        )
      // Standup starts at 10:00 in Berlin, which is 09:00 UTC in March, so getUTCDate gives the
      // same day. The 14th and 15th are a weekend without it, and the Set leaves each day once, in
      // the order sent.
      await expect.poll(() => [...new Set(remindedOf())]).toEqual([11, 12, 13, 16, 17, 18])
      await searchConcert(page)
      await page.keyboard.press('Enter')
      await expect(card(page, 'Concert', '2026-04-17')).toBeVisible()
      expect([...new Set(remindedOf())]).toEqual([11, 12, 13, 16, 17, 18])
      await press(page, 'Today')

      await openTab(page, 'Settings')
      await press(page, 'App Settings')
      await page.getByRole('switch', { name: 'Family' }).click()
      await openTab(page, 'Timeline')
      await expect(card(page, 'Standup')).toBeVisible()
      // Checked after Standup is visible, since a day that is still empty would pass as well.
      await expect(page.getByText('Trip')).toHaveCount(0)
      await expect.poll(() => dayOf('2026-04-17')).toMatchObject([{ t: 'Standup' }])
    })
  }

  for (const refuses of [false, true]) {
    test(`a left swipe edits an event, whose calendar ${refuses ? 'refuses' : 'takes'} that`, async ({ page }) => {
      await openOn(page, 'Android', refuses)
      await openTab(page, 'Timeline')
      const { x, y } = await middleOf(card(page, 'Standup'))
      const finger = await touch(page)
      const swipe = async () => {
        await finger.down(x + 100, y)
        await finger.move({ x: x + 100, y }, { x: x - 150, y })
        await finger.up()
      }
      await swipe()
      await expect(sheet(page)).toContainText('From Work')
      await expectAccessible(page)
      await page.goBack()
      await expect(sheet(page)).toBeHidden()
      await swipe()
      await rename(page, 'Coffee')
      await expect(card(page, 'Coffee')).toBeVisible()
      await page.reload()
      await openTab(page, 'Timeline')
      await expect(card(page, 'Coffee')).toBeVisible()
      // A calendar that takes the title gives it back after the reload, so the planner stores
      // nothing. One that refuses still answers "Standup", and only the stored override turns that
      // into "Coffee".
      expect(await readStored(page, 'dar-adarave-native-time-overrides')).toEqual(
        refuses ? { standup: { title: 'Coffee' } } : null,
      )
    })
  }
})

test('macOS: one day of a series is moved, and comes back from its calendar', async ({ page }) => {
  await openOn(page, 'macOS')
  await expect(card(page, 'Standup')).toBeVisible()
  await searchConcert(page)
  await page.keyboard.press('Escape')

  await card(page, 'Standup').press('Enter')
  await sheet(page).getByRole('textbox', { name: 'Title' }).fill('Coffee')
  await sheet(page).getByRole('button', { name: /^Date/ }).click()
  await page.getByRole('button', { name: /March 28/ }).click()
  await sheet(page).getByRole('button', { name: 'Save Changes' }).click()
  await expect(card(page, 'Standup')).toHaveCount(0)
  // All days of the series share the id "standup": the new title shows on the 12th too, while the
  // new date moves one day alone.
  await expect(card(page, 'Coffee', '2026-03-12')).toBeVisible()

  // The Mac takes no changes: the planner remembers them.
  await page.goto('/?layout=classic&date=2026-03-28')
  // The 28th is a Saturday, on which the device has no Standup, so this card can only be the moved
  // one.
  await expect(card(page, 'Coffee', '2026-03-28')).toBeVisible()
  await card(page, 'Coffee', '2026-03-28').click({ button: 'right' })
  await page.getByText('Edit', { exact: true }).click()
  await expectAccessible(page)
  await sheet(page).getByRole('button', { name: 'Reload from calendar' }).click()
  await expect(card(page, 'Coffee', '2026-03-28')).toHaveCount(0)
  await press(page, 'Today')
  await expect(card(page, 'Standup')).toBeVisible()
})
