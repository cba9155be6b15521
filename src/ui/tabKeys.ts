import { type KeyboardEvent, useState } from 'react'

// Where tabs take the place of each other, the keyboard keeps its own.

/** For the row of tabs: the arrow keys, Home and End open another one. */
export function onTabKeys(event: KeyboardEvent<HTMLElement>): void {
  const tabs = [...event.currentTarget.querySelectorAll<HTMLElement>('[role=tab]')]
  const at = tabs.indexOf(event.target as HTMLElement)
  const places: Partial<Record<string, number>> = { ArrowLeft: at - 1, ArrowRight: at + 1, Home: 0, End: -1 }
  const place = places[event.key]
  if (at < 0 || place === undefined || event.altKey || event.ctrlKey || event.metaKey) return
  event.preventDefault()
  const next = tabs.at(place % tabs.length)
  next?.click()
  next?.focus()
}

/** For what a tab shows, with the tab as its `key`: who was in the old one when a key changed the tab is in the new one. */
export function usePanelFocus<T extends HTMLElement>() {
  const [ref] = useState(() => {
    let wasInside = false
    return (panel: T) => {
      if (wasInside) panel.focus({ preventScroll: true })
      return () => {
        wasInside = panel.contains(document.activeElement)
      }
    }
  })
  return { ref, tabIndex: -1 }
}
