/** These go on stepping, also from one element to the next. */
const steps = /^(Arrow|Page|Tab$|Home$|End$)/

/**
 * A key that has opened or closed something, and so has moved the focus, does no more until it is released: neither does
 * it press what has the focus now, nor type into it. To be called before anybody else listens.
 */
export function ignoreHeldKeys(): void {
  let pressedOn: Element | null = null
  window.addEventListener(
    'keydown',
    event => {
      if (!event.repeat) pressedOn = document.activeElement
      else if (pressedOn !== document.activeElement && !steps.test(event.key)) {
        event.preventDefault()
        event.stopImmediatePropagation()
      }
    },
    true,
  )
}
