/*
 * Checks how fetched texts are kept in the browser's cache, with a Map behind a small imitation of
 * it and a fetch that answers from a table. Taking an address out of `served` makes it
 * unreachable, which is how the cases go offline. Most go through `use`, which fetches the texts
 * first and then drops those no longer wanted.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { fetchTexts, keepOnlyTexts } from './keptTexts'

const host = 'https://planner.example'
let kept: Map<string, string>
let served: Record<string, string>
const fetched = vi.fn()

const pathOf = (address: string, ignoreSearch?: boolean) => (ignoreSearch ? address.split('?')[0] : address)
const cache = {
  async match(place: string, { ignoreSearch = false } = {}) {
    const found = [...kept].find(([name]) => pathOf(name, ignoreSearch) === pathOf(place, ignoreSearch))
    // A new Response each time, because a body can be read only once. Undefined when nothing fits,
    // as with the real cache.
    return found && new Response(found[1])
  },
  put: async (place: string, response: Response) => void kept.set(place, await response.text()),
  // Each key also carries its `place`, since `delete` needs the Map's own key and not the full
  // address.
  keys: async () => [...kept.keys()].map(place => ({ url: host + place, place })),
  delete: async ({ place }: { place: string }) => kept.delete(place),
}

beforeEach(() => {
  kept = new Map()
  served = { '/de-1.json': '{"ok":"Gut"}', '/fr-1.json': '{"ok":"Bien"}' }
  fetched.mockReset().mockImplementation(async address => {
    const text = served[address]
    if (text === undefined) throw new TypeError('offline')
    return new Response(text)
  })
  vi.stubGlobal('fetch', fetched)
  vi.stubGlobal('caches', { open: async () => cache })
})

async function use(language: string, address: string) {
  const texts = await fetchTexts(language, address)
  await keepOnlyTexts(language, address)
  return texts
}

it('keeps the texts in use, and fetches them once', async () => {
  await use('de', '/de-1.json')
  await use('fr', '/fr-1.json')
  expect([...kept.values()]).toEqual(['{"ok":"Bien"}'])
  served = {}
  expect(await use('fr', '/fr-1.json')).toEqual({ ok: 'Bien' })
  // One fetch for each language: the third use was answered from the cache while nothing was
  // served.
  expect(fetched).toHaveBeenCalledTimes(2)
  await keepOnlyTexts('en', undefined)
  expect(kept.size).toBe(0)
})

it('speaks as before the update until the new texts can be fetched', async () => {
  await use('de', '/de-1.json')
  served = {}
  expect(await fetchTexts('de', '/de-2.json')).toEqual({ ok: 'Gut' })
  await keepOnlyTexts('de', '/de-2.json')
  // The text of de-1 must outlast this call although de-2 is the address asked for, or the next
  // start offline would have no German.
  expect(kept.size).toBe(1)
  served = { '/de-2.json': '{"ok":"In Ordnung"}' }
  expect(await use('de', '/de-2.json')).toEqual({ ok: 'In Ordnung' })
  expect(kept.size).toBe(1)
})

it('takes no damaged texts', async () => {
  // A login page arrives as a successful answer, so only its content can give it away. It must not
  // be kept either.
  served = { '/de-1.json': '<html>Log in to this network</html>' }
  await expect(fetchTexts('de', '/de-1.json')).rejects.toThrow()
  expect(kept.size).toBe(0)
})
