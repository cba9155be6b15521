import type { RefObject } from 'react'
import { endOfWords } from '../lib/titleText'

/**
 * Selects a part of the title with which a form for a new task has just been opened. Words that were typed for it earlier
 * stay: the next ones go on behind them.
 */
export function selectInTitle(fieldRef: RefObject<HTMLInputElement | null>, title: string, part: [number, number]) {
  // The form stands by then, and no key has come yet.
  queueMicrotask(() => {
    const field = fieldRef.current
    if (!field || field !== document.activeElement) return
    const end = endOfWords(field.value)
    field.setSelectionRange(...(field.value === title ? part : ([end, end] as const)))
  })
}
