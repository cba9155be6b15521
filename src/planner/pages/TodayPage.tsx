/*
 * Draws the plan of the selected day: date card, progress, tasks, habits, diary teaser and the
 * extras that fold out. The sections declared here read the shared shell state themselves instead
 * of taking props from the page, so a step in the date card changes what the others show. Writes
 * go through the shell's hooks or begin in a dialog. The diary teaser is keyed by the day, so
 * React mounts it anew, with fresh state, when the day changes. The extras stand apart: they
 * measure overdue tasks against `today`, not against the selected day.
 */
import { CalendarPlus, ChevronLeft, ChevronRight, Inbox, NotebookPen, Plus } from 'lucide-react'
import { type FormEvent, useEffect, useRef } from 'react'
import { reportBusy, useAppContext } from '../../core'
import { addDays, dayAtNoon } from '../../lib/civilDate'
import { formatDateForLocale } from '../../lib/localeText'
import { Button } from '../../ui/Button'
import { IconButton } from '../../ui/IconButton'
import { ChoiceBar } from '../ChoiceBar'
import { DiaryTeaser } from '../DiaryTeaser'
import { inboxList, openInboxCount, overdueList } from '../dayLists'
import { FocusTimerPanel } from '../FocusTimerPanel'
import { PageHead } from '../PageHead'
import { Panel } from '../Panel'
import { ProgressBar } from '../ProgressBar'
import { ShellHabitList } from '../ShellHabitList'
import { ShellTaskList } from '../ShellTaskList'
import { useShell } from '../useShell'
import { useShellDay } from '../useShellDay'
import { useShellTasks } from '../useShellTasks'

/** One day in one view: any day, although it is called today's. */
export function TodayPage() {
  const { selectedDay, today, displayName, openDialog } = useShell()
  const { selectDay } = useShellDay()
  return (
    <>
      <PageHead caption="PERSONAL DUZARUZ" title="我的日计划" line={`${displayName} · 把今天安排得刚刚好。`}>
        <Button onClick={() => openDialog({ type: 'journal', date: selectedDay })}>
          <NotebookPen size={18} aria-hidden />
          写日记
        </Button>
        <Button look="text" onClick={() => selectDay(today)}>
          回到今天
        </Button>
      </PageHead>
      <DateCard />
      <Overview />
      <TaskPanel />
      <div className="grid grid-cols-1 gap-5 desk:grid-cols-2 lg:gap-6">
        <HabitPanel />
        <DiaryTeaser key={selectedDay} day={selectedDay} />
      </div>
      <Extras />
    </>
  )
}

/**
 * Steps from the selected day, not from today, so repeated clicks walk on through the calendar.
 * The upper line says 今天 only when the two days are equal, else it names the weekday; the full
 * date below is there in both cases.
 */
function DateCard() {
  const { selectedDay, today } = useShell()
  const { selectDay } = useShellDay()
  // Both lines of the card are formatted here with different options. The day is turned into its
  // noon first, which keeps the moment well away from the midnights where a shift of an hour could
  // show a neighbouring date.
  const format = (options: Intl.DateTimeFormatOptions) => formatDateForLocale(dayAtNoon(selectedDay), options, 'zh-CN')
  return (
    <section
      aria-label="日期选择"
      className="flex items-center justify-between rounded-lg bg-surface p-2 text-center shadow-card"
    >
      <IconButton label="前一天" onClick={() => selectDay(addDays(selectedDay, -1))}>
        <ChevronLeft size={22} />
      </IconButton>
      <p className="leading-normal">
        <span className="block text-lg font-semibold">
          {selectedDay === today ? '今天' : format({ weekday: 'long' })}
        </span>
        <span className="text-sm text-soft tabular-nums">{format({ dateStyle: 'long' })}</span>
      </p>
      <IconButton label="后一天" onClick={() => selectDay(addDays(selectedDay, 1))}>
        <ChevronRight size={22} />
      </IconButton>
    </section>
  )
}

/**
 * All figures come from one filtered list, so they agree with each other: with 4 tasks of which 3
 * are completed, the bar gets 75 and the counters show 3 and 1. A day without tasks gets 0 for the
 * bar, since 0 / 0 would give NaN. Completed tasks count here even while the task panel hides
 * them.
 */
function Overview() {
  const { selectedDay, tasksOfDay, profile } = useShell()
  const tasks = tasksOfDay(selectedDay)
  const done = tasks.filter(task => task.completed).length
  return (
    <div className="grid grid-cols-1 gap-5 desk:grid-cols-[3fr_2fr] lg:gap-6">
      <section aria-label="今日进度" className="rounded-lg bg-surface p-5 shadow-card lg:p-6">
        <div className="flex items-baseline justify-between">
          <h2 className="font-semibold">今日进度</h2>
          <p className="text-sm text-soft tabular-nums">
            <b className="text-xl font-semibold text-ink">{done}</b> / {tasks.length} 已完成
          </p>
        </div>
        <ProgressBar className="mt-3" value={tasks.length ? (done / tasks.length) * 100 : 0} />
        <dl className="mt-4 flex gap-8 text-sm text-soft tabular-nums">
          <Counter label="已完成" value={done} />
          <Counter label="未完成" value={tasks.length - done} />
        </dl>
      </section>
      <figure className="flex flex-col justify-center rounded-lg bg-accent-well p-6 max-desk:hidden">
        <span aria-hidden className="h-6 font-wordmark text-4xl leading-none text-accent">
          “
        </span>
        <blockquote className="line-clamp-3 text-lg leading-normal wrap-anywhere">
          {profile.quote || '慢一点，也是在往前。'}
        </blockquote>
        <figcaption className="mt-2 text-sm text-soft">给自己的一句话</figcaption>
      </figure>
    </div>
  )
}

/**
 * The term comes before its value in the markup, as a description list needs it, while the
 * reversed row shows the number in front of the label.
 */
const Counter = ({ label, value }: { label: string; value: number }) => (
  <div className="flex flex-row-reverse items-baseline gap-1.5">
    <dt>{label}</dt>
    <dd className="font-semibold text-ink">{value}</dd>
  </div>
)

function TaskPanel() {
  const { unscheduledTasks } = useAppContext()
  const { selectedDay, tasksOfDay, isInboxOpen, setInboxOpen, hidesDone, setHidesDone, openDialog } = useShell()
  // The inbox switch chooses the source of the rows, and only after that does the `hidesDone`
  // filter apply, so hiding completed tasks works the same for both lists. The number beside the
  // inbox label is counted from the unscheduled tasks, whichever list is open.
  const tasks = isInboxOpen ? inboxList(unscheduledTasks) : tasksOfDay(selectedDay)
  return (
    <section aria-label="待办" className="rounded-lg bg-surface p-5 shadow-card lg:p-6">
      <div className="flex flex-wrap items-center justify-between gap-2">
        <ChoiceBar
          label="显示"
          choices={[
            { value: 'day', label: '日常待办' },
            {
              value: 'inbox',
              icon: <Inbox size={18} aria-hidden />,
              label: (
                <>
                  收件箱 <span className="text-sm tabular-nums">{openInboxCount(unscheduledTasks)}</span>
                </>
              ),
            },
          ]}
          value={isInboxOpen ? 'inbox' : 'day'}
          onChange={value => setInboxOpen(value === 'inbox')}
        />
        <Button look="text" className="-mr-3 px-3!" onClick={() => setHidesDone(!hidesDone)}>
          {hidesDone ? '显示已完成' : '隐藏已完成'}
        </Button>
      </div>
      <QuickAdd />
      <ShellTaskList tasks={hidesDone ? tasks.filter(task => !task.completed) : tasks} />
      <Button look="text" className="mt-2 -ml-3 px-3!" onClick={() => openDialog({ type: 'task' })}>
        <CalendarPlus size={18} aria-hidden />
        设置日期、优先级和月度计划
      </Button>
    </section>
  )
}

/**
 * The input is uncontrolled: its text lives in the DOM, so typing doesn't draw the component
 * again. That is why the text is read through a ref and through FormData, and cleared by resetting
 * the form.
 */
function QuickAdd() {
  const { selectedDay, isInboxOpen } = useShell()
  const { quickAddShellTask } = useShellTasks()
  const field = useRef<HTMLInputElement>(null)
  // The callback looks at the field at the moment it is called, so registering it once on mount is
  // enough. Spaces alone don't count as busy, and the optional chaining covers a field that is no
  // longer there. What `reportBusy` returns serves as the effect's cleanup.
  useEffect(() => reportBusy(() => Boolean(field.current?.value.trim())), [])
  const add = (event: FormEvent<HTMLFormElement>) => {
    // Without this the browser would submit the form itself and load the page again.
    event.preventDefault()
    const title = String(new FormData(event.currentTarget).get('title')).trim()
    // `required` accepts a title made only of spaces, which is empty after the trim and has to be
    // stopped here.
    if (!title) return
    // The new task goes where the user is looking: null sends it to the inbox, otherwise it gets
    // the selected day, which need not be today.
    quickAddShellTask(title, isInboxOpen ? null : selectedDay)
    event.currentTarget.reset()
  }
  return (
    <form
      onSubmit={add}
      className="my-4 flex items-center gap-1 rounded-md border border-edge pl-3 transition-colors focus-within:border-accent focus-within:outline-1 focus-within:outline-accent"
    >
      <Plus size={20} className="shrink-0 text-accent" aria-hidden />
      <input
        ref={field}
        name="title"
        aria-label="快速添加待办"
        required
        maxLength={240}
        autoComplete="off"
        enterKeyHint="done"
        placeholder={isInboxOpen ? '先记下来，晚点再安排…' : '写下下一件要做的事…'}
        className="min-h-touch min-w-0 grow bg-transparent px-1 outline-none"
      />
      <Button type="submit" look="primary" className="m-1 shrink-0">
        添加
      </Button>
    </form>
  )
}

function HabitPanel() {
  const { selectedDay, openDialog } = useShell()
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

/**
 * The panels are mounted only while the section is open. Without overdue tasks the second panel is
 * left out and the grid keeps one column, so the timer doesn't stand beside an empty half.
 */
function Extras() {
  const { workingTasks, today, areExtrasOpen, setExtrasOpen } = useShell()
  const overdue = overdueList(workingTasks, today)
  // Appears only in the label of the closed section: with 3 overdue tasks the button reads 展开专注与逾期
  // · 3 件待处理, with none the addition is empty.
  const count = overdue.length > 0 ? ` · ${overdue.length} 件待处理` : ''
  return (
    <>
      <Button
        look="text"
        className="justify-self-center"
        aria-expanded={areExtrasOpen}
        onClick={() => setExtrasOpen(!areExtrasOpen)}
      >
        {areExtrasOpen ? '收起额外内容' : `展开专注与逾期${count}`}
      </Button>
      {areExtrasOpen && (
        <div className={`grid grid-cols-1 items-start gap-5 lg:gap-6 ${overdue.length > 0 ? 'lg:grid-cols-2' : ''}`}>
          <FocusTimerPanel />
          {overdue.length > 0 && (
            <Panel
              title="还没完成的事"
              end={<span className="text-sm text-soft tabular-nums">{overdue.length} 件</span>}
            >
              <ShellTaskList tasks={overdue} canMove />
            </Panel>
          )}
        </div>
      )}
    </>
  )
}
