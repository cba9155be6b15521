/*
 * Shows one selected day: its date, progress, tasks, habits and diary, with a fold of extras at
 * the end. The parts pass little to one another; they read the selected day and the lists from
 * `useCalm`, so a step in `DateCard` changes the tasks, the progress and the habits together.
 * `TaskPanel` picks and filters the list and hands it to `QuickAdd` as children, since the form
 * above the list and the button below it share one typed title. `Extras` goes by the real today
 * instead of the selected day.
 */
import { CalendarPlus, ChevronDown, Inbox, NotebookPen, Plus } from 'lucide-react'
import type { FormEvent, MouseEvent, ReactNode } from 'react'
import { flushSync } from 'react-dom'
import { useUnsentText } from '../../core'
import { addDays, dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { ChoiceBar } from '../../ui/ChoiceBar'
import { IconButton } from '../../ui/IconButton'
import { ProgressBar } from '../../ui/ProgressBar'
import { PageHead } from '../controls/PageHead'
import { Panel } from '../controls/Panel'
import { Stepper } from '../controls/Stepper'
import { inboxList, openInboxCount, overdueList } from '../dayLists'
import { DiaryTeaser } from '../diary/DiaryTeaser'
import { FocusTimerPanel } from '../focus/FocusTimerPanel'
import { ShellHabitList } from '../habits/ShellHabitList'
import { ShellTaskList } from '../tasks/ShellTaskList'
import { useCalmTasks } from '../tasks/useCalmTasks'
import { useCalm } from '../useCalm'
import { useCalmDay } from '../useCalmDay'

/** One day in one view: any day, although it is called today's. */
export function TodayPage() {
  const { selectedDay, today, displayName, openDialog } = useCalm()
  const { selectDay } = useCalmDay()
  // The key on `DiaryTeaser` makes React mount a new one for each day, so no local state of one
  // day's teaser lives on under the next.
  return (
    <>
      <PageHead caption="PERSONAL DUZARUZ" title="我的日计划" line={`${displayName} · 把今天安排得刚刚好。`}>
        <div className="flex gap-2 max-sm:text-sm">
          <Button className="max-sm:px-3" onClick={() => openDialog({ type: 'journal', date: selectedDay })}>
            <NotebookPen size={18} aria-hidden />
            写日记
          </Button>
          <Button
            look={selectedDay === today ? 'text' : 'plain'}
            // Without a frame, its words end where the cards do. The button beside it stays in its place.
            className={`max-sm:px-3 ${selectedDay === today ? 'translate-x-3 sm:translate-x-4' : ''}`}
            onClick={() => selectDay(today)}
          >
            回到今天
          </Button>
        </div>
      </PageHead>
      <div className="grid grid-cols-1 gap-3 desk:grid-cols-2 desk:gap-4 lg:grid-cols-3 lg:gap-5">
        <DateCard />
        <Progress />
        <Quote />
      </div>
      <TaskPanel />
      <div className="grid grid-cols-1 gap-4 desk:grid-cols-2 lg:gap-5">
        <HabitPanel />
        <DiaryTeaser key={selectedDay} day={selectedDay} />
      </div>
      <Extras />
    </>
  )
}

/**
 * Steps are relative to the day on show, not to today: the number from `Stepper` is added to
 * `selectedDay`, and the result goes through `selectDay`. The polite live region lets screen
 * readers hear the new date after a step.
 */
function DateCard() {
  const { selectedDay, today } = useCalm()
  const { selectDay } = useCalmDay()
  // Both texts come from the same day and differ only in their options: the weekday alone, or the
  // long date. When the selected day is today, a fixed word replaces the weekday, while the date
  // stays beside it.
  const format = (options: Intl.DateTimeFormatOptions) => formatDateForLocale(dayAtNoon(selectedDay), options, 'zh-CN')
  return (
    <section aria-label="日期选择" className="grid desk:max-lg:col-span-2">
      <Stepper backLabel="前一天" nextLabel="后一天" onStep={days => selectDay(addDays(selectedDay, days))}>
        <p aria-live="polite" className="flex flex-wrap items-baseline justify-center gap-x-3 py-1">
          <span className="text-lg font-semibold">{selectedDay === today ? '今天' : format({ weekday: 'long' })}</span>
          <span className="text-sm text-soft tabular-nums">{format({ dateStyle: 'long' })}</span>
        </p>
      </Stepper>
    </section>
  )
}

/**
 * Counts the tasks of the selected day, whatever `TaskPanel` shows: neither the open inbox nor
 * hidden done tasks change these figures. With 2 of 5 tasks done, the bar gets 40 and the counters
 * show 2 and 3. A day without tasks gives the bar 0, as 0 / 0 would be NaN.
 */
function Progress() {
  const { selectedDay, tasksOfDay } = useCalm()
  const tasks = tasksOfDay(selectedDay)
  const done = tasks.filter(task => task.completed).length
  return (
    <section
      aria-label="今日进度"
      className="grid content-center rounded-lg bg-surface px-5 py-2 shadow-card desk:gap-1 desk:py-3"
    >
      <div className="flex items-baseline justify-between">
        <h2 className="font-semibold">今日进度</h2>
        <p className="text-sm text-soft tabular-nums">
          <b className="text-lg font-semibold text-ink">{done}</b> / {tasks.length} 已完成
        </p>
      </div>
      <div className="flex items-center gap-4">
        <ProgressBar className="grow" value={tasks.length ? (done / tasks.length) * 100 : 0} />
        <dl className="flex gap-3 text-sm text-soft tabular-nums">
          <Counter label="已完成" value={done} />
          <Counter label="未完成" value={tasks.length - done} />
        </dl>
      </div>
    </section>
  )
}

const Quote = () => (
  <figure className="grid grid-cols-[auto_1fr] content-center gap-x-3 rounded-lg bg-accent-well px-6 py-3 max-desk:hidden">
    <span aria-hidden className="row-span-2 font-wordmark text-4xl leading-none text-accent">
      “
    </span>
    <blockquote className="line-clamp-2 wrap-anywhere">{useCalm().quote}</blockquote>
    <figcaption className="text-sm text-soft">给自己的一句话</figcaption>
  </figure>
)

/**
 * The reversed row shows the number before its label, while the markup keeps `dt` ahead of `dd`,
 * the order that a description list needs.
 */
const Counter = ({ label, value }: { label: string; value: number }) => (
  <div className="flex flex-row-reverse items-baseline gap-1.5">
    <dt>{label}</dt>
    <dd className="font-semibold text-ink">{value}</dd>
  </div>
)

/**
 * The choice and the hiding of done tasks both live in `useCalm`, not here. The number at the
 * inbox choice is worked out from the waiting tasks in either view, so it also shows while the
 * day's list is open.
 */
function TaskPanel() {
  const { selectedDay, tasksOfDay, waitingTasks, isInboxOpen, setInboxOpen, hidesDone, setHidesDone } = useCalm()
  // This is the full list of the chosen view. Done tasks are filtered out only where it is handed
  // to `ShellTaskList`, so the same switch works for the day and for the inbox.
  const tasks = isInboxOpen ? inboxList(waitingTasks) : tasksOfDay(selectedDay)
  return (
    <section aria-label="待办" className="rounded-lg bg-surface px-5 py-3 shadow-card desk:py-5 lg:px-6">
      <div className="flex flex-wrap items-center justify-between">
        <ChoiceBar
          label="显示"
          choices={[
            { value: 'day', label: '日常待办' },
            {
              value: 'inbox',
              icon: <Inbox size={18} aria-hidden />,
              label: (
                <>
                  收件箱 <span className="text-sm tabular-nums">{openInboxCount(waitingTasks)}</span>
                </>
              ),
            },
          ]}
          value={isInboxOpen ? 'inbox' : 'day'}
          onChange={value => setInboxOpen(value === 'inbox')}
        />
        {/* On a narrow phone, the line has no room to spare. */}
        <Button look="text" className="-mr-3 px-3! text-sm max-sm:pl-0!" onClick={() => setHidesDone(!hidesDone)}>
          {hidesDone ? '显示已完成' : '隐藏已完成'}
        </Button>
      </div>
      <QuickAdd>
        <ShellTaskList tasks={hidesDone ? tasks.filter(task => !task.completed) : tasks} ofDay={!isInboxOpen} />
      </QuickAdd>
    </section>
  )
}

/** Stands around the list: the button below it opens the form with what is typed above. */
function QuickAdd({ children }: { children: ReactNode }) {
  const { selectedDay, isInboxOpen, openDialog } = useCalm()
  const { quickAddShellTask } = useCalmTasks()
  // One key serves both views, so a half-typed title stays in the field when the user changes
  // between the day and the inbox.
  const [title, setTitle] = useUnsentText('quickAdd')
  const add = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // `required` lets a title of blanks pass, so the trimmed text is checked again. "  Buy milk "
    // is added as "Buy milk". In the inbox the day is null, which leaves the task without a date.
    if (title.trim()) quickAddShellTask(title.trim(), isInboxOpen ? null : selectedDay)
    setTitle('')
  }
  // The lower button stands outside the form, so `required` does not hold it back and the dialog
  // may open with an empty title. The field is emptied only by `onSaved`: if the dialog is closed
  // without saving, the typed text is still there.
  return (
    <>
      <form
        onSubmit={add}
        className="my-2 flex items-center gap-1 rounded-md border border-edge pl-3 transition-colors focus-within:border-accent focus-within:outline-1 focus-within:outline-accent"
      >
        <Plus size={20} className="shrink-0 text-accent" aria-hidden />
        <input
          name="title"
          aria-label="快速添加待办"
          required
          maxLength={240}
          autoComplete="off"
          enterKeyHint="done"
          value={title}
          onChange={event => setTitle(event.target.value)}
          placeholder={isInboxOpen ? '先记下来，晚点再安排…' : '写下下一件要做的事…'}
          className="min-h-touch min-w-0 grow bg-transparent px-1 outline-none"
        />
        <Button type="submit" look={title.trim() ? 'primary' : 'text'} className="shrink-0 desk:m-1">
          添加
        </Button>
      </form>
      {children}
      <Button
        look="text"
        className="-ml-3 px-3! desk:mt-2"
        onClick={() => openDialog({ type: 'task', task: { title: title.trim() }, onSaved: () => setTitle('') })}
      >
        <CalendarPlus size={18} aria-hidden />
        设置日期、优先级和月度计划
      </Button>
    </>
  )
}

/**
 * The list follows the selected day, but the dialog for a new habit is opened without a day.
 */
function HabitPanel() {
  const { selectedDay, openDialog } = useCalm()
  return (
    <Panel
      caption="SMALL THINGS, OFTEN"
      title="自律养成"
      end={
        <IconButton label="添加习惯" className="-mt-1 -mr-2" onClick={() => openDialog({ type: 'habit' })}>
          <Plus size={20} />
        </IconButton>
      }
    >
      <ShellHabitList day={selectedDay} />
    </Panel>
  )
}

function Extras() {
  const { workingTasks, today, areExtrasOpen, setExtrasOpen } = useCalm()
  // Measured against the real today, so paging to another day changes neither this list nor its
  // count.
  const overdue = overdueList(workingTasks, today)
  // With 3 overdue tasks the closed button ends in " · 3 件待处理"; with none it has no ending at all,
  // rather than a zero.
  const count = overdue.length > 0 ? ` · ${overdue.length} 件待处理` : ''
  const turn = ({ currentTarget }: MouseEvent) => {
    // React would otherwise render after this handler, and the scroll would run before the panels
    // are in the page. `areExtrasOpen` keeps its value from before the click, even after the
    // flush, so a false below means that the panels have just been opened.
    flushSync(() => setExtrasOpen(!areExtrasOpen))
    // The button ends the page: what it opens would lie out of sight.
    if (!areExtrasOpen) currentTarget.scrollIntoView({ block: 'start' })
  }
  // Closed extras are unmounted, not merely hidden. The second column appears only together with
  // the overdue panel, so the timer has the full width when nothing is overdue.
  return (
    <>
      <Button look="text" className="scroll-mt-4 justify-self-center" aria-expanded={areExtrasOpen} onClick={turn}>
        {areExtrasOpen ? '收起额外内容' : `展开专注与逾期${count}`}
        <ChevronDown size={18} className={areExtrasOpen ? 'rotate-180' : ''} aria-hidden />
      </Button>
      {areExtrasOpen && (
        <div className={`grid grid-cols-1 items-start gap-4 ${overdue.length > 0 ? 'lg:grid-cols-2' : ''}`}>
          <FocusTimerPanel />
          {overdue.length > 0 && (
            <Panel
              title="还没完成的事"
              end={
                <span className="rounded-full bg-well px-2.5 py-0.5 text-sm text-soft tabular-nums">
                  {overdue.length} 件
                </span>
              }
            >
              <ShellTaskList tasks={overdue} canMove />
            </Panel>
          )}
        </div>
      )}
    </>
  )
}
