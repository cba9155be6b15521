/*
 * Shows the undone items of earlier days under a header that folds, with the buttons that suit
 * each item. The panel rules pick the rows and what may be done with a row; the actions come from
 * the classic context and their results return as a new list from the app context. Between the
 * two, the list passes through a hook that may hold back changes, and drawing stops at a reach.
 * The rows are split into memoised parts that take small props, so a changed title needn't redraw
 * the buttons around it.
 */
import {
  ArrowRightToLine,
  ChevronDown,
  Circle,
  CircleCheck,
  Clock,
  Flag,
  Inbox,
  Trash2,
  TriangleAlert,
} from 'lucide-react'
import { memo, useRef } from 'react'
import { useAppContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import type { OverdueItem, Task, TaskId } from '../../tasks'
import { IconButton } from '../../ui/IconButton'
import { useLanguage } from '../../ui/useLanguage'
import { useReach } from '../../ui/useReach'
import { useTranslation } from '../../ui/useTranslation'
import { RecurringMark } from '../agenda/AgendaRow'
import { useClassic } from '../classicForm'
import { CompleteButton, PanelRow, RowButton } from './PanelRow'
import { overdueRowActions, overdueRows } from './panelRules'
import { useChangesInTurn } from './useChangesInTurn'

/** What earlier days have left undone. It can be folded away. */
export function OverdueTasks() {
  const { t } = useTranslation()
  const { getOverdueTasks, today, minimizedSections, setMinimizedSections } = useAppContext()
  const items = overdueRows(getOverdueTasks(), dayAtNoon(today))
  // The stored flag says folded, the opposite of this, so a section without a flag is open. That
  // is also why the press stores the present value: open now means folded next.
  const isOpen = !minimizedSections.overdue
  // With nothing overdue the header goes too, while the folded state stays in the context for the
  // next time.
  if (items.length === 0) return null
  return (
    <section className="not-last:border-b not-last:pb-3">
      <button
        type="button"
        aria-expanded={isOpen}
        onClick={() => setMinimizedSections(sections => ({ ...sections, overdue: isOpen }))}
        className="flex min-h-9 w-full items-center gap-2 rounded-md px-2.5 text-sm font-semibold text-gold hover:bg-well pointer-coarse:min-h-touch"
      >
        <TriangleAlert size={16} />
        {t('common.overdue')}
        <span className="rounded-full bg-gold/15 px-2 text-xs/5">{items.length}</span>
        <ChevronDown size={16} className={`ml-auto transition-transform ${isOpen ? 'rotate-180' : ''}`} />
      </button>
      {isOpen && <OverdueRows items={items} />}
    </section>
  )
}

function OverdueRows({ items }: { items: OverdueItem[] }) {
  // Limits how many rows are drawn, not how many there are: the header counts the full list.
  const reach = useReach(items.length)
  const list = useRef<HTMLUListElement>(null)
  // What is drawn comes from here and not straight from the items, so a row may for a moment lag
  // behind the context. The hook is given the list element as well, which is why the ref must stay
  // on the ul.
  const rows = useChangesInTurn(items, list)
  // Not a grid: with each change of a row, that takes twice as long to lay out.
  return (
    <ul ref={list} className="flex flex-col gap-1.5">
      {rows.slice(0, reach).map(item => (
        <OverdueRow key={item.id} item={item} />
      ))}
    </ul>
  )
}

/**
 * Compares by the item's identity: a row is skipped as long as its item is the same object, so an
 * item must be replaced, not changed in place, to be seen.
 */
const OverdueRow = memo(({ item }: { item: OverdueItem }) => {
  const { places } = useClassic()
  // Decides whether the row itself can be pressed, and is spread over the buttons as separate
  // props. Passing the object whole would defeat their memo, if the rules build a new one each
  // time.
  const can = overdueRowActions(item)
  // One item can have a date and a deadline. This picks the one it is overdue by: a missed
  // deadline shows a flag and the deadline's day, anything else a clock and the day it was planned
  // for.
  const isDeadline = item._overdueType === 'deadline'
  return (
    <PanelRow
      task={item}
      lead={<Tick id={item.id} isDone={Boolean(item.completed)} />}
      facts={<Since date={isDeadline ? item.deadline : item.date} isDeadline={isDeadline} />}
      onOpen={can.open ? () => places.goToTask(item) : undefined}
    >
      <Buttons id={item.id} isRecurring={item.isRecurring === true} {...can} />
    </PanelRow>
  )
})

// A sync can change the titles of many rows at once. What stands around these is drawn only when it changes itself.

const Tick = memo(({ id, isDone }: { id: TaskId; isDone: boolean }) => {
  // Takes just an id and a boolean, which compare equal when only the title changes. The same
  // press marks done and undone.
  const { t } = useTranslation()
  const { actions } = useClassic()
  return (
    <IconButton
      label={t(isDone ? 'sched.markIncomplete' : 'sched.markComplete')}
      className="h-9! w-9! pointer-coarse:h-touch! pointer-coarse:-mb-2 pointer-coarse:-mt-1"
      onClick={() => actions.toggleComplete(id)}
    >
      {isDone ? <CircleCheck size={18} className="text-green" /> : <Circle size={18} />}
    </IconButton>
  )
})

const Since = memo(({ date, isDeadline }: { date: Task['date']; isDeadline: boolean }) => {
  const { t } = useTranslation()
  const { today } = useAppContext()
  // The day is given relative to today, so this reads the context itself: at midnight the label
  // changes even though its props don't.
  const label = formatRelativeDayLabel(date, useLanguage(), dayAtNoon(today))
  const Icon = isDeadline ? Flag : Clock
  return (
    <span className="flex items-center gap-1.5">
      <Icon size={12} className="shrink-0" />
      {isDeadline ? `${t('task.deadline')}${t('common.colon')}${label}` : label}
    </span>
  )
})

/**
 * Takes its flags from the rules' return type, so the two can't drift apart when one is renamed.
 */
interface ButtonsProps extends ReturnType<typeof overdueRowActions> {
  id: TaskId
  isRecurring: boolean
}

/**
 * A recurring item gets a mark and a second way to complete it. The inbox button serves two cases:
 * an item that may move is moved, and one that may only lose its deadline has that cleared. If
 * both are allowed, the move wins. Deleting is offered on every row.
 */
const Buttons = memo(({ id, isRecurring, postpone, toInbox, clearDeadline }: ButtonsProps) => {
  const { t } = useTranslation()
  const { actions } = useClassic()
  return (
    <>
      {postpone && (
        <RowButton label={t('common.postpone')} data-overdue-postpone={id} onClick={() => actions.postponeTask(id)}>
          <ArrowRightToLine size={16} />
        </RowButton>
      )}
      {isRecurring && (
        <>
          <RecurringMark />
          <CompleteButton onClick={() => actions.toggleComplete(id)} />
        </>
      )}
      {(toInbox || clearDeadline) && (
        <RowButton
          label={t('common.toInbox')}
          onClick={() => (toInbox ? actions.moveToInbox(id) : actions.clearDeadline(id))}
        >
          <Inbox size={16} />
        </RowButton>
      )}
      <RowButton label={t('task.moveToRecycleBin')} onClick={() => actions.moveToRecycleBin(id)}>
        <Trash2 size={16} />
      </RowButton>
    </>
  )
})
