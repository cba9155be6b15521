/*
 * Takes pictures of a subscribed calendar in several views, on a desk and on a phone. A local
 * server gives out the feed, and each page must show the fair before its picture is taken, but
 * nothing compares the pictures.
 */
import { startFeedServer } from './feedServer'
import { guest, longDone, phone, test } from './fixture'
const ev = (uid: string, title: string, lines: string) => `BEGIN:VEVENT\r\nUID:${uid}\r\nSUMMARY:${title}\r\n${lines}\r\nEND:VEVENT`
/**
 * The fair runs over two midnights, and the rehearsal lies within its middle day. The empty last
 * item ends the text with a line break.
 */
const text = ['BEGIN:VCALENDAR',
  ev('fair', 'Fair', 'DTSTART;TZID=Europe/Berlin:20260310T180000\r\nDTEND;TZID=Europe/Berlin:20260312T120000'),
  ev('rd', 'Rehearsal', 'DTSTART;TZID=Europe/Berlin:20260311T130000\r\nDURATION:PT1H'),
  'END:VCALENDAR', ''].join('\r\n')
test.use({ stored: { ...guest, ...longDone }, timezoneId: 'Europe/Berlin' })
for (const kind of ['desk', 'phone'])
test.describe(kind, () => {
  test.use(kind === 'phone' ? phone : { viewport: { width: 1300, height: 800 } })
  test('look', async ({ page }) => {
    const server = await startFeedServer()
    server.feeds.set('/c', text)
    // Runs before the page's own scripts at each load, so it must be set before the first visit.
    await page.addInitScript(feeds => localStorage.setItem('dar-adarave-ics-calendars', feeds), JSON.stringify([{ id: 'a', name: 'C', url: `${server.address}/c?export`, enabled: true }]))
    for (const view of kind === 'phone' ? [''] : ['month', 'sched', 'week', '1day']) {
      await page.goto(`/?layout=classic&view=${view}`)
      // Attached is enough, as the first match may be hidden.
      await page.getByText('Fair').first().waitFor({ state: 'attached' })
      await page.waitForTimeout(1500)
      await page.screenshot({ path: `/tmp/w/e38c/v-${kind}-${view}.png` })
    }
    if (kind === 'phone') {
      await page.goto('/?dial')
      await page.waitForTimeout(2500)
      await page.screenshot({ path: '/tmp/w/e38c/v-dial.png' })
      await page.goto('/')
      await page.waitForTimeout(2500)
      await page.screenshot({ path: '/tmp/w/e38c/v-calm.png' })
    }
    server.stop()
  })
})
