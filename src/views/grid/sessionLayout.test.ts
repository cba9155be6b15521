/*
 * Checks which blocks make room for a session: first by plain overlap in time, then through the
 * lanes that blocks share with each other. Sessions here are open or completed, which changes how
 * long they count.
 */
import { expect, test } from 'vitest'
import { idsBesideSessions } from './sessionLayout'

const date = '2026-05-04'
/**
 * The override for the date has to win: at 20:00 the session would touch none of the blocks below.
 */
const sessionAt = (scheduledTime: string, isCompleted: boolean) => ({
  project: {
    id: 'p',
    hyperzelvo: { enabled: true, scheduledTime: '20:00', scheduledTimeOverrides: { [date]: scheduledTime } },
  },
  date,
  isCompleted,
  isOverdue: false,
})

// A completed session counts 15 minutes, so 09:30 ends at 09:45 and misses a 10:00 task. Touching
// at 10:30 is no overlap.
test.each([
  ['10:10', true, '10:00', 30, true],
  ['10:30', true, '10:00', 30, false],
  ['09:30', true, '10:00', 30, false],
  ['09:30', false, '10:00', 30, true],
])('a session at %s (done: %s) and a task at %s for %s minutes', (session, isDone, startTime, duration, overlaps) => {
  expect(idsBesideSessions([{ id: 'a', startTime, duration }], [sessionAt(session, isDone)]).has('a')).toBe(overlaps)
})

test('what shares its lanes with a block beside a session goes with it', () => {
  const block = (id: string, startTime: string, duration: number, imported = false) => ({
    id,
    startTime,
    duration,
    imported,
  })
  // Only "beside" reaches 10:00. It brings "between", which in turn brings "first", so newly added
  // blocks must be followed too.
  const blocks = [
    block('first', '08:30', 40),
    block('between', '09:00', 30),
    block('beside', '09:15', 60),
    block('event', '08:00', 60, true),
    block('later', '11:00', 30),
  ]
  expect([...idsBesideSessions(blocks, [sessionAt('10:00', false)])].sort()).toEqual(['beside', 'between', 'first'])
})

test('tasks over the rest of long events stay where they are', () => {
  const event = { startTime: '08:00', duration: 540, imported: true, titleMinutes: 10 }
  const blocks = [
    { ...event, id: 'work', title: 'Work' },
    { ...event, id: 'school', title: 'School' },
    { id: 'a', startTime: '09:30', duration: 60 },
    { id: 'b', startTime: '10:00', duration: 60 },
  ]
  expect([...idsBesideSessions(blocks, [sessionAt('14:00', false)])]).toEqual(['work', 'school'])
})
