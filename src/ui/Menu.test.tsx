// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { Dialog } from './Dialog'
import { Menu } from './Menu'

it('opens, moves and closes by keys, and leaves the dialog around it open', () => {
  const closeDialog = vi.fn()
  const remove = vi.fn()
  // The disabled entry stands in the middle, so one step down from Edit has to land on Delete.
  const items = [
    { label: 'Edit', onSelect: vi.fn() },
    { label: 'Pin', disabled: true, onSelect: vi.fn() },
    { label: 'Delete', onSelect: remove },
  ]
  render(
    <Dialog title="Plan" closeLabel="Close" onClose={closeDialog}>
      <Menu label="More" icon="…" items={items} />
    </Dialog>,
  )
  // Looked up once while the menu is closed, since the open list takes the same label.
  const trigger = screen.getByLabelText('More')
  const focused = () => document.activeElement as HTMLElement

  fireEvent.click(trigger)
  expect(focused().textContent).toBe('Edit')
  fireEvent.keyDown(focused(), { key: 'Escape' })
  expect(screen.queryByRole('menu')).toBeNull()
  expect(focused()).toBe(trigger)
  expect(closeDialog).not.toHaveBeenCalled()

  fireEvent.click(trigger)
  fireEvent.keyDown(focused(), { key: 'ArrowDown' })
  expect(focused().textContent).toBe('Delete')
  // Delete is the last entry, so the step down wraps round to the first.
  fireEvent.keyDown(focused(), { key: 'ArrowDown' })
  expect(focused().textContent).toBe('Edit')
  // Up from Edit wraps the other way to Delete, and the click there must run its action exactly
  // once.
  fireEvent.keyDown(focused(), { key: 'ArrowUp' })
  fireEvent.click(focused())
  expect(remove).toHaveBeenCalledOnce()
  expect(screen.queryByRole('menu')).toBeNull()

  fireEvent.click(trigger)
  // A press outside closes the menu without any key or choice.
  fireEvent.pointerDown(document.body)
  expect(screen.queryByRole('menu')).toBeNull()
})
