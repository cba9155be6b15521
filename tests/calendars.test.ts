import type { Page } from '@playwright/test'
import { expect, expectAccessible, guest, longDone, phone, test } from './fixture'
import { openTab, press } from './gestures'

const event = (uid: string, title: string, lines: string) =>
  `BEGIN:VEVENT\r\nUID:${uid}\r\nSUMMARY:${title}\r\n${lines}\r\nEND:VEVENT`
const calendar = [
  'BEGIN:VCALENDAR',
  event('a', 'Call with Boston', 'DTSTART;TZID=America/New_York:20260311T090000\r\nDURATION:PT45M'),
  event('b', 'Trip to the sea', 'DTSTART;VALUE=DATE:20260310\r\nDTEND;VALUE=DATE:20260312'),
  'END:VCALENDAR',
].join('\r\n')

const chooseFile = (page: Page, text: string) =>
  page
    .locator('input[type=file]')
    .setInputFiles({ name: 'Calendar of the whole family.ics', mimeType: 'text/calendar', buffer: Buffer.from(text) })
const question = (page: Page) => page.getByRole('dialog', { name: 'Import Calendar' })
const notice = (page: Page) => page.getByRole('dialog', { name: 'iCal Import' })
const card = (page: Page, title: string) => page.locator('[data-date-column]').getByText(title)

test.use({ stored: { ...guest, ...longDone }, timezoneId: 'Europe/Berlin' })

test('a calendar from a file stands in the day, and leaves it again', async ({ page }) => {
  await page.goto('/?layout=classic')
  const openCalendars = async () => {
    await press(page, 'Settings')
    const section = page.getByRole('dialog').getByRole('button', { name: 'Calendar Sync' })
    if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
  }
  await openCalendars()
  await chooseFile(page, '<html>Sign in</html>')
  await question(page).getByRole('button', { name: 'As Calendar Events' }).click()
  await expect(notice(page)).toContainText('Failed')
  await page.keyboard.press('Escape')
  await page.keyboard.press('Escape')
  await expect(question(page)).toBeHidden()

  await openCalendars()
  await chooseFile(page, calendar)
  await expect(question(page)).toContainText('"Calendar of the whole family.ics"')
  await expectAccessible(page)
  await question(page).getByRole('button', { name: 'Teal' }).press('Enter')
  await question(page).getByRole('button', { name: 'As Calendar Events' }).press('Enter')
  await expect(notice(page)).toContainText('Imported 3 events')
  await page.keyboard.press('Escape')
  // 9:00 in New York, where summer time has begun.
  await expect(card(page, 'Call with Boston').first()).toBeVisible()
  await expect(page.getByRole('region', { name: 'Today' })).toContainText('2:00')

  await page.keyboard.press('Control+z')
  await expect(card(page, 'Call with Boston')).toHaveCount(0)
  await page.keyboard.press('Control+Shift+z')
  await expect(card(page, 'Call with Boston').first()).toBeVisible()

  await openCalendars()
  await press(page, 'Remove file-imported events (3)')
  await page.getByRole('button', { name: 'Delete', exact: true }).press('Enter')
  await expect(notice(page)).toContainText('Removed 3 file-imported events')
  await expect(card(page, 'Call with Boston')).toHaveCount(0)
})

test('after a wrong file, the notice brings the timetable back', async ({ page }) => {
  await page.goto('/?layout=classic')
  const importFile = async (text: string) => {
    await press(page, 'Settings')
    const section = page.getByRole('dialog').getByRole('button', { name: 'Calendar Sync' })
    if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
    await chooseFile(page, text)
    await question(page).getByRole('button', { name: 'As Calendar Events' }).click()
  }
  const undo = notice(page).getByRole('button', { name: 'Undo' })
  const fileOf = (day: string) =>
    ['BEGIN:VCALENDAR', event('c', 'Wrong', `DTSTART:${day}T100000`), 'END:VCALENDAR'].join('\r\n')
  await importFile(calendar)
  await expect(undo).toBeVisible()
  await page.keyboard.press('Escape')
  await importFile(calendar)
  await expect(notice(page)).toContainText('Imported 3 events')
  await expect(undo).toBeHidden()
  await page.keyboard.press('Escape')

  await importFile(fileOf('20240311'))
  await expect(notice(page)).toContainText('All events in the file are too old.')
  await page.keyboard.press('Escape')
  await expect(question(page)).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(card(page, 'Call with Boston').first()).toBeVisible()

  await importFile(fileOf('20260311'))
  await expect(notice(page)).toContainText('Imported 1 event · Removed 3 file-imported events')
  await undo.click()
  await expect(card(page, 'Call with Boston').first()).toBeVisible()
  await expect(card(page, 'Wrong')).toHaveCount(0)
})

test.describe('on a phone', () => {
  test.use(phone)

  test('the question about a file comes at once, and Back calls it off', async ({ page }) => {
    await page.goto('/?layout=classic')
    await openTab(page, 'Settings')
    await press(page, 'App Settings')
    await chooseFile(page, calendar)
    await expect(question(page)).toBeVisible()
    await page.goBack()
    await expect(question(page)).toBeHidden()
  })
})
