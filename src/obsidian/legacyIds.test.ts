// @vitest-environment happy-dom
import { beforeEach, expect, it } from 'vitest'
import type { Task } from '../tasks'
import { legacyTaskId } from '../vaultText/grammar/vaultTaskIds'
import { migrateLegacyIdsOnLoad } from './legacyIds'

const now = new Date('2026-03-04T10:00:00.000Z')
const date = '2026-03-04'
/**
 * Without an `obsidianBlockId` in `fields`, the migration takes it for a possible copy.
 */
const vaultTask = (id: string, title: string, fields: Partial<Task>): Task => ({
  id,
  title,
  importSource: 'obsidian',
  ...fields,
})
/**
 * The id is hashed from the raw title that the task carries. The migration computes it again and
 * passes over a task where the two differ.
 */
const copyOf = (rawTitle: string) =>
  vaultTask(legacyTaskId(date, rawTitle), rawTitle, { obsidianRawTitle: rawTitle, lastModified: now.toISOString() })
const stored = (key: string) => JSON.parse(localStorage.getItem(`dar-adarave-${key}`) ?? 'null')

beforeEach(() => localStorage.clear())

it('hashes titles as older versions did', () => {
  expect(legacyTaskId(date, 'abc')).toBe(`obsidian-${date}-22ci`)
})

it('retires a copy whose title names the block of a living task', () => {
  const successor = vaultTask('obsidian-tl-k3v9x2qa', 'Plan', { obsidianBlockId: 'k3v9x2qa' })
  const copy = copyOf('Plan it ^tl-k3v9x2qa')
  const { tasks, unscheduledTasks } = migrateLegacyIdsOnLoad([successor, copy], [], now)
  // The words are the copy's, `Plan it` and not `Plan`, with the reference cut off; id and block
  // are the successor's.
  expect(tasks).toEqual([expect.objectContaining({ id: successor.id, title: 'Plan it', obsidianBlockId: 'k3v9x2qa' })])
  expect(unscheduledTasks).toEqual([])
  expect(stored('retired-task-ids')).toEqual({ [copy.id]: { retiredAt: now.toISOString(), successor: successor.id } })
  expect(stored('deleted-task-ids')).toEqual({ [copy.id]: now.toISOString() })
})

it('leaves a copy without a successor, one that two tasks claim, and that of somebody else’s line', () => {
  const claimed = copyOf('Call')
  const claimant = (id: string) =>
    vaultTask(`obsidian-tl-${id}`, 'Call', { obsidianBlockId: id, obsidianLegacyId: String(claimed.id) })
  const lists = [copyOf('Plan ^tl-k3v9x2qa'), claimed, claimant('aaaaaaaa'), claimant('bbbbbbbb')]
  // `Plan` names a block that no task here has, and two tasks record `Call`, so the very same
  // array comes back.
  expect(migrateLegacyIdsOnLoad(lists, [], now).tasks).toBe(lists)
  // Without the second claimant the claim is unique, and three tasks become two.
  expect(migrateLegacyIdsOnLoad(lists.slice(0, 3), [], now).tasks).toHaveLength(2)
  // Claims are looked up by person and id together, so equal ids of two people don't meet.
  const others = [
    { ...claimed, obsidianPerson: 'bo' },
    { ...claimant('aaaaaaaa'), obsidianPerson: 'ann' },
  ]
  expect(migrateLegacyIdsOnLoad(others, [], now).tasks).toBe(others)
})
