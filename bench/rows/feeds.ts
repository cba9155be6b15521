import { tenYearsOfMeetings } from '../meetings'
import { handled } from '../planners'
import { longestFrame, type Scene, wholeWork } from '../scene'
import type { Tab } from '../tab'
import { under } from '../table'

const lastSyncedKey = 'dar-adarave-cal-sync-last-synced'

/** A calendar's server within the page, as that of the synced file. */
const feedServer = `{
  const ask = window.fetch
  let text = ${JSON.stringify(tenYearsOfMeetings)}
  let file = new Blob([text])
  window.fetch = (address, options) =>
    String(address).startsWith('/api/calendar-proxy/') ? Promise.resolve(new Response(file)) : ask(address, options)
  /** The first one meets every week. */
  window.changeFeed = () => {
    text = text.replace(/SUMMARY:.*/, line => line + '.')
    file = new Blob([text])
  }
}`

/** As every quarter of an hour. */
const refresh = (tab: Tab) =>
  tab.run(`new Promise(resolve => {
    const before = localStorage['${lastSyncedKey}']
    probe.tick(${15 * 60_000}, 1)
    const timer = setInterval(() => {
      if (localStorage['${lastSyncedKey}'] === before) return
      clearInterval(timer)
      resolve()
    }, 100)
  })`)

/** Ten years of meetings; the planner shows the last month's and all later ones. */
export const feedRefresh: Scene = {
  address: '/?layout=classic',
  async prepare({ page }) {
    await page.addInitScript(feedServer)
    await page.evaluate(() => localStorage.setItem('dar-adarave-sync-url', 'https://work.example/export'))
    await page.reload()
    await page.getByText(handled.title).first().waitFor({ state: 'attached' })
    await page.waitForFunction(key => localStorage.getItem(key), lastSyncedKey)
  },
  async round(tab) {
    await tab.step('calendars without news', () => refresh(tab))
    await tab.run('changeFeed()')
    await tab.step('calendars with news', () => refresh(tab))
  },
  measures: [
    { ...wholeWork, limits: [] },
    { ...longestFrame, limits: [under(50, 'slowed')] },
  ],
}
