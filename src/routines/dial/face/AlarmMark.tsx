/*
 * Draws a ray at the alarm's minute, whatever the mode. Today's alarm has its clock icon on the
 * dial at that same minute; otherwise the icon, the time and an arrow stand in a row to the right
 * of the midnight label.
 */
import { memo } from 'react'
import type { DialAlarmWindow } from '../alarm'
import { dialPoint, dialRayPath } from '../dialGeometry'
import { DialIcon } from './DialIcon'
import { dialColors } from './dialColors'

const clockIcon =
  'M5 3L2 6M22 6l-3-3M6.380 18.700L4 21M17.640 18.670L20 21M12 9v4l2 2M20 13a8 8 0 1 1-16 0a8 8 0 0 1 16 0z'

interface AlarmMarkProps {
  alarm: DialAlarmWindow
  time: string
  /** Beside it stands tomorrow's alarm. */
  midnightLabel: string
}

/** When the phone will ring. */
export const AlarmMark = memo(function AlarmMark({ alarm: { mode, min }, time, midnightLabel }: AlarmMarkProps) {
  const { y } = dialPoint(478, 0)
  // Nothing is measured here: the label's width is estimated from its number of letters, and half
  // of it is added to the centre at 500, with a gap of 12. Five letters give 500 + 56.55 + 12,
  // about 568.6. A change of the label's font size or spacing has to be repeated here.
  const side = 500 + (midnightLabel.length * (26 * 0.62 + 6.5)) / 2 + 12
  return (
    <g
      fill="none"
      stroke={dialColors.alarm}
      strokeOpacity={0.75}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden
    >
      <title>{time}</title>
      <path d={dialRayPath(288, 432, min)} strokeWidth={1.5} />
      {mode === 'today' ? (
        <DialIcon {...dialPoint(456, min)} path={clockIcon} />
      ) : (
        <>
          <DialIcon x={side + 11} y={y} path={clockIcon} />
          <text
            x={side + 28}
            y={y}
            dominantBaseline="central"
            stroke="none"
            fill={dialColors.alarm}
            fontSize={22}
            fontWeight={500}
            opacity={0.85}
          >
            {time}
          </text>
          <DialIcon x={side + 36 + 22 * 0.56 * time.length + 11} y={y} path="M5 12h14M12 5l7 7-7 7" />
        </>
      )}
    </g>
  )
})
