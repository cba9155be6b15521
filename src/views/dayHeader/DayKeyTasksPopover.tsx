/*
 * Shows a star with the number of a day's key tasks, and on a press a list of them. The outer
 * component filters the day's tasks and draws nothing when none is left; the button holds the open
 * state; the list exists only while open and places itself under the button. Choosing a task
 * closes the list, goes to the day and, for a task with a time, scrolls to its hour.
 */
import { Star } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { useAppContext } from '../../core'
import { isKeyTask } from '../../editing'
import { defaultTaskColor } from '../../lib/taskColors'
import { plainTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { useLightDismiss } from '../../ui/useLightDismiss'
import { useTranslation } from '../../ui/useTranslation'

/** More are allowed, and said to be many. */
const guideline = 3
/** Until the view stands at the date. */
const scrollDelayMs = 150

interface DayKeyTasksProps {
  dateStr: string
  size: number
}

/** How many tasks matter most on a day, and which. */
export function DayKeyTasksPopover({ dateStr, size }: DayKeyTasksProps) {
  const keyTasks = useAppContext().getTasksForDate(dateStr).filter(isKeyTask)
  // The key gives each date a button of its own, so a list left open is not carried over when the
  // same header comes to show another day.
  return keyTasks.length > 0 && <KeyTasksButton key={dateStr} dateStr={dateStr} size={size} keyTasks={keyTasks} />
}

function KeyTasksButton({ dateStr, size, keyTasks }: DayKeyTasksProps & { keyTasks: Task[] }) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  const frame = useRef<HTMLSpanElement>(null)
  const close = () => setOpen(false)
  useLightDismiss(frame, isOpen, close)
  return (
    <span ref={frame} className="flex">
      <button
        type="button"
        title={t('task.keyTasks')}
        aria-label={`${t('task.keyTasks')}${t('common.colon')}${keyTasks.length}`}
        aria-expanded={isOpen}
        data-day-key-tasks={dateStr}
        onClick={event => {
          // Keeps the press from reaching click handlers of the elements around the button.
          event.stopPropagation()
          setOpen(!isOpen)
        }}
        className="relative inline-flex items-center gap-0.5 after:absolute after:-inset-2"
      >
        <Star size={size} className="fill-current" />
        <span className="text-xs/3.5 font-semibold">{keyTasks.length}</span>
      </button>
      {isOpen && <KeyTaskList tasks={keyTasks} dateStr={dateStr} button={frame.current} close={close} />}
    </span>
  )
}

interface KeyTaskListProps {
  tasks: Task[]
  dateStr: string
  button: HTMLElement | null
  close(): void
}

function KeyTaskList({ tasks, dateStr, button, close }: KeyTaskListProps) {
  const { t } = useTranslation()
  const { goToDate, scrollToHour, formatTime } = useAppContext()
  const list = useRef<HTMLDivElement>(null)
  // A layout effect runs before the browser paints, so the list is never seen at a place it then
  // jumps away from.
  useLayoutEffect(() => {
    // In the top layer, where there is one: a list that is painted whole would take a fixed box along.
    list.current?.showPopover?.()
    // This has to follow showPopover: a closed popover is not laid out, its offsetWidth would be
    // 0, and the list would start at the button's middle.
    if (list.current && button) placeBelow(list.current, button.getBoundingClientRect())
  }, [button])

  // An all-day task gives null even if it carries a start time, so its row shows no time and
  // choosing it doesn't scroll.
  const startOf = (task: Task) => (task.isAllDay ? null : task.startTime)
  function show(task: Task) {
    const startTime = startOf(task)
    close()
    goToDate(dateStr)
    if (startTime) setTimeout(() => scrollToHour(startTime), scrollDelayMs)
  }

  return (
    <div
      ref={list}
      popover="manual"
      className="fixed inset-auto z-popover max-w-75 min-w-55 animate-appear rounded-lg border bg-surface p-1 text-left text-base font-normal text-ink shadow-float"
    >
      <p className="px-3 py-1.5 text-sm font-semibold text-soft">{t('task.keyTasks')}</p>
      {tasks.map(task => {
        const startTime = startOf(task)
        return (
          <button
            key={task.id}
            type="button"
            onClick={event => {
              event.stopPropagation()
              show(task)
            }}
            className="flex min-h-touch w-full items-center gap-2 rounded-md px-3 text-left -outline-offset-2 hover:bg-well"
          >
            <span className={`size-2 shrink-0 rounded-full ${task.color || defaultTaskColor}`} />
            <span className={`grow truncate ${task.completed ? 'line-through opacity-60' : ''}`}>
              {plainTitle(task.title)}
            </span>
            {startTime && <span className="text-sm text-soft">{formatTime(startTime)}</span>}
          </button>
        )
      })}
      {tasks.length > guideline && (
        <p className="px-3 py-1.5 text-sm text-soft">{t('task.keyTasksOverGuideline', { count: guideline })}</p>
      )}
    </div>
  )
}

/** Centred under the button, as far as the window's edges allow. */
function placeBelow(list: HTMLElement, button: DOMRect) {
  const margin = 8
  // A button at 300 that is 40 wide and a list of 220 give 300 + 20 - 110 = 210. In a window of
  // 375 the rightmost place is 375 - 220 - 8 = 147, so the list goes to 147. Where the list is
  // wider than the window allows, the left margin wins.
  const centred = button.left + button.width / 2 - list.offsetWidth / 2
  const rightmost = window.innerWidth - list.offsetWidth - margin
  list.style.left = `${Math.max(margin, Math.min(centred, rightmost))}px`
  list.style.top = `${button.bottom + 4}px`
}
