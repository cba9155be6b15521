// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest'

/** Each has the module's memory for itself. */
async function openWindow() {
  vi.resetModules()
  return import('./localStore')
}

beforeEach(() => localStorage.clear())

it('tells whether another window has written, also between two writes of its own', async () => {
  const [one, other] = [await openWindow(), await openWindow()]
  one.writeText('tasks', '[1]')
  const turn = one.turnOfOthers()
  one.writeText('tasks', '[2]')
  one.unobservedStore.remove('tasks')
  // A window remembers the name that it gave its own last write, so finding that one in the store
  // is no news.
  expect(one.turnOfOthers()).toBe(turn)

  other.writeText('tasks', '[3]')
  // Naming this write replaces the other window's name, so nameWrite has to look at that first, or
  // '[3]' would go unnoticed.
  one.writeText('notes', '{}')
  expect(one.turnOfOthers()).not.toBe(turn)
})

it('takes every moment for another one while the store has no room for the name of a write', async () => {
  const one = await openWindow()
  one.writeText('tasks', '[1]')
  const store = localStorage
  vi.stubGlobal('localStorage', {
    getItem: (key: string) => store.getItem(key),
    removeItem: (key: string) => store.removeItem(key),
    setItem() {
      throw new DOMException('Full', 'QuotaExceededError')
    },
  })
  one.removeText('tasks')
  // The name was removed when it couldn't be written, and without one each look counts as a new
  // turn.
  vi.unstubAllGlobals()
  expect(one.turnOfOthers()).not.toBe(one.turnOfOthers())
})
