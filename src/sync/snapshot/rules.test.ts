/*
 * Checks the rules by which devices that share a file wait for each other: what a read text counts
 * as, how long a missing file or a difference has to stand, and whose turn comes when. Times are
 * passed in as plain milliseconds, so no case has to wait.
 */
import { expect, it } from 'vitest'
import { memoryStore } from '../payload/slices.fixture'
import {
  checkMissingGrace,
  classifySnapshotRead,
  decideSettledWrite,
  isCutOff,
  rememberSnapshotWriter,
  settleWindowMs,
} from './rules'

it.each([
  [null, { kind: 'absent' }],
  ['', { kind: 'absent' }],
  ['null', { kind: 'absent' }],
  ['{', { kind: 'unparseable', text: '{' }],
  ['{"downloading":true}', { kind: 'downloading' }],
  ['{"error":"x"}', { kind: 'error', error: 'x' }],
  ['{"data":{}}', { kind: 'snapshot', text: '{"data":{}}', remote: { data: {} } }],
])('tells what was read: %s', (text, read) => {
  expect(classifySnapshotRead(text)).toEqual(read)
})

// What counts is a start of `{"`, or nothing but zeros after an optional brace. The RTF text has a
// backslash after its brace, and the last text goes on after its zeros.
it.each([
  ['{"version":2,"da', true],
  ['{', true],
  ['\0\0\0', true],
  ['{\\rtf1 Dear Ada', false],
  ['Dear Ada', false],
  ['\0\0\0 ftypmp42', false],
])('knows a sync file that was cut off from other texts: %j', (text, isOurs) => {
  expect(isCutOff(text)).toBe(isOurs)
})

// The grace is 600,000 ms: from 5 to 600,004 is one short of it. An answer of 0 ends the waiting.
it.each([
  ['a device that never synced', { hasSyncedBefore: false, missingSince: 0, now: 5 }, { skip: false, missingSince: 0 }],
  ['the first look', { hasSyncedBefore: true, missingSince: 0, now: 5 }, { skip: true, missingSince: 5 }],
  ['too soon', { hasSyncedBefore: true, missingSince: 5, now: 600_004 }, { skip: true, missingSince: 5 }],
  ['ten minutes later', { hasSyncedBefore: true, missingSince: 5, now: 600_005 }, { skip: false, missingSince: 0 }],
  ['a clock set back', { hasSyncedBefore: true, missingSince: 50, now: 5 }, { skip: true, missingSince: 5 }],
])('waits before it puts back a missing file: %s', (_, missing, answer) => {
  expect(checkMissingGrace(missing)).toEqual(answer)
})

it('begins to wait anew with each change, and when the clock is set back', () => {
  const { pending } = decideSettledWrite(undefined, 'one', 1000)
  expect(decideSettledWrite(pending, 'one', 90_999)).toEqual({ write: false, pending })
  expect(decideSettledWrite(pending, 'one', 91_000)).toEqual({ write: true, pending })
  // Ninety seconds have passed at 91,000, yet another fingerprint starts over. So does 500, which
  // lies before the noted 1000.
  for (const [fingerprint, now] of [
    ['other', 91_000],
    ['one', 500],
  ] as const)
    expect(decideSettledWrite(pending, fingerprint, now)).toEqual({ write: false, pending: { fingerprint, at: now } })
})

it('gives each writer a turn of its own, and remembers the last 32', () => {
  const store = memoryStore({ other: 'no list' })
  for (const writer of ['b', 'b', '']) rememberSnapshotWriter(store, 'key', writer)
  // Only 'b' is stored, and the asking device is sorted in with it: 'c' comes second and waits
  // 90,000 + 60,000.
  expect(['a', 'b', 'c'].map(device => settleWindowMs(store, 'key', device))).toEqual([90_000, 90_000, 150_000])
  expect(settleWindowMs(store, 'other', 'z')).toBe(90_000)
  for (let at = 10; at < 50; at++) rememberSnapshotWriter(store, 'key', `w${at}`)
  // Of 41 writers w18 to w49 are left, and 'z' sorts after all 32.
  expect(settleWindowMs(store, 'key', 'z')).toBe(90_000 + 32 * 60_000)
})
