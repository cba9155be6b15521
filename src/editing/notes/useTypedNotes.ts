import { useEffect, useState } from 'react'
import { useCrashCopy } from '../../core'
import { mergeText } from '../../lib/mergeText'
import { isLeaving } from '../../lib/pageLeaving'
import { useBeforeGone } from '../../ui/useBeforeGone'
import { useTypingPause } from '../../ui/useTypingPause'

interface Typed {
  text: string
  /** The stored text that the typing began with. */
  base: string
  /** The stored text as it was drawn last. */
  seen: string
}

/** For notes that are stored trimmed: whoever only looks into another window comes back and types on. */
export const trimWhenDone = (text: string) =>
  text.trim() && (!document.hasFocus() || isLeaving()) ? text : text.trim()

/**
 * Notes that are typed here while another window or a sync may change what is stored. Stored with `save`, and at the
 * latest when the field or the page goes; with `atOnce`, letter by letter. `name` tells whose notes they are.
 */
export function useTypedNotes(name: string, stored: string, store: (text: string) => void, atOnce: boolean) {
  // What is stored letter by letter belongs to a form, which keeps it.
  const copy = useCrashCopy<Pick<Typed, 'text' | 'base'>>(atOnce ? 'form' : name)
  const [begun] = useState(() => copy.left && mergeText(copy.left.base, copy.left.text, stored))
  const [typed, setTyped] = useState<Typed>({ text: begun ?? stored, base: stored, seen: stored })
  const isTouched = typed.text !== typed.base
  if (stored !== typed.seen) {
    // The field may stand elsewhere now: the one that has gone stores the words with which this one has begun, some trimmed.
    const base = isTouched && stored.trim() === begun?.trim() ? stored : typed.base
    setTyped(typed.text === base ? { text: stored, base: stored, seen: stored } : { ...typed, base, seen: stored })
  }

  function save() {
    copy.keep(null)
    if (!isTouched) return
    const text = mergeText(typed.base, typed.text, stored)
    setTyped({ text, base: text, seen: stored })
    store(text)
  }
  useBeforeGone(save)
  const unsaved = () => (isTouched ? { text: typed.text, base: typed.base } : null)
  useEffect(() => copy.hold(unsaved()), [typed])
  useTypingPause(() => copy.keep(unsaved()))

  const type = (text: string) => setTyped(latest => ({ ...latest, text }))
  return { text: typed.text, setText: atOnce ? store : type, save }
}
