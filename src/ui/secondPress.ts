import { watchLayers } from './escapeStack'

/** In milliseconds: whoever presses the same place again so soon means one thing. */
const doublePressMs = 500
/** In milliseconds: nobody sooner answers what has come into sight. Where it comes at once, these pass with those above. */
const answerMs = 350
/** In pixels: fingers are not exact. */
const samePlace = 16

const controls = 'button, a[href], input, select, textarea, label, summary, [role], [tabindex]'

/**
 * Ignores the second press of a double one when something else has come under the pointer meanwhile: the next row, or
 * what a closed dialog has covered. It looks at presses: one click may be passed on, by a label to its field. To be called
 * before anybody else listens.
 */
export function ignoreSecondPress(): void {
  /** `until` then, a press at the same place is the second one. */
  let first = { control: null as Element | null, x: 0, y: 0, until: Number.NEGATIVE_INFINITY }
  let isIgnored = false
  let hasClicked = false

  function judge({ target, button, clientX: x, clientY: y, timeStamp: at }: PointerEvent) {
    isIgnored = false
    hasClicked = false
    if (!(target instanceof Element) || button !== 0) return
    const control = target.closest(controls) ?? target
    const isSecond = at < first.until && Math.hypot(x - first.x, y - first.y) < samePlace
    // A text field that the first press has opened takes the second, which selects a word.
    isIgnored = isSecond && control !== first.control && !control.matches(':read-write')
    const until = at + doublePressMs
    // The third of a triple press still belongs to the first.
    if (isIgnored) Object.assign(first, { x, y, until: Math.max(until, first.until) })
    else first = { control, x, y, until }
  }

  /** On a slow phone, what a click opens is seen long after it. A press that comes before can't be meant for it. */
  function awaitSight() {
    const press = first
    const { until } = press
    if (!hasClicked || !Number.isFinite(until)) return
    press.until = Number.POSITIVE_INFINITY
    const noteSight = (now: number) => {
      if (press.until === Number.POSITIVE_INFINITY) press.until = Math.max(until, now + answerMs)
    }
    // The next frame shows it, and has done so when another begins.
    requestAnimationFrame(() => requestAnimationFrame(noteSight))
  }

  /** What a press opens a moment later, by a click that the page makes itself, comes under the same finger. */
  function noteClick({ detail, timeStamp }: MouseEvent) {
    hasClicked = true
    if (detail === 0 && Number.isFinite(first.until)) first.until = timeStamp + doublePressMs
  }

  /** Between the two presses of a double one no key is used: whoever takes a step back may do it again at once. */
  function noteKey() {
    first.until = Number.NEGATIVE_INFINITY
  }

  /** A swipe is no press: the next one may begin at the same place at once. */
  function noteSwipe({ type, clientX, clientY }: PointerEvent) {
    const isSwipe = type === 'pointercancel' || Math.hypot(clientX - first.x, clientY - first.y) >= samePlace
    if (isSwipe) first.until = Number.NEGATIVE_INFINITY
  }

  function ignore(event: Event) {
    const isByKey = event.type === 'click' && (event as MouseEvent).detail === 0
    if (!isIgnored || isByKey) return
    event.stopImmediatePropagation()
    // A list still scrolls under the finger.
    if (event.type !== 'touchstart') event.preventDefault()
  }

  watchLayers(opened => opened && awaitSight())
  window.addEventListener('pointerdown', judge, true)
  window.addEventListener('keydown', noteKey, true)
  window.addEventListener('click', noteClick, true)
  for (const type of ['pointerup', 'pointercancel'] as const) window.addEventListener(type, noteSwipe, true)
  for (const type of ['pointerdown', 'touchstart', 'mousedown', 'click', 'dblclick']) {
    window.addEventListener(type, ignore, true)
  }
}
