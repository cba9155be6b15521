/*
 * Checks the rules for the corners: how a choice is placed, how stored values are read, from which
 * size on widgets appear, and what counts as done.
 */
import { expect, it } from 'vitest'
import { complicationTier, doneSummary, normalizeComplicationSlots, placeComplication } from './complications'

it('swaps two corners, so that nothing stands in both', () => {
  const slots = [null, 'inbox', 'done', null]
  expect(placeComplication(slots, 1, 'done')).toEqual([null, 'done', 'inbox', null])
  expect(placeComplication(slots, 2, null)).toEqual([null, 'inbox', null, null])
  // Corners run from 0 to 3, so 4 changes nothing.
  expect(placeComplication(slots, 4, 'done')).toEqual(slots)
})

it.each([[null], ['inbox'], [{ 0: 'inbox' }]])('reads %j as four empty corners', stored => {
  expect(normalizeComplicationSlots(stored)).toEqual([null, null, null, null])
})

it('needs room around the dial', () => {
  // Below 520 px there is no tier at all.
  expect([519, 520, 860].map(size => complicationTier(size)?.size)).toEqual([undefined, 46, 74])
})

it('counts planned minutes alone', () => {
  const task = (id: number, more: object) => ({ id, title: '', startTime: '09:00', duration: 30, ...more })
  const tasks = [
    task(1, { completed: true }),
    task(2, { startTime: '08:00', duration: 90 }),
    task(3, { isAllDay: true }),
    task(4, { imported: true }),
    task(5, { startTime: null }),
  ]
  // Only tasks 1 and 2 count: 30 of 30 + 90 minutes make 0.25.
  expect(doneSummary(tasks)).toMatchObject({
    doneMinutes: 30,
    totalMinutes: 120,
    fraction: 0.25,
    remaining: [{ id: 2 }],
  })
})
