/*
 * Shows an inbox task on the day it is due, as a dashed card that can be moved and, under a
 * finger, swiped. The outer component handles movement, and the inner one draws the content and
 * its actions. The same task can also have a card in the inbox, and both read the same shared
 * state by task id. The inner card therefore marks itself as the day's twin and asks whether the
 * inbox one is in use before it opens notes or the date picker.
 */
import { ArrowRightToLine, CalendarClock, Flag, Pencil } from 'lucide-react'
import { memo } from 'react'
import { useAppContext, useAppPart } from '../../core'
import { DeadlineButton, postponeText } from '../../editing'
import { dayAtNoon } from '../../lib/civilDate'
import { plainLinkTitle } from '../../lib/titleText'
import type { Task } from '../../tasks'
import { TitleText } from '../../ui/TitleText'
import { useLanguage } from '../../ui/useLanguage'
import { useTranslation } from '../../ui/useTranslation'
import { CardActionButton, CardButtons } from './CardActions'
import { CardNotes } from './CardNotes'
import { CompletionBox } from './CompletionBox'
import { cardGround } from './cardGround'
import { ExampleBadge } from './ExampleBadge'
import { SwipeFrame } from './SwipeFrame'
import { isUsedInInbox, twinCard } from './twinCards'
import { useFingers } from './useFingers'
import { useMovableCard } from './useMovableCard'
import { useNotesAction } from './useNotesAction'

interface DeadlineTaskCardProps {
  task: Task
  /** The date of the lane in which the card stands. */
  dateStr: string
  /** In a popover, a finger only presses. */
  isInPopover?: boolean
}

/** A task of the inbox on the day on which it is due. */
export const DeadlineTaskCard = memo(function DeadlineTaskCard({ task, dateStr, isInPopover }: DeadlineTaskCardProps) {
  // Decides about the swipe frame together with isInPopover. The movable props below are spread in
  // either case, with 'deadline' telling the hook what kind of card it moves.
  const isTouched = useFingers()
  // Made once and placed either in the swipe frame or directly in the wrapper, so both ways show
  // the same content.
  const card = <DeadlineCard task={task} />
  return (
    <div className={task.completed ? 'opacity-50' : ''} {...useMovableCard(task, dateStr, 'deadline')}>
      {isTouched && !isInPopover ? (
        <SwipeFrame task={task} source="deadline">
          {card}
        </SwipeFrame>
      ) : (
        card
      )}
    </div>
  )
})

/**
 * Kept apart from the memo wrapper, which skips a render only while task, dateStr and isInPopover
 * are the same by identity. What this card reads from the context still updates it.
 */
function DeadlineCard({ task }: { task: Task }) {
  const { t } = useTranslation()
  const language = useLanguage()
  const isTouched = useFingers()
  const { darkMode, postponeDeadlineTask, openMobileEditTask, isMobile, today } = useAppContext()
  // True for both cards of the task, as the id names the task and not a card. The check of
  // isUsedInInbox further down keeps the same notes from opening twice.
  const hasOpenNotes = useAppPart(app => app.expandedNotesTaskId === task.id)
  // An isPale of exactly false means that there are notes to open; undefined or true leaves
  // hasNotes false, and the button row is then not marked as having some.
  const notes = useNotesAction(task)
  // The notes area attribute belongs on this element, since it encloses both the buttons and the
  // open notes: a press on either must not count as one from outside.
  return (
    <div
      data-notes-area
      {...twinCard(task.id, 'day')}
      className="relative rounded-sm border border-dashed border-white px-1.75 py-1.25 text-sm/5 text-white"
      style={cardGround(task, darkMode)}
    >
      {task.isExample && <ExampleBadge />}
      {/* Beside large text, the buttons for a finger take a line of their own. */}
      <div className={`flex items-center justify-end gap-1.5 ${isTouched ? 'flex-wrap' : ''}`}>
        <CompletionBox task={task} />
        <Flag size={12} className="shrink-0" />
        <p
          title={plainLinkTitle(task.title)}
          className={`grow basis-16 truncate font-semibold ${task.completed ? 'line-through' : ''}`}
        >
          <TitleText title={task.title} />
        </p>
        <CardButtons hasNotes={notes.isPale === false}>
          <CardActionButton {...notes} />
          <CardActionButton
            Icon={ArrowRightToLine}
            hint={postponeText(task.deadline, dayAtNoon(today), t, language)}
            onSelect={() => postponeDeadlineTask(task.id)}
          />
          <DeadlineButton task={task} opensHere={() => !isUsedInInbox(task.id)}>
            {({ date, toggle }) => (
              <CardActionButton
                Icon={CalendarClock}
                hint={`${t('sched.deadline')}${t('common.colon')}${date}`}
                onSelect={toggle}
              />
            )}
          </DeadlineButton>
          {!isTouched && (
            <CardActionButton Icon={Pencil} hint={t('common.edit')} onSelect={() => openMobileEditTask(task, true)} />
          )}
        </CardButtons>
      </div>
      {hasOpenNotes && !isMobile && !isUsedInInbox(task.id) && (
        <div className="mt-1.5">
          <CardNotes task={task} compact />
        </div>
      )}
    </div>
  )
}
