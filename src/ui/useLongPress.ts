import { type MouseEvent, type SyntheticEvent, useEffect, useRef } from 'react'

const holdMs = 500

/** Handlers for a button that does one thing when pressed and another when held. */
export function useLongPress(onPress: () => void, onHold: () => void) {
  const timer = useRef(0)
  const wasHeld = useRef(false)
  const stop = () => clearTimeout(timer.current)
  useEffect(() => stop, [])
  return {
    onPointerDown() {
      wasHeld.current = false
      timer.current = window.setTimeout(() => {
        wasHeld.current = true
        onHold()
      }, holdMs)
    },
    onPointerUp: stop,
    onPointerLeave: stop,
    onPointerCancel: stop,
    onTouchMove: stop,
    // With a finger, holding would open the platform's menu.
    onContextMenu: (event: SyntheticEvent) => event.preventDefault(),
    onClick(event: MouseEvent) {
      // By keys there is no press before it.
      if (!wasHeld.current || event.detail === 0) onPress()
    },
  }
}
