import { type FocusEvent, useCallback, useState } from 'react'
import { isOffScreen } from './isInSight'
import { inheritUnseen } from './unseenButton'

const rows = '[data-row], [data-task-id]'
const lists = 'ul, section, [role=group]'

const nameOf = (element: Element) => element.getAttribute('aria-label') ?? element.textContent
const rowsOf = (list: Element) => [...list.querySelectorAll<HTMLElement>(rows)]
const buttonsOf = (row: Element) => [...row.querySelectorAll<HTMLElement>('button')]
/** The id of what names a list: that of a day by its hours is called by its date. */
const headOf = (list: Element) => list.getAttribute('aria-labelledby')

/** A row among its siblings, and each element around it among its own: that looks into none of the other rows. */
function pathOf(row: Element, list: Element) {
  const path: { parent: Element; index: number }[] = []
  for (let child = row; child !== list && child.parentElement; child = child.parentElement) {
    path.push({
      parent: child.parentElement,
      index: Array.prototype.indexOf.call(child.parentElement.childNodes, child),
    })
  }
  return path
}

/** The row that stands there now. */
function rowAt(path: ReturnType<typeof pathOf>, left: HTMLElement[]) {
  const place = path.find(({ parent }) => parent.isConnected)
  if (!place) return undefined
  const { parent, index } = place
  const point = document.createRange()
  point.setStart(parent, Math.min(index, parent.childNodes.length))
  point.collapse(true)
  return left.find(row => point.comparePoint(row, 0) > 0)
}

/** Where an element stands, if that is in a row. */
function placeOf(element: HTMLElement, area: Element) {
  const row = element.closest<HTMLElement>(rows)
  if (!row) return null
  const list = row.parentElement?.closest(lists) ?? area
  return {
    list,
    head: headOf(list),
    path: pathOf(row, list),
    button: buttonsOf(row).indexOf(element),
    name: nameOf(element),
  }
}

/**
 * In the row that stands there now, or in the last one, the button that does the same; else the row itself. Of an empty
 * list, and of one that shows another day by now, what names it.
 */
function heirOf({ list, head, path, button, name }: NonNullable<ReturnType<typeof placeOf>>) {
  const left = list.isConnected && headOf(list) === head ? rowsOf(list) : []
  const heir = rowAt(path, left) ?? left.at(-1)
  if (!heir) return document.getElementById(headOf(list) ?? '')
  const buttons = buttonsOf(heir)
  const same = button < 0 ? undefined : buttons.find(other => nameOf(other) === name)
  return same ?? (heir.tabIndex < 0 ? (buttons[button] ?? buttons[0]) : heir)
}

type Heir = () => HTMLElement | null | undefined

/** An area can lie in another. By each focus, who of them would take what, from within. */
const heirsOf = new WeakMap<Event, Heir[]>()

/** What is opened over the page, and a notice, only borrow the focus. */
const borrowers = '[role=dialog], [role=menu], [role=status]'

/**
 * Whoever plans by keys must not fall off the page when the row or button with the focus goes, or the one that opened a
 * dialog: the next row of its list takes the focus, else the heading. To be spread on the area that holds them.
 */
export function useKeptFocus<T extends HTMLElement>(heading = '[tabindex="-1"]') {
  const [last] = useState(() => ({
    area: null as T | null,
    element: null as Element | null,
    place: null as ReturnType<typeof placeOf>,
    heirs: [] as Heir[],
  }))

  const watch = useCallback(
    (area: T) => {
      const keep = () => {
        if (!last.element || last.element.isConnected || document.activeElement !== document.body) return
        let target: ReturnType<Heir>
        for (const heir of last.heirs) target ??= heir()
        if (!target) return
        const former = last.element
        // Under a finger or the mouse the page stays where it is, and does not jump to the focus at the next key either.
        target.focus({ preventScroll: true })
        if (inheritUnseen(target, former)) return
        if (target.matches(':focus-visible')) target.scrollIntoView({ block: 'nearest' })
        else if (isOffScreen(target)) target.blur()
      }
      // The area itself may be new: each page has its own.
      last.area = area
      keep()
      const observer = new MutationObserver(keep)
      observer.observe(area, { childList: true, subtree: true })
      // A dialog gives the focus back when it goes. What opened it may have gone before.
      observer.observe(document.body, { childList: true })
      return () => {
        last.area = null
        observer.disconnect()
      }
    },
    [last],
  )

  return {
    ref: watch,
    onFocus({ currentTarget, target, nativeEvent }: FocusEvent<HTMLElement>) {
      // React also reports what happens in a dialog that is drawn from here.
      if (!currentTarget.contains(target)) return
      last.element = target
      last.place = placeOf(target, currentTarget)
      last.heirs = heirsOf.get(nativeEvent) ?? []
      last.heirs.push(() => (last.place && heirOf(last.place)) ?? last.area?.querySelector<HTMLElement>(heading))
      heirsOf.set(nativeEvent, last.heirs)
    },
    // An element that is taken out of the page reports no blur.
    onBlur({ currentTarget, target, relatedTarget }: FocusEvent<HTMLElement>) {
      if (currentTarget.contains(target) && !relatedTarget?.closest(borrowers)) last.element = null
    },
  }
}
