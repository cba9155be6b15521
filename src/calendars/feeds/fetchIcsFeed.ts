import { breathe } from '../../platform/pageTime'
import { calendarRequest, codeOf, isRelayRefusal } from '../../sync'
import { exportAddress, isCalendarText } from '../../tasks'
import { isWholeCalendar } from '../wholeCalendar'

/**
 * The text of a calendar, and the address that has it. Fails with "not-ical" when the server answers with something else,
 * with "fetch-failed" when it gives no answer or only a part of the calendar, and with the code of what keeps the page from
 * asking it. A thread hands in the keys of the relay.
 */
export async function fetchIcsFeed(address: string, auth: string | undefined, relayKeys?: string[]) {
  async function fetchCalendarUrl(url: string) {
    try {
      return await calendarRequest(url, auth, relayKeys)
    } catch (error) {
      if (isRelayRefusal(codeOf(error))) throw new Error(codeOf(error))
      // The shells' own messages may name the address, and many addresses hold a token: none of them is passed on.
      return null
    }
  }
  const first = await fetchCalendarUrl(address)
  if (!first?.ok) throw new Error('fetch-failed')
  // The first look at a long text joins its pieces.
  await breathe()
  let found = { icsContent: first.text, effectiveUrl: address }
  if (!isCalendarText(first.text) && !address.includes('export')) {
    const effectiveUrl = exportAddress(address)
    const second = await fetchCalendarUrl(effectiveUrl)
    if (second?.ok) found = { icsContent: second.text, effectiveUrl }
  }
  if (!isCalendarText(found.icsContent)) throw new Error('not-ical')
  if (!isWholeCalendar(found.icsContent)) throw new Error('fetch-failed')
  return found
}
