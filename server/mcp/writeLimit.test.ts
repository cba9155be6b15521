import { expect, it } from 'vitest'
import { createWriteLimit } from './writeLimit'

it('lets a month be planned in one go, and stops an assistant that runs in circles', () => {
  let now = 0
  const limit = createWriteLimit(() => now)
  const write = (count: number, everyMs: number) =>
    Array.from({ length: count }, () => {
      now += everyMs
      return limit.take()
    })
  expect(write(900, 100)).not.toContain(false)
  // Whoever heeds the first warnings goes on.
  write(110, 100)
  now += 10 * 60_000
  expect(limit.isOver()).toBe(false)
  expect(limit.take()).toBe(true)
  write(500, 3000)
  expect(limit.isOver()).toBe(true)
  now += 24 * 60 * 60_000
  expect(limit.take()).toBe(false)
})
