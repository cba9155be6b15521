/*
 * Puts a date's timed tasks into the hours that one column shows. Tasks without a box there are
 * dropped, and the rest are lengthened to the height of a title before the lanes are worked out,
 * so that no title is hidden by a neighbour. Each is then drawn with its height from the column
 * and its sides from the lanes, and with arrows where an edge cuts it.
 */
import { ChevronDown, ChevronUp } from 'lucide-react'
import type { HyperZelvoSession } from '../../routines'
import { cardKey } from '../../tasks'
import { DayBlock } from '../column/DayBlock'
import type { FittedColumn } from '../column/fittedColumn'
import { useTimedTasks } from '../column/useTimedTasks'
import { withTitleRoom } from '../column/withTitleRoom'
import { calculateConflictPosition } from '../grid/laneLayout'
import { idsBesideSessions } from '../grid/sessionLayout'

interface DayColumnTasksProps {
  column: FittedColumn
  sessions: HyperZelvoSession[]
  isFirst: boolean
  planOnly?: boolean
}

const titleHeight = 20
/** In pixels, below a block. */
const roomForNotes = 200

/** What is planned in the hours of a column. What goes on in the next one ends at the edge, with a mark. */
export function DayColumnTasks({ column, sessions, isFirst, planOnly }: DayColumnTasksProps) {
  const { date, endMinute, zoom } = column
  const items = useTimedTasks(date, planOnly).filter(column.boxOf)
  // With hours of 60 pixels, the title's 20 pixels are 20 minutes: a task of 10 counts as 20 in
  // the lanes, while its drawn box still comes from the column.
  const laneItems = withTitleRoom(items, column.hourHeight, titleHeight)
  // A task beside a session is wrapped in the right half of the column, and its lane's shares then
  // apply to that half.
  const besideIds = idsBesideSessions(laneItems, sessions)
  return items.map(task => {
    const box = column.boxOf(task)
    if (!box) return null
    const { top, height, clippedTop, clippedBottom } = box
    const place = calculateConflictPosition(task, laneItems)
    return (
      <div key={cardKey(task)} className={besideIds.has(task.id) ? 'absolute inset-y-0 right-0 left-1/2' : ''}>
        <DayBlock
          task={task}
          date={date}
          zoom={zoom}
          hourHeight={column.hourHeight}
          flipNotesPanel={column.topOf(endMinute) - top - height < roomForNotes}
          isContinuation={clippedTop && !isFirst}
          {...box}
          {...place}
        />
        {(clippedTop || clippedBottom) && (
          <div
            className="absolute flex flex-col items-center justify-between text-white"
            style={{ top, height, ...place }}
          >
            <ChevronUp size={12} className={clippedTop ? '' : 'invisible'} />
            <ChevronDown size={12} className={clippedBottom ? '' : 'invisible'} />
          </div>
        )}
      </div>
    )
  })
}
