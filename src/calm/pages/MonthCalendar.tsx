/*
 * Draws the selected month as a grid of day buttons, with dots for tasks and journal entries and a
 * legend below. The month follows from `selectedDay`, so clicking a grey day of a neighbouring
 * month turns the calendar to that month. The grid also reports its range of days to the app,
 * which works out repeating tasks for them; the marks are then computed from `tasksOfDay`.
 */
import { useEffect, useMemo } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { shellWeekdays } from '../calmRecords'
import { useJournalEntries } from '../journal/useJournalEntries'
import { computeDayMarks, type DayMarks, monthGrid } from '../periodFigures'
import { useCalm } from '../useCalm'
import { useCalmDay } from '../useCalmDay'

// Brighter than the same colours in text, which can't be told apart in a dot. Red and green are one to some eyes.
const dots = {
  overdue: { color: 'border-2 border-red-500', label: '过去未完成' },
  planned: { color: 'bg-amber-400', label: '有安排' },
  done: { color: 'bg-green-600', label: '已完成' },
  journal: { color: 'bg-purple-500', label: '有日记' },
}

function dotsOf({ overdue, planned, done, journal }: DayMarks) {
  // A day gets one dot at most for its tasks, and overdue wins over the rest. `done` counts only
  // where something was planned: planned and done is green, planned alone amber, done alone shows
  // nothing. The journal's dot comes on top, so there are never more than two.
  const state = overdue ? [dots.overdue] : planned ? [done ? dots.done : dots.planned] : []
  return journal ? [...state, dots.journal] : state
}

/** The selected month in six weeks; each day shows by dots what became of it. */
export function MonthCalendar() {
  const { activeHabits: habits, habitLogs } = useFeatureContext()
  const { selectedDay, today, tasksOfDay } = useCalm()
  const { selectDay } = useCalmDay()
  const entries = useJournalEntries()
  const month = selectedDay.slice(0, 7)
  useShownDays(month)
  // The marks of the whole grid are worked out together and kept until something they depend on
  // changes. `tasksOfDay` is among the dependencies because a new function is what tells that the
  // tasks have changed.
  const days = useMemo(() => {
    // A set of dates, so that the entries are gone through once and not again for each cell.
    const written = new Set(entries.map(entry => entry.date))
    // Cells outside the month get marks as well; `inMonth` only changes how they look.
    return monthGrid(month).map(cell => {
      const tasks = tasksOfDay(cell.date)
      const hasEntry = written.has(cell.date)
      return { ...cell, marks: computeDayMarks({ date: cell.date, today, tasks, habits, habitLogs, hasEntry }) }
    })
  }, [month, tasksOfDay, today, habits, habitLogs, entries])
  return (
    <section aria-label="月历" className="rounded-lg bg-surface p-3 shadow-card desk:p-6">
      <div className="grid grid-cols-7 gap-0.5 desk:gap-1">
        {shellWeekdays.map(({ day, label }) => (
          <span key={day} className="pb-1 text-center text-sm text-soft">
            {label}
          </span>
        ))}
        {days.map(({ date, day, inMonth, marks }) => (
          <button
            key={date}
            type="button"
            aria-label={`${date}${marks.overdue ? '，有未完成事项' : ''}${marks.journal ? '，有日记' : ''}`}
            aria-pressed={date === selectedDay}
            aria-current={date === today ? 'date' : undefined}
            onClick={() => selectDay(date)}
            className={`grid min-h-12 content-center justify-items-center gap-1 rounded-md leading-none tabular-nums transition-colors hover:bg-well aria-[current=date]:font-semibold aria-[current=date]:text-accent aria-pressed:bg-accent-well desk:min-h-14 ${inMonth ? 'font-medium' : 'text-sm text-soft/85 hover:text-soft'}`}
          >
            {/* Drawn, not written: read out, the day is its whole date. */}
            <span data-day={day} className="leading-4 before:content-[attr(data-day)]" />
            <span className="flex h-2 gap-1">
              {dotsOf(marks).map(({ color }) => (
                <span key={color} className={`size-2 rounded-full ${color}`} />
              ))}
            </span>
          </button>
        ))}
      </div>
      <ul className="mt-4 flex flex-wrap justify-center gap-x-4 gap-y-1 border-t pt-4 text-sm text-soft">
        {Object.values(dots).map(({ color, label }) => (
          <li key={color} className="flex items-center gap-2">
            <span className={`size-2 rounded-full ${color}`} />
            {label}
          </li>
        ))}
      </ul>
    </section>
  )
}

/** Repeating tasks are only worked out for the days that some view says it shows. */
function useShownDays(month: string) {
  const { setMonthViewRange } = useAppContext()
  useEffect(() => {
    const days = monthGrid(month)
    // The range runs from the first to the last cell, not from the first to the last of the month,
    // as the neighbouring days in the grid need their repeating tasks too.
    const [from, to] = [days[0]?.date, days.at(-1)?.date]
    if (from && to) setMonthViewRange({ from, to })
    // React runs this before the effect of the next month and when the calendar goes. Without it
    // the app would keep a range that no view shows any more.
    return () => setMonthViewRange(null)
  }, [month, setMonthViewRange])
}
