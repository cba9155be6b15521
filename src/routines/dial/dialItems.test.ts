/*
 * Checks which item of a day is shown when nobody has chosen one, how stepping moves on from an
 * item, and how frames are found and filtered. The cases share one day that is listed by start,
 * because `defaultItem` takes the first or last entry and `stepItem` the neighbour in the list as
 * it is given.
 */
import { expect, it } from 'vitest'
import type { FrameRing } from './dialBlocks'
import { type DialItem, defaultItem, frameAt, frameItems, freeMinutesFrom, itemNowOrNext, stepItem } from './dialItems'

const item = (id: string, startMin: number, endMin: number) => ({ id, startMin, endMin }) as DialItem
/**
 * 'call' lies within 'work', so at 610 both go on and the later start decides.
 */
const day = [item('night', 0, 60), item('work', 540, 720), item('call', 600, 630), item('run', 1080, 1140)]
const frame = (id: string, startMin: number, endMin: number, depth: 0 | 1 = 0): FrameRing => ({
  id,
  name: id,
  colorHex: '#ffffff',
  startMin,
  endMin,
  depth,
  slots: [
    { startMin, endMin: startMin + 30 },
    { startMin: endMin - 60, endMin },
  ],
})

it.each([
  ['what began last', 610, 'call'],
  ['what goes on', 700, 'work'],
  ['what comes next', 800, 'run'],
  ['the last thing of a day that is over', 1300, 'run'],
  ['the first thing of another day', null, 'night'],
])('begins with %s', (_, minute, id) => {
  expect(defaultItem(day, minute)?.id).toBe(id)
})

it('ends at the edge of a minute', () => {
  // The end is exclusive: at 720 'work' no longer holds the minute, and at 1140 nothing follows
  // 'run'.
  expect(itemNowOrNext(day, 720)).toMatchObject({ item: { id: 'run' }, isNow: false })
  expect(itemNowOrNext(day, 1140)).toBeNull()
})

it('steps through the day and stops at its ends', () => {
  expect(stepItem(day, 'work', 1)?.id).toBe('call')
  expect(stepItem(day, 'run', 1)?.id).toBe('run')
  expect(stepItem(day, undefined, -1)?.id).toBe('run')
  expect(stepItem([], undefined, 1)).toBeNull()
})

it('knows frames within frames, and leaves out those too short to be hit', () => {
  const frames = [frame('morning', 480, 720), frame('deep', 540, 600, 1), frame('moment', 900, 909)]
  expect(frameAt(frames, 550)?.id).toBe('deep')
  expect(frameAt(frames, 650)?.id).toBe('morning')
  expect(frameItems(frames).map(({ id }) => id)).toEqual(['frame-morning-480', 'frame-deep-540'])
  // From 690, the slot from 480 to 510 adds nothing and the one from 660 to 720 adds 30.
  expect(freeMinutesFrom(frames[0] as FrameRing, 690)).toBe(30)
})
