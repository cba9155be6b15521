// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { Toast, ToastButton } from './Toast'

it('gives the focus back when one of its buttons is pressed by a key', () => {
  render(
    <>
      <button type="button">Tick</button>
      <Toast actions={<ToastButton>Undo</ToastButton>}>Done</Toast>
    </>,
  )
  const [tick, undo] = screen.getAllByRole('button')
  // Focused first, so that it is the `relatedTarget` that the toast remembers when `undo` takes
  // the focus.
  tick?.focus()
  undo?.focus()
  // A `detail` of 0 marks a click by key.
  if (undo) fireEvent.click(undo, { detail: 0 })
  expect(document.activeElement).toBe(tick)
})
