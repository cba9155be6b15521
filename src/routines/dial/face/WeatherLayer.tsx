/*
 * Draws the weather of a day as SVG on the dial: a temperature at every third hour and an arc for
 * each span of rain or snow. Both come from the same hourly record, in which an hour may be
 * absent. The numbers stand at 250 and the arcs at 274.
 */
import { memo } from 'react'
import { dialArcPath, dialPoint, type PrecipitationSpan, precipitationSpans } from '../dialGeometry'
import { DialIcon } from './DialIcon'

export type HourlyWeather = Record<number, { temp?: number | string; code?: number; uv?: number } | undefined>

const dropIcon =
  'M12 22a7 7 0 0 0 7-7c0-2-1-3.9-3-5.500s-3.500-4-4-6.500c-.5 2.500-2 4.900-4 6.500S5 13 5 15a7 7 0 0 0 7 7z'
const flakeIcon = 'M12 2v20M3.340 7l17.320 10M20.660 7L3.340 17'

interface WeatherLayerProps {
  hours: HourlyWeather
  /** On a small dial they could not be read. */
  hasTemperatures: boolean
}

/** The temperatures, and when it rains or snows. */
export const WeatherLayer = memo(function WeatherLayer({ hours, hasTemperatures }: WeatherLayerProps) {
  return (
    <g>
      {[0, 3, 6, 9, 12, 15, 18, 21].map(hour => {
        // Number.isFinite takes no string for a number, so a temperature of "12" is left out just
        // as a missing hour is, while 0 is drawn.
        const temp = hours[hour]?.temp
        if (!hasTemperatures || !Number.isFinite(temp)) return null
        const { x, y } = dialPoint(250, hour * 60)
        return (
          <text
            key={hour}
            x={x}
            y={y}
            textAnchor="middle"
            dominantBaseline="central"
            fill="white"
            fillOpacity={0.32}
            fontSize={16}
            fontWeight={500}
          >
            {temp}°
          </text>
        )
      })}
      {precipitationSpans(hours).map(span => (
        <Precipitation key={span.startMin} span={span} />
      ))}
    </g>
  )
})

/** An arc with its sign in the middle. */
function Precipitation({ span: { kind, startMin, endMin } }: { span: PrecipitationSpan }) {
  // A span from 600 to 720 has its middle at 660, with arcs from 604 to 653 and from 667 to 716.
  // The 14 minutes between them leave room for the sign. Only a span longer than 22 minutes gives
  // the arcs a positive length.
  const middle = (startMin + endMin) / 2
  return (
    <g stroke="white" strokeOpacity={0.3} fill="none" strokeLinecap="round" strokeLinejoin="round">
      {[
        [startMin + 4, middle - 7],
        [middle + 7, endMin - 4],
      ].map(([from = 0, to = 0]) => (
        <path
          key={from}
          d={dialArcPath(274, from, to)}
          strokeWidth={2.5}
          strokeDasharray={kind === 'snow' ? '2 7' : undefined}
        />
      ))}
      <DialIcon
        {...dialPoint(274, middle)}
        path={kind === 'snow' ? flakeIcon : dropIcon}
        scale={0.45}
        strokeWidth={2.6}
      />
    </g>
  )
}
