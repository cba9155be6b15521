import { type RefObject, useEffect, useEffectEvent } from 'react'
import { useEscape } from './escapeStack'
import { useBackUnderFinger } from './useHistoryBackClose'

/**
 * Closes what lies lightly over the page: by Escape, a phone's Back, and a press outside of it. `opener`: the button that
 * opened it, when it lies elsewhere in the page.
 */
export function useLightDismiss(
  element: RefObject<HTMLElement | null>,
  isOpen: boolean,
  onClose: () => void,
  opener?: RefObject<HTMLElement | null>,
) {
  useEscape(isOpen, onClose)
  useBackUnderFinger(isOpen, onClose)
  const closeFromOutside = useEffectEvent((event: PointerEvent) => {
    const isInside = [element, opener].some(part => part?.current?.contains(event.target as Node))
    // A picker or menu that was opened from it lies elsewhere in the page.
    const isAbove = (event.target as Element).closest('[role=dialog]')?.contains(element.current) === false
    if (!isInside && !isAbove) onClose()
  })
  useEffect(() => {
    if (!isOpen) return
    const listen = (event: PointerEvent) => closeFromOutside(event)
    window.addEventListener('pointerdown', listen, true)
    return () => window.removeEventListener('pointerdown', listen, true)
  }, [isOpen])
}
