// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { StrictMode, useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import { useTypedNotes } from './useTypedNotes'

// Without restoring, the document would still count as hidden in the tests that follow.
afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
})

/** A stored text, this window's field for it, and another window that changes it. */
function open(first: string, atOnce = false) {
  // Collects each text handed to the store, in order, so that a needless second write shows up as
  // well as a missing one.
  const writes: string[] = []
  const { result, unmount } = renderHook(
    () => {
      // The stored text is state beside the hook, so a write comes back to the field as a new
      // `stored`, just as a change from elsewhere does.
      const [stored, setStored] = useState(first)
      const store = (text: string) => {
        writes.push(text)
        setStored(text)
      }
      return { stored, setStored, ...useTypedNotes('task', stored, store, atOnce) }
    },
    { wrapper: StrictMode },
  )
  return {
    writes,
    close: unmount,
    // Reads the latest drawing; a plain property would keep the text of the first one.
    get text() {
      return result.current.text
    },
    type: (text: string) => act(() => result.current.setText(text)),
    leave: () => act(() => result.current.save()),
    changeElsewhere: (text: string) => act(() => result.current.setStored(text)),
  }
}

it('follows changes from outside until somebody types', () => {
  const notes = open('milk')
  notes.changeElsewhere('milk\nbread')
  expect(notes.text).toBe('milk\nbread')
  notes.type('milk\nbread\neg')
  // Arrives while typed words are waiting, so the field keeps them and the two are joined on
  // saving. Against 'milk\nbread', one side changed the first line and the other added a third, so
  // both changes fit into one text.
  notes.changeElsewhere('oat milk\nbread')
  expect(notes.text).toBe('milk\nbread\neg')
  notes.leave()
  expect(notes.writes).toEqual(['oat milk\nbread\neg'])
  expect(notes.text).toBe('oat milk\nbread\neg')
  // What was joined is now the stored text, so leaving once more has nothing to write.
  notes.leave()
  expect(notes.writes).toHaveLength(1)
})

it('keeps both texts when both windows write the same line', () => {
  const notes = open('')
  notes.type('call Ana')
  notes.changeElsewhere('call Ben')
  notes.leave()
  // The first save has put both lines one below the other, with a blank line between. Now each
  // side changes a different one of them, so the second round joins them without doubling a line.
  notes.type(`${notes.text} now`)
  notes.changeElsewhere('call Ben at 5\n\ncall Ana')
  notes.leave()
  expect(notes.text).toBe('call Ben at 5\n\ncall Ana now')
})

it('stores what was typed when the page is hidden, and when the field goes', () => {
  const notes = open('milk')
  notes.type('milk, br')
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('hidden')
  // A hidden page may never come back, so the words are stored before the field is left.
  act(() => void document.dispatchEvent(new Event('visibilitychange')))
  expect(notes.writes).toEqual(['milk, br'])
  notes.type('milk, bread')
  notes.close()
  expect(notes.writes).toEqual(['milk, br', 'milk, bread'])
})

it('writes each letter at once into a form', () => {
  const notes = open('', true)
  notes.type('a')
  notes.type('ab')
  expect([notes.text, notes.writes]).toEqual(['ab', ['a', 'ab']])
  // Both letters are stored already, so closing must not add a third write.
  notes.close()
  expect(notes.writes).toHaveLength(2)
})

it('goes on with what was typed before the browser crashed, joined with what was stored since', () => {
  vi.useFakeTimers()
  // Stays open without being saved, so its words live on in the crash copy alone.
  const crashed = open('milk\nbread')
  // The same notes are open elsewhere in the window.
  open('milk\nbread')
  crashed.type('milk\nbread\neggs')
  document.dispatchEvent(new Event('input'))
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()

  // The copy also knows the text that the typing began with. Against 'milk\nbread', 'oat milk' is
  // the others' change and 'eggs' the typed one, so both are kept.
  const notes = open('oat milk\nbread')
  notes.leave()
  expect(notes.writes).toEqual(['oat milk\nbread\neggs'])
  // The words are stored: nobody brings them back.
  expect(open('').text).toBe('')
})

it('goes on with the words of the field that it replaces, and follows whoever later takes back the rest', () => {
  // The store trims, so what comes back can differ from what was typed: 'milk and ' returns as
  // 'milk and'.
  const props = { stored: 'milk' }
  const field = () =>
    renderHook(({ stored }) => useTypedNotes('task', stored, text => (props.stored = text.trim()), false), {
      initialProps: props,
    })
  const former = field()
  act(() => former.result.current.setText('milk and '))
  // Mounted before the former field goes, as when a layout changes. It takes over the unsaved
  // words, and only then does the former one store them.
  const { result, rerender } = field()
  former.unmount()
  // A fresh copy of the props hands over what has been stored up to now.
  rerender({ ...props })
  act(() => result.current.setText('milk and bread'))
  act(() => result.current.save())
  rerender({ ...props })
  expect([props.stored, result.current.text]).toEqual(['milk and bread', 'milk and bread'])
  // Nothing typed is waiting any more, so a shorter text from elsewhere is followed, even though
  // it equals an earlier state of this field.
  rerender({ stored: 'milk and' })
  expect(result.current.text).toBe('milk and')
})
