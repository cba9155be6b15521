import { handled } from '../planners'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import { runUntilStored, type Tab } from '../tab'
import { under } from '../table'

const lastSyncedKey = 'dar-adarave-cloud-sync-last-synced'
const lastReadKey = 'tolvane-direct-access-last-synced'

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

/** The event begins a round. Under the key stands when one was last done. */
const syncAt = (event: string, key: string) => (tab: Tab) =>
  runUntilStored(
    tab,
    key,
    `setTimeout(() => {
      probe.markInput()
      dispatchEvent(new Event('${event}'))
    })`,
  )

const comeBack = syncAt('focus', lastSyncedKey)
const lookAtFolder = syncAt('folderchange', lastReadKey)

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
  measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50, 'full')],
}

/** A shell over a folder. As from another process, it is never the planner's own text that comes back. */
const folderShell = `{
  const status = { configured: true, name: 'plans', path: '/plans', reachable: true }
  const copy = text => new TextDecoder().decode(new TextEncoder().encode(text))
  let copies = []
  const directAccess = {
    restore: () => status,
    status: () => status,
    read() {
      const text = copies.length > 1 ? copies.shift() : copies[0]
      return text ? { kind: 'text', text } : { kind: 'absent' }
    },
    write(text) {
      copies = [copy(text), copy(text)]
      return true
    },
    onChanged: listener => addEventListener('folderchange', () => listener()),
  }
  window.DesktopShellBridge = { directAccess }
}`

/** With a file in a folder that another app carries between devices. */
export const folderSync: Scene = {
  address: '/?layout=classic',
  async prepare(tab) {
    const { page } = tab
    await page.addInitScript(folderShell)
    await page.reload()
    await page.getByText(handled.title).first().waitFor({ state: 'attached' })
    await page.waitForFunction(key => localStorage.getItem(`${key}:file`), lastReadKey)
    // Reads what was written for the first time.
    await lookAtFolder(tab)
  },
  round: tab => tab.step('folder without news', () => lookAtFolder(tab)),
  measures: [{ ...wholeWork, limits: [under(10, 'full')] }],
}
