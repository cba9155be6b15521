import { type PointerEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { topPanel } from './escapeStack'
import {
  createSheetController,
  type PageDirection,
  type SheetCloseReason,
  type SheetController,
} from './sheetController'
import { takeSheetEntryBack } from './sheetHistory'

interface BottomSheetInput {
  open: boolean
  /** Marks the sheet's entry in the browser's history. */
  key: string
  /** A finger on the content doesn't move it, only one on the grab handle. */
  isFixed?: boolean
  onClose(reason: SheetCloseReason): void
  onPage?(direction: PageDirection): void
}

interface Point {
  clientX: number
  clientY: number
}

/**
 * Binds a sheet to its gestures. `handleProps` belong to the grab handle, `contentProps` to what scrolls below it, both
 * within one `Layer`. Draw it `dragOffset` px lower, without a transition while `dragging`.
 */
export function useBottomSheet({ open, key, isFixed, onClose, onPage }: BottomSheetInput) {
  const content = useRef<HTMLDivElement>(null)
  const controller = useRef<SheetController>(null)
  const [dragOffset, setDragOffset] = useState(0)
  const [dragging, setDragging] = useState(false)
  const close = useEffectEvent(onClose)
  const page = useEffectEvent((direction: PageDirection) => onPage?.(direction))

  function begin({ clientX, clientY }: Point, scrollTop = 0) {
    controller.current?.onDragStart({ x: clientX, y: clientY, t: performance.now() }, scrollTop)
    setDragging(true)
  }
  function move({ clientX, clientY }: Point): number {
    const offset = controller.current?.onDragMove({ x: clientX, y: clientY, t: performance.now() }) ?? 0
    setDragOffset(offset)
    return offset
  }
  /** After a dismissal the sheet stays where it was pulled to, until it goes. */
  function end() {
    if (!controller.current?.isDragging()) return
    if (!controller.current.onDragEnd()) setDragOffset(0)
    setDragging(false)
  }
  const gestures = useEffectEvent((event: TouchEvent) => {
    const [finger] = event.touches
    if (isFixed) return
    if (event.type === 'touchstart' && finger) begin(finger, content.current?.scrollTop)
    else if (event.type !== 'touchmove') end()
    // What moves the sheet must not scroll as well.
    else if (finger && move(finger) > 0 && event.cancelable) event.preventDefault()
  })

  useEffect(() => {
    if (!open) return
    const opened = createSheetController({
      key,
      onClose: reason => close(reason),
      onPage: direction => page(direction),
      hasInnerOverlay: () => !topPanel()?.contains(content.current),
    })
    controller.current = opened
    setDragOffset(0)
    opened.open()
    return () => {
      opened.dispose()
      // The sheet may go with what it stands in, without having been closed.
      takeSheetEntryBack(key)
    }
  }, [open, key])

  useEffect(() => {
    const element = content.current
    if (!open || !element) return
    const listen = (event: TouchEvent) => gestures(event)
    const types = ['touchstart', 'touchmove', 'touchend', 'touchcancel'] as const
    // React's own listeners can't hold back scrolling.
    for (const type of types) element.addEventListener(type, listen, { passive: false })
    return () => {
      for (const type of types) element.removeEventListener(type, listen)
    }
  }, [open])

  return {
    dismiss: () => controller.current?.dismiss('button'),
    dragOffset,
    dragging,
    handleProps: {
      style: { touchAction: 'none' },
      onPointerDown: (event: PointerEvent) => begin(event),
      onPointerMove(event: PointerEvent) {
        if (!controller.current?.isDragging()) return
        event.currentTarget.setPointerCapture(event.pointerId)
        move(event)
      },
      onPointerUp: end,
      onPointerCancel: end,
    },
    contentProps: { ref: content, style: { touchAction: 'pan-y' } },
  }
}
