// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { stampedSetter } from './stampedSetter'

it('notes when the user has changed a setting, and nothing where it stays the same', () => {
  let isOn = false
  // A bare setter with `now`, so that the previous value can be compared with the next.
  const state = Object.assign(
    (next: boolean | ((previous: boolean) => boolean)) => {
      isOn = typeof next === 'function' ? next(isOn) : next
    },
    { now: () => isOn },
  )
  const set = stampedSetter(state, 'switch-updated-at')
  // It is off already: equal values return before a stamp is written.
  set(false)
  expect(localStorage.getItem('switch-updated-at')).toBeNull()
  // A change is later than the last one, whatever a clock says.
  localStorage.setItem('switch-updated-at', '2999-01-01T00:00:00.000Z')
  // The stored stamp is ahead of the clock, so the new one is that plus a millisecond.
  set(on => !on)
  expect([isOn, localStorage.getItem('switch-updated-at')]).toEqual([true, '2999-01-01T00:00:00.001Z'])
})
