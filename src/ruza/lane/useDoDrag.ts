/*
 * Turns a press on a Do into a drag: window listeners follow that one pointer, publish the range
 * as a preview, and hand a patch to `onSaveEdit` on release. What a drag means is left to the
 * given `DoDrag`. One drag runs at a time, and each way out of it passes through `end`.
 */
import { type RefObject, useEffect, useState } from 'react'
import { useCommands, useWatchableState } from '../../core'
import type { Interval } from '../../lib/busyTime'
import { setDragState } from '../../views'
import type { DoPatch, RuzaRecord } from '../records'
import { type DoDrag, snapToQuarterHour } from './dragRange'

interface DoDragInput {
  lane: RefObject<HTMLElement | null>
  date: string
  hourHeight: number
  startMinute: number
  onSaveEdit(record: RuzaRecord, patch: DoPatch): void
}

export interface PressOnDo {
  button: number
  clientY: number
  pointerId: number
  stopPropagation(): void
}

/** Below this, in pixels, it is a press. */
const threshold = 5

/** The click that ends a drag opens nothing. */
function swallowClick() {
  // The click comes right after the release. The timeout takes the listener away again, so that a
  // release without a click doesn't swallow a later one.
  const swallowing = new AbortController()
  const swallow = (event: Event) => {
    event.preventDefault()
    event.stopPropagation()
  }
  window.addEventListener('click', swallow, { capture: true, signal: swallowing.signal })
  setTimeout(() => swallowing.abort())
}

/** Follows the pointer from a press on a Do. Only the preview changes on the way; the release writes. */
export function useDoDrag({ lane, date, hourHeight, startMinute, onSaveEdit }: DoDragInput) {
  const [preview, setPreview] = useWatchableState<Interval | null>(null)
  // One object for the life of the hook, so the cleanup reaches the drag that is running now.
  const [running] = useState(() => ({ cancel: () => {} }))

  const { minuteAt, startDrag } = useCommands({
    // The lane is measured anew each time, as it may have scrolled. With its top at 100, 60 pixels
    // an hour and a start at 480, a pointer at 250 gives 630.
    minuteAt: (clientY: number) =>
      startMinute + ((clientY - (lane.current?.getBoundingClientRect().top ?? 0)) / hourHeight) * 60,

    startDrag(press: PressOnDo, record: RuzaRecord, { toRange, toPatch }: DoDrag) {
      if (press.button !== 0) return
      running.cancel()
      const pressedMinute = minuteAt(press.clientY)
      const listening = new AbortController()
      const { signal } = listening
      let hasMoved = false

      function end() {
        listening.abort()
        setPreview(null)
        running.cancel = () => {}
        // Delayed, so that the click after the release still finds the drag going on.
        if (hasMoved) setTimeout(() => setDragState({ isResizing: false }))
      }
      function follow({ clientY }: PointerEvent) {
        const isDrag = Math.abs(clientY - press.clientY) >= threshold
        if (isDrag && !hasMoved) {
          hasMoved = true
          setDragState({ isResizing: true, hoverPreviewTime: null, hoverPreviewDate: null })
        }
        const minute = minuteAt(clientY)
        // Back within the threshold there is no range, and a release there counts as a press
        // again.
        const range = isDrag ? toRange(snapToQuarterHour(minute), minute - pressedMinute) : null
        const shown = preview.now()
        if (range?.start !== shown?.start || range?.end !== shown?.end) setPreview(range)
        // False means a press. An object with a null range is a drag that changes nothing, whose
        // click is still swallowed.
        return isDrag && { range }
      }
      const ofThisPress = (listener: (event: PointerEvent) => void) => (event: PointerEvent) => {
        if (event.pointerId === press.pointerId) listener(event)
      }
      const release = (event: PointerEvent) => {
        const drag = follow(event)
        end()
        if (!drag) return
        swallowClick()
        const patch = drag.range && toPatch(drag.range)
        if (patch) onSaveEdit(record, patch)
      }
      window.addEventListener('pointermove', ofThisPress(follow), { signal })
      window.addEventListener('pointerup', ofThisPress(release), { signal })
      window.addEventListener('pointercancel', ofThisPress(end), { signal })
      window.addEventListener('blur', end, { signal })
      window.addEventListener(
        'keydown',
        event => {
          if (event.key !== 'Escape') return
          event.preventDefault()
          // Keeps the same Escape from reaching other listeners as well.
          event.stopImmediatePropagation()
          end()
        },
        { capture: true, signal },
      )
      running.cancel = end
    },
  })

  // Leaving the date or unmounting drops the drag without writing.
  useEffect(() => () => running.cancel(), [date, running])
  return { preview, minuteAt, startDrag }
}
