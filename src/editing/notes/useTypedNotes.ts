import { useState } from 'react'
import { mergeText } from '../../lib/mergeText'
import { useBeforeGone } from '../../ui/useBeforeGone'

interface Typed {
  text: string
  /** The stored text that the typing began with. */
  base: string
  /** The stored text as it was drawn last. */
  seen: string
}

/**
 * Notes that are typed here while another window or a sync may change what is stored. Stored with `save`, and at the
 * latest when the field or the page goes; with `atOnce`, letter by letter.
 */
export function useTypedNotes(stored: string, store: (text: string) => void, atOnce: boolean) {
  const [typed, setTyped] = useState<Typed>({ text: stored, base: stored, seen: stored })
  const isTouched = typed.text !== typed.base
  if (stored !== typed.seen) {
    setTyped(isTouched ? { ...typed, seen: stored } : { text: stored, base: stored, seen: stored })
  }

  function save() {
    if (!isTouched) return
    const text = mergeText(typed.base, typed.text, stored)
    setTyped({ text, base: text, seen: stored })
    store(text)
  }
  useBeforeGone(save)

  const type = (text: string) => setTyped(latest => ({ ...latest, text }))
  return { text: typed.text, setText: atOnce ? store : type, save }
}
