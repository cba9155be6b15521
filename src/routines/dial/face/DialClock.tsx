import { memo } from 'react'
import { minutesToTime } from '../../../lib/civilDate'
import { dialPoint, dialRayPath, minutesApart } from '../dialGeometry'

const ticks = [
  { every: 60, from: 400, to: 436, width: 2.5, opacity: 0.45 },
  { every: 15, from: 404, to: 428, width: 1.6, opacity: 0.22 },
  { every: 5, from: 407, to: 421, width: 1, opacity: 0.1 },
]

/** All ticks of a kind in one path: there are 288. */
const tickPaths = ticks.map(({ every, from, to, width, opacity }, kind) => {
  const coarser = ticks.slice(0, kind).map(tick => tick.every)
  const minutes = Array.from({ length: 1440 / every }, (_, index) => index * every)
  const own = minutes.filter(minute => coarser.every(other => minute % other !== 0))
  return { path: own.map(minute => dialRayPath(from, to, minute)).join(''), width, opacity }
})

export function hourLabel(minute: number, use24HourClock: boolean): string {
  if (use24HourClock) return minutesToTime(minute).slice(0, 2)
  return `${(minute / 60) % 12 || 12} ${minute < 720 ? 'AM' : 'PM'}`
}

interface DialClockProps {
  use24HourClock: boolean
  /** There is no room at the sides. */
  isPortrait: boolean
  /** Marks that would lie on a label, in minutes. */
  marks: string
}

/** What never changes within a day: the circle, its ticks and the hours. */
export const DialClock = memo(function DialClock({ use24HourClock, isPortrait, marks }: DialClockProps) {
  const isHidden = (minute: number) =>
    marks !== '' && marks.split(' ').some(mark => minutesApart(Number(mark), minute) < 30)
  return (
    <g fill="none" stroke="white">
      <circle cx={500} cy={500} r={424} strokeOpacity={0.07} strokeWidth={2} />
      {tickPaths.map(({ path, width, opacity }) => (
        <path key={width} d={path} strokeWidth={width} strokeOpacity={opacity} />
      ))}
      {[0, 180, 360, 540, 720, 900, 1080, 1260].map(minute => {
        const isCardinal = minute % 360 === 0
        const isSide = minute === 360 || minute === 1080
        if (isPortrait && isSide) return null
        // "6 AM" is wider than "06", and would touch its tick.
        const { x, y } = dialPoint(isSide && !use24HourClock ? 494 : 478, minute)
        return (
          <text
            key={minute}
            x={x}
            y={y}
            // The last letter is followed by a space, too.
            dx="0.125em"
            textAnchor="middle"
            dominantBaseline="central"
            stroke="none"
            fill="white"
            fontSize={isCardinal ? 26 : 21}
            fontWeight={500}
            letterSpacing="0.25em"
            opacity={isHidden(minute) ? 0 : isCardinal ? 0.4 : 0.26}
          >
            {hourLabel(minute, use24HourClock)}
          </text>
        )
      })}
    </g>
  )
})
