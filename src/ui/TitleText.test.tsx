// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { peekTaskEvent } from '../lib/taskLinks'
import { NotesMarkup } from './NotesMarkup'
import { TitleText } from './TitleText'

afterEach(cleanup)

const title = 'Call [the plumber](https://example.org/p) about [[House/Sink|the sink]] #home/kitchen'
/**
 * Runs of white space count as one, and those at the ends go.
 */
const textOf = (element: HTMLElement) => element.textContent?.replace(/\s+/g, ' ').trim()

it('shows a title with its links, and its tags as asked', () => {
  const { container, rerender } = render(<TitleText title={title} />)
  // Without `onOpenNote` the wiki link isn't split off, and its label `the sink` is left out of
  // the text.
  expect(textOf(container)).toBe('Call the plumber about #home/kitchen')
  // The pattern for tags stops at the slash: `#home` is set small, `/kitchen` follows as ordinary
  // text.
  expect(container.querySelector('small')?.textContent).toBe('#home')
  expect(screen.getByRole('link').getAttribute('href')).toBe('https://example.org/p')
  rerender(<TitleText title={title} tags="hidden" />)
  expect(textOf(container)).toBe('Call the plumber about')
})

it('keeps presses on a link or a note from the card', () => {
  const onCard = vi.fn()
  const onOpenNote = vi.fn()
  render(
    // biome-ignore lint/a11y/noStaticElementInteractions: stands for a card
    // biome-ignore lint/a11y/useKeyWithClickEvents: the same
    <div onClick={onCard} onDoubleClick={onCard}>
      <TitleText title={title} onOpenNote={onOpenNote} openLabel={note => `Open ${note}`} />
    </div>,
  )
  fireEvent.doubleClick(screen.getByRole('link'))
  // The `aria-label` from `openLabel` names the button, not its visible text `the sink`.
  fireEvent.click(screen.getByRole('button', { name: 'Open House/Sink' }))
  expect(onOpenNote).toHaveBeenCalledWith('House/Sink')
  // One mock hears both kinds of press, so either one that bubbles fails here.
  expect(onCard).not.toHaveBeenCalled()
})

it('opens a linked task of the notes in a peek', () => {
  const onPeek = vi.fn()
  window.addEventListener(peekTaskEvent, onPeek)
  render(<NotesMarkup text={'# Sink\n- [x] Follows up on [Call](tolvane://task?id=a%2Fb).'} />)
  // `fireEvent` returns false when a listener has called `preventDefault`: the browser doesn't
  // follow the link itself.
  const isFollowed = fireEvent.click(screen.getByRole('link', { name: 'Call' }))
  expect(isFollowed).toBe(false)
  // The id arrives decoded: `a%2Fb` in the link becomes `a/b`.
  expect(onPeek.mock.calls[0]?.[0].detail).toEqual({ id: 'a/b' })
})
