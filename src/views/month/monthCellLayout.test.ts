/*
 * Pins down the numbers of the month cell's layout: places of bands and points, the limit of three
 * lanes, when short items become crowded, the kinds of items, and the width from which marks have
 * their own column.
 */
import { describe, expect, test } from 'vitest'
import { computeMonthCellMetrics, layoutMonthCell, type MonthItem, monthItemKind, yOfMinute } from './monthCellLayout'

const date = '2026-03-11'
/**
 * The id comes from start and duration, so two items alike in both need another id through the
 * last argument.
 */
const at = (startTime: string, duration: number, more: Partial<MonthItem> = {}): MonthItem => ({
  id: `${startTime}+${duration}`,
  date,
  startTime,
  duration,
  ...more,
})
/** 140 px: ten for each hour. */
const layout = (items: MonthItem[], height = 140) => layoutMonthCell(items, date, 100, height)

// At 140 px, one pixel is six minutes. From 20:30, 135 px down, 600 minutes run past midnight but
// are cut at the edge, leaving 5 px. An item from 21:30 starts at 140 and is moved up to 136 to
// keep its least height of 4.
test.each([
  ['before its hours', at('06:00', 30), { y: 0, height: 4 }],
  ['after its hours', at('21:30', 30), { y: 136, height: 4 }],
  ['over its last hour', at('20:00', 180), { y: 130, height: 10 }],
  ['past midnight', at('20:30', 600), { y: 135, height: 5 }],
])('an item %s stands at the edge', (_, item, place) => {
  expect(layout([item]).bands).toEqual([{ item, x: 0, width: 100, ...place }])
})

test('items without a length are points, those without a readable time marks, those of other dates nothing', () => {
  const items = [
    at('12:00', 0),
    at('12:00', Number.NaN),
    at('09:05:00', 30),
    at('08:00', 30, { isAllDay: true }),
    at('10:00', 30, { date: '2026-03-12' }),
    { id: 'deadline', kind: 'deadline' } as const,
  ]
  const { bands, points, allDay } = layout(items)
  expect(bands).toEqual([])
  // Noon is 300 minutes after 07:00, so 300 / 6 = 50. A duration of NaN counts as zero.
  expect(points.map(({ y }) => y)).toEqual([50, 50])
  expect(allDay).toEqual([items[2], items[3], items[5]])
  expect(yOfMinute(6 * 60, 140)).toBe(0)
})

test('three of four items side by side are drawn, each a third wide', () => {
  const items = [at('09:00', 240), at('09:00', 180), at('09:00', 120), at('09:00', 60), at('15:00', 60)]
  const { bands, hidden, crowded } = layout(items)
  // Two gaps of 1 px leave (100 - 2) / 3 = 32.67 for each lane. The item at 15:00 overlaps none of
  // the others and keeps the full width.
  expect(bands.map(({ x, width }) => [Math.round(x), Math.round(width)])).toEqual([
    [0, 33],
    [34, 33],
    [67, 33],
    [0, 100],
  ])
  // With equal starts the longer item comes first, so the shortest is the one left without a lane.
  expect(hidden).toEqual([items[3]])
  expect(crowded).toBe(false)
})

describe('short items one after the other', () => {
  const inARow = Array.from({ length: 12 }, (_, index) => at(`07:${String(index * 5).padStart(2, '0')}`, 5))

  test('make room for each other', () => {
    const { bands, crowded } = layout(inARow.slice(0, 2), 9)
    // Both start as bands of 4 px near the top; the second moves down to 4 + 1 = 5 and ends
    // exactly at 9.
    expect(bands.map(({ y, height }) => [y, height])).toEqual([
      [0, 4],
      [5, 4],
    ])
    expect(crowded).toBe(false)
  })

  // Twelve bands of 4 px and eleven gaps of 1 px need 48 + 11 = 59.
  test.each([
    [59, false],
    [58, true],
  ])('in %i px they are crowded: %s', (height, crowded) => {
    const picture = layout(inARow, height)
    expect(picture.crowded).toBe(crowded)
    // Also when crowded, the bands stay inside the picture and overlap instead.
    expect(picture.bands.every(band => band.y >= 0 && band.y + band.height <= height)).toBe(true)
  })
})

test('an event of a calendar is no task, unless its calendar holds tasks', () => {
  expect(
    [{}, { imported: true }, { imported: true, isTaskCalendar: true }, { kind: 'routine' as const }].map(item =>
      monthItemKind({ id: 1, ...item }),
    ),
  ).toEqual(['task', 'event', 'task', 'routine'])
})

test('a narrow cell has no column for its marks', () => {
  // Both widths have insets of 4 px: 95 - 8 = 87 without the column, and 96 - 12 - 8 = 76 with it.
  expect(computeMonthCellMetrics(95, 100)).toMatchObject({ gutterWidth: 0, timelineWidth: 87, markerSize: 7 })
  expect(computeMonthCellMetrics(96, 100)).toMatchObject({ gutterWidth: 12, timelineWidth: 76, markerSize: 7 })
})
