import { type ComponentPropsWithoutRef, type ReactElement, useLayoutEffect, useRef } from 'react'
import { longestRun } from '../lib/longestRun'

interface ArrangedListProps extends ComponentPropsWithoutRef<'ul'> {
  /** Each with a key, and with its index as `data-place`. */
  children: ReactElement[]
}

/**
 * A long list whose rows change places. To bring one row forward, React takes all that it passes out of the page and puts
 * them in again. So React gets the rows in an order that never changes, and the few that have moved are moved here.
 */
export function ArrangedList({ children, ...list }: ArrangedListProps) {
  const ref = useRef<HTMLUListElement>(null)
  useLayoutEffect(() => {
    if (ref.current) arrange(ref.current)
  })
  return (
    <ul ref={ref} {...list}>
      {children.toSorted((one, other) => (String(one.key) < String(other.key) ? -1 : 1))}
    </ul>
  )
}

const placeOf = (row: Element) => Number(row.getAttribute('data-place'))

function arrange(list: HTMLElement) {
  const rows = [...list.children]
  const staying = longestRun(rows.map(placeOf))
  const focused = document.activeElement
  let next: Element | null = null
  for (const row of rows.sort((one, other) => placeOf(other) - placeOf(one))) {
    if (!staying.has(placeOf(row))) list.insertBefore(row, next)
    next = row
  }
  if (focused instanceof HTMLElement && focused !== document.activeElement) focused.focus({ preventScroll: true })
}
