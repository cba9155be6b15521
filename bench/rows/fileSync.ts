import { handled } from '../planners'
import { longestFrame, type Scene, wholeWork } from '../scene'
import type { Tab } from '../tab'
import { under } from '../table'

const lastSyncedKey = 'dar-adarave-cloud-sync-last-synced'

/**
 * A server within the page: from another one, the browser would tell the benchmark each letter that comes in, which takes
 * the page longer than its own work.
 */
const fileServer = `{
  const file = { bytes: new Uint8Array(), version: 0 }
  const ask = window.fetch
  const put = text => {
    file.bytes = new TextEncoder().encode(text)
    file.version++
  }
  window.fetch = async (address, { method, headers, body } = {}) => {
    if (!String(address).startsWith('/api/webdav-proxy/')) return ask(address, { method, headers, body })
    if (method === 'PUT') put(body)
    const ETag = '"' + file.version + '"'
    const status = method === 'PUT' ? 204 : !file.version ? 404 : headers['If-None-Match'] === ETag ? 304 : 200
    return new Response(status === 200 ? new Blob([file.bytes]) : null, { status, headers: { ETag } })
  }
  window.changeFile = () => {
    const content = JSON.parse(new TextDecoder().decode(file.bytes))
    const task = content.data.tasks.find(({ id }) => id === '${handled.id}')
    task.notes += '.'
    task.lastModified = new Date(Date.parse(task.lastModified) + 1000).toISOString()
    put(JSON.stringify(content))
  }
}`

/** The return to the page begins a round. */
const comeBack = (tab: Tab) =>
  tab.run(`new Promise(resolve => {
    const before = localStorage['${lastSyncedKey}']
    setTimeout(() => {
      probe.markInput()
      dispatchEvent(new Event('focus'))
    })
    const timer = setInterval(() => {
      if (localStorage['${lastSyncedKey}'] === before) return
      clearInterval(timer)
      resolve()
    }, 100)
  })`)

/** With a file on a server of one's own. */
export const fileSync: Scene = {
  address: '/?layout=classic',
  async prepare({ page }) {
    await page.addInitScript(fileServer)
    const config = { enabled: true, provider: 'webdav', webdavUrl: 'https://dav.example', syncFolder: 'plans' }
    await page.evaluate(text => localStorage.setItem('dar-adarave-cloud-sync-config', text), JSON.stringify(config))
    await page.reload()
    await page.getByText(handled.title).first().waitFor({ state: 'attached' })
    await page.waitForFunction(key => localStorage.getItem(key), lastSyncedKey)
  },
  async round(tab) {
    await tab.step('sync without news', () => comeBack(tab))
    await tab.run('changeFile()')
    await tab.step('sync with news', () => comeBack(tab))
  },
  // News cost as much as there is to read.
  measures: [
    { ...wholeWork, limits: [] },
    { ...longestFrame, limits: [under(50, 'full')] },
  ],
}
