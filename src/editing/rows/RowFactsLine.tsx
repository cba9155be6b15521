/*
 * Gathers the small facts and buttons of a task into one wrapping line. RowFactsLine works out the
 * texts first and then draws only what has something to show; events get no buttons for history,
 * key task, notes or deadline. Notes and deadline have their own components below, since each
 * opens something: NotesButton keeps that state itself, RowDeadline gets it from DeadlineButton.
 */
import { BookOpen, Flag, Link, ListChecks, NotebookPen, Repeat } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useAppContext, useFeatureContext } from '../../core'
import { dayAtNoon } from '../../lib/civilDate'
import { monthAndDay } from '../../lib/dateLabels'
import { extractTags, titleWikiLinks } from '../../lib/titleText'
import { hasNotesContent, type Task, titleOnlyWikiLink } from '../../tasks'
import { OutsideLink } from '../../ui/OutsideLink'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { DeadlineButton } from '../pickers/DeadlineButton'
import { KeyTaskStar } from './KeyTaskStar'
import { PlanHistoryButton } from './PlanHistoryButton'
import { RowNotesDialog } from './RowNotesDialog'
import { type RowFacts, webAddressOf } from './rowFacts'
import { smallButton } from './smallButton'

interface RowFactsLineProps {
  task: Task
  facts: RowFacts
  /** What was really done. */
  doBadge: ReactNode
  /**
   * Only lets the button be drawn; PlanHistoryButton still returns nothing for a task without a
   * history.
   */
  showsHistory: boolean
  /**
   * The deadline button is for inbox tasks that aren't completed.
   */
  isInbox: boolean
  /**
   * Tints the project's label alone: thinly for its ground, more in dark mode than in light, and
   * mixed with the ink colour for its text.
   */
  color: string
  /**
   * Shown in gold at the front of the line. It is independent of facts.isOverdue, which turns the
   * time red.
   */
  overdueDate: string | null | undefined
  showProject?: boolean
}

/** What there is to know of a task, and to do with it, below its title. */
export function RowFactsLine(props: RowFactsLineProps) {
  const { task, facts, doBadge, showsHistory, isInbox, color, overdueDate, showProject } = props
  const { t } = useTranslation()
  const language = useLanguage()
  const { formatTime, today } = useAppContext()
  const { goalsProjectsEnabled, projects, isVisibleForUser } = useFeatureContext()

  // Empty for a missing duration and for 0, so that the filter below can drop it.
  const duration = task.duration ? t('common.durationMinutes', { minutes: task.duration }) : ''
  // All-day wins over a start time and a duration. Otherwise either may be missing, and the dot
  // appears only between two that are there.
  const time = task.isAllDay ? t('task.allDay') : [formatTime(task.startTime), duration].filter(Boolean).join(' · ')
  // An event without a time gets no line at all, even if it has tags or an address. The return
  // stands after all the hooks, whose order must not change between renders.
  if (facts.isEvent && !time) return null
  const address = webAddressOf(task)
  const tags = extractTags(task.title).map(tag => `#${tag}`)
  // Ends up falsy when the project isn't asked for, the feature is off, or no visible project has
  // the task's id; the label is then left out.
  const project =
    showProject &&
    goalsProjectsEnabled &&
    projects.find(other => other.id === task.projectId && isVisibleForUser(other))

  return (
    <p className="flex flex-wrap items-center gap-x-2.5 gap-y-0.5 text-sm text-soft">
      {overdueDate && (
        <span className="text-gold">{monthAndDay(overdueDate, 'short', language, dayAtNoon(today))}</span>
      )}
      {facts.isRunning && (
        <span title={t('sched.happeningNow')} className="flex items-center gap-1 font-semibold text-red uppercase">
          <span className="size-2 rounded-full bg-current motion-safe:animate-pulse" />
          {t('sched.nowLabel')}
        </span>
      )}
      {time && <span className={facts.isOverdue ? 'text-red' : ''}>{time}</span>}
      {task.isRecurring === true && <Repeat size={12} />}
      {!facts.isEvent && (
        <>
          {doBadge}
          {showsHistory && <PlanHistoryButton task={task} size={14} />}
          <KeyTaskStar task={task} size={14} accent />
          <NotesButton task={task} />
          {isInbox && !task.completed && <RowDeadline task={task} />}
        </>
      )}
      {address && (
        <OutsideLink href={address}>
          <Link size={14} />
        </OutsideLink>
      )}
      {tags.length > 0 && (
        <span title={tags.join(' ')} className={`max-w-fit grow basis-20 pr-0.5 italic ${cutOff}`}>
          {tags.join(' ')}
        </span>
      )}
      {project && (
        <span
          className={`ml-auto max-w-48 rounded-full px-2 ${cutOff}`}
          style={{
            backgroundColor: `light-dark(color-mix(in srgb, ${color} 12%, transparent), color-mix(in srgb, ${color} 22%, transparent))`,
            color: `color-mix(in oklab, ${color} 45%, var(--color-ink))`,
          }}
        >
          {project.title}
        </span>
      )}
    </p>
  )
}

/**
 * Shared by the notes and deadline buttons, which hold an icon and sometimes text beside it.
 */
const lineButton = `${smallButton} flex items-center gap-1 hover:text-ink`
/**
 * Halfway between the soft text colour and the surface: a button with nothing behind it yet
 * recedes, but can still be pressed.
 */
const nothingYet = 'text-[color-mix(in_srgb,var(--color-soft),var(--color-surface))]'
/** As "truncate", which would make a box that can be scrolled. */
const cutOff = 'min-w-0 overflow-x-clip text-ellipsis whitespace-nowrap'

/**
 * The dialog is mounted only while open, so whatever state it holds begins anew each time.
 */
function NotesButton({ task }: { task: Task }) {
  const { t } = useTranslation()
  const [isOpen, setOpen] = useState(false)
  const { subtasks = [] } = task
  // A wiki link in the title counts as content, so such a task isn't offered as empty even without
  // notes or subtasks.
  const hasContent = hasNotesContent(task) || titleWikiLinks(task.title).length > 0
  const label = t(hasContent ? 'sched.viewNotesSubtasks' : 'sched.addNotesSubtasks')
  // False without subtasks, which hides the count and its icon. With three subtasks, one of them
  // done, it reads 1/3; with none done, 0/3 is still shown, being a non-empty string.
  const progress = subtasks.length > 0 && `${subtasks.filter(subtask => subtask.completed).length}/${subtasks.length}`
  const Icon = titleOnlyWikiLink(task) ? BookOpen : NotebookPen
  return (
    <>
      <button
        type="button"
        title={hasContent ? t('sched.notesSubtasks') : label}
        aria-label={progress ? `${label}${t('common.comma')}${progress}` : label}
        onClick={() => setOpen(true)}
        className={`${lineButton} ${hasContent ? '' : nothingYet}`}
      >
        <Icon size={14} />
        {progress && (
          <>
            <ListChecks size={14} />
            {progress}
          </>
        )}
      </button>
      {isOpen && <RowNotesDialog task={task} onClose={() => setOpen(false)} />}
    </>
  )
}

/**
 * DeadlineButton owns the picker and calls the function inside with the date text and the open
 * state. A missing date is filtered out of the label, so no comma is left hanging, and the flag
 * stands alone in the paler colour.
 */
function RowDeadline({ task }: { task: Task }) {
  const { t } = useTranslation()
  return (
    // The same task may stand on a timeline, too.
    <DeadlineButton task={task} pickerKey={`sched:${task.id}`}>
      {({ date, hint, isOpen, toggle }) => (
        <button
          type="button"
          title={hint}
          aria-label={[t('task.setDeadline'), date].filter(Boolean).join(t('common.comma'))}
          aria-expanded={isOpen}
          onClick={toggle}
          className={`${lineButton} ${date ? '' : nothingYet}`}
        >
          <Flag size={14} />
          {date}
        </button>
      )}
    </DeadlineButton>
  )
}
