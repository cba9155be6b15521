// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'
import { checkForUpdate, isNewerVersion } from './checkForUpdate'

const pages = { api: 'https://api.example', web: 'https://example', repository: 'us/planner' }
const noon = new Date('2026-03-11T12:00:00Z')
const after = (minutes: number) => new Date(noon.getTime() + minutes * 60_000)

let asked: string[] = []
/**
 * Each key is a piece of an address: `latest` fits `/releases/latest`, `tags` fits
 * `/tags?per_page=1`. An Error as the answer makes fetch itself fail, and an address without an
 * answer gets a 404, as for a project without releases.
 */
function answer(answers: Record<string, unknown>) {
  asked = []
  vi.stubGlobal('fetch', async (address: string) => {
    asked.push(address)
    const found = Object.entries(answers).find(([path]) => address.includes(path))?.[1]
    if (found instanceof Error) throw found
    return found === undefined ? new Response('', { status: 404 }) : Response.json(found)
  })
}
const release = (tag: string) => ({ latest: { tag_name: tag, html_url: 'https://example/release' } })

beforeEach(() => localStorage.clear())

it.each([
  ['v2.0.0', false],
  ['v2.0.1', true],
  ['2.0.0-preview.7', false],
  ['1.9.9', false],
  ['3', true],
])('compares three figures: %s', (latest, newer) => {
  // "2.0.0-preview.6" gives the figures 2, 0, 0, so another preview of 2.0.0 is not newer. For "3"
  // the missing figures count as 0, and the first place decides.
  expect(isNewerVersion(latest, '2.0.0-preview.6')).toBe(newer)
})

it('tells a newer release, and asks again after an hour, in a new version or when the clock was set back', async () => {
  answer(release('v2.0.1'))
  const found = { updateAvailable: true, latestVersion: '2.0.1', releaseUrl: 'https://example/release' }
  expect(await checkForUpdate('2.0.0', pages, noon)).toEqual(found)
  expect(await checkForUpdate('2.0.0', pages, after(59))).toEqual(found)
  expect(asked).toHaveLength(1)
  expect(await checkForUpdate('2.0.1', pages, after(59))).toEqual({ updateAvailable: false })
  await checkForUpdate('2.0.1', pages, after(-60))
  await checkForUpdate('2.0.1', pages, after(1))
  // The answer from 12:00 serves 12:59. Version 2.0.1 asks at 12:59, again at 11:00 since the age
  // is then below zero, and at 12:01, when the answer from 11:00 is 61 minutes old.
  expect(asked).toHaveLength(4)
})

it('takes the newest tag of a project without releases', async () => {
  answer({ tags: [{ name: 'v2.1.0' }] })
  expect(await checkForUpdate('2.0.0', pages, noon)).toMatchObject({
    releaseUrl: 'https://example/us/planner/releases',
  })
})

it.each([
  ['no tag name', { latest: {} }],
  ['an address that is none', { latest: { tag_name: '9.0.0', html_url: 'javascript:alert(1)' } }],
  ['no network', { latest: new TypeError('offline') }],
])('finds and remembers nothing with %s', async (_, answers) => {
  answer(answers)
  expect(await checkForUpdate('2.0.0', pages, noon)).toEqual({ updateAvailable: false })
  // Had the failure been stored, it would have hidden a release for an hour.
  expect(localStorage).toHaveLength(0)
})
