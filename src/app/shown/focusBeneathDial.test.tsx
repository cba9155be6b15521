// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, beforeAll, expect, it, vi } from 'vitest'
import { startTranslation } from '../../core/translation'
import { App, prepareApp } from '../App'

// Runs before the imports are evaluated, so a module that reads the address while loading already
// finds the dial in it.
vi.hoisted(() => history.replaceState(null, '', '/?dial'))

beforeAll(async () => {
  await startTranslation()
  await prepareApp()
})
afterEach(() => {
  cleanup()
  localStorage.clear()
})

const day = '2026-03-11'
const logKey = 'dar-adarave-focus-log'

/** What another window stores. */
const storeElsewhere = (key: string, value: object) =>
  act(async () => {
    localStorage.setItem(key, JSON.stringify(value))
    // A page gets no storage event for its own setItem, so the event another window would cause is
    // sent by hand.
    window.dispatchEvent(new StorageEvent('storage', { key, storageArea: localStorage }))
    await new Promise(rest => setTimeout(rest, 1100))
  })

it('keeps what focus mode counts elsewhere while the calm layout rests beneath the day dial', async () => {
  await act(async () => void render(<App />))
  await storeElsewhere(logKey, { [day]: { totalMinutes: 50, sessions: 1 } })
  await storeElsewhere('hush-focus-records', { a: { id: 'a', date: day, minutes: 25, updatedAt: '' } })
  // The record adds its 25 minutes to the 50 already logged, which makes 75, and its one session
  // makes two.
  expect(JSON.parse(localStorage.getItem(logKey) ?? '')).toEqual({ [day]: { totalMinutes: 75, sessions: 2 } })
})
