/*
 * Checks with fake timers when `createNudges` drains and which kinds. `open` gives each test fresh
 * nudges and a list that records the drains in order.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { createNudges } from './nudges'
import { openReport } from './streamReport'

beforeEach(() => void vi.useFakeTimers())

function open() {
  const drained: string[] = []
  const { take, end } = createNudges(
    {
      sync() {
        drained.push('sync')
        // A failing drain must not keep the kinds after it from running.
        throw new Error('no network')
      },
      intents: () => drained.push('intents'),
      obsidian: () => drained.push('obsidian'),
    },
    openReport('web').report,
  )
  return { take, end, drained }
}

it('waits until the events have settled, and fetches all kinds when none is named', () => {
  const failed = vi.spyOn(console, 'warn').mockReturnValue()
  const { take, drained } = open()
  // Event 5 sets the drain for 400 ms. The old 4 and 5 leave it there, and the steps of 100, 200
  // and 100 ms reach it just before 6 arrives.
  for (const seq of [5, 4, 5, 6]) {
    take({ seq })
    vi.advanceTimersByTime(seq === 4 ? 200 : 100)
  }
  // The second and third were old, so they prolonged nothing.
  expect(drained).toEqual(['sync', 'intents', 'obsidian'])
  expect(failed).toHaveBeenCalledTimes(1)
  // Event 6 came after the first drain, so it brings a second round of its own.
  vi.advanceTimersByTime(1000)
  expect(drained).toEqual(['sync', 'intents', 'obsidian', 'sync', 'intents', 'obsidian'])
  take({ seq: 7, app: 'tolvane-bridge' })
  vi.advanceTimersByTime(1000)
  // Skips the two rounds of three.
  expect(drained.slice(6)).toEqual(['obsidian'])
})

it('fetches nothing more once it has ended', () => {
  const { take, end, drained } = open()
  take({ seq: 1 })
  end()
  vi.advanceTimersByTime(1000)
  expect(drained).toEqual([])
})
