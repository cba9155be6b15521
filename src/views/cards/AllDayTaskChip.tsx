import { useAppContext } from '../../core'
import { isEditable, isImportedEvent, type Task } from '../../tasks'
import { AllDayTaskCard } from './AllDayTaskCard'
import { SwipeFrame } from './SwipeFrame'
import { useFingers } from './useFingers'
import { useMovableCard } from './useMovableCard'

interface AllDayTaskChipProps {
  task: Task
  /** The date of the lane in which the chip stands. */
  date: string
  fillWidth?: boolean
}

/** An all-day card in its lane, to be dragged, swiped and carried elsewhere. */
export function AllDayTaskChip({ task, date, fillWidth }: AllDayTaskChipProps) {
  const isTouched = useFingers()
  const { setTaskRef } = useAppContext()
  const card = <AllDayTaskCard task={task} fillWidth={fillWidth} />
  return (
    <div
      ref={setTaskRef(task.id)}
      className={task.completed && !isImportedEvent(task) ? 'opacity-50 has-[[role=menu]]:opacity-100' : ''}
      {...useMovableCard(task, date)}
    >
      {isTouched && isEditable(task) ? (
        <SwipeFrame task={task} source="calendar">
          {card}
        </SwipeFrame>
      ) : (
        card
      )}
    </div>
  )
}
