import { memo } from 'react'
import { isPastDo, PastDoBlock } from '../../editing'
import { TaskBlock, type TaskBlockProps } from './TaskBlock'

/** In pixels, without zoom. */
const heightForTime = 40

/** An item of the day, or what was really done of it. */
export const DayBlock = memo(function DayBlock(props: TaskBlockProps) {
  const { task, zoom, top, height, left, right, width } = props
  return isPastDo(task) ? (
    <PastDoBlock
      item={task}
      zoom={zoom}
      showTime={height / zoom > heightForTime}
      style={{ top, height, left, right, width }}
    />
  ) : (
    <TaskBlock {...props} />
  )
})
