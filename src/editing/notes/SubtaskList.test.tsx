// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import type { NotesOperations } from './notesOperations'
import { SubtaskList } from './SubtaskList'

// Labels come back as their keys, so the queries below look for 'task.addSubtask' and the like
// instead of a translated text.
vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key }) }))
afterEach(cleanup)

/**
 * Mounts the list inside a form, with spies for the operations. The spies change nothing by
 * themselves: a stored title reaches the list only through `show`. Each title gets the id 's', so
 * `show` with one other title renames the same row instead of mounting a new one, and `show()`
 * without titles takes the row away.
 */
function openList() {
  const submit = vi.fn((event: React.FormEvent) => event.preventDefault())
  const operations = {
    updateTaskNotes: vi.fn(),
    addSubtask: vi.fn(),
    toggleSubtask: vi.fn(),
    deleteSubtask: vi.fn(),
    updateSubtaskTitle: vi.fn(),
  }
  const withTitles = (...titles: string[]) => (
    <form onSubmit={submit}>
      <SubtaskList
        taskId="t"
        subtasks={titles.map(title => ({ id: 's', title, completed: false }))}
        operations={operations}
      />
      <button type="submit">save</button>
    </form>
  )
  const list = render(withTitles('pack'))
  return {
    submit,
    operations,
    close: list.unmount,
    show: (...titles: string[]) => list.rerender(withTitles(...titles)),
  }
}

/**
 * Answers false when the key press was cancelled with preventDefault, which is what keeps a
 * browser from submitting the form.
 */
const enter = (field: HTMLElement) => fireEvent.keyDown(field, { key: 'Enter' })

it('adds by Enter, and does not submit the form around it', () => {
  const { operations } = openList()
  const field = screen.getByLabelText('task.addSubtask')
  expect(enter(field)).toBe(false)
  fireEvent.change(field, { target: { value: ' book hotel ' } })
  // This Enter belongs to an input method that is still composing a word, so it must not store the
  // half-written text.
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
  // The blur has stored 'maps'; 'tickets' has had neither blur nor Enter, so unmounting has to
  // store it.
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
  // A title of nothing but spaces counts as no new title, so the row keeps 'pack'.
  enter(rename('  '))
  expect(operations.updateSubtaskTitle).not.toHaveBeenCalled()
  enter(rename('pack light '))
  expect(operations.updateSubtaskTitle.mock.calls).toEqual([['t', 's', 'pack light']])
})

it('leaves a title that somebody else gives while its field stands open untouched', () => {
  const { operations, show } = openList()
  fireEvent.doubleClick(screen.getByText('pack'))
  // The field still holds 'pack', the title it was opened with. Enter therefore finds nothing
  // typed, and 'pack the tent' is not overwritten.
  show('pack the tent')
  enter(screen.getByLabelText('task.editSubtask'))
  expect(operations.updateSubtaskTitle).not.toHaveBeenCalled()
})

it('brings back no subtask that is deleted beside the field with its new title', () => {
  const { operations, show } = openList()
  // Takes the row away while the delete operation still runs, so whatever the row stores as it
  // goes would come after the deletion.
  operations.deleteSubtask.mockImplementation(() => show())
  fireEvent.doubleClick(screen.getByText('pack'))
  fireEvent.change(screen.getByLabelText('task.editSubtask'), { target: { value: 'pack light' } })
  fireEvent.click(screen.getByTitle('task.deleteSubtask'))
  expect(operations.updateSubtaskTitle).not.toHaveBeenCalled()
})

it('goes on with half a subtask in the form, not in the notes that are open beneath it', () => {
  const operations = { addSubtask: vi.fn() } as unknown as NotesOperations
  const list = <SubtaskList taskId="t" subtasks={[]} operations={operations} />
  // A new key mounts both lists afresh, so the typed words have to pass from the old field to its
  // successor. Both lists have the same task id, and only their place tells them apart.
  const inLayout = (layout: string) => (
    <div key={layout}>
      <form>{list}</form>
      {list}
    </div>
  )
  const { rerender } = render(inLayout('wide'))
  const fields = () => screen.getAllByLabelText<HTMLInputElement>('task.addSubtask')
  fireEvent.change(fields()[0] as HTMLElement, { target: { value: 'Ask Ann' } })
  rerender(inLayout('narrow'))
  expect(fields().map(field => field.value)).toEqual(['Ask Ann', ''])
  expect(document.activeElement).toBe(fields()[0])
  expect(operations.addSubtask).not.toHaveBeenCalled()
})
