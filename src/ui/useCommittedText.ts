import { useState } from 'react'
import { isLeaving, useBeforeGone } from './useBeforeGone'

/**
 * The text of a field that counts when the field is left, also by closing the settings. When the page is hidden it may
 * end without a word: what `isWhole` is taken then, while the field keeps its text.
 */
export function useCommittedText(stored: string, commit: (text: string) => void, isWhole = (_text: string) => true) {
  const [typed, setTyped] = useState<string | null>(null)
  const take = () => typed !== null && typed !== stored && commit(typed)
  useBeforeGone(() => {
    if (!isLeaving() || isWhole(typed ?? '')) take()
  })
  return {
    value: typed ?? stored,
    onChange: (event: { target: { value: string } }) => setTyped(event.target.value),
    onBlur({ target }: { target: Element }) {
      // Only the window was left, and the user comes back to this field.
      if (target === document.activeElement && !isWhole(typed ?? '')) return
      take()
      setTyped(null)
    },
    onKeyDown(event: { key: string; currentTarget: HTMLElement }) {
      if (event.key === 'Enter') event.currentTarget.blur()
    },
  }
}
