// @vitest-environment happy-dom
import { cleanup, render, screen, waitFor } from '@testing-library/react'
import { afterEach, expect, it } from 'vitest'
import { useKeptFocus } from './useKeptFocus'

afterEach(cleanup)

/**
 * The date is both the button's id and the section's label, so a new date makes the same section
 * count as another list.
 */
function Planner({ date, tasks }: { date: string; tasks: string[] }) {
  return (
    <main {...useKeptFocus()}>
      <button type="button" id={date}>
        {date}
      </button>
      <section aria-labelledby={date}>
        {tasks.map(task => (
          <p key={task} data-row>
            <button type="button" aria-label="Done" data-testid={task} />
          </p>
        ))}
      </section>
    </main>
  )
}

it('goes on to the next row of its day, and from one day to another only to the head', async () => {
  const { rerender } = render(<Planner date="Monday" tasks={['run', 'write']} />)
  screen.getByTestId('run').focus()
  rerender(<Planner date="Monday" tasks={['write']} />)
  await waitFor(() => expect(document.activeElement).toBe(screen.getByTestId('write')))
  // React keeps the section element here, but its label now differs from the remembered one, so
  // the row "read" is passed over for the button named Tuesday.
  rerender(<Planner date="Tuesday" tasks={['read']} />)
  await waitFor(() => expect(document.activeElement).toBe(screen.getByText('Tuesday')))
})

it('goes on there, too, when a dialog closes whose opener has gone', async () => {
  const { rerender } = render(<Planner date="Monday" tasks={['run', 'write']} />)
  screen.getByTestId('run').focus()
  const dialog = document.body.appendChild(document.createElement('div'))
  dialog.role = 'dialog'
  dialog.tabIndex = -1
  // The role must be set by now: the blur this causes forgets the row unless the focus goes to a
  // dialog.
  dialog.focus()
  rerender(<Planner date="Monday" tasks={['write']} />)
  // Mutation observers run before a timer does, so the hook has already seen the row go and left
  // the dialog alone.
  await new Promise(resolve => setTimeout(resolve))
  expect(document.activeElement).toBe(dialog)
  dialog.remove()
  await waitFor(() => expect(document.activeElement).toBe(screen.getByTestId('write')))
})
