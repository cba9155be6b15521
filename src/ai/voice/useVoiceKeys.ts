import { type RefObject, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { pressedKey } from '../../editing'
import { isComposing } from '../../lib/composition'
import { topPanel } from '../../ui/escapeStack'

/** Whether nothing lies above this element. */
export const isOnTop = (element: Element | null) => topPanel()?.contains(element) !== false

interface VoiceKeys {
  area: RefObject<HTMLElement | null>
  recordButton: RefObject<HTMLElement | null>
  /** Each one is left out while it does nothing. */
  listen?(): void
  stop(): void
  type?(): void
  /** What Enter does wherever it presses nothing. */
  confirm?(): void
}

const controls = 'button, a[href], input, textarea, select, summary, [contenteditable]'

/** Space speaks while it is held, T types, Enter goes on. A key on a control belongs to that control. */
export function useVoiceKeys({ area, recordButton, listen, stop, type, confirm }: VoiceKeys) {
  const isSpaceHeld = useRef(false)

  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (event.defaultPrevented || event.ctrlKey || event.metaKey || event.altKey) return
    if (isComposing(event) || !isOnTop(area.current)) return
    const control = event.target instanceof Element ? event.target.closest(controls) : null
    const isOnRecordButton = control !== null && control === recordButton.current
    const press = (action?: () => void) => {
      event.preventDefault()
      if (!event.repeat) action?.()
    }
    if (event.key === ' ' && (isSpaceHeld.current || (listen && (!control || isOnRecordButton)))) {
      // Where a finger taps, Space is a press of the button.
      if (matchMedia('(pointer: coarse)').matches) return
      press(() => {
        isSpaceHeld.current = true
        listen?.()
      })
    }
    if (pressedKey(event)?.toLowerCase() === 't' && type && !control?.matches('input, textarea, select')) press(type)
    if (event.key === 'Enter' && confirm && !control) press(confirm)
  })
  const endSpace = useEffectEvent((event?: KeyboardEvent) => {
    if (!isSpaceHeld.current || (event && event.key !== ' ')) return
    // Firefox would press the button now.
    event?.preventDefault()
    isSpaceHeld.current = false
    stop()
  })

  // Before the page shows the button: somebody quick holds Space already.
  useLayoutEffect(() => {
    const press = (event: KeyboardEvent) => onKeyDown(event)
    const release = (event: KeyboardEvent) => endSpace(event)
    // A key that is released in another window never tells.
    const leave = () => endSpace()
    window.addEventListener('keydown', press)
    window.addEventListener('keyup', release)
    window.addEventListener('blur', leave)
    return () => {
      window.removeEventListener('keydown', press)
      window.removeEventListener('keyup', release)
      window.removeEventListener('blur', leave)
    }
  }, [])
}
