/*
 * Fixes when a loss between two scans is believed and which missing keys then count as deleted.
 * The table varies how many keys are gone; the second test varies what tells their date.
 */
import { expect, it } from 'vitest'
import { dateOfVaultKey, detectVaultDeletions } from './deletions'

const days = (count: number) => Array.from({ length: count }, (_, index) => `obsidian-2026-03-10-${index}`)
const nothing = { deletions: [], skipped: false, reason: null }

// The limit is the larger of 5 and a quarter of the earlier keys: 5 for 8 keys, 25 for 100. So 25
// gone are let go, and 26 are doubted.
it.each([
  ['an empty scan', days(8), [], { ...nothing, skipped: true, reason: 'empty-scan' }],
  ['no scan before', [], days(3), nothing],
  ['five of eight', days(8), days(3), { ...nothing, deletions: days(8).slice(3) }],
  ['a quarter of many', days(100), days(75), { ...nothing, deletions: days(100).slice(75) }],
  ['more than a quarter', days(100), days(74), { ...nothing, skipped: true, reason: 'drop-too-large' }],
])('tells what has gone after %s', (_, before, after, expected) => {
  expect(detectVaultDeletions(before, after, '2026-03-01')).toEqual(expected)
})

it('lets go only what its date brings into the window', () => {
  const keys = ['2026-01-01', 'obsidian-tl-k3v9x2qa', 'obsidian-tl-i0c58ixy', '2026-03-10']
  const keyDates = { 'obsidian-tl-i0c58ixy': '2026-03-09' }
  // The first key lies before the cutoff, and the second has no date in itself or in `keyDates`,
  // so both stay.
  const { deletions } = detectVaultDeletions(keys, ['2026-03-11'], '2026-03-01', { keyDates })
  expect(deletions).toEqual(['obsidian-tl-i0c58ixy', '2026-03-10'])
  expect(['2026-03-10', 'obsidian-2026-03-10-1a', 'obsidian-tl-k3v9x2qa'].map(dateOfVaultKey)).toEqual([
    '2026-03-10',
    '2026-03-10',
    null,
  ])
})
