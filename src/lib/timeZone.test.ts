/*
 * Two names of one zone must match; two zones with like clocks must not.
 */
import { expect, it } from 'vitest'
import { isSameTimeZone } from './timeZone'

it('knows a zone by each of its names', () => {
  expect(isSameTimeZone('Asia/Calcutta', 'Asia/Kolkata')).toBe(true)
  expect(isSameTimeZone('Europe/Paris', 'Europe/Berlin')).toBe(false)
})
