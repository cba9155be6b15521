/*
 * Draws one agenda item as a panel row, with its times, its marks and the actions that its state
 * allows. The state is worked out from the item and the current minute, and decides both the words
 * beside the times and the buttons at the end. The countdown to an item ahead sits in a component
 * of its own that watches the minute. Marking done, moving to the inbox, going to the task and
 * starting focus mode are handed to the classic context, while the context menu is opened through
 * the app context.
 */
import { BookMarked, FileText, Inbox, Repeat, Repeat2, Star, Target } from 'lucide-react'
import { type MouseEvent, memo, useMemo } from 'react'
import { useAppContext, useAppPart, useFeatureContext, useWatched } from '../../core'
import { isKeyTask } from '../../editing'
import { timeToMinutes } from '../../lib/civilDate'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { type AgendaItem, cardGround } from '../../views'
import { useClassic } from '../classicForm'
import { CompleteButton, PanelRow, RowButton } from '../panel/PanelRow'
import { type AgendaRowState, agendaRowActions, agendaRowState, endTimeOf } from './agendaSections'
import { ProjectChip } from './ProjectChip'

/** One item of today: when it is, how it stands with it, and what to do when it was left behind. */
export const AgendaRow = memo(function AgendaRow({ item }: { item: AgendaItem }) {
  const { t } = useTranslation()
  const { darkMode } = useAppContext()
  // The selector yields the state, not the minute: for an item at 10:00 it is 'ahead' at 09:10 and
  // still 'ahead' at 09:11.
  const state = useAppPart(app => agendaRowState(item, app.thisMinute))
  const { actions, places } = useClassic()
  // Moving to the inbox is offered only together with completing, and not for a series or an
  // imported item. A recurring item therefore gets its mark below and never the inbox button.
  const { complete, toInbox } = agendaRowActions(item, state)
  return (
    <PanelRow
      task={item}
      lead={
        <span
          className={`my-2 mr-2.5 ml-2 w-1 shrink-0 rounded-full ${state === 'inProgress' ? 'motion-safe:animate-pulse' : ''}`}
          style={cardGround(item, darkMode)}
        />
      }
      marks={<Marks item={item} />}
      facts={
        <>
          <span>
            <When item={item} state={state} />
          </span>
          <ProjectChip task={item} />
        </>
      }
      onOpen={() => places.goToTask(item)}
      {...useTaskMenu(item)}
    >
      {state === 'inProgress' && <FocusButton />}
      {complete && (
        <>
          {item.isRecurring === true && <RecurringMark />}
          {toInbox && (
            <RowButton label={t('common.toInbox')} onClick={() => actions.moveToInbox(item.id)}>
              <Inbox size={16} />
            </RowButton>
          )}
          <CompleteButton onClick={() => actions.toggleComplete(item.id)} />
        </>
      )}
    </PanelRow>
  )
})

/** Leaves nothing on the screen but what runs now. */
function FocusButton() {
  const { t } = useTranslation()
  const { focusModeAvailable } = useFeatureContext()
  const { places } = useClassic()
  return (
    focusModeAvailable && (
      <RowButton label={t('shortcuts.focusMode')} onClick={places.startFocus}>
        <Target size={16} />
      </RowButton>
    )
  )
}

/** Opens the menu of the timelines at the pointer. The tray window draws no menus. */
function useTaskMenu({ id, date, _agendaType }: AgendaItem) {
  // Both hooks stand before the early return, so that their order holds when the form changes.
  const { setTaskContextMenu, today } = useAppContext()
  const { form } = useClassic()
  if (form === 'tray') return {}
  // An empty object spreads nothing onto the row, so neither the marker attribute nor the handler
  // is set.
  return {
    'data-ctx-menu': '',
    // The default is prevented so that the browser's own menu doesn't open over this one.
    // Deadlines and all-day items get today as their date, whatever date they carry.
    onContextMenu(event: MouseEvent) {
      event.preventDefault()
      // What lasts past midnight is yesterday's.
      const dateStr = (_agendaType === 'scheduled' && date) || today
      setTaskContextMenu({ x: event.clientX, y: event.clientY, taskId: id, dateStr })
    },
  }
}

/**
 * States without an entry, 'ahead' and 'now', keep the colour of the text around them.
 */
const stateColors: Partial<Record<string, string>> = { inProgress: 'text-accent', overdue: 'text-gold' }

/**
 * All-day items and deadlines return before any clock time is read. A timed item whose state is
 * null, such as one completed after it began, shows its times alone.
 */
function When({ item, state }: { item: AgendaItem; state: AgendaRowState }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  const language = useLanguage()
  // Kept until the language changes, since building a formatter is costly. With numeric 'always'
  // the distance stays a number, where 'auto' could put words in its place.
  const format = useMemo(() => new Intl.RelativeTimeFormat(language, { numeric: 'always', style: 'short' }), [language])
  if (item._agendaType === 'allday') return t('task.allDay')
  if (item._agendaType === 'deadline') return t('goals.dueToday')
  // Functions rather than values, so that only the text of the present state is made.
  const texts = {
    ahead: () => <TimeLeft item={item} format={format} />,
    now: () => t('common.now'),
    inProgress: () => t('common.inProgress'),
    overdue: () => t('common.overdue'),
  }
  // An item at 23:00 that lasts 120 minutes gets 01:00 as its end. The no-break spaces hold the
  // dash to both times.
  return (
    <>
      {formatTime(item.startTime || '00:00')}
      {'\u00a0–\u00a0'}
      {formatTime(endTimeOf(item))}
      {state && (
        <>
          , <span className={`whitespace-nowrap ${stateColors[state] ?? ''}`}>{texts[state]()}</span>
        </>
      )}
    </>
  )
}

/** All of a row that is drawn anew with each minute. */
function TimeLeft({ item, format }: { item: AgendaItem; format: Intl.RelativeTimeFormat }) {
  // Start minus present, so that what lies ahead is positive: 10:30 seen at 10:15 is 630 - 615 =
  // 15 minutes.
  const minute = useWatched(useAppContext().minuteOfTexts)
  return format.format(timeToMinutes(item.startTime) - minute, 'minute')
}

/** Where an item comes from, and that it is one of the day's key tasks. */
function Marks({ item }: { item: AgendaItem }) {
  const { t } = useTranslation()
  // Only an ending .md is cut, so "Plans/May.md" becomes "Plans/May". Anything but a string
  // becomes empty, which hides the note mark.
  const notePath = typeof item.obsidianNotePath === 'string' ? item.obsidianNotePath.replace(/\.md$/, '') : ''
  // The order here is the order on the screen. Labels also serve as React keys, so two marks of a
  // row must not share one.
  const marks = [
    { isShown: item.isRecurring, Icon: Repeat, label: t('sched.recurring') },
    { isShown: item.importSource === 'obsidian', Icon: BookMarked, label: t('app.fromObsidian') },
    { isShown: item.obsidianRecurrence, Icon: Repeat2, label: t('app.obsidianRecurrenceHint') },
    { isShown: notePath, Icon: FileText, label: t('task.obsidianNoteSource', { note: notePath }) },
    { isShown: isKeyTask(item), Icon: Star, label: t('task.keyTasks'), className: 'fill-current text-gold' },
  ]
  // The flags can be strings or undefined; Boolean makes them a plain false, which React skips.
  return marks.map(
    ({ isShown, Icon, label, className = 'text-soft' }) =>
      Boolean(isShown) && (
        <span key={label} role="img" aria-label={label} title={label} className="mr-1.5">
          <Icon size={14} className={`inline align-[-0.125em] ${className}`} />
        </span>
      ),
  )
}

/** In place of a way to the inbox: a series stays where it is. */
export function RecurringMark() {
  // The icon has no text, so the wrapping span carries the name for screen readers as well as the
  // tooltip.
  const label = useTranslation().t('sched.recurring')
  return (
    <span role="img" aria-label={label} title={label} className="grid size-7 place-items-center opacity-50">
      <Repeat size={16} />
    </span>
  )
}
