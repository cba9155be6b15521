// How far three of the calendar views are zoomed on this device.

const zoomableViews = ['multi', 'week', 'ruza'] as const
type ZoomableView = (typeof zoomableViews)[number]

/** The zoomed views and their factors; an absent view stands at 1. */
export type TimelineZoomMap = Partial<Record<ZoomableView, number>>

const maxZoom = 1.5
const zoomStep = 0.1
const wheelUnitsPerStep = 50

const isZoomableView = (view: string): view is ZoomableView => zoomableViews.some(other => other === view)
/** A week at 1 just fills the window, so it can't be smaller. */
const minZoomOf = (view: ZoomableView) => (view === 'week' ? 1 : 0.8)
const toOneDecimal = (factor: number) => Math.round(factor * 10) / 10

export function clampTimelineZoom(view: string, factor: unknown): number {
  if (!isZoomableView(view) || typeof factor !== 'number' || !Number.isFinite(factor)) return 1
  return toOneDecimal(Math.min(maxZoom, Math.max(minZoomOf(view), factor)))
}

export const timelineZoomFor = (zooms: TimelineZoomMap, view: string): number =>
  isZoomableView(view) ? clampTimelineZoom(view, zooms[view]) : 1

/** The factors that the settings offer for a view. */
export function timelineZoomLevels(view: ZoomableView): number[] {
  const lowest = minZoomOf(view)
  const count = Math.round((maxZoom - lowest) / zoomStep) + 1
  return Array.from({ length: count }, (_, step) => toOneDecimal(lowest + step * zoomStep))
}

/** Any stored value as a zoom map. */
export function normalizeTimelineZooms(value: unknown): TimelineZoomMap {
  if (typeof value !== 'object' || value === null) return {}
  const stored = value as TimelineZoomMap
  const known = zoomableViews.filter(view => Number.isFinite(stored[view]))
  return Object.fromEntries(known.map(view => [view, clampTimelineZoom(view, stored[view])]))
}

export function withTimelineZoom(zooms: TimelineZoomMap, view: ZoomableView, factor: number): TimelineZoomMap {
  const { [view]: _, ...others } = zooms
  const zoom = clampTimelineZoom(view, factor)
  return zoom === 1 ? others : { ...others, [view]: zoom }
}

/** Wheel movement as zoom steps: up zooms in. The rest is carried into the next event. */
export function wheelZoomSteps(rest: number, delta: number): { steps: number; rest: number } {
  const moved = rest + delta
  const steps = Math.trunc(moved / wheelUnitsPerStep)
  return { steps: steps === 0 ? 0 : -steps, rest: moved - steps * wheelUnitsPerStep }
}

interface ScrollAnchor {
  scrollTop: number
  /** Position in the scrolled viewport whose content stays in place. */
  anchorY: number
  /** Where the content that is scaled begins. */
  originOffset?: number
  ratio: number
}

/** The scroll position that keeps what lies under the anchor there when the content is scaled. */
export const anchoredScrollTop = ({ scrollTop, anchorY, originOffset = 0, ratio }: ScrollAnchor): number =>
  Math.max(0, originOffset + (scrollTop + anchorY - originOffset) * ratio - anchorY)
