import type { ReactNode } from 'react'
import type { HourSpan } from '../grid/timeGeometry'

interface FittedHoursProps extends HourSpan {
  hourHeight: number
  /** What stands in the gutter beside an hour. */
  children(hour: number): ReactNode
}

/** The hours behind columns that fill the view. */
export const FittedHours = ({ startHour, endHour, hourHeight, children }: FittedHoursProps) =>
  Array.from({ length: endHour - startHour }, (_, row) => startHour + row).map(hour => (
    <div
      key={hour}
      data-hour={hour}
      className={`flex border-b ${hour % 2 ? 'bg-well/30' : ''}`}
      style={{ height: hourHeight }}
    >
      <div className="w-(--gutter) shrink-0 text-xs/4 text-soft">{children(hour)}</div>
      <div className="h-[calc(50%+1px)] grow border-b border-dashed border-line/50" />
    </div>
  ))
