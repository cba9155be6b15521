import type { KeyboardEvent } from 'react'

/** Arrow keys, Home and End lead from one entry of a menu to another. Says whether the key was one of them. */
export function stepThrough(entries: HTMLElement[], event: KeyboardEvent): boolean {
  const at = entries.findIndex(entry => entry.matches(':focus'))
  const targets: Record<string, number> = { ArrowDown: at + 1, ArrowUp: Math.max(0, at) - 1, Home: 0, End: -1 }
  const target = targets[event.key]
  if (target === undefined) return false
  event.preventDefault()
  entries.at(target % entries.length)?.focus()
  return true
}
