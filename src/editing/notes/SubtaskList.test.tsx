// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { SubtaskList } from './SubtaskList'

vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key }) }))
afterEach(cleanup)

function openList() {
  const submit = vi.fn((event: React.FormEvent) => event.preventDefault())
  const operations = {
    updateTaskNotes: vi.fn(),
    addSubtask: vi.fn(),
    toggleSubtask: vi.fn(),
    deleteSubtask: vi.fn(),
    updateSubtaskTitle: vi.fn(),
  }
  const subtasks = [{ id: 's', title: 'pack', completed: false }]
  const list = render(
    <form onSubmit={submit}>
      <SubtaskList taskId="t" subtasks={subtasks} operations={operations} />
      <button type="submit">save</button>
    </form>,
  )
  return { submit, operations, close: list.unmount }
}

const enter = (field: HTMLElement) => fireEvent.keyDown(field, { key: 'Enter' })

it('adds by Enter, and does not submit the form around it', () => {
  const { operations } = openList()
  const field = screen.getByLabelText('task.addSubtask')
  expect(enter(field)).toBe(false)
  fireEvent.change(field, { target: { value: ' book hotel ' } })
  fireEvent.keyDown(field, { key: 'Enter', isComposing: true })
  expect(operations.addSubtask).not.toHaveBeenCalled()
  expect(enter(field)).toBe(false)
  expect(operations.addSubtask.mock.calls).toEqual([['t', 'book hotel']])
})

it('loses no subtask that was typed without Enter', () => {
  const { operations, close } = openList()
  const field = screen.getByLabelText('task.addSubtask')
  fireEvent.change(field, { target: { value: 'maps' } })
  fireEvent.blur(field)
  fireEvent.change(field, { target: { value: 'tickets' } })
  close()
  expect(operations.addSubtask.mock.calls).toEqual([
    ['t', 'maps'],
    ['t', 'tickets'],
  ])
})

it('renames by Enter, and leaves the title by Escape', () => {
  const { operations } = openList()
  const rename = (title: string) => {
    fireEvent.doubleClick(screen.getByText('pack'))
    const field = screen.getByLabelText('task.editSubtask')
    fireEvent.change(field, { target: { value: title } })
    return field
  }
  fireEvent.keyDown(rename('other'), { key: 'Escape' })
  expect(document.activeElement?.textContent).toBe('pack')
  enter(rename('  '))
  expect(operations.updateSubtaskTitle).not.toHaveBeenCalled()
  enter(rename('pack light '))
  expect(operations.updateSubtaskTitle.mock.calls).toEqual([['t', 's', 'pack light']])
})
