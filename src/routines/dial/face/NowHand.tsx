import { useState } from 'react'
import { dialRingPath } from '../dialGeometry'
import { dialColors } from './dialColors'

const trailSteps = Array.from({ length: 15 }, (_, step) => (step + 1) * 4)
const turn = 'transition-transform duration-1500 ease-[cubic-bezier(0.4,0,0.2,1)] motion-reduce:transition-none'

/** The angle of a minute, never less than before: at midnight the hand would run back through the whole day. */
function useGrowingAngle(minute: number): number {
  const angle = (minute / 1440) * 360
  const [turns, setTurns] = useState({ angle, full: 0 })
  const full = angle < turns.angle - 180 ? turns.full + 360 : turns.full
  if (angle !== turns.angle) setTurns({ angle, full })
  return angle + full
}

interface NowHandProps {
  minute: number
  viewBox: string
}

/** Where the day stands, with the hour behind it. A picture of its own: what glows beneath is not painted with each turn. */
export function NowHand({ minute, viewBox }: NowHandProps) {
  const angle = useGrowingAngle(minute)
  return (
    <svg
      aria-hidden
      viewBox={viewBox}
      fill={dialColors.now}
      className="pointer-events-none absolute inset-0 size-full will-change-transform"
    >
      {trailSteps.map(back => {
        const start = Math.max(0, minute - back)
        return start < minute && <path key={back} d={dialRingPath(300, 385, start, minute)} fillOpacity={0.011} />
      })}
      <g className={turn} style={{ transform: `rotate(${angle}deg)`, transformOrigin: '500px 500px' }}>
        <path d="M500 235V90" stroke={dialColors.now} strokeWidth={3} strokeLinecap="round" strokeOpacity={0.9} />
        <circle cx={500} cy={115} r={13} fillOpacity={0.28} filter="url(#dial-glow)" />
        <circle cx={500} cy={115} r={7} />
      </g>
    </svg>
  )
}
