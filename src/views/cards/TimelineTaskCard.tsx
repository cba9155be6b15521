import { Clock, MapPin } from 'lucide-react'
import { type CSSProperties, memo, type ReactNode } from 'react'
import { useAppContext, useAppPart } from '../../core'
import { KeyTaskStar, PlanHistoryButton } from '../../editing'
import { timeToMinutes } from '../../lib/civilDate'
import { extractTags, plainLinkTitle } from '../../lib/titleText'
import { hasNotesContent, isImportedEvent, type Task } from '../../tasks'
import { remInPixels } from '../../ui/remInPixels'
import { useTranslation } from '../../ui/useTranslation'
import { useIsNarrowerThan } from '../grid/useTaskWidths'
import { CardActions, CardMenu, ViewNotesButton } from './CardActions'
import { CardIcon } from './CardIcon'
import { CardMarks } from './CardMarks'
import { CardTitle } from './CardTitle'
import { CompletionBox } from './CompletionBox'
import { NotesBesideBlock } from './NotesBesideBlock'
import { ProjectFilterChip } from './ProjectFilterChip'
import { useFingers } from './useFingers'
import { notesIcon } from './useNotesAction'

interface TimelineTaskCardProps {
  task: Task
  /** The height of the block that the card fills, in pixels. */
  height: number
  isNarrowWidth: boolean
  /** Opens the notes above the block; without it, those of late tasks do. */
  flipNotesPanel?: boolean
  /** The task begins in the column before; its notes and its title's field open there. */
  isContinuation?: boolean
}

/** The content of a block on the timelines, larger or smaller as a whole. The block paints the ground. */
export const ZoomedTimelineTaskCard = memo(function ZoomedTimelineTaskCard({
  zoom = 1,
  height,
  ...card
}: TimelineTaskCardProps & { zoom?: number }) {
  if (zoom === 1) return <TimelineTaskCard height={height} {...card} />
  return (
    // Menus are placed in the window, by its pixels.
    <div
      data-card-zoom={zoom}
      className="size-full [&_.fixed]:[zoom:var(--unzoom)]"
      style={{ zoom, '--unzoom': 1 / zoom } as CSSProperties}
    >
      <TimelineTaskCard height={height / zoom} {...card} />
    </div>
  )
})

const lateEvening = 22 * 60
const rem = remInPixels()
const padding = 0.25 * rem
const lineHeight = 1.25 * rem
const heightForTime = 3.4375 * rem
/** The first line with the padding above it. Unlike the card, it grows with the browser's text. */
const firstLine = '1.5rem'
/** Below this, a word of a title hardly fits its line. */
const slimWidth = 130

export function TimelineTaskCard({
  task,
  height,
  isNarrowWidth,
  flipNotesPanel,
  isContinuation,
}: TimelineTaskCardProps) {
  const { isMobile } = useAppContext()
  const hasOpenNotes = useAppPart(app => app.expandedNotesTaskId === task.id)
  const Content = isImportedEvent(task) ? EventContent : isNarrowWidth ? NarrowContent : WideContent
  const endsLate = timeToMinutes(task.startTime) + (task.duration ?? 0) >= lateEvening
  return (
    <div
      data-notes-area
      className="group/card relative size-full px-2 py-1 text-sm/5"
      // Large text that is higher than its card is cut off at its top, where it is empty.
      style={{ top: `min(0px, ${height}px - ${firstLine})` }}
    >
      <Content task={task} height={height} isNarrow={isNarrowWidth} holdsField={!isContinuation} />
      {hasOpenNotes && !isContinuation && !isMobile && (
        <NotesBesideBlock task={task} isAbove={flipNotesPanel ?? endsLate} />
      )}
    </div>
  )
}

interface ContentProps {
  task: Task
  height: number
  isNarrow: boolean
  holdsField: boolean
}

const linesIn = (height: number) => Math.max(1, Math.floor((height - 2 * padding) / lineHeight))

function WideContent({ task, height, holdsField }: ContentProps) {
  const { t } = useTranslation()
  const isTouched = useFingers()
  // Two lines are left to the tags and the time.
  const titleLines = Math.max(1, linesIn(height) - 2)
  return (
    <div className="flex gap-1.5">
      <Marks task={task} />
      <div className="peer/title min-w-0 grow">
        <div className="line-clamp-1 has-[input]:line-clamp-none" style={{ WebkitLineClamp: titleLines }}>
          <CardTitle
            task={task}
            hint={task.imported || isTouched ? undefined : t('task.doubleClickToEdit')}
            isWrapped={titleLines > 1}
            tags="hidden"
            holdsField={holdsField}
          />
        </div>
        <TagsAndProject task={task} />
        {!task.imported && height >= heightForTime && <TimeLine task={task} />}
      </div>
      {!task.imported && <CardActions task={task} />}
    </div>
  )
}

interface NarrowLinesProps {
  task: Task
  lines: number
  isWide: boolean
  mayShowTime: boolean
  children: ReactNode
}

/** What has no room goes to a second column, which doesn't show. The focus undoes that: it would scroll there. */
const wholeLines =
  '[columns:1_1px] [column-fill:auto] [orphans:1] [widows:1] has-[>:not(span)_:focus-visible]:columns-auto'

/** Apart from what it holds, which is not drawn again when a neighbour takes some of the width. */
function NarrowLines({ task, lines, isWide, mayShowTime, children }: NarrowLinesProps) {
  const isSlim = useIsNarrowerThan(slimWidth, task.id) ?? true
  return (
    <div
      // Cut off at the card's own edges: a finger hits its buttons up to there.
      className={`-mx-2 -mt-1 overflow-hidden px-2 pt-1 has-[input]:overflow-visible ${isSlim ? 'text-xs' : ''} ${isWide ? wholeLines : ''}`}
      style={{ height: `max(${firstLine}, ${isWide ? '100% + 0.375rem' : `${padding + lines * lineHeight}px`})` }}
    >
      {children}
      {mayShowTime && !isSlim && <TimeLine task={task} marksNotes={!isWide} />}
    </div>
  )
}

/** The title has all the lines that there are, and flows around what stands beside it. */
function NarrowContent({ task, height, holdsField }: ContentProps) {
  const { isMobile } = useAppContext()
  const lines = linesIn(height)
  // On a phone, of larger text and on a zoomed timeline, wide cards have a menu, too.
  const isWide = useIsNarrowerThan(isMobile ? 180 : 300, task.id) === false
  const hasRoomForTime = isWide ? lines > 1 : isMobile && height >= heightForTime
  /** With its menu, it has no room for a title beside a star or the sign of a series. */
  const isTight = useIsNarrowerThan((lines > 1 ? 6.25 : 8) * rem, task.id) && lines < 4
  return (
    <NarrowLines task={task} lines={lines} isWide={isWide} mayShowTime={hasRoomForTime && !task.imported}>
      {/* Else a finger that presses the title, below or beside the box, would tick the task. */}
      <span className={`float-left mr-1.5 ${isTight ? (lines > 1 ? endsAbove : endsBefore) : ''}`}>
        <Marks task={task} isNarrow />
      </span>
      {!task.imported && (
        <span className={isTight ? quietMenu : 'contents'}>
          <span className={`float-right ml-1 ${isWide ? 'flex h-5 items-center gap-1' : ''}`}>
            {isWide && hasNotesContent(task) && <CardIcon Icon={notesIcon(task)} />}
            <CardMenu task={task} />
          </span>
        </span>
      )}
      <CardTitle
        task={task}
        hint={plainLinkTitle(task.title)}
        isWrapped={lines > 1}
        tags="hidden"
        holdsField={holdsField}
      />
      <TagsAndProject task={task} />
    </NarrowLines>
  )
}

/** For the reach of buttons under a finger. */
const [endsAbove, endsBefore] = [
  'pointer-coarse:[&_button]:after:bottom-0!',
  'pointer-coarse:[&_button]:after:right-0!',
]

/** Leaves its room to the title until somebody points at the card, or reaches it by keys. */
const quiet = 'sr-only group-has-[:focus-visible]/card:contents group-hover/card:contents'
/** On a narrow card, for a star that isn't set. */
const quietStar = `${quiet} has-[.fill-current]:contents`
/** On a card too narrow for its title and its menu. An open one stays when the pointer leaves the card. */
const quietMenu = `${quiet} has-[[role=menu]]:contents`

const Marks = ({ task, isNarrow }: { task: Task; isNarrow?: boolean }) => (
  <span className="flex h-5 shrink-0 items-center gap-1.5 pointer-coarse:gap-4 pointer-coarse:[&_button]:after:-inset-y-3">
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

function TagsAndProject({ task }: { task: Task }) {
  const tags = extractTags(task.title)
  return (
    <div className="flex gap-1.5 text-xs/4 italic empty:hidden">
      <ProjectFilterChip task={task} />
      {tags.length > 0 && (
        // What has no room goes to a second line, which doesn't show; so does the first tag, as the line begins with nothing.
        <p className="flex h-4 min-w-0 grow basis-0 flex-wrap gap-x-1.5 overflow-hidden before:-mr-1.5 before:h-4 before:content-['']">
          {tags.map(tag => (
            <span key={tag}>#{tag}</span>
          ))}
        </p>
      )}
    </div>
  )
}

/** `marksNotes`: for a card whose menu holds the button that tells of notes. */
function TimeLine({ task, marksNotes }: { task: Task; marksNotes?: boolean }) {
  const { t } = useTranslation()
  const { formatTime } = useAppContext()
  return (
    // The sign of notes leaves the time its room: without any left, it goes to a second line, which doesn't show.
    <p className="flex h-5 flex-wrap items-center gap-x-1.5 overflow-hidden text-xs">
      <span className="max-w-full truncate">
        <CardIcon Icon={Clock} className="mr-1 inline-block size-3 align-[-0.125em]" />
        {formatTime(task.startTime)} • {t('common.minutesShort', { count: task.duration ?? 0 })}
      </span>
      {marksNotes && hasNotesContent(task) && <CardIcon Icon={notesIcon(task)} className="size-3" />}
    </p>
  )
}

/** An event of a calendar: to be read, and to have notes beside it. On a narrow card, its title has lines of its own. */
function EventContent({ task, height, isNarrow }: ContentProps) {
  const { t } = useTranslation()
  const { isMobile } = useAppContext()
  const isShort = height <= 2.5 * rem
  const lines = linesIn(height)
  const isWrapped = isNarrow && lines > 1
  // Its block may fill the screen: what it is stays in sight.
  const isOfDays = task.beganEarlier || task.endsLater
  return (
    <div className={`@container flex flex-wrap justify-end gap-x-2 ${isOfDays ? 'sticky top-(--header-height)' : ''}`}>
      <div
        className={`min-w-0 grow ${isWrapped ? '-order-2 line-clamp-1 basis-full @max-[7rem]:text-xs/5' : 'basis-0'}`}
        // The last line is for what else there is.
        style={isWrapped ? { WebkitLineClamp: lines - 1 } : undefined}
      >
        <CardTitle task={task} hint={plainLinkTitle(task.title)} isWrapped={isWrapped} />
      </div>
      {(!isShort || hasNotesContent(task)) && (
        <ViewNotesButton task={task} hint={isMobile ? t('task.viewEditDescription') : undefined} />
      )}
      <span className="shrink-0 @max-3xs:hidden">
        <TimeLine task={task} />
      </span>
      {!isShort && (task.calendarName || task.location) && (
        <p className={`flex min-w-0 grow items-center gap-1 text-xs ${isWrapped ? '-order-1 basis-0' : 'basis-full'}`}>
          {task.calendarName && <span className="max-w-max grow basis-0 truncate">{task.calendarName}</span>}
          {task.location && (
            <span
              className={`flex min-w-0 max-w-max grow basis-0 items-center gap-1 ${task.calendarName ? '@max-[7rem]:hidden' : ''}`}
            >
              {task.calendarName && '·'}
              <MapPin size={12} className="shrink-0" />
              <span className="truncate">{task.location}</span>
            </span>
          )}
        </p>
      )}
    </div>
  )
}
