// A card that slides sideways under the finger. Beside it stand two hidden strips, which say what each side does.

export type SwipeSide = 'left' | 'right'

const lockDistance = 10
const committingShare = 0.4
const slideMs = 200

/** `touched`: where the touch handlers are. The nearest `data-swipe-container` around it slides, else it does itself. */
export function createSwipe(touched: HTMLElement) {
  const card = touched.closest<HTMLElement>('[data-swipe-container]') ?? touched
  const strips = [...(card.parentElement?.querySelectorAll<HTMLElement>(':scope > [data-swipe-strip]') ?? [])]
  let side: SwipeSide | null = null
  let isScroll = false
  let offset = 0

  function putBack() {
    card.style.transform = ''
    card.style.transition = ''
    for (const strip of strips) strip.hidden = true
  }

  function slideTo(x: number, then = () => {}) {
    card.style.transition = `transform ${slideMs}ms ease-out`
    card.style.transform = `translateX(${x}px)`
    setTimeout(() => {
      then()
      putBack()
    }, slideMs)
  }

  return {
    /** True as long as the card follows: the page must not scroll then. */
    follow(dx: number, dy: number): boolean {
      if (!side && !isScroll && Math.max(Math.abs(dx), Math.abs(dy)) >= lockDistance) {
        isScroll = Math.abs(dy) > Math.abs(dx)
        if (!isScroll) side = dx > 0 ? 'right' : 'left'
        for (const strip of strips) strip.hidden = strip.dataset.swipeStrip !== side
      }
      if (!side) return false
      offset = dx
      card.style.transition = 'none'
      card.style.transform = `translateX(${dx}px)`
      return true
    },
    /** Lets the card go. Far enough out it leaves on that side and `act` runs, else it slides back. */
    release(act: (side: SwipeSide) => void) {
      const width = card.offsetWidth
      const outwards = side === 'left' ? -1 : 1
      if (!side) putBack()
      else if (offset * outwards > width * committingShare) {
        const left = side
        slideTo(width * outwards, () => act(left))
      } else slideTo(0)
    },
    putBack,
  }
}

export type Swipe = ReturnType<typeof createSwipe>
