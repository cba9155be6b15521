/*
 * Checks that a point on the dial finds the item meant by it, on dials 366 and 850 pixels wide.
 * The builders turn clock times into minutes, and `hit` turns a time and a radius into a point of
 * the drawing, then back through `spotOf` into `itemAt`, so both conversions have to agree.
 * Results are compared by title, which the builders set to the id.
 */
import { describe, expect, it } from 'vitest'
import { dialPoint } from './dialGeometry'
import { itemAt, spotOf } from './dialHit'
import { type DialItem, frameItems, selectableItems } from './dialItems'

const [phone, desk] = [366, 850]
const at = (time: string) => Number(time.slice(0, 2)) * 60 + Number(time.slice(3))

const block = (id: string, start: string, end: string, lane = 0, laneCount = 1) =>
  ({ id, title: id, startMin: at(start), endMin: at(end), lane, laneCount }) as DialItem
const routine = (id: string, start: string, end: string, lane: number, laneCount: number) =>
  ({ ...block(id, start, end, lane, laneCount), isRoutine: true }) as DialItem
const frame = (id: string, start: string, end: string, depth: 0 | 1) => ({
  id,
  name: id,
  colorHex: '',
  slots: [],
  startMin: at(start),
  endMin: at(end),
  depth,
})

/** The item at a time and a distance from the centre. */
function hit(items: DialItem[], time: string, radius: number, dialPx = phone) {
  // `dialPoint` counts from the corner of the drawing, `spotOf` from its centre at 500, 500.
  const { x, y } = dialPoint(radius, at(time))
  return itemAt(items, spotOf(x - 500, y - 500), dialPx)?.title
}

describe('on a dial as small as a phone', () => {
  it('finds each of six tasks at the same time', () => {
    const six = Array.from({ length: 6 }, (_, lane) => block(`${lane}`, '10:00', '12:00', lane, 6))
    expect([306, 321, 335, 350, 364, 379].map(radius => hit(six, '11:00', radius))).toEqual([...'012345'])
  })

  it('finds five minutes between two long tasks, and these as well', () => {
    const items = [
      block('before', '08:00', '10:00'),
      block('short', '10:00', '10:05'),
      block('after', '10:05', '11:00'),
    ]
    // At radius 340 the 22 pixels an item is at least given are about 40 minutes on this dial. At
    // 09:56, 'short' is 6.5 of 20 minutes from its middle (0.32) but 'before' 56 of 60 (0.93), so
    // the short one wins.
    const found = ['09:30', '09:56', '10:02', '10:09', '10:35'].map(time => hit(items, time, 340))
    expect(found).toEqual(['before', 'short', 'short', 'short', 'after'])
    expect(hit([block('last', '23:55', '24:00')], '00:04', 340)).toBe('last')
  })

  it('tells apart routines at the same minute, and a task beneath them', () => {
    const items = [
      routine('in', '08:00', '08:30', 0, 2),
      routine('out', '08:00', '08:30', 1, 2),
      block('t', '07:00', '09:00'),
    ]
    expect([375, 408, 428].map(radius => hit(items, '08:15', radius))).toEqual(['t', 'in', 'out'])
  })
})

it('finds a frame by the line around it, where no task lies', () => {
  const frames = frameItems([frame('outer', '08:00', '12:00', 0), frame('inner', '09:00', '10:00', 1)])
  const items = selectableItems(frames, [block('task', '08:10', '08:50')])
  // Frames are asked only when no task or routine is hit. The last point lies within 'outer', but
  // more than 6 pixels from its line, so nothing is found.
  expect(hit(items, '08:30', 393, desk)).toBe('outer')
  expect(hit(items, '08:30', 340, desk)).toBe('task')
  expect(hit(items, '09:30', 316, desk)).toBe('inner')
  expect(hit(items, '11:00', 345, desk)).toBeUndefined()
})
