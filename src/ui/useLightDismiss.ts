import { type RefObject, useEffect, useEffectEvent } from 'react'
import { useEscape } from './escapeStack'

/** Closes what lies lightly over the page: by Escape, and by a press outside of it. */
export function useLightDismiss(element: RefObject<HTMLElement | null>, isOpen: boolean, onClose: () => void) {
  useEscape(isOpen, onClose)
  const closeFromOutside = useEffectEvent((event: PointerEvent) => {
    if (!(event.target instanceof Node && element.current?.contains(event.target))) onClose()
  })
  useEffect(() => {
    if (!isOpen) return
    const listen = (event: PointerEvent) => closeFromOutside(event)
    window.addEventListener('pointerdown', listen, true)
    return () => window.removeEventListener('pointerdown', listen, true)
  }, [isOpen])
}
