import { textToBase64 } from '../../lib/base64'
import { breathe } from '../../platform/pageTime'
import { calendarRequest } from '../../sync'
import { exportAddress, isCalendarText } from '../../tasks'
import { isWholeCalendar } from '../calendarItems'
import { type CalendarLogin, passwordFor } from '../passwords'

async function authorization(address: string, login: CalendarLogin): Promise<string | undefined> {
  const password = await passwordFor(login, address)
  return login.username && password ? `Basic ${textToBase64(`${login.username}:${password}`)}` : undefined
}

/** The shells' own messages may name the address, and many addresses hold a token: none of them is passed on. */
const fetchCalendarUrl = (address: string, auth: string | undefined) => calendarRequest(address, auth).catch(() => null)

/**
 * The text of a calendar, and the address that has it. Fails with "not-ical" when the server answers with something else,
 * and with "fetch-failed" when it gives no answer or only a part of the calendar.
 */
export async function fetchIcsFeed(address: string, login: CalendarLogin) {
  const auth = await authorization(address, login)
  const first = await fetchCalendarUrl(address, auth)
  if (!first?.ok) throw new Error('fetch-failed')
  // The first look at a long text joins its pieces.
  await breathe()
  let found = { icsContent: first.text, effectiveUrl: address }
  if (!isCalendarText(first.text) && !address.includes('export')) {
    const effectiveUrl = exportAddress(address)
    const second = await fetchCalendarUrl(effectiveUrl, auth)
    if (second?.ok) found = { icsContent: second.text, effectiveUrl }
  }
  if (!isCalendarText(found.icsContent)) throw new Error('not-ical')
  if (!isWholeCalendar(found.icsContent)) throw new Error('fetch-failed')
  return found
}
