/*
 * Lays out the month of the selected date and decides where that day's schedule appears: in a
 * panel beside the grid when docked, else in a sheet. The selected date lives in the app context
 * and drives grid and panel. The sheet has a date of its own in useSheetDate, where null means
 * closed. A click in the grid and paging in the sheet both go through the same function, which
 * sets the sheet's date and asks for the new selection together.
 */
import { type RefObject, useEffect, useMemo, useRef, useState } from 'react'
import { flushSync } from 'react-dom'
import { useAppContext } from '../../core'
import { dayAtNoon, toDateKey, yearMonthOf } from '../../lib/civilDate'
import { monthSheetRequestDecision } from '../../lib/dayLink'
import { takeSheetEntryBack } from '../../ui/sheetHistory'
import { useElementSize } from '../../ui/useElementSize'
import { DayHeader } from '../dayHeader/DayHeader'
import { buildMonthGrid } from '../days/dates'
import { CompactScheduleList } from '../schedule/CompactScheduleList'
import { MonthDaySheet, monthDaySheetKey } from './MonthDaySheet'
import { MonthGrid } from './MonthGrid'
import { computeDockedPanelWidth } from './monthGridSize'
import { useMonthItemsForDate } from './useMonthItemsForDate'

/** The month of the selected date. The day itself stands beside it where there is room, else in a sheet over it. */
export function MonthView() {
  const { selectedDate, goToDate, weekStartDay, canShowViewCycler: isDocked } = useAppContext()
  const selected = toDateKey(selectedDate)
  const { year, month } = yearMonthOf(selected)
  // Depends on the month and not on the day, so choosing another day of the same month keeps the
  // grid.
  const grid = useMemo(() => buildMonthGrid(year, month, weekStartDay), [year, month, weekStartDay])

  const itemsForDate = useMonthItemsForDate()
  const [view, viewSize] = useElementSize<HTMLDivElement>()
  const [area, areaSize] = useElementSize<HTMLDivElement>()
  const panel = useRef<HTMLElement>(null)
  const { sheetDate, openSheet, closeSheet } = useSheetDate(selected, isDocked, panel)

  function choose(date: string) {
    // Docked, the panel follows the selection by itself, and a sheet would be closed again by the
    // effect in useSheetDate.
    if (!isDocked) openSheet(date)
    goToDate(date)
  }
  return (
    <div
      ref={view}
      data-month-view
      data-month-view-layout={isDocked ? 'docked' : 'sheet'}
      className="flex h-full min-h-0 w-full"
    >
      <MonthGrid
        grid={grid}
        selectedDate={selected}
        itemsForDate={itemsForDate}
        onSelectDate={choose}
        area={{ ref: area, ...areaSize }}
      />
      {isDocked && (
        <aside
          ref={panel}
          data-month-panel={selected}
          aria-label={selected}
          tabIndex={-1}
          style={{ width: computeDockedPanelWidth(viewSize.width, areaSize.height, grid.rows) }}
          className="flex shrink-0 flex-col border-l outline-none"
        >
          <DayHeader date={dayAtNoon(selected)} className="border-b" />
          <div data-month-panel-content className="grow overflow-y-auto p-4 pb-36">
            <CompactScheduleList dateRange={{ from: selected, to: selected }} />
          </div>
        </aside>
      )}
      {!isDocked && sheetDate && <MonthDaySheet date={sheetDate} onClose={closeSheet} onNavigate={choose} />}
    </div>
  )
}

function useSheetDate(selected: string, isDocked: boolean, panel: RefObject<HTMLElement | null>) {
  const { monthSheetRequest, setMonthSheetRequest } = useAppContext()
  const [sheetDate, openSheet] = useState<string | null>(null)

  // A link to the day, or Enter while nothing has the focus, asks once.
  useEffect(() => {
    const { open, clear } = monthSheetRequestDecision(monthSheetRequest, { selectedStr: selected, docked: isDocked })
    // The request then stays in the context, and the effect decides anew when the selection or the
    // layout changes.
    if (!clear) return
    // Taken away whether or not a sheet opens; left in place, it would be answered again at a
    // later run.
    setMonthSheetRequest(null)
    if (open) openSheet(open)
    else if (isDocked) focusInside(panel.current)
  }, [monthSheetRequest, setMonthSheetRequest, selected, isDocked, panel])

  // The window has grown: the day stands beside the month now.
  useEffect(() => {
    if (!isDocked || !sheetDate) return
    openSheet(null)
    takeSheetEntryBack(monthDaySheetKey)
  }, [isDocked, sheetDate])

  function closeSheet() {
    // The sheet has to be out of the page before the cell gets the focus, and a plain state update
    // would remove it only later. The focus goes to the cell of the selected date, also after
    // paging.
    flushSync(() => openSheet(null))
    document.querySelector<HTMLElement>(`[data-month-cell="${selected}"]`)?.focus()
  }
  return { sheetDate, openSheet, closeSheet }
}

/**
 * Takes the first button or element with a tabindex in the panel's content, which leaves out the
 * day header, else the panel itself, focusable through its tabIndex of -1.
 */
const focusInside = (panel: HTMLElement | null) =>
  (panel?.querySelector<HTMLElement>('[data-month-panel-content] :is(button, [tabindex])') ?? panel)?.focus()
