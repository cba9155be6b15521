import { type ComponentPropsWithoutRef, type ReactElement, useLayoutEffect, useRef } from 'react'
import { longestRun } from '../lib/longestRun'
import { isTextTarget } from '../lib/textTarget'

interface ArrangedListProps extends ComponentPropsWithoutRef<'ul'> {
  /** Each with a key, which its element bears as `data-key`. */
  children: ReactElement[]
}

/**
 * A long list whose rows change places. To bring one row forward, React takes all that it passes out of the page and puts
 * them in again. So React gets the rows in an order that never changes, and the few that have moved are moved here.
 */
export function ArrangedList({ children, ...list }: ArrangedListProps) {
  const ref = useRef<HTMLUListElement>(null)
  useLayoutEffect(() => {
    if (ref.current) arrange(ref.current, new Map(children.map(({ key }, place) => [key, place])))
  })
  return (
    <ul ref={ref} {...list}>
      {children.toSorted((one, other) => (String(one.key) < String(other.key) ? -1 : 1))}
    </ul>
  )
}

function arrange(list: HTMLElement, places: Map<string | null, number>) {
  const rows = Array.from(list.children, row => ({ row, place: places.get(row.getAttribute('data-key')) ?? 0 }))
  const focused = document.activeElement
  // A field that is moved hears that it was left, and ends its edit: the other rows go around it.
  const typedAt = isTextTarget(focused) ? rows.findIndex(({ row }) => row.contains(focused)) : -1
  const typedPlace = rows[typedAt]?.place ?? -1
  const onTheirSide = rows.filter(({ place }, index) => index > typedAt === place > typedPlace)
  const staying = longestRun(onTheirSide.map(({ place }) => place))
  let next: Element | null = null
  for (const { row, place } of rows.sort((one, other) => other.place - one.place)) {
    if (!staying.has(place)) list.insertBefore(row, next)
    next = row
  }
  if (focused instanceof HTMLElement && focused !== document.activeElement) focused.focus({ preventScroll: true })
}
