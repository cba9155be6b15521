/*
 * Plays a shared folder with a text in memory and a clock that the tests move. Each sync runs the
 * real exchange and merge, so what is checked is when the device writes: at once after its own
 * user's edit, otherwise after a wait. The roster made by `createFolderRoster` remembers earlier
 * rounds, which is why a test syncs the same device repeatedly.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { UserRosterEntry } from '../roster'
import { mergeRoster, type RosterFile } from './rosterFile'
import { createFolderRoster } from './sharedFolder'

const start = new Date('2026-03-11T09:00:00Z')
const ann = { id: 'ann', name: 'Ann', updatedAt: start.toISOString() }
const bo = { ...ann, id: 'bo', name: 'Bo' }

beforeEach(() => void vi.useFakeTimers({ now: start }))
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** A device beside a file; `editedAt` is when its user last changed the list. */
function makeDevice(people: UserRosterEntry[], editedAt: Date | null) {
  // Answers alike for whatever key is asked; null stands for a user who never edited, which counts
  // as time 0.
  vi.stubGlobal('localStorage', { getItem: () => editedAt?.toISOString() ?? null })
  const file = { text: null as string | null, isWritable: true }
  const roster = createFolderRoster({
    rosterRead: async () => file.text,
    async rosterWrite(_path, text) {
      if (file.isWritable) file.text = text
      return file.isWritable
    },
  })
  const join = ({ users }: RosterFile) => mergeRoster(people, users)
  return { file, sync: () => roster(undefined, join) }
}

it('writes at once what its own user has changed', async () => {
  const { file, sync } = makeDevice([ann], start)
  await sync()
  expect(file.text).toContain('Ann')
  // Another device has thrown it away: that is no edit of this one.
  file.text = null
  // The first write happened at the moment of the edit, so the edit is no longer later than it and
  // gives no right to write again.
  vi.advanceTimersByTime(1000)
  await sync()
  expect(file.text).toBeNull()
})

it('writes what others lack only when that has stood for a while', async () => {
  const { file, sync } = makeDevice([ann], null)
  await sync()
  vi.advanceTimersByTime(60_000)
  // Another stamp makes this a new difference, and the wait starts over: 60 seconds later it is
  // still too early, after 90 Ann is written.
  file.text = JSON.stringify({ users: [bo], updated_at: 'another one' })
  await sync()
  vi.advanceTimersByTime(60_000)
  await sync()
  expect(file.text).not.toContain('Ann')
  vi.advanceTimersByTime(30_000)
  await sync()
  expect(file.text).toContain('Ann')
  expect(file.text).toContain('Bo')
})

it('leaves a file alone that is on its way, and tells what has failed', async () => {
  const { file, sync } = makeDevice([ann], start)
  // The edit would allow a write at once, but the exchange ends before joining.
  file.text = '{"downloading":true}'
  await sync()
  expect(file.text).toBe('{"downloading":true}')
  file.text = '{"error":"denied"}'
  await expect(sync()).rejects.toThrow('denied')
  // Neither sync above got as far as joining, so the edit still counts as new and the write is
  // tried, and refused, at once.
  Object.assign(file, { text: null, isWritable: false })
  await expect(sync()).rejects.toThrow()
})
