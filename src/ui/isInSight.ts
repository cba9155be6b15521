/** Within this of an element's upper edge, its first words begin. */
const firstLine = 12

/** Whether an element's beginning can be seen: it is neither scrolled away nor covered. */
export function isInSight(element: Element): boolean {
  const { left, top, width, height } = element.getBoundingClientRect()
  return element.contains(document.elementFromPoint(left + width / 2, top + Math.min(height / 2, firstLine)))
}

/** Whether it is scrolled out of the window. */
export function isOffScreen(element: Element): boolean {
  const { top, bottom } = element.getBoundingClientRect()
  return bottom < 0 || top > innerHeight
}
