const edgeZone = 60
const step = 8
const stepMs = 16

type ScrollDirection = -1 | 0 | 1

/** Where to scroll when something is held near the upper or lower edge of what is visible. */
export function edgeDirection(y: number, top: number, bottom: number): ScrollDirection {
  if (y > top && y - top < edgeZone) return -1
  return y < bottom && bottom - y < edgeZone ? 1 : 0
}

export function createAutoScroll() {
  let timer: ReturnType<typeof setInterval> | undefined
  let present: ScrollDirection = 0
  return {
    /** Goes on that way until told otherwise; 0 stops. */
    steer(direction: ScrollDirection, element: Element | null, onStep = () => {}) {
      if (direction === present) return
      present = direction
      clearInterval(timer)
      if (!direction || !element) return
      timer = setInterval(() => {
        element.scrollTop += direction * step
        onStep()
      }, stepMs)
    },
  }
}

export type AutoScroll = ReturnType<typeof createAutoScroll>
