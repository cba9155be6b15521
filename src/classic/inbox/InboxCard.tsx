/*
 * Draws one task of the inbox as a card and wires up what can be done with it. The outer component
 * makes the card movable and, in forms other than the desktop one, puts it on a surface that
 * slides. The inner one lays out the title, the buttons, the facts and, where they unfold in
 * place, the notes. Nothing is stored here: a press goes to a callback of the app context, and the
 * card is drawn again from the task it is given.
 */
import { Archive, CalendarClock, CalendarPlus, Flag, Lightbulb, Pencil } from 'lucide-react'
import type { ReactNode } from 'react'
import { useAppContext, useAppPart } from '../../core'
import { DeadlineButton } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { formatRelativeDayLabel } from '../../lib/dateLabels'
import type { Task } from '../../tasks'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import {
  CardActionButton,
  CardButton,
  CardIcon,
  CardNotes,
  CardTitle,
  CompletionBox,
  cardGround,
  ExampleBadge,
  isUsedInInbox,
  twinCard,
  useMovableCard,
  useNotesAction,
} from '../../views'
import { ProjectChip } from '../agenda/ProjectChip'
import { useClassic } from '../classicForm'
import { InboxSwipe } from './InboxSwipe'
import { PriorityButton } from './PriorityButton'

/** A task of the inbox. A mouse drags it to its hour; a finger slides it aside to schedule or to edit it. */
export function InboxCard({ task }: { task: Task }) {
  const { today } = useAppContext()
  const { form } = useClassic()
  // Both forms get this same element, and only what surrounds it differs. When the form changes,
  // another component stands at this place, so React mounts the card anew and local state below it
  // is lost.
  const card = <Card task={task} />
  return (
    <div {...useMovableCard(task, today, 'inbox')}>
      {form === 'desktop' ? card : <InboxSwipe task={task}>{card}</InboxSwipe>}
    </div>
  )
}

/**
 * The title's buttons float to the right, so they come before the title in the markup; put after
 * it, they would start beneath its first lines.
 */
function Card({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { darkMode, tabletListView, tabletRuzaView, archiveInboxTask, openMobileEditTask } = useAppContext()
  const { scheduleInForm, sendTaskToBucket } = useAppContext()
  const { form } = useClassic()
  // A completed task is dimmed unless its notes are open, loses the bucket button, and offers to
  // archive where an open one offers to schedule. The archive button stays visible to a finger,
  // while edit and schedule hide behind the swipe.
  const { id, completed, isExample } = task
  // Serves twice: spread onto the notes button, and read for its isPale, where exactly false marks
  // the button group as having notes. An undefined isPale leaves that mark off.
  const notes = useNotesAction(task)
  // What a finger does by sliding the card aside, keys and the mouse do by a button.
  const besideSwipe = form === 'desktop' ? '' : 'pointer-coarse:hidden'
  // A phone shows the notes in a sheet; so do a tablet's lists, of the tasks that stand in them too.
  const hasSheet = form === 'phone' || ((tabletListView || tabletRuzaView) && Boolean(task.deadline))
  // One id is held for the whole app, so opening the notes of another task closes these. The id
  // alone is not enough: on a tablet with tabletListView on, a task with a deadline has a sheet
  // and unfolds nothing here, while one without a deadline still unfolds in its card.
  const showsNotes = useAppPart(app => app.expandedNotesTaskId === id) && !hasSheet && opensHere(task)
  return (
    <div
      data-notes-area
      {...twinCard(id, 'inbox')}
      className={`rounded-md px-2.5 py-2 text-sm/5 text-white pointer-coarse:py-2.5 ${isExample ? 'relative border-2 border-dashed border-white/80' : ''} ${completed && !showsNotes ? 'opacity-50' : ''}`}
      style={cardGround(task, darkMode)}
    >
      {isExample && <ExampleBadge />}
      <div className="flex gap-2">
        <span className="flex h-5 items-center">
          <CompletionBox task={task} />
        </span>
        <div className="group/text min-w-0 grow wrap-anywhere [&>p]:overflow-visible">
          {/* A long title runs on beneath them; its field takes their room. */}
          <span
            data-has-notes={notes.isPale === false || undefined}
            className="card-buttons float-right ml-2 flex group-has-[input]/text:hidden"
          >
            {/* Placed, or the title's words would be painted over them: always, as a change under the pointer slows scrolling. */}
            <Buttons className="relative">
              <CardActionButton {...notes} />
              <DeadlineButton task={task} opensHere={() => opensHere(task)}>
                {({ date, hint, toggle }) => (
                  // A date that is set stands below.
                  <CardActionButton Icon={CalendarClock} hint={hint} isPale={!date || undefined} onSelect={toggle} />
                )}
              </DeadlineButton>
              <CardButton
                label={t('common.edit')}
                className={besideSwipe}
                onClick={() => openMobileEditTask(task, true)}
              >
                <CardIcon Icon={Pencil} isQuiet />
              </CardButton>
              {!completed && (
                <CardActionButton
                  Icon={Lightbulb}
                  hint={t('bucket.sendToBucket')}
                  isPale
                  onSelect={() => sendTaskToBucket(id)}
                />
              )}
            </Buttons>
          </span>
          <CardTitle
            task={task}
            isWrapped
            isAlwaysEditable={form === 'phone'}
            hint={form === 'desktop' ? t('task.doubleClickToEdit') : undefined}
          />
          <div className="flex items-end gap-2 pt-0.5 pointer-coarse:pt-3">
            <Facts task={task} />
            <Buttons className="ml-auto">
              {completed ? (
                <CardButton
                  label={t(form === 'phone' ? 'common.archived' : 'task.archiveTask')}
                  onClick={() => archiveInboxTask(id)}
                >
                  <CardIcon Icon={Archive} isQuiet />
                </CardButton>
              ) : (
                <CardButton label={t('common.schedule')} className={besideSwipe} onClick={() => scheduleInForm(task)}>
                  <CardIcon Icon={CalendarPlus} isQuiet />
                </CardButton>
              )}
              <PriorityButton task={task} />
            </Buttons>
          </div>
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
 * A task without a deadline passes at once; with one, isUsedInInbox decides, so that a task drawn
 * in two places doesn't open in both. The deadline button gets this as a function and can ask at
 * the moment it needs the answer, not when the card was drawn.
 */
const opensHere = (task: Task) => !task.deadline || isUsedInInbox(task.id)

/**
 * The group doesn't shrink, so in a narrow card the facts beside it wrap instead. The gaps widen
 * for a coarse pointer.
 */
const Buttons = ({ className = '', children }: { className?: string; children: ReactNode }) => (
  <span className={`flex shrink-0 gap-1.5 pointer-coarse:gap-3 ${className}`}>{children}</span>
)

/**
 * The line below the title. A task without a duration is shown with a count of 0 minutes, not left
 * blank.
 */
function Facts({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { today } = useAppContext()
  const language = useLanguage()
  // An empty label drops the flag together with its text, so a task without a deadline needs no
  // case of its own in the markup.
  const deadline = formatRelativeDayLabel(task.deadline, language, dayAtNoon(today))
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-x-2.5 text-xs/5">
      <span>{t('common.minutesShort', { count: task.duration ?? 0 })}</span>
      {deadline && (
        <span className="flex items-center gap-1">
          <CardIcon Icon={Flag} className="size-3" />
          {deadline}
        </span>
      )}
      <ProjectChip task={task} isOnCard />
    </div>
  )
}
