// @vitest-environment happy-dom
import { act, fireEvent, render, renderHook, screen, waitFor } from '@testing-library/react'
import i18n, { type TFunction } from 'i18next'
import { expect, it } from 'vitest'
import { useWatched } from '../core'
import { useNewTaskForm } from './useNewTaskForm'
import { useSuggestionList } from './useSuggestionList'

const input = {
  allTags: ['garden', 'groceries'],
  noteNames: [],
  t: ((key: string) => key) as unknown as TFunction,
  language: 'en',
  use24HourClock: true,
}

function Form() {
  const list = useSuggestionList(input)
  const form = useNewTaskForm(list)
  const { context, suggestions, selectedIndex } = useWatched(list.suggestionList)
  return (
    <>
      <div data-suggestion-area>
        <input
          ref={form.newTaskInputRef}
          value={useWatched(form.taskDraft).newTask.title}
          onChange={form.handleNewTaskInputChange}
          onKeyDown={form.handleNewTaskInputKeyDown}
        />
        {context && <output>{suggestions[selectedIndex]?.display}</output>}
      </div>
      <p>Outside</p>
    </>
  )
}

it('completes a tag by keys, but not those of an input method, and closes at a press outside', async () => {
  render(<Form />)
  const field = screen.getByRole<HTMLInputElement>('textbox')
  fireEvent.change(field, { target: { value: 'Buy #g' } })
  fireEvent.keyDown(field, { key: 'ArrowDown' })
  expect(screen.getByRole('status').textContent).toBe('groceries')
  fireEvent.keyDown(field, { key: 'Tab', isComposing: true })
  expect(field.value).toBe('Buy #g')
  await act(async () => void fireEvent.keyDown(field, { key: 'Tab' }))
  expect([field.value, field.selectionStart, document.activeElement]).toEqual(['Buy #groceries ', 15, field])
  expect(screen.queryByRole('status')).toBeNull()

  fireEvent.change(field, { target: { value: 'Buy #groceries @fri' } })
  fireEvent.pointerDown(field)
  expect(screen.getByRole('status').textContent).toBe('Friday')
  fireEvent.pointerDown(screen.getByText('Outside'))
  expect(screen.queryByRole('status')).toBeNull()
})

it('reads what was typed before its language was here, but nothing with which the form has opened', async () => {
  i18n.resolvedLanguage = 'de'
  const title = 'Zahnarzt morgen um 15 Uhr'
  const date = '2026-03-14'
  const [opened, typed] = [0, 1].map(() => renderHook(() => useNewTaskForm(useSuggestionList(input))).result.current)
  act(() => opened?.openEditor({ title, date }))
  act(() => typed?.openEditor({ title: '', date }))
  act(() => typed?.setNewTask(task => ({ ...task, title })))
  await waitFor(() => expect(typed?.taskDraft.now().newTask.startTime).toBe('15:00'))
  expect(opened?.taskDraft.now().newTask).toMatchObject({ title, date, nlChips: [] })
  i18n.resolvedLanguage = undefined
})

it('leaves out a piece of the title that was rejected, also after a slip has closed the form', () => {
  const form = renderHook(() => useNewTaskForm(useSuggestionList(input))).result.current
  const task = () => form.taskDraft.now().newTask
  const opened = { title: '', date: '2026-03-14', startTime: '11:00' }
  act(() => form.openEditor(opened))
  act(() => form.setNewTask(before => ({ ...before, title: 'Dinner at 7:30pm' })))
  expect(task().startTime).toBe('19:30')
  act(() => task().nlChips?.forEach(form.dismissNlChip))
  act(form.leaveEditor)
  act(() => form.openEditor(opened))
  expect(task()).toMatchObject({ title: 'Dinner at 7:30pm', startTime: '11:00', nlChips: [] })
})
