import { type RefObject, useEffect, useEffectEvent } from 'react'

/**
 * Takes "^" out of what is typed into a field. On many keyboards it is a dead key, which only ever arrives as text, or
 * as the end of a composition that can't be held back.
 */
export function useCaretSign(
  field: RefObject<HTMLInputElement | null>,
  isOn: boolean,
  /** `without` is the text when the sign stands in it already. */
  onSign: (without?: { text: string; caret: number }) => void,
) {
  const take = useEffectEvent(onSign)
  useEffect(() => {
    const input = field.current
    if (!input || !isOn) return
    const beforeInput = (event: InputEvent) => {
      if (event.data !== '^' || event.isComposing || !event.cancelable) return
      event.preventDefault()
      take()
    }
    const compositionEnd = ({ data }: CompositionEvent) => {
      const { value, selectionStart } = input
      const caret = (selectionStart ?? value.length) - 1
      if (data === '^' && value[caret] === '^') take({ text: value.slice(0, caret) + value.slice(caret + 1), caret })
    }
    input.addEventListener('beforeinput', beforeInput)
    input.addEventListener('compositionend', compositionEnd)
    return () => {
      input.removeEventListener('beforeinput', beforeInput)
      input.removeEventListener('compositionend', compositionEnd)
    }
  }, [field, isOn])
}
