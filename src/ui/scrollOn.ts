import type { WheelEvent } from 'react'

/** For a number's field that has the focus: Chromium's wheel would change the number there, and scroll nothing. */
export function scrollOn({ currentTarget: field }: WheelEvent<HTMLInputElement>): void {
  if (field.type !== 'number' || field.readOnly) return
  field.readOnly = true
  const end = () => {
    field.readOnly = false
  }
  requestAnimationFrame(end)
  // Whoever types while the page still rolls on loses no digit.
  field.addEventListener('keydown', end, { once: true })
}
