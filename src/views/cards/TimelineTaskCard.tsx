import { Clock, MapPin } from 'lucide-react'
import { memo, type ReactNode, useLayoutEffect, useRef } from 'react'
import { useTranslation } from 'react-i18next'
import { useAppContext } from '../../core'
import { KeyTaskStar, PlanHistoryButton } from '../../editing'
import { timeToMinutes } from '../../lib/civilDate'
import { extractTags, plainLinkTitle } from '../../lib/titleText'
import { hasNotesContent, isImportedEvent, type Task } from '../../tasks'
import { CardActionButton, CardActions, CardMenu } from './CardActions'
import { CardMarks } from './CardMarks'
import { CardNotes } from './CardNotes'
import { CardTitle } from './CardTitle'
import { CompletionBox } from './CompletionBox'
import { cardGround } from './cardGround'
import { ProjectFilterChip } from './ProjectFilterChip'
import { useFingers } from './useFingers'
import { useNotesAction } from './useNotesAction'

export interface TimelineTaskCardProps {
  task: Task
  /** Of the block that the card fills, in pixels. */
  height: number
  isNarrowWidth: boolean
  /** Opens the notes above the block; without it, those of late tasks do. */
  flipNotesPanel?: boolean
}

/** The content of a block on the timelines, larger or smaller as a whole. The block paints the ground. */
export const ZoomedTimelineTaskCard = memo(function ZoomedTimelineTaskCard({
  zoom = 1,
  height,
  ...card
}: TimelineTaskCardProps & { zoom?: number }) {
  if (zoom === 1) return <TimelineTaskCard height={height} {...card} />
  return (
    <div data-card-zoom={zoom} className="size-full" style={{ zoom }}>
      <TimelineTaskCard height={height / zoom} {...card} />
    </div>
  )
})

const lateEvening = 22 * 60
// In pixels.
const padding = 4
const lineHeight = 20

export function TimelineTaskCard({ task, height, isNarrowWidth, flipNotesPanel }: TimelineTaskCardProps) {
  const { expandedNotesTaskId, isMobile } = useAppContext()
  const Content = isImportedEvent(task) ? EventContent : isNarrowWidth ? NarrowContent : WideContent
  const endsLate = timeToMinutes(task.startTime) + (task.duration ?? 0) >= lateEvening
  return (
    <div data-notes-area className="group/card size-full px-2 py-1 text-sm/5">
      <Content task={task} height={height} />
      {expandedNotesTaskId === task.id && !isMobile && (
        <NotesBesideBlock task={task} isAbove={flipNotesPanel ?? endsLate} />
      )}
    </div>
  )
}

interface ContentProps {
  task: Task
  height: number
}

function WideContent({ task, height }: ContentProps) {
  const { t } = useTranslation()
  const isTouched = useFingers()
  return (
    <>
      <div className="flex gap-1.5">
        <Marks task={task} />
        <div className="min-w-0 grow">
          <CardTitle
            task={task}
            hint={task.imported || isTouched ? undefined : t('task.doubleClickToEdit')}
            tags="hidden"
          />
          <TagsAndProject task={task} />
        </div>
        {!task.imported && (
          <span className="flex gap-1">
            <CardActions task={task} />
          </span>
        )}
      </div>
      {!task.imported && height >= 55 && <TimeLine task={task} />}
    </>
  )
}

/** The title has all the lines that there are, and flows around what stands beside it. */
function NarrowContent({ task, height }: ContentProps) {
  const lines = Math.max(1, Math.floor((height - 2 * padding) / lineHeight))
  return (
    <div className="overflow-hidden has-[input]:overflow-visible" style={{ maxHeight: lines * lineHeight }}>
      <span className="float-left mr-1.5">
        <Marks task={task} isNarrow />
      </span>
      {!task.imported && (
        <span className="float-right ml-1">
          <CardMenu task={task} />
        </span>
      )}
      <CardTitle task={task} hint={plainLinkTitle(task.title)} isWrapped={lines > 1} tags="hidden" />
      <TagsAndProject task={task} />
    </div>
  )
}

/** On a narrow card, a star that isn't set leaves its room to the title. */
const quietStar = 'hidden has-aria-pressed:contents group-focus-within/card:contents group-hover/card:contents'

const Marks = ({ task, isNarrow }: { task: Task; isNarrow?: boolean }) => (
  <span className="flex h-5 shrink-0 items-center gap-1.5">
    <CompletionBox task={task} />
    <CardMarks task={task} showsSource showsNote={isNarrow} />
    {!task.imported && (
      <>
        <PlanHistoryButton task={task} />
        <span className={isNarrow ? quietStar : 'contents'}>
          <KeyTaskStar task={task} />
        </span>
      </>
    )}
  </span>
)

const TagsAndProject = ({ task }: { task: Task }) => (
  <p className="flex items-center gap-1.5 text-xs italic empty:hidden">
    {extractTags(task.title).map(tag => (
      <span key={tag} className="truncate">
        #{tag}
      </span>
    ))}
    <ProjectFilterChip task={task} />
  </p>
)

function TimeLine({ task }: { task: Task }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  return (
    <p className="flex items-center gap-1 truncate text-xs">
      <Clock size={12} className="shrink-0" />
      {formatTime(task.startTime)} • {t('common.minutesShort', { count: task.duration ?? 0 })}
    </p>
  )
}

/** An event of a calendar: to be read, and to have notes beside it. */
function EventContent({ task, height }: ContentProps) {
  const { t } = useTranslation()
  const notes = useNotesAction(task)
  const isShort = height <= 40
  const place = [task.calendarName, task.location].filter(Boolean)
  return (
    <>
      <div className="flex gap-2">
        <div className="min-w-0 grow">
          <CardTitle task={task} hint={plainLinkTitle(task.title)} />
        </div>
        {(!isShort || hasNotesContent(task)) && <CardActionButton {...notes} hint={t('sched.viewNotesSubtasks')} />}
        <span className="shrink-0">
          <TimeLine task={task} />
        </span>
      </div>
      {!isShort && place.length > 0 && (
        <p className="flex items-center gap-1 text-xs">
          {task.calendarName && <span className="max-w-1/2 truncate">{task.calendarName}</span>}
          {place.length > 1 && '·'}
          {task.location && (
            <>
              <MapPin size={12} className="shrink-0" />
              <span className="truncate">{task.location}</span>
            </>
          )}
        </p>
      )}
    </>
  )
}

/** Below or above the block, in its colour. Wider than a narrow block, it stays within the window. */
function NotesBesideBlock({ task, isAbove }: { task: Task; isAbove: boolean }): ReactNode {
  const { darkMode } = useAppContext()
  const frame = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = frame.current
    if (!element) return
    const isOut = element.getBoundingClientRect().right > window.innerWidth
    element.style[isOut ? 'right' : 'left'] = '0'
    element.scrollIntoView({ block: 'nearest' })
  }, [])
  return (
    <div
      ref={frame}
      className={`absolute min-w-72 rounded-lg p-1 shadow-float ${isAbove ? 'bottom-full mb-1' : 'top-full mt-1'}`}
      style={{ width: '100%', ...cardGround(task, darkMode) }}
    >
      <CardNotes task={task} />
    </div>
  )
}
