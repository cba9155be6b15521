/*
 * Checks the plugin's state, the list of copies and the wording of elapsed time against a fixed
 * `now`, so the clock has no influence. Heartbeats pass through the real parser and assessment
 * first, so the state table covers those steps too.
 */
import { expect, it } from 'vitest'
import type { PairingMeta } from '../../vaultText/rows/bridgeRows'
import { assessBridgeHeartbeat, parseBridgeHeartbeat } from '../../vaultText/rows/heartbeat'
import { deriveBridgeState, formatTimeAgo, listBridgeCopies } from './copies'

const minute = 60_000
const hour = 60 * minute
const now = Date.parse('2026-03-11T09:00:00Z')
const ago = (ms: number) => new Date(now - ms).toISOString()
const pairedSince = (ms: number): PairingMeta => ({
  ...{ kind: 'pairing-meta', generation: 'new', pairingSalt: 'new', pairedAt: ago(ms) },
})

// Days are rounded down: a pairing 30 hours old gives 1, one of 20 hours gives 0.
it.each([
  ['a plugin at work', { paired: true, generation: 'new', stamping: 'armed' }, 30 * hour, 'active', 1],
  ['an older pairing', { paired: true, generation: 'old' }, 20 * hour, 'stalePairing', 0],
  ['a plugin without a pairing', { paired: false }, hour, 'unpairedHere', 0],
  ['a beat that is too old', { paired: true, ts: ago(5 * minute) }, hour, 'waiting', 0],
  ['no pairing, no beat', null, null, 'notDetected', null],
] as const)('tells of %s', (_, beat, pairedMs, state, pairedDays) => {
  // The default `ts` comes before the spread, so that a row's own wins: 4 minutes still count as
  // alive, the 5 of one row don't.
  const heartbeat = parseBridgeHeartbeat(beat && JSON.stringify({ ts: ago(4 * minute), ...beat }))
  const meta = pairedMs === null ? null : pairedSince(pairedMs)
  const status = { heartbeat: assessBridgeHeartbeat(heartbeat, now), lastBeatMs: null, meta, copies: {}, delivery: {} }
  expect(deriveBridgeState(status, now)).toMatchObject({
    state,
    pairedDays,
    stamping: state === 'active' ? 'armed' : null,
  })
})

it('lists the copies of the last week, and which are behind', () => {
  // `d` is past the week and `e` has no time, so both drop out. `c` goes by its id for want of a
  // name and is behind by its flag alone.
  const known = {
    a: { ts: ago(hour), generation: 'new', name: 'Study', held: 2.7 },
    b: { ts: ago(hour), generation: 'old', platform: 'iOS', held: -1 },
    c: { ts: ago(hour), stale: true },
    d: { ts: ago(8 * 24 * hour), name: 'Attic' },
    e: null,
  }
  const { copies, behind } = listBridgeCopies(known, pairedSince(hour), now)
  expect(copies.map(({ name, held }) => `${name} ${held}`)).toEqual(['c 0', 'iOS 0', 'Study 2'])
  expect(behind.map(({ deviceId }) => deviceId)).toEqual(['c', 'b'])
})

// 89 minutes round to 1 hour and so stay minutes, while 90 round to 2 hours.
it.each([
  [89 * minute, '89 minutes ago'],
  [90 * minute, '2 hours ago'],
  [36 * hour, '2 days ago'],
])('tells how long ago %i ms are', (ms, text) => {
  expect(formatTimeAgo(now - ms, now, 'en')).toBe(text)
})
