import type { DOMAttributes } from 'react'
import { GutterHour } from './GutterHour'

const hours = Array.from({ length: 24 }, (_, hour) => hour)

// Midnight reaches up into the header's see-through room: nothing else there would take a press or a drop.
const firstRow = 'shadow-[0_-2rem_var(--color-surface)]'
const firstSlot = 'relative before:absolute before:inset-x-0 before:bottom-full before:h-8 before:bg-inherit'

interface HourRowsProps {
  dates: string[]
  today: string
  hourHeight: number
  zoom: number
  /** What the empty hours of a date do with the pointer. */
  slot(date: string): DOMAttributes<HTMLElement>
}

/** The hours of a day behind its columns. They have to be the first children of the time grid, which is measured by them. */
export function HourRows({ dates, today, hourHeight, zoom, slot }: HourRowsProps) {
  return hours.map(hour => (
    <div
      key={hour}
      className={`relative box-content flex border-b ${hour === 0 ? firstRow : ''} ${hour % 2 ? 'bg-well/30' : ''}`}
      style={{ height: hourHeight }}
    >
      <div className="w-(--gutter) shrink-0">
        <div style={{ zoom }}>
          <GutterHour hour={hour} />
        </div>
      </div>
      {dates.map(date => (
        <div
          key={date}
          data-date={date}
          className={`calendar-slot -mb-px grow basis-0 border-l ${hour === 0 ? firstSlot : ''} ${date === today && dates.length > 1 ? 'bg-accent-well/40' : ''}`}
          {...slot(date)}
        />
      ))}
      <div className="pointer-events-none absolute inset-x-0 top-1/2 border-t border-dashed opacity-50" />
    </div>
  ))
}
