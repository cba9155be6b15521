import { isOffScreen } from './isInSight'

// Whoever ticks a task, scrolls away and opens a form by a key looks elsewhere as it closes. The button that was pressed last
// has the focus again then, out of sight.

let unseen: Element | null = null

/** What the last key has pressed. */
let pressed: EventTarget | null = null
const isPress = ({ key }: KeyboardEvent) => key === 'Enter' || key === ' '
globalThis.addEventListener?.('keydown', event => (pressed = isPress(event) ? event.target : null), true)
globalThis.addEventListener?.('pointerdown', () => (pressed = null), true)

/** Whether somebody has scrolled away from it. Whoever presses it there by a key wants to come back to it. */
export const isLeftBehind = (element: Element) => element !== pressed && isOffScreen(element)

/** Enter and Space don't press it before it is seen again. */
export function guardUnseen(button: Element): void {
  if (!(button instanceof HTMLButtonElement)) return
  unseen = button
  // After the page's own keys.
  window.addEventListener('keydown', ignoreUnseenPress)
}

/** What takes the place of such a button, when that is drawn anew, is as unseen. Answers whether it was one. */
export function inheritUnseen(heir: Element, former: Element): boolean {
  if (former !== unseen || !isOffScreen(heir)) return false
  unseen = heir
  return true
}

/** Whoever presses Enter twice means the form that has closed, and would open again unseen what was ticked long before. */
function ignoreUnseenPress(event: KeyboardEvent) {
  if (!unseen || event.target !== unseen) return
  if (!isOffScreen(unseen)) unseen = null
  else if (isPress(event)) event.preventDefault()
}
