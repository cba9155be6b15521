// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, it, vi } from 'vitest'
import { useColumnCount, useDeviceClass, useIsLandscape } from './devices.ts'

/**
 * These must match the queries in `devices.ts` letter for letter, since the stub below compares
 * whole strings.
 */
const touch = ['(pointer: coarse) and (hover: none)']
const touchLaptop = ['(pointer: fine)']

/**
 * Read through a getter at each question: `devices.ts` keeps its query objects from one test to
 * the next, and an old one must answer for the present device.
 */
let present: string[] = []

function setDevice(width: number, height: number, screenSide: number, matching: string[], maxTouchPoints: number) {
  vi.stubGlobal('innerWidth', width)
  vi.stubGlobal('innerHeight', height)
  // With the width fixed at 2000, `screenSide` is the shorter side, which decides below 600
  // whether a touch device is a phone.
  vi.stubGlobal('screen', { width: 2000, height: screenSide })
  vi.stubGlobal('navigator', { maxTouchPoints })
  present = matching
  vi.stubGlobal('matchMedia', (query: string) =>
    Object.defineProperty(new EventTarget(), 'matches', { get: () => present.includes(query) }),
  )
}

afterEach(() => vi.unstubAllGlobals())

// The laptop has touch points and a short side of 590, yet its fine pointer keeps it from counting
// as a phone.
it.each([
  ['narrow desktop window', 720, 1080, [], 0, 'isMobile'],
  ['desktop window', 721, 1080, [], 0, ''],
  ['tablet', 768, 768, touch, 5, 'isTablet'],
  ['large tablet', 1200, 900, touch, 5, ''],
  ['phone in landscape', 850, 390, touch, 5, 'isPhone isMobile'],
  ['touch screen without a known pointer', 390, 390, [], 5, 'isPhone isMobile'],
  ['laptop with a touch screen', 1000, 590, touchLaptop, 10, ''],
])('%s', (_, width, screenSide, matching, touchPoints, flags) => {
  setDevice(width, 800, screenSide, matching, touchPoints)
  const { result } = renderHook(() => useDeviceClass())
  const set = Object.entries(result.current).flatMap(([flag, on]) => (on ? flag : []))
  expect(set.join(' ')).toBe(flags)
})

it('follows the window, and keeps the record within a class', () => {
  // Width and height are equal here, which isn't landscape yet: that needs a width greater than
  // the height.
  setDevice(1199, 1199, 1080, [], 0)
  const { result } = renderHook(() => ({
    columns: useColumnCount(),
    device: useDeviceClass(),
    landscape: useIsLandscape(),
  }))
  expect(result.current).toMatchObject({ columns: 1, landscape: false })
  const { device } = result.current
  for (const [width, columns] of [
    [1200, 2],
    [1599, 2],
    [1600, 3],
  ]) {
    vi.stubGlobal('innerWidth', width)
    act(() => window.dispatchEvent(new Event('resize')))
    expect(result.current).toMatchObject({ columns, landscape: true })
  }
  // `toBe` asks for the very same object, not an equal one; a new record at each resize would
  // redraw whatever uses it.
  expect(result.current.device).toBe(device)
})
