/*
 * Checks the replacements for what old browsers or insecure contexts lack, by taking the
 * platform's own function away, installing the replacement and calling it through the usual
 * global. Node's web crypto and its Intl.Segmenter give the expected digests and pieces. Stubbed
 * globals are undone after each test, but what is assigned onto URL and Intl has to be put back by
 * the test itself.
 */
import { webcrypto } from 'node:crypto'
import { afterEach, expect, it, vi } from 'vitest'
import { installDigestShim, installNewerFunctions, installRandomUuid } from './platformShims.ts'
import { answerWith } from './thread'

/**
 * Bound, since getRandomValues refuses to run on an object that isn't a Crypto. Without subtle and
 * randomUUID, both installers have something to do.
 */
const insecureCrypto = () => ({ getRandomValues: webcrypto.getRandomValues.bind(webcrypto) }) as Crypto

afterEach(() => vi.unstubAllGlobals())

it('gives version-4 identifiers where the platform has none', () => {
  vi.stubGlobal('crypto', insecureCrypto())
  installRandomUuid()
  const ids = Array.from({ length: 200 }, () => crypto.randomUUID())
  // Byte 6 keeps its low four bits behind a 4, byte 8 its low six behind binary 10: 0xff becomes
  // 4f and bf.
  for (const id of ids) expect(id).toMatch(/^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/)
  expect(new Set(ids).size).toBe(200)
})

it('gives a thread what the platform lacks', () => {
  const { canParse } = URL
  vi.stubGlobal('crypto', insecureCrypto())
  vi.stubGlobal('self', {})
  Object.assign(URL, { canParse: undefined })
  answerWith({})
  const found = [URL.canParse('https://a.example'), crypto.randomUUID().length]
  // Put back before the expectation, which would leave URL changed for later tests if it failed.
  Object.assign(URL, { canParse })
  expect(found).toEqual([true, 36])
})

it('digests with SHA-256 only', async () => {
  vi.stubGlobal('crypto', insecureCrypto())
  installDigestShim()
  const data = new TextEncoder().encode('今天')
  const expected = await webcrypto.subtle.digest('SHA-256', data)
  expect(await crypto.subtle.digest('sha-256', data)).toEqual(expected)
  expect(await crypto.subtle.digest({ name: 'SHA-256' }, data)).toEqual(expected)
  await expect(crypto.subtle.digest('SHA-1', data)).rejects.toThrow(
    'crypto.subtle.digest: SHA-1 is not available outside a secure context (only SHA-256 is shimmed)',
  )
  await expect(crypto.subtle.digest({} as Algorithm, data)).rejects.toThrow('crypto.subtle.digest: unknown is not')
})

it('cuts texts where the platform can not', () => {
  const { Segmenter } = Intl
  const cut = (text: string, granularity?: 'sentence') =>
    Array.from(new Intl.Segmenter('en', { granularity }).segment(text), ({ segment }) => segment)
  // The dot in tolvane.js ends no sentence, as no space follows it; 。 ends one even without a
  // space.
  const cutBoth = () => [
    cut('Añn👨‍👩‍👧今👍🏽❤️🇩🇪🇫🇷\r\n!'),
    cut('Run "npx tolvane.js" first. Then reload!  今天很好。明天见', 'sentence'),
  ]
  const expected = cutBoth()
  Object.assign(Intl, { Segmenter: undefined })
  vi.stubGlobal('Element', class {})
  installNewerFunctions()
  expect(Intl.Segmenter).not.toBe(Segmenter)
  const pieces = cutBoth()
  Object.assign(Intl, { Segmenter })
  expect(pieces).toEqual(expected)
})

it('leaves what the platform offers', () => {
  const { subtle, randomUUID } = webcrypto
  installRandomUuid()
  installDigestShim()
  expect(crypto.subtle).toBe(subtle)
  expect(crypto.randomUUID).toBe(randomUUID)
})
