// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { StrictMode, useState } from 'react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { Dialog } from './Dialog'

/**
 * StrictMode runs effects, their cleanup and the effects again on mount in development, so taking
 * and returning the focus has to survive that extra round.
 */
function Page({ closesOnBackdrop, withField }: { closesOnBackdrop?: boolean; withField?: boolean }) {
  const [isOpen, setOpen] = useState(false)
  return (
    <StrictMode>
      <button type="button" onClick={() => setOpen(true)}>
        open
      </button>
      {isOpen && (
        <Dialog title="Plan" closeLabel="Close" onClose={() => setOpen(false)} closesOnBackdrop={closesOnBackdrop}>
          {withField && <input aria-label="Title" />}
          <button type="button">Save</button>
        </Dialog>
      )}
    </StrictMode>
  )
}

function openDialog(page = <Page />) {
  render(page)
  const opener = screen.getByText('open')
  // fireEvent.click doesn't move the focus as a real press can. Without this line the dialog would
  // have no opener to give it back to.
  opener.focus()
  fireEvent.click(opener)
  const dialog = screen.getByRole('dialog', { name: 'Plan' })
  // Counts on the dialog being a direct child of its backdrop.
  return { opener, dialog, backdrop: dialog.parentElement as HTMLElement }
}

const isOpen = () => screen.queryByRole('dialog') !== null

beforeEach(() => {
  // Code that asks whether an element can be seen gets yes, whatever the simulated page would
  // answer.
  vi.spyOn(HTMLElement.prototype, 'checkVisibility').mockReturnValue(true)
})
afterEach(cleanup)

it('takes the focus, keeps it inside and gives it back', () => {
  const { opener, dialog } = openDialog()
  expect(document.activeElement).toBe(dialog)
  // Backwards from the dialog itself leads to its last control, Save. Tab from there wraps round
  // to the first, the close button in the header.
  fireEvent.keyDown(dialog, { key: 'Tab', shiftKey: true })
  expect(document.activeElement).toBe(screen.getByText('Save'))
  fireEvent.keyDown(document.activeElement as Element, { key: 'Tab' })
  expect(document.activeElement).toBe(screen.getByLabelText('Close'))
  fireEvent.keyDown(dialog, { key: 'Escape' })
  expect(isOpen()).toBe(false)
  expect(document.activeElement).toBe(opener)
})

it('leaves Escape to a running input method', () => {
  openDialog(<Page withField />)
  const field = screen.getByLabelText('Title')
  // The two signs of a running input method are sent one at a time, isComposing and then key code
  // 229, so each has to be enough by itself.
  fireEvent.keyDown(field, { key: 'Escape', isComposing: true })
  fireEvent.keyDown(field, { key: 'Escape', keyCode: 229 })
  expect(isOpen()).toBe(true)
})

it('closes by a press on the backdrop that also began there', () => {
  const { dialog, backdrop } = openDialog()
  // A press that begins inside and ends outside, as when text is selected with the mouse, must not
  // close the dialog, although the click reaches the backdrop.
  fireEvent.pointerDown(dialog)
  fireEvent.click(backdrop)
  expect(isOpen()).toBe(true)
  fireEvent.pointerDown(backdrop)
  fireEvent.click(backdrop)
  expect(isOpen()).toBe(false)
})

it('stays on a press on the backdrop where it is told to', () => {
  const { backdrop } = openDialog(<Page closesOnBackdrop={false} />)
  // The same full press that closes the dialog in the case before.
  fireEvent.pointerDown(backdrop)
  fireEvent.click(backdrop)
  expect(isOpen()).toBe(true)
})
