/*
 * Measures what it costs to come back to a folder of 3,000 events when none of them is new. A
 * script put into the page answers the requests to the proxy itself, with a listing or a single
 * event, and counts them. Preparing lets the planner read the whole folder once. Each round then
 * sends a focus event, waits for a request and 300 ms more, and fails unless there was exactly
 * one.
 */
import { handled } from '../planners'
import { longestFrameUnder, type Scene, wholeWork } from '../scene'
import type { Tab } from '../tab'

/**
 * Also sets how far back the events reach: they lie ten minutes apart, so 3,000 of them cover
 * nearly 21 days.
 */
const count = 3000

/** A server within the page, as in `fileSync.ts`. What an event asks for is older than the device: nothing comes of it. */
const eventServer = `{
  const ask = window.fetch
  const at = index => new Date(Date.now() - index * 600_000).toISOString()
  const idOf = index => at(index).replace(/[-:]|\\.\\d+/g, '') + '-' + index.toString(16).padStart(6, '0')
  const ids = Array.from({ length: ${count} }, (_, index) => idOf(index))
  const list = new Blob(['<D:multistatus xmlns:D="DAV:">' + ids.map(id =>
    '<D:response><D:href>/ZELVO/events/' + id + '.json</D:href><D:propstat><D:prop><D:resourcetype/></D:prop>' +
    '<D:status>HTTP/1.1 200 OK</D:status></D:propstat></D:response>').join('') + '</D:multistatus>'])
  window.eventRequests = 0
  window.fetch = async (address, { method, headers, body } = {}) => {
    if (!String(address).startsWith('/api/webdav-proxy/')) return ask(address, { method, headers, body })
    eventRequests++
    if (method === 'PROPFIND') return new Response(list, { status: 207 })
    const event_id = decodeURIComponent(address).match(/([^/]+)\\.json$/)?.[1]
    const index = ids.indexOf(event_id)
    return Response.json({
      schema_version: 1, event_id, emitted_at: at(index), emitted_by: 'app.lifezelvo', action: 'complete', payload: { title: 'x' },
    })
  }
}`

/** The window comes back. Ends a while after the last request. */
const look = (tab: Tab) =>
  tab.run(`new Promise(resolve => {
    let before = eventRequests
    setTimeout(() => {
      probe.markInput()
      dispatchEvent(new Event('focus'))
    })
    const timer = setInterval(() => {
      if (eventRequests === before) return
      clearInterval(timer)
      setTimeout(resolve, 300)
    }, 50)
  })`)

/** A folder of the sibling apps, all of whose events this device has dealt with. */
export const eventFolder: Scene = {
  address: '/?layout=classic',
  // The script only runs in documents loaded after it was added, and the planner has to find both
  // the false `fetch` and the stored settings when it starts. So both come before the reload.
  async prepare({ page }) {
    await page.addInitScript(eventServer)
    const config = { webdavUrl: 'https://dav.example', username: 'ann', appPassword: 'x' }
    await page.evaluate(text => localStorage.setItem('tolvane-intent-config', text), JSON.stringify(config))
    await page.reload()
    await page.getByText(handled.title).first().waitFor({ state: 'attached' })
    // One request for the listing and one for each event make 3,001, hence more than `count`. A
    // round begun earlier would count what is left of this first reading as its own.
    await page.waitForFunction(requests => Reflect.get(window, 'eventRequests') > requests, count, { timeout: 120_000 })
  },
  async round(tab) {
    // The counter runs on from preparing and from earlier rounds, so only the difference belongs
    // to this one.
    const before = await tab.run<number>('eventRequests')
    await tab.step(`${count} events without news`, () => look(tab))
    const requests = (await tab.run<number>('eventRequests')) - before
    // The one request is the listing. A second would mean that the folder was listed again or an
    // event fetched once more, and the time measured would be that of other work.
    if (requests !== 1) throw new Error(`${requests} requests for a folder without news`)
  },
  measures: [{ ...wholeWork, limits: [] }, longestFrameUnder(50, 'full')],
}
