// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { nextFrame } from '../platform/pageTime'
import { useUISounds } from './useUISounds'

/** An audio platform that notes what is scheduled. */
function listen() {
  const contexts: FakeContext[] = []
  const played: { start: number; stop: number }[] = []
  const parameter = () => ({
    setValueAtTime() {},
    linearRampToValueAtTime() {},
    exponentialRampToValueAtTime() {},
  })
  // One fake serves as oscillator, gain, filter and buffer source. connect hands back its
  // argument, as Web Audio does, so that chained connections work. A node enters `played` when
  // stop is called; gains and filters, which are never stopped, leave no entry.
  const node = () => {
    const times = { start: 0, stop: 0 }
    return {
      connect: (next: unknown) => next,
      frequency: parameter(),
      gain: parameter(),
      Q: {},
      start: (at: number) => {
        times.start = at
      },
      stop: (at: number) => {
        times.stop = at
        played.push(times)
      },
    }
  }
  class FakeContext {
    state = 'running'
    currentTime = 10
    sampleRate = 1000
    destination = {}
    /**
     * An async body without an await runs at once, so the state is 'running' as soon as resume
     * returns.
     */
    resume = vi.fn(async () => {
      this.state = 'running'
    })
    createOscillator = node
    createGain = node
    createBiquadFilter = node
    createBufferSource = node
    createBuffer = (_: number, length: number) => ({ getChannelData: () => new Float32Array(length) })
    constructor() {
      contexts.push(this)
    }
  }
  vi.stubGlobal('AudioContext', FakeContext)
  return { contexts, played }
}

afterEach(() => {
  vi.unstubAllGlobals()
})

test('tones play on one output, which is woken up or replaced when needed', async () => {
  const { contexts, played } = listen()
  const { result } = renderHook(() => useUISounds())
  result.current.playUISound('undo')
  await nextFrame()
  // Times count from the fake clock's 10: the second tone starts at 10.09, before the first ends
  // at 10.1.
  expect(played).toEqual([
    { start: 10, stop: 10.1 },
    { start: 10.09, stop: 10.19 },
  ])
  if (contexts[0]) contexts[0].state = 'suspended'
  result.current.playUISound('tick')
  // Checked without waiting: a suspended output must be woken within the call itself.
  expect(contexts[0]?.resume).toHaveBeenCalledOnce()
  if (contexts[0]) contexts[0].state = 'closed'
  result.current.playFocusSound('complete')
  // A closed context can not be resumed, so a second one has to appear.
  expect(contexts).toHaveLength(2)
  await nextFrame()
  // Skips the entries noted before the focus sound. toFixed evens out floating-point sums, and the
  // set holds one value only if all remaining tones stop together, 0.8 seconds after 10.
  expect(new Set(played.slice(3).map(({ stop }) => stop.toFixed(3)))).toEqual(new Set(['10.800']))
})

test('nothing plays while sounds are off, and a device without audio stays silent', () => {
  const { contexts } = listen()
  const { result } = renderHook(() => useUISounds())
  act(() => result.current.setSoundEnabled(false))
  result.current.playUISound('pop')
  // No context at all: neither rendering the hook nor a muted call opens an audio output. The
  // later call therefore has none to fall back on when AudioContext is gone.
  expect(contexts).toEqual([])
  act(() => result.current.setSoundEnabled(true))
  vi.stubGlobal('AudioContext', undefined)
  expect(() => result.current.playUISound('pop')).not.toThrow()
})
