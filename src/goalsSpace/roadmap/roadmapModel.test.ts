/*
 * Checks the roadmap model: which goals fall into a span, where their bars lie, and where
 * placeLabel puts the texts. The present is fixed at the middle of March 2026 and the usual range
 * is three months, so bars are measured against the time from 1 March to 1 June.
 */
import { expect, it } from 'vitest'
import type { Area, Goal } from '../../goals'
import { buildRoadmap, placeLabel, type RoadmapBar } from './roadmapModel'

/**
 * Without a zone this is local time, as are the month starts in the model, so the expected dates
 * hold in any zone.
 */
const now = new Date('2026-03-15T10:00:00')
/**
 * Without a start date the creation date counts, which lies before the span. Such a bar begins at
 * 0 and is clipped on the left.
 */
const goal = (id: string, startDate?: string, targetDate?: string, areaId?: string): Goal => ({
  id,
  title: id,
  status: 'active',
  createdAt: '2025-01-01T00:00:00.000Z',
  updatedAt: '',
  startDate,
  targetDate,
  areaId,
})
const area: Area = { id: 'home', name: 'Home', color: '', createdAt: '', updatedAt: '' }
const build = (goals: Goal[], range = '3m') =>
  buildRoadmap({ goals, projects: [], areas: [area], range, isMobile: false, now })
const barOf = (one: Goal) => build([one]).groups[0]?.bars[0]

it('spans whole months from the present one on', () => {
  const { ticks } = build([])
  expect(ticks.map(({ date }) => date)).toEqual(['2026-03-01', '2026-04-01', '2026-05-01', '2026-06-01'])
  // Over 24 months only each third one gets a tick: 0, 3 and so on to 24, which makes nine.
  expect(build([], '2y').ticks).toHaveLength(9)
})

it('leaves out what ended before or begins after, and says how much', () => {
  const { groups, hiddenCount } = build([
    goal('over', '2026-01-01', '2026-02-20'),
    goal('next year', '2027-01-01'),
    goal('home', undefined, undefined, 'home'),
    goal('gone area', '2026-03-20', undefined, 'gone'),
  ])
  // One ended on 20 February, before the span, and the other begins after 1 June 2026.
  expect(hiddenCount).toBe(2)
  // A goal whose area no longer exists is not lost: it goes to the last group, which has no area.
  expect(groups.map(({ area, bars }) => [area?.id, bars.map(bar => bar.goal.id)])).toEqual([
    ['home', ['home']],
    [undefined, ['gone area']],
  ])
})

it('draws a goal without an end to the edge, and one of a single day so that it can be seen', () => {
  expect(barOf(goal('open'))).toMatchObject({ left: 0, width: 1, isOpenEnded: true, isClippedLeft: true })
  // Start and end are the same instant, so the computed width is 0 and the least width takes over.
  expect(barOf(goal('day', '2026-04-10', '2026-04-10'))?.width).toBe(0.012)
  expect(barOf(goal('long', '2026-04-10', '2027-04-10'))).toMatchObject({ isClippedLeft: false, isClippedRight: true })
})

it.each([
  ['at both ends of a wide bar', { left: 0, width: 1 }, { place: 'split' }],
  ['right of a short one', { left: 0, width: 0.1 }, { place: 'outside', left: 86 }],
  ['left of one at the edge', { left: 0.9, width: 0.1 }, { place: 'outside', left: 720 - 6 - (20 * 5.7 + 18) }],
])('puts the label %s', (_, bar, expected) => {
  // By the model's estimate 20 letters take 20 * 5.7 + 18 = 132 pixels. Split needs twice that and
  // two gaps, 276 of 800. The short bar has 80, so its label begins after bar and gap, at 86.
  const single = 'x'.repeat(20)
  expect(placeLabel({ bar: bar as RoadmapBar, chartWidth: 800, start: single, end: single, single })).toEqual(expected)
})

it.each([
  ['right of a short bar', { left: 0, width: 0.1 }, { place: 'outside', left: 86, width: 714 }],
  ['left of one at the edge', { left: 0.9, width: 0.1 }, { place: 'outside', left: 0, width: 714 }],
  ['inside a bar with more room than there is beside it', { left: 0.2, width: 0.6 }, { place: 'inside' }],
])('cuts a label that fits nowhere %s', (_, bar, expected) => {
  // 200 letters come to 1158 pixels, more than the whole chart. The last bar is 480 wide with 154
  // free on each side, so the inside shows most.
  const single = 'x'.repeat(200)
  expect(placeLabel({ bar: bar as RoadmapBar, chartWidth: 800, start: single, end: single, single })).toEqual(expected)
})
