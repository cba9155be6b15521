import { type KeyboardEvent, useState } from 'react'
import { isComposing } from '../lib/composition'
import { isLeaving } from '../lib/pageLeaving'
import { useBeforeGone } from './useBeforeGone'

/**
 * The text of a field that counts when the field is left, also by closing the settings. When the page is hidden it may
 * end without a word: what `isWhole` is taken then, while the field keeps its text.
 */
export function useCommittedText(stored: string, commit: (text: string) => void, isWhole = (_text: string) => true) {
  const [typed, setTyped] = useState<string | null>(null)
  const take = () => typed !== null && typed !== stored && commit(typed)
  function finish() {
    take()
    setTyped(null)
  }
  useBeforeGone(() => {
    if (!isLeaving() || isWhole(typed ?? '')) take()
  })
  return {
    value: typed ?? stored,
    onChange: (event: { target: { value: string } }) => setTyped(event.target.value),
    onBlur({ target }: { target: Element }) {
      // Only the window was left, and the user comes back to this field.
      if (target !== document.activeElement || isWhole(typed ?? '')) finish()
    },
    /** Enter counts like leaving the field, and keeps the place of whoever works by keys. */
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (event.key !== 'Enter' || isComposing(event.nativeEvent)) return
      // A form around it has fields of its own to send.
      event.preventDefault()
      // A finger's keyboard closes.
      if (matchMedia('(pointer: coarse)').matches) event.currentTarget.blur()
      else finish()
    },
  }
}
