import { elementsNamed } from '../../lib/elementsNamed'
import { webdavRequest } from '../../sync'
import { logicalLines, readProperty } from '../ical/properties'

const signs: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' }

const queryFor = (uid: string) => `<?xml version="1.0" encoding="utf-8"?>
<C:calendar-query xmlns:D="DAV:" xmlns:C="urn:ietf:params:xml:ns:caldav">
  <D:prop><C:calendar-data/></D:prop>
  <C:filter><C:comp-filter name="VCALENDAR"><C:comp-filter name="VTODO"><C:prop-filter name="UID">
    <C:text-match collation="i;octet">${uid.replace(/[&<>]/g, sign => signs[sign] ?? sign)}</C:text-match>
  </C:prop-filter></C:comp-filter></C:comp-filter></C:filter>
</C:calendar-query>`

/** The name, as in an address, of the file that holds a to-do. Nextcloud's own pages call it otherwise than the UID. */
export async function findTodoFile(folder: string, uid: string, login: Record<string, string>) {
  const headers = { ...login, Depth: '1', 'Content-Type': 'application/xml; charset=utf-8' }
  const { status, text } = await webdavRequest('REPORT', folder, headers, queryFor(uid))
  if (status !== 207) return undefined
  // The server also answers with those whose UID only holds this one.
  const holdsIt = (calendar: string) =>
    logicalLines(calendar).some(line => readProperty(line).name === 'UID' && readProperty(line).value === uid)
  const reply = new DOMParser().parseFromString(text, 'text/xml')
  const response = elementsNamed(reply, 'response').find(response =>
    holdsIt(elementsNamed(response, 'calendar-data')[0]?.textContent ?? ''),
  )
  const [address] = response ? elementsNamed(response, 'href') : []
  return address?.textContent?.trim().split('/').findLast(Boolean)
}
