import { tenYearsOfMeetings } from '../meetings'
import { handled } from '../planners'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import { runUntilStored, type Tab } from '../tab'

const lastSyncedKey = 'dar-adarave-cal-sync-last-synced'

/** By tab, what the calendar's server has. */
const feeds = new WeakMap<Tab, string>()
const feedOf = (tab: Tab) => feeds.get(tab) ?? tenYearsOfMeetings

/** Of the first meeting, which is every week. */
function changeTitle(tab: Tab) {
  const changed = feedOf(tab).replace(/SUMMARY:.*/, line => `${line}.`)
  feeds.set(tab, changed)
}

/** As every quarter of an hour. */
const refresh = (tab: Tab) => runUntilStored(tab, lastSyncedKey, `probe.tick(${15 * 60_000}, 1)`)

/** Ten years of meetings; the planner shows the last month's and all later ones. */
export const feedRefresh: Scene = {
  address: '/?layout=classic',
  async prepare(tab) {
    const { page } = tab
    await page.route('**/api/calendar-proxy/**', route => route.fulfill({ body: feedOf(tab) }))
    await page.evaluate(() => localStorage.setItem('dar-adarave-sync-url', 'https://work.example/export'))
    await page.reload()
    await page.getByText(handled.title).first().waitFor({ state: 'attached' })
    await page.waitForFunction(key => localStorage.getItem(key), lastSyncedKey)
  },
  async round(tab) {
    await tab.step('calendars without news', () => refresh(tab))
    changeTitle(tab)
    await tab.step('calendars with news', () => refresh(tab))
  },
  measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50)],
}
