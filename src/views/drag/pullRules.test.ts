/*
 * Checks that pulled edges stay in range, and that a pull stored for one date reads back as the
 * same span while the series keeps its own times. Spans are in minutes since midnight.
 */
import { expect, test } from 'vitest'
import type { Frame } from '../../lib/busyTime'
import { edgeLimits, frameSpanOn, sessionSpanOn, withFrameSpan, withMovedEdge, withSessionSpan } from './pullRules'

const date = '2026-05-04'
const morning = { start: 540, end: 600 }

// The top edge can go up 540 to midnight and down 600 - 15 - 540 = 45; the bottom one up 45 and
// down 1440 - 600 = 840.
test.each([
  ['top', [-540, 45]],
  ['bottom', [-45, 840]],
] as const)('the %s edge stays within the day, and a quarter hour from the other', (edge, limits) => {
  expect(edgeLimits(morning, edge)).toEqual(limits)
})

test('pulling a frame changes one of its dates', () => {
  const frame: Frame = { id: 'f', label: 'Work', days: [1], start: '09:00', end: '10:00', color: '', enabled: true }
  // 600 + 840 = 1440, which must be written as 24:00: as 00:00 the end would lie before the start.
  const pulled = withFrameSpan(frame, date, withMovedEdge(morning, 'bottom', 840), new Date())
  expect(pulled.exceptions).toEqual({ [date]: { start: '09:00', end: '24:00', deleted: false } })
  expect(frameSpanOn(pulled, date)).toEqual({ start: 540, end: 1440 })
  expect(frameSpanOn(pulled, '2026-05-11')).toEqual(morning)
})

test('pulling a session changes one of its dates, the lower edge not its start', () => {
  const config = { enabled: true, scheduledTime: '09:00', completions: [{ date: '2026-04-27' }] }
  // 540 + 15 = 555, stored as 9:15 without a leading zero, and 600 - 555 leaves 45 minutes.
  const later = withSessionSpan(config, date, 'top', withMovedEdge(morning, 'top', 15))
  expect(later).toEqual({
    ...config,
    scheduledTimeOverrides: { [date]: '9:15' },
    scheduledDurationOverrides: { [date]: 45 },
  })
  expect(sessionSpanOn(later, date)).toEqual({ start: 555, end: 600 })
  expect(withSessionSpan(config, date, 'bottom', morning)).not.toHaveProperty('scheduledTimeOverrides')
})
