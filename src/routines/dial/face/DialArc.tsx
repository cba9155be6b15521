/*
 * Draws one span of minutes as a filled ring segment between two radii, with its outer edge
 * stroked twice, once wide and blurred and once thin and sharp. The blur uses the filter with the
 * id dial-glow, which the svg of DialFace defines, so the arc needs that svg around it.
 */
import type { MinuteSpan } from '../../../lib/packLanes'
import { arcEmphasis, dialArcPath, dialRingPath } from '../dialGeometry'

interface DialArcProps {
  /** Inset already. */
  span: MinuteSpan
  duration: number
  radii: readonly [inner: number, outer: number]
  color: string
  fillShare: number
  edgeShare: number
  isSelected?: boolean
}

/** A stretch of time: a pale body with a glowing outer edge. */
export function DialArc({ span, duration, radii, color, fillShare, edgeShare, isSelected }: DialArcProps) {
  const { startMin, endMin } = span
  // A span of no length, or one that runs backwards, draws nothing.
  if (endMin <= startMin) return null
  const [inner, outer] = radii
  const { fillOpacity, edgeOpacity, edgeWidth } = arcEmphasis(duration)
  // Selection replaces both shares by 1: a body with a fillShare of 0.5 doubles its opacity when
  // chosen.
  const [fill, edge] = isSelected ? [1, 1] : [fillShare, edgeShare]
  const body = dialRingPath(inner, outer, startMin, endMin)
  const rim = dialArcPath(outer, startMin, endMin)
  return (
    <g>
      <path d={body} fill={color} fillOpacity={fillOpacity * fill} />
      <g fill="none" stroke={color} strokeLinecap="round">
        <path
          d={rim}
          strokeWidth={edgeWidth * 2.4}
          strokeOpacity={0.35 * edgeOpacity * edge}
          filter="url(#dial-glow)"
        />
        <path d={rim} strokeWidth={edgeWidth} strokeOpacity={edgeOpacity * edge} />
      </g>
      {isSelected && <path d={body} fill="none" stroke="white" strokeOpacity={0.45} strokeWidth={1.5} />}
    </g>
  )
}
