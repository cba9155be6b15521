// @vitest-environment happy-dom
import { cleanup, fireEvent, render, renderHook, screen } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { Layer, type LayerLevel } from '../../ui/Layer'
import type { PlannerKey } from './keyTable'
import { useKeyboardShortcuts } from './useKeyboardShortcuts'
import { useMultiFingerUndo } from './useMultiFingerUndo'

// Unmounting takes the listeners off the document, which would otherwise hear the presses of the
// next test. Real timers come back even if a test fails midway.
afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

/**
 * Shared by all tests here and emptied in place, because the keys hold on to this very array.
 */
const heard: string[] = []
/**
 * push returns the new length, never false, so a heard key also has its default prevented.
 */
const key = (name: string, reach?: PlannerKey['reach']): PlannerKey => ({
  section: 'app',
  cap: name,
  label: 'common.ok',
  presses: { [name]: () => heard.push(name) },
  reach,
})
/**
 * One key for each reach: the bare page, dialogs too, and everywhere.
 */
const keys = [key('n'), key('?', 'dialogs'), key('Control+z', 'everywhere')]

function Page({ level, ...layer }: { level?: LayerLevel; letsKeysPass?: boolean; holdsKeys?: boolean }) {
  useKeyboardShortcuts(keys)
  return (
    <>
      <input aria-label="field" />
      {level && <Layer level={level} {...layer} aria-label="layer" backdrop={{}} onClose={() => {}} />}
    </>
  )
}

function pressAll(target: HTMLElement = document.body) {
  heard.length = 0
  fireEvent.keyDown(target, { key: 'n' })
  fireEvent.keyDown(target, { key: '?', shiftKey: true })
  fireEvent.keyDown(target, { key: 'z', ctrlKey: true })
  return heard.join(' ')
}

// From top to bottom, less gets through: a layer that lets keys pass changes nothing at level 50,
// but at level 90 only the key that reaches everywhere is left. A layer that holds keys silences
// that one as well.
it.each<[string, Parameters<typeof Page>[0]]>([
  ['n ? Control+z', {}],
  ['n ? Control+z', { level: 50, letsKeysPass: true }],
  ['? Control+z', { level: 50 }],
  ['Control+z', { level: 90, letsKeysPass: true }],
  ['', { level: 50, holdsKeys: true }],
])('hears %s with %o open', (expected, open) => {
  render(<Page {...open} />)
  expect(pressAll()).toBe(expected)
})

it('leaves characters to the field in which they are typed', () => {
  render(<Page />)
  expect(pressAll(screen.getByLabelText('field'))).toBe('Control+z')
})

it('lets Enter press the button that was reached by Tab', () => {
  renderHook(() => useKeyboardShortcuts([key('Enter')]))
  render(<button type="button">next</button>)
  const button = screen.getByText('next')
  heard.length = 0
  fireEvent.pointerDown(button)
  // fireEvent answers false when the default was prevented, so the page took this Enter. After Tab
  // it answers true, and the button keeps the key.
  expect(fireEvent.keyDown(button, { key: 'Enter' })).toBe(false)
  fireEvent.keyDown(document.body, { key: 'Tab' })
  expect(fireEvent.keyDown(button, { key: 'Enter' })).toBe(true)
  expect(heard).toEqual(['Enter'])
})

it('undoes with two resting fingers and redoes with three', () => {
  vi.useFakeTimers()
  const performUndo = vi.fn()
  const performRedo = vi.fn()
  renderHook(() => useMultiFingerUndo({ isMobile: true, performUndo, performRedo }))
  // One finger per number, all at height 0.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', ...xs: number[]) =>
    fireEvent[type](document, { touches: xs.map(clientX => ({ clientX, clientY: 0 })) })

  touch('touchStart', 10, 100)
  vi.advanceTimersByTime(200)
  // Lifted after 200 ms, short of the 300 needed.
  touch('touchEnd', 10)
  touch('touchStart', 10, 100)
  // 25 pixels are beyond the allowed 20 and end the wait; the 15 further down are not.
  touch('touchMove', 10, 125)
  vi.advanceTimersByTime(400)
  expect(performUndo).not.toHaveBeenCalled()

  touch('touchStart', 10, 100)
  touch('touchMove', 10, 115)
  vi.advanceTimersByTime(300)
  expect(performUndo).toHaveBeenCalledOnce()
  touch('touchStart', 10, 100, 200)
  vi.advanceTimersByTime(300)
  expect(performRedo).toHaveBeenCalledOnce()
})
