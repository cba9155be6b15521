import { type RefObject, useLayoutEffect } from 'react'

/** Where somebody writes on in a text that others have changed around this place. */
export function movedPlace(before: string, after: string, place: number): number {
  const [head, tail] = [before.slice(0, place), before.slice(place)]
  if (after.startsWith(head)) return place
  if (after.endsWith(tail)) return after.length - tail.length
  // Changed on both sides: the line is the same.
  const lineStart = head.lastIndexOf('\n') + 1
  const line = head.slice(lineStart) + tail.split('\n', 1)
  const found = `\n${after}\n`.indexOf(`\n${line}\n`)
  return found < 0 ? Math.min(place, after.length) : found + place - lineStart
}

/**
 * Shows the text in a field, in place of `value`: React would write all of it into the field again at each key, and when
 * another device has changed it, whoever types would go on at its end.
 */
export function useFieldText(field: RefObject<HTMLTextAreaElement | null>, text: string | undefined): void {
  useLayoutEffect(() => {
    const shown = field.current
    if (!shown || text === undefined || shown.value === text) return
    const { value, selectionStart, selectionEnd } = shown
    shown.value = text
    if (document.activeElement !== shown) return
    shown.setSelectionRange(movedPlace(value, text, selectionStart), movedPlace(value, text, selectionEnd))
  })
}
