// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { TemplateTasks } from './TemplateTasks'

vi.mock('../../ui/useTranslation', () => ({ useTranslation: () => ({ t: (key: string) => key, i18n: {} }) }))
afterEach(cleanup)

it('keeps a name that was not added for its own project, until it is', () => {
  const onChange = vi.fn()
  // Unmounts the earlier list first, so there is one textbox to find and component state cannot
  // carry the text from one opening to the next.
  const open = (projectId: string) => {
    cleanup()
    render(<TemplateTasks projectId={projectId} tasks={[]} onChange={onChange} />)
    return screen.getByRole<HTMLInputElement>('textbox')
  }
  fireEvent.change(open('book'), { target: { value: 'Read' } })
  // Each value is read before the next opening replaces the field.
  expect([open('house').value, open('book').value]).toEqual(['', 'Read'])
  fireEvent.click(screen.getByRole('button', { name: 'common.add' }))
  expect(onChange).toHaveBeenCalledWith([expect.objectContaining({ name: 'Read' })])
  expect(open('book').value).toBe('')
})
