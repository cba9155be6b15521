// @vitest-environment happy-dom
import { cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { ArrangedList } from './ArrangedList'

// A list left over from an earlier case would make getByRole('list') find several and throw.
afterEach(cleanup)

const list = (letters: string) => (
  <ArrangedList>
    {[...letters].map(letter => (
      <li key={letter} data-key={letter}>
        <button type="button">{letter}</button>
      </li>
    ))}
  </ArrangedList>
)

// In the first case c, e, b and a keep their order among themselves, so d alone has to move.
it.each([
  ['to the front', 'cebad', 'dceba'],
  ['to the end', 'dceba', 'cebad'],
  ['by one', 'cedba', 'cdeba'],
])('moves only the row that goes %s, and leaves the focus in it', (_, before, after) => {
  const { rerender } = render(list(before))
  // Spied on only after the first render, whose own placing doesn't count. Moves by React would be
  // counted too, so a single call also shows that React moved nothing.
  const moves = vi.spyOn(screen.getByRole('list'), 'insertBefore')
  screen.getByText('d').focus()
  rerender(list(after))
  expect(screen.getByRole('list').textContent).toBe(after)
  expect(moves).toHaveBeenCalledOnce()
  expect(document.activeElement).toBe(screen.getByText('d'))
})

it('keeps the order while rows come, go and change places', () => {
  const { rerender } = render(list(''))
  // Each step starts from the order that the last one left, and the run begins and ends empty.
  for (const letters of ['mz', 'zam', 'bzyamc', 'cmayzb', 'ynb', 'abny', '']) {
    rerender(list(letters))
    expect(screen.getByRole('list').textContent).toBe(letters)
  }
})
