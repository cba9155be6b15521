// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { StrictMode, useLayoutEffect, useState } from 'react'
import { afterEach, expect, it, vi } from 'vitest'
import type { DailyNote, DailyNotes } from '../../tasks'
// biome-ignore lint/style/noRestrictedImports: what is typed here is stored as the planner does it.
import { withDailyNote } from '../../tasks/dailyNotes'
import { useDailyNoteEditor } from './useDailyNoteEditor'

afterEach(cleanup)

/**
 * Opens the day with a stored text, or without a note when `text` is left out. `onSave` answers
 * with what it is given, as if nobody else had written, but `note` stays as it was: what the
 * editor knows of its own saving comes from that answer. StrictMode mounts effects twice, so a
 * needless save on the extra round would show.
 */
function open(text?: string) {
  const onSave = vi.fn((_date: string, saved: string, _base: string) => saved)
  const note = text === undefined ? undefined : { text, lastModified: '' }
  const { result, unmount } = renderHook(
    () => useDailyNoteEditor({ dateStr: '2026-03-11', note, onSave, template: '# {{ Date }}{{goal}}\n' }),
    { wrapper: StrictMode },
  )
  return {
    onSave,
    close: unmount,
    // Read anew at each access, since every drawing gives a new result with functions that know
    // the latest text.
    get editor() {
      return result.current
    },
    type: (next: string) => act(() => result.current.setText(next)),
    leave: () => act(() => result.current.persist()),
  }
}

it('begins with the template, which is not stored untouched', () => {
  const day = open()
  expect(day.editor).toMatchObject({ text: '# 2026-03-11\n', isEditing: true })
  day.close()
  expect(day.onSave).not.toHaveBeenCalled()
  // A stored note of nothing but these headings is shown as the user's template. It is not empty,
  // though, so it opens for reading.
  const skeleton = '## Quick Notes\n## Thoughts\n## Accomplished\n## Tasks\n'
  expect(open(skeleton).editor).toMatchObject({ text: '# 2026-03-11\n', isEditing: false })
})

it.each([
  ['below the first heading', '## Thoughts\n## Tasks\n', '## Thoughts\n|\n## Tasks\n'],
  ['below the title', '# {{date}}\n## Thoughts\n- \n', '# 2026-03-11\n## Thoughts\n|\n- \n'],
  ['on the line that is free', '# Thoughts\n\n# Tasks', '# Thoughts\n|\n# Tasks'],
  ['at the end without headings', 'Dear diary, ', 'Dear diary, |'],
])('begins %s, and stores nothing of that', (_, template, expected) => {
  // Answers nothing, which does no harm as long as an untouched template is never stored.
  const onSave = vi.fn()
  const { result, unmount } = renderHook(() =>
    useDailyNoteEditor({ dateStr: '2026-03-11', note: undefined, onSave, template }),
  )
  // No caret means the end of the text. The mark then shows the place: in '# {{date}}\n##
  // Thoughts\n- \n' the first heading is a title because a deeper one follows, so a free line goes
  // in below the second.
  const { text, caret = text.length } = result.current
  expect(`${text.slice(0, caret)}|${text.slice(caret)}`).toBe(expected)
  unmount()
  expect(onSave).not.toHaveBeenCalled()
})

it.each([
  ['## Thoughts\nSunny|\n## Tasks', '## Thoughts\n## Tasks\n'],
  ['## Thoughts\n## Tasks\n- Milk|', '## Thoughts\n## Tasks\n'],
  ['Sunny\n## Dinner|', '## Thoughts\n## Tasks\n'],
])('goes on in %j behind the last words', (expected, template) => {
  // The stored text is the expected one without its mark. In the first case '## Tasks' still waits
  // for words and ends the template too, so the caret stands after 'Sunny', at 17. '## Dinner'
  // isn't from the template, so there the caret goes to the end.
  const note = { text: expected.replace('|', ''), lastModified: '' }
  const { result } = renderHook(() =>
    useDailyNoteEditor({ dateStr: '2026-03-11', note, onSave: (_, text) => text, template }),
  )
  const { text, caret = text.length } = result.current
  expect(`${text.slice(0, caret)}|${text.slice(caret)}`).toBe(expected)
})

it('stores each change with the text that it began with, the last one as it closes', () => {
  const day = open('rain')
  day.type('rain, wind')
  // Stands for a save that met a change by somebody else. The answer becomes the shown text and
  // the base of the next save, as the second call below proves.
  day.onSave.mockReturnValueOnce('rain, wind\n\nsun')
  day.leave()
  expect(day.editor.text).toBe('rain, wind\n\nsun')
  day.type('sun')
  day.close()
  expect(day.onSave.mock.calls).toEqual([
    ['2026-03-11', 'rain, wind', 'rain'],
    ['2026-03-11', 'sun', 'rain, wind\n\nsun'],
  ])
})

it('empties only a note that had a text, also one that was written just now', () => {
  const empty = open()
  empty.type(' ')
  // Spaces in a day that never had a text are nothing to store. Once 'oops' is saved, the day has
  // had one, so emptying it is written, with 'oops' as its base.
  empty.leave()
  expect(empty.onSave).not.toHaveBeenCalled()
  empty.type('oops')
  empty.leave()
  empty.type('')
  empty.leave()
  expect(empty.onSave.mock.lastCall).toEqual(['2026-03-11', '', 'oops'])
})

it('has the fresh text before the next key, which would else take its place', async () => {
  const onSave = vi.fn((_date: string, saved: string, _base: string) => saved)
  // Replaced as soon as the editor asks for the fresh text, so that the test decides when the
  // vault answers.
  let answer = (_text: string) => {}
  const loadFresh = () => new Promise<string>(resolve => (answer = resolve))
  const { result } = renderHook(() =>
    useDailyNoteEditor({ dateStr: '2026-03-11', note: undefined, onSave, template: '', loadFresh }),
  )
  answer('from the vault')
  // Waits for one microtask, just enough for the editor's callback. The text must be drawn within
  // that callback, not in a later turn.
  await Promise.resolve()
  expect(result.current.text).toBe('from the vault')
})

it('has what others write before the next key, which would else take it back', async () => {
  // A test's own drawing leaves no room for a key.
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', false)
  const shown: string[] = []
  let text = ''
  let write = (_note: DailyNote) => {}
  renderHook(() => {
    const [note, setNote] = useState<DailyNote>({ text: 'rain', lastModified: '' })
    write = setNote
    text = useDailyNoteEditor({ dateStr: '2026-03-11', note, onSave: (_, saved) => saved, template: '' }).text
    // Notes what is drawn right after each change of `note`, before a key could come. A state set
    // in a layout effect is drawn before this microtask runs; one set in a later effect might not
    // be.
    useLayoutEffect(() => queueMicrotask(() => shown.push(text)), [note])
  })
  // Nobody has typed, so the editor takes over the other text instead of keeping its own.
  write({ text: 'rain, wind', lastModified: '' })
  await vi.waitFor(() => expect(text).toBe('rain, wind'))
  expect(shown.at(-1)).toBe('rain, wind')
  vi.unstubAllGlobals()
})

it.each([
  ['another text', 'Went swimming\n- [ ] Milk\n', 'Went swimming\n- [ ] Milk\n\nRain'],
  [
    'the template’s headings',
    '## Thoughts\nSunny\n## Tasks\n- [ ] Milk\n',
    '## Thoughts\nSunny\n\nRain\n## Tasks\n- [ ] Milk\n',
  ],
])('puts what was typed into a template into the note that turns out to be there, with %s', (_, fresh, joined) => {
  // Stands for the planner's store. `onSave` joins with the real `withDailyNote` and answers with
  // the joined text, so the test covers both halves together.
  let notes: DailyNotes = {}
  const onSave = (date: string, text: string, base: string) => {
    notes = withDailyNote(notes, date, text, new Date(), base)
    return String(notes[date]?.text)
  }
  const template = '## Thoughts\n## Tasks\n'
  const { result, rerender } = renderHook(() =>
    useDailyNoteEditor({ dateStr: '2026-03-11', note: notes['2026-03-11'], onSave, template }),
  )
  // Typed while the day still has no note, so the editor knows no stored text to use as a base.
  act(() => result.current.setText('## Thoughts\nRain\n## Tasks\n'))
  // The note turns up only now. The typed text stays in the field, and saving has to join both:
  // 'Rain' goes below 'Sunny' under the same heading, or to the end of a text without the
  // template's headings.
  notes = { '2026-03-11': { text: fresh, lastModified: '', fromObsidian: true } }
  rerender()
  act(() => result.current.persist())
  expect(result.current.text).toBe(joined)
})

it('goes on with what was typed before the browser crashed', () => {
  // Copies for a crash are kept by date, so this test has a day of its own. Opening it twice finds
  // the copy of the first time.
  const open = (stored: string) => {
    const onSave = vi.fn((_date: string, text: string) => text)
    const note = { text: stored, lastModified: '' }
    return { onSave, ...renderHook(() => useDailyNoteEditor({ dateStr: '2026-03-12', note, onSave, template: '' })) }
  }
  // Never closed before the second opening, so nothing of it is saved: just the copy remains, as
  // after a crash.
  const crashed = open('Rain')
  vi.useFakeTimers()
  act(() => crashed.result.current.setText('Rain, then sun'))
  // Reports typing to the document, and the second of fake time lets the pause pass after which
  // the copy is written.
  document.dispatchEvent(new Event('input'))
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()

  const { result, onSave, unmount } = open('Heavy rain')
  expect(result.current.text).toBe('Rain, then sun')
  unmount()
  // Whoever stores it joins both, from the text that the typing began with.
  expect(onSave).toHaveBeenCalledExactlyOnceWith('2026-03-12', 'Rain, then sun', 'Rain')
})
