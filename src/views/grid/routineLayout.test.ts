/*
 * Checks how routines share lanes in a day and a week, and where a week's marker sits. Inputs are
 * reduced to id, start and duration, and results to ids, lanes and sides.
 */
import { expect, test } from 'vitest'
import { layoutRoutineMarkers, layoutWeekRoutines, weekMarkerBox } from './routineLayout'

const routine = (id: string, startTime: string | null, duration: number | null = 30) => ({ id, startTime, duration })

test('a routine is as narrow as the busiest moment beside it', () => {
  // At 09:15 three run at once, so "long" gets 3 lanes; at 10:30 it has one neighbour, so "late"
  // gets 2.
  const routines = [
    routine('long', '09:00', 120),
    routine('first', '09:00'),
    routine('second', '09:15'),
    routine('late', '10:30'),
    routine('untimed', null),
  ]
  const markers = layoutRoutineMarkers(routines).map(marker => [marker.routine.id, marker.lane, marker.laneCount])
  expect(markers).toEqual([
    ['long', 0, 3],
    ['first', 1, 3],
    ['second', 2, 3],
    ['late', 1, 2],
  ])
})

const weekOf = (...routines: ReturnType<typeof routine>[]) => {
  const { markers, groups } = layoutWeekRoutines(routines)
  return {
    markers: markers.map(marker => `${marker.routine.id} ${marker.side}`),
    groups: groups.map(group => group.routines.map(({ id }) => id)),
  }
}

test('in a week, the third of three routines at one time is counted together with the second', () => {
  expect(weekOf(routine('a', '09:00'), routine('b', '09:00'), routine('c', '09:00'))).toEqual({
    markers: ['a left'],
    groups: [['b', 'c']],
  })
  // By 10:00 both lanes are free and the left one is tried first, so "c" follows "a" there.
  expect(weekOf(routine('a', '09:00'), routine('b', '09:15'), routine('c', '10:00'))).toEqual({
    markers: ['a left', 'c both', 'b right'],
    groups: [],
  })
})

test('a marker of the week ends with its hour', () => {
  // 45 minutes make 24.75 px; starting at 313.5 px the box would pass 330, the end of hour 9, so
  // it moves up.
  const box = weekMarkerBox({ startMin: 570, endMin: 615 }, 0, 33)
  expect(box).toEqual({ top: 330 - 24.75, height: 24.75 })
})
