interface HourStripesProps {
  startHour?: number
  endHour?: number
  hourHeight: number
}

/** The hours behind a lane, each with a line at its half. */
export const HourStripes = ({ startHour = 0, endHour = 24, hourHeight }: HourStripesProps) =>
  Array.from({ length: endHour - startHour }, (_, row) => startHour + row).map(hour => (
    <div key={hour} className={`border-b ${hour % 2 ? 'bg-well/30' : ''}`} style={{ height: hourHeight }}>
      <div className="h-[calc(50%+1px)] border-b border-dashed border-line/50" />
    </div>
  ))
