import { type FocusEvent, useCallback, useState } from 'react'

const indexIn = (elements: Iterable<Element>, element: Element) => [...elements].indexOf(element)

/** Where an element stands, if that is in a row: rows are marked by `data-row`. */
function placeOf(element: Element) {
  const row = element.closest('[data-row]')
  const list = row?.parentElement
  if (!row || !list) return null
  return { list, row: indexIn(list.children, row), button: indexIn(row.querySelectorAll('button'), element) }
}

/** The same button of the row that stands there now, or of the last one. */
function buttonAt({ list, row, button }: NonNullable<ReturnType<typeof placeOf>>) {
  const heir = list.isConnected ? (list.children[row] ?? list.lastElementChild) : null
  return heir?.querySelectorAll('button')[button]
}

/**
 * Whoever plans by keys must not fall off the page when the row or button with the focus goes, or the one that opened a
 * dialog: the next row of its list takes the focus, else the heading, which has a `tabIndex` of -1. To be spread on the
 * area that holds them.
 */
export function useKeptFocus<T extends HTMLElement>() {
  const [last] = useState(() => ({ element: null as Element | null, place: null as ReturnType<typeof placeOf> }))

  const watch = useCallback(
    (area: T) => {
      const keep = () => {
        if (!last.element || last.element.isConnected || document.activeElement !== document.body) return
        const target = (last.place && buttonAt(last.place)) ?? area.querySelector<HTMLElement>('[tabindex="-1"]')
        // Under a finger or the mouse the page stays where it is.
        target?.focus({ preventScroll: true })
        if (target?.matches(':focus-visible')) target.scrollIntoView({ block: 'nearest' })
      }
      // The area itself may be new: each page has its own.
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
      // React also reports what happens in a dialog that is drawn from here.
      if (!currentTarget.contains(target)) return
      last.element = target
      last.place = placeOf(target)
    },
    // An element that is taken out of the page reports no blur.
    onBlur({ currentTarget, target, relatedTarget }: FocusEvent<HTMLElement>) {
      if (currentTarget.contains(target) && !relatedTarget?.closest('[role=dialog], [role=menu]')) last.element = null
    },
  }
}
