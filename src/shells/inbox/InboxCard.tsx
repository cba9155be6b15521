/*
 * Draws an inbox task as a movable card, with its title and facts on the left and its actions on
 * the right. The outer component adds dragging and, on any form but the desktop, the swipe; the
 * inner one draws the card and is the same in both cases. Open notes and an open deadline picker
 * are kept in the app context as the id of one task, so at most one card shows each of them at a
 * time.
 */
import { Archive, CalendarClock, Flag, Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { DeadlinePicker } from '../../editing'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import type { Task } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import {
  CardActionButton,
  CardButton,
  CardNotes,
  CardTitle,
  CompletionBox,
  cardGround,
  ExampleBadge,
  useMovableCard,
  useNotesAction,
} from '../../views'
import { ProjectChip } from '../agenda/ProjectChip'
import { useShell } from '../shellForm'
import { InboxSwipe } from './InboxSwipe'
import { PriorityButton } from './PriorityButton'

/** A task of the inbox. A mouse drags it to its hour; a finger slides it aside to schedule or to edit it. */
export function InboxCard({ task }: { task: Task }) {
  const { today } = useAppContext()
  const { form } = useShell()
  // Made once and then placed either directly or inside the swipe wrapper, so the two forms cannot
  // drift apart.
  const card = <Card task={task} />
  return (
    <li>
      <div {...useMovableCard(task, today, 'inbox')}>
        {form === 'desktop' ? card : <InboxSwipe task={task}>{card}</InboxSwipe>}
      </div>
    </li>
  )
}

/**
 * Hides its edit button from coarse pointers, which reach editing through the swipe. The archive
 * button appears only once the task is completed.
 */
function Card({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { darkMode, expandedNotesTaskId, archiveInboxTask, openMobileEditTask } = useAppContext()
  const { form } = useShell()
  const { id, completed, isExample } = task
  // A phone shows the notes in a sheet.
  const showsNotes = form !== 'phone' && expandedNotesTaskId === id
  // A completed card is faded, except while its notes are open on it, so that they stay readable.
  // On a phone `showsNotes` is always false, and a completed card therefore stays faded there.
  return (
    <div
      data-notes-area
      className={`relative rounded-md px-2.5 py-2 text-sm/5 text-white ${isExample ? 'border-2 border-dashed border-white/80' : ''} ${completed && !showsNotes ? 'opacity-50' : ''}`}
      style={cardGround(task, darkMode)}
    >
      {isExample && <ExampleBadge />}
      <div className="flex gap-2">
        <span className="flex h-5 items-center">
          <CompletionBox task={task} />
        </span>
        <div className="min-w-0 grow wrap-anywhere">
          <CardTitle task={task} isWrapped hint={form === 'desktop' ? t('task.doubleClickToEdit') : undefined} />
          <Facts task={task} />
        </div>
        <div className="flex shrink-0 flex-col items-end gap-1 pointer-coarse:gap-5">
          <Buttons>
            <CardActionButton {...useNotesAction(task)} />
            <DeadlineButton task={task} />
            {/* A finger slides the card aside for this. */}
            <CardButton
              label={t('common.edit')}
              className="pointer-coarse:hidden"
              onClick={() => openMobileEditTask(task, true)}
            >
              <Pencil size={14} />
            </CardButton>
          </Buttons>
          <Buttons>
            {completed && (
              <CardButton
                label={t(form === 'phone' ? 'common.archived' : 'task.archiveTask')}
                onClick={() => archiveInboxTask(id)}
              >
                <Archive size={14} />
              </CardButton>
            )}
            <PriorityButton task={task} />
          </Buttons>
        </div>
      </div>
      {showsNotes && (
        <div className="mt-2">
          <CardNotes task={task} />
        </div>
      )}
    </div>
  )
}

/**
 * Touch gets wider gaps, which leaves room around the small buttons for a finger.
 */
const Buttons = ({ children }: { children: ReactNode }) => (
  <div className="flex gap-1.5 pointer-coarse:gap-3">{children}</div>
)

/**
 * A task without a duration is shown with 0 minutes. The deadline is worded relative to the
 * current time, so its label can change as the clock moves on, and it is left out when there is no
 * label.
 */
function Facts({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { currentTime } = useAppContext()
  const language = useLanguage()
  const deadline = formatRelativeDayLabel(task.deadline, language, currentTime)
  return (
    <div className="flex flex-wrap items-center gap-x-2.5 gap-y-0.5 pt-0.5 text-xs/4">
      <span>{t('common.minutesShort', { count: task.duration ?? 0 })}</span>
      {deadline && (
        <span className="flex items-center gap-1">
          <Flag size={12} />
          {deadline}
        </span>
      )}
      <ProjectChip task={task} isOnCard />
    </div>
  )
}

/**
 * The button is pale until the task has a deadline, and its hint then names the date.
 */
function DeadlineButton({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { currentTime, showDeadlinePicker, setShowDeadlinePicker } = useAppContext()
  const language = useLanguage()
  const date = formatRelativeDayLabel(task.deadline, language, currentTime)
  // The context holds the id of the task whose picker is open. Opening one here replaces the id
  // and so closes the picker of another card; a second press stores null and closes this one.
  const isOpen = showDeadlinePicker === task.id
  return (
    <span className="deadline-picker-container">
      <CardActionButton
        Icon={CalendarClock}
        label={t('sched.deadline')}
        hint={date ? t('task.deadlineWithDate', { date }) : t('task.setDeadline')}
        isPale={!date}
        onSelect={() => setShowDeadlinePicker(isOpen ? null : task.id)}
      />
      {isOpen && (
        <DeadlinePicker
          portal
          taskId={task.id}
          currentDeadline={task.deadline}
          onClose={() => setShowDeadlinePicker(null)}
        />
      )}
    </span>
  )
}
