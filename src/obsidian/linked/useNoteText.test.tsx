// @vitest-environment happy-dom
import { act, cleanup, render, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { noteTextHash } from '../../vaultText/notes/sections'
import type { LoadedNote, SaveOptions } from './linkedNotes'
import { useNoteText } from './useNoteText'

// Unmounting runs a field's last save and clears its crash copy. All fields opened as 'Plans'
// share one copy, so a draft left behind would show up in the next test.
afterEach(cleanup)

/** A note in the vault, and the field in which it is open. */
async function open(first: string | null) {
  const vault = { text: first, isFull: false }
  const saved: [string, SaveOptions][] = []
  const load = async (): Promise<LoadedNote> =>
    vault.text === null ? { notFound: true } : { text: vault.text, lastModified: null }
  const { result, unmount } = renderHook(() =>
    useNoteText('Plans', {
      load,
      async save(text, options) {
        if (vault.isFull) throw new Error('full')
        saved.push([text, options])
        const present = vault.text ?? ''
        // Refuses only when a base is given. The save of a field that goes sends none, so it is
        // written without this check.
        if (options.base && noteTextHash(present) !== options.base)
          return { refused: 'changed', text: present, lastModified: null }
        // A vault that began without the note puts two lines above the text, so what is loaded
        // after the save differs from what was typed.
        vault.text = first === null ? `---\n---\n${text}` : text
      },
    }),
  )
  await waitFor(() => expect(result.current.status).not.toBe('loading'))
  return {
    vault,
    saved,
    close: unmount,
    get note() {
      return result.current
    },
    type: (text: string) => act(() => result.current.setText(text)),
    save: () => act(() => result.current.save()),
  }
}

it('joins what was typed with what the vault has now, and saves that only when it was looked at', async () => {
  const field = await open('milk\neggs')
  field.type('milk\neggs\nbread')
  field.vault.text = 'oat milk\neggs'
  // The base is the hash of 'milk\neggs', which the vault no longer has. The save is refused, the
  // vault stays as it is, and the joined text waits in the field.
  expect(await field.save()).toBe(false)
  expect([field.note.text, field.note.hasConflict, field.vault.text]).toEqual([
    'oat milk\neggs\nbread',
    true,
    'oat milk\neggs',
  ])
  // The refusal made the vault's text the new origin, so this save carries a matching hash.
  expect(await field.save()).toBe(true)
  expect([field.note.hasConflict, field.vault.text]).toEqual([false, 'oat milk\neggs\nbread'])
})

it('takes over what a new note is given, and sees no change of another in it', async () => {
  const field = await open(null)
  field.type('one')
  await field.save()
  expect(field.note.text).toBe('---\n---\none')
  // The first save took the stored text over as both text and origin. With no difference between
  // them, `save` of the source isn't called again.
  await field.save()
  expect(field.saved).toHaveLength(1)
})

it('keeps a text that found no room, and hands it over with its origin when the field goes', async () => {
  const field = await open('one')
  field.type('two')
  field.vault.isFull = true
  await field.save()
  expect(field.note.text).toBe('two')
  field.vault.isFull = false
  field.close()
  // The attempt that threw isn't in the list, as it failed before the push. The origin is still
  // 'one' because a failed save leaves the state alone.
  expect(field.saved).toEqual([['two', { origin: 'one' }]])
})

it('goes on with what was typed before the browser crashed', async () => {
  const crashed = await open('milk\nbread')
  vi.useFakeTimers()
  crashed.type('milk\nbread\neggs')
  document.dispatchEvent(new Event('input'))
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()

  // The crashed field stays mounted, since closing it would save the text and clear the copy. The
  // copy's origin 'milk\nbread' is the base of the merge, so 'oat' from the vault and 'eggs' from
  // the copy both survive.
  const field = await open('oat milk\nbread')
  expect(field.note.text).toBe('oat milk\nbread\neggs')
  await field.save()
  expect(field.vault.text).toBe('oat milk\nbread\neggs')
})

it('goes on at once in the field that replaces it, as in another layout, and stores each word once', async () => {
  let stored = 'Rain'
  let note = {} as ReturnType<typeof useNoteText>
  const source = {
    load: async () => ({ text: stored, lastModified: null }),
    async save(text: string) {
      stored = text
      return undefined
    },
  }
  function Field() {
    note = useNoteText('Weather', source)
    return null
  }
  const { rerender, unmount } = render(<Field key="desk" />)
  await waitFor(() => expect(note.text).toBe('Rain'))
  act(() => note.setText('Rain, then '))
  // Another key makes React drop the old field and mount a new one. The old one saves 'Rain, then
  // ' as it goes, and typing continues in the new one before its load has answered.
  rerender(<Field key="phone" />)
  act(() => note.setText(`${note.text}su`))
  // The loaded text equals what the old field left, so that becomes the base instead of 'Rain',
  // and ', then ' isn't counted as typed a second time.
  await waitFor(() => expect(note.origin).toBe('Rain, then '))
  act(() => note.setText(`${note.text}n`))
  unmount()
  expect(stored).toBe('Rain, then sun')
})
