import { useEffect, useState } from 'react'
import { useBeforeGone } from '../../ui/useBeforeGone'

/**
 * The text of a field that counts when the field is left, also by closing the settings. Only what was typed is taken:
 * a field that nobody has touched never writes back what it began with.
 */
export function useCommittedText(stored: string, commit: (text: string) => void) {
  const [typed, setTyped] = useState<string | null>(null)
  useEffect(() => setTyped(null), [stored])
  const take = () => typed !== null && typed !== stored && commit(typed)
  useBeforeGone(take)
  return {
    value: typed ?? stored,
    onChange: (event: { target: { value: string } }) => setTyped(event.target.value),
    onBlur() {
      take()
      setTyped(null)
    },
    onKeyDown(event: { key: string; currentTarget: HTMLElement }) {
      if (event.key === 'Enter') event.currentTarget.blur()
    },
  }
}
