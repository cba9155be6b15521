/*
 * Checks the rules of the lane without drawing it: how far an estimate reaches, what a drag writes
 * on release, and when a Do counts as finished later. Records pass through the real day model
 * first, so the minutes under test are those that the model derives. Drags are run by calling
 * range and patch in turn, with no pointer events.
 */
import { describe, expect, test } from 'vitest'
import { buildRuzaDayModel } from '../dayModel'
import { aDo } from '../dos.fixture'
import { layoutOverlapColumns } from '../overlapColumns'
import type { RuzaRecord } from '../records'
import { dragOfEnd, dragOfPoint, isOfOneDay } from './dragRange'
import { estimatePointDo, type PointDo } from './estimate'
import { isFinishedLater } from './finishedLater'
import type { LaneDo } from './useRuzaDay'

const date = '2024-05-01'
const task = { id: 'task', title: 'Write', date, startTime: '10:00', duration: 30 }

function dayOf(records: RuzaRecord[]) {
  const { timedRecords, untimedRecords } = buildRuzaDayModel({ date, tasks: [task], recurringTasks: [], records })
  // The cast is enough here, because neither the drags nor `isFinishedLater` read the column
  // fields of a lane item.
  return { timed: timedRecords as LaneDo[], points: untimedRecords.map(estimatePointDo) }
}
const planAt = (startTime: string, duration = 30) => ({ planSnapshot: { date, startTime, duration } })
/** A point with the time as it is written, whatever the zone of the machine. */
const tickAt = (time: string, fields: Partial<RuzaRecord> = {}) =>
  aDo('tick', null, { createdAt: `${date}T${time}:00+05:00`, ...fields })

// With a plan of 30 minutes, a planned start counts up to 90 minutes back. From 640, a plan at 600
// is near enough, but one at 480 isn't, so the start is 640 - 30 = 610. A session that ended at
// 620 moves either start to 620, and one that ended at 640 leaves nothing to estimate.
describe('a point', () => {
  test.each([
    ['10:40', '10:00', undefined, '600–640'],
    ['10:40', '08:00', undefined, '610–640'],
    ['10:40', '10:00', '10:05–10:20', '620–640'],
    ['10:40', '08:00', '10:05–10:20', '620–640'],
    ['10:40', '10:00', '10:05–10:40', '640–640'],
    ['00:00', '10:00', undefined, '0–0'],
  ])('recorded at %s with a plan at %s, after a session at %s, reaches over %s', (time, plan, session, expected) => {
    const other = session ? [aDo('other', session, planAt(plan))] : []
    const [point] = dayOf([tickAt(time, planAt(plan)), ...other]).points
    expect(`${point?.startMinute}–${point?.endMinute}`).toBe(expected)
    expect(Boolean(point?.estimate)).toBe(point?.startMinute !== point?.endMinute)
  })
})

describe('a drag', () => {
  // Takes the pointer as an already snapped minute, which the hook would do itself. Null means
  // that nothing would be written, whether the range or the patch refused.
  const release = (drag: ReturnType<typeof dragOfPoint>, pointer: number, distance = 0) => {
    const range = drag.toRange(pointer, distance)
    return range && drag.toPatch(range)
  }
  const pointAt = (time: string, fields = {}) => dayOf([tickAt(time, fields)]).points[0] as PointDo
  const timedDo = (times: string, fields = {}) => dayOf([aDo('do', times, fields)]).timed[0] as LaneDo

  // The point lies at 630, so 585 draws it up to 09:45 and 675 down to 11:15. At 630 it has no
  // length and writes nothing.
  test('draws a point out to either side', () => {
    const drag = dragOfPoint(pointAt('10:30'))
    expect(release(drag, 585)).toEqual({ timing: 'timed', date, startTime: '09:45', endDate: date, endTime: '10:30' })
    expect(release(drag, 675)).toMatchObject({ startTime: '10:30', endTime: '11:15' })
    expect(release(drag, 630)).toBeNull()
  })

  // The estimate runs from 600 to 660. Moved by 65 it snaps to 660, by 2000 it stops at 1440 - 60
  // = 1380, and by 5 it snaps back to where it was.
  test('moves an estimate as a whole, to midnight at most', () => {
    const drag = dragOfPoint(pointAt('11:00', planAt('10:00', 60)))
    expect(release(drag, 0, 65)).toMatchObject({ startTime: '11:00', endTime: '12:00' })
    expect(release(drag, 0, 2000)).toMatchObject({ startTime: '23:00', endDate: '2024-05-02', endTime: '00:00' })
    expect(release(drag, 0, 5)).toBeNull()
  })

  // Midnight is minute 1440 here but 00:00 of the next day in the record. An unchanged end is
  // refused by the patch, and an end at the start, 1320, by the range.
  test('pulls the end to midnight and back', () => {
    expect(release(dragOfEnd(timedDo('22:00–23:00')), 1440)).toEqual({ endDate: '2024-05-02', endTime: '00:00' })
    const toMidnight = timedDo('22:00–00:00', { endDate: '2024-05-02' })
    expect(isOfOneDay(toMidnight.record)).toBe(true)
    expect(release(dragOfEnd(toMidnight), 1440)).toBeNull()
    expect(release(dragOfEnd(toMidnight), 1380)).toEqual({ endDate: date, endTime: '23:00' })
    expect(release(dragOfEnd(toMidnight), 1320)).toBeNull()
    expect(isOfOneDay(timedDo('22:00–00:30', { endDate: '2024-05-02' }).record)).toBe(false)
  })

  // The start is written too, since an estimate has no recorded interval yet.
  test('makes an interval of an estimate whose end is pulled', () => {
    const [estimate] = layoutOverlapColumns([pointAt('11:00', planAt('10:00', 60))]) as LaneDo[]
    const drag = dragOfEnd(estimate as LaneDo)
    expect(release(drag, 690)).toMatchObject({ timing: 'timed', startTime: '10:00', endTime: '11:30' })
    expect(release(drag, 660)).toBeNull()
  })
})

test('a Do that another one has completed since is finished later', () => {
  const done = aDo('done', '14:00–15:00', { ...planAt('10:00'), progress: 'completed' })
  const { timed } = dayOf([
    aDo('early', '10:00–10:30', planAt('10:00')),
    aDo('late', '16:00–16:30', planAt('10:00')),
    done,
  ])
  // Ends are compared: 10:30 lies before the completed one at 15:00, 16:30 after it.
  expect(timed.map(item => [item.id, isFinishedLater(item)])).toEqual([
    ['early', true],
    ['done', false],
    ['late', false],
  ])
})
