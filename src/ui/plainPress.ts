import type { MouseEvent } from 'react'
import { hasPressClosedTop } from './escapeStack'

// Cards and rows can be pressed as a whole, and much else is done on them that ends with a click.

/** In pixels, for the mouse: of a finger, which is never still, the browser tells whether it only taps. */
const stillDistance = 4

/** In milliseconds, for a finger: held longer, it means something else. */
const longestTapMs = 500

/** In milliseconds: the second press of a double one comes sooner. */
const doublePressMs = 300

/** How the last press has begun. */
let start = { x: 0, y: 0, at: 0, isMouse: false, field: null as Element | null, path: [] as EventTarget[] }

function notePress(event: PointerEvent) {
  const { clientX: x, clientY: y, timeStamp: at, pointerType } = event
  const { activeElement } = document
  const field = activeElement?.matches(':read-write') ? activeElement : null
  start = { x, y, at, isMouse: pointerType === 'mouse', field, path: event.composedPath() }
}
globalThis.addEventListener?.('pointerdown', notePress, true)

/**
 * Whether a click is all that its press was: a mouse that pulls or selects text ends with one, too, and so does a finger
 * beneath which something else has come. A press that has closed a menu has done enough, and so has a finger that has left
 * a field of the same card.
 */
export function isPlainPress({ detail, clientX, clientY, timeStamp, currentTarget }: MouseEvent): boolean {
  // Of a click by keys there is no press.
  if (detail === 0) return true
  const { x, y, at, isMouse, field, path } = start
  const isPress = isMouse
    ? Math.hypot(clientX - x, clientY - y) <= stillDistance
    : timeStamp - at < longestTapMs && !currentTarget.contains(field)
  return isPress && path.includes(currentTarget) && !hasPressClosedTop()
}

/** For what one press does where a double one does something else. */
export function unlessPressedAgain(act: () => void): void {
  const timer = setTimeout(act, doublePressMs)
  window.addEventListener('pointerdown', () => clearTimeout(timer), { capture: true, once: true })
}
