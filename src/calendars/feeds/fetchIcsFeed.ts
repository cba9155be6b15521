import { breathe } from '../../platform/pageTime'
import { calendarRequest } from '../../sync'
import { exportAddress, isCalendarText } from '../../tasks'
import { isWholeCalendar } from '../calendarItems'

/** The shells' own messages may name the address, and many addresses hold a token: none of them is passed on. */
const fetchCalendarUrl = (address: string, auth: string | undefined) => calendarRequest(address, auth).catch(() => null)

/**
 * The text of a calendar, and the address that has it. Fails with "not-ical" when the server answers with something else,
 * and with "fetch-failed" when it gives no answer or only a part of the calendar.
 */
export async function fetchIcsFeed(address: string, auth: string | undefined) {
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
