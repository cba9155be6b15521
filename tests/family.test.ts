/*
 * Opens several browser devices against one shared household and checks how people, assigned
 * tasks, calendar addresses, passwords and daily notes travel between them. A device starts from
 * the texts a test puts into its storage, joins with the same passphrase and, where the family is
 * new to it, answers whose device it is. Tests then move the page clocks forward so that sync
 * rounds run, and check both what is shown and what is stored. Joining order matters: the device
 * that knows the family joins first, and the others learn of it from the household.
 */
import type { Page } from '@playwright/test'
import { expect, readStored, test } from './fixture'
import { press } from './gestures'
import { choosePassphrase, fillForm, type Household, openHousehold } from './ownSyncServer'
import { button, card, newDevice, openPlanner, plan } from './syncSteps'

const date = '2026-03-11'
/**
 * Some keys lack this prefix: those that begin with "tolvane-" are written out in full where they
 * are used.
 */
const stored = (name: string) => `dar-adarave-${name}`
/**
 * Id, sync id and name are the same word, so tasks and per-user settings below can refer to a
 * person by name.
 */
const users = ['Ann', 'Bo', 'Cleo'].map(name => ({ id: name, syncId: name, name, updatedAt: `${date}T07:00:00.000Z` }))
/**
 * Without people the spread adds nothing, so the field is absent instead of an empty list. That is
 * the case of Dinner, which stays visible whoever uses the device.
 */
const task = (title: string, startTime: string, ...people: string[]) => ({
  id: title,
  title,
  date,
  startTime,
  duration: 30,
  ...(people.length > 0 && { assignedUserSyncIds: people }),
})
/**
 * The one device that knows the family from the start. Its calendar address is ten days newer than
 * the one in `bos`, so a merge that kept just the newest address would overwrite his.
 */
const anns = {
  'tolvane-multi-user-enabled': 'true',
  'tolvane-multi-user-config': '{"meUserSyncId":"Ann"}',
  'tolvane-users': JSON.stringify(users),
  [stored('sync-url')]: 'https://ann.example/a.ics',
  [stored('sync-url-updated-at')]: `${date}T08:00:00.000Z`,
  [stored('tasks')]: JSON.stringify([
    task('Dentist', '11:00', 'Ann'),
    task('Paint', '12:00', 'Bo'),
    task('Rehearsal', '13:00', 'Cleo'),
    task('Dinner', '18:00'),
  ]),
}
/**
 * Has an address but no people, so this device first hears of the family when it joins.
 */
const bos = {
  [stored('sync-url')]: 'https://bo.example/b.ics',
  [stored('sync-url-updated-at')]: '2026-03-01T08:00:00.000Z',
}

async function join(page: Page, household: Household, name: string) {
  await fillForm(page, household, household.addDevice(name))
  await choosePassphrase(page, 'lighthouse')
  const settings = page.getByRole('dialog', { name: 'Settings' })
  await settings.getByRole('button', { name: /^Save/ }).click()
  await expect(settings).toBeHidden()
}

/**
 * The section's button toggles, so it is clicked only while collapsed; a click on an open section
 * would close it.
 */
async function openPeople(page: Page) {
  await press(page, 'Settings')
  const section = button(page.getByRole('dialog'), 'Multi-User')
  await section.waitFor()
  if ((await section.getAttribute('aria-expanded')) === 'false') await section.click()
}
/**
 * A string in `hasText` matches a part of the text and ignores case, so 'Bo' would find an entry
 * spelled "bo" as well.
 */
const person = (page: Page, name: string) =>
  page.getByRole('list', { name: 'People' }).getByRole('listitem').filter({ hasText: name })

test('a device that joins a family asks whose it is, and people leave and return without a loss', async ({
  browser,
  address,
  now,
}) => {
  test.slow()
  const household = await openHousehold()
  const openDevice = async (texts: Record<string, string>) => {
    const context = await newDevice(browser, { address, now, stored: texts })
    const page = await context.newPage()
    await openPlanner(page)
    return page
  }
  const send = (page: Page) => page.clock.fastForward(3000)
  const hers = await openDevice(anns)
  await join(hers, household, 'hers')
  const his = await openDevice(bos)
  await join(his, household, 'his')
  const question = his.getByText('Who uses this device?')
  await expect(question).toBeVisible()
  // Until somebody answers, nothing is filtered: tasks of all three people show.
  for (const title of ['Dentist', 'Paint', 'Rehearsal']) await expect(card(his, title)).toBeVisible()
  // A reload must neither drop the question nor count as an answer to it.
  await his.reload()
  await expect(question).toBeVisible()
  await button(his.getByRole('status'), 'Bo').click()
  await expect(question).toBeHidden()
  for (const title of ['Dentist', 'Rehearsal']) await expect(card(his, title)).toBeHidden()
  for (const title of ['Paint', 'Dinner']) await expect(card(his, title)).toBeVisible()
  // Ann's newer address has come in with the household, yet his own has to stay in use here.
  await expect
    .poll(() => his.evaluate(() => localStorage.getItem('dar-adarave-sync-url')))
    .toBe('https://bo.example/b.ics')
  // His address now goes out under his name. Her device must end up with both, each under its
  // owner, instead of one replacing the other.
  await send(his)
  await expect
    .poll(() => readStored(hers, stored('calendar-config-by-user')))
    .toMatchObject({ Ann: { syncUrl: 'https://ann.example/a.ics' }, Bo: { syncUrl: 'https://bo.example/b.ics' } })

  // Both are offline while people come and go.
  await openPeople(hers)
  await expect(person(hers, 'Bo')).toBeVisible()
  for (const page of [hers, his]) await page.context().setOffline(true)
  await plan(his, 'Mow the lawn at 3pm')
  await button(person(hers, 'Bo'), 'Delete: Bo').click()
  await expect(hers.getByText('What was for Bo alone will show to everybody.')).toBeVisible()
  await button(hers, 'Remove').click()
  await expect(person(hers, 'Bo')).toBeHidden()
  // Editing puts the focus into the name, so Control+A selects it and the typing replaces Cleo
  // with Clea.
  await button(person(hers, 'Cleo'), 'Edit: Cleo').click()
  await hers.keyboard.press('Control+a')
  await hers.keyboard.type('Clea')
  await hers.keyboard.press('Enter')
  // A name that differs from the removed one in case alone raises a question. Answering that it is
  // the same person brings back Bo, with the old spelling and the tasks assigned to him.
  await press(hers, '+ Add person')
  await hers.keyboard.type('bo')
  await hers.keyboard.press('Enter')
  await button(hers, 'The same person').click()
  await expect(person(hers, 'Bo')).toBeVisible()
  await hers.keyboard.press('Escape')
  for (const page of [hers, his]) {
    await page.context().setOffline(false)
    await page.clock.fastForward(60_000)
  }
  await expect(card(hers, 'Mow the lawn')).toBeVisible()
  // His device was offline with the old list. Three names mean that Bo is there once and that Cleo
  // has not returned beside Clea; sorting leaves the order of the list out of the comparison.
  await expect
    .poll(async () => (await readStored(his, 'tolvane-users')).map(({ name }: { name: string }) => name).sort())
    .toEqual(['Ann', 'Bo', 'Clea'])
  // Paint is hidden from her again, so its link to Bo has outlasted his removal and return.
  for (const title of ['Paint', 'Rehearsal']) await expect(card(hers, title)).toBeHidden()
  await expect(card(his, 'Paint')).toBeVisible()
  await expect(card(his, 'Dentist')).toBeHidden()
  for (const page of [hers, his]) await page.context().close()
  await household.remove()
})

test('calendar passwords reach nobody unasked, and the other devices of their owner once they have agreed', async ({
  browser,
  address,
  now,
}) => {
  test.slow()
  const school = {
    id: 'school',
    name: 'School',
    url: 'https://school.example/a.ics',
    enabled: false,
    color: 'bg-blue-600',
  }
  const feeds = [{ ...school, username: 'ann', password: 's3cret' }]
  const household = await openHousehold()
  const openDevice = async (texts: Record<string, string>, name: string) => {
    const context = await newDevice(browser, { address, now, stored: texts })
    const page = await context.newPage()
    await openPlanner(page)
    await join(page, household, name)
    return page
  }
  // Searches the serialised value, so a password is found at whatever depth it lies. An empty
  // password does not match, and without a match the result is null, not an empty list.
  const passwords = async (page: Page, key: string) =>
    JSON.stringify(await readStored(page, stored(key))).match(/"password":"[^"]+"/g)
  // Devices take their turn in the order given, and one may be named twice: `his` runs again after
  // `phone` to receive what that one has sent.
  const exchange = async (...pages: Page[]) => {
    for (const page of pages) await page.clock.fastForward(60_000)
  }
  // As an earlier version has left it.
  const laptop = await openDevice(
    {
      ...anns,
      [stored('sync-calendar-creds')]: 'true',
      [stored('ics-calendars')]: JSON.stringify(feeds),
      [stored('calendar-config-by-user')]: JSON.stringify({ Ann: { icsCalendars: feeds, updatedAt: now } }),
      [stored('calendar-per-user-migrated')]: 'Ann',
    },
    'laptop',
  )
  const his = await openDevice(bos, 'his')
  await button(his.getByRole('status'), 'Bo').click()
  const phone = await openDevice({}, 'phone')
  await button(phone.getByRole('status'), 'Ann').click()
  await exchange(laptop, his, phone, his)
  // The list must have exactly two entries, whatever they contain. Waiting for them first makes
  // the check for passwords below meaningful, since it would also pass if no calendars had
  // arrived.
  await expect
    .poll(() => readStored(his, stored('calendar-config-by-user')))
    .toMatchObject({ Ann: { icsCalendars: [{}, {}] } })
  expect(await passwords(his, 'calendar-config-by-user')).toBeNull()
  // The laptop keeps its own password, while even Ann's other device gets none before she agrees.
  expect([await passwords(laptop, 'ics-calendars'), await passwords(phone, 'ics-calendars')]).toEqual([
    [expect.any(String)],
    null,
  ])

  await press(laptop, 'Settings')
  await button(laptop.getByRole('dialog'), 'Calendar Sync').press('Enter')
  const consent = laptop.getByRole('switch', { name: 'Sync calendar credentials across my devices' })
  // The storage began with the old setting at 'true', yet the switch is off: that setting does not
  // count as consent to what the description now says.
  await expect(consent).not.toBeChecked()
  await expect(consent).toHaveAccessibleDescription(
    /^Everybody who shares this planner can then read these passwords\./,
  )
  await consent.check()
  // The exchange is inside the retried block, so each attempt gives both devices another round.
  await expect(async () => {
    await exchange(laptop, phone)
    expect(await passwords(phone, 'ics-calendars')).not.toBeNull()
  }).toPass()
  for (const page of [laptop, his, phone]) await page.context().close()
  await household.remove()
})

test('each writes a diary of their own, and the tablet in the kitchen shows what is everybody’s', async ({
  browser,
  address,
  now,
}) => {
  test.slow()
  const household = await openHousehold()
  const openDevice = async (texts: Record<string, string>) => {
    const context = await newDevice(browser, { address, now, stored: texts })
    const page = await context.newPage()
    await openPlanner(page)
    return page
  }
  const hers = await openDevice(anns)
  const [his, kitchen] = [await openDevice({}), await openDevice(bos)]
  for (const [page, name] of [
    [hers, 'hers'],
    [his, 'his'],
    [kitchen, 'kitchen'],
  ] as const)
    await join(page, household, name)
  await button(his.getByRole('status'), 'Bo').click()
  await button(kitchen.getByRole('status'), 'Everybody').click()
  // For a device of everybody, a task assigned to one person is hidden; just the unassigned Dinner
  // remains.
  for (const title of ['Dentist', 'Paint', 'Rehearsal']) await expect(card(kitchen, title)).toBeHidden()
  await expect(card(kitchen, 'Dinner')).toBeVisible()
  await expect
    .poll(() => kitchen.evaluate(() => localStorage.getItem('dar-adarave-sync-url')))
    .toBe('https://bo.example/b.ics')

  const note = (page: Page) => page.getByRole('dialog', { name: /^Daily Note/ })
  async function write(page: Page, text: string) {
    await press(page, /^Daily Note/)
    const field = note(page).getByRole('textbox')
    // A note that already has text may open for reading, without a text box; then Edit has to be
    // pressed first.
    if (!(await field.isVisible())) await button(note(page), /^Edit/).press('Enter')
    await field.press('Control+End')
    await field.pressSequentially(text)
    await page.keyboard.press('Escape')
    await expect(note(page)).toBeHidden()
  }
  async function exchange() {
    // Two rounds, because what the kitchen sends last in the first one can reach the other two
    // only in the second.
    for (const _ of [1, 2])
      for (const page of [hers, his, kitchen]) {
        // `fastForward` fires a due timer at most once per jump, so sending and the later asking
        // get a jump each.
        await page.clock.fastForward(3000)
        await page.clock.fastForward(5 * 60_000)
      }
  }
  await write(kitchen, 'Milk')
  await exchange()
  await write(hers, ' and a gift for Bo')
  await exchange()
  const noteOfDay = (page: Page) => readStored(page, stored('daily-notes'))
  // Her note does reach his storage, under the date and her name. Knowing this, its absence from
  // his dialog below shows that it is filtered and not merely late.
  await expect.poll(() => noteOfDay(his)).toMatchObject({ [`${date}:Ann`]: { text: expect.stringContaining('gift') } })
  for (const page of [his, kitchen]) {
    await press(page, /^Daily Note/)
    await expect(note(page)).toContainText('Milk')
    await expect(note(page)).not.toContainText('gift')
    await page.keyboard.press('Escape')
  }
  await write(kitchen, '\nEggs')
  await exchange()
  await press(hers, /^Daily Note/)
  await expect(note(hers)).toContainText('gift')
  // The step from the heading to its parent ties Eggs to the part for everybody, not to her own
  // note in the same dialog.
  await expect(note(hers).getByRole('heading', { name: 'Everybody' }).locator('..')).toContainText('Eggs')
  for (const page of [hers, his, kitchen]) await page.context().close()
  await household.remove()
})
