/*
 * Draws the coloured card of a task or calendar event that has no time. The measured width decides
 * whether its actions stand side by side or fold into a menu, and imported entries get neither,
 * only a button for their notes if they have any. Which card has its notes open is shared app
 * state, held as one task id, so opening another task's notes closes these.
 */
import { CalendarDays } from 'lucide-react'
import { useAppContext, useAppPart } from '../../core'
import { plainLinkTitle } from '../../lib/titleText'
import { isImportedEvent, type Task } from '../../tasks'
import { remInPixels } from '../../ui/remInPixels'
import { useTranslation } from '../../ui/useTranslation'
import { useIsNarrowerThan } from '../grid/useTaskWidths'
import { CardActions, CardMenu, ViewNotesButton } from './CardActions'
import { CardMarks } from './CardMarks'
import { CardNotes } from './CardNotes'
import { CardTitle } from './CardTitle'
import { CompletionBox } from './CompletionBox'
import { cardGround } from './cardGround'
import { ExampleBadge } from './ExampleBadge'
import { ProjectFilterChip } from './ProjectFilterChip'

interface AllDayTaskCardProps {
  task: Task
  /** Off where the card is as wide as it needs: there is room for its buttons then. */
  fillWidth?: boolean
}

/** From this width on, a card has its buttons instead of a menu. */
const widthForButtons = 12.5 * remInPixels()

/** Something that belongs to a day and has no time. */
export function AllDayTaskCard({ task, fillWidth = true }: AllDayTaskCardProps) {
  const { t } = useTranslation()
  const { darkMode, isMobile } = useAppContext()
  const hasOpenNotes = useAppPart(app => app.expandedNotesTaskId === task.id)
  // Measured even when fillWidth is false, because hooks must run in the same order on every
  // render. At a root size of 16 pixels the limit is 12.5 × 16 = 200 pixels.
  const isNarrow = useIsNarrowerThan(widthForButtons, task.id)
  const hasRoom = !fillWidth || !isNarrow
  // Both take the same task prop, so they can be exchanged here. The capital letter makes JSX
  // treat the variable as a component.
  const Actions = hasRoom ? CardActions : CardMenu
  // CardNotes looks for the data-notes-area attribute: a press inside an area with open notes
  // doesn't close them.
  return (
    <div
      data-notes-area
      className={`relative rounded-sm px-2 py-1.5 text-sm/5 text-white ${task.isExample ? 'border-2 border-dashed border-white/80' : ''}`}
      style={cardGround(task, darkMode)}
    >
      {task.isExample && <ExampleBadge />}
      <div className="flex items-center gap-1.5">
        {!isImportedEvent(task) && <CompletionBox task={task} />}
        <CalendarDays size={12} className="shrink-0" />
        <CardMarks task={task} showsNote />
        <div className="peer/title min-w-0 grow">
          <CardTitle task={task} hint={plainLinkTitle(task.title)} isWrapped={isMobile && isNarrow} />
        </div>
        {!task.imported && <Actions task={task} />}
        {task.imported && task.notes && (
          <ViewNotesButton task={task} hint={isMobile ? t('task.viewDescription') : undefined} />
        )}
      </div>
      <ProjectFilterChip task={task} reach={isMobile ? 'inboxProjects' : 'wholeInbox'} />
      {hasOpenNotes && !isMobile && (
        <div className="mt-1.5">
          <CardNotes task={task} />
        </div>
      )}
    </div>
  )
}
