import type { MinuteSpan } from '../../lib/packLanes'

// The day as a circle: midnight at the top, clockwise. Lengths are units of a drawing of 1000 by 1000.

/** In minutes. */
export const dialLength = 1440
const centre = 500

const rounded = (value: number) => Math.round(value * 1000) / 1000

export function dialPoint(radius: number, minute: number): { x: number; y: number } {
  const angle = (minute / dialLength) * 2 * Math.PI
  return { x: rounded(centre + radius * Math.sin(angle)), y: rounded(centre - radius * Math.cos(angle)) }
}

/** A line that points to the centre. */
export function dialRayPath(inner: number, outer: number, minute: number): string {
  const [from, to] = [dialPoint(inner, minute), dialPoint(outer, minute)]
  return `M${from.x} ${from.y}L${to.x} ${to.y}`
}

const isLong = (start: number, end: number) => (end - start > dialLength / 2 ? 1 : 0)

/** An arc that ends where it starts would not be drawn. */
const almostRound = dialLength - 0.01

export function dialArcPath(radius: number, start: number, end: number): string {
  const [from, to] = [dialPoint(radius, start), dialPoint(radius, Math.min(end, start + almostRound))]
  return `M${from.x} ${from.y}A${radius} ${radius} 0 ${isLong(start, end)} 1 ${to.x} ${to.y}`
}

/** The band between two radii. */
export function dialRingPath(inner: number, outer: number, start: number, end: number): string {
  const [innerStart, innerEnd] = [dialPoint(inner, start), dialPoint(inner, Math.min(end, start + almostRound))]
  return `${dialArcPath(outer, start, end)}L${innerEnd.x} ${innerEnd.y}A${inner} ${inner} 0 ${isLong(start, end)} 0 ${innerStart.x} ${innerStart.y}Z`
}

interface Lane {
  lane: number
  laneCount: number
}

const widestGap = 6

/** The radii of one of several lanes side by side, the first one innermost. */
export function laneRadii(inner: number, outer: number, { lane, laneCount }: Lane): [inner: number, outer: number] {
  if (laneCount <= 1) return [inner, outer]
  const gap = Math.min(widestGap, (outer - inner) / (laneCount * 5))
  const width = (outer - inner - gap * (laneCount - 1)) / laneCount
  const start = inner + lane * (width + gap)
  return [rounded(start), rounded(start + width)]
}

/** Neighbours don't touch, and a short arc keeps most of itself. */
export function insetSpan({ startMin, endMin }: MinuteSpan, atStart = true, atEnd = true, inset = 3): MinuteSpan {
  const by = Math.min(inset, (endMin - startMin) / 6)
  return { startMin: atStart ? startMin + by : startMin, endMin: atEnd ? endMin - by : endMin }
}

/** What lasts long is drawn with more weight. */
export function arcEmphasis(duration: number) {
  const weight = Math.min(1, Math.max(0, duration / 180))
  return {
    fillOpacity: rounded(0.05 + 0.11 * weight),
    edgeOpacity: rounded(0.45 + 0.55 * weight),
    edgeWidth: rounded(2 + 2 * weight),
  }
}

const taskBand = [300, 385] as const
export const taskLane = (lane: Lane) => laneRadii(...taskBand, lane)
export const routineLane = (lane: Lane) => laneRadii(404, 432, lane)

const ringShare = (taskBand[1] - taskBand[0]) / 22

/** A frame's outline around the tasks; at most 2.4 pixels wide on a dial of `dialPx`. */
export function frameOutline(depth: number, dialPx: number) {
  const width = Math.min(1.2 * ringShare, dialPx ? 2400 / dialPx : Number.POSITIVE_INFINITY)
  const step = 3.2 * ringShare * depth
  return {
    width,
    inner: taskBand[0] + width / 2 + step,
    outer: taskBand[1] + 2.6 * ringShare - width / 2 - step,
  }
}

/** Around the clock. */
export function minutesApart(one: number, other: number): number {
  const apart = Math.abs(one - other) % dialLength
  return Math.min(apart, dialLength - apart)
}

/** The lit part of the moon's disc. Its side depends on the half of the earth from which one looks. */
export function moonGlyphPath(radius: number, fraction: number, waxing: boolean, southern: boolean): string {
  const lit = Math.min(1, Math.max(0, fraction))
  const side = waxing !== southern ? 1 : 0
  const bulge = lit < 0.5 ? 1 - side : side
  return `M0 ${-radius}A${radius} ${radius} 0 0 ${side} 0 ${radius}A${rounded(radius * Math.abs(1 - 2 * lit))} ${radius} 0 0 ${bulge} 0 ${-radius}Z`
}

type Precipitation = 'snow' | 'rain'

function precipitationKind(code = 0): Precipitation | null {
  if ((code >= 71 && code <= 77) || code === 85 || code === 86) return 'snow'
  return (code >= 51 && code <= 67) || (code >= 80 && code <= 82) || code >= 95 ? 'rain' : null
}

export interface PrecipitationSpan extends MinuteSpan {
  kind: Precipitation
}

export function precipitationSpans(hours: Record<number, { code?: number } | undefined>): PrecipitationSpan[] {
  const spans: PrecipitationSpan[] = []
  for (let hour = 0; hour < 24; hour++) {
    const kind = precipitationKind(hours[hour]?.code)
    const last = spans.at(-1)
    if (!kind) continue
    if (last?.kind === kind && last.endMin === hour * 60) last.endMin += 60
    else spans.push({ kind, startMin: hour * 60, endMin: hour * 60 + 60 })
  }
  return spans
}
