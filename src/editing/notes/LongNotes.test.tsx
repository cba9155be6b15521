// @vitest-environment happy-dom
import { act, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
import { LongNotes } from './LongNotes'

test('an endless description comes in parts, of which none is lost', async () => {
  // About 48,900 letters with the line breaks. At 20,000 a part, that makes two full parts and a
  // shorter third.
  const lines = Array.from({ length: 5000 }, (_, index) => `Item ${index}`)
  const { container } = render(<LongNotes text={lines.join('\n')} />)
  const shown = () => [...container.querySelectorAll('p')].map(({ textContent }) => textContent)
  const counts = [shown().length]
  // Each press replaces the button with the next part, which may bring its own, so it is looked up
  // anew.
  for (let more = screen.queryByRole('button'); more; more = screen.queryByRole('button')) {
    act(() => more?.click())
    counts.push(shown().length)
  }
  expect(shown()).toEqual(lines)
  // The first view and two presses.
  expect(counts.length).toBe(3)
  expect(counts[0]).toBeLessThan(2500)
})
