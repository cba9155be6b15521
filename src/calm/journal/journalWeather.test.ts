/*
 * Runs the city search and the temperature look-up against a replaced global fetch, so no request
 * leaves the machine. Each test sets its answer first and then reads either the cleaned result or
 * the text meant for the user.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { fetchCurrentTemperature, searchCities } from './journalWeather'

const { signal } = new AbortController()
const answerWith = (answer: () => Response | Promise<never>) => {
  const ask = vi.fn(async (_address: string, _init: RequestInit) => answer())
  vi.stubGlobal('fetch', ask)
  return ask
}
// Without this, a stubbed answer would still be in place for the next test.
afterEach(() => vi.unstubAllGlobals())

it('finds cities, and asks nobody for a single character', async () => {
  const guangzhou = {
    name: '广州',
    admin1: '广东',
    country: '中国',
    latitude: 23.1,
    longitude: 113.3,
    timezone: 'Asia/Shanghai',
  }
  // The second place has no coordinates and is dropped, since no weather could be asked for it.
  const ask = answerWith(() => Response.json({ results: [guangzhou, { name: 'Nowhere', country: '中国' }] }))
  // The length counts after trimming: three characters come in, one is left, and the search fails
  // before any request.
  await expect(searchCities(' 广 ', signal)).rejects.toThrow('请输入至少两个字的城市名称。')
  expect(ask).not.toHaveBeenCalled()
  expect(await searchCities(' 广州 ', signal)).toEqual([
    { name: '广州', region: '广东 · 中国', latitude: 23.1, longitude: 113.3, timeZone: 'Asia/Shanghai' },
  ])
  // An answer without a results field counts as nothing found, not as a failure.
  answerWith(() => Response.json({}))
  expect(await searchCities('广州', signal)).toEqual([])
})

it('reads the temperature without telling the exact place', async () => {
  const ask = answerWith(() => Response.json({ current: { temperature_2m: 21.6 }, timezone: 'Asia/Shanghai' }))
  const measured = await fetchCurrentTemperature({ latitude: 23.12911, longitude: 113.26442 }, signal)
  expect(measured).toMatchObject({ weather: '22°C', timeZone: 'Asia/Shanghai' })
  // The closing ampersand matters: it proves that the longitude ends after two decimals.
  expect(ask.mock.lastCall?.[0]).toContain('latitude=23.13&longitude=113.26&')
})

const unavailable = '天气服务暂时不可用。可以手动填写，不影响保存日记。'
// The first two cases share one text, because whatever the request fails with is replaced. The
// third gets an answer, but one without a number in it.
it.each([
  ['can not be reached', () => Promise.reject(new TypeError('Failed to fetch')), unavailable],
  ['refuses', () => new Response('', { status: 500 }), unavailable],
  ['knows no temperature', () => Response.json({ current: {} }), '暂时没有温度数据，请手动填写。'],
])('speaks to the user when the service %s', async (_, answer, text) => {
  answerWith(answer)
  await expect(fetchCurrentTemperature({ latitude: 23, longitude: 113 }, signal)).rejects.toThrow(text)
})
