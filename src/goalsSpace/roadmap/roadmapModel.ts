import { type Area, areasInOrder, type Goal, type Project } from '../../goals'
import { toDateKey } from '../../lib/civilDate'

// The goals as bars on a span of months. Places are fractions of the span's width.

export const roadmapRanges = [
  { key: '1m', months: 1 },
  { key: '3m', months: 3 },
  { key: '6m', months: 6 },
  { key: '1y', months: 12 },
  { key: '2y', months: 24 },
] as const
export type RoadmapRange = (typeof roadmapRanges)[number]['key']

const monthsOf = (range: string) => roadmapRanges.find(({ key }) => key === range)?.months ?? 6

export interface RoadmapBar {
  goal: Goal
  left: number
  width: number
  isOpenEnded: boolean
  /** The bar goes on beyond the edge. */
  isClippedLeft: boolean
  isClippedRight: boolean
  projectCount: number
}

interface RoadmapInput {
  goals: Goal[]
  projects: Project[]
  areas: Area[]
  range: string
  isMobile: boolean
  now: Date
}

const midnight = (date: string) => new Date(`${date}T00:00:00`).getTime()
const leastWidth = 0.012

export function buildRoadmap({ goals, projects, areas, range, isMobile, now }: RoadmapInput) {
  const months = monthsOf(range)
  const monthStart = (month: number) => new Date(now.getFullYear(), now.getMonth() + month, 1)
  const [from, to] = [monthStart(0).getTime(), monthStart(months).getTime()]
  const placeOf = (instant: number) => Math.min(1, Math.max(0, (instant - from) / (to - from)))
  const startOf = (goal: Goal) => {
    const start = goal.startDate ? midnight(goal.startDate) : Date.parse(goal.createdAt ?? '')
    return Number.isNaN(start) ? null : start
  }
  const endOf = ({ targetDate }: Goal) =>
    targetDate && !Number.isNaN(midnight(targetDate)) ? midnight(targetDate) : null

  const shown = goals
    .filter(goal => (startOf(goal) ?? from) <= to && (endOf(goal) ?? from) >= from)
    .sort((a, b) => (startOf(a) ?? from) - (startOf(b) ?? from))
  const barOf = (goal: Goal): RoadmapBar => {
    const [start, end] = [startOf(goal), endOf(goal)]
    const left = placeOf(start ?? from)
    return {
      goal,
      left,
      width: Math.max((end === null ? 1 : placeOf(end)) - left, leastWidth),
      isOpenEnded: end === null,
      isClippedLeft: start !== null && start < from,
      isClippedRight: end !== null && end > to,
      projectCount: projects.filter(({ goalId, status }) => goalId === goal.id && status !== 'archived').length,
    }
  }
  const groups = [...areasInOrder(areas), null].map(area => ({
    area,
    bars: shown.filter(goal => (areas.find(({ id }) => id === goal.areaId) ?? null) === area).map(barOf),
  }))
  // A label for each month has no room on long spans.
  const step = months <= 6 ? 1 : months === 12 ? (isMobile ? 2 : 1) : isMobile ? 4 : 3
  const ticks = Array.from({ length: months + 1 }, (_, month) => monthStart(month)).filter(
    (_, month) => month % step === 0,
  )
  return {
    groups: groups.filter(({ bars }) => bars.length > 0),
    ticks: ticks.map(date => ({ date: toDateKey(date), left: placeOf(date.getTime()) })),
    hiddenCount: goals.length - shown.length,
  }
}

const gap = 6
/** In place of a measurement, which would cost a layout for each label. */
const labelWidth = (text: string) => text.length * 5.7 + 18

type LabelPlace =
  | { place: 'split' | 'inside' }
  /** Beside the bar, in pixels from the left edge. With a width, it is cut there. */
  | { place: 'outside'; left: number; width?: number }

interface LabelInput {
  bar: RoadmapBar
  /** Of the chart, in pixels; 0 before it has been measured. */
  chartWidth: number
  start: string
  end: string
  single: string
}

/** Where a bar's texts fit, or else where most of them can be read. */
export function placeLabel({ bar, chartWidth, start, end, single }: LabelInput): LabelPlace {
  const width = bar.width * chartWidth
  const left = bar.left * chartWidth
  if (chartWidth === 0) return { place: 'inside' }
  if (!bar.isOpenEnded && width >= labelWidth(start) + labelWidth(end) + 2 * gap) return { place: 'split' }
  const needed = labelWidth(single)
  if (width >= needed + gap) return { place: 'inside' }
  const [before, after] = [left - gap, chartWidth - left - width - gap]
  if (after >= needed) return { place: 'outside', left: left + width + gap }
  if (before >= needed) return { place: 'outside', left: before - needed }
  if (after > Math.max(width, before)) return { place: 'outside', left: left + width + gap, width: after }
  if (before > width) return { place: 'outside', left: 0, width: before }
  return { place: 'inside' }
}
