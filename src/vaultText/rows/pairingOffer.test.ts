// @vitest-environment node
import { expect, it } from 'vitest'
import { generatePairingCode, noOffer, openPairingOffer, type PairingPayload, sealPairingOffer } from './pairingOffer'

const now = Date.parse('2026-03-04T10:00:00Z')
const payload: PairingPayload = {
  v: 1,
  vaultUrl: 'https://plans.example',
  accountId: 'account',
  deviceToken: 'secret token',
  subkeyB64: 'a2V5',
  pairingSalt: 'c2FsdA==',
  generation: 'c2FsdA==',
  createdAt: new Date(now).toISOString(),
  userSyncId: null,
  former: { generation: 'b2xk', subkeyB64: 'b2xka2V5' },
}

it('opens with the code, however it is typed, and for ten minutes', async () => {
  const code = generatePairingCode()
  expect(code).toMatch(/^[a-z2-7]{4}-[a-z2-7]{4}-[a-z2-7]{5}$/)
  const offer = await sealPairingOffer(payload, code)
  // The salt has to be readable, since the key is derived from it and the code before anything can
  // be opened.
  expect(Object.keys(JSON.parse(offer))).toEqual(['v', 'salt', 'iv', 'ct'])
  expect(offer).not.toContain('secret')

  // Case, blanks and hyphens don't reach the key: normalizePairingCode lowers the letters and
  // drops whatever is outside the code's alphabet.
  expect(await openPairingOffer(offer, ` ${code.toUpperCase().replaceAll('-', ' ')}`, now)).toEqual(payload)
  expect(await openPairingOffer(offer, generatePairingCode(), now)).toBe('wrong-code')
  expect(await openPairingOffer(offer, code, now + 9 * 60_000)).toEqual(payload)
  // The age must be below the lifetime, so exactly ten minutes is already too late.
  expect(await openPairingOffer(offer, code, now + 10 * 60_000)).toBe('expired')
})

// Unreadable text and a missing salt end before any key is derived, hence "none" and not
// "wrong-code".
it.each([null, '', noOffer, 'no JSON', '{"v":1,"salt":"%"}'])('finds no offer in %j', async text => {
  expect(await openPairingOffer(text, 'aaaa-aaaa-aaaaa', now)).toBe('none')
})
