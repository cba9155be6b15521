import { useLayoutEffect, useRef, useState } from 'react'
import { useAppContext } from '../../core'
import type { Task } from '../../tasks'
import { hasToastButtons } from '../../ui/Toast'
import { CardNotes } from './CardNotes'
import { cardGround } from './cardGround'

/** In pixels, to the edges of what is visible. */
const margin = 4

/** Below or above the block, in its colour. Where no scrolling brings them into sight, they move over it. */
export function NotesBesideBlock({ task, isAbove }: { task: Task; isAbove: boolean }) {
  const { darkMode, stickyHeaderRef } = useAppContext()
  const frame = useRef<HTMLDivElement>(null)
  const count = task.subtasks?.length ?? 0
  /** Each makes the notes higher. One that goes moves nothing: the next press may be meant for what lies there. */
  const [most, setMost] = useState(count)
  /** At the window's foot, it would lie on them. */
  const [hasToast] = useState(hasToastButtons)
  if (count > most) setMost(count)
  useLayoutEffect(() => {
    const element = frame.current
    if (!element) return
    element.style.margin = ''
    const { clientWidth, clientHeight } = document.documentElement
    const moveInside = (side: 'marginLeft' | 'marginTop' | 'marginBottom', room: number) => {
      if (room < margin) element.style[side] = `${(room - margin) / (element.currentCSSZoom || 1)}px`
    }
    moveInside('marginLeft', clientWidth - element.getBoundingClientRect().right)
    // After a menu that opened them has given the focus back to the block.
    const scroll = requestAnimationFrame(() => {
      element.scrollIntoView({ block: 'nearest' })
      const { top, bottom } = element.getBoundingClientRect()
      if (isAbove) moveInside('marginBottom', top - (stickyHeaderRef.current?.getBoundingClientRect().bottom ?? 0))
      else moveInside('marginTop', clientHeight - bottom)
    })
    return () => cancelAnimationFrame(scroll)
  }, [isAbove, stickyHeaderRef, most])
  return (
    <div
      ref={frame}
      className={`absolute left-0 max-h-[65dvh] w-full min-w-72 overflow-y-auto scroll-mt-[calc(var(--header-height)+0.5rem)] scroll-mb-24 ${hasToast ? '' : 'in-[[data-date-column]:not(:last-child)]:scroll-mb-2'} rounded-lg p-1 shadow-float ${isAbove ? 'bottom-full mb-1' : 'top-full mt-1'}`}
      style={cardGround(task, darkMode)}
    >
      <CardNotes task={task} />
    </div>
  )
}
