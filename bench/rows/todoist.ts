import { handled } from '../planners'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import { under } from '../table'
import { comeBack } from './rowSync'

/**
 * Ends with the id of the account, which also stands in the answer's `user`, in the session and in
 * the settings. All four must agree.
 */
const stateKey = 'tl-todoist-state-v1:7001'

/** Within the page, as the server of `fileSync.ts`. Every item is due on a day of its own year. */
const todoist = `{
  const dayOf = index => new Date(Date.UTC(2026, 0, 1 + index % 365)).toISOString().slice(0, 10)
  const items = Array.from({ length: 5000 }, (_, index) => ({
    id: 'item-' + index, content: 'Errand number ' + index, description: 'At the corner', priority: 1 + index % 4,
    project_id: index < 250 ? 'garden' : 'inbox', parent_id: null, labels: ['errand'], due: { date: dayOf(index), is_recurring: false },
    deadline: null, duration: null, checked: false, is_deleted: false, completed_at: null, responsible_uid: null,
  }))
  let changed = []
  let version = 1
  const ask = window.fetch
  window.fetch = async (address, options) => {
    if (!String(address).endsWith('/api/v1/sync')) return ask(address, options)
    const isFull = new URLSearchParams(String(options.body)).get('sync_token') === '*'
    const answer = {
      sync_token: String(version), full_sync: isFull, items: isFull ? items : changed,
      projects: isFull ? [{ id: 'inbox', name: 'Inbox' }, { id: 'garden', name: 'Garden' }] : [], labels: [],
      user: { id: '7001', full_name: 'Ann', tz_info: { timezone: 'Europe/Berlin' } },
    }
    changed = []
    return new Response(JSON.stringify(answer))
  }
  window.catalogWrites = 0
  const { put } = IDBObjectStore.prototype
  IDBObjectStore.prototype.put = function (...values) {
    if (String(values[1]).startsWith('tl-todoist-cache')) catalogWrites++
    return put.apply(this, values)
  }
  window.changeItems = () => {
    version++
    changed = items.slice(0, 50)
    for (const item of changed) item.content += '.'
  }
}`

/** An account of 5,000 items. 250 of them stand in the planner: beside ten years, the store has no room for all. */
const connected: Pick<Scene, 'address' | 'prepare'> = {
  address: '/?layout=classic',
  async prepare({ page }) {
    // Runs in each new document before its own scripts, so the planner finds the replaced `fetch`
    // from its first request on. Version, changes and the count of writes start over with the
    // document.
    await page.addInitScript(todoist)
    await page.evaluate(() => {
      // The session storage of a tab outlives a reload, so these values are still there when the
      // planner starts again.
      sessionStorage.setItem('tl-todoist-token-v1', 'secret-token')
      sessionStorage.setItem('tl-todoist-account-v1', '7001')
      // Lets through the items with an index below 250, which fall on 250 different days.
      const filter = { mode: 'filtered', priorities: [], projects: ['garden'] }
      const settings = { ...filter, enabled: true, destination: 'due', intervalMinutes: 15, accountId: '7001' }
      localStorage.setItem('tl-todoist-config-v1', JSON.stringify(settings))
    })
    await page.reload()
    await page.getByText(handled.title).first().waitFor({ state: 'attached' })
    // Without a stored state the empty object has no `lastSync`, and the wait goes on.
    await page.waitForFunction(key => JSON.parse(localStorage.getItem(key) ?? '{}').lastSync, stateKey)
  },
}

export const todoistWithoutNews: Scene = {
  ...connected,
  async round(tab) {
    // Preparation has already written the catalog, so only the difference between two readings
    // tells something. A `put` counts when its key begins with the name of the cache.
    const before = await tab.run('catalogWrites')
    // The page sends the token of its last sync and not `*`, so the answer holds only `changed`,
    // which is empty here.
    await tab.step('Todoist without news', () => comeBack(tab, stateKey))
    if ((await tab.run('catalogWrites')) !== before) throw new Error('The catalog was written without news')
  },
  measures: [{ ...wholeWork, limits: [under(5, 'full')] }],
}

export const todoistWithNews: Scene = {
  ...connected,
  async round(tab) {
    // Adds a full stop to the first 50 items, so their text differs in each round. All of them
    // have an index below 250 and pass the filter. The next answer hands them out and empties the
    // list.
    await tab.run('changeItems()')
    await tab.step('Todoist with 50 changed items', () => comeBack(tab, stateKey))
  },
  measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50)],
}
