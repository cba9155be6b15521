import { isAndroidShell, isIosShell } from '../../platform/bridges'
import { playHaptic } from '../../platform/haptics'

interface LongPressDrag {
  /** The finger rested long enough. */
  activated: boolean
  fromIdx: number
  /** The row last under the finger. */
  overIdx: number | null
}

interface LongPressOptions {
  /** The number of the touched row, as in its `data-drag-idx`. */
  idx: number
  /** How long the finger rests before it carries the row. */
  holdMs?: number
  hitSelector?: string
  onActivate?(idx: number): void
  onOver?(idx: number): void
  onEnd?(drag: LongPressDrag): void
}

const restDistance = 10

/** Lets a held finger carry a row over others. Returns the function that calls it off. */
export function startLongPressTouchDrag(
  { touches }: Pick<TouchEvent, 'touches'>,
  { idx, hitSelector = '[data-drag-idx]', holdMs = 500, onActivate, onOver, onEnd }: LongPressOptions,
): () => void {
  const start = touches[0]
  if (!start || touches.length > 1) return () => {}
  // Copied: some browsers go on changing the same touch.
  const { clientX, clientY } = start
  const drag: LongPressDrag = { activated: false, fromIdx: idx, overIdx: null }

  const timer = setTimeout(() => {
    drag.activated = true
    getSelection()?.removeAllRanges()
    playHaptic('heavy')
    onActivate?.(idx)
  }, holdMs)

  function move(event: TouchEvent) {
    const finger = event.touches[0]
    if (!finger) return
    if (!drag.activated) {
      // The list scrolls.
      if (Math.hypot(finger.clientX - clientX, finger.clientY - clientY) > restDistance) stop()
      return
    }
    event.preventDefault()
    const row = document.elementFromPoint(finger.clientX, finger.clientY)?.closest<HTMLElement>(hitSelector)
    const over = Number.parseInt(row?.dataset.dragIdx ?? '', 10)
    if (Number.isNaN(over) || over === drag.overIdx) return
    drag.overIdx = over
    onOver?.(over)
  }
  function end(event: TouchEvent) {
    if (event.type === 'touchcancel') drag.overIdx = null
    // Else a click follows.
    else if (drag.activated && event.cancelable) event.preventDefault()
    stop()
    onEnd?.(drag)
  }
  /** Holding would open the platform's menu, or drag in its way. */
  const prevent = (event: Event) => event.preventDefault()

  const listeners = { touchmove: move, touchend: end, touchcancel: end, dragstart: prevent, contextmenu: prevent }
  function stop() {
    clearTimeout(timer)
    for (const [type, listener] of Object.entries(listeners)) {
      document.removeEventListener(type, listener as EventListener)
    }
  }
  for (const [type, listener] of Object.entries(listeners)) {
    document.addEventListener(type, listener as EventListener, { passive: false })
  }
  return stop
}

/** A tablet may say that it is a Mac. */
const isIosDevice = () =>
  isIosShell() ||
  /iPhone|iPad|iPod/.test(navigator.platform) ||
  (navigator.platform.startsWith('Mac') && navigator.maxTouchPoints > 1)

/** Whether rows are carried by a held finger here: not on iOS, where they have a grip. */
export const usesLongPressDrag = () => !isIosDevice() && (isAndroidShell() || matchMedia('(pointer: coarse)').matches)
