import { isMap } from '../lib/isMap'

// The texts of the language in use lie on the device, and those of no other: so the page opens in it without a network.

const open = async () => globalThis.caches?.open('language').catch(() => undefined)
const placeOf = (language: string, address = '') => `/language/${language}?${address}`

let lastPut: Promise<unknown> = Promise.resolve()

/** The address changes with the texts. Without a network, those that the language had before are better than none. */
export async function fetchTexts(language: string, address: string): Promise<Record<string, unknown>> {
  const kept = await open()
  const present = await kept?.match(placeOf(language, address))
  if (present) return present.json()
  try {
    const response = await fetch(address)
    const body = await response.text()
    const texts = response.ok && JSON.parse(body)
    if (!isMap(texts)) throw new Error(`no texts at ${address}`)
    lastPut = Promise.resolve(kept?.put(placeOf(language, address), new Response(body))).catch(() => {})
    return texts
  } catch (error) {
    const former = await kept?.match(placeOf(language), { ignoreSearch: true })
    if (former) return former.json()
    throw error
  }
}

/** Without an address, the language is part of the program. */
export async function keepOnlyTexts(language: string, address: string | undefined): Promise<void> {
  await lastPut
  const kept = await open()
  if (!kept) return
  const place = placeOf(language, address)
  const isKept = async () => !address || Boolean(await kept.match(place))
  // Another language was in use meanwhile, and took its place.
  if (address && !(await isKept())) {
    await fetchTexts(language, address)
    await lastPut
  }
  if (!(await isKept())) return
  for (const request of await kept.keys()) if (!request.url.endsWith(place)) await kept.delete(request)
}
