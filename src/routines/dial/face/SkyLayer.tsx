/*
 * Draws daylight and moonlight as faint bands around the dial, with a moon glyph and marks for
 * sunrise and sunset. Both bands take the same path: their steps are rounded and merged, then each
 * is drawn as three thin rings. The layer is memoised on the sky object, so that must be replaced,
 * not changed in place, for a redraw.
 */
import { memo } from 'react'
import type { MinuteSpan } from '../../../lib/packLanes'
import { dialPoint, dialRayPath, dialRingPath, moonGlyphPath } from '../dialGeometry'
import type { Moonlight, SunBand, SunTimes } from '../sky'
import { DialIcon } from './DialIcon'
import { dialColors } from './dialColors'

/** The band fades towards both of its edges. */
const profile = [
  { inner: 282, outer: 286.5, share: 0.35 },
  { inner: 286.5, outer: 295.5, share: 1 },
  { inner: 295.5, outer: 300, share: 0.35 },
]
interface Step extends MinuteSpan {
  opacity: number
}

/** Steps of the same opacity that follow each other are one shape. */
function joined(steps: Step[]): Step[] {
  // Holds fresh objects only, so that stretching the last one below leaves the caller's steps as
  // they were.
  const result: Step[] = []
  for (const { startMin, endMin, opacity } of steps) {
    // Rounds to steps of 0.004, which lets nearly equal neighbours merge: 0.099 and 0.101 both
    // become 0.1.
    const level = Math.round(opacity * 250) / 250
    const last = result.at(-1)
    // Steps have to come in order of time. A gap between two of them starts a new shape even at
    // the same level.
    if (last?.opacity === level && last.endMin === startMin) last.endMin = endMin
    else result.push({ startMin, endMin, opacity: level })
  }
  return result
}

/**
 * Each merged step gives three paths, one per ring of the profile: an opacity of 0.1 becomes
 * 0.035, 0.1 and 0.035.
 */
function LightBand({ steps, color }: { steps: Step[]; color: string }) {
  return (
    <g fill={color}>
      {joined(steps).flatMap(({ startMin, endMin, opacity }) =>
        profile.map(({ inner, outer, share }) => (
          <path
            key={`${startMin} ${inner}`}
            d={dialRingPath(inner, outer, startMin, endMin)}
            fillOpacity={Math.round(opacity * share * 10_000) / 10_000}
          />
        )),
      )}
    </g>
  )
}

const horizonIcon = 'M4.9 10.9l1.4 1.4M2 18h2M20 18h2M19.1 10.9l-1.4 1.4M22 22H2M16 18a4 4 0 0 0-8 0'

/**
 * The arrow is appended to the horizon's path data, so it must begin with an absolute move and use
 * the same 24 by 24 units.
 */
const SunMark = ({ minute, arrow }: { minute: number; arrow: string }) => (
  <g stroke={dialColors.sun} strokeOpacity={0.55} fill="none" strokeLinecap="round" strokeLinejoin="round">
    <path d={dialRayPath(288, 432, minute)} strokeWidth={1.5} />
    <DialIcon {...dialPoint(456, minute)} path={horizonIcon + arrow} />
  </g>
)

export interface DialSky {
  sun: SunTimes
  daylight: SunBand[]
  moon: Moonlight
  /** The moon is seen upside down there. */
  southern: boolean
}

/** When it is light, and when the moon is up. */
export const SkyLayer = memo(function SkyLayer({ sky: { sun, daylight, moon, southern } }: { sky: DialSky }) {
  // Compared with null, as a glyph at minute 0 is a valid place.
  const glyph = moon.glyphMin === null ? null : dialPoint(292, moon.glyphMin)
  return (
    <>
      <LightBand steps={daylight} color={dialColors.daylight} />
      <LightBand steps={moon.steps} color={dialColors.moonlight} />
      {glyph && (
        <g transform={`translate(${glyph.x} ${glyph.y})`} stroke={dialColors.moonlight}>
          <circle r={9} fill="#0b0d12" strokeOpacity={0.3} />
          <path
            d={moonGlyphPath(9, moon.fraction, moon.waxing, southern)}
            fill={dialColors.moonlight}
            fillOpacity={0.85}
            stroke="none"
          />
        </g>
      )}
      {sun.sunriseMin !== null && <SunMark minute={sun.sunriseMin} arrow="M12 2v8M8 6l4-4 4 4" />}
      {sun.sunsetMin !== null && <SunMark minute={sun.sunsetMin} arrow="M12 10V2M16 6l-4 4-4-4" />}
    </>
  )
})
