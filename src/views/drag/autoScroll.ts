const edgeZone = 60
const step = 8
const stepMs = 16
/** No hand goes straight. */
const tremble = 15

type ScrollDirection = -1 | 0 | 1

/** Where to scroll when something is held near the upper or lower edge of what is visible. */
function edgeDirection(y: number, top: number, bottom: number): ScrollDirection {
  if (y > top && y - top < edgeZone) return -1
  return y < bottom && bottom - y < edgeZone ? 1 : 0
}

export function createAutoScroll() {
  let timer: ReturnType<typeof setInterval> | undefined
  let present: ScrollDirection = 0
  let liftedAt: number | null = null

  /** Goes on that way until told otherwise; 0 stops. */
  function steer(direction: ScrollDirection, element: Element | null, onStep = () => {}) {
    if (direction === present) return
    present = direction
    clearInterval(timer)
    if (!direction || !element) return
    timer = setInterval(() => {
      element.scrollTop += direction * step
      onStep()
    }, stepMs)
  }

  return {
    /** Until what is lifted has left the edge there, only the way towards that edge scrolls: no day goes against the hand. */
    lift(y: number) {
      liftedAt = y
    },
    /** `top`: where in the window one sees what scrolls begin. */
    follow(y: number, element: Element, top: number, onStep?: () => void) {
      const direction = edgeDirection(y, top, element.getBoundingClientRect().bottom)
      if (!direction && y > top) liftedAt = null
      const isLeaving = liftedAt !== null && (y - liftedAt) * direction < tremble
      steer(isLeaving ? 0 : direction, element, onStep)
    },
    stop() {
      liftedAt = null
      steer(0, null)
    },
  }
}

export type AutoScroll = ReturnType<typeof createAutoScroll>
