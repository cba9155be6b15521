import { type FocusEvent, useCallback, useState } from 'react'

const rowsOf = (area: HTMLElement) => [...area.querySelectorAll('[data-row]')]

/**
 * Whoever plans by keys must not fall off the page when the row or button with the focus goes, or the one that opened a
 * dialog: the row that has come to its place takes the focus, else the heading or the area itself. To be spread on it;
 * rows are marked by `data-row`, and what else may take the focus has a `tabIndex` of -1.
 */
export function useKeptFocus<T extends HTMLElement>() {
  const [last] = useState(() => ({ element: null as Element | null, row: 0 }))

  const watch = useCallback(
    (area: T) => {
      const keep = () => {
        if (!last.element || last.element.isConnected || document.activeElement !== document.body) return
        const rows = rowsOf(area)
        const next = rows[Math.min(last.row, rows.length - 1)]?.querySelector('button')
        const target = next ?? area.querySelector<HTMLElement>('[tabindex="-1"]') ?? area
        target.focus()
      }
      keep()
      const observer = new MutationObserver(keep)
      observer.observe(area, { childList: true, subtree: true })
      return () => observer.disconnect()
    },
    [last],
  )

  return {
    ref: watch,
    onFocus({ currentTarget, target }: FocusEvent<HTMLElement>) {
      last.element = target
      const row = rowsOf(currentTarget).findIndex(other => other.contains(target))
      if (row >= 0) last.row = row
    },
    // An element that is taken out of the page reports no blur.
    onBlur({ relatedTarget }: FocusEvent) {
      if (!relatedTarget?.closest('[role=dialog]')) last.element = null
    },
  }
}
