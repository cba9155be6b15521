// @vitest-environment happy-dom
import { afterEach, expect, it, vi } from 'vitest'
import { startLongPressTouchDrag } from './longPressDrag'

afterEach(() => void vi.useRealTimers())

/** A finger on the first of rows that are 100 px high. */
function press() {
  vi.useFakeTimers()
  // Nothing is laid out here, so the row is worked out from y: 250 lies in row 2.
  document.elementFromPoint = (_, y) => {
    const row = document.createElement('div')
    row.dataset.dragIdx = String(Math.floor(y / 100))
    return row
  }
  const at = (clientY: number) => ({ touches: [{ clientX: 0, clientY }] as unknown as TouchList })
  const onEnd = vi.fn()
  startLongPressTouchDrag(at(50), { idx: 0, onEnd })
  /** Answers whether the page may act on it. */
  const send = (type: string, y = 0) =>
    document.dispatchEvent(Object.assign(new Event(type, { cancelable: true }), at(y)))
  return { onEnd, send }
}

it('lets the list scroll under a finger that moves at once', () => {
  const { onEnd, send } = press()
  // 11 px from the start at 50 is more than the 10 allowed for rest, which calls the drag off.
  expect(send('touchmove', 61)).toBe(true)
  vi.advanceTimersByTime(500)
  expect(send('touchmove', 250)).toBe(true)
  send('touchend')
  expect(onEnd).not.toHaveBeenCalled()
})

// A cancelled touch also ends the drag, but with no row to drop on.
it.each([
  ['touchend', 2],
  ['touchcancel', null],
])('carries a held row until %s', (end, overIdx) => {
  const { onEnd, send } = press()
  // Exactly 10 px still counts as rest, so the hold of 500 ms runs to its end.
  send('touchmove', 60)
  vi.advanceTimersByTime(500)
  expect(send('touchmove', 250)).toBe(false)
  send(end)
  expect(onEnd.mock.calls).toEqual([[{ activated: true, fromIdx: 0, overIdx }]])
})
