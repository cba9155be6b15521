import type { Page } from '@playwright/test'
import { calendarOf, startFeedServer } from './feedServer'
import { expect, readStored, test } from './fixture'
import { newDevice, openPlanner, webdavDevice } from './syncSteps'
import { startWebdavServer } from './webdavServer'

const feed = (name: string) => ({
  id: name,
  name,
  url: `https://${name}.example/a.ics`,
  color: 'bg-blue-600',
  enabled: false,
})
const stored = (name: string) => `dar-adarave-${name}`
const sharing = (user: string) => ({
  'tolvane-multi-user-enabled': 'true',
  'tolvane-multi-user-config': JSON.stringify({ meUserSyncId: user }),
})
const calendarsOf = async (page: Page) => [
  await page.evaluate(() => localStorage.getItem('dar-adarave-sync-url')),
  ...(await readStored(page, stored('ics-calendars'))).map(({ name }: { name: string }) => name),
]

test('two users share a planner, and each device keeps the calendars of its own', async ({ browser, address, now }) => {
  const server = await startWebdavServer()
  const openDevice = async (calendars: string[], texts: Record<string, string>) => {
    const context = await newDevice(browser, {
      address,
      now,
      stored: {
        ...webdavDevice(server, now),
        [stored('sync-url')]: 'https://work.example/a.ics',
        [stored('primary-cal-meta')]: JSON.stringify({ name: 'Work', color: 'bg-gray-600', enabled: false }),
        [stored('ics-calendars')]: JSON.stringify(calendars.map(feed)),
        [stored('ics-calendars-updated-at')]: now,
        ...texts,
      },
    })
    const page = await context.newPage()
    await openPlanner(page)
    return page
  }
  const entries = () =>
    JSON.parse(server.files.get('/plans/tolvane-sync.json')?.text ?? '{}').data?.calendarConfigByUser
  const exchange = async (...pages: Page[]) => {
    for (const page of pages) await page.clock.fastForward(60_000)
  }

  const anns = await openDevice(['school'], sharing('ann'))
  await exchange(anns)
  await expect.poll(entries).toMatchObject({ ann: { syncUrl: 'https://work.example/a.ics' } })
  expect(await calendarsOf(anns)).toEqual(['https://work.example/a.ics', 'school'])

  // So far this device was one of Ann's, too.
  const bens = await openDevice(['school', 'football'], {
    [stored('ics-calendars-updated-at')]: '2026-03-11T08:45:00Z',
  })
  await exchange(bens)
  await expect.poll(() => readStored(bens, stored('calendar-config-by-user'))).toMatchObject({ ann: {} })
  await bens.evaluate(texts => Object.assign(localStorage, texts), sharing('ben'))
  await bens.reload()
  await expect.poll(() => calendarsOf(bens)).toEqual(['', 'football'])
  await exchange(bens, anns, bens)
  await expect.poll(entries).toMatchObject({ ann: {}, ben: { syncUrl: '', icsCalendars: [{ name: 'football' }] } })
  expect(await calendarsOf(anns)).toEqual(['https://work.example/a.ics', 'school'])
  expect(await calendarsOf(bens)).toEqual(['', 'football'])
  for (const page of [anns, bens]) await page.context().close()
  server.stop()
})

for (const mode of ['alone', 'in a household'])
  test(`a login in an address opens the calendar on both devices, of which one was away for weeks, ${mode}`, async ({
    browser,
    address,
    now,
  }) => {
    const [server, feeds] = [await startWebdavServer(), await startFeedServer()]
    feeds.feeds.set('/school', calendarOf([{ title: 'Exam', lines: 'DTSTART;VALUE=DATE:20260311' }]))
    feeds.faults.set('/school', 'login')
    const school = { ...feed('school'), url: `${feeds.address.replace('//', '//ann:s3cret@')}/school`, enabled: true }
    // As an earlier version has left it.
    async function openDevice(icsCalendars: object[], updatedAt: string) {
      const household = { ...sharing('ann'), [stored('calendar-per-user-migrated')]: 'ann' }
      const context = await newDevice(browser, {
        address,
        now,
        stored: {
          ...webdavDevice(server, updatedAt),
          ...(mode !== 'alone' && household),
          [stored('ics-calendars')]: JSON.stringify(icsCalendars),
          [stored('ics-calendars-updated-at')]: updatedAt,
          [stored('calendar-config-by-user')]: JSON.stringify(
            mode === 'alone' ? {} : { ann: { icsCalendars, updatedAt } },
          ),
        },
      })
      const page = await context.newPage()
      await openPlanner(page)
      await expect(page.getByText('Exam').first()).toBeVisible()
      return page
    }
    const file = () => server.files.get('/plans/tolvane-sync.json')?.text ?? ''
    const laptop = await openDevice([school, feed('choir')], '2026-03-10T08:00:00.000Z')
    await laptop.clock.fastForward(60_000)
    await expect.poll(file).toContain('choir')
    const phone = await openDevice([school], '2026-02-01T08:00:00.000Z')
    for (const page of [phone, laptop, phone]) await page.clock.fastForward(60_000)
    for (const page of [phone, laptop]) {
      await expect.poll(() => calendarsOf(page)).toEqual(['', 'school', 'choir'])
      await page.reload()
      await expect(page.getByText('Exam').first()).toBeVisible()
      expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('s3cret')
      await page.context().close()
    }
    expect(file()).not.toContain('s3cret')
    server.stop()
    feeds.stop()
  })
