/** In milliseconds: by now the click has followed the release, if there is one. */
const clickMs = 50

/** Longer than any press on a button. */
const longestPressMs = 2000

/** In milliseconds. */
const restMs = 60_000

let isHeld = false
let usedAt = Number.NEGATIVE_INFINITY
let waiting: (() => void)[] = []

/**
 * For what closes by a press outside, or when its field is left: it moves the page, and so it waits until a press that is
 * under way has found its target. It comes before whatever that press does.
 */
export function afterPress(act: () => void): void {
  if (isHeld) waiting.push(act)
  else act()
}

/** For a field's `onBlur`. That also comes when only the window is left, and then whoever types comes back to this field. */
export function afterLeaving({ target }: { target: Element }, end: () => void, whenWindowIsLeft: () => void): void {
  if (target === document.activeElement) whenWindowIsLeft()
  else afterPress(end)
}

/** For what other devices have changed: rows that move under a press would keep it from its target. */
export const pressEnd = (): Promise<void> =>
  new Promise(resolve => {
    afterPress(resolve)
    setTimeout(resolve, longestPressMs)
  })

/**
 * Whether nobody has pressed, moved or typed anything for a minute, by a clock that may be put back: then the page may scroll
 * by itself.
 */
export const isLeftAlone = () => Math.abs(Date.now() - usedAt) > restMs

function end() {
  isHeld = false
  const ready = waiting
  waiting = []
  for (const act of ready) act()
}

/** To be called once, for the whole page. */
export function watchPresses(): void {
  let timer = 0
  const listen = (types: string[], listener: () => void) => {
    for (const type of types) window.addEventListener(type, listener, { capture: true, passive: true })
  }
  listen(['pointerdown', 'pointermove', 'touchmove', 'wheel', 'keydown', 'input', 'drop'], () => {
    usedAt = Date.now()
  })
  listen(['pointerdown'], () => {
    clearTimeout(timer)
    isHeld = true
  })
  listen(['pointerup', 'touchend', 'touchcancel'], () => {
    clearTimeout(timer)
    timer = window.setTimeout(end, clickMs)
  })
  // A card that was dropped may be gone, and tell no end of its drag: a drop does, or at the latest the next key.
  listen(['click', 'drop', 'dragend', 'keydown'], end)
}
