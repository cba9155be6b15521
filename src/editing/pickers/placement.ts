// Where the deadline menu and its month stand in the window.

export interface WindowSize {
  width: number
  height: number
}

type Box = Pick<DOMRect, 'top' | 'right' | 'bottom'>

const edge = 8
const gap = 4
const gridSize = { width: 260, height: 340 }
/** How far above the window's foot something has to end, for a menu to open below it. */
const roomBelowAnchor = 240
const roomBelowMenu = 80

const within = (value: number, most: number) => Math.max(edge, Math.min(value, most))

/** The month lies around the point that was pressed, and keeps clear of the window's edges. */
export const monthPosition = ({ x, y }: { x: number; y: number }, { width, height }: WindowSize) => ({
  left: within(x - gridSize.width / 2, width - gridSize.width - edge),
  top: within(y - 150, height - gridSize.height - edge),
})

/** A menu over the page: flush with the right side of its anchor, below it or, near the window's foot, above it. */
export function menuPosition(anchor: Box, { width, height }: WindowSize) {
  const right = Math.max(edge, width - anchor.right)
  const hasRoom = Math.max(anchor.top, height - anchor.bottom) >= roomBelowAnchor
  // In a window that is zoomed to 400 %, say.
  if (!hasRoom) return { right, top: edge, maxHeight: height - 2 * edge }
  return height - anchor.bottom < roomBelowAnchor
    ? { right, bottom: height - anchor.top + gap }
    : { right, top: anchor.bottom + gap, maxHeight: height - anchor.bottom - gap - edge }
}

/** Whether a menu that hangs in its place ends too near the window's foot. */
export const isTooLow = (menu: Pick<Box, 'bottom'>, { height }: WindowSize) => height - menu.bottom < roomBelowMenu
