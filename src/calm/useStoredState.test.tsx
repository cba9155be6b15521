// @vitest-environment happy-dom
import { act, cleanup, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { useStoredState } from './useStoredState'

const key = 'hush-period-notes'
const note = (text: string) => ({ text, updatedAt: '' })

function openNotes() {
  const { result } = renderHook(() => useStoredState(key, {}))
  return {
    notes: () => result.current[0],
    // `act` does not hand back the setter's answer, so it is caught in a variable.
    set: (...next: Parameters<(typeof result.current)[1]>) => {
      let isKept = false
      act(() => {
        isKept = result.current[1](...next)
      })
      return isKept
    },
  }
}

function writeInOtherWindow(text: string, isHeardOf = true) {
  localStorage.setItem(key, text)
  // Browsers send a storage event only to the other windows, so it is dispatched by hand; without
  // it nothing tells the cell of the new text.
  if (isHeardOf) act(() => void window.dispatchEvent(new StorageEvent('storage', { key, storageArea: localStorage })))
}

beforeEach(() => localStorage.clear())
afterEach(() => {
  // The stub has no `clear`, which the next `beforeEach` calls.
  vi.unstubAllGlobals()
  cleanup()
})

it('says whether it wrote, and changes nothing when the store is full', () => {
  const { notes, set } = openNotes()
  expect(set({ 2025: note('kept') })).toBe(true)
  const stored = localStorage
  // Reading still reaches the real store, so the notes checked afterwards are what was really
  // kept.
  const getItem = (key: string) => stored.getItem(key)
  const setItem = () => {
    throw new DOMException('Full', 'QuotaExceededError')
  }
  vi.stubGlobal('localStorage', { getItem, setItem })
  expect(set({ 2025: note('lost') })).toBe(false)
  expect(notes()).toEqual({ 2025: note('kept') })
})

it('builds on what another window has written, heard of or not', () => {
  const { notes, set } = openNotes()
  writeInOtherWindow(JSON.stringify({ 2024: note('theirs') }))
  expect(notes()).toEqual({ 2024: note('theirs') })
  writeInOtherWindow(JSON.stringify({ 2024: note('later') }), false)
  // `set` reads the store before it calls the updater; building on the drawn value would put
  // `theirs` back over `later`.
  set(latest => ({ ...latest, 2025: note('mine') }))
  expect(notes()).toEqual({ 2024: note('later'), 2025: note('mine') })
})

// The first is no JSON; the others parse, but are no record of notes. Each time the notes start
// empty, and the raw text is copied before the new one overwrites it.
it.each(['{"2024":', '[]', '"text"'])('sets %s aside before it writes', text => {
  localStorage.setItem(key, text)
  const { notes, set } = openNotes()
  expect(notes()).toEqual({})
  set({ 2025: note('new') })
  expect(localStorage.getItem(`${key}-unreadable`)).toBe(text)
  expect(notes()).toEqual({ 2025: note('new') })
})
