import type { ReactNode } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { toDateKey } from '../../lib/civilDate'
import { HourRows } from '../column/HourRows'
import { setDragState } from '../drag/dragStore'
import { useOpeningHour } from '../grid/useOpeningHour'
import { useHeaderMeasures } from '../header/useHeaderMeasures'
import { useRoomForHeader } from '../header/useRoomForHeader'
import { MultiDayColumn } from '../multiDay/MultiDayTimeline'

const hourHeight = 160

interface PhoneDayTimelineProps {
  /** Shows what was planned on days that are over, too. */
  planOnly?: boolean
  /** Stands over the hours in place of the day. */
  lane?: ReactNode
}

/** The day on a phone. A tap on an empty hour marks it, and the next new task begins there. */
export function PhoneDayTimeline({ planOnly, lane }: PhoneDayTimelineProps) {
  const { visibleDates, today, timeGridRef, getTimeFromCursorPosition } = useAppContext()
  const { openSlotMenu } = useFeatureContext()
  useHeaderMeasures()
  useRoomForHeader()
  useOpeningHour()
  const dates = visibleDates.map(toDateKey)
  return (
    <div ref={timeGridRef} className="relative bg-surface">
      <HourRows
        dates={dates}
        today={today}
        hourHeight={hourHeight}
        zoom={1}
        slot={date => ({
          onClick: event =>
            setDragState({ hoverPreviewTime: getTimeFromCursorPosition(event), hoverPreviewDate: date }),
          onContextMenu: event => openSlotMenu(event, date, getTimeFromCursorPosition(event)),
        })}
      />
      <div className="pointer-events-none absolute inset-y-0 right-0 left-(--gutter) flex">
        {lane ?? dates.map(date => <MultiDayColumn key={date} date={date} zoom={1} planOnly={planOnly} />)}
      </div>
    </div>
  )
}
