// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { cleanText, fetchDailyContent, quoteOfTheDay } from './dailyContent'
import { dailyQuotes } from './dailyQuotes'

// Summer time: the day begins an hour early.
process.env.TZ = 'Europe/Berlin'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.restoreAllMocks()
})

// The list has 63 quotes: day 366 leaves 51, and 1 July, day 182, leaves 182 - 126 = 56. Half a
// minute after that midnight, only 180 days and 23 hours have passed since 1 January, so counting
// elapsed time instead of calendar days would give 181.
test.each([
  ['1 January', new Date(2023, 0, 1, 0, 0, 30), 1],
  ['the last day of a leap year', new Date(2024, 11, 31, 23, 59), 51],
  ['just after a midnight in summer', new Date(2023, 6, 1, 0, 0, 30), 182 - 126],
])('the quote of %s', (_, now, position) => {
  expect(quoteOfTheDay(now)).toBe(dailyQuotes[position])
})

test('text from outside loses its markup', () => {
  expect(cleanText('Salt &amp; <b>pepper</b>`s')).toBe("Salt & pepper's")
  expect(cleanText('<br>')).toBe('')
})

test('a service that fails leaves only its own piece out', async () => {
  const warn = vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.stubGlobal('fetch', async (address: string) => {
    // getMonth counts from 0, so month 4 must be asked for as 5. With a single event in the
    // answer, the random choice has one outcome.
    if (address.endsWith('/date/5/7')) {
      return Response.json({ data: { Events: [{ year: '1824', text: 'The <i>Ninth</i> is heard' }] } })
    }
    // Two kinds of failure: an error status for the fact, no connection for the joke. Both must
    // end as null.
    if (address.includes('/facts/')) return new Response('', { status: 500 })
    throw new TypeError('no network')
  })
  const content = await fetchDailyContent(new Date(2024, 4, 7, 9))
  expect(content).toMatchObject({ dadJoke: null, funFact: null, history: { year: '1824', text: 'The Ninth is heard' } })
  // Quotes come from the app's own list and need no service.
  expect(content.quote?.text).toBeTruthy()
  expect(warn.mock.calls.map(([message]) => message)).toEqual([
    'Failed to fetch dad joke:',
    'Failed to fetch fun fact:',
  ])
})
