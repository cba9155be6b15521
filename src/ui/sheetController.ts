import { isTextTarget } from '../lib/textTarget'
import { addSheetEntry, type HistoryWindow, holdsSheetEntry, takeSheetEntryBack } from './sheetHistory'

// How a sheet that rises from the bottom of the screen is closed and paged: by Back, by pulling and swiping, by arrow
// keys. Escape closes it as it does every layer.

export type SheetCloseReason = 'back' | 'pull' | 'edge-swipe' | 'button'
export type PageDirection = 1 | -1

interface Travel {
  dx: number
  dy: number
}

const pullDistance = 120
const pullSpeed = 0.6
const edgeWidth = 24
const pageDistance = 80
const pageSpeed = 0.5
/** However fast: less is no gesture. */
const shortestFlick = 24
const axisDistance = 10

const isFlick = (distance: number, ms: number, speed: number) =>
  ms > 0 && distance / ms >= speed && distance >= shortestFlick

export const shouldDismissByPull = ({ dy, dtMs, scrollTop }: { dy: number; dtMs: number; scrollTop: number }) =>
  dy > 0 && scrollTop <= 0 && (dy >= pullDistance || isFlick(dy, dtMs, pullSpeed))

export const isEdgeSwipeBack = ({ startX, dx, dy }: Travel & { startX: number }) =>
  startX <= edgeWidth && dx >= pageDistance && Math.abs(dy) < dx

/** Along which axis a drag goes on; null as long as that is open. */
export function lockDragAxis({ dx, dy }: Travel): 'x' | 'y' | null {
  if (Math.hypot(dx, dy) < axisDistance) return null
  return Math.abs(dx) > Math.abs(dy) ? 'x' : 'y'
}

/** A swipe to the left brings the next page; 0 is none. */
export function swipePageDirection({ dx, dtMs }: { dx: number; dtMs: number }): PageDirection | 0 {
  const distance = Math.abs(dx)
  if (distance < pageDistance && !isFlick(distance, dtMs, pageSpeed)) return 0
  return dx < 0 ? 1 : -1
}

interface SheetControllerInput {
  /** Marks the sheet's entry in the browser's history. */
  key: string
  onClose(reason: SheetCloseReason): void
  onPage?(direction: PageDirection): void
  /** Something lies over the sheet and has the keys. */
  hasInnerOverlay(): boolean
  win?: HistoryWindow
}

interface DragPoint {
  x: number
  y: number
  /** Milliseconds. */
  t: number
}

interface Drag extends Travel {
  start: DragPoint
  scrollTop: number
  dtMs: number
  axis: 'x' | 'y' | null
}

export function createSheetController({ key, onClose, onPage, hasInnerOverlay, win = window }: SheetControllerInput) {
  let isClosed = false
  let drag: Drag | null = null
  let callOffEntry = () => {}

  function close(reason: SheetCloseReason) {
    if (isClosed) return
    isClosed = true
    onClose(reason)
  }

  /** While the sheet's entry is the present one, going back is what closes it. */
  function dismiss(reason: SheetCloseReason) {
    if (!isClosed && !takeSheetEntryBack(key, win)) close(reason)
  }

  function page(direction: PageDirection) {
    if (!isClosed) onPage?.(direction)
  }

  function onPopState() {
    if (!holdsSheetEntry(key, win)) close('back')
  }

  function onKeyDown(event: KeyboardEvent) {
    if (event.key !== 'ArrowLeft' && event.key !== 'ArrowRight') return
    // With a modifier, the arrows are the browser's.
    const isClaimed = event.defaultPrevented || event.altKey || event.ctrlKey || event.metaKey
    if (isClaimed || isTextTarget(event.target) || hasInnerOverlay()) return
    event.preventDefault()
    page(event.key === 'ArrowRight' ? 1 : -1)
  }

  return {
    open() {
      win.addEventListener('keydown', onKeyDown)
      callOffEntry = addSheetEntry(key, () => win.addEventListener('popstate', onPopState), win)
    },
    /** Leaves the history as it is: the sheet may be opened again at once. */
    dispose() {
      callOffEntry()
      win.removeEventListener('keydown', onKeyDown)
      win.removeEventListener('popstate', onPopState)
    },
    dismiss,
    isDragging: () => drag !== null,
    /** `scrollTop`: how far the content under the finger is scrolled down. */
    onDragStart(start: DragPoint, scrollTop = 0) {
      drag = { start, scrollTop, dx: 0, dy: 0, dtMs: 0, axis: null }
    },
    /** Answers how far the sheet follows downwards. */
    onDragMove({ x, y, t }: DragPoint): number {
      if (!drag) return 0
      drag.dx = x - drag.start.x
      drag.dy = y - drag.start.y
      drag.dtMs = t - drag.start.t
      drag.axis ??= lockDragAxis(drag)
      return drag.axis === 'y' && drag.scrollTop <= 0 ? Math.max(0, drag.dy) : 0
    },
    /** Answers whether the drag has dismissed the sheet. */
    onDragEnd(): boolean {
      const ended = drag
      drag = null
      if (ended?.axis === 'y' && shouldDismissByPull(ended)) {
        dismiss('pull')
        return true
      }
      if (ended?.axis !== 'x') return false
      if (isEdgeSwipeBack({ startX: ended.start.x, ...ended })) {
        dismiss('edge-swipe')
        return true
      }
      const direction = swipePageDirection(ended)
      if (direction) page(direction)
      return false
    },
  }
}

export type SheetController = ReturnType<typeof createSheetController>
