/*
 * Shows the calendar page: a heading with month controls, the month's grid, and two panels for the
 * day chosen in it. The panels get no props; page, grid and panels all read the same `selectedDay`
 * from the calm context, so choosing a day updates them together. The tasks panel leads on to the
 * day's own page, the habits panel to what was written that day.
 */
import { ArrowRight, BookOpen, Sparkles, Timer } from 'lucide-react'
import { useFeatureContext } from '../../core'
import { Button } from '../../ui/Button'
import { PageHead } from '../controls/PageHead'
import { Panel } from '../controls/Panel'
import { Stepper } from '../controls/Stepper'
import { ShellHabitList } from '../habits/ShellHabitList'
import { useEntryOpener, useJournalEntries } from '../journal/useJournalEntries'
import { ShellTaskList } from '../tasks/ShellTaskList'
import { useCalm } from '../useCalm'
import { useCalmDay } from '../useCalmDay'
import { MonthCalendar } from './MonthCalendar'

/** A month at a glance, and what its selected day held. */
export function CalendarPage() {
  // A date key such as "2025-03-03" is cut by position for the title: "2025" and "03", where
  // `Number` drops the zero and leaves 3.
  const { selectedDay, today } = useCalm()
  const { selectDay, shiftMonths } = useCalmDay()
  return (
    <>
      <PageHead
        caption="EVERY DAY LEAVES A TRACE"
        title={`${selectedDay.slice(0, 4)} 年 ${Number(selectedDay.slice(5, 7))} 月`}
        line="点开某一天，看看那天的计划和小坚持。"
      >
        <Stepper backLabel="上个月" nextLabel="下个月" onStep={shiftMonths}>
          <Button look="text" className="px-2! text-sm" onClick={() => selectDay(today)}>
            今天
          </Button>
        </Stepper>
      </PageHead>
      <MonthCalendar />
      <div className="grid grid-cols-1 gap-4 desk:grid-cols-2 lg:gap-5">
        <DayTasks />
        <DayHabits />
      </div>
    </>
  )
}

function DayTasks() {
  const { focusLog } = useFeatureContext()
  const { selectedDay, tasksOfDay, setPage, setInboxOpen } = useCalm()
  // A day without focus sessions has no record in the log, and shows as zero minutes and zero
  // sessions.
  const { totalMinutes = 0, sessions = 0 } = focusLog[selectedDay] ?? {}
  return (
    <Panel
      title={`${selectedDay} 的待办`}
      end={
        <Button
          look="text"
          className="-mx-3 -my-2 shrink-0 gap-1! px-3! text-sm"
          onClick={() => {
            // No day is selected here, because `selectedDay` is shared and already the one shown
            // in this panel.
            setInboxOpen(false)
            setPage('today')
          }}
        >
          打开这一天
          <ArrowRight size={16} aria-hidden />
        </Button>
      }
    >
      <ShellTaskList tasks={tasksOfDay(selectedDay)} ofDay />
      <p className="mt-4 flex items-center gap-2 border-t pt-4 text-sm text-soft tabular-nums">
        <Timer size={18} strokeWidth={1.7} aria-hidden />
        专注 {Math.round(totalMinutes)} 分钟 · {sessions} 次
      </p>
    </Panel>
  )
}

function DayHabits() {
  const { selectedDay } = useCalm()
  const openEntry = useEntryOpener()
  const written = useJournalEntries().filter(({ date }) => date === selectedDay)
  // One day can hold several entries but there is a single button, so the day's note goes first
  // and otherwise the first entry listed. With none, `entry` is undefined and the button is left
  // out. A note opens in a dialog over the calendar, any other entry on the journal page.
  const entry = written.find(({ legacy }) => legacy) ?? written[0]
  return (
    <Panel
      title="习惯打卡"
      end={<Sparkles size={20} strokeWidth={1.5} className="mt-1 shrink-0 text-soft" aria-hidden />}
    >
      <ShellHabitList day={selectedDay} />
      {entry && (
        <Button look="text" className="mt-3 -ml-3 px-3!" onClick={() => openEntry(entry)}>
          <BookOpen size={18} aria-hidden />
          看看这一天的日记
        </Button>
      )}
    </Panel>
  )
}
